#pragma once

#include "editor/menus/MenuCommand.h"
#include "engine/actors/Actor.h"
#include "engine/gui/controls/ChoiceButtonObject.h"
#include "engine/gui/controls/Controls.h"
#include "engine/gui/controls/menus/ToolBarObject.h"
#include "engine/gui/graphic/TextObject.h"

#include <vector>

namespace ambrel {

class Editor;

/// Buttons that insert actors (e.g. a picture or a text) into the edited scene. Some of them have a context
/// menu with further kinds of actors.
class ObjectBar : public ToolBarObject {
public:
    explicit ObjectBar(Editor& editor) : editor_(editor) {}
    bool Init();

    // Functions that insert an actor and select it. If the actor needs a file, they open a file dialog.

    void ImageButtonHit();
    void SoundButtonHit();
    void MediaButtonHit();
    void ThreedButtonHit();
    void TextButtonHit();
    void LastSceneButtonHit();
    void ControlButtonHit(ActorTypeCode kind);

private:
    ControlActions ActionsOf(MenuCommand command);
    Actor* AddActor(ActorTypeCode kind, const WString& content);

    Editor& editor_;
    bool doubleClicked_ = false;
    std::vector<GuiPtr<ChoiceButtonObject>> buttons_;
    std::vector<GuiPtr<TextObject>> captions_;
    Controls controls_{*this};
};

} // namespace ambrel
