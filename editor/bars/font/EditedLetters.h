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

    /// How changes are combined for undo. `Single`: each change is an undo step. `Running`: changes in quick
    /// succession are one undo step, e.g. while the author drags a colour slider.
    enum class Pace { Single, Running };
    /// Changes the given attributes of the selected letters. If no letters are selected, the change applies
    /// to the letters that the author types next. If the text is not being edited, the whole text changes.
    void Change(GlyphInfo look, Pace pace = Pace::Single);

    // --- Settings of the current text actor ---

    void SetTextFitMode(TextObject::Fit fit);
    void SetAnchor(TextObject::Anchor anchor);

private:
    void ChangeText(TextActor& text, const GlyphInfo& look, Pace pace);
    void ChangeCaption(ButtonActor& button, const GlyphInfo& look, Pace pace);

    /// A text as it was before word wrap has added line breaks. If word wrap is switched off and on again,
    /// the text is wrapped from this original, without the old line breaks.
    struct Unwrapped {
        uint64_t actor;
        TextDocument paragraphs;
        /// The text after wrapping. If it differs from the actor's present text, the author has edited the
        /// text in the meantime.
        WString lines;
    };
    void RemoveWordWrap(const TextActor& actor, TextObject::Fit fit);
    void JoinParagraphs(const TextActor& actor);

    Editor& editor_;
    /// The last text that was wrapped.
    std::optional<Unwrapped> unwrapped_;
};

} // namespace ambrel
