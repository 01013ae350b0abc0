#include "engine/commands/script/ScriptConsole.h"
#include "engine/commands/script/modules/ScriptModule.h"
#include "engine/display/Bitmap.h"
#include "engine/host/SendMail.h"
#include "engine/host/files/Files.h"
#include "engine/host/log/Log.h"
#include "platform/Speech.h"

#include <array>
#include <optional>

namespace ambrel {

namespace {

void Print(const WString& line) {
    ScriptConsole::Current().Print(line);
}

// --- Script functions for drawing ---

Bitmap* (*screenCanvas)() = nullptr;

Bitmap* Canvas() {
    return screenCanvas ? screenCanvas() : nullptr;
}

template <size_t Count>
std::optional<std::array<int, Count>> Numbers(ABFunction& call) {
    std::array<WString, Count> texts;
    if (!call.ParseArguments(texts)) return std::nullopt;
    std::array<int, Count> numbers;
    for (size_t i = 0; i < Count; i++) numbers[i] = texts[i].ToInt();
    return numbers;
}

void Plot(ABFunction& call, WString&) {
    const auto n = Numbers<5>(call);
    Bitmap* canvas = Canvas();
    if (!n || !canvas) return;
    const auto [x, y, red, green, blue] = *n;
    if (BitmapLock lock(*canvas); lock) canvas->SetPixelColour(x, y, Colour(red, green, blue));
}

void Line(ABFunction& call, WString&) {
    const auto n = Numbers<7>(call);
    Bitmap* canvas = Canvas();
    if (!n || !canvas) return;
    const auto [x1, y1, x2, y2, red, green, blue] = *n;
    if (BitmapLock lock(*canvas); lock) canvas->DrawLine(x1, y1, x2, y2, Colour(red, green, blue));
}

constexpr ScriptMethod DrawMethods[] = {
    {"setCanvas", "(bm)|d|d", "sets the current drawing canvas (0=screen)",
     [](ABFunction& call, WString&) {
         // The argument is the number of a bitmap. Every number is invalid, because scripts can only draw on
         // the screen.
         if (WString handle; call.ParseArgument(handle)) Print(u"invalid Canvas");
     }},
    {"lock", "()|d|d", "locks the current canvas for drawing (speeds up multiple renders)",
     [](ABFunction&, WString&) {
         if (Bitmap* canvas = Canvas()) canvas->Lock();
     }},
    {"unlock", "()|d|d", "unlocks the current canvas",
     [](ABFunction&, WString&) {
         if (Bitmap* canvas = Canvas()) canvas->Unlock();
     }},
    {"plot", "(x,y,r,g,b)|d|d|d", "plots a pixel on the current canvas", Plot},
    {"line", "(x1,y1,x2,y2,r,g,b)|d", "draws a line on the current canvas", Line},
    {"box", "(x1,y1,x2,y2,r,g,b)|d", "draws a box on the current canvas"},
    {"fillbox", "(x1,y1,x2,y2,r,g,b)|d", "draws a filledbox on the current canvas"},
    {"circle", "(x,y,r1,r2)|d|d", "draws a circle on the current canvas"},
    {"fillcircle", "(x,y,r1,r2)|d|d", "draws a filled circle on the current canvas"},
    {"createBM", "(w,h,file)|d|d", "creates a bitmap"},
    {"paintBM", "(bm,x,y,w,h)|d", "draws the bitmap on the current canvas"},
    {"freeBM", "(bm)|d|d|d", "frees the bitmap"},
};

// --- Script functions for mail ---

struct MailTexts {
    WString to, subject, body;
};

bool ReadMail(ABFunction& call, MailTexts& mail) {
    struct Part {
        const char* name;
        WString& text;
    };
    for (const Part& part : {Part{"to", mail.to}, {"subject", mail.subject}, {"body", mail.body}}) {
        if (call.ParseArgument(part.text)) continue;
        Print(u"no '" + WString(part.name) + u"' specified for mailTo command");
        return false;
    }
    return true;
}

void TellMailed(bool mailed) {
    Print(mailed ? u"mailed." : u"No mail program was found.");
}

constexpr ScriptMethod MailMethods[] = {
    {"mailTo", "(to,sbjct,bdy)|d|d|d", "mails the text to the specified email address",
     [](ABFunction& call, WString&) {
         MailTexts mail;
         if (ReadMail(call, mail)) TellMailed(SendMailViaShell(mail.to, mail.subject, mail.body));
     },
     true},
    {"sendMail", "(to,sbjct,bdy,atchmnt)|d", "mails the attachment file to the specified email address",
     [](ABFunction& call, WString&) {
         MailTexts mail;
         if (!ReadMail(call, mail)) return;
         WString attachment;
         if (!call.ParseArgument(attachment) || !FileExists(attachment))
             return Print(u"no 'attachment' specified,or not found for mailTo command");
         TellMailed(SendMail(mail.to, mail.subject, mail.body, attachment));
     },
     true},
};

// --- Script functions for speech ---

/// Reads the texts of scripts aloud. Created when it is first needed.
std::optional<platform::Speech> voice;

void SpeakText(ABFunction& call, WString&) {
    WString text;
    if (!call.ParseArgument(text)) return;
    if (!voice) voice.emplace();
    if (voice->SpeakText(text.ToUtf8())) return;
    voice.reset();
    LogPrintfLn("failed to obtain Voice object");
}

void SetTo(int& setting, ABFunction& call) {
    if (WString number; call.ParseArgument(number) && !number.IsEmpty()) setting = number.ToInt();
}

void Tell(int setting, WString& value) {
    value = WString(setting);
    Print(value);
}

constexpr ScriptMethod SpeechMethods[] = {
    {"say", "(text)|d|d", "plays the text using the text-to-speech synthesiser", SpeakText, true},
    {"listVoices", "()|d|d", "lists the installed voices for the text-to-speech synthesiser"},
    {"setVoice", "(name)|d", "sets the voice for the text-to-speech synthesiser"},
    {"getVoice", "()|d|d", "gets the voice of the text-to-speech synthesiser",
     [](ABFunction&, WString&) {
         if (voice) Print(u"speech-dispatcher");
     },
     true},
    {"setVol", "(num)|d|d", "sets the volume of the text-to-speech synthesiser (0 -> 100)",
     [](ABFunction& call, WString&) {
         if (voice) SetTo(voice->volume, call);
     },
     true},
    {"getVol", "()|d|d", "gets the volume of the text-to-speech synthesiser",
     [](ABFunction&, WString& value) {
         if (voice) Tell(voice->volume, value);
     },
     true},
    {"setRate", "(num)|d", "sets the rate of the text-to-speech synthesiser (-10 -> 10)",
     [](ABFunction& call, WString&) {
         if (voice) SetTo(voice->rate, call);
     },
     true},
    {"getRate", "()|d|d", "gets the rate of the text-to-speech synthesiser",
     [](ABFunction&, WString& value) {
         if (voice) Tell(voice->rate, value);
     },
     true},
    {"pause", "()|d|d", "pauses the speech",
     [](ABFunction&, WString&) {
         if (voice) voice->Pause();
     },
     true},
    {"resume", "()|d|d", "resumes the paused speech",
     [](ABFunction&, WString&) {
         if (voice) voice->Resume();
     },
     true},
};

constexpr ScriptMethod SfxMethods[] = {
    {"play", "(sound file)|d|d", "plays a sound file"},
    {"stop", "(sfxID)|d|d|d", "stops the sound file"},
    {"pause", "(sfxID)|d|d", "pauses the sound file"},
    {"resume", "(sfxID)|d|d", "resumes the sound file"},
    {"setVol", "(sfxID,vol)|d|d", "sets the volume of the sound file"},
    {"getVol", "(sfxID)|d|d", "gets the volume of the sound file"},
    {"setPan", "(sfxID,pan)|d|d", "sets the 3d panning of the sound file"},
    {"getPan", "(sfxID)|d|d", "gets the 3d panning of the sound file"},
    {"setRate", "(sfxID,rate)|d", "sets the rate of the sound file"},
    {"getRate", "(sfxID)|d|d", "gets the rate of the sound file"},
    {"setLoop", "(sfxID,bool)|d", "sets the number of loops to play the sound (0=infinite)"},
};

constexpr ScriptMethod DbMethods[] = {
    {"open", "(database)|d|d", "opens the database"},
    {"close", "(database)|d|d", "closes the database"},
    {"query", "(SQL parameters)|d",
     "queries the current database with the specified commands and parameters"},
};

} // namespace

void SetScriptCanvas(Bitmap* (*canvas)()) {
    screenCanvas = canvas;
}

const ScriptModule SfxModule = {"sfx", "sound playback functions", "|B|C003000Sound Methods:|b", SfxMethods};
const ScriptModule DrawModule = {"draw", "all direct to screen Rendering functions",
                                 "|B|C003000Draw Methods:|b", DrawMethods};
const ScriptModule MailModule = {"mail", "functions to send mail", "|B|C003000Mail Methods:|b", MailMethods};
const ScriptModule DbModule = {"db", "functions to access databases", "|B|C003000Database Methods:|b",
                               DbMethods};
const ScriptModule SpeechModule = {"speech", "Speech Synthesiser functions",
                                   "|B|C003000Text-to-speech Methods:|b", SpeechMethods};

} // namespace ambrel
