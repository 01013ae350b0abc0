#include "editor/scene/undo/RecordsUndoItem.h"

#include "editor/Editor.h"
#include "editor/bars/CommandsBar.h"
#include "editor/bars/PropertyBars.h"
#include "editor/bars/TimeLineBar.h"
#include "editor/scene/Selection.h"
#include "editor/scene/storyboard/Storyboard.h"
#include "editor/scene/undo/SerialLookup.h"
#include "editor/shell/Desk.h"
#include "engine/gui/base/screen/Screen.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/presentation/Vision.h"

#include <utility>

namespace ambrel {

namespace {

const WString& NameOf(const Actor& actor) {
    return actor.Name();
}
const WString& NameOf(const VisionChapter& scene) {
    return scene.GetName();
}
void VisitCalls(Actor& actor, const NameVisitor& visit) {
    actor.VisitReferencedNames(visit);
}
void VisitCalls(VisionChapter& scene, const NameVisitor& visit) {
    // Only visit the actions of the scene itself. Its actors have separate records.
    scene.programs.VisitReferencedNames(visit);
}

template <class Record, class Owner>
Record ReadRecord(Owner& owner) {
    Record record{NameOf(owner), {}, owner};
    VisitCalls(owner, [&record](Names, const WString& name) { record.calls.push_back(name); });
    return record;
}

/// Restores the data of a scene or actor from `record`. `record` receives the present data, so that the undo
/// can be reversed.
template <class Record, class Owner>
void ExchangeRecord(Owner& owner, Record& record) {
    Record kept = std::exchange(record, ReadRecord<Record>(owner));
    owner.SetName(kept.name);
    size_t index = 0;
    VisitCalls(owner, [&](Names, WString& name) {
        if (index < kept.calls.size()) name = kept.calls[index++];
    });
    static_cast<decltype(kept.properties)&>(owner) = std::move(kept.properties);
}

/// True if a renaming can change the data of this scene or actor. This is so if it has the old name, or if
/// its actions contain this name or run a script. Names of scripts contain the names of scenes and actors.
template <class Owner>
bool Concerns(const Renaming& renaming, Owner& owner) {
    bool concerns = NameOf(owner) == renaming.from;
    VisitCalls(owner, [&](Names names, const WString& name) {
        concerns |=
            (names == renaming.what && name == renaming.from) || (names == Names::Script && !name.IsEmpty());
    });
    return concerns;
}

std::optional<WString> ReadScript(const ScriptCache& scripts, const WString& name) {
    const WString* text = scripts.Find(name);
    return text ? std::optional(*text) : std::nullopt;
}

void ExchangeScript(ScriptCache& scripts, const WString& name, std::optional<WString>& text) {
    std::optional<WString> present = ReadScript(scripts, name);
    text ? scripts.Set(name, *text) : scripts.Remove(name);
    text = std::move(present);
}

std::vector<std::pair<WString, WString>> ReadVariables(const Variables& variables) {
    std::vector<std::pair<WString, WString>> values;
    for (int i = BuiltInVariableCount(); i < variables.Count(); ++i)
        values.emplace_back(variables[i].Name(), variables[i].InitialValue());
    return values;
}

/// Removes the data of a scene or actor from `before` if they are the same in `after`, or if the scene or
/// actor no longer exists.
template <class Records>
void DropEqual(Records& before, const Records& after) {
    std::erase_if(before, [&after](const auto& record) {
        const auto found = after.find(record.first);
        return found == after.end() || found->second == record.second;
    });
}

} // namespace

RecordsUndoItem::RecordsUndoItem(WString description, Editor& editor, const Renaming* renaming)
    : SwapUndoItem(std::move(description)), editor_(editor),
      other_(Read([renaming](auto& owner) { return !renaming || Concerns(*renaming, owner); })) {}

template <class Wanted>
RecordsUndoItem::Contents RecordsUndoItem::Read(Wanted wanted) const {
    const Vision& presentation = *editor_.presentation;
    Contents contents{.variables = ReadVariables(presentation.variables),
                      .programs = presentation.programs,
                      .properties = presentation.properties};
    for (const auto& scene : presentation.Scenes()) {
        if (wanted(*scene))
            contents.scenes.emplace(scene->serial, ReadRecord<Record<SceneProperties>>(*scene));
        for (Actor* actor : scene->Actors())
            if (wanted(*actor))
                contents.actors.emplace(actor->serial, ReadRecord<Record<ActorProperties>>(*actor));
    }
    for (const auto& [name, text] : presentation.scripts) contents.scripts.emplace(name, text);
    return contents;
}

bool RecordsUndoItem::RemoveUnchangedRecords() {
    struct {
        const Contents& before;
        bool operator()(const Actor& actor) const { return before.actors.contains(actor.serial); }
        bool operator()(const VisionChapter& scene) const { return before.scenes.contains(scene.serial); }
    } isKept{other_};
    Contents after = Read(isKept);
    DropEqual(other_.actors, after.actors);
    DropEqual(other_.scenes, after.scenes);
    for (const auto& [name, text] : after.scripts) other_.scripts.try_emplace(name);
    for (const auto& [name, text] : other_.scripts) after.scripts.try_emplace(name);
    DropEqual(other_.scripts, after.scripts);
    return !other_.actors.empty() || !other_.scenes.empty() || !other_.scripts.empty() ||
           other_.variables != after.variables || other_.programs != after.programs ||
           other_.properties != after.properties;
}

bool RecordsUndoItem::SwapWithCurrentState() {
    Vision& presentation = *editor_.presentation;
    for (auto& [serial, record] : other_.scenes)
        if (VisionChapter* scene = FindSceneBySerial(presentation, serial)) ExchangeRecord(*scene, record);
    for (auto& [serial, record] : other_.actors)
        if (Actor* actor = FindActorBySerial(presentation, serial)) ExchangeRecord(*actor, record);

    for (auto& [name, text] : other_.scripts) ExchangeScript(presentation.scripts, name, text);

    auto variables = ReadVariables(presentation.variables);
    presentation.variables.DestroyList();
    for (const auto& [name, value] : other_.variables) {
        Variable variable(name);
        variable.SetInitialValue(value);
        presentation.variables.AddVariable(std::move(variable), false);
    }
    other_.variables = std::move(variables);
    std::swap(presentation.programs, other_.programs);
    std::swap(presentation.properties, other_.properties);
    ShowChanges();
    return true;
}

void RecordsUndoItem::ShowChanges() {
    const PresentationProperties& properties = editor_.presentation->properties;
    const bool hasOtherCanvas =
        vscreen.canvasWidth != properties.canvasWidth || vscreen.canvasHeight != properties.canvasHeight;
    editor_.SetProperties(properties);
    if (hasOtherCanvas) {
        editor_.desk->CentreAllScenes();
        editor_.storyboard->RepaintThumbnails();
    }
    if (editor_.viewMode == ViewMode::Actors)
        vscreen.GetScreen()->SetBackgroundColour(editor_.currentChapter->backgroundColour);
    else
        editor_.storyboard->PositionSmallChapterViews();
    editor_.selection->SetSelectBox();
    editor_.bars->commands->FillCommandList();
    editor_.bars->timeLine->SetUpTimeLines();
}

size_t RecordsUndoItem::MemoryUsage() const {
    size_t length = 0;
    const auto add = [&length](const auto& records) {
        for (const auto& [serial, record] : records)
            for (const WString& name : record.calls) length += name.Length();
    };
    add(other_.actors);
    add(other_.scenes);
    for (const auto& [name, text] : other_.scripts) length += text ? text->Length() : 0;
    return length * sizeof(char16_t) + other_.programs.MemoryUse();
}

// --- Undo step for the text of a script ---

ScriptTextUndoItem::ScriptTextUndoItem(Editor& editor, WString name)
    : SwapUndoItem("Undo Change Script"), editor_(editor), name_(std::move(name)),
      text_(ReadScript(editor.presentation->scripts, name_)) {}

bool ScriptTextUndoItem::SwapWithCurrentState() {
    ExchangeScript(editor_.presentation->scripts, name_, text_);
    editor_.bars->commands->FillCommandList();
    return true;
}

// --- Changing variables and scripts ---

void ChangeVariable(Editor& editor, WString from, WString to, const WString& firstValue) {
    const char* description = from.IsEmpty() ? "Undo Add Variable"
                              : to.IsEmpty() ? "Undo Delete Variable"
                                             : "Undo Rename Variable";
    editor.undo->Change(description, [&] {
        Vision& presentation = *editor.presentation;
        Variables& variables = presentation.variables;
        if (from.IsEmpty()) {
            Variable variable(to);
            variable.SetInitialValue(firstValue);
            variables.AddVariable(std::move(variable), false);
        } else if (to.IsEmpty()) {
            variables.DeleteVariable(variables.IndexOf(from));
        } else if (variables.RenameVariable(variables.IndexOf(from), to)) {
            presentation.RenameVariable(from, to);
        }
    });
}

void ChangeScript(Editor& editor, WString from, WString to) {
    const char* description = from.IsEmpty() ? "Undo Add Script"
                              : to.IsEmpty() ? "Undo Delete Script"
                                             : "Undo Rename Script";
    editor.undo->Change(description, [&] {
        Vision& presentation = *editor.presentation;
        if (from.IsEmpty())
            presentation.scripts.Set(to, ScriptText::Store(to, {}));
        else if (to.IsEmpty())
            presentation.scripts.Remove(from);
        else
            presentation.RenameScripts(from, to);
    });
}

void DeleteScriptsOf(Editor& editor, const WString& owner) {
    ScriptCache& scripts = editor.presentation->scripts;
    if (scripts.HasScriptsOf(owner))
        editor.undo->Change("Undo Delete Script", [&] { scripts.RemoveScriptsOf(owner); });
}

} // namespace ambrel
