#include "editor/windows/WelcomeWindow.h"

#include "editor/windows/HardwareReport.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/gui/base/Depths.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/input/KeyFocus.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/controls/requesters/RequesterParts.h"
#include "engine/host/files/Files.h"
#include "platform/desktop/Events.h"

#include <utility>

namespace ambrel {

namespace {

constexpr double Margin = 16, Top = 42, PictureWidth = 320, PictureHeight = 240, TextWidth = 250;
constexpr double TextLeft = PictureWidth + 2 * Margin, Width = TextLeft + TextWidth + Margin;
constexpr double ButtonHeight = 26, ButtonTop = Top + PictureHeight + Margin;
constexpr double Height = ButtonTop + ButtonHeight + Margin;

// File name of the picture in the welcome window. The same picture is displayed while the editor starts.
constexpr char PictureName[] = "::RESOURCE:126";
constexpr char Greeting[] = "Before the first start, Ambrel Media\nmeasures how fast this computer\ncan show "
                            "presentations.\n\nThis takes a few seconds and\nchanges nothing.";
constexpr char Again[] = "Ambrel Media measures again how fast\nthis computer can show "
                         "presentations.\n\nThis takes a few seconds and\nchanges nothing.";

/// Returns the message that the editor cannot save its settings. Used if the report cannot be saved: the
/// settings are stored in the same folder, so they cannot be saved either.
WString NothingIsKept() {
    return "Ambrel Media cannot write to the folder\n" + WString::FromUtf8(NativePath("c:\\")) +
           "\n\nIt will forget its settings, and cannot keep a copy of unsaved work in case of a crash.";
}

} // namespace

bool WelcomeWindow::Run(bool firstTime) {
    if (!guiSettings.attended || !Open(firstTime)) return true;
    const AttentionGuard attention;
    const ModalLoop loop;
    SetKeyboardFocus(this);
    bool goesOn = WaitForChoice() == Choice::Go;
    if (goesOn) {
        RunHardwareTest();
        goesOn = WaitForChoice() == Choice::Go;
    }
    RemoveKeyboardFocus(this);
    Hide();
    return goesOn;
}

bool WelcomeWindow::Open(bool firstTime) {
    const FX look = ChooseRequesterLook(nullptr);
    if (!Create(nullptr, {tag::Look(&look), tag::X((vscreen.GetScreenWidth() - Width) / 2),
                          tag::Y((vscreen.GetScreenHeight() - Height) / 2), tag::Width(Width),
                          tag::Height(Height), tag::Z(depth::Forms), tag::Resizable(false),
                          tag::Text(WString(CaptionStyle) +
                                    (firstTime ? "Welcome to Ambrel Media" : "System Settings"))}))
        return false;
    picture_ = NewObject<ImageObject>(this, {tag::X(Margin), tag::Y(Top), tag::Width(PictureWidth),
                                             tag::Height(PictureHeight), tag::Dead(true),
                                             ImageObject::FileName(PictureName)});
    text_ = NewObject<TextObject>(this, {tag::X(TextLeft), tag::Y(Top), tag::Width(TextWidth),
                                         tag::Dead(true), TextObject::Multiline(true),
                                         tag::Font(guiSettings.fontName, guiSettings.fontSize + 1),
                                         tag::Text(WString(CaptionStyle) + (firstTime ? Greeting : Again))});
    progress_ =
        NewObject<ProgressBarObject>(this, {tag::X(TextLeft), tag::Y(ButtonTop - Margin - 24),
                                            tag::Width(TextWidth), tag::Height(24), tag::Hidden(true)});
    findings_ = NewObject<TextAreaObject>(this, {tag::X(Margin), tag::Y(Top), tag::Width(Width - 2 * Margin),
                                                 tag::Height(PictureHeight), tag::Hidden(true),
                                                 tag::Font(guiSettings.fontName, guiSettings.fontSize)});
    const auto button = [this](double x, double width, const char* text) {
        return NewObject<ButtonObject>(this, {tag::X(x), tag::Y(ButtonTop), tag::Width(width),
                                              tag::Height(ButtonHeight), tag::Text(text)});
    };
    constexpr double goWidth = 190, leaveWidth = 150;
    go_ = button(Width - Margin - goWidth, goWidth, "Detect System Settings...");
    controls_.On(go_, {.released = [this] { choice_ = Choice::Go; }});
    leave_ = button(Margin, leaveWidth, "Don't Run, just Exit");
    controls_.On(leave_, {.released = [this] { choice_ = Choice::Leave; }});
    return picture_ && text_ && progress_ && findings_ && go_ && leave_;
}

WelcomeWindow::Choice WelcomeWindow::WaitForChoice() {
    choice_ = Choice::None;
    while (ProgramRunning && choice_ == Choice::None) MainLoopPass();
    return choice_;
}

void WelcomeWindow::RunHardwareTest() {
    go_->Disable();
    leave_->Disable();
    progress_->Show();
    const WString report = InspectMachine(true, [this](int overall, int part) {
        // The computer test fills the first half of the progress bar, the test of the displays fills the
        // second half.
        progress_->value = static_cast<float>(overall == 0 ? part / 2 : 50 + part / 2);
        progress_->Update();
        MainLoopPass();
    });
    progress_->Hide();
    picture_->Hide();
    text_->Hide();
    const WString conclusion = ConclusionOf(report);
    findings_->SetText(PlainTextToMarkup(conclusion.IsEmpty() ? NothingIsKept() : conclusion));
    findings_->Show();
    go_->SetButtonText("Start Ambrel Media");
    go_->Enable();
    leave_->Enable();
    Invalidate();
}

void WelcomeWindow::OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) {
    WindowObject::OnMess(sender, message, p1, p2, p3);
    const bool waits = go_ && !go_->TestFlags(FLAG_DISABLED);
    switch (message) {
    case MSG_CHARKEYDOWN:
        if (p1 == platform::key::Enter && waits) choice_ = Choice::Go;
        [[fallthrough]];
    case MSG_KEYDOWN:
    case MSG_KEYUP: SetHandled(true); break;
    default: break;
    }
}

} // namespace ambrel
