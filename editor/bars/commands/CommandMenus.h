#pragma once

#include "engine/commands/data/Command.h"
#include "engine/gui/controls/ChoiceButtonObject.h"

namespace ambrel {

/// Returns the id of the menu entry for a command or condition. `high` and `low` are the two numbers that
/// identify it.
constexpr int CommandMenuId(uint32_t high, uint32_t low) {
    return static_cast<int>((high + 1) << 16 | (low + 1));
}
constexpr int CommandMenuId(CommandCode code) {
    return CommandMenuId(code.commandClass, code.subKind);
}
constexpr CommandCode CodeOfMenuId(int id) {
    return {(static_cast<uint32_t>(id) >> 16) - 1, (static_cast<uint32_t>(id) & 0xFFFF) - 1};
}
/// Returns the id of the submenu for a class of commands.
constexpr int SubmenuIdOfClass(uint32_t commandClass) {
    return static_cast<int>((commandClass + 1) << 16);
}

void FillCommandMenu(ChoiceButtonObject& chooser);
void FillConditionMenu(ChoiceButtonObject& chooser);

class Actor;
/// Disables the menu entries of commands that do not apply to this actor.
void EnableCommandsFor(const Actor* actor, ChoiceButtonObject& chooser);
/// True if commands of this kind apply to the actor.
bool CanPerform(const Actor& actor, const CommandKind& kind);
/// True if the actor can be seen. False for sounds, and for films without a picture.
bool IsVisibleOnCanvas(const Actor& actor);
/// Returns the default direction of effects on the actor. True for all actors except the picture of the
/// previous scene. This picture must fade out. Otherwise, it would cover the new scene.
bool UsuallyFadesIn(const Actor* actor);

} // namespace ambrel
