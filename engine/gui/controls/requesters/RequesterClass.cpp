#include "engine/gui/controls/requesters/RequesterClass.h"

#include "engine/display/text/TextLayout.h"
#include "engine/gui/base/Depths.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/input/KeyFocus.h"
#include "engine/gui/base/input/LastInput.h"
#include "engine/gui/base/input/MouseTracking.h"
#include "engine/gui/base/input/PointerNumbers.h"
#include "engine/gui/base/input/Pointers.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/controls/AlertSound.h"
#include "engine/gui/controls/Controls.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/controls/requesters/KeptAnswers.h"
#include "engine/gui/controls/requesters/RequesterParts.h"
#include "engine/gui/graphic/ImageObject.h"
#include "engine/host/log/Log.h"
#include "engine/host/log/Notifier.h"
#include "platform/Clock.h"

#include <algorithm>

namespace ambrel {

namespace {

constexpr char16_t EscapeKey = 27, EnterKey = 13;

/// True if the user has closed the message box without an answer, or chosen "Cancel".
bool IsCancelled(const WString& buttons, int answer) {
    const std::vector<WString> labels = SplitAtVerticalBars(buttons);
    if (answer < 0 || answer >= static_cast<int>(labels.size())) return true;
    WString label = labels[answer];
    label.ReplaceAll(u"&", u"");
    return label == u"Cancel";
}

} // namespace

int RequesterClass::OpenMessageBoxCount() {
    return AttentionGuard::Count();
}

std::vector<WString> SplitAtVerticalBars(const WString& text) {
    std::vector<WString> parts(1);
    for (size_t i = 0; i < text.Length(); ++i) {
        if (text[i] == u'|' && i + 1 < text.Length() && text[i + 1] == u'|') {
            parts.emplace_back();
            ++i;
        } else {
            parts.back() += text[i];
        }
    }
    return parts;
}

std::vector<ButtonLabel> SplitButtonLabels(const WString& labels) {
    std::vector<ButtonLabel> buttons;
    if (labels.IsEmpty()) return buttons;
    for (const WString& part : SplitAtVerticalBars(labels)) {
        ButtonLabel& button = buttons.emplace_back();
        for (size_t i = 0; i < part.Length(); ++i) {
            if (part[i] != u'&' || i + 1 == part.Length()) {
                button.text += part[i];
                continue;
            }
            const char16_t letter = part[++i];
            button.key = letter >= u'A' && letter <= u'Z' ? letter - u'A' + u'a' : letter;
            button.text += WString(u"|U") + WString(letter) + u"|u";
        }
    }
    return buttons;
}

constexpr double TextLeft = 15, TextTop = 40;

Vector3 MeasureMessage(const WString& message) {
    int width = 0, height = 0;
    MeasureFormattedText(CaptionStyle + message, width, height, guiSettings.fontName,
                         guiSettings.fontSize - 1);
    return {double(width), double(height), 0};
}

/// Calculates the size and arrangement of the buttons. Long labels and many buttons make the message box
/// larger than usual.
struct ButtonRows {
    ButtonRows(const std::vector<ButtonLabel>& labels, const RequesterOptions& options);

