#pragma once

#include "engine/gui/base/TagList.h"
#include "engine/host/Geometry.h"
#include "engine/host/WString.h"

#include <array>

namespace ambrel {

class Actor;
class VeltroFile;
struct ActorFile;

/// How a button or window looks in one of its states. A state with a picture shows that, the others a drawn
/// face in these colours.
struct ButtonStateAppearance {
    bool useImage = false; ///< stored, without meaning
    Colour highColour;
    Colour lowColour;
    Colour insideColour;
    WString imageFile;
    WString text;
    /// Markup that stands in front of the text.
    WString format;

    void Write(VeltroFile& file) const;
    void Read(VeltroFile& file);
    friend bool operator==(const ButtonStateAppearance&, const ButtonStateAppearance&) = default;
};

/// The looks of a control actor: normal, highlighted, selected, disabled.
class ButtonAppearances {
public:
    /// As new buttons start.
    ButtonAppearances() : states_(Defaults()) {}
    explicit ButtonAppearances(const std::array<ButtonStateAppearance, 4>& states) : states_(states) {}
    /// The editor keeps them at the last edited look.
    static std::array<ButtonStateAppearance, 4>& Defaults();

    const ButtonStateAppearance& operator[](int state) const { return states_.at(state); }
    /// Shows it on the actor's objects, too.
    void Set(Actor& actor, int state, const ButtonStateAppearance& appearance);

    void ScaleLetters(Actor& actor, double factor);

    /// The caption in the format of the normal state.
    WString Caption() const { return states_[0].format + states_[0].text; }
    WString Formatted(const WString& text) const { return states_[0].format + text; }
    /// Looks for the pictures. A missing one gives way to the drawn face.
    void FindImages(const Actor& actor);
    /// What a control object is created with.
    TagList Tags() const;
    /// Gives the looks of the actor's objects their captions, and the colours of one state.
    void Show(const Actor& actor, int state) const;
    void AddFiles(std::vector<ActorFile>& files, const WString& folder) const;

private:
    std::array<ButtonStateAppearance, 4> states_;
};

/// Shows a caption on all looks of an actor's first object.
void ShowCaption(const Actor& actor, const WString& caption);

} // namespace ambrel
