#pragma once

#include "engine/gui/controls/ButtonObject.h"
#include "engine/gui/controls/CheckBoxObject.h"
#include "engine/gui/controls/WindowObject.h"
#include "engine/gui/graphic/TextObject.h"

#include <map>
#include <memory>
#include <optional>
#include <vector>

namespace ambrel {

class ImageObject;

/// A picture on a requester, from a bank.
struct RequesterPicture {
    Bank* bank = nullptr;
    int row = 0;
    int column = 0;
    int frameCount = 0;
    /// A width or height of 0 is the picture's own.
    Rect place{0, 0, 0, 0};
    bool keyed = true; ///< magenta is transparent
    int alpha = 0;
};

struct RequesterOptions {
    /// In the middle of the screen where not set.
    std::optional<int> x{};
    std::optional<int> y{};
    int width = 350;
    int height = 150;
    /// A look of the window without an image bank only gives the requester's own ground.
    const FX* look = nullptr;
    std::optional<int> alpha{};
    bool plain = false;
    std::vector<RequesterPicture> pictures{};
    /// Line i, of those separated by "||", explains button i while the mouse is over it.
    WString help{};
    Rect helpPlace{10, 50, 200, 200};
    /// Additional creation options of single buttons, whose size is then `optionButtonSize`.
    std::map<int, std::shared_ptr<const TagList>> buttonTags{};
    Vector3 optionButtonSize{0, 23, 0};
    /// With a key, the user may say that this question is not to be asked again.
    WString dontShowKey{};
};

/// A question in a window of its own. The program waits for the answer; everything on the screen goes on.
class RequesterClass {
public:
    /// Answers besides the number of a button.
    static constexpr int Escaped = -2;
    static constexpr int Closed = 5001;

    /// `buttons` holds labels separated by "||"; "&" marks a label's key. Answers the number of the button,
    /// with `defaultIndex` for Enter, Escaped or Closed. One that is not asked again has its last answer.
    int Requester(const WString& message, int defaultIndex, const WString& buttons, const WString& title,
                  const RequesterOptions& options = {});

    /// How many are open now.
    static int OpenCount();

private:
    class Window;
};

/// Tells the user something; he can only agree.
void DoRequester(const WString& title, const WString& message, const WString& secondMessage = {});

/// "&Yes||&No" taken apart.
struct ButtonLabel {
    WString text;     ///< with the key underlined
    char16_t key = 0; ///< in lower case
};
std::vector<ButtonLabel> SplitButtonLabels(const WString& labels);
std::vector<WString> SplitAtBars(const WString& text);

} // namespace ambrel
