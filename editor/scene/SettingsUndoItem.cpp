#include "editor/scene/SettingsUndoItem.h"

#include "editor/Editor.h"
#include "editor/bars/PropertyBars.h"
#include "editor/scene/Selection.h"
#include "editor/scene/SerialLookup.h"
#include "engine/actors/ButtonActor.h"
#include "engine/actors/ImageActor.h"
#include "engine/actors/MediaActor.h"
#include "engine/actors/SFXActor.h"
#include "engine/gui/base/GObject.h"

#include <vector>

namespace ambrel {

namespace {

struct ImageSettings {
    using Kind = ImageActor;
    bool cropOn, greyScale, loop, pingPong;
    Rect crop;
    uint32_t tolerance, start, repeat, end;

    explicit ImageSettings(const ImageActor& actor)
        : cropOn(actor.cropOn), greyScale(actor.greyScale), loop(actor.GetLoop()),
          pingPong(actor.GetPingPong()), crop(actor.crop), tolerance(actor.transparentTolerance),
          start(actor.GetStartFrame()), repeat(actor.GetRepeatFrame()), end(actor.GetEndFrame()) {}
    void GiveTo(ImageActor& actor) const {
        actor.cropOn = cropOn;
        actor.crop = crop;
        actor.greyScale = greyScale;
        actor.transparentTolerance = tolerance;
        actor.ApplyFilters();
        actor.SetLoop(loop);
        actor.SetPingPong(pingPong);
        actor.SetFrameRange(start, repeat, end);
    }
};

struct MediaSettings {
    using Kind = MediaActor;
    bool cropOn, loop;
    Rect crop;
    int64_t start, end;

    explicit MediaSettings(const MediaActor& actor)
        : cropOn(actor.cropOn), loop(actor.loop), crop(actor.crop), start(actor.rangeStart),
          end(actor.rangeEnd) {}
    void GiveTo(MediaActor& actor) const {
        actor.cropOn = cropOn;
        actor.crop = crop;
        actor.loop = loop;
        actor.rangeStart = start;
        actor.rangeEnd = end;
        actor.ApplyPlaySettings();
    }
};

struct SoundSettings {
    using Kind = SFXActor;
    bool loop;

    explicit SoundSettings(const SFXActor& actor) : loop(actor.loop) {}
    void GiveTo(SFXActor& actor) const { actor.loop = loop; }
};

struct ButtonSettings {
    using Kind = ButtonActor;
    std::vector<ButtonStateAppearance> appearances;

    explicit ButtonSettings(const ButtonActor& actor) {
        for (int state = STATE_NORMAL; state <= STATE_DISABLED; ++state)
            appearances.push_back(actor.GetStateAppearance(state));
    }
    void GiveTo(ButtonActor& actor) const {
        for (int state = STATE_NORMAL; state <= STATE_DISABLED; ++state)
            actor.SetStateAppearance(state, appearances[state]);
    }
};

template <class Settings>
std::function<void(Actor&)> Keep(const Actor& actor) {
    using Kind = typename Settings::Kind;
    return [kept = Settings(static_cast<const Kind&>(actor))](Actor& changed) mutable {
        auto& own = static_cast<Kind&>(changed);
        const Settings present(own);
        kept.GiveTo(own);
        kept = present;
    };
}

std::function<void(Actor&)> KeepSettings(const Actor& actor) {
    switch (actor.TypeCode()) {
    case ActorTypeCode::Image: return Keep<ImageSettings>(actor);
    case ActorTypeCode::Media: return Keep<MediaSettings>(actor);
    case ActorTypeCode::Sound: return Keep<SoundSettings>(actor);
    case ActorTypeCode::Button: return Keep<ButtonSettings>(actor);
    default: return [](Actor&) {};
    }
}

} // namespace

SettingsUndoItem::SettingsUndoItem(Editor& editor, const Actor& actor)
    : UndoItem("Undo Change Settings"), editor_(editor), actor_(actor.serial),
      exchange_(KeepSettings(actor)) {}

bool SettingsUndoItem::Swap() {
    Actor* actor = FindActorBySerial(*editor_.presentation, actor_);
    if (!actor) return false;
    Selection& selection = *editor_.selection;
    selection.RemoveEditHooks(*actor); // buttons may make their objects anew
    exchange_(*actor);
    selection.SetupEditHooks(*actor);
    selection.ShowChanged(*actor);
    editor_.bars->SetupAllBars();
    return true;
}

} // namespace ambrel
