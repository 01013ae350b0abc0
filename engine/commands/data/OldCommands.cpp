#include "engine/commands/data/OldCommands.h"

#include "engine/commands/data/Variables.h"
#include "engine/host/Format.h"
#include "engine/host/files/VeltroFile.h"

namespace ambrel {

namespace {

using enum CommandField;

constexpr float LastWithoutEffects = 1.01f;

/// The fields of a command in old files. All kinds of commands had the same fields.
struct OldRecord {
    CommandCode code;
    bool inFrames = false;
    float waitTime = 1;
    bool flag = false;
    int32_t valueA = -1;
    float value = 1;
    uint32_t valueB = 0;
    int32_t sceneIndex = 0;
    WString variableName;
    WString sceneName;
    WString soundFile;
    WString caption;
    uint32_t effectKind = 0;
    int32_t operation = 0;
    bool configured = false;
    WString alphaMapFile;
    uint32_t fadeFlags = 0;
    int32_t loops = 0;
    bool loop = false;

    explicit OldRecord(VeltroFile& file);
};

OldRecord::OldRecord(VeltroFile& file) {
    file.Read(code.commandClass);
    file.Read(code.subKind);
    file.Read(inFrames);
    file.Read(waitTime);
    file.Read(flag);
    file.Read(valueA);
    file.Read(value);
    file.Read(valueB);
    file.Read(sceneIndex);
    file.Read<uint64_t>(); // Skip two numbers that are not used.
    variableName = file.ReadString();
    sceneName = file.ReadString();
    soundFile = file.ReadString();
    if (file.context.version > LastWithoutEffects) {
        caption = file.ReadString();
        file.Read(effectKind);
        file.Read(operation);
        file.Read(configured);
        alphaMapFile = file.ReadString();
        file.Read(fadeFlags);
        file.Read(loops);
    }
    Expression().ReadFromFile(file); // Skip the condition, which is ignored in such old files.
    file.Read(loop);
}

WString CrossFadeCaption(const WString& mapFile, int64_t flags, int64_t loops, double time) {
    WString fileName;
    mapFile.GetFileName(fileName);
    return Format(".CrossFade %s,%hs%d,%hs,%0.2f", fileName, flags & 1 ? "Smooth," : "",
                  static_cast<int32_t>(loops), flags & 2 ? "In" : "Out", time);
}

} // namespace

std::optional<Command> ReadOldCommand(VeltroFile& file) {
    const OldRecord old(file);
    std::optional<Command> command = Command::Make(old.code);
    if (!command) return command;

    command->Set(ActorName, file.context.actorName);
    if (command->Is(command::Wait)) {
        command->Set(Amount, static_cast<double>(old.waitTime));
        command->Set(InFrames, old.inFrames);
    } else if (command->Is(command::Effect)) {
        command->Set(EffectKind, int64_t{old.effectKind});
        command->Set(Configured, old.configured);
        command->Set(Caption, old.caption);
        command->Set(AlphaMapFile, old.alphaMapFile);
        command->Set(FadeFlags, int64_t{old.fadeFlags});
        command->Set(Loops, old.loops);
        command->Set(Operation, old.operation);
    } else if (command->IsOfClass(command::SceneClass)) {
        command->Set(SceneName, old.sceneName);
        command->Set(SceneIndex, old.sceneIndex);
    } else if (command->IsOfClass(command::VariableClass)) {
        command->Set(VariableName, old.variableName);
        command->Set(ValueText, variables::WithoutTrailingZeros(WString(old.value)));
        command->Set(OldFlag, old.flag);
        command->Set(OldValueA, int64_t{static_cast<uint32_t>(old.valueA)});
        command->Set(OldValueB, int64_t{old.valueB});
    } else if (command->IsOfClass(command::SoundClass)) {
        command->Set(FileName, old.soundFile);
        command->Set(Loop, old.loop);
        command->Set(Volume, static_cast<double>(old.value));
    }
    return command;
}

std::vector<Command> MergeOldCrossFades(std::vector<Command> commands) {
    // What an effect command does in old files. Pause and all higher numbers have the same meaning in new
    // files.
    enum : int64_t { SetMap, SetTime, SetLoops, SetFlags, Start, Pause, LastInUse = 8 };

    Command fade = *Command::Make(command::Effect);
    fade.Set(Configured, 1);
    fade.Set(FadeFlags, 3);
    fade.Set(Loops, 1);
    fade.Set(Time, 1.0);

    std::vector<Command> kept;
    std::optional<size_t> marker;
    for (Command& command : commands) {
        const int64_t operation = command.Number(Operation);
        if (!command.Is(command::Effect) || (operation >= Pause && operation <= LastInUse)) {
            kept.push_back(std::move(command));
            continue;
        }
        switch (operation) {
        case SetMap:
            fade.Set(AlphaMapFile, command.Text(AlphaMapFile));
            fade.Set(ActorName, command.Text(ActorName));
            break;
        case SetTime: fade.Set(Time, command.Real(Time)); break;
        case SetLoops: fade.Set(Loops, command.Number(Loops)); break;
        case SetFlags: fade.Set(FadeFlags, command.Number(FadeFlags)); break;
        case Start: marker = kept.size(); break;
        default: break;
        }
    }
    if (marker) {
        fade.Set(Caption, CrossFadeCaption(fade.Text(AlphaMapFile), fade.Number(FadeFlags),
                                           fade.Number(Loops), fade.Real(Time)));
        kept.insert(kept.begin() + static_cast<std::ptrdiff_t>(*marker), std::move(fade));
    }
    return kept;
}

} // namespace ambrel
