#pragma once

#include "engine/gui/controls/ButtonObject.h"
#include "engine/gui/controls/CheckBoxObject.h"
#include "engine/gui/controls/WindowObject.h"
#include "engine/gui/graphic/TextObject.h"

#include <chrono>
#include <map>
#include <memory>
#include <optional>
#include <vector>

namespace ambrel {

class ImageObject;

/// A picture that is shown in a message box.
struct RequesterPicture {
    Bank* bank = nullptr;
    int row = 0;
    int column = 0;
    int frameCount = 0;
    /// Position and size of the picture. If width or height is 0, the picture's own size is used.
    Rect place{0, 0, 0, 0};
    /// If true, magenta pixels of the picture are transparent.
    bool keyed = true;
    int alpha = 0;
};

struct RequesterOptions {
    /// Position of the message box. If not set, it is in the centre of the screen.
    std::optional<int> x{};
    std::optional<int> y{};
    int width = 350;
    int height = 150;
    /// Colours, frame and background picture of the message box. Without a background picture, the whole
    /// default look is used.
    const FX* look = nullptr;
    std::optional<int> alpha{};
    bool plain = false;
    std::vector<RequesterPicture> pictures{};
    /// Help texts for the buttons, separated by "||". A help text is shown while the mouse is over its
    /// button.
    WString help{};
    Rect helpPlace{10, 50, 200, 200};
    /// Additional options for some buttons, by the index of the button. These buttons have the size
    /// `optionButtonSize`.
    std::map<int, std::shared_ptr<const TagList>> buttonTags{};
    Vector3 optionButtonSize{0, 23, 0};
    /// If set, the message box has a check box with which the user can avoid seeing it again. The answer is
    /// saved under this key.
    WString dontShowKey{};
    /// If nobody uses the mouse or the keyboard for this time, the message box closes as if the user had
    /// pressed Escape. 0 means that it waits forever.
    std::chrono::milliseconds timeLimit{};
    /// If true, the message box only opens if the program's window is large enough for it.
    bool mustFit = false;
};

/// A message box. Asks the user a question and waits for the answer. Meanwhile, the main loop runs.
class RequesterClass {
public:
    /// Returned instead of the index of a button if the user presses Escape or closes the message box.
    static constexpr int Escaped = -2;
    static constexpr int Closed = 5001;
    /// Returned if the message box has not opened because of RequesterOptions::mustFit.
    static constexpr int TooLarge = 5002;

    /// Shows a question. `buttons` contains the labels of the buttons, separated by "||". "&" marks the
    /// shortcut letter of a button.
    ///
    /// Returns the index of the pressed button, `defaultIndex` if the user presses Enter, or Escaped or
    /// Closed. If the user has chosen not to see this question again, returns the saved answer immediately.
    int Requester(const WString& message, int defaultIndex, const WString& buttons, const WString& title,
                  const RequesterOptions& options = {});

    /// Returns the number of open message boxes and other windows that wait for an answer, e.g. file dialogs.
    static int OpenMessageBoxCount();

private:
    class Window;
};

/// Shows a message box with a single button.
void DoRequester(const WString& title, const WString& message, const WString& secondMessage = {});

/// Label of a button. For example, the text "&Yes||&No" contains two labels.
struct ButtonLabel {
    /// Text with a formatting code that underlines the shortcut letter.
    WString text;
    /// Letter that presses the button, in lower case.
    char16_t key = 0;
};
std::vector<ButtonLabel> SplitButtonLabels(const WString& labels);
std::vector<WString> SplitAtVerticalBars(const WString& text);

} // namespace ambrel
