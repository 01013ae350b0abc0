#include "editor/bars/font/EditedLetters.h"

#include "editor/Editor.h"
#include "editor/bars/ButtonBar.h"
#include "editor/bars/PropertyBars.h"
#include "editor/scene/Selection.h"
#include "editor/scene/WrappedText.h"
#include "editor/scene/paths/PathChange.h"
#include "editor/scene/undo/SettingsUndoItem.h"
#include "editor/scene/undo/UndoItems.h"
#include "engine/actors/ButtonActor.h"
#include "engine/actors/TextActor.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/presentation/Vision.h"

#include <utility>

namespace ambrel {

namespace {

template <class Kind>
Kind* CurrentActor(Editor& editor, ActorTypeCode code) {
    Actor* actor = editor.selection->CurrentActor();
    return actor && actor->TypeCode() == code && actor->FirstObject() ? static_cast<Kind*>(actor) : nullptr;
}

} // namespace

TextActor* EditedLetters::Text() const {
    auto* text = CurrentActor<TextActor>(editor_, ActorTypeCode::Text);
    return text && text->GetTextObject() ? text : nullptr;
}

ButtonActor* EditedLetters::Button() const {
    return CurrentActor<ButtonActor>(editor_, ActorTypeCode::Button);
}

GlyphInfo EditedLetters::Look() const {
    if (const TextActor* text = Text()) return text->GetTextObject()->GetFormattingAtCaret();
    WString caption;
    if (const ButtonActor* button = Button()) {
        const ButtonStateAppearance& appearance = button->GetStateAppearance(STATE_NORMAL);
        caption = appearance.format + appearance.text;
    }
    return GetGlyphInfoFromText(caption, "Arial", 11);
}

void EditedLetters::Change(GlyphInfo look, Pace pace) {
    TextStyle& style = look.style;
    if (const uint8_t widest = LargestOutlineWidth(style.font->Size()); style.outlineWidth > widest) {
        style.outlineWidth = widest;
        look.changed |= GI_OUTLINE_WIDTH;
    }
    if (TextActor* text = Text())
        ChangeText(*text, look, pace);
    else if (ButtonActor* button = Button())
        ChangeCaption(*button, look, pace);
}

void EditedLetters::SetTextFitMode(TextObject::Fit fit) {
    TextActor* actor = Text();
    if (!actor || actor->GetTextObject()->GetTextFitMode() == fit) return;
    editor_.undo->AddTextUndoItem(std::make_unique<TextUndoItem>(editor_, *actor));
    TextObject& text = *actor->GetTextObject();
    const TextObject::Fit before = text.GetTextFitMode();
    if (before == TextObject::Fit::WordWrap)
        RemoveWordWrap(*actor, fit);
    else
        text.SetTextFitMode(fit);
    const PathChange change(editor_, *actor);
    const EditActorInfo& record = editor_.selection->Current();
    StepPath* path = record.GetStepPath();
    if (fit == TextObject::Fit::BoxToText) {
        if (before == TextObject::Fit::TextToBox && path)
            FitBoxToText(text, *path, record.GetEditPointIndex());
        return;
    }
    actor->sizeLocked = false; // allows the author to change the size of the text box
    if (fit == TextObject::Fit::WordWrap) {
        JoinParagraphs(*actor);
        const Vision& presentation = *editor_.presentation;
        const Vector3 canvas{double(presentation.CanvasWidth()), double(presentation.CanvasHeight()), 0};
        if (path) StartWordWrap(text, *path, record.GetEditPointIndex(), canvas);
    }
}

void EditedLetters::RemoveWordWrap(const TextActor& actor, TextObject::Fit fit) {
    TextObject& text = *actor.GetTextObject();
    TextDocument paragraphs = text.GetDocument();
    text.SetTextFitMode(fit);
    unwrapped_ = {actor.serial, std::move(paragraphs), text.GetDocument().PlainText()};
}

/// Removes the line breaks that were added to the text when word wrap was switched off. Does nothing if the
/// author has changed the text since then. Must be called when word wrap is switched on again.
void EditedLetters::JoinParagraphs(const TextActor& actor) {
    TextObject& text = *actor.GetTextObject();
    const TextDocument& present = text.GetDocument();
    if (!unwrapped_ || unwrapped_->actor != actor.serial || present.PlainText() != unwrapped_->lines) return;
    TextDocument joined = std::exchange(unwrapped_, {})->paragraphs;
    joined.backColour = present.backColour;
    size_t line = 0, column = 0;
    for (TextLine& paragraph : joined.lines) {
        paragraph.alignment = present.lines[line].alignment;
        for (TextGlyph& glyph : paragraph.glyphs) {
            if (column == present.lines[line].glyphs.size() && line + 1 < present.lines.size())
                ++line, column = 0;
            // Copy the present style of each letter. Spaces that were replaced by line breaks are missing in
            // `glyphs`, so they keep their old style.
            const std::vector<TextGlyph>& glyphs = present.lines[line].glyphs;
            if (column < glyphs.size() && glyphs[column].character == glyph.character)
                glyph.style = glyphs[column++].style;
        }
        if (line + 1 < present.lines.size()) ++line, column = 0;
    }
    TextObject::EditedText edited = text.GetEditedText();
    edited.markup = GetFormattedString(joined);
    edited.wrappedLines.reset(); // the lines are wrapped again later
    text.SetEditedText(edited);
}

void EditedLetters::SetAnchor(TextObject::Anchor anchor) {
    TextActor* actor = Text();
    if (!actor || actor->GetTextObject()->anchor == anchor) return;
    editor_.undo->AddTextUndoItem(std::make_unique<TextUndoItem>(editor_, *actor));
    actor->GetTextObject()->anchor = anchor;
    editor_.SetSceneModified();
}

void EditedLetters::ChangeText(TextActor& actor, const GlyphInfo& look, Pace pace) {
    TextObject& text = *actor.GetTextObject();
    const WString before = text.GetFormattedString();
    auto undo = std::make_unique<TextUndoItem>(editor_, actor);
    text.SetSelectionAnimated(true); // marks the selection with an outline, so that its colours are visible
    text.SetGlyphInfo(look);
    text.SetRangeAttributes(look);
    text.AutoSize();

    // Texts that the author adds later start with this style. But do not copy the name of an actor whose
    // picture fills the letters, because other scenes do not contain this actor.
    GlyphInfo start = look;
    start.style.textureName.Clear();
    start.changed = GI_ALL;
    TextActor::DefaultTextMarkup = GenerateFormatStrings(start);

    if (text.GetFormattedString() == before) return;
    if (pace == Pace::Running)
        editor_.undo->AddCombinedUndoItem(std::move(undo), actor.serial, look.changed);
    else
        editor_.undo->AddTextUndoItem(std::move(undo));
    editor_.SetSceneModified();
}

void EditedLetters::ChangeCaption(ButtonActor& button, const GlyphInfo& look, Pace pace) {
    GlyphInfo whole = look;
    whole.changed = GI_ALL & ~GI_BACK_COLOUR;
    const WString format = GenerateFormatStrings(whole);
    // Remove the format codes from the text, because they would override the new format.
    const WString text = PlainTextToMarkup(StripFormatCodes(button.GetStateAppearance(STATE_NORMAL).text));
    if (button.GetStateAppearance(STATE_NORMAL).format == format) return;
    auto undo = std::make_unique<SettingsUndoItem>(editor_, button);
    if (pace == Pace::Running)
        editor_.undo->AddCombinedUndoItem(std::move(undo), button.serial, look.changed);
    else
        editor_.undo->AddUndoItem(std::move(undo));
    for (int state = STATE_NORMAL; state <= STATE_DISABLED; ++state) {
        ButtonStateAppearance appearance = button.GetStateAppearance(state);
        appearance.format = format;
        appearance.text = text;
        button.SetStateAppearance(state, appearance);
    }
    editor_.bars->button->UseAsModel(button);
    editor_.selection->EditActorUpdateLook(editor_.selection->currentIndex);
    editor_.SetSceneModified();
}

} // namespace ambrel