    static constexpr int Height = 25, Distance = 30;
    int width = 0;
    int perRow = 1;
    int rows = 1;
    /// Width reserved beside the buttons: for the figure, or for the check box "Don't Show this Again".
    int beside;
    int neededWidth;
};

ButtonRows::ButtonRows(const std::vector<ButtonLabel>& labels, const RequesterOptions& options)
    : beside(options.dontShowKey.IsEmpty() ? 70 : 130), neededWidth(options.width) {
    const int count = static_cast<int>(labels.size());
    width = !options.dontShowKey.IsEmpty() ? 80 : count < 5 ? 90 : 50;
    perRow = std::max(1, count);
    if (count == 0 || !options.buttonTags.empty()) return;
    constexpr int besideLabel = 5, leastGap = 8;
    for (const ButtonLabel& label : labels)
        width = std::max(width, static_cast<int>(MeasureMessage(label.text).x) + 2 * besideLabel);
    if (beside + width * count <= options.width) return;
    const int room = vscreen.GetScreenWidth() - beside - leastGap;
    perRow = std::clamp(room / (width + leastGap), 1, count);
    rows = (count + perRow - 1) / perRow;
    perRow = (count + rows - 1) / rows;
    neededWidth = std::max(neededWidth, beside + leastGap + perRow * (width + leastGap));
}

/// Breaks lines that would extend into a picture or beyond the edge, between words if possible.
WString FitMessage(const WString& message, const RequesterOptions& options) {
    double right = options.width - TextLeft;
    for (const RequesterPicture& picture : options.pictures)
        if (picture.place.x > TextLeft) right = std::min(right, picture.place.x - 5);
    if (right - TextLeft < 100 || MeasureMessage(message).x <= right - TextLeft) return message;

    WString fitted, line;
    size_t blank = WString::npos; // position of the last blank in the line
    for (const char16_t unit : message.View()) {
        if (unit == u'\n') {
            fitted << line << u'\n';
            line.Clear();
            blank = WString::npos;
            continue;
        }
        if (unit == u' ') blank = line.Length();
        line += unit;
        if (unit == u' ' || MeasureMessage(line).x <= right - TextLeft) continue;
        const size_t end = blank != WString::npos && blank > 0 ? blank : line.Length() - 1;
        fitted << line.Substring(0, end) << u'\n';
        line = line.Substring(end == blank ? end + 1 : end);
        blank = WString::npos;
    }
    return fitted << line;
}

/// The window of one message box. It exists until the question is answered.
class RequesterClass::Window : public WindowObject {
public:
    Window(const WString& message, int defaultIndex, const WString& buttons, const RequesterOptions& options)
        : message_(FitMessage(message, options)), default_(defaultIndex), labels_(SplitButtonLabels(buttons)),
          options_(options) {}
    ~Window() override { Uninitialise(); }

    bool FitsScreen() const {
        return options_.width <= vscreen.GetScreenWidth() && NeededHeight() <= vscreen.GetScreenHeight();
    }
    bool Open(const WString& title);
    int Wait();
    bool IsNotToBeShownAgain() const { return dontShow_ && dontShow_->GetCheckState(); }

    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;

private:
    int NeededHeight() const;
    bool OpenWindow(const WString& title);
    void AddButtons();
    void AddPictures();
    bool AddTexts();
    void AddDontShowBox();
    void ExplainButtonUnderMouse();
    void CloseIfAbandoned();
    void Answer(char16_t character);

