#include "engine/commands/script/ScriptLanguage.h"

#include <algorithm>

namespace ambrel {

namespace {

constexpr ScriptCall PresentationCalls[] = {
    {"restart", "()", "restarts the presentation"},
    {"stop", "()", "stops the presentation"},
    {"pause", "()", "pauses the presentation"},
    {"resume", "()", "resumes the presentation"},
    {"gotoTime", "(time)", "does nothing: for older scripts"},
};
constexpr ScriptCall SceneCalls[] = {
    {"jumpTo", "(scene)", "runs this scene"},
    {"next", "()", "jumps to the next scene"},
    {"prev", "()", "jumps to the previous scene"},
    {"restart", "()", "restarts the scene"},
    {"goSub", "(scene)", "temporarily diverts to the specified scene"},
    {"return", "()", "returns to the scene that 'goSubed' to us"},
};
constexpr ScriptCall ActorCalls[] = {
    {"wait", "(secs)", "makes the actor wait for the specified time on its path (after script has finished)"},
    {"move", "(x,y,z)", "moves the actor; all three numbers are needed"},
    {"resize", "(w,h,d)", "resizes the actor; all three numbers are needed"},
    {"pause", "()", "pauses the actor (after script has finished)"},
    {"resume", "()", "resumes the actor after a pause"},
    {"animPlay", "()", "plays the actors animation"},
    {"animPause", "()", "pauses the actors animation (after script has finished)"},
    {"animStop", "()", "stops the actors animation"},
    {"restart", "()", "restarts the actors path (after script has finished)"},
    {"gotoTime", "(time)", "does nothing: for older scripts"},
    {"show", "()", "shows the actor"},
    {"hide", "()", "hides the actor"},
};
constexpr ScriptCall ImageCalls[] = {
    {"flipX", "()", "flips the image in the x direction"},
    {"flipY", "()", "flips the image in the y direction"},
    {"change", "(image)", "changes the image"},
};
constexpr ScriptCall TextCalls[] = {
    {"edit", "()", "lets the viewer type into the text until Enter is pressed"},
    {"change", "(text)", "changes the text; write |||| for ||, because || begins a formatting code"},
};
constexpr ScriptCall ButtonCalls[] = {{"change", "(text)", "changes the text of the button"}};
constexpr ScriptCall MediaCalls[] = {
    {"setVol", "(volume)", "sets the medias volume (0-255)"},
    {"getVol", "()", "gives nothing: for older scripts"},
    {"setPos", "(pos)", "sets the medias position (in 1/100's of a second, 100=1 second)"},
    {"getPos", "()", "gives nothing: for older scripts"},
    {"setRate", "(rate)", "sets the medias playback rate (-100-100, 0=normal)"},
    {"getRate", "()", "gives nothing: for older scripts"},
};
constexpr ScriptCall ModelCalls[] = {
    {"rotate", "(x,y,z)", "rotates the model by degrees; all three numbers are needed"},
};

constexpr char Scene[] = "|C006060\"scene\".";
constexpr char Actor[] = "|C006060\"scene\".\"actor\".";

constexpr ScriptReceiverCalls Receivers[] = {
    {"Presentations", "|C808000pres.", PresentationCalls},
    {"Scenes", Scene, SceneCalls},
    {"Actors", Actor, ActorCalls},
    {"Image Actor", Actor, ImageCalls},
    {"Text Actor", Actor, TextCalls},
    {"Button Actor", Actor, ButtonCalls},
    {"Media Actor", Actor, MediaCalls},
    {"3D Actor", Actor, ModelCalls},
};
constexpr size_t FirstActor = 2;

constexpr ScriptCall Statements[] = {
    {"for", "()", "repeats a statement or a block; may call scenes and actors"},
    {"while", "()", "repeats while a condition is true; may call scenes and actors"},
    {"if", "()", "runs a statement or a block if a condition is true; else may follow"},
    {"function", "()",
     "defines a function for calculations; cannot call scenes and actors. Hides a built-in call with the "
     "same name"},
    {"switch", "()", "selects one of several calculations; cannot call scenes and actors"},
    {"foreach", "()", "does not exist: use for()"},
};

bool IsAmong(std::span<const ScriptCall> calls, const WString& method) {
    return std::ranges::any_of(calls, [&](const ScriptCall& call) { return method == call.name; });
}

} // namespace

std::span<const ScriptReceiverCalls> ScriptCalls() {
    return Receivers;
}
bool IsSceneCall(const WString& method) {
    return IsAmong(SceneCalls, method);
}
bool IsActorCall(const WString& method) {
    return std::ranges::any_of(ScriptCalls().subspan(FirstActor),
                               [&](const auto& kind) { return IsAmong(kind.calls, method); });
}
std::span<const ScriptCall> ScriptStatements() {
    return Statements;
}

} // namespace ambrel
