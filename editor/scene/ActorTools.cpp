#include "editor/scene/ActorTools.h"

#include "engine/actors/ButtonActor.h"
#include "engine/actors/ImageActor.h"
#include "engine/actors/MediaActor.h"
#include "engine/actors/SFXActor.h"
#include "engine/actors/TextActor.h"
#include "engine/gui/base/GObject.h"

#include <algorithm>
#include <utility>

namespace ambrel {

namespace {

template <class Kind>
std::function<void(Actor&)> Keep(const Actor& actor) {
    return [kept = static_cast<const Kind&>(actor).settings](Actor& changed) mutable {
        std::swap(static_cast<Kind&>(changed).settings, kept);
        changed.ApplySettings();
    };
}

template <class Kind>
bool& Loop(Actor& actor) {
    return static_cast<Kind&>(actor).settings.loop;
}

std::function<void(Actor&)> KeepAppearances(const Actor& actor) {
    return [kept = static_cast<const ButtonActor&>(actor).GetAppearances()](Actor& changed) mutable {
        auto& button = static_cast<ButtonActor&>(changed);
        const ButtonAppearances present = button.GetAppearances();
        for (int state = STATE_NORMAL; state <= STATE_DISABLED; ++state)
            button.SetStateAppearance(state, kept[state]);
        kept = present;
    };
}

std::function<void(Actor&)> KeepText(const Actor& actor) {
    return [restore = static_cast<const TextActor&>(actor).SaveText()](Actor& changed) mutable {
        auto& text = static_cast<TextActor&>(changed);
        std::exchange(restore, text.SaveText())(text);
    };
}

constexpr ActorTools Tools[] = {
    {.type = ActorTypeCode::Image,
     .save = "Save Image Actor as Image...",
     .change = "Change Image...",
     .copyLooks = "Template Image",
     .selectFile = &SceneActors::SelectImageFile,
     .keepSettings = Keep<ImageActor>},
    {.type = ActorTypeCode::Text,
     .name = "Text",
     .save = "Save Text Actor as Image...",
     .keepSettings = KeepText},
    {.type = ActorTypeCode::Sound,
     .change = "Change Sound...",
     .copyLooks = "Template Sound",
     .selectFile = &SceneActors::SelectSoundFile,
     .loop = Loop<SFXActor>,
     .keepSettings = Keep<SFXActor>},
    {.type = ActorTypeCode::Media,
     .name = "Media",
     .save = "Save Media Actor Frame as Image...",
     .change = "Change Media...",
     .copyLooks = "Template Media",
     .selectFile = &SceneActors::SelectMediaFile,
     .loop = Loop<MediaActor>,
     .keepSettings = Keep<MediaActor>},
    {.type = ActorTypeCode::Threed,
     .name = "3D",
     .save = "Save Model Actor as Image...",
     .change = "Change Model...",
     .copyLooks = "Template Model",
     .selectFile = &SceneActors::Select3DFile,
     .turns = true},
    {.type = ActorTypeCode::Button,
     .name = "Button",
     .save = "Save Button as Image...",
     .keepSettings = KeepAppearances},
};

} // namespace

const ActorTools& ToolsFor(const Actor* actor) {
    static constexpr ActorTools none{.type = ActorTypeCode::None};
    const auto* found =
        actor ? std::ranges::find(Tools, actor->TypeCode(), &ActorTools::type) : std::end(Tools);
    return found == std::end(Tools) ? none : *found;
}

std::function<void(Actor&)> KeepSettings(const Actor& actor) {
    const auto keep = ToolsFor(&actor).keepSettings;
    return keep ? keep(actor) : [](Actor&) {};
}

} // namespace ambrel
