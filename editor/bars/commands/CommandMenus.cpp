#include "editor/bars/commands/CommandMenus.h"

#include "editor/scene/ActorTools.h"
#include "engine/actors/MediaActor.h"
#include "engine/gui/graphic/ImageObject.h"
#include "engine/gui/graphic/MediaObject.h"

#include <algorithm>
#include <string_view>

namespace ambrel {

namespace {

using namespace command;

/// One menu for each class of commands, e.g. for actors or sounds. The menus are shown in this order. Their
/// entries are taken from CommandKinds().
struct ClassMenu {
    uint32_t commandClass;
    const char* text;
    /// Short name of the class. The button shows it before the name of the selected command.
    const char* caption;
    /// Id of this menu if it is a submenu, e.g. "Path" in the menu "Actor". Otherwise 0.
    int submenu = 0;
};
constexpr ClassMenu ClassMenus[] = {
    {ActorClass, "Actor", "Actor"},
    {ActorClass, "Path", "Path", 0x80000},
    {ActorClass, "Media", "Media", 0x90000},
    {SceneClass, "Scene", "Scene"},
    {PresentationClass, "Presentation", "Pres"},
    {VariableClass, "Variable", "Var"},
    {SoundClass, "Sound", "Sound"},
    {GlobalClass, "Global", "Global"},
    {TriggerClass, "Trigger", "Trigger"},
};

/// Returns the menu entry's text for a command, or null if the command is not in this menu.
const char* TextIn(const ClassMenu& menu, const CommandKind& kind) {
    const std::string_view name = kind.menuName.text;
    if (kind.code.commandClass != menu.commandClass || name.empty()) return nullptr;
    const size_t slash = name.find('/');
    if (slash == name.npos) return menu.submenu ? nullptr : name.data();
    return menu.submenu && name.substr(0, slash) == menu.text ? name.data() + slash + 1 : nullptr;
}

/// True if the actor can be played and stopped with commands, e.g. a film.
bool Plays(const Actor& actor) {
    const auto* image = dynamic_cast<const ImageObject*>(actor.FirstObject());
    return ToolsFor(&actor).loop || (image && image->GetAnimation().count > 1);
}

} // namespace

void FillCommandMenu(ChoiceButtonObject& chooser) {
    for (const ClassMenu& menu : ClassMenus) {
        const int classId = SubmenuIdOfClass(menu.commandClass);
        const int id = menu.submenu ? menu.submenu : classId;
        chooser.AddChoice({.id = id, .text = menu.text}, {.parentId = menu.submenu ? classId : 0}, menu.text);
        for (const CommandKind& kind : CommandKinds()) {
            const char* text = TextIn(menu, kind);
            if (!text) continue;
            const char* chosen = *kind.menuName.chosen ? kind.menuName.chosen : text;
            chooser.AddChoice({.id = CommandMenuId(kind.code), .text = text}, {.parentId = id},
                              WString(menu.caption) + u":" + chosen);
        }
    }
}

void FillConditionMenu(ChoiceButtonObject& chooser) {
    constexpr int ifMenu = 0x40000;
    constexpr int expression = CommandMenuId(static_cast<uint32_t>(ConditionMode::If),
                                             static_cast<uint32_t>(ConditionKind::Expression));
    chooser.AddChoice({.id = CommandMenuId(0, 0), .text = "None"}, {}, "None");
    chooser.AddChoice({.id = ifMenu, .text = "If"}, {}, "If");
    chooser.AddChoice({.id = expression, .text = "If(Expression)"}, {.parentId = ifMenu}, "If(Expression)");
}

bool IsVisibleOnCanvas(const Actor& actor) {
    if (actor.TypeCode() != ActorTypeCode::Media) return actor.TypeCode() != ActorTypeCode::Sound;
    const MediaObject* media = static_cast<const MediaActor&>(actor).GetMediaObject();
    return media && media->HasPicture();
}

bool UsuallyFadesIn(const Actor* actor) {
    return !actor || actor->TypeCode() != ActorTypeCode::LastScene;
}

bool CanPerform(const Actor& actor, const CommandKind& kind) {
    const auto isOneOf = [&kind](std::initializer_list<CommandCode> codes) {
        return std::ranges::find(codes, kind.code) != codes.end();
    };
    return Command(kind).CanActOn(static_cast<int>(actor.TypeCode())) &&
           (!isOneOf({Effect, Hide, Show, Resize}) || IsVisibleOnCanvas(actor)) &&
           (!isOneOf({MediaPlay, MediaStop, MediaPause}) || Plays(actor));
}

void EnableCommandsFor(const Actor* actor, ChoiceButtonObject& chooser) {
    for (const CommandKind& kind : CommandKinds()) {
        const int id = CommandMenuId(kind.code);
        !actor || CanPerform(*actor, kind) ? chooser.EnableChoice(id) : chooser.DisableChoice(id);
    }
}

} // namespace ambrel