    const WString message_;
    const int default_;
    const std::vector<ButtonLabel> labels_;
    const RequesterOptions options_;
    const ButtonRows buttonRows_{labels_, options_};
    std::vector<WString> help_;
    bool explained_ = false;
    std::vector<GuiPtr<ButtonObject>> buttons_;
    std::vector<GuiPtr<ImageObject>> pictures_;
    GuiPtr<TextObject> text_;
    GuiPtr<TextObject> helpArea_;
    GuiPtr<CheckBoxObject> dontShow_;
    std::optional<int> answer_;
    const int64_t opened_ = platform::Clock::Current().CurrentMilliseconds();
    Controls controls_{*this};
};

bool RequesterClass::Window::Open(const WString& title) {
    if (!OpenWindow(title)) return false;
    controls_.SetCloseButtonHandler([this] { answer_ = Closed; });
    AddButtons();
    AddPictures();
    if (!AddTexts()) return false;
    if (!options_.dontShowKey.IsEmpty()) AddDontShowBox();
    return true;
}

/// Returns the height that the message box needs for the message with the buttons below it, and for the
/// pictures with the check box "Don't Show this Again" below them.
int RequesterClass::Window::NeededHeight() const {
    constexpr double boxRow = 32;
    const double buttonRows = 5 + buttonRows_.rows * ButtonRows::Distance;
    double height = std::max<double>(options_.height, TextTop + MeasureMessage(message_).y + buttonRows);
    if (options_.dontShowKey.IsEmpty()) return static_cast<int>(height);
    for (const RequesterPicture& picture : options_.pictures)
        height = std::max(height, picture.place.y + picture.place.height + boxRow);
    return static_cast<int>(height);
}

bool RequesterClass::Window::OpenWindow(const WString& title) {
    const FX look = ChooseRequesterLook(options_.look);
    const int height = NeededHeight();
    const int x = options_.x.value_or((vscreen.GetScreenWidth() - options_.width) / 2);
    const int y = options_.y.value_or((vscreen.GetScreenHeight() - height) / 2);
    return Create(nullptr,
                  {tag::X(x), tag::Y(y), tag::Width(options_.width), tag::Height(height),
                   tag::Text(title.IsEmpty() ? title : CaptionStyle + title), tag::Z(depth::Questions),
                   tag::Look(&look), tag::Alpha(options_.alpha.value_or(guiSettings.requesterAlpha)),
                   tag::Boxed(options_.plain), CloseButton(true), tag::Resizable(false)});
}

void RequesterClass::Window::AddButtons() {
    const auto& [width, perRow, rows, beside, neededWidth] = buttonRows_;
    const int gap = static_cast<int>((GetWidth() - beside - width * perRow) / (perRow + 1));
    for (int i = 0; i < static_cast<int>(labels_.size()); ++i) {
        TagList tags{tag::X((width + gap) * (i % perRow) + gap),
                     tag::Y(GetHeight() - (rows - i / perRow) * ButtonRows::Distance),
                     tag::Width(width),
                     tag::Height(ButtonRows::Height),
                     tag::Text(labels_[i].text),
                     tag::Id(i + 1)};
        if (const auto own = options_.buttonTags.find(i); own != options_.buttonTags.end()) {
            const Vector3& size = options_.optionButtonSize;
            tags.Add({tag::Width(size.x), tag::Height(size.y), tag::Y(GetHeight() - (size.y + 20)),
                      tag::Include(own->second)});
        }
        buttons_.push_back(NewObject<ButtonObject>(this, tags));
        controls_.On(buttons_.back(),
                     {.released = [this, button = buttons_.back().get()] { answer_ = button->GetId() - 1; }});
    }
}

void RequesterClass::Window::AddPictures() {
    for (const RequesterPicture& picture : options_.pictures) {
        if (picture.bank) pictures_.push_back(NewObject<ImageObject>(this, PictureTags(picture)));
    }
}

bool RequesterClass::Window::AddTexts() {
    const Colour white(255, 255, 255);
    text_ = NewObject<TextObject>(this, {tag::X(TextLeft), tag::Y(TextTop), tag::ForeColour(white),
                                         tag::Font(guiSettings.fontName, guiSettings.fontSize - 1),
                                         tag::Text(CaptionStyle + message_), tag::Dead(true)});
    if (options_.help.IsEmpty()) return text_ != nullptr;
    help_ = SplitAtVerticalBars(options_.help);
    help_.resize(std::max<size_t>(1, labels_.size()));
    const Rect& place = options_.helpPlace;
    helpArea_ = NewObject<TextObject>(this, {tag::X(place.x), tag::Y(place.y), tag::Width(place.width),
                                             tag::Height(place.height), tag::ForeColour(white),
                                             tag::Font(guiSettings.fontName, guiSettings.fontSize),
                                             tag::Dead(true), tag::Text(help_.front())});
    AddMessageListener(this, MSG_MOUSEMOVE);
    return text_ && helpArea_;
}

void RequesterClass::Window::AddDontShowBox() {
    dontShow_ = NewObject<CheckBoxObject>(
        this,
        TagList{tag::X(GetWidth() - 145), tag::Y(GetHeight() - 25), tag::Text("Don't Show this Again")}.Add(
            SmallCheckBoxTags()));
}

int RequesterClass::Window::Wait() {
    {
        const AttentionGuard attention;
        const ModalLoop loop;
        RegisterGObject(this);
        SetKeyboardFocus(this);
        while (!answer_ && ProgramRunning) {
            playback.wholeWindow = true; // the message box may be larger than the canvas
            MainLoopPass();
            CloseIfAbandoned();
        }
        RemoveKeyboardFocus(this);
        UnregisterGObject(this);
    }
    Hide();
    playback.wholeWindow = true;
    MainLoopPass();
    return answer_.value_or(Escaped);
}

void RequesterClass::Window::CloseIfAbandoned() {
    const int64_t unused = FrameStartTime - std::max(opened_, LastInputTime());
    const int64_t limit = options_.timeLimit.count();
    if (answer_ || limit == 0 || unused < limit) return;
    LogPrintfLn("nobody has answered \"%s\": %s", StripFormatCodes(GetText()), text_->GetText());
    answer_ = Escaped;
}

void RequesterClass::Window::OnMess(GObject*, int message, MessParam p1, MessParam p2, MessParam) {
    switch (message) {
    case MSG_MOUSEMOVE: ExplainButtonUnderMouse(); break;
    case MSG_MOUSEENTER: VeltroGUI::SetCursor(pointer::Arrow); break;
    case MSG_MBUTTON1DOWN: alertSound(); break; // a click beside the buttons
    case MSG_KEYUP:
        SetHandled(true);
        if (p1 == EscapeKey) answer_ = Escaped;
        break;
    case MSG_CHARKEYDOWN:
        SetHandled(true);
        if (IsAnswerToBox(static_cast<char16_t>(p1), p2, opened_)) Answer(static_cast<char16_t>(p1));
        break;
    case MSG_KEYDOWN:
    case MSG_CHARKEYUP: SetHandled(true); break;
    default: break;
    }
}

void RequesterClass::Window::Answer(char16_t character) {
    if (character == EnterKey) answer_ = default_;
    for (size_t i = 0; i < labels_.size(); ++i) {
        if (labels_[i].key && labels_[i].key == character) answer_ = static_cast<int>(i);
    }
}

void RequesterClass::Window::ExplainButtonUnderMouse() {
    if (!helpArea_) return;
    const auto over =
        std::ranges::find_if(buttons_, [](const auto& button) { return GOver == button.get(); });
    if (over == buttons_.end() && !explained_)
        return; // Keep the first help text until the mouse is over a button.
    explained_ = true;
    helpArea_->SetTextString(over == buttons_.end() ? WString() : help_[over - buttons_.begin()]);
}

int RequesterClass::Requester(const WString& message, int defaultIndex, const WString& buttons,
                              const WString& title, const RequesterOptions& options) {
    if (message.IsEmpty()) {
        LogError("null in requester");
        return 0;
    }
    const size_t count = SplitAtVerticalBars(buttons).size();
    if (const std::optional<int> kept = LoadSavedAnswer(options.dontShowKey, count)) return *kept;
    if (!guiSettings.attended) {
        Notifier().Tell(title, message);
        return Escaped;
    }
    RequesterOptions shown = options;
    shown.width = ButtonRows(SplitButtonLabels(buttons), shown).neededWidth;
    // Show the standard figure, unless the message box has other pictures, help texts or special buttons.
    if (shown.pictures.empty() && shown.help.IsEmpty() && shown.buttonTags.empty())
        shown.pictures.push_back(RequesterFigurePicture(shown.width));
    // Allocate the window on the heap. When this function ends, queued messages may still refer to the
    // window, so it must be deleted later.
    const GuiPtr<Window> window(new Window(message, defaultIndex, buttons, shown));
    if (options.mustFit && !window->FitsScreen()) return TooLarge;
    if (!window->Open(title)) return 0;
    const int answer = window->Wait();
    const bool isSettled = window->IsNotToBeShownAgain() && (count < 2 || !IsCancelled(buttons, answer));
    SaveAnswer(options.dontShowKey, count, isSettled ? std::optional(answer) : std::nullopt);
    return answer;
}

void DoRequester(const WString& title, const WString& message, const WString& secondMessage) {
    RequesterClass().Requester(secondMessage.IsEmpty() ? message : message + u"\n" + secondMessage, 0, "&Ok",
                               title);
}

} // namespace ambrel
