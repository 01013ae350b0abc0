#include "engine/actors/Placeholder.h"

#include "engine/gui/base/Depths.h"
#include "engine/gui/base/looks/FX.h"
#include "engine/gui/base/screen/Screen.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/graphic/ImageObject.h"
#include "engine/host/files/FileSearch.h"
#include "engine/host/files/Files.h"
#include "engine/host/log/Log.h"
#include "engine/path/VisionStep.h"

namespace ambrel {

GObject* AddObjectAtCanvasCentre(VisionStep& step, GuiPtr<> object, const SceneHost& host) {
    CentreObjectOnCanvas(*object, host);
    step.SetObject(std::move(object));
    return step.GetObject();
}

GObject* MakePlaceholder(const Actor& actor, VisionStep& step, const WString& text, double width,
                         double height) {
    if (width < 1 || height < 1) {
        constexpr int margin = 4;
        FX look;
        look.SetFontName("Tahoma");
        look.SetFontSize(14);
        look.SetText(text);
        width = look.GetTextWidth() + 2 * margin;
        height = look.GetTextHeight() + 2 * margin;
    }
    auto object = NewObject<ImageObject>(actor.Host().View(),
                                         {tag::X(0), tag::Y(0), tag::Width(width), tag::Height(height),
                                          tag::Z(depth::Actors), tag::Text(text),
                                          ImageObject::FileName(TemplateName), tag::Dead(actor.noMessaging)});
    return object ? AddObjectAtCanvasCentre(step, std::move(object), actor.Host()) : nullptr;
}

Vector3 FitInside(const Vector3& size, const Vector3& frame) {
    if (size.x <= 0 || size.y <= 0) return frame;
    // The result has the same width or the same height as `frame`. Copy this number from `frame`, because a
    // calculated one could be a pixel too small.
    return size.x * frame.y > size.y * frame.x ? Vector3{frame.x, size.y * frame.x / size.x, frame.z}
                                               : Vector3{size.x * frame.y / size.y, frame.y, frame.z};
}

bool FindActorFile(const Actor& actor, WString& fileName) {
    WString found = fileName;
    if (SearchForFile(found, !actor.Host().IsScenePlaying()) && FileExists(found)) {
        fileName = found;
        return true;
    }
    LogPrintfLn("The actor %s cannot find its file %s.", actor.Name(), PathOrNameForDisplay(fileName));
    return false;
}

void MakeGadgetColourTransparent(const Actor& actor) {
    StepPath* path = actor.FirstPath();
    if (!path) return;
    for (int point = 0; point < path->PointCount(); ++point) {
        for (ActorState& state : path->GetPointEvent(point)->states) {
            if (state.flags & ActorState::Transparent) continue;
            state.flags |= ActorState::Transparent;
            state.keyColour = TransparentControlColour.argb & 0xFFFFFF;
        }
    }
    path->GetPointEvent(1)->UpdateObjectLook(actor.FirstObject());
}

WString TitleOfFile(const WString& fileName) {
    WString title = GetPathFileName(fileName);
    title.RemoveExtension();
    return title;
}

void SaveTransparentPicture(const Bitmap& picture, const WString& fileName) {
    const Screen* screen = vscreen.GetScreen();
    Bitmap onGround;
    const BitmapSettings size{.width = picture.GetWidth(), .height = picture.GetHeight()};
    if (!picture.HasPixelOpacity() || fileName.HasExtension("png") || !screen || !onGround.Create(size))
        return picture.Write(fileName);
    const Rect whole(0, 0, size.width, size.height);
    onGround.FillRect(whole, screen->GetBackgroundColour());
    onGround.Blit(picture, whole, whole);
    onGround.Write(fileName);
}

} // namespace ambrel
