/*
 * Refits the actors chosen by CanvasFit and sets the new presentation properties, with both
 * changes joined in one undo step.
 */
#include "editor/scene/CanvasChange.h"

#include "editor/Editor.h"
#include "editor/scene/Scenes.h"
#include "editor/scene/UndoItems.h"
#include "engine/presentation/CanvasFit.h"
#include "engine/presentation/Vision.h"

namespace ambrel {

void ChangeProperties(Editor& editor, const PresentationProperties& properties) {
    CanvasFit fit(*editor.presentation, properties, CanvasFit::Scope::Grounds);
    const std::vector<Actor*> actors = fit.Actors();
    const UndoHistory::OneStep whole(*editor.undo);
    // The paths get an undo item of their own, added before fit.Apply() runs. It is left out if no
    // actor needs fitting.
    if (!actors.empty()) editor.undo->AddUndoItem(std::make_unique<ChangePathUndoItem>(editor, actors));
    editor.undo->Change("Undo Change Presentation Properties", [&] {
        fit.Apply();
        editor.presentation->properties = properties;
    });
    if (!actors.empty() && editor.viewMode == ViewMode::Actors) editor.scenes->RestoreActors();
}

} // namespace ambrel
