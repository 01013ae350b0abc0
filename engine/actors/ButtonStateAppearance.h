#pragma once

#include "engine/gui/base/TagList.h"
#include "engine/host/Geometry.h"
#include "engine/host/WString.h"

#include <array>

namespace ambrel {

class Actor;
class VeltroFile;
struct ActorFile;

/// Appearance of a button or window in one state, e.g. normal or pressed. If `imageFile` is set, the picture
/// is shown. Otherwise, a rectangle with a frame is drawn in the three colours.
struct ButtonStateAppearance {
    /// Stored in presentation files, but not used by the programs.
    bool useImage = false;
    Colour highColour{};
    Colour lowColour{};
    Colour insideColour{};
    WString imageFile{};
    WString text{};
    /// Markup in front of the text, which determines its font and colours.
    WString format{};

    void Write(VeltroFile& file) const;
    void Read(VeltroFile& file);
    friend bool operator==(const ButtonStateAppearance&, const ButtonStateAppearance&) = default;
};

/// Appearance of a button or window in all states: normal, highlighted, selected and disabled.
class ButtonAppearances {
public:
    /// Copies the default appearance for new buttons.
    ButtonAppearances() : states_(DefaultButtonAppearances()) {}
    explicit ButtonAppearances(const std::array<ButtonStateAppearance, 4>& states) : states_(states) {}
    /// Returns the default appearance for new buttons. The editor sets it to that of the last edited button.
    static std::array<ButtonStateAppearance, 4>& DefaultButtonAppearances();

    const ButtonStateAppearance& operator[](int state) const { return states_.at(state); }
    /// Changes the appearance of the actor in one state and updates its objects.
    void Set(Actor& actor, int state, const ButtonStateAppearance& appearance);

    void ScaleLetters(Actor& actor, double factor);

    /// Returns the caption with the font and colours of the normal state.
    WString Caption() const { return states_[0].format + states_[0].text; }
    WString Formatted(const WString& text) const { return states_[0].format + text; }
    /// Searches for the picture files of all states. If a file is missing, the button is drawn without a
    /// picture.
    void FindButtonPictures(const Actor& actor);
    /// Returns the options for creating a control object with this appearance.
    TagList Tags() const;
    /// Updates the caption of the actor's objects, and their colours in one state.
    void Show(const Actor& actor, int state) const;
    void AddButtonPictureFiles(std::vector<ActorFile>& files, const WString& folder) const;

private:
    std::array<ButtonStateAppearance, 4> states_;
};

/// Shows a caption on the actor's first object, in all states.
void ShowCaption(const Actor& actor, const WString& caption);

} // namespace ambrel
