#pragma once

#include "engine/actors/Actor.h"
#include "engine/gui/base/GuiRef.h"
#include "engine/host/FileTypes.h"

namespace ambrel {

/// Moves the object to the centre of the canvas. From now on, `step` owns the object.
GObject* AddObjectAtCanvasCentre(VisionStep& step, GuiPtr<> object, const SceneHost& host);

/// Creates an object that shows a text instead of an actor's contents, e.g. because its file is missing. If
/// no size is given, the object is as large as the text.
GObject* MakePlaceholder(const Actor& actor, VisionStep& step, const WString& text, double width = 0,
                         double height = 0);

/// Returns the largest size with the proportions of `size` that fits into `frame`.
Vector3 FitInside(const Vector3& size, const Vector3& frame);

/// Searches for an actor's file. If it is found in another folder, changes `fileName`. If it is not found,
/// returns false and writes this to the log. The user is only asked while no presentation is playing.
bool FindActorFile(const Actor& actor, WString& fileName);

/// Makes the colour `TransparentControlColour` of a control transparent at all control points of its path.
/// Otherwise, this colour would be visible around the control. If the author has chosen another transparent
/// colour, does nothing.
void MakeGadgetColourTransparent(const Actor& actor);

/// Returns the file name without folder and extension, as a name for new actors.
WString TitleOfFile(const WString& fileName);

/// Saves a picture with a transparent background. If the file format does not support transparency, the
/// background of the scene is used instead. Throws veltroFileException.
void SaveTransparentPicture(const Bitmap& picture, const WString& fileName);

} // namespace ambrel
