#include "editor/shell/TextEditing.h"

#include "editor/Editor.h"
#include "editor/bars/FontBar.h"
#include "editor/bars/PosBar.h"
#include "editor/bars/PropertyBars.h"
#include "editor/menus/TitleBar.h"
#include "editor/menus/ToolButtonsBar.h"
#include "editor/scene/ActorValues.h"
#include "editor/scene/SceneActors.h"
#include "editor/scene/Selection.h"
#include "editor/scene/UndoHistory.h"
#include "editor/scene/UndoItems.h"
#include "editor/shell/Desk.h"
#include "engine/actors/TextActor.h"
#include "engine/path/StepPath.h"
#include "engine/presentation/VisionChapter.h"

#include <algorithm>

namespace ambrel {

namespace {

/// Null while another kind of actor is the current one.
TextActor* CurrentText(Editor& editor) {
    Actor* actor = editor.selection->CurrentActor();
    if (!actor || actor->TypeCode() != ActorTypeCode::Text) return nullptr;
    auto* text = static_cast<TextActor*>(actor);
    return text->GetTextObject() ? text : nullptr;
}

/// Only an actor that still has the name it was made with follows its text.
bool HasDefaultName(const Actor& actor) {
    const WString& name = actor.Name();
    return name == u"Text" || (name.Length() == 6 && name.StartsWith(u"Text"));
}

void NameAfterText(Editor& editor, TextActor& actor) {
    const VisionChapter* scene = editor.currentChapter;
    if (!scene || !HasDefaultName(actor)) return;
    const WString wanted = NameFromText(actor.GetTextObject()->GetText());
    WString name = wanted;
    for (int number = 1;; ++number) {
        const Actor* holder = scene->FindActorByName(name);
        if (!holder || holder == &actor) break;
        name = wanted + WString(number);
    }
    if (name == actor.Name()) return;
    editor.actors->ChangeActorName(name, &actor, editor.currentChapter, false);
    editor.toolButtonsBar->ActorList().SetSelectedItemText(name, true);
}

/// The text has grown or shrunk, and the picture that shows it: the sizes along the path follow.
void FollowSize(Editor& editor, TextActor& actor, const Rect* oldText) {
    const TextObject& text = *actor.GetTextObject();
    GObject* shown = text.GetHost();
    Selection& selection = *editor.selection;
    StepPath* path = selection.Current().GetStepPath();
    const int point = selection.Current().GetEditPointIndex();
    if (!shown || !path || point < 0) return;
    const double width = std::max(shown->GetWidth(), 1.0), height = std::max(shown->GetHeight(), 1.0);
    path->ScalePathToSize(point, {width, height, path->GetSize(point).z});
    if (oldText) {
        const FontBar::Anchor anchor = editor.bars->font->GetAnchor();
        const double part = anchor == FontBar::Anchor::Centre        ? 0.5
                            : anchor == FontBar::Anchor::BottomRight ? 1
                                                                     : 0;
        // The picture may show the text at another scale.
        const double wider = width * (1 - oldText->width / text.GetWidth());
        const double higher = height * (1 - oldText->height / text.GetHeight());
        shown->SetPosition(shown->GetX() - wider * part, shown->GetY() - higher * part);
    }
    actor.SetText(text.GetFormattedString());
    editor.values->CentrePathPointOnGObject(*path, point, shown->GetPlacement());
    path->EvaluateAll();
    selection.SetSelectBox();
    editor.bars->position->Fill();
    editor.desk->UpdateView();
}

void RememberText(Editor& editor, TextActor& actor) {
    const GObject* shown = actor.FirstObject();
    if (!shown) return;
    editor.SetSceneModified(true);
    editor.undo->AddTextUndoItem(std::make_unique<TextUndoItem>(
        editor, actor, actor.GetTextObject()->GetFormattedString(), shown->GetPlacement()));
}

} // namespace

WString NameFromText(const WString& text) {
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

void FollowWithCaret(Editor& editor) {
    const TextActor* actor = CurrentText(editor);
    if (actor && actor->GetTextObject()->IsEditing()) actor->GetTextObject()->HostResized();
}

bool HearTextEditing(Editor& editor, GObject* sender, int message, MessParam p1, MessParam p2) {
    TextActor* current = CurrentText(editor);
    if (!current || sender != current->GetTextObject()) return false;
    TextActor& actor = *current;
    switch (message) {
    case MSG_SETFOCUS:
        if (!editor.bars->font->IsVisible() && editor.titleBar->IsVisible())
            editor.bars->OpenPage(Page::Font);
        editor.selection->SetSelectBox(); // its frame has another colour now
        break;
    case MSG_TEXTEDITDONE:
        editor.selection->SetSelectBox();
        NameAfterText(editor, actor);
        break;
    case MSG_TEXT_RESIZING: FollowSize(editor, actor, p1 ? FromParam<const Rect>(p2) : nullptr); break;
    case MSG_TEXT_ADDUNDO: RememberText(editor, actor); break;
    case MSG_TEXT_UNDO: editor.undo->Undo(); break;
    default: break;
    }
    return true;
}

} // namespace ambrel
