#include "editor/bars/PathLibrary.h"

#include "editor/Editor.h"
#include "editor/bars/ActorTimes.h"
#include "editor/bars/MovementBar.h"
#include "editor/bars/PropertyBars.h"
#include "editor/scene/ActorTools.h"
#include "editor/scene/Selection.h"
#include "editor/scene/paths/PathChange.h"
#include "editor/scene/paths/PathValues.h"
#include "editor/scene/undo/UndoHistory.h"
#include "engine/actors/Actor.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/controls/requesters/Notifications.h"
#include "engine/gui/controls/view/CanvasObject.h"
#include "engine/gui/graphic/ThreeDeeObject.h"
#include "engine/host/files/Files.h"
#include "engine/host/files/VeltroFile.h"
#include "engine/path/PathHolder.h"

#include <algorithm>

namespace ambrel {

namespace {

constexpr char16_t PathFolder[] = u"c:\\paths\\";
/// Placeholder for the name of the actor in saved path files. When a path is loaded, the placeholder is
/// replaced by the name of the actor that uses the path.
constexpr char16_t AnyActor[] = u"!!mangled_name";

constexpr char16_t LoadOptions[] =
    u"group 30,70,1,280,120 'Path Loading Options' "
    u"checkbox 70,90,2,340,20 0 'Scale actor absolute to path' tooltip 'Scale the sizes of the current actor "
    u"to "
    u"the\nexact size given by the path, rather than\nrelative to the actors original size' "
    u"checkbox 70,110,2,340,20 1 'Keep current name' tooltip 'Keep the current path name' "
    u"checkbox 70,130,2,340,20 0 'Scale time to current total' tooltip 'Scale the segment times such "
    u"that\nthe "
    u"current total time is unchanged' "
    u"checkbox 70,150,2,340,20 1 'Load scripts' tooltip 'Load any script data associated with the path' ";

void Tell(const WString& title, const WString& message) {
    PostNotification({.message = message, .buttons = "Ok", .title = title, .width = 350, .height = 150});
}

WString Describe(const Path& path, const WString& file) {
    const char16_t* contents = path.Has(PathTriple::Rotation)   ? u"position, size and rotation"
                               : path.Has(PathTriple::Size)     ? u"position and size"
                               : path.Has(PathTriple::Position) ? u"position only"
                                                                : u"a very boring path!";
    WString text = CaptionStyle;
    text << u"Path: \"" << PlainTextToMarkup(path.GetName()) << u"\", File: " << PlainTextToMarkup(file)
         << u"|b|s\n Points: " << path.GetLastPointIndex() - 1 << u" ,  Time: " << path.GetTotalTime()
         << u"s , " << contents;
    return text;
}

GuiPtr<> MakePreview(const PathHolder& holder) {
    auto canvas = NewObject<CanvasObject>(
        nullptr, {tag::Width(78), tag::Height(68), tag::Hidden(true), tag::Dead(true)});
    if (canvas && canvas->GetBitmap()) holder.DrawPreview(*canvas->GetBitmap());
    return canvas;
}

/// Copies settings from the actor's old path `from` to the loaded path `to`. Always copies the transparent
/// colour. Copies cropping, speed and volume only if the loaded path has no values for them.
void KeepOwnLook(const StepPath& from, StepPath& to) {
    uint32_t own = property::Transparency | property::KeyColour;
    for (const uint32_t each : {property::Speed, property::Crop, property::Volume, property::Rate})
        if (to.FindKeyedPoint(0, each) < 0) own |= each;
    for (int point = 0; point < to.PointCount(); ++point) {
        const PointEvent& present = *from.GetPointEvent(std::min(point, from.GetLastPointIndex()));
        PointEvent& event = *to.GetPointEvent(point);
        event.keyed = (event.keyed & ~own) | (present.keyed & own);
        for (ActorState& look : event.states) look.CopySelectedProperties(present.states.front(), own);
    }
}

/// True if the path was saved from a 3D model. Only paths of models contain distances from the viewer.
bool IsPathOfModel(const StepPath& path) {
    for (int point = 0; point < path.PointCount(); ++point)
        if (const double distance = path.GetLocalPosition(point).z; !IsUnset(distance) && distance != 0)
            return true;
    return false;
}

/// Changes the distance of a 3D model from the viewer, so that the model fills its resized frame as it filled
/// the old one. `before` contains the old frame size for each control point.
void FitDistances(StepPath& path, const std::vector<Vector3>& before) {
    for (int point = 0; point < path.PointCount(); ++point) {
        const double distance = path.GetLocalPosition(point).z;
        if (before[point].x <= 0 || IsUnset(distance)) continue;
        const double factor = DistanceFactorForResize(before[point], path.GetSize(point));
        path.SetLocalPosition(point, {COORD_UNSET, COORD_UNSET, distance * factor});
    }
}

bool HasActions(const StepPath& path) {
    for (int point = 0; point < path.PointCount(); ++point)
        if (!path.GetPointEvent(point)->program.IsEmpty()) return true;
    return false;
}

/// Copies the commands at the control points of the old path `from` to the loaded path `to`. If the loaded
/// path has fewer control points, the remaining commands are lost.
void KeepOwnActions(const StepPath& from, StepPath& to, const Actor& actor) {
    const int before = from.GetLastPointIndex() - 1, end = to.GetLastPointIndex() - 1;
    std::vector<Program> own(std::max(before, end) + 1);
    for (int point = 1; point <= before; ++point) own[point] = from.GetPointEvent(point)->program;
    MoveRestartCommand(own[before], own[end], actor);
    for (int point = 0; point < to.PointCount(); ++point)
        to.GetPointEvent(point)->program = point <= end ? own[point] : Program();
}

/// Texts and size of a window that asks a question.
struct Form {
    const char* title;
    const char* prompt;
    const char* buttons;
    const char* help;
    int width, height;
    bool hasList;
};

} // namespace

void PathLibrary::Load() {
    Ask(Question::WhatToLoad);
}
void PathLibrary::SaveAs() {
    Ask(Question::NewName);
}
void PathLibrary::Delete() {
    Ask(Question::WhatToDelete);
}

void PathLibrary::Ask(Question question) {
    static constexpr Form forms[] = {
        {"Load a Path",
         "Select a path to attach to the current actor.\nThe paths that you have saved appear here.",
         "Load||Cancel",
         "|S0101101010|BLoad\n|b|sLoad the selected path|||S0101101010|BCancel\n|b|sCancel this operation",
         400, 300, true},
        {"Path Options", "Select path options", "Ok", "", 340, 260, false},
        {"Rename and Save", "Type in a new name for the current path", "Save||Cancel",
         "|S0101101010|BSave\n|b|sSave and rename the current path|||S0101101010|BCancel\n|b|sCancel this "
         "operation",
         400, 300, false},
        {"Delete a Path", "Select a path to delete", "Delete||Cancel",
         "|S0101101010|BDelete\n|b|sDelete the selected path|||S0101101010|BCancel\n|b|sCancel this "
         "operation",
         400, 300, true},
    };
    const Form& form = forms[static_cast<int>(question)];
    ListRequesterOptions options{.showList = form.hasList, .listPlace = {20, 76, 360, 144}};
    options.common.width = form.width;
    options.common.height = form.height;
    options.common.help = form.help;
    options.common.helpPlace = {20, 226, 360, 34};
    if (form.hasList) options.rowButtons = {0};
    if (question == Question::HowToLoad) options.layout = LoadOptions;
    if (question == Question::NewName)
        options.layout = u"group 20,70,1,360,50 'New path name' inputbox 40,85,2,320,20 '' ";

    options.answered = [this, question](int button) {
        if (button == 0) HandleAnswer(question);
    };
    options.closed = [this, question] {
        if (question == Question::HowToLoad) Apply();
        requester_.reset();
    };
    requester_.reset(new ListRequester);
    if (!requester_->Requester(nullptr, form.prompt, 0, form.buttons, form.title, options)) return;
    if (form.hasList) FillPathList();
    requester_->Show();
    if (question != Question::NewName) return;
    auto& name = static_cast<TextObject&>(*requester_->GetGadget(1));
    name.SetText(PlainTextToMarkup(editor_.selection->Current().GetStepPath()->GetName()));
    name.BeginTyping();
}

void PathLibrary::FillPathList() {
    ListViewObject& list = *requester_->GetListView();
    list.SetViewMode(ListViewObject::View::List);
    files_.clear();
    for (const FolderEntry& entry : ListFolderEntries(WString(PathFolder) + u"*.path", TreatAsEmpty)) {
        PathHolder holder;
        if (!holder.LoadPath(PathFolder + entry.name)) continue;
        requester_->AddRow(MakePreview(holder), Describe(*holder.GetPath(), entry.name));
        list.AddItem(list.GetRowPointer(list.GetRowCount() - 1),
                     u"  " + PlainTextToMarkup(GetPathWithoutExtension(entry.name)));
        files_.push_back(entry.name);
    }
}

void PathLibrary::HandleAnswer(Question question) {
    const int row = requester_->SelectedRowIndex();
    if (question == Question::NewName) {
        WString name = requester_->GetGadget(1)->GetText();
        if (name.IsEmpty()) name = "Unnamed Path";
        requester_.reset();
        if (SavePathToLibrary(name)) {
            editor_.undo->AddPathUndoForProperty(pathproperty::Name);
            editor_.SetSceneModified();
            editor_.selection->Current().GetStepPath()->SetName(name);
            editor_.bars->movement->ShowValues();
        }
    } else if (row >= 0) {
        const WString file = PathFolder + files_[row];
        requester_.reset();
        question == Question::WhatToLoad ? LoadFile(file) : DeleteFile(file);
    }
}

void PathLibrary::DeleteFile(const WString& name) {
    if (DeleteFileForced(name))
        Tell("Deleted", "Path was deleted successfully");
    else
        Tell("Deletion Error", "Could not delete selected path");
}

void PathLibrary::Save() {
    const StepPath* path = editor_.selection->Current().GetStepPath();
    if (path) SavePathToLibrary(path->GetName().IsEmpty() ? "Unnamed Path" : path->GetName());
}

bool PathLibrary::SavePathToLibrary(const WString& name) {
    const EditActorInfo& record = editor_.selection->Current();
    if (!record.GetStepPath()) return false;
    if (!DirExists(PathFolder) && !CreateFolderPath(PathFolder)) {
        Tell("Saving Error", "Could not Save Selected Path\nCould not Create Folder.");
        return false;
    }
    StepPath path = *record.GetStepPath();
    path.SetName(name);
    path.VisitReferencedNames(Renaming{Names::Actor, record.actor->Name(), AnyActor});
    PathHolder holder;
    holder.Borrow(&path);
    try {
        if (name != ToValidFileName(name))
            throw veltroFileException("Filename may only contain legal filename characters");
        holder.SavePath(MakeFreeNumberedName(PathFolder + name + u".path"));
    } catch (const veltroFileException& error) {
        Tell("Saving Error", WString("Could not save Selected Path\n") + error.what());
        return false;
    }
    Tell("Saved", "Path was Saved Successfully");
    return true;
}

void PathLibrary::LoadFile(const WString& name) {
    PathHolder holder;
    if (!holder.LoadPath(name)) {
        Tell("Loading Error", "Path was not loaded Successfully");
        return;
    }
    loaded_ = *holder.GetPath();
    Ask(Question::HowToLoad);
}

void PathLibrary::Apply() {
    const EditActorInfo& record = editor_.selection->Current();
    StepPath* current = record.GetStepPath();
    if (!current || !loaded_) return;
    const auto isChosen = [this](size_t gadget) {
        return static_cast<CheckBoxObject*>(requester_->GetGadget(gadget))->GetCheckState() != 0;
    };
    const bool exactSizes = isChosen(1), keepName = isChosen(2), keepTime = isChosen(3),
               withScripts = isChosen(4);

    StepPath path = std::move(*loaded_);
    loaded_.reset();
    path.SetNumStates(record.actor->GetStateCount());
    // If the loaded path has no values for size, rotation or distance, keep those of the actor. A 3D model
    // also keeps its rotation and distance if the path was saved from another kind of actor.
    const bool isModel = ToolsFor(record.actor).turns, isOfModel = IsPathOfModel(path);
    for (const PathTriple triple : {PathTriple::Size, PathTriple::Rotation, PathTriple::LocalPosition}) {
        const bool isGiven = path.Has(triple) && (triple == PathTriple::Size || isOfModel || !isModel);
        if (isGiven || !current->Has(triple)) continue;
        path.SetDimensions(static_cast<int>(triple) + 3);
        path.SetRange(triple, 0, path.GetLastPointIndex(), current->Get(triple, 1));
    }
    path.SetDimensions(current->DimensionCount());
    KeepOwnLook(*current, path);
    std::vector<Vector3> frames;
    for (int point = 0; point < path.PointCount(); ++point)
        frames.push_back(isOfModel ? path.GetSize(point) : current->GetSize(1));
    if (!exactSizes && current->Has(PathTriple::Size)) path.ScalePathToSize(1, current->GetSize(1));
    if (isModel) FitDistances(path, frames);
    path.MovePathToPoint(1, {COORD_UNSET, COORD_UNSET, current->GetPosition(1).z});
    path.SetSnapshotPathPoint(current->GetSnapshotPathPoint());
    if (keepName) path.SetName(current->GetName());
    if (keepTime) path.SetPathTime(current->GetTotalTime());
    const bool bringsActions = withScripts && HasActions(path);
    if (bringsActions)
        path.VisitReferencedNames(Renaming{Names::Actor, AnyActor, record.actor->Name()});
    else
        KeepOwnActions(*current, path, *record.actor);

    editor_.undo->StorePathBeforeChange();
    {
        const PathChange change(editor_, *record.actor);
        const auto replace = [&] { *current = std::move(path); };
        if (bringsActions)
            replace();
        else
            ActorTimes(*record.actor).ChangePoints(replace, std::identity());
    }
    editor_.selection->EditActorPathClicked(1, editor_.selection->currentIndex);
}

} // namespace ambrel
