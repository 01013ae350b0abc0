#include "editor/scene/storyboard/CanvasChange.h"

#include "editor/Editor.h"
#include "editor/bars/PropertyBars.h"
#include "editor/scene/storyboard/Scenes.h"
#include "editor/scene/undo/SettingsUndoItem.h"
#include "editor/scene/undo/UndoItems.h"
#include "engine/gui/controls/requesters/RequesterClass.h"
#include "engine/presentation/CanvasFit.h"
#include "engine/presentation/Vision.h"

namespace ambrel {

void ChangeProperties(Editor& editor, PresentationProperties properties) {
    CanvasFit fit(*editor.presentation, properties, CanvasFit::Scope::Grounds);
    if (fit.HasOtherActors()) {
        enum { Scale, KeepSizes };
        const int answer = RequesterClass().Requester("Scale the scenes to the new canvas?", Scale,
                                                      "&Scale||&Keep Sizes", "Canvas");
        if (answer == Scale) fit.ScaleOtherActors();
        if (answer != Scale && answer != KeepSizes) {
            fit.Cancel();
            properties.canvasWidth = editor.presentation->properties.canvasWidth;
            properties.canvasHeight = editor.presentation->properties.canvasHeight;
        }
    }
    const std::vector<Actor*> actors = fit.Actors();
    const UndoHistory::OneStep whole(*editor.undo);
    if (!actors.empty()) editor.undo->AddUndoItem(std::make_unique<ChangePathUndoItem>(editor, actors));
    // The font sizes of texts and buttons change, too.
    for (const Actor* actor : actors)
        if (actor->TypeCode() == ActorTypeCode::Text || actor->TypeCode() == ActorTypeCode::Button)
            editor.undo->AddUndoItem(std::make_unique<SettingsUndoItem>(editor, *actor));
    editor.undo->Change("Undo Change Presentation Properties", [&] {
        fit.Apply();
        editor.presentation->properties = properties;
    });
    if (!actors.empty() && editor.viewMode == ViewMode::Actors) {
        editor.scenes->RestoreActors();
        editor.bars->UpdateVisibleBars();
    }
}

} // namespace ambrel
