#pragma once

#include "editor/bars/BarGadgets.h"
#include "engine/host/Geometry.h"

#include <array>

namespace ambrel {

class Editor;
class ImageActor;
class MediaActor;
struct ActorState;

/// Whether a picture or film is cropped, and the spins that say how much is cut off at each edge, as
/// fractions of its size.
class CropGadgets {
public:
    void Create(GObject* bar, double y, const char* text);
    void SetEnabled(bool enabled);
    /// Cropped pictures show what their edited point has. The others keep their margins for the next time.
    void Fill(const ImageActor& actor, const ActorState& look);
    void Fill(const MediaActor& actor, const ActorState& look);

    /// True when the author has changed one of them. The margin on the other side gives way so that a part of
    /// the picture remains.
    bool Take(const GObject* sender, int message);
    /// Crops the actor as they say.
    void Change(Editor& editor, ImageActor& actor) const;
    void Change(Editor& editor, MediaActor& actor) const;

private:
    void Show(bool on, const Rect& crop);
    Rect GetCrop() const;
    template <class Kind>
    void Change(Editor& editor, Kind& actor, void (Kind::*apply)()) const;

    enum Side { Left, Top, Right, Bottom };
    struct Margin {
        GuiPtr<SpinObject> spin;
        GuiPtr<TextObject> caption;
    };
    GuiPtr<CheckBoxObject> on_;
    std::array<Margin, 4> margins_;
};

} // namespace ambrel
