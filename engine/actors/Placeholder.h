#pragma once

#include "engine/actors/Actor.h"
#include "engine/gui/base/GuiRef.h"
#include "engine/host/FileTypes.h"

namespace ambrel {

/// Places the object in the middle of the canvas and gives it to the step.
GObject* GiveObject(VisionStep& step, GuiPtr<> object, const SceneHost& host);

/// An object that shows a text in place of what cannot be shown. Without a size it is as large as the text.
GObject* MakePlaceholder(const Actor& actor, VisionStep& step, const WString& text, double width = 0,
                         double height = 0);

/// As large as that size becomes inside a frame while it keeps its proportions.
Vector3 FitInside(const Vector3& size, const Vector3& frame);

/// Finds the file of an actor, whose name may change by it. False, with a line in the log, when it is
/// nowhere. While a presentation plays, nobody is asked.
bool FindActorFile(const Actor& actor, WString& fileName);

/// Gives `GadgetKey` to the points of a control's path that have no colour key: they would show it.
void KeyOutGadgets(const Actor& actor);

/// The file's name without folder and extension, for naming new actors.
WString TitleOfFile(const WString& fileName);

/// Saves a picture that is cut out. In a file that cannot be seen through, it stands on the ground of its
/// scene, where it looks as it does there. Throws veltroFileException.
void WriteCutOut(const Bitmap& picture, const WString& fileName);

} // namespace ambrel
