#include "engine/actors/TextActor.h"
#include "engine/gui/base/GObject.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/WindowBaseObject.h"
#include "engine/gui/base/input/KeyFocus.h"
#include "engine/gui/base/input/LastInput.h"
#include "engine/gui/base/input/MouseTracking.h"
#include "engine/gui/base/input/PressCapture.h"
#include "engine/gui/controls/OnScreenKBObject.h"
#include "engine/host/ScopedValue.h"
#include "engine/host/log/CallTrace.h"
#include "engine/presentation/playing/PlayHooks.h"
#include "engine/presentation/playing/PlaySession.h"
#include "platform/Clock.h"
#include "platform/desktop/Events.h"

#include <algorithm>
#include <set>
#include <utility>

namespace ambrel {

namespace key = platform::key;

namespace {

/// Says which event a mouse message triggers, and which earlier one it replaces.
struct MouseRow {
    int message;
    uint32_t bit;
    uint32_t clears = 0;
};
constexpr MouseRow MouseRows[] = {
    {MSG_MOUSEMOVE, play::MouseMoved},
    {MSG_MOUSEENTER, play::MouseEnter},
    {MSG_MOUSEEXIT, play::MouseExit, play::MouseEnter},
    {MSG_MBUTTON1DOWN, play::LeftDown, play::LeftUp},
    {MSG_MBUTTON1UP, play::LeftUp},
    {MSG_MBUTTON2DOWN, play::RightDown, play::RightUp},
    {MSG_MBUTTON2UP, play::RightUp},
    {MSG_MBUTTON3DOWN, play::MiddleDown, play::MiddleUp},
    {MSG_MBUTTON3UP, play::MiddleUp},
};

const MouseRow* FindMouseRow(int message) {
    for (const MouseRow& row : MouseRows) {
        if (row.message == message) return &row;
    }
    return nullptr;
}

constexpr std::array ReleaseBits = {play::LeftUp, play::RightUp, play::MiddleUp};

bool IsPress(const MouseRow& row) {
    return row.message == MSG_MBUTTON1DOWN || row.message == MSG_MBUTTON2DOWN ||
           row.message == MSG_MBUTTON3DOWN;
}
bool IsRelease(const MouseRow& row) {
    return (row.bit & play::AnyRelease) != 0;
}
/// Returns 0 for the left mouse button, 1 for the right one and 2 for the middle one. Only valid for press
/// and release messages.
size_t ButtonOf(const MouseRow& row) {
    return static_cast<size_t>(row.message - MSG_MBUTTON1DOWN) / 2;
}

/// True if the actor has actions or a script for pressing or releasing a mouse button on it.
bool ReactsToClicks(const Actor& actor, size_t button) {
    const auto offset = static_cast<EventCode>(button);
    return actor.ReactsTo(event::LeftDown + offset) || actor.ReactsTo(event::LeftUp + offset);
}

/// True if the mouse pointer is outside of the control. A control also receives the release of a mouse button
/// if the pointer has left the control before.
bool IsMouseBeside(const Actor& control) {
    const auto* object = dynamic_cast<const WindowBaseObject*>(control.FirstObject());
    return object && !object->IsMouseOver();
}

/// Returns the session of the playing presentation if its scene accepts input now. Otherwise, returns null.
PlaySession* ListeningSession() {
    PlaySession* session = PlaySession::Current();
    const bool listens =
        session && session->CurrentScene() && !session->IsPlaybackSuspended() && !playback.recording;
    return listens ? session : nullptr;
}

void PlayingActorMouseHook(GObject*, GObject*, int message, MessParam, MessParam, void* userValue) {
    if (PlaySession* session = ListeningSession()) {
        session->OnActorMessage(*static_cast<Actor*>(userValue), message);
    }
}

bool IsEdited(const PlayState& state, const GObject* text) {
    return state.textEdit.actor && state.textEdit.actor->GetTextObject() == text;
}

/// Called for mouse presses on the view outside of all actors.
void ViewMouseHook(GObject*, GObject*, int message, MessParam, MessParam, void*) {
    PlaySession* session = ListeningSession();
    if (session && message == MSG_MBUTTON1DOWN) session->OnMessage(nullptr, message, 0, 0);
}

/// Called for mouse events of the on-screen keyboard. They count as mouse movements in the scene, so that the
/// scene notices that the viewer is still there while he types.
void KeyboardMouseHook(GObject*, GObject*, int message, MessParam, MessParam, void*) {
    PlaySession* session = ListeningSession();
    if (session && (message == MSG_MOUSEMOVE || message == MSG_MBUTTON1DOWN)) {
        session->state.events |= play::MouseMoved;
    }
}

} // namespace

void PlaySession::WatchMouse(GObject& object, Actor& actor) {
    object.AddMessHandler(PlayingActorMouseHook, &actor);
}

void PlaySession::OnActorMessage(Actor& actor, int message) {
    if (message == MSG_INTELLIWHEEL) {
        DelayFurtherInput();
        actor.pendingEvents |= WheelDelta > 0 ? play::WheelAway : play::WheelTowards;
        return;
    }
    const MouseRow* row = FindMouseRow(message);
    if (!row) {
        return;
    }
    // While the presentation is paused, a right click on an actor counts as a click on the scene, e.g. to
    // open the player's menu.
    if (paused_ && (message == MSG_MBUTTON2DOWN || message == MSG_MBUTTON2UP)) {
        RecordMouseEvent(nullptr, message);
        return;
    }
    if (IsRelease(*row) &&
        (IsReleaseOfOtherActor(actor, ButtonOf(*row)) || (actor.IsControl() && IsMouseBeside(actor))))
        return DelayFurtherInput();
    // When the mouse enters this actor, its actions may show another actor there. The next click belongs to
    // the other one.
    if (message == MSG_MOUSEMOVE && actor.pendingEvents & play::MouseEnter &&
        actor.ReactsTo(event::MouseEnter))
        DelayFurtherInput();
    // If the press has closed a box, the release must not click the actor behind it.
    const bool hasClosed = IsRelease(*row) && HasPressHiddenActor(ButtonOf(*row));
    RecordMouseEvent(hasClosed ? nullptr : &actor, message);
    if (!IsPress(*row)) return;
    if (buttons_[ButtonOf(*row)].isHeard)
        buttons_[ButtonOf(*row)].pressed = &actor;
    else
        PressCapture::MarkPressesLost(*actor.FirstObject());
}

// Returns true if the mouse button was pressed on another actor that reacts only to the release. If it also
// reacts to the press, the release counts for `actor`, because the viewer may have dragged the other actor to
// this one, or chosen this one from a menu.
bool PlaySession::IsReleaseOfOtherActor(const Actor& actor, size_t button) const {
    const Actor* pressed = buttons_[button].pressed;
    const auto offset = static_cast<EventCode>(button);
    return pressed && pressed != &actor && !pressed->ReactsTo(event::LeftDown + offset) &&
           pressed->ReactsTo(event::LeftUp + offset);
}

// Returns true if actions of the scene have hidden the pressed actor, e.g. a box that closes at a click.
bool PlaySession::HasPressHiddenActor(size_t button) const {
    const Actor* pressed = buttons_[button].pressed;
    const EventCode press = event::LeftDown + static_cast<EventCode>(button);
    return pressed && pressed->IsHidden() && !pressed->ReactsTo(press) &&
           state.inputEvents.FindInputEventProgram(press);
}

// Returns true if the viewer made this click for the previous scene. There are two cases:
// - It is the second part of a double click. Many people double click buttons. If the first click has pressed
//   a button, the second one must not leave the new scene, either.
// - The new scene was not visible yet, e.g. because its pictures were still loading. Then the viewer has not
//   seen its buttons. Actors that stay on from the previous scene react nevertheless.
bool PlaySession::IsPreviousSceneClick(const Actor* actor, size_t button) const {
    // Longest time between the clicks of a double click, in milliseconds.
    constexpr int64_t doubleClick = 300;
    const std::optional<int64_t> press = LastPressTime();
    if (!press) return false; // the program has sent the message itself
    const bool isSecond = pressBefore_ && *press - *pressBefore_ < doubleClick;
    if (isSecond && isClickUsed_) return true;
    const bool isUnseen =
        (!visibleSince_ || *press < *visibleSince_) && !std::ranges::count(continuingActors_, actor);
    return (isSecond || isUnseen) && actor && ReactsToClicks(*actor, button);
}

void PlaySession::IgnoreClicksUntilNow() {
    pressBefore_ = platform::Clock::Current().CurrentMilliseconds();
    isClickUsed_ = true;
}

// Called when the scene begins to accept input, also after an interruption. If a mouse button was pressed
// before, its release is then ignored, unless it was pressed on an actor of this scene.
void PlaySession::UpdateHeldMouseButtons() {
    pressBefore_ = LastPressTime();
    for (size_t i = 0; i < buttons_.size(); ++i) buttons_[i].isHeard = buttons_[i].pressed;
}

// Stores the event in the actor, or in the scene if no actor is under the mouse.
void PlaySession::RecordMouseEvent(Actor* actor, int message) {
    const MouseRow& row = *FindMouseRow(message);
    if (IsPress(row) || IsRelease(row)) DelayFurtherInput();
    if (IsPress(row)) {
        buttons_[ButtonOf(row)].isHeard = !IsPreviousSceneClick(actor, ButtonOf(row));
        if (!buttons_[ButtonOf(row)].isHeard) return;
        sounds.OnPress();
        isClickUsed_ = actor && ReactsToClicks(*actor, ButtonOf(row));
        mousePressed_ |= message == MSG_MBUTTON1DOWN;
        HandleClickOutsideField(actor, ButtonOf(row), false);
    }
    if (IsRelease(row) && !std::exchange(buttons_[ButtonOf(row)].isHeard, false)) return;
    if (message == MSG_MBUTTON2DOWN)
        // Forget an earlier press of the right mouse button to which no action has reacted.
        state.events &= ~play::RightDownUnused;
    if (actor) {
        actor->pendingEvents = (actor->pendingEvents & ~row.clears) | row.bit;
    } else {
        state.events |= row.bit & ~play::OnlyForActors;
    }
}

// Delays further input to the next pass, so that each key press, mouse click and wheel movement is handled
// separately. Otherwise, some of them would be lost. Besides, an action may open another scene, and the
// remaining input then belongs to that scene.
void PlaySession::DelayFurtherInput() {
    hasInput_ = true;
    DelayInputToNextPass();
}

// Discards all waiting input, because the viewer made it before he saw the next scene or message.
void PlaySession::DiscardWaitingInput() {
    do {
        hasInput_ = false;
        PumpMessages();
    } while (hasInput_);
}

// Sends events, e.g. mouse clicks, to the actors. The actions for Exit and for typed texts run at once. All
// other actions run later, so that the result does not depend on the order of the actors.
void PlaySession::FireActorEvents(VisionChapter& scene) {
    const CallTrace trace("PlaySession::FireActorEvents()", this);
    for (size_t i = 0; i < buttons_.size(); ++i) {
        if (!buttons_[i].pressed || mouse.buttons[i]) continue;
        Actor& actor = *std::exchange(buttons_[i].pressed, nullptr);
        HandleClickOutsideField(&actor, i, true);
        // If the actor has not received the release of the mouse button, add this event now. The viewer may
        // have released the button outside of the actor.
        if (!(actor.pendingEvents & ReleaseBits[i]))
            actor.pendingEvents |= ReleaseBits[i] | play::ReleasedElsewhere;
    }
    const std::vector<Actor*> actors = scene.Actors();
    // Run the actions for Exit before those for Enter. Otherwise, the actor that the mouse has left could
    // hide a label that the entered actor has just shown.
    for (Actor* actor : actors) {
        actor->FirePendingEvents(play::MouseExit | play::TextChanged);
        RunTriggers(scene);
    }
    // If a typed text restarts the scene, postpone this to the end of the step, because the viewer may have
    // clicked a button that opens another scene. Exception: A restart with a condition may refuse a wrong
    // answer.
    if (state.events & play::UnconditionalRestart && (state.events & play::WayOut) == play::RestartScene)
        state.events &= ~play::RestartScene;
    keepsScene_ = std::ranges::any_of(actors, [this](const Actor* actor) {
        return actor->pendingEvents & play::LeftUp && DoesClickKeepScene(*actor);
    });
    for (Actor* actor : actors) actor->FirePendingEvents();
}

// Returns true if a click on this actor must not show the next scene. This is the case for the text field
// that is being edited, and for actors from other scenes that react to clicks, unless a click also shows the
// next scene in the actor's own scene. Actors that only play sounds do not count as reacting.
bool PlaySession::DoesClickKeepScene(const Actor& actor) const {
    if (&actor == state.textEdit.actor) return true;
    if (actor.homeScene->endRule == EndRule::MouseReleased) return false;
    return std::ranges::any_of(std::array{event::LeftDown, event::LeftUp}, [&actor](EventCode event) {
        const Program* program = actor.Programs().FindProgram(event);
        const auto isSound = [](const Command& command) { return command.Is(command::PlaySound); };
        return (program && !std::ranges::all_of(*program, isSound)) || actor.HasScript(event);
    });
}

// Runs the actions of all fired triggers, in the order in which they were fired. Each list of actions only
// runs until an action must wait. If the scene is about to end, does nothing, because FinishSceneEvents()
// runs the triggers then.
void PlaySession::RunTriggers(VisionChapter& scene) {
    std::set<uint32_t> begun;
    while (!state.triggers.empty() && (isEnding_ || !(state.events & play::WayOut))) {
        const uint32_t trigger = state.triggers.front();
        state.triggers.erase(state.triggers.begin());
        // Delay a trigger that has fired itself again. Otherwise, this loop would never end.
        if (begun.insert(trigger).second)
            RunTrigger(scene, trigger);
        else
            delayedTriggers_.push_back(trigger);
    }
}

// Called once for each picture. Runs the triggers that RunTriggers() has delayed. The triggers that they fire
// wait for the next picture, so two triggers that fire each other take turns.
void PlaySession::RunDelayedTriggers(VisionChapter& scene) {
    std::vector<uint32_t> fired = std::exchange(state.triggers, {});
    for (const uint32_t trigger : std::exchange(delayedTriggers_, {})) RunTrigger(scene, trigger);
    delayedTriggers_ = std::exchange(state.triggers, std::move(fired));
}

void PlaySession::RunTrigger(VisionChapter& scene, uint32_t trigger) {
    std::erase(delayedTriggers_, trigger);
    for (Actor* actor : scene.Actors()) actor->AdvanceFrameBetweenWaits();
    const ScopedValue conditional(state.runsConditionalTrigger, state.conditionalTriggers.contains(trigger));
    RunEventProgramOnce(scene, MakeEventCode(EventKind::Trigger, trigger));
    needsStep_ = true;
}

// Runs the actions for typed texts and triggers before the scene ends. Also runs the actions for Exit if the
// actor stays on. Each list of actions only runs until an action must wait. The actions cannot change which
// scene comes next.
void PlaySession::FinishSceneEvents(VisionChapter& scene) {
    const CallTrace trace("PlaySession::FinishEvents()", this);
    const Destination settled = state.GetJumpDestination();
    LeaveTextField(scene);
    for (Actor* actor : std::vector(scene.Actors())) {
        if (actor->ContinuesAcrossScenes()) actor->FirePendingEvents(play::MouseExit);
        actor->FirePendingEvents(play::TextChanged);
    }
    state.triggers.insert(state.triggers.begin(), delayedTriggers_.begin(), delayedTriggers_.end());
    RunTriggers(scene);
    delayedTriggers_.clear(); // no further picture follows
    state.SetJumpDestination(settled);
    LeaveTextField(scene);
    StoreAnswerValues();
}

// Sends Exit to the actor under the mouse. If it is still there when the scene continues or the next one
// begins, it gets Enter again.
void PlaySession::LeaveActorUnderMouse() {
    GObject* const over = GOver.Get();
    const auto found = std::ranges::find_if(
        scene_->Actors(), [over](const Actor* actor) { return over && actor->FirstObject() == over; });
    if (found == scene_->Actors().end()) return;
    Actor& actor = **found;
    const uint32_t pending = actor.pendingEvents;
    GOver = nullptr;
    SendGUIMessage(over, nullptr, MSG_MOUSEEXIT);
    // If the actions for Enter have not run yet, those for Exit must not run, either.
    if (pending & play::MouseEnter) actor.pendingEvents = pending & ~play::MouseEnter;
}

PlaySession::ViewMouseObserver::ViewMouseObserver(GObject* view) : view_(view) {
    if (view) view->AddMessHandler(ViewMouseHook);
}

PlaySession::ViewMouseObserver::~ViewMouseObserver() {
    if (view_) view_->RemoveMessHandler(ViewMouseHook);
}

void PlayMessageHook(GObject*, GObject* sender, int message, MessParam p1, MessParam p2, void*) {
    if (PlaySession* session = ListeningSession()) {
        session->OnMessage(sender, message, p1, p2);
    }
}

void PlaySession::OnMessage(GObject* sender, int message, MessParam p1, MessParam p2) {
    const CallTrace trace("PlaySession::OnMessage()", this);
    switch (message) {
    case MSG_INTELLIWHEEL:
        DelayFurtherInput();
        state.events |= (WheelDelta > 0 ? play::WheelAway : play::WheelTowards) | play::MouseMoved;
        break;
    case MSG_KEYDOWN:
    case MSG_CHARKEYDOWN:
        KeyDown({static_cast<int>(p1), message == MSG_CHARKEYDOWN, static_cast<char16_t>(p2),
                 (p2 & KeyIsText) != 0},
                (p2 & KeyRepeats) != 0);
        break;
    case MSG_KEYUP:
    case MSG_CHARKEYUP: KeyUp(static_cast<int>(p1)); break;
    case MSG_TEXTCHANGING:
        if (IsEdited(state, sender)) state.textEdit.actor->AdaptPathToText();
        break;
    case MSG_TEXTCHANGED:
        // `p1` is 1 if the viewer has pressed Enter or Tab.
        if (!IsEdited(state, sender)) break;
        if (p1 != 0) sounds.OnPress();
        CloseTextField(p1 != 0);
        break;
    default:
        if (FindMouseRow(message)) RecordMouseEvent(nullptr, message);
    }
}

// Handles a pressed key. `isRepeated` is true if the system sends the key again because it is held.
// Repetitions count only in the scene in which the key was pressed, except for arrow keys that change scenes.
// At most one repetition is handled for each drawn picture. Otherwise, a slow scene would still react to them
// after the key was released.
void PlaySession::KeyDown(const KeyPress& press, bool isRepeated) {
    if (state.textEdit.actor) return;
    if (!isRepeated) {
        heldKey_ = press.key;
    } else {
        if (!keys_.empty() || (press.key != heldKey_ && !IsPageTurningKey(press))) return;
        if (std::ranges::find(repeated_, press) != repeated_.end()) return;
        repeated_.push_back(press);
    }
    keys_.push_back(press);
    DelayFurtherInput();
}

bool PlaySession::IsPageTurningKey(const KeyPress& press) const {
    return rules_.cursorKeysNavigate && !press.isCharacter &&
           (press.key == key::Left || press.key == key::Right);
}

void PlaySession::FireKeyEvent(const KeyPress& press) {
    const auto& [key, isCharacter, typed, isText] = press;
    sounds.OnPress();
    if (key == key::Space && rules_.spaceBarPauses) {
        // Time in milliseconds. If the viewer has typed a letter and presses the space bar within this time,
        // the space belongs to the text. Later, the space bar pauses the presentation. This is necessary
        // because viewers may begin to type before the text field is open.
        constexpr int64_t longestPause = 2000;
        const bool isInText = unusedLetter_ && LastInputTime() - *unusedLetter_ < longestPause;
        if (!isText && !isInText) state.events |= play::TogglePause;
    } else if (IsPageTurningKey(press)) {
        state.events |= key == key::Left ? play::PreviousScene : play::NextScene;
    } else {
        const EventCode event = state.inputEvents.EventOfKey(key, isCharacter, typed);
        const bool isUsed = state.inputEvents.FindInputEventProgram(event);
        // Enter arrives twice: as a key and as a character.
        if (key != key::Enter || isCharacter) keyPressed_ = true;
        if (isCharacter && key > key::Space && !isUsed) unusedLetter_ = LastInputTime();
        FireInputEvent(isUsed ? event : OlderKeyEventCode(event));
    }
}

void PlaySession::KeyUp(int key) {
    if (key == key::Escape && rules_.escapeStops) Stop();
}

// Prepares the scene for input. `starting` are the actors that begin with this scene. Other actors continue
// from the previous scene, and the viewer may still hold a mouse button on them.
void PlaySession::PrepareSceneInput(VisionChapter& scene, const std::vector<Actor*>& starting) {
    state.ClearProgramTables();
    state.inputEvents.RegisterInputEvents(presentation.programs, 0);
    state.inputEvents.RegisterInputEvents(scene.programs, 1);
    for (Actor* actor : scene.Actors()) state.inputEvents.RegisterInputEvents(actor->Programs(), 2, true);
    if (GObject* keyboard = OnScreenKBObject::Find()) keyboard->AddMessHandler(KeyboardMouseHook);
    heldKey_ = 0;
    const auto stays = [&](const Actor* actor) {
        return scene.IndexOfActor(actor) >= 0 && std::ranges::find(starting, actor) == starting.end();
    };
    for (MouseButton& button : buttons_)
        if (!stays(button.pressed)) button.pressed = nullptr;
    UpdateHeldMouseButtons();
}

// Converts the input since the last pass of the main loop into events of the scene.
void PlaySession::DispatchInput() {
    const CallTrace trace("PlaySession::DispatchInput()", this);
    const auto take = [this](uint32_t bit) {
        return (std::exchange(state.events, state.events & ~bit) & bit) != 0;
    };
    if (!keys_.empty()) {
        FireKeyEvent(keys_.front());
        keys_.erase(keys_.begin());
        hasInput_ |= !keys_.empty();
    }
    for (const auto& [bit, code] : play::InputEvents) {
        if (!take(bit)) continue;
        if (bit == play::LeftUp && !keepsScene_) mouseReleased_ = mousePressed_;
        const bool isUsed = FireInputEvent(code);
        if (bit == play::RightDown && !isUsed) state.events |= play::RightDownUnused;
        if (bit == play::RightUp && !isUsed) state.events |= play::RightUpUnused;
    }
}

// Starts the commands for the event. Returns false if there are none.
bool PlaySession::FireInputEvent(EventCode code) {
    Program* program = state.inputEvents.FindInputEventProgram(code);
    if (program) state.inputPrograms.Start(code, *program);
    return program != nullptr;
}

Program* PlaySession::StartEventProgram(VisionChapter& scene, EventCode code) {
    Program* program = scene.programs.FindProgram(code);
    if (program) {
        scenePrograms_.Start(code, *program);
    }
    return program;
}

void PlaySession::RunEventProgramOnce(VisionChapter& scene, EventCode code) {
    if (Program* program = StartEventProgram(scene, code)) {
        program->ExecuteCurrentProgram(state);
    }
}

} // namespace ambrel
