#include "engine/presentation/Vision.h"

#include "engine/commands/data/DelayedWrites.h"
#include "engine/commands/data/PlayState.h"
#include "engine/display/Bitmap.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/input/MouseTracking.h"
#include "engine/host/UniqueName.h"
#include "engine/host/files/BackgroundUnpacking.h"
#include "engine/host/files/TemporaryFolder.h"
#include "engine/host/log/CallTrace.h"
#include "engine/path/VisionStep.h"
#include "engine/presentation/StoredScriptNames.h"
#include "engine/presentation/playing/PlaySession.h"

#include <algorithm>
#include <numeric>
#include <utility>

namespace ambrel {

namespace {

NameVisitor Follow(Names what, const std::map<WString, WString>& names) {
    return [what, &names](Names named, WString& name) {
        if (named != what) return;
        if (const auto found = names.find(name); found != names.end()) name = found->second;
    };
}

} // namespace

Vision::Vision() : scripts(*this) {
    properties.author = properties.company = "Unspecified";
    properties.comment = "No comment";
}

Vision::~Vision() = default;

void Vision::Reset() {
    const CallTrace trace("Vision::Reset()", this);
    Vision empty;
    MoveContentsFrom(empty);
}

void Vision::MoveContentsFrom(Vision& other) {
    GOver = nullptr;
    static_cast<VisionContents&>(*this) = std::move(other);
    scripts.Clear();
    for (const auto& [name, text] : other.scripts) {
        scripts.Set(name, text);
    }
    scenes_ = std::move(other.scenes_);
    for (const auto& scene : scenes_.All()) {
        scene->SetPresentation(*this);
    }
    // The assignment to `arriving_` ends the unpacking of this presentation's old package. This must happen
    // first, because the next line deletes the temporary folder of that package.
    arriving_ = std::move(other.arriving_);
    unpacked_ = std::move(other.unpacked_);
    lastScenePicture_.reset();
}

int Vision::AddChapter(const WString& name) {
    scenes_.Append(std::make_unique<VisionChapter>(*this)).SetName(name);
    return GetChapterCount() - 1;
}

VisionChapter& Vision::AttachChapter(std::unique_ptr<VisionChapter> scene, int index) {
    scene->SetPresentation(*this);
    return scenes_.Insert(index, std::move(scene));
}

std::unique_ptr<VisionChapter> Vision::DetachChapter(VisionChapter* scene) {
    const int index = scenes_.IndexOf(scene);
    return index < 0 ? nullptr : scenes_.Take(index);
}

void Vision::MoveChapter(int from, int to) {
    scenes_.Insert(to, scenes_.Take(from));
}

void Vision::DeleteChapter(int index) {
    scenes_.Take(index);
}

WString Vision::UnusedSceneName(const WString& name, bool isNew) const {
    for (WString free = name;; MakeUniqueName(free)) {
        free = scenes_.UnusedName(free);
        if ((free == name && !isNew) || !IsMissingReference(free)) return free;
    }
}

void Vision::RenameScene(const WString& oldName, const WString& newName) {
    RenameScenes({{oldName, newName}});
}

void Vision::RenameScenes(const std::map<WString, WString>& names) {
    VisitReferencedNames(Follow(Names::Scene, names));
    RenameScenesInScripts(*this, names);
    std::map<WString, WString> owners;
    for (const auto& [from, to] : names) owners[ScriptName({from})] = ScriptName({to});
    RenameScripts(owners);
}

void Vision::RenameVariable(const WString& oldName, const WString& newName) {
    VisitReferencedNames(Renaming{Names::Variable, oldName, newName});
}

std::vector<WString> Vision::RenameActor(const VisionChapter& home, const WString& oldName,
                                         const WString& newName) {
    const Renaming renaming{Names::Actor, oldName, newName};
    const Actor* actor = home.FindActorByName(oldName);
    const bool staysOn = actor && actor->persistence != Actor::Persistence::None;
    for (const auto& scene : scenes_.All())
        if (scene.get() == &home || (staysOn && !scene->FindActorByName(oldName)))
            scene->VisitReferencedNames(renaming);
    if (!HasActor(oldName, &home)) programs.VisitReferencedNames(renaming);
    std::vector<WString> unclear = RenameActorInScripts(*this, home, oldName, newName);
    RenameScripts(ScriptName({home.GetName(), oldName}), ScriptName({home.GetName(), newName}));
    return unclear;
}

bool Vision::HasActor(const WString& name, const VisionChapter* except) const {
    return std::ranges::any_of(scenes_.All(), [&](const auto& scene) {
        return scene.get() != except && scene->FindActorByName(name);
    });
}

int64_t Vision::ScenesToCome(const Actor& actor, const VisionChapter& scene) const {
    const int64_t place = FindChapterIndexByName(scene.GetName());
    const int64_t first = FindChapterIndexByName(actor.homeScene->GetName());
    if (place < first) return -1;
    int64_t last = GetChapterCount() - 1;
    if (actor.persistence == Actor::Persistence::SceneCount) {
        // Older files contain a count of 0, which means one scene.
        last = first + std::max(actor.persistenceCount, 1u);
    } else if (actor.persistence == Actor::Persistence::UntilScene) {
        const int until = FindChapterIndexByName(actor.untilSceneName);
        if (until >= first) last = until;
    }
    return last - place;
}

void Vision::RenameScripts(const WString& oldName, const WString& newName) {
    RenameScripts({{oldName, newName}});
}

void Vision::RenameScripts(const std::map<WString, WString>& names) {
    std::vector<Variable*> choosers;
    ForEachProgram([&](const Program& program) {
        for (const Command& command : program)
            if (Variable* chooser = FindScriptChoiceVariable(command)) choosers.push_back(chooser);
    });
    const std::map<WString, WString> renamed = scripts.Rename(names);
    if (renamed.empty()) return;
    VisitReferencedNames(Follow(Names::Script, renamed));
    for (Variable* chooser : choosers)
        if (const auto name = renamed.find(chooser->InitialValue()); name != renamed.end())
            chooser->SetInitialValue(name->second);
}

void Vision::VisitReferencedNames(const NameVisitor& visit) {
    for (const auto& scene : scenes_.All()) scene->VisitReferencedNames(visit);
    programs.VisitReferencedNames(visit);
}

void Vision::ForEachProgram(const std::function<void(const Program&)>& visit) const {
    for (const auto& scene : scenes_.All()) scene->ForEachProgram(visit);
    for (const auto& [code, program] : programs) visit(program);
}

void Vision::GenerateVariableList() {
    ForEachProgram([this](const Program& program) { variables.AddMissingVariables(program); });
}

double Vision::CalcLength() const {
    return std::accumulate(Scenes().begin(), Scenes().end(), 0.0,
                           [](double sum, const auto& scene) { return sum + scene->CalcLength(); });
}

WString Vision::CreateReport(int detail, const std::function<bool()>& step) const {
    bool going = true;
    const auto watchedStep = [&] { return going = step(); };
    WString report = "|B|S0101000000Presentation:" + PlainTextToMarkup(files.title) + "|b\n[\n";
    if (detail > 0) {
        WString comment = PlainTextToMarkup(properties.comment);
        comment.ReplaceAll(u"\n", u"\n\t\t\t\t\t");
        report << "\tAuthor: " << PlainTextToMarkup(properties.author)
               << "\n\tCompany: " << PlainTextToMarkup(properties.company) << "\n\tComment: " << comment
               << "\n\n";
    }
    if (!programs.IsEmpty()) {
        report << "\tPresentation Scripts\n\n";
        programs.AppendReportText(report, 1,
                                  [this](const Command& command) { return Describe(command, nullptr); });
    }
    for (const auto& scene : scenes_.All()) {
        if (!going) {
            break;
        }
        scene->AppendReport(detail, report, watchedStep);
    }
    return report += "\n]\n";
}

bool Vision::Play(const PlayRules& rules, int first, int last) {
    const CallTrace trace("Vision::Play()", this);
    if (session_ || !CheckPassword()) {
        return false;
    }
    if (!Scenes().empty()) {
        PlaySession session(*this, rules);
        session.Play(first < 0 ? 0 : first, last < 0 ? GetChapterCount() - 1 : last);
        session.PlayReplacingPresentations();
        if (session.Depth() == 1) DelayedWrites::Get().FlushDelayedWrites();
    }
    return true;
}

GObject* Vision::View() {
    return PlaybackHost::Installed().View();
}

PlayState& Vision::State() {
    return session_ ? session_->state : PlayState::Current();
}

PlayMode Vision::Mode() const {
    PlayMode mode = PlaybackHost::Installed().Mode();
    mode.recording = playback.recording;
    mode.stepping |= session_ && session_->IsStepInvisible();
    return mode;
}

bool Vision::IsScenePlaying() const {
    return (session_ && session_->CurrentScene()) || Mode().scrubbing;
}

bool Vision::IsPresentationPlaying() const {
    return session_ && session_->IsPlayingWholePresentation();
}

void Vision::RunScript(const WString& function) {
    WString result;
    RunScript(function, result);
}

bool Vision::RunScript(const WString& name, WString& result) {
    bool isNumber = false;
    scripts.RunScript(name, result, Mode().scrubbing, &isNumber);
    return isNumber;
}

bool Vision::Talk(ABFunction& call, WString&) {
    const WString& method = call.Method();
    const bool isPaused = session_ && session_->IsPaused();
    if (method == u"stop") {
        State().events |= play::Stop;
    } else if (method == u"restart") {
        State().events |= play::RestartPresentation;
    } else if (method == u"pause" || method == u"resume") {
        const bool changes = isPaused != (method == u"pause");
        State().events = changes ? State().events | play::TogglePause : State().events & ~play::TogglePause;
    } else {
        return method == u"gotoTime"; // has no effect, but older scripts call it
    }
    return true;
}

void Vision::WatchMouse(GObject& object, Actor& actor) {
    PlaySession::WatchMouse(object, actor);
}

WString Vision::CurrentSceneName() {
    const VisionChapter* scene =
        session_ ? session_->CurrentScene() : PlaybackHost::Installed().EditedScene();
    return scene ? scene->GetName() : WString();
}

ScriptReceiver* Vision::FindSceneActor(const WString& sceneName, const WString& actorName) {
    const VisionChapter* scene = FindChapterByName(sceneName);
    Actor* actor = scene ? scene->FindActorByName(actorName) : nullptr;
    return actor ? &actor->ScriptCallReceiver() : nullptr;
}

} // namespace ambrel
