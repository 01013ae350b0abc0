#pragma once

#include "engine/actors/Actor.h"
#include "engine/gui/controls/ToolBarObject.h"

namespace ambrel {

class Editor;

/// Buttons that insert actors into the edited scene.
class ObjectBar : public ToolBarObject {
public:
    explicit ObjectBar(Editor& editor) : editor_(editor) {}
    bool Init();

    void ImageButtonHit();
    void SoundButtonHit();
    void MediaButtonHit();
    void ThreedButtonHit();
    void TextButtonHit();
    void LastSceneButtonHit();
    void ControlButtonHit(ActorTypeCode kind);

    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;

private:
    Editor& editor_;
};

} // namespace ambrel
