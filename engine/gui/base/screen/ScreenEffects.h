#pragma once

#include "engine/host/Geometry.h"
#include "engine/host/WString.h"

#include <vector>

namespace ambrel {

class Bitmap;

/// An effect that paints the background of a playing scene in each frame.
class ScreenEffect {
public:
    virtual ~ScreenEffect() = default;
    /// Sets the parameters of the effect when a scene begins. The text also contains the name of the effect,
    /// e.g. "Displace(water.png)".
    virtual void SetSpec(const WString&) {}
    /// Paints the background on the canvas, which is already filled with the colour `ground`.
    virtual void Apply(Bitmap& target, const Rect& canvas, const Colour& ground) = 0;
    /// Called after everything on the canvas was drawn, so that the effect can use the picture in the next
    /// frame.
    virtual void Capture(const Bitmap&, const Rect& /*canvas*/) {}
};

/// Returns the names of all effects that a scene can have.
std::vector<WString> ScreenEffectNames();
/// Returns the effect for a text such as "Displace(water.png)" and sets its parameters. Returns null if there
/// is no such effect.
ScreenEffect* FindScreenEffect(const WString& spec);
WString GetEffectName(const WString& spec);
WString GetEffectParameter(const WString& spec, int index);
/// Returns the picture file that the effect uses, or an empty name if it uses none.
WString GetEffectPictureFile(const WString& spec);
/// Returns `spec` with another picture file.
WString ReplaceEffectPictureFile(const WString& spec, const WString& fileName);

} // namespace ambrel
