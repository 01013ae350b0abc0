#pragma once

#include "engine/gui/base/TagList.h"
#include "engine/host/Geometry.h"
#include "engine/host/WString.h"

#include <array>

namespace ambrel {

class Actor;
class VeltroFile;
struct ActorFile;

/// Appearance of a button in one state, e.g. normal or pressed. If `imageFile` is empty, a rectangle with a
/// frame is drawn instead of a picture.
struct ButtonStateAppearance {
    /// Stored in presentation files, but not used by the programs.
    bool useImage = false;
    Colour highColour{};
    Colour lowColour{};
    Colour insideColour{};
    WString imageFile{};
    WString text{};
    /// Formatting codes for the text, e.g. for its font and colour.
    WString format{};

    void Write(VeltroFile& file) const;
    void Read(VeltroFile& file);
    friend bool operator==(const ButtonStateAppearance&, const ButtonStateAppearance&) = default;
};

/// Appearance of a button in all states: normal, highlighted, selected and disabled.
class ButtonAppearances {
public:
    /// Copies the default appearance for new buttons.
    ButtonAppearances() : states_(DefaultButtonAppearances()) {}
    /// Returns the appearance of new buttons. The editor changes it to the appearance of the button that was
    /// edited last.
    static std::array<ButtonStateAppearance, 4>& DefaultButtonAppearances();

    const ButtonStateAppearance& operator[](int state) const { return states_.at(state); }
    /// Changes the actor's appearance in one state, and redraws the actor.
    void Set(Actor& actor, int state, const ButtonStateAppearance& appearance);

    void ScaleLetters(Actor& actor, double factor);

    /// Returns the text of the button, with formatting codes for its font and colours.
    WString Caption() const { return states_[0].format + states_[0].text; }
    WString Formatted(const WString& text) const { return states_[0].format + text; }
    /// Searches for the picture files of all states if they are no longer in their folder.
    void FindButtonPictures(const Actor& actor);
    /// Returns this appearance as options for creating a button.
    TagList Tags() const;
    /// Updates the text of the actor's objects, and their colours in the given state.
    void Show(const Actor& actor, int state) const;
    void AddButtonPictureFiles(std::vector<ActorFile>& files, const WString& folder) const;

private:
    std::array<ButtonStateAppearance, 4> states_;
};

/// Shows a caption on the actor's first object, in all states.
void ShowCaption(const Actor& actor, const WString& caption);

} // namespace ambrel
