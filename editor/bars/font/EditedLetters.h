#pragma once

#include "engine/gui/graphic/TextObject.h"

#include <optional>

namespace ambrel {

class ButtonActor;
class Editor;
class TextActor;

/// The letters that the font bar works on: those of the current text actor, or the current button's caption.
class EditedLetters {
public:
    explicit EditedLetters(Editor& editor) : editor_(editor) {}

    /// Each is null while an actor of another kind is the current one.
    TextActor* Text() const;
    ButtonActor* Button() const;
    bool Exist() const { return Text() || Button(); }

    /// Of the letter at the caret, or of the first one.
    GlyphInfo Look() const;

    /// Changes that follow each other closely, as while a number counts up, can be one step to take back.
    enum class Pace { Single, Running };
    /// Gives the changed attributes to the selected letters; without any, to those that are typed next. A
    /// text that is not being edited and a caption change as a whole.
    void Change(GlyphInfo look, Pace pace = Pace::Single);

    // Of the current text.

    void SetFit(TextObject::Fit fit);
    void SetAnchor(TextObject::Anchor anchor);

private:
    void ChangeText(TextActor& text, const GlyphInfo& look, Pace pace);
    void ChangeCaption(ButtonActor& button, const GlyphInfo& look, Pace pace);

    /// A text that was wrapped, so that its lines do not stay broken when it is wrapped again.
    struct Unwrapped {
        uint64_t actor;
        TextDocument paragraphs;
        WString lines; ///< the same without the looks, as it was left
    };
    void Unwrap(const TextActor& actor, TextObject::Fit fit);
    void JoinParagraphs(const TextActor& actor);

    Editor& editor_;
    std::optional<Unwrapped> unwrapped_; ///< the last one
};

} // namespace ambrel
