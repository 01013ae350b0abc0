#pragma once

#include "engine/host/Geometry.h"
#include "engine/host/WString.h"

#include <vector>

namespace ambrel {

class Bitmap;

/// Paints the ground of a playing scene anew in each frame.
class ScreenEffect {
public:
    virtual ~ScreenEffect() = default;
    /// A scene begins.
    virtual void SetSpec(const WString&) {}
    /// Paints on the canvas, which is filled with the colour of the ground.
    virtual void Apply(Bitmap& target, const Rect& canvas, const Colour& ground) = 0;
    /// Everything on the canvas was drawn.
    virtual void Capture(const Bitmap&, const Rect& /*canvas*/) {}
};

/// All that a scene can have.
std::vector<WString> ScreenEffectNames();
/// The effect that a scene's text names, such as "Displace(water.png)", with its values set; null for none.
ScreenEffect* FindScreenEffect(const WString& spec);
WString GetEffectName(const WString& spec);
WString GetEffectParameter(const WString& spec, int index);
/// The picture that the effect works with; empty for none.
WString GetEffectFile(const WString& spec);
/// The same text with another name for the picture.
WString WithEffectFile(const WString& spec, const WString& fileName);

} // namespace ambrel
