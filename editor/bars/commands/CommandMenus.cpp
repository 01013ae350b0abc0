#include "editor/bars/commands/CommandMenus.h"

#include "engine/actors/ImageActor.h"
#include "engine/actors/MediaActor.h"
#include "engine/gui/graphic/ImageObject.h"
#include "engine/gui/graphic/MediaObject.h"

#include <algorithm>

namespace ambrel {

namespace {

using namespace command;

constexpr int PathMenu = 0x80000, MediaMenu = 0x90000;

struct MenuRow {
    int parent;
    int id;
    const char* text;
    const char* caption; ///< on the button when it is chosen
};

constexpr MenuRow CommandRows[] = {
    {0, ActorMenu, "Actor", "Actor"},
    {ActorMenu, MenuId(Wait), "Wait", "Actor:Wait"},
    {ActorMenu, MenuId(Hide), "Hide", "Actor:Hide"},
    {ActorMenu, MenuId(Show), "Show", "Actor:Show"},
    {ActorMenu, MenuId(RestartPath), "Restart Path", "Actor:Restart"},
    {ActorMenu, MenuId(Effect), "Effect", "Actor:Effect"},
    {ActorMenu, MenuId(ChangeText), "Change Text", "Actor:Change Text"},
    {ActorMenu, MenuId(ChangeImage), "Change Image", "Actor:Change Image"},
    {ActorMenu, MenuId(EditText), "Edit Text", "Actor::Edit Text"},
    {ActorMenu, MenuId(Move), "Move", "Actor::Move"},
    {ActorMenu, MenuId(Resize), "Resize", "Actor::Resize"},
    {ActorMenu, MenuId(Rotate), "Rotate", "Actor::Rotate"},
    {ActorMenu, PathMenu, "Path", "Path"},
    {PathMenu, MenuId(PathPlay), "Play", "Path:Play"},
    {PathMenu, MenuId(PathPause), "Pause", "Path:Pause"},
    {ActorMenu, MediaMenu, "Media", "Media"},
    {MediaMenu, MenuId(MediaPlay), "Play", "Media:Play"},
    {MediaMenu, MenuId(MediaStop), "Stop", "Media:Stop"},
    {MediaMenu, MenuId(MediaPause), "Pause", "Media:Pause"},
    {0, 0x20000, "Scene", "Scene"},
    {0x20000, MenuId(NextScene), "Next", "Scene:Next"},
    {0x20000, MenuId(PreviousScene), "Previous", "Scene:Prev"},
    {0x20000, MenuId(JumpToScene), "Jump To", "Scene:Jump"},
    {0x20000, MenuId(RestartScene), "Restart", "Scene:Restart"},
    {0x20000, MenuId(DivertToScene), "Divert To", "Scene:Divert"},
    {0x20000, MenuId(ReturnFromScene), "Return", "Scene:Return"},
    {0, 0x30000, "Presentation", "Presentation"},
    {0x30000, MenuId(EndPresentation), "End", "Pres:End"},
    {0x30000, MenuId(RestartPresentation), "Restart", "Pres:Restart"},
    {0, 0x40000, "Variable", "Variable"},
    {0x40000, MenuId(Set), "Set", "Var:Set"},
    {0x40000, MenuId(Add), "Add", "Var:Add"},
    {0x40000, MenuId(Subtract), "Subtract", "Var:Subtract"},
    {0x40000, MenuId(Multiply), "Multiply", "Var:Multiply"},
    {0x40000, MenuId(Divide), "Divide", "Var:Divide"},
    {0x40000, MenuId(Save), "Save", "Var:Save"},
    {0x40000, MenuId(Load), "Load", "Var:Load"},
    {0, 0x50000, "Sound", "Sound"},
    {0x50000, MenuId(PlaySound), "Play", "Sound:Play"},
    {0x50000, MenuId(StopSound), "Stop", "Sound:Stop"},
    {0x50000, MenuId(SoundVolume), "Volume", "Sound:Volume"},
    {0, 0x60000, "Global", "Global"},
    {0x60000, MenuId(DoNothing), "Do Nothing", "Global:Nothing"},
    {0x60000, MenuId(Execute), "Execute", "Global:Execute"},
    {0x60000, MenuId(PrintScreen), "PrintScreen", "Global:PrintScreen"},
    {0x60000, MenuId(RunScript), "Run Script", "Global:Run Script"},
    {0x60000, MenuId(ChangeMouse), "Change Mouse", "Global:Change Mouse"},
    {0x60000, MenuId(ShowKeyboard), "Show Keyboard", "Global:Show Keyboard"},
    {0x60000, MenuId(HideKeyboard), "Hide Keyboard", "Global:Hide Keyboard"},
    {0x60000, MenuId(PlayPresentation), "Play Presentation", "Global:Play Pres."},
    {0, 0x70000, "Trigger", "Trigger"},
    {0x70000, MenuId(Trigger), "Fire ", "Trigger:Fire "},
};

constexpr int Always = MenuId(0, 0);
constexpr int IfMenu = 0x40000;
constexpr MenuRow ConditionRows[] = {
    {0, Always, "None", "None"},
    {0, IfMenu, "If", "If"},
    {IfMenu, MenuId(3, 3), "If(Expression)", "If(Expression)"},
};
static_assert(ConditionRows[2].id == MenuId(static_cast<uint32_t>(ConditionMode::If),
                                            static_cast<uint32_t>(ConditionKind::Expression)));

void Fill(ChoiceButtonObject& chooser, std::span<const MenuRow> rows) {
    for (const MenuRow& row : rows)
        chooser.AddChoice({.id = row.id, .text = row.text}, {.parentId = row.parent}, row.caption);
}

/// Whether it can be started and stopped.
bool Plays(const Actor& actor) {
    const ActorTypeCode type = actor.TypeCode();
    if (type != ActorTypeCode::Image) return type == ActorTypeCode::Sound || type == ActorTypeCode::Media;
    const auto* image = dynamic_cast<const ImageObject*>(actor.FirstObject());
    return image && image->GetAnimation().count > 1;
}

} // namespace

void FillCommandMenu(ChoiceButtonObject& chooser) {
    Fill(chooser, CommandRows);
}
void FillConditionMenu(ChoiceButtonObject& chooser) {
    Fill(chooser, ConditionRows);
}

bool IsSeen(const Actor& actor) {
    if (actor.TypeCode() != ActorTypeCode::Media) return actor.TypeCode() != ActorTypeCode::Sound;
    const MediaObject* media = static_cast<const MediaActor&>(actor).GetMediaObject();
    return media && media->HasPicture();
}

void OfferCommandsFor(const Actor* actor, ChoiceButtonObject& chooser) {
    const auto offer = [&chooser](std::initializer_list<CommandCode> codes, bool offered) {
        for (const CommandCode code : codes)
            offered ? chooser.EnableChoice(MenuId(code)) : chooser.DisableChoice(MenuId(code));
    };
    offer({Effect, Hide, Show, Resize, Rotate}, !actor || IsSeen(*actor));
    offer({MediaPlay, MediaStop, MediaPause}, !actor || Plays(*actor));
    for (const CommandCode code : {ChangeImage, ChangeText, EditText})
        offer({code},
              !actor || Command(*FindCommandKind(code)).CanActOn(static_cast<int>(actor->TypeCode())));
}

} // namespace ambrel
