#include "engine/display/text/TextMarkup.h"
#include "engine/gui/controls/requesters/Notifications.h"
#include "engine/host/NameList.h"
#include "engine/host/RecordContext.h"
#include "engine/host/UniqueName.h"
#include "engine/host/log/Notifier.h"
#include "engine/presentation/CanvasFit.h"
#include "engine/presentation/SharedScripts.h"
#include "engine/presentation/StoredScriptNames.h"
#include "engine/presentation/Vision.h"
#include "engine/presentation/playing/PlaySession.h"
#include "engine/presentation/publishing/MentionedFiles.h"

#include <algorithm>
#include <map>
#include <unordered_set>

namespace ambrel {

namespace {

/// Converts the name of an event script to an ordinary name, e.g. "Menu"."Birth" to Menu Birth.
WString PlainScriptName(WString name) {
    name.ReplaceAll(u"\".\"", u" ");
    name.ReplaceAll(u"\"", u"");
    return name;
}

/// Some actors stay visible after the last scene of their presentation. Changes them so that they end with
/// this scene, because other scenes will follow it.
void EndWithLastScene(const Vision& work) {
    const auto& scenes = work.Scenes();
    for (size_t index = 0; index < scenes.size(); ++index) {
        for (Actor* actor : scenes[index]->Actors()) {
            using enum Actor::Persistence;
            const bool outlives =
                actor->persistence == Always ||
                (actor->persistence == SceneCount && index + actor->persistenceCount >= scenes.size()) ||
                (actor->persistence == UntilScene && !work.FindChapterByName(actor->untilSceneName));
            if (!outlives) continue;
            actor->persistence = UntilScene;
            actor->untilSceneName = scenes.back()->GetName();
        }
    }
}

/// Returns the name of the variable that the command changes, or an empty string.
WString ChangedVariable(const Command& command) {
    if (command.Is(command::RunScript)) return command.Text(CommandField::ResultVariable);
    const bool isSet =
        command.Kind().code.commandClass == command::VariableClass && !command.Is(command::Save);
    return isSet || command.Is(command::EditText) ? command.Text(CommandField::VariableName) : WString();
}

/// Returns the variable with the same name in another presentation if its initial value is different.
/// Otherwise, returns null.
const Variable* FindOther(const Variable& variable, const Vision& presentation) {
    const Variable* other = presentation.variables.FindVariableByName(variable.Name());
    return other && other->InitialValue() != variable.InitialValue() ? other : nullptr;
}

WString ShownValue(const Variable& variable) {
    constexpr size_t Most = 40;
    const WString& value = variable.InitialValue();
    if (value.IsEmpty()) return u"empty";
    return value.Length() > Most ? value.Substring(0, Most) + u"..." : value;
}

bool WantsSeparate(const std::vector<WString>& variables) {
    const WString question =
        ListNames("The scenes that you are adding have variables with the same names as yours:\n", variables,
                  UnchangedName) +
        "\n\nShared: both use yours.\nSeparate: each uses its own.";
    return Notifier::Current().Ask("Variables", question, {"&Shared", "S&eparate"}) == 1;
}

} // namespace

void Vision::CollectScriptNames(const Program& program, std::set<WString>& names) const {
    for (const Command& command : program) {
        if (!command.Is(command::RunScript)) continue;
        names.insert(command.Text(CommandField::ScriptName));
        if (const Variable* chooser = FindScriptChoiceVariable(command))
            names.insert(chooser->InitialValue());
    }
}

Variable* Vision::FindScriptChoiceVariable(const Command& command) const {
    if (!command.Is(command::RunScript)) return nullptr;
    Variable* variable = variables.FindVariableByName(command.Text(CommandField::ScriptVariable));
    return variable && scripts.Find(variable->InitialValue()) ? variable : nullptr;
}

std::set<WString> Vision::ScriptsOf(const VisionChapter& scene) const {
    std::set<WString> names;
    scene.ForEachProgram([&](const Program& program) { CollectScriptNames(program, names); });
    std::erase_if(names, [this](const WString& name) { return !scripts.Find(name); });
    const WString own = ScriptName({scene.GetName()}) + u".";
    for (const auto& [name, text] : scripts)
        if (name.StartsWith(own.View())) names.insert(name);
    AddNeededScripts(scripts, names);
    return names;
}

PresentationPart Vision::SceneWithDependencies(const VisionChapter& scene, const ProgramMap& events) const {
    PresentationPart part{scene, events, ScriptsOf(scene), {}};
    for (const auto& [code, program] : events) CollectScriptNames(program, part.scripts);
    AddNeededScripts(scripts, part.scripts);
    scene.GetVariableList(part.variables);
    events.CollectVariableNames(part.variables);
    return part;
}

std::unique_ptr<Vision> Vision::MakePresentationFromScene(std::unique_ptr<VisionChapter> copy,
                                                          bool withEvents) const {
    auto presentation = std::make_unique<Vision>();
    presentation->files.title = files.title;
    presentation->properties = properties;
    if (withEvents) presentation->programs = programs;
    presentation->files.originalNames = files.originalNames;
    presentation->copiedFrom_ = SceneSourceFolder();
    const VisionChapter& scene = presentation->AttachChapter(std::move(copy), 0);
    const PresentationPart part = SceneWithDependencies(scene, presentation->programs);
    for (const WString& name : part.scripts)
        if (const WString* text = scripts.Find(name)) presentation->scripts.Set(name, *text);
    for (int index = BuiltInVariableCount(); index < variables.Count(); ++index)
        if (part.variables.contains(variables[index].Name()))
            presentation->variables.AddVariable(variables[index], false);
    // Make the names of documents absolute, because the copied scene may be added to a presentation in
    // another folder. Names of files that the presentation writes stay relative.
    RecordContext context;
    if (!files.Folder().IsEmpty()) context.storedNames = FindRelativeFileNames(*this, &part);
    presentation->ChangeTextsWithFileNames(
        [&context](const WString& text) { return context.ConvertFileNamesInText(text); });
    return presentation;
}

std::vector<std::pair<WString, WString>> Vision::RenameDuplicateScenes(const Vision* target) {
    const auto isFree = [target](const Vision& presentation, const WString& name) {
        return !presentation.FindChapterByName(name) &&
               !presentation.scripts.HasScriptsOf(ScriptName({name})) &&
               !(target && presentation.IsMissingReference(name));
    };
    std::unordered_set<WString> seen;
    std::vector<std::pair<WString, WString>> renamed;
    std::map<WString, WString> followed;
    for (const auto& scene : scenes_.All()) {
        const WString oldName = scene->GetName();
        // If several scenes have the same name, scripts and jumps refer to the first one, so it keeps its
        // name.
        const bool isFirst = seen.insert(oldName).second;
        if (isFirst && !(target && target->FindChapterByName(oldName))) continue;
        WString name = oldName;
        do {
            MakeUniqueName(name);
            name = scenes_.UnusedName(name);
            if (target) name = target->scenes_.UnusedName(name);
        } while (!isFree(*this, name) || (target && !isFree(*target, name)));
        if (isFirst) followed[oldName] = name;
        scene->SetName(name);
        seen.insert(name);
        renamed.emplace_back(oldName, name);
    }
    if (!followed.empty()) RenameScenes(followed);
    return renamed;
}

void Vision::ShowRenamedScenes(const std::vector<std::pair<WString, WString>>& renamed) {
    if (renamed.empty()) return;
    std::vector<WString> names;
    for (const auto& [before, after] : renamed)
        names.push_back(PlainTextToMarkup(before) + u" \u2192 " + PlainTextToMarkup(after));
    PostNotification({.message = ListNames("Note: Some scenes have been renamed\n", names, UnchangedName),
                      .title = "Duplicate Name"});
}

void Vision::AddScriptsAndVariables(Vision& other, Origin origin) {
    if (other.files.Folder() != files.Folder()) other.MakeFileNamesAbsolute();
    other.ChangeTextsWithFileNames(WithoutOutputFileMarks);
    if (origin == Origin::AnotherWork) other.AskToShareVariables(*this);
    std::set<WString> run;
    other.ForEachProgram([&](const Program& program) { other.CollectScriptNames(program, run); });
    std::vector<WString> names;
    for (const auto& [name, text] : other.scripts) names.push_back(name);
    for (const WString& name : names) {
        const bool isForEvent = name.StartsWith(u"\"");
        const WString* present = scripts.Find(name);
        const WString text = *other.scripts.Find(name);
        if (isForEvent && FindSceneOfScript(other, name)) {
            scripts.Set(name, text);
            continue;
        }
        if (name.StartsWith(ScriptsOfPresentation)) AppendEventScript(scripts, name, text);
        // Skip event scripts of scenes that do not exist. Otherwise, they would run if a new scene gets this
        // name later.
        if (isForEvent && !run.contains(name)) continue;
        if (present && ScriptText::Read(*present).body == ScriptText::Read(text).body) continue;
        WString free = isForEvent ? PlainScriptName(name) : name;
        // True if there is a different script called `wanted`. A script with the same text does not count,
        // because both are probably copies of one script.
        const auto isTaken = [&](const WString& wanted) {
            const WString* there = scripts.Find(wanted);
            return (there && ScriptText::Read(*there).body != ScriptText::Read(text).body) ||
                   (wanted != name && other.scripts.Find(wanted));
        };
        while (isTaken(free)) MakeUniqueName(free);
        if (free != name) other.RenameScripts(name, free);
        if (scripts.Find(free)) continue;
        scripts.Set(free, *other.scripts.Find(free));
    }
    files.originalNames.Add(other.files.originalNames);
    other.RenameScriptChoiceVariables(*this);
    for (int index = BuiltInVariableCount(); index < other.variables.Count(); ++index)
        variables.AddVariable(other.variables[index], false);
}

void Vision::RenameScriptChoiceVariables(const Vision& target) {
    std::set<WString> choosers;
    ForEachProgram([&](const Program& program) {
        for (const Command& command : program) {
            const Variable* chooser = FindScriptChoiceVariable(command);
            if (chooser && FindOther(*chooser, target)) choosers.insert(chooser->Name());
        }
    });
    RenameSharedVariables(choosers, target);
}

void Vision::AskToShareVariables(const Vision& target) {
    // True if the scenes were copied from `target` itself. They then use its variables, e.g. to count points
    // in several scenes.
    const bool isSameWork = files.title == target.files.title && !target.SceneSourceFolder().IsEmpty() &&
                            SceneSourceFolder() == target.SceneSourceFolder();
    std::set<WString> used, changed, asked, separate;
    VisitReferencedNames([&used](Names what, const WString& name) {
        if (what == Names::Variable) used.insert(name);
    });
    ForEachProgram([&](const Program& program) {
        for (const Command& command : program) {
            if (!isSameWork) changed.insert(ChangedVariable(command));
            if (const Variable* chooser = FindScriptChoiceVariable(command)) used.erase(chooser->Name());
        }
    });
    std::vector<WString> lines;
    for (const WString& name : used) {
        const Variable* variable = variables.FindVariableByName(name);
        const Variable* other = target.variables.FindVariableByName(name);
        if (!variable || !other || variable->IsBuiltIn()) continue;
        if (!FindOther(*variable, target) && !changed.contains(name)) continue;
        if (target.variables.FindVariableByName(UnsharedVariableName(*variable, target))) {
            // When the author added earlier scenes, he chose not to share this variable. Do not ask him
            // again.
            separate.insert(name);
            continue;
        }
        asked.insert(name);
        lines.push_back(name + ": " + ShownValue(*other) + " in yours, " + ShownValue(*variable) +
                        " in the new one");
    }
    if (!asked.empty() && WantsSeparate(lines)) separate.merge(asked);
    RenameSharedVariables(separate, target);
}

WString Vision::UnsharedVariableName(const Variable& variable, const Vision& target) const {
    // Add the folder and the title of the presentation to the variable's name. The title alone is not enough,
    // because presentations made from one template often have the same title.
    WString name = variable.Name() + u"_";
    if (const WString folder = GetLastPathPart(SceneSourceFolder()); !folder.IsEmpty())
        name << folder << u"_";
    name = MakeValidVariableName(name + files.title);
    const auto isTaken = [&] {
        const Variable* there = target.variables.FindVariableByName(name);
        return variables.FindVariableByName(name) ||
               (there && there->InitialValue() != variable.InitialValue());
    };
    while (isTaken()) MakeUniqueName(name);
    return name;
}

void Vision::RenameSharedVariables(const std::set<WString>& names, const Vision& target) {
    for (const WString& name : names) {
        const int index = variables.IndexOf(name);
        const WString newName = UnsharedVariableName(variables[index], target);
        variables.RenameVariable(index, newName);
        RenameVariable(name, newName);
    }
}

void Vision::CopyEventActions(Vision& other) {
    const bool isFirst = Scenes().empty() &&
                         std::ranges::all_of(programs, [](const auto& own) { return own.second.IsEmpty(); });
    if (isFirst) {
        programs = other.programs;
        return;
    }
    for (const auto& [code, program] : other.programs) {
        const bool isHeard = KindOf(code) == EventKind::Mouse || KindOf(code) == EventKind::Key;
        const Program* own = programs.FindProgram(code);
        if (!isHeard || (own && *own == program)) continue;
        Program ofScenes = program;
        for (int i = ofScenes.Count() - 1; i >= 0; --i)
            if (ofScenes.GetCommandPtr(i)->Is(command::EndPresentation)) ofScenes.RemoveCommand(i);
        if (ofScenes.IsEmpty()) continue;
        for (const auto& scene : other.Scenes())
            if (Program& present = scene->programs.GetProgram(code); present.IsEmpty()) present = ofScenes;
    }
}

int Vision::JoinPresentation(Vision& other, const VisionChapter* insertAfter, Origin origin) {
    const PresentationProperties &its = other.properties, usual;
    const bool isEmpty = Scenes().empty();
    if (isEmpty && properties.canvasWidth == usual.canvasWidth &&
        properties.canvasHeight == usual.canvasHeight) {
        properties.canvasWidth = its.canvasWidth;
        properties.canvasHeight = its.canvasHeight;
    }
    const bool isLarger =
        its.canvasWidth > properties.canvasWidth || its.canvasHeight > properties.canvasHeight;
    if (origin == Origin::Template)
        CanvasFit(other, properties, CanvasFit::Scope::Template).Apply();
    else if (isLarger || origin == Origin::AnotherWork)
        CanvasFit(other, properties, CanvasFit::Scope::Scenes).Apply();
    if (!isEmpty && origin == Origin::AnotherWork) EndWithLastScene(other);
    for (const auto& scene : other.Scenes()) {
        scripts.RemoveScriptsOf(ScriptName({scene->GetName()}));
        scene->viewOffsetX = scene->viewOffsetY = 0; // only valid for the canvas of the other presentation
    }
    AddScriptsAndVariables(other, origin);
    CopyEventActions(other);
    const int after = scenes_.IndexOf(insertAfter);
    const int first = after < 0 ? GetChapterCount() : after + 1;
    const int count = other.GetChapterCount();
    for (int place = first; place < first + count; ++place) AttachChapter(other.scenes_.Take(0), place);
    return count > 0 ? first : -1;
}

} // namespace ambrel
