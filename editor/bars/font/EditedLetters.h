#pragma once

#include "engine/gui/graphic/TextObject.h"

#include <optional>

namespace ambrel {

class ButtonActor;
class Editor;
class TextActor;

/// The text that the font bar changes: the text of the current text actor, or the caption of the current
/// button.
class EditedLetters {
public:
    explicit EditedLetters(Editor& editor) : editor_(editor) {}

    /// Text() and Button() return the current actor, or null if it has another type.
    TextActor* Text() const;
    ButtonActor* Button() const;
    bool HasTextOrButton() const { return Text() || Button(); }

    /// Returns the style at the text cursor. If the text is not being edited, returns the style of the first
    /// letter.
    GlyphInfo Look() const;

    /// How changes are combined for undo. Running changes that follow each other quickly are a single undo
    /// step, e.g. while the author chooses a colour.
    enum class Pace { Single, Running };
    /// Changes the given attributes of the selected letters. If nothing is selected, they apply to the
    /// letters typed next. If the text is not being edited, it changes as a whole.
    void Change(GlyphInfo look, Pace pace = Pace::Single);

    // --- Settings of the current text actor ---

    void SetTextFitMode(TextObject::Fit fit);
    void SetAnchor(TextObject::Anchor anchor);

private:
    void ChangeText(TextActor& text, const GlyphInfo& look, Pace pace);
    void ChangeCaption(ButtonActor& button, const GlyphInfo& look, Pace pace);

    /// A text as it was before its lines were wrapped. It is needed to wrap the text again without the old
    /// line breaks.
    struct Unwrapped {
        uint64_t actor;
        TextDocument paragraphs;
        /// The wrapped text. If the actor's text is different, the author has changed it since.
        WString lines;
    };
    void RemoveWordWrap(const TextActor& actor, TextObject::Fit fit);
    void JoinParagraphs(const TextActor& actor);

    Editor& editor_;
    /// The last text that was wrapped.
    std::optional<Unwrapped> unwrapped_;
};

} // namespace ambrel
