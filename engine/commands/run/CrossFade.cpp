#include "engine/commands/run/CrossFade.h"

#include "engine/actors/Actor.h"
#include "engine/commands/run/CommandEffects.h"
#include "engine/commands/run/EffectRows.h"
#include "engine/display/Bitmap.h"
#include "engine/gui/base/GObject.h"
#include "engine/gui/base/looks/BitmapCache.h"
#include "engine/gui/base/looks/FX.h"
#include "engine/host/files/FileSearch.h"

namespace ambrel {

namespace {

using enum CommandField;

/// What the command does with the fade. The numbers are stored in files.
enum Fade : int64_t { Create, SetLength, AddFlags, AddFlags2, Resume, Pause, ChangeMap, Stop, End };

std::shared_ptr<Bitmap> MakePlainMap() {
    auto map = std::make_shared<Bitmap>();
    map->Create({.width = 256, .height = 1, .depth = 8});
    if (const BitmapLock lock(*map); lock)
        for (int x = 0; x < 256; x++) map->SetPixel(x, 0, static_cast<uint32_t>(x));
    return map;
}

// Starts a cross fade with the settings of the command. If the actor fades in, it becomes invisible first.
// Exception: If a fade in the opposite direction is running, the new one begins at its present position.
void CreateFade(FX& look, const Command& effect) {
    const int64_t flags = effect.Number(FadeFlags) & (FADE_REVERSED | FADE_NO_BACKDROP);
    const bool fadesIn = flags & FADE_REVERSED;
    // The time is 0 if a command has only just created the fade, so the viewer has not seen it.
    const bool isRunning = look.GetFadeEnabled() && look.GetFadeTime() > 0;
    const bool turnsRound = isRunning && look.IsFadingIn() != fadesIn;
    const double position = turnsRound ? look.GetFadePosition() : fadesIn;
    const double length = effect.Real(Time) * 1000;
    look.SetFadeValueB(length);
    look.SetFadeMode(static_cast<int>(effect.Number(Loops)));
    look.SetFadeFlags(static_cast<uint16_t>(flags));
    look.SetFadeTime(length * (fadesIn ? 1 - position : position));
    look.SetFadePosition(position);
    look.SetFadePaused(false);
    look.SetFadeEnabled(true);
}

} // namespace

std::shared_ptr<Bitmap> LoadAlphaMap(const WString& file) {
    static const std::shared_ptr<Bitmap> plain = MakePlainMap();
    if (file.IsEmpty()) return plain;
    WString found = file;
    std::shared_ptr<Bitmap> map;
    if (SearchForFile(found, false)) map = VeltroGUI::loadAlphaMap(found);
    return map ? map : plain;
}

void CrossFadeCommand(Actor& actor, const Command& effect) {
    GObject* object = actor.FirstObject();
    FX* look = object ? object->FindFX(STATE_NORMAL) : nullptr;
    if (!look) return;
    const WString& file = effect.Text(AlphaMapFile);
    switch (effect.Number(Operation)) {
    case Create:
        if (!look->GetAlphaMapBitmap() || !file.IsEmpty()) look->SetAlphaMapBitmap(LoadAlphaMap(file));
        CreateFade(*look, effect);
        actor.BeginFade();
        break;
    case SetLength: look->SetFadeValueB(effect.Real(Time) * 1000); break;
    case AddFlags:
    case AddFlags2: look->AddFadeFlags(static_cast<uint16_t>(effect.Number(FadeFlags))); break;
    case Resume: look->SetFadePaused(false); break;
    case Pause: look->SetFadePaused(true); break;
    case ChangeMap:
        if (look->GetAlphaMapBitmap()) look->SetAlphaMapBitmap(LoadAlphaMap(file));
        break;
    case End:
    case Stop: look->SetFadeEnabled(false); break;
    default: break;
    }
}

namespace {

bool CrossFade(const Command& command) {
    Actor* actor = FindPlayingActor(command.Text(ActorName));
    if (!actor) return false;
    // Do not call Show() for a visible actor, because it would end a fade-out.
    if (actor->IsHidden()) actor->Show();
    if (command.Number(EffectKind) == 1) CrossFadeCommand(*actor, command);
    return false;
}

constexpr EffectRow Rows[] = {{command::Effect, CrossFade}};

} // namespace

const std::span<const EffectRow> CrossFadeEffects = Rows;

} // namespace ambrel
