#include "editor/shell/TextEditing.h"

#include "editor/Editor.h"
#include "editor/bars/FontBar.h"
#include "editor/bars/PropertyBars.h"
#include "editor/menus/TitleBar.h"
#include "editor/scene/SceneActors.h"
#include "editor/scene/Selection.h"
#include "editor/scene/paths/PathChange.h"
#include "editor/scene/paths/PathValues.h"
#include "editor/scene/undo/SerialLookup.h"
#include "editor/scene/undo/UndoHistory.h"
#include "editor/scene/undo/UndoItems.h"
#include "engine/actors/TextActor.h"
#include "engine/gui/base/input/MouseTracking.h"
#include "engine/host/UniqueName.h"
#include "engine/path/StepPath.h"
#include "engine/presentation/StoredScriptNames.h"
#include "engine/presentation/Vision.h"
#include "engine/presentation/VisionChapter.h"

#include <algorithm>
#include <utility>

namespace ambrel {

namespace {

/// Returns the current actor if it is a text. Otherwise, returns null.
TextActor* CurrentText(Editor& editor) {
    Actor* actor = editor.selection->CurrentActor();
    if (!actor || actor->TypeCode() != ActorTypeCode::Text) return nullptr;
    auto* text = static_cast<TextActor*>(actor);
    return text->GetTextObject() ? text : nullptr;
}

WString NameFromText(const TextActor& actor) {
    return MakeNameForScripts(ActorNameFromText(actor.GetTextObject()->GetText()));
}

/// True if the author has not named the text actor himself. Its name is then "Text", or was made from its
/// text. Must be called before the text changes.
bool HasDefaultName(const TextActor& actor) {
    const WString &name = actor.Name(), original = NameFromText(actor);
    if (name == u"Text" || (name.Length() == 6 && name.StartsWith(u"Text"))) return true;
    const bool isNumbered = name.StartsWith(original.View()) &&
                            name.View().find_first_not_of(u"0123456789", original.Length()) == WString::npos;
    WString copy = original;
    MakeUniqueName(copy);
    return isNumbered || NameWithoutNumber(name) == NameWithoutNumber(copy);
}

/// True if the actor must keep its name, because an actor in another scene has the same one, and actions or
/// scripts of the whole presentation use this name for both actors.
bool HasSharedName(Vision& presentation, const VisionChapter& scene, const Actor& actor) {
    const WString& name = actor.Name();
    if (!presentation.HasActor(name, &scene)) return false;
    bool isUsed = false;
    presentation.programs.VisitReferencedNames(
        [&](Names what, const WString& used) { isUsed |= what == Names::Actor && used == name; });
    return isUsed || !RenameActorInScripts(presentation, scene, name, name).empty();
}

void NameAfterText(Editor& editor, TextActor& actor) {
    const VisionChapter* scene = editor.currentChapter;
    if (!scene || !editor.selection->renamesTypedText || !editor.undo->CanExtendNewestStep()) return;
    const WString wanted = NameFromText(actor);
    WString name = wanted;
    for (int number = 1;; ++number) {
        const Actor* holder = scene->FindActorByName(name);
        if (!holder || holder == &actor) break;
        name = wanted + WString(number);
    }
    if (name == actor.Name() || HasSharedName(*editor.presentation, *scene, actor)) return;
    editor.actors->ChangeActorName(name, &actor, editor.currentChapter, UndoHistory::Step::WithPrevious);
}

/// Must be called when the size of a text has changed because the author types. Changes the sizes at all
/// control points of the actor's path by the same factor.
void FollowSize(Editor& editor, TextActor& actor, const Rect& oldText) {
    const TextObject& text = *actor.GetTextObject();
    Selection& selection = *editor.selection;
    StepPath* path = selection.Current().GetStepPath();
    const int point = selection.Current().GetEditPointIndex();
    if (!path || point < 0) return;
    const PathChange change(editor, *selection.CurrentActor());
    if (text.GetTextFitMode() != TextObject::Fit::TextToBox && oldText.width > 0 && oldText.height > 0) {
        path->ScaleSizes({text.GetWidth() / oldText.width, text.GetHeight() / oldText.height, 1},
                         text.TextAnchorPosition());
    }
}

/// Adds an undo step before a text changes. While the author types, each word is one step.
void RememberText(Editor& editor, TextActor& actor, bool typing) {
    if (!actor.FirstObject()) return;
    if (std::exchange(editor.selection->typedText, actor.serial) != actor.serial)
        editor.selection->renamesTypedText = HasDefaultName(actor);
    auto before = std::make_unique<TextUndoItem>(editor, actor, typing);
    const std::u16string_view text = actor.GetTextObject()->GetText().View();
    if (typing)
        editor.undo->AddCombinedUndoItem(std::move(before), actor.serial, std::ranges::count(text, u' '));
    else
        editor.undo->AddTextUndoItem(std::move(before));
    editor.SetSceneModified();
}

/// Called when the author has finished editing a text. Meanwhile, another actor may have been selected.
void TypingEnded(Editor& editor, const GObject* text) {
    Actor* actor = FindActorBySerial(*editor.presentation, editor.selection->typedText);
    if (!actor || actor->TypeCode() != ActorTypeCode::Text) return;
    auto& typed = static_cast<TextActor&>(*actor);
    if (typed.GetTextObject() != text) return;
    editor.selection->typedText = 0;
    editor.undo->CombineTypingSteps();
    NameAfterText(editor, typed);
}

/// True if using this control ends editing of the text. This is so for all controls in tool bars. Exceptions:
/// The font bar changes the selected letters of the text, so editing continues. It also continues while the
/// author scrolls or moves a bar.
bool EndsTextEditing(const Editor& editor, const GObject* control) {
    if (!control || control->GetType() == ObjectType::ToolBar) return false;
    while (control && control->GetType() != ObjectType::ToolBar) {
        const ObjectType type = control->GetType();
        if (type == ObjectType::ScrollBar || type == ObjectType::DragBar || type == ObjectType::ResizeBar)
            return false;
        control = control->GetParent();
    }
    return control && control != editor.bars->font.get();
}

} // namespace

WString ActorNameFromText(const WString& text) {
    constexpr size_t Enough = 4;
    WString name;
    for (size_t i = 0; i < text.Length(); ++i) {
        const char16_t character = text[i];
        if (character != u' ' && character != u'\r' && character != u'\n')
            name += character;
        else if (name.Length() > Enough)
            break;
    }
    return name.IsEmpty() ? WString("Text") : name;
}

void UpdateCaretPosition(Editor& editor) {
    const TextActor* actor = CurrentText(editor);
    if (actor && actor->GetTextObject()->IsEditing()) actor->GetTextObject()->HostObjectMoved();
}

void HandleTextMessage(Editor& editor, GObject* sender, int message, MessParam p1, MessParam p2) {
    if (message == MSG_TEXTEDITDONE) TypingEnded(editor, sender);
    TextActor* current = CurrentText(editor);
    if (!current) return;
    if ((message == MSG_SETFOCUS && EndsTextEditing(editor, sender)) ||
        (message == MSG_CLEARFOCUSDOWN && EndsTextEditing(editor, GOver.Get())))
        current->GetTextObject()->ExitEditFocus(true);
    if (sender != current->GetTextObject()) return;
    TextActor& actor = *current;
    switch (message) {
    case MSG_SETFOCUS:
        if (!editor.bars->font->IsVisible() && editor.titleBar->IsVisible())
            editor.bars->OpenPage(Page::Font);
        [[fallthrough]];
    case MSG_TEXTEDITDONE:
        // Editing has begun or ended. Update the actor, because a text is always opaque while it is edited.
        if (!editor.presentation->IsScenePlaying())
            editor.selection->EditActorUpdateLook(editor.selection->currentIndex);
        break;
    case MSG_TEXT_RESIZING:
        if (p1) FollowSize(editor, actor, *PointerFromMessageParam<const Rect>(p2));
        break;
    case MSG_TEXT_ADDUNDO: RememberText(editor, actor, p1); break;
    case MSG_TEXT_UNDO: p1 ? editor.undo->Redo() : editor.undo->Undo(); break;
    default: break;
    }
}

} // namespace ambrel
