#include "engine/actors/TextActor.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/gui/base/GObject.h"
#include "engine/gui/base/MouseTracking.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/host/CallTrace.h"
#include "engine/path/StepPath.h"
#include "engine/presentation/PlayHooks.h"
#include "engine/presentation/PlaySession.h"

#include <algorithm>
#include <utility>

namespace ambrel {

namespace {

/// Input that sets a bit of the event word, and the event it becomes at the next pass.
struct InputBit {
    uint32_t bit;
    EventCode code;
    uint32_t ifUnused = 0;
};
constexpr InputBit InputBits[] = {
    {play::LeftDown, event::LeftDown},
    {play::RightDown, event::RightDown, play::RightDownUnused},
    {play::MiddleDown, event::MiddleDown},
    {play::LeftUp, event::LeftUp},
    {play::RightUp, event::RightUp, play::RightUpUnused},
    {play::MiddleUp, event::MiddleUp},
    {play::MouseMoved, event::MouseMove},
    {play::WheelAway, event::WheelUp},
    {play::WheelTowards, event::WheelDown},
    {play::TextChanged, event::TextChanged},
    {play::Collision, event::Collision},
};

/// What a mouse message does to the presentation as a whole, and to the actor under the mouse. A release
/// leaves the press: a tap brings both in one pass.
struct MouseRow {
    int message;
    uint32_t bit;
    uint32_t actorSets;
    uint32_t actorClears = 0;
};
constexpr MouseRow MouseRows[] = {
    {MSG_MOUSEMOVE, play::MouseMoved, PendingEvent::Move},
    {MSG_MOUSEENTER, 0, PendingEvent::Enter, PendingEvent::Exit},
    {MSG_MOUSEEXIT, 0, PendingEvent::Exit, PendingEvent::Enter},
    {MSG_MBUTTON1DOWN, play::LeftDown, PendingEvent::LeftDown, PendingEvent::LeftUp},
    {MSG_MBUTTON1UP, play::LeftUp, PendingEvent::LeftUp},
    {MSG_MBUTTON2DOWN, play::RightDown, PendingEvent::RightDown, PendingEvent::RightUp},
    {MSG_MBUTTON2UP, play::RightUp, PendingEvent::RightUp},
    {MSG_MBUTTON3DOWN, play::MiddleDown, PendingEvent::MiddleDown, PendingEvent::MiddleUp},
    {MSG_MBUTTON3UP, play::MiddleUp, PendingEvent::MiddleUp},
};

const MouseRow* FindMouseRow(int message) {
    for (const MouseRow& row : MouseRows) {
        if (row.message == message) return &row;
    }
    return nullptr;
}

constexpr std::array PressMessages = {MSG_MBUTTON1DOWN, MSG_MBUTTON2DOWN, MSG_MBUTTON3DOWN};
constexpr std::array ReleaseMessages = {MSG_MBUTTON1UP, MSG_MBUTTON2UP, MSG_MBUTTON3UP};

/// -1 for other messages.
template <typename Messages>
int ButtonOf(int message, const Messages& messages) {
    const auto found = std::find(messages.begin(), messages.end(), message);
    return found == messages.end() ? -1 : static_cast<int>(found - messages.begin());
}

/// The session whose scene takes input now, if any.
PlaySession* ListeningSession() {
    PlaySession* session = PlaySession::Current();
    return session && session->CurrentScene() && !session->IsSuspended() ? session : nullptr;
}

void ActorMouseHook(GObject*, GObject*, int message, MessParam, MessParam, void* userValue) {
    if (PlaySession* session = ListeningSession()) {
        session->OnActorMessage(*static_cast<Actor*>(userValue), message);
    }
}

bool IsEdited(const PlayState& state, const GObject* text) {
    return state.textEdit.actor && state.textEdit.actor->GetTextObject() == text;
}

/// The view hears presses beside all actors.
void ViewMouseHook(GObject*, GObject*, int message, MessParam, MessParam, void*) {
    PlaySession* session = ListeningSession();
    if (session && message == MSG_MBUTTON1DOWN) {
        session->state.events |= play::LeftDown;
    }
}

} // namespace

void PlaySession::WatchMouse(GObject& object, Actor& actor) {
    object.AddMessHandler(ActorMouseHook, &actor);
}

void PlaySession::OnActorMessage(Actor& actor, int message) {
    if (message == MSG_INTELLIWHEEL) {
        actor.pendingEvents |= WheelDelta > 0 ? PendingEvent::WheelUp : PendingEvent::WheelDown;
        return;
    }
    const MouseRow* row = FindMouseRow(message);
    if (!row || IsForOthers(message)) {
        return;
    }
    // A paused actor takes nothing; the right button still reaches the scene and the player's menu.
    if (paused_ && (message == MSG_MBUTTON2DOWN || message == MSG_MBUTTON2UP)) {
        state.events |= row->bit;
        return;
    }
    actor.pendingEvents = (actor.pendingEvents & ~row->actorClears) | row->actorSets;
    if (const int button = ButtonOf(message, PressMessages); button >= 0) {
        pressed_[static_cast<size_t>(button)] = &actor;
        // A program of that actor may judge the answer.
        if (state.textEdit.actor != &actor) AcceptTypedText();
    }
    TellPressedActor(message, &actor);
}

// The mouse went on while the scene heard nothing.
void PlaySession::FollowButtons() {
    for (size_t button = 0; button < pressed_.size(); ++button) {
        heldBefore_[button] = mouse.buttons[button] && !pressed_[button];
        if (!mouse.buttons[button]) TellPressedActor(ReleaseMessages[button], nullptr);
    }
}

// The touch that led to a scene ends in it.
bool PlaySession::IsForOthers(int message) {
    if (const int pressed = ButtonOf(message, PressMessages); pressed >= 0)
        heldBefore_[static_cast<size_t>(pressed)] = false;
    const int released = ButtonOf(message, ReleaseMessages);
    return released >= 0 && heldBefore_[static_cast<size_t>(released)];
}

// Who drags an actor may let go anywhere.
void PlaySession::TellPressedActor(int message, const Actor* over) {
    const int button = ButtonOf(message, ReleaseMessages);
    if (button < 0) {
        return;
    }
    Actor* pressed = std::exchange(pressed_[static_cast<size_t>(button)], nullptr);
    if (pressed && pressed != over) {
        pressed->pendingEvents |= FindMouseRow(message)->actorSets | PendingEvent::ReleasedElsewhere;
    }
}

PlaySession::ViewWatch::ViewWatch(GObject* view) : view_(view) {
    if (view) view->AddMessHandler(ViewMouseHook);
}

PlaySession::ViewWatch::~ViewWatch() {
    if (view_) view_->RemoveMessHandler(ViewMouseHook);
}

void PlayMessageHook(GObject*, GObject* sender, int message, MessParam p1, MessParam p2, void*) {
    if (PlaySession* session = ListeningSession()) {
        session->OnMessage(sender, message, p1, p2);
    }
}

void PlaySession::OnMessage(GObject* sender, int message, MessParam p1, MessParam p2) {
    const CallTrace trace("PlaySession::OnMessage()", this);
    if (IsForOthers(message)) return;
    switch (message) {
    case MSG_INTELLIWHEEL:
        state.events |= (WheelDelta > 0 ? play::WheelAway : play::WheelTowards) | play::MouseMoved;
        break;
    case MSG_KEYDOWN:
    case MSG_CHARKEYDOWN: KeyDown(static_cast<int>(p1), message == MSG_CHARKEYDOWN); break;
    case MSG_KEYUP:
    case MSG_CHARKEYUP: KeyUp(static_cast<int>(p1)); break;
    case MSG_TEXTCHANGING:
        if (IsEdited(state, sender)) FitEditedText();
        break;
    case MSG_TEXTCHANGED:
        if (IsEdited(state, sender)) EndTextEdit(p2 == 0);
        break;
    default:
        if (const MouseRow* row = FindMouseRow(message)) state.events |= row->bit;
        TellPressedActor(message, nullptr);
    }
}

void PlaySession::KeyDown(int key, bool isCharacter) {
    constexpr int Space = 0x20;
    constexpr int Left = 0x25;
    constexpr int Right = 0x27;
    constexpr int LastWithProgram = 0xFF;
    if (state.textEdit.actor) {
        return;
    }
    if (key == Space && rules_.spaceBarPauses) {
        state.events |= play::TogglePause;
    } else if (key == Left && !isCharacter && rules_.cursorKeysNavigate) {
        state.events |= play::PreviousScene;
    } else if (key == Right && !isCharacter && rules_.cursorKeysNavigate) {
        state.events |= play::NextScene;
    } else if (key <= LastWithProgram) {
        state.pressedKeys.push_back(static_cast<uint8_t>(key));
        state.events |= play::Keys;
    }
}

void PlaySession::KeyUp(int key) {
    constexpr int Escape = 0x1B;
    if (key == Escape && rules_.escapeStops && !state.textEdit.actor) {
        state.events |= play::Stop;
    }
}

// Turns what has come in since the last pass into events.
void PlaySession::DispatchInput(VisionChapter& scene) {
    const CallTrace trace("PlaySession::DispatchInput()", this);
    const auto take = [this](uint32_t bit) {
        return (std::exchange(state.events, state.events & ~bit) & bit) != 0;
    };
    if (take(play::Keys)) {
        keyPressed_ = true;
        for (uint8_t key : std::exchange(state.pressedKeys, {})) {
            FireInput(MakeEventCode(EventKind::Key, key));
        }
    }
    if (take(play::Triggers)) {
        for (uint32_t trigger : std::exchange(state.triggers, {})) {
            StartEvent(scene, MakeEventCode(EventKind::Trigger, trigger));
        }
    }
    for (const InputBit& input : InputBits) {
        if (take(input.bit)) {
            if (input.bit == play::LeftUp) mouseReleased_ = true;
            FireInput(input.code, input.ifUnused);
        }
    }
}

void PlaySession::FireInput(EventCode code, uint32_t ifUnused) {
    if (Program* program = state.inputEvents.FindInputEventProgram(code)) {
        state.inputPrograms.Start(code, *program);
    } else {
        state.events |= ifUnused;
    }
}

Program* PlaySession::StartEvent(VisionChapter& scene, EventCode code) {
    Program* program = scene.programs.FindProgram(code);
    if (program) {
        scenePrograms_.Start(code, *program);
    }
    return program;
}

void PlaySession::RunEventOnce(VisionChapter& scene, EventCode code) {
    if (Program* program = StartEvent(scene, code)) {
        program->ExecuteCurrentProgram(state);
    }
}

// While a text grows under the user's hands, its actor's path grows with it.
void PlaySession::FitEditedText() {
    TextEdit& edit = state.textEdit;
    TextObject& text = *edit.actor->GetTextObject();
    StepPath* path = edit.actor->FirstPath();
    if (!path) {
        return;
    }
    const double lastWidth = std::exchange(edit.width, text.GetWidth());
    const double lastHeight = std::exchange(edit.height, text.GetHeight());
    if (lastWidth <= 0 || lastHeight <= 0) {
        return;
    }
    const Vector3 ratio{edit.width / lastWidth, edit.height / lastHeight, 1};
    const int last = path->GetLastPointIndex();
    path->ScaleSizeRange(0, last, ratio);
    constexpr uint32_t KeepLeft = 0;
    constexpr uint32_t KeepRight = 1;
    const bool moves = edit.alignment == KeepLeft || edit.alignment == KeepRight;
    if (moves) {
        const double side = edit.alignment == KeepLeft ? 0.5 : -0.5;
        path->MovePointRange(0, last,
                             {(edit.width - lastWidth) * side, (edit.height - lastHeight) * side, 0});
    }
    for (int point = 0; point <= last; ++point) {
        path->GetPointEvent(point)->keyed |= moves ? property::Size | property::Position : property::Size;
    }
    path->EvaluateAll();
    edit.actor->FollowPath();
    text.HostResized(); // the caret stands on the picture, which has moved
}

void PlaySession::AcceptTypedText() {
    if (!state.textEdit.actor) {
        return;
    }
    state.textEdit.actor->GetTextObject()->ExitEditFocus(true); // which leads to EndTextEdit
    if (state.textEdit.actor) EndTextEdit(true);
}

void PlaySession::EndTextEdit(bool accepted) {
    TextObject& text = *state.textEdit.actor->GetTextObject();
    text.SetEditable(false);
    if (!accepted) {
        text.SetTextString(state.textEdit.before);
        FitEditedText();
    }
    const TextEdit edit = std::exchange(state.textEdit, {});
    if (!accepted) {
        return;
    }
    if (Variable* variable = state.variables.FindVariableByName(edit.variableName)) {
        variable->SetValue(MarkupOfPlainText(text.GetText())); // what a viewer types is no markup
    }
    for (Actor* actor : scene_->Actors()) {
        actor->pendingEvents |= PendingEvent::TextChanged;
    }
}

} // namespace ambrel
