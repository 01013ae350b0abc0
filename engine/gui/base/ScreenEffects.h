#pragma once

#include "engine/gui/base/GuiRef.h"
#include "engine/host/WString.h"

namespace ambrel {

/// Paints the ground of a playing scene anew in each frame.
class ScreenEffect {
public:
    virtual ~ScreenEffect() = default;
    virtual void SetSpec(const WString&) {}
    virtual void Reload() {}
    /// After a frame was drawn.
    virtual void Capture() {}
    /// In place of the canvas's background.
    virtual void Apply() = 0;
};

/// The effect that a scene's text names, such as "Displace(water.png)", with its values set; null for none.
ScreenEffect* FindScreenEffect(const WString& spec);
WString GetEffectName(const WString& spec);
WString GetEffectParameter(const WString& spec, int index);

/// The object that shows the playing presentation.
extern GuiRef<> PresentationView;

} // namespace ambrel
