#pragma once

#include "engine/actors/Actor.h"
#include "engine/gui/base/GuiRef.h"
#include "engine/host/files/FileTypes.h"

namespace ambrel {

/// Adds the object to `step`, which owns it from now on, and moves it to the centre of the canvas.
GObject* AddObjectAtCanvasCentre(VisionStep& step, GuiPtr<> object, const SceneHost& host);

/// Creates an object that shows a message in place of the actor, e.g. because the actor's file is missing. If
/// `width` is 0, the object is as large as the text.
GObject* MakePlaceholder(const Actor& actor, VisionStep& step, const WString& text, double width = 0,
                         double height = 0);

/// Returns the largest size with the proportions of `size` that fits into `frame`.
Vector3 FitInside(const Vector3& size, const Vector3& frame);

/// Returns true if the actor's file exists. If it is no longer in its folder, searches for it and changes
/// `fileName` to the new name. May ask the user where it is, but not while a presentation plays.
bool FindActorFile(const Actor& actor, WString& fileName);

/// Controls, e.g. check boxes, are drawn on a background with the colour `TransparentControlColour`. Makes
/// this colour transparent on the whole path of the actor. If the author has chosen another transparent
/// colour, does nothing.
void MakeGadgetColourTransparent(const Actor& actor);

/// Returns the file name without folder and extension. New actors get this name.
WString TitleOfFile(const WString& fileName);

/// Saves a picture with a transparent background. If the file format does not support transparency, the
/// picture gets the background colour of the scene. Throws veltroFileException if this fails.
void SaveTransparentPicture(const Bitmap& picture, const WString& fileName);

} // namespace ambrel
