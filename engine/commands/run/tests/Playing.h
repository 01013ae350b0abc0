#pragma once

#include "engine/commands/run/CommandEffects.h"
#include "engine/gui/base/input/KeyFocus.h"
#include "engine/gui/base/tests/GuiTest.h"
#include "engine/gui/controls/view/ViewObject.h"
#include "engine/host/files/Files.h"
#include "engine/presentation/playing/PlayHooks.h"
#include "engine/presentation/playing/PlaySession.h"
#include "tests/support/PresentationWriter.h"

namespace ambrel {

/// Plays presentations on a simulated desktop. When a trigger command is executed, the test function with its
/// number in `checks` is called, so it can test the results of the commands before it.
struct Playing : GuiTest, PlaybackHost, CommandRunner {
    GuiPtr<ViewObject> view = NewObject<ViewObject>(screen, {tag::Width(640), tag::Height(480)});
    std::map<int64_t, std::function<void()>> checks;
    /// Called for each trigger command.
    std::function<void(int64_t trigger)> noted;
    CommandRunner* effects = nullptr;
    PlayRules rules;
    Vision vision;

    Playing() {
        RegisterCommandHandlers();
        effects = &CommandRunner::Installed();
        CommandRunner::Install(this);
        PlaybackHost::Install(this);
    }
    ~Playing() override {
        PlaybackHost::Install(nullptr);
        CommandRunner::Install(effects);
        EXPECT_TRUE(checks.empty()) << "not every check was reached";
    }

    GObject* View() override { return view.get(); }
    bool IsActorInState(ConditionKind state, const WString& actor) override {
        return effects->IsActorInState(state, actor);
    }
    void Start(const Command& command) override { effects->Start(command); }
    bool Execute(const Command& command) override {
        if (noted && command.Is(command::Trigger)) noted(command.Number(CommandField::TriggerNumber));
        const auto check = checks.find(command.Number(CommandField::TriggerNumber));
        if (!command.Is(command::Trigger) || check == checks.end()) return effects->Execute(command);
        const auto run = check->second;
        checks.erase(check);
        run();
        return false;
    }

    /// Lets the presentation receive mouse and key events, as in the programs.
    void ReceiveInput() {
        screen->AddMessHandler(PlayMessageHook);
        view->AddMessHandler(PlayMessageHook);
        AddKeyHandler(screen);
        AppActive = true;
    }
    void Load(const fixture::Presentation& show) {
        const WString file = MakeTempFileName();
        show.Save(NativePath(file));
        vision.Load(file);
        DeleteFileForced(file);
    }
    void Play(const fixture::Presentation& show) {
        Load(show);
        EXPECT_TRUE(vision.Play(rules));
    }
    /// Plays a single scene that executes these commands at its start and then ends.
    void Play(const std::vector<fixture::Actor>& actors, fixture::Program program) {
        program.push_back(fixture::EndPresentation());
        fixture::Presentation show;
        show.variables = {{u"Ten", u"10"}, {u"Text", u"12.000"}};
        show.scenes = {{.name = u"Scene",
                        .actors = actors,
                        .programs = {{fixture::TriggerEvent(77), program}},
                        .endRule = 1}};
        show.scenes[0].programs[fixture::Birth] = {fixture::Trigger(77)};
        Play(show);
    }
    WString Value(const char16_t* variable) {
        return vision.variables.FindVariableByName(variable)->GetValue();
    }
};

} // namespace ambrel
