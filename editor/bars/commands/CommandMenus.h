#pragma once

#include "engine/commands/data/Command.h"
#include "engine/gui/controls/ChoiceButtonObject.h"

namespace ambrel {

/// The menus of the actions bar give each kind of command and each condition an id of two numbers.
constexpr int MenuId(uint32_t high, uint32_t low) {
    return static_cast<int>((high + 1) << 16 | (low + 1));
}
constexpr int MenuId(CommandCode code) {
    return MenuId(code.commandClass, code.subKind);
}
constexpr CommandCode CodeOfMenuId(int id) {
    return {(static_cast<uint32_t>(id) >> 16) - 1, (static_cast<uint32_t>(id) & 0xFFFF) - 1};
}
/// The submenu of all commands of a class.
constexpr int MenuOfClass(uint32_t commandClass) {
    return static_cast<int>((commandClass + 1) << 16);
}

void FillCommandMenu(ChoiceButtonObject& chooser);
void FillConditionMenu(ChoiceButtonObject& chooser);

class Actor;
/// Greys the commands that mean nothing for such an actor.
void OfferCommandsFor(const Actor* actor, ChoiceButtonObject& chooser);
/// Whether there is anything of the actor to see.
bool IsSeen(const Actor& actor);

} // namespace ambrel
