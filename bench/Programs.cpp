#include "engine/commands/data/PlayState.h"
#include "engine/commands/data/ProgramMap.h"

#include <benchmark/benchmark.h>

namespace ambrel {

namespace {

/// Executes the command Wait for the benchmark. Like the players, it searches for the actor by its name each
/// time.
struct Waiting : CommandRunner {
    std::vector<WString> actors;
    bool Execute(const Command& command) override {
        return std::find(actors.begin(), actors.end(), command.Text(CommandField::ActorName)) != actors.end();
    }
};

/// Measures one pass over a thousand lists of commands that wait for an actor under a condition. A frame at
/// 60 Hz has 16,667 us.
void WaitingPrograms(benchmark::State& state) {
    Waiting runner;
    for (int i = 0; i < 100; i++) runner.actors.push_back(u"Actor " + WString(i));
    Variables variables;
    variables.AddVariable(u"Score", true);
    PlayState play(variables, runner);
    std::vector<Program> programs(1000);
    RunningPrograms running;
    for (size_t i = 0; i < programs.size(); i++) {
        Command& wait = *programs[i].GetCommandPtr(programs[i].AddCommand(command::Wait));
        wait.Set(CommandField::ActorName, runner.actors[i % runner.actors.size()]);
        wait.conditionMode = i % 2 ? ConditionMode::Until : ConditionMode::None;
        wait.conditionKind = ConditionKind::Expression;
        wait.expression = {u"Score", u"10"};
        running.Start(static_cast<EventCode>(i), programs[i]);
    }
    for (auto _ : state) benchmark::DoNotOptimize(running.RunProgramsUntilWait(play));
}
BENCHMARK(WaitingPrograms)->Unit(benchmark::kMicrosecond);

} // namespace

} // namespace ambrel
