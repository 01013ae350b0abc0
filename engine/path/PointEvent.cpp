#include "engine/path/PointEvent.h"

#include "engine/gui/base/GObject.h"
#include "engine/gui/base/looks/FX.h"
#include "engine/host/files/VeltroFile.h"

#include <algorithm>
#include <utility>

namespace ambrel {

namespace {

constexpr uint32_t PevtChunk = ChunkId("PEVT");

/// A flag of an ActorState (`state`), and the drawing flag of an object that has the same effect (`look`).
struct LookFlagOf {
    uint32_t state;
    uint16_t look;
};
constexpr LookFlagOf LookFlags[] = {
    {0x2, 0x8},    {ActorState::Transparent, LOOK_SRCKEY},
    {0x8, 0x400},  {ActorState::DropShadow, LOOK_SHADOW},
    {0x20, 0x800},
};

Colour FromRgb(uint32_t rgb) {
    return Colour::FromArgb(0xFF000000 | rgb);
}

} // namespace

const ActorState* PointEvent::GetState(int index) const {
    return index >= 0 && index < static_cast<int>(states.size()) ? &states[index] : nullptr;
}

ActorState* PointEvent::GetState(int index) {
    return const_cast<ActorState*>(std::as_const(*this).GetState(index));
}

void PointEvent::UpdateObjectLook(GObject* object) const {
    const ActorState* state = GetState(0);
    if (!object || !state) {
        return;
    }
    for (int number : {STATE_NORMAL, STATE_HIGHLIGHTED, STATE_SELECTED, STATE_DISABLED}) {
        if (FX* look = object->FindFX(number)) {
            look->SetAlpha(state->alpha < 255 ? state->alpha & 0xFF : 0);
            look->SetSrcKey(FromRgb(state->keyColour));
            state->flags& ActorState::Transparent ? look->SetFXFlag(LOOK_SRCKEY)
                                                  : look->ClearFXFlag(LOOK_SRCKEY);
        }
    }
    if (FX* look = object->FindFX(STATE_NORMAL)) {
        if (state->flags & ActorState::DropShadow) {
            look->SetFXFlag(LOOK_SHADOW);
            look->SetShadowAlpha(state->shadowAlpha & 0xFF);
            look->SetShadowOffset(state->shadowOffset.x, state->shadowOffset.y, object->GetZ() - 0.5);
            look->SetShadowColour(FromRgb(state->shadowColour));
        } else {
            look->ClearFXFlag(LOOK_SHADOW);
        }
    }
    object->LookChanged();
}

void PointEvent::ApplyObjectFlags(int state, GObject* object) const {
    FX* look = object ? object->FindFX(STATE_NORMAL) : nullptr;
    if (!look) {
        return;
    }
    const ActorState* source = GetState(state);
    for (const LookFlagOf& flag : LookFlags) {
        source && source->flags& flag.state ? look->SetFXFlag(flag.look) : look->ClearFXFlag(flag.look);
    }
    object->LookChanged();
}

void PointEvent::WriteChunk(VeltroFile& file) const {
    file.StartNewChunk(PevtChunk);
    file.Write(keyed);
    file.Write(static_cast<uint32_t>(states.size()));
    for (const ActorState& state : states) {
        state.Write(file);
    }
    program.WriteChunk(file);
    file.EndChunk();
}

void PointEvent::ReadChunk(VeltroFile& file) {
    file.ExpectChunk(PevtChunk, "a point of a path is missing");
    file.Read(keyed);
    // Largest accepted number of states. A damaged file can claim any number.
    constexpr uint32_t MostStates = 64;
    const uint32_t count = file.Read<uint32_t>();
    if (count > MostStates) {
        throw veltroFileException("invalid number of looks at a path point");
    }
    // Actors need at least one state at each point.
    states.assign(std::max(count, 1u), {});
    for (uint32_t index = 0; index < count; ++index) {
        states[index].Read(file);
    }
    program = {};
    file.context.IsVersionAtLeast(1.06f) ? program.ReadChunk(file) : program.ReadFromFile(file);
}

} // namespace ambrel
