#include "engine/actors/TextActor.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/gui/base/input/KeyFocus.h"
#include "engine/presentation/playing/PlaySession.h"

#include <algorithm>

namespace ambrel {

namespace {

/// True if the variable is empty or has its initial value, e.g. because an action has reset it.
bool IsReset(const Variable& variable) {
    const WString value = variable.ShownValue();
    return value.IsEmpty() || value == variable.InitialValue();
}

} // namespace

// Called when the viewer presses a mouse button, and when he releases it after a press on an actor. `clicked`
// is the pressed actor, or null. If he has typed a text into the open field and clicks outside of it, the
// text is his answer. Otherwise, the field stays open.
void PlaySession::HandleClickOutsideField(const Actor* clicked, size_t button, bool isReleased) {
    const TextActor* field = state.textEdit.actor;
    if (!field || clicked == field || DidFirstClickMoveFocus()) return;
    const TextObject& text = *field->GetTextObject();
    const bool isAnswer = text.IsTextTyped() && !text.GetText().IsEmpty();
    // Store the text even if it is not an answer yet, because the actions of the clicked actor may use it.
    if (!isReleased) StoreTypedText(isAnswer);
    if (!isAnswer) return;
    // If the actor reacts only to the release, close the field then. Otherwise, actions for the typed text
    // could open the next scene before the actor decides which scene comes next.
    const auto offset = static_cast<EventCode>(button);
    const bool reactsLater = !isReleased && clicked &&
                             !clicked->Programs().HasCommands(event::LeftDown + offset) &&
                             clicked->Programs().HasCommands(event::LeftUp + offset);
    if (!reactsLater) CloseTextField(true);
}

// Stores the text of the open field in its variable. If `isAnswer` is false and the text is an earlier
// answer, stores the value that belongs to this answer. Does nothing if the same value was already stored,
// because an action may have set the variable to another value since then.
void PlaySession::StoreTypedText(bool isAnswer) {
    TextEdit& edit = state.textEdit;
    const TextObject& field = *edit.actor->GetTextObject();
    const Answer* earlier = isAnswer ? nullptr : FindEarlierAnswer();
    // If the viewer has answered in this scene, the variable still contains the answer.
    if (earlier && !earlier->value) return;
    // Remove blanks before and after the answer, or line breaks in a field with several lines. The viewer
    // does not see them, but his answer would count as wrong.
    const WString text = field.GetText().Trimmed(field.IsMultiline() ? u"\n" : u" ");
    // Escape typed characters that would otherwise be formatting codes.
    const WString value = earlier ? *earlier->value : PlainTextToMarkup(text);
    if (edit.stored == value) return;
    Variable* variable = state.variables.FindVariableByName(edit.variableName);
    if (variable && !edit.stored) edit.former = variable->ShownValue();
    edit.stored = value;
    if (variable) variable->SetValue(value);
}

void PlaySession::CloseTextField(bool isAnswer) {
    const TextEdit& edit = state.textEdit;
    if (!edit.actor) return;
    TextObject& field = *edit.actor->GetTextObject();
    field.ExitEditFocus(false);
    field.SetEditable(false);
    isAnswer |= field.IsTextTyped();
    StoreTypedText(isAnswer);
    if (isAnswer) {
        if (state.variables.FindVariableByName(edit.variableName))
            answers_[edit.actor][edit.variableName] = {field.GetText(), edit.actor->SaveTextAndPlace()};
        // Tell this text field and all actors that are not texts that a text was changed, so that they can
        // run actions for this event. Other text fields are only told when their own text was changed.
        for (Actor* actor : scene_->Actors())
            if (actor == edit.actor || actor->TypeCode() != ActorTypeCode::Text)
                actor->pendingEvents |= play::TextChanged;
    }
    state.textEdit = {};
    // Handle further input later, because actions that react to the answer may open another text field.
    DelayFurtherInput();
}

// Closes the open field at the end of a scene. If the viewer has not changed the text, the result depends on
// the scene that follows.
void PlaySession::LeaveTextField(const VisionChapter& scene) {
    const TextEdit& edit = state.textEdit;
    if (!edit.actor) return;
    const TextObject& field = *edit.actor->GetTextObject();
    // The text stays in the variable, because the scene that "Divert To" or "Return" opens may use it.
    constexpr uint32_t otherWays = play::Detour | play::Stop | play::RestartPresentation;
    if (state.events & otherWays || IsPlaybackAborted()) return CloseTextField(false);
    const int index = IndexOf(scene);
    const bool isRestarted = state.WayOut() == play::RestartScene;
    // If the viewer has clicked outside of the field, e.g. on "Next", and the presentation goes forward or
    // restarts the scene for the next entry, the text is an answer. An answer that he has given before does
    // not count again.
    if (isRestarted || FindNextScene(index) > index)
        return CloseTextField(edit.stored && !field.GetText().IsEmpty() && !FindEarlierAnswer());
    if (!field.IsTextTyped()) RestoreFormerValue();
    CloseTextField(false);
}

// Called if the presentation goes back and the viewer has not changed the text of the open field. Gives the
// variable its former value back, unless an action has changed the variable since the click. Exception: A
// proposed number counts if the variable had no value or 0 before, e.g. if a page of a form proposes the
// amount 1.
void PlaySession::RestoreFormerValue() {
    StoreTypedText(false);
    const TextEdit& edit = state.textEdit;
    Variable* variable = state.variables.FindVariableByName(edit.variableName);
    if (!variable || variable->GetValue() != edit.stored) return;
    const bool hadValue =
        !variables::AreValuesEqual(edit.former, u"0") && edit.former != variable->InitialValue();
    const bool isNumber = edit.actor->GetTextObject()->HasNumber() &&
                          variables::IsVariableNumber(variables::WithDecimalPoint(*edit.stored));
    if (hadValue || !isNumber || FindEarlierAnswer()) variable->SetValue(edit.former);
}

// Called at the end of a scene. Stores which values the answers of this scene have now. Forgets an answer if
// an action has cleared it, i.e. has reset the variable and changed the text in the field.
void PlaySession::StoreAnswerValues() {
    for (auto& [field, answers] : answers_) {
        const WString text = field->GetTextObject()->GetText();
        std::erase_if(answers, [&](const auto& entry) {
            const auto& [variableName, answer] = entry;
            const Variable& variable = *state.variables.FindVariableByName(variableName);
            // The viewer may have typed the initial value himself.
            const bool isAnswer = StripFormatCodes(variable.ShownValue()) == answer.text.Trimmed(u" \n");
            return !answer.value && text != answer.text && IsReset(variable) && !isAnswer;
        });
        for (auto& [variableName, answer] : answers) {
            if (answer.value) continue;
            answer.value = state.variables.FindVariableByName(variableName)->ShownValue();
            // A button may have shown the solution instead of the answer.
            if (text != answer.text && text == answer.value)
                answer = {text, field->SaveTextAndPlace(), answer.value};
        }
    }
}

// Returns the answer that the viewer has given before, if the open field still shows it. Otherwise, returns
// null.
const PlaySession::Answer* PlaySession::FindEarlierAnswer() const {
    const TextEdit& edit = state.textEdit;
    const auto answers = answers_.find(edit.actor);
    if (answers == answers_.end()) return nullptr;
    const auto answer = answers->second.find(edit.variableName);
    const bool isShown =
        answer != answers->second.end() && answer->second.text == edit.actor->GetTextObject()->GetText();
    return isShown ? &answer->second : nullptr;
}

// Called when a scene begins. Shows what the viewer has answered before. Forgets the answers if the scene was
// restarted for the next entry (`again`), or if an action has reset their variable. If he has answered in one
// field for several variables, the field begins with the author's text. Returns the answers that are shown.
std::vector<PlaySession::ShownAnswer> PlaySession::ShowEarlierAnswers(const std::vector<Actor*>& starting,
                                                                      bool again) {
    const auto wasReset = [this](const auto& entry) {
        const auto& [variableName, answer] = entry;
        const Variable& variable = *state.variables.FindVariableByName(variableName);
        return variable.ShownValue() != answer.value && IsReset(variable);
    };
    std::vector<ShownAnswer> shown;
    for (Actor* actor : starting) {
        auto* field = dynamic_cast<TextActor*>(actor);
        const auto answers = answers_.find(field);
        if (answers == answers_.end()) continue;
        if (again || std::ranges::any_of(answers->second, wasReset)) {
            answers_.erase(answers);
        } else if (answers->second.size() == 1) {
            const auto& [variableName, answer] = *answers->second.begin();
            const Variable* variable = state.variables.FindVariableByName(variableName);
            shown.push_back(
                {field, field->GetTextObject()->GetFormattedString(), variable, variable->ShownValue()});
            answer.show();
        }
    }
    return shown;
}

// Called after the actions for the start of a scene. If they have changed the variable of an earlier answer,
// e.g. to 0, forgets the answer and shows the author's text. Otherwise, the field would show another value
// than the variable contains.
void PlaySession::ForgetChangedAnswers(const std::vector<ShownAnswer>& shown) {
    for (const auto& [field, authored, variable, value] : shown) {
        const bool isShown = field->GetTextObject()->GetText() == answers_.at(field).begin()->second.text;
        if (variable->ShownValue() == value || !isShown || state.textEdit.actor == field) continue;
        answers_.erase(field);
        field->ChangeText(authored);
    }
}

} // namespace ambrel
