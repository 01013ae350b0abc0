#include "editor/import/SlideShowWriter.h"

#include "editor/import/SlideText.h"
#include "engine/actors/ActorFactory.h"
#include "engine/actors/ImageActor.h"
#include "engine/display/files/PngWriter.h"
#include "engine/display/metafile/Metafile.h"
#include "engine/host/Format.h"
#include "engine/host/UniqueName.h"
#include "engine/host/files/Files.h"
#include "engine/host/files/VeltroFile.h"
#include "engine/path/VisionStep.h"
#include "engine/presentation/Vision.h"

#include <map>

namespace ambrel {

namespace {

/// Draws a metafile (vector graphics) and writes it as a PNG file. Black is the transparent colour, so black
/// parts of the drawing become dark grey. Returns false if the metafile cannot be drawn.
bool WriteMetafile(const SlidePicture& picture, const Rect& place, VeltroFile& file) {
    const auto metafile = Metafile::Read(picture.bytes);
    Bitmap bitmap;
    const int width = std::max(1, static_cast<int>(place.width));
    const int height = std::max(1, static_cast<int>(place.height));
    if (!metafile || !bitmap.Create({.width = width, .height = height, .depth = 32})) return false;
    const Colour untouched(3, 2, 1);
    const Rect whole{0, 0, double(width), double(height)};
    bitmap.FillRect(whole, untouched);
    metafile->Play(bitmap, whole);
    const BitmapLock lock(bitmap);
    constexpr int Dark = 8;
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            const Colour colour = bitmap.GetPixelColour(x, y);
            if (colour == untouched)
                bitmap.SetPixelColour(x, y, {0, 0, 0});
            else if (colour.Red() < Dark && colour.Green() < Dark && colour.Blue() < Dark)
                bitmap.SetPixelColour(x, y, {Dark, Dark, Dark});
        }
    }
    WritePng(file, bitmap);
    return true;
}

class Writer {
public:
    Writer(const SlideShow& show, const WString& target)
        : show_(show), target_(target), pictureName_(target) {
        pictureName_.RemoveExtension();
        presentation_.properties.canvasWidth = show.width;
        presentation_.properties.canvasHeight = show.height;
    }

    /// Deletes the pictures that were already written if the presentation could not be saved.
    ~Writer() {
        if (isWritten_) return;
        for (const auto& [picture, name] : written_) DeleteFileForced(name);
    }
    Writer(const Writer&) = delete;
    Writer& operator=(const Writer&) = delete;

    void Write() {
        for (size_t i = 0; i < show_.slides.size(); ++i) presentation_.AddChapter(SceneName(i));
        for (size_t i = 0; i < show_.slides.size(); ++i) {
            VisionChapter& scene = *presentation_.Scenes()[i];
            scene.backgroundColour = show_.slides[i].background;
            depth_ = 0;
            for (const SlideShape& shape : show_.slides[i].shapes) AddShape(scene, shape);
        }
        presentation_.Save(target_);
        isWritten_ = true;
    }

private:
    static WString SceneName(size_t slide) { return Format("slide %d", slide + 1); }

    void AddShape(VisionChapter& scene, const SlideShape& shape) {
        const bool hasArea = shape.place.width >= 1 && shape.place.height >= 1;
        if (shape.picture >= 0 && hasArea)
            AddPicture(scene, shape);
        else if (shape.fill && hasArea)
            AddBox(scene, shape);
        if (shape.text) AddText(scene, shape);
    }

    void AddPicture(VisionChapter& scene, const SlideShape& shape) {
        const bool isMetafile = show_.pictures[shape.picture].format == SlidePicture::Format::Metafile;
        const WString file = PictureFile(shape);
        if (file.IsEmpty()) return;
        Actor& actor = Add(scene, ActorTypeCode::Image, file, shape, shape.place);
        ImageActor& image = static_cast<ImageActor&>(actor);
        const Rect& edges = shape.crop;
        image.settings.crop = {edges.x > 0 || edges.y > 0 || edges.width < 1 || edges.height < 1, edges};
        SetLook(actor, isMetafile, shape.opacity);
    }

    /// Adds a filled rectangle. It is a text actor that has a background but no letters.
    void AddBox(VisionChapter& scene, const SlideShape& shape) {
        const WString ground = Format("|c%06x ", shape.fill->argb & 0xFFFFFF);
        SetLook(Add(scene, ActorTypeCode::Text, ground, shape, shape.place), true, shape.opacity);
    }

    void AddText(VisionChapter& scene, const SlideShape& shape) {
        const LaidOutText text = FitText(*shape.text, shape.place);
        Rect place{shape.place.x, shape.place.y, double(text.width), double(text.height)};
        const double spare = shape.place.width - text.width;
        if (shape.text->alignment == TextAlignment::Centre) place.x += spare / 2;
        if (shape.text->alignment == TextAlignment::Right) place.x += spare;
        SetLook(Add(scene, ActorTypeCode::Text, text.markup, shape, place), true, 1);
    }

    /// Formats a text. If it would end below the canvas, reduces its letters in steps of 10 %. The slide show
    /// contains the original sizes even if the other program displays the text with smaller letters.
    LaidOutText FitText(SlideText text, const Rect& place) const {
        constexpr int MostSteps = 12;
        constexpr int SmallestSize = 8;
        const int width = static_cast<int>(place.width);
        LaidOutText result = LayOutSlideText(text, width);
        for (int step = 0; step < MostSteps && place.y + result.height > show_.height; ++step) {
            for (SlideTextRun& run : text.runs)
                run.size = std::max(run.size * 9 / 10, std::min(run.size, SmallestSize));
            result = LayOutSlideText(text, width);
        }
        return result;
    }

    /// Adds an actor that does not move.
    Actor& Add(VisionChapter& scene, ActorTypeCode type, const WString& content, const SlideShape& shape,
               const Rect& place) {
        std::unique_ptr<Actor> made = ActorFactory::NewActor(static_cast<int32_t>(type), presentation_);
        made->Create(content);
        made->SetName(MakeNameForScripts(made->GetKindName()));
        constexpr int Dimensions = 12;
        StepPath& path = made->AddStep(std::make_unique<VisionStep>(), "Create").GiveDefaultPath(Dimensions);
        path.SetNumStates(made->GetStateCount());
        const int last = path.GetLastPointIndex();
        path.SetPositionRange(0, last, {place.x + place.width / 2, place.y + place.height / 2, depth_ += 10});
        path.SetSizeRange(0, last, {place.width, place.height, 0});
        path.ResetScales();
        made->positionLocked = shape.positionLocked;
        AddAction(*made, shape.action);
        // A click between the letters of a link also counts as a click on the link.
        if (type == ActorTypeCode::Text && shape.action.kind != SlideAction::None)
            made->seeThroughMessaging = false;
        scene.MakeActorNameUnique(*made);
        return scene.AttachActor(std::move(made));
    }

    static void SetLook(Actor& actor, bool isTransparent, double opacity) {
        // For actors, alpha 0 means opaque. Therefore, 1 stands for invisible.
        const int alpha = opacity < 1 ? std::max(1, static_cast<int>(opacity * 255)) : 0;
        StepPath& path = *actor.FirstPath();
        path.GetPointEvent(1)->keyed |= property::Transparency | property::Alpha;
        for (int point = 0; point < path.PointCount(); ++point) {
            for (ActorState& state : path.GetPointEvent(point)->states) {
                if (isTransparent) state.flags |= ActorState::Transparent;
                state.alpha = alpha;
            }
        }
    }

    void AddAction(Actor& actor, const SlideAction& action) const {
        const auto add = [&actor](CommandCode code) -> Command& {
            Program& program = actor.Programs().GetProgram(event::LeftDown);
            return *program.GetCommandPtr(program.AddCommand(code));
        };
        const auto jumpTo = [&](size_t slide) {
            if (slide < show_.slides.size())
                add(command::JumpToScene).Set(CommandField::SceneName, SceneName(slide));
        };
        switch (action.kind) {
        case SlideAction::None: return;
        case SlideAction::NextSlide: add(command::NextScene); return;
        case SlideAction::PreviousSlide: add(command::PreviousScene); return;
        case SlideAction::FirstSlide: jumpTo(0); return;
        case SlideAction::LastSlide: jumpTo(show_.slides.size() - 1); return;
        case SlideAction::EndShow: add(command::EndPresentation); return;
        case SlideAction::RestartShow: add(command::RestartPresentation); return;
        case SlideAction::ToSlide:
            jumpTo(std::ranges::find(show_.slides, action.slide, &Slide::number) - show_.slides.begin());
            return;
        case SlideAction::Open: {
            constexpr int64_t Open = 2; // value of the field `Action` that means "Open"
            Command& command = add(command::Execute);
            command.Set(CommandField::Path, action.document);
            command.Set(CommandField::Action, Open);
            return;
        }
        }
    }

    /// Returns the name of the picture file for a shape, and writes the file when it is first needed.
    /// Metafiles have one file for each size. Returns an empty name if the picture cannot be drawn.
    WString PictureFile(const SlideShape& shape) {
        const SlidePicture& picture = show_.pictures[shape.picture];
        const bool isMetafile = picture.format == SlidePicture::Format::Metafile;
        const std::pair<int, int> size =
            isMetafile ? std::pair(int(shape.place.width), int(shape.place.height)) : std::pair(0, 0);
        WString& name = written_[{shape.picture, size}];
        if (!name.IsEmpty()) return name;
        constexpr const char* extensions[] = {"png", "jpg", "bmp", "png"};
        const WString wanted =
            Format("%s%03d.%s", pictureName_, written_.size(), extensions[static_cast<int>(picture.format)]);
        const WString freeName = MakeFreeNumberedName(wanted);
        DiskFile file(freeName, VeltroFile::Writing);
        if (isMetafile && !WriteMetafile(picture, shape.place, file)) return {};
        if (!isMetafile) file.WriteExact(picture.bytes.data(), picture.bytes.size());
        file.Close();
        return name = freeName;
    }

    const SlideShow& show_;
    const WString target_;
    WString pictureName_;
    Vision presentation_;
    std::map<std::pair<int, std::pair<int, int>>, WString> written_;
    double depth_ = 0;
    bool isWritten_ = false;
};

} // namespace

void WriteSlideShow(const SlideShow& show, const WString& target) {
    Writer(show, target).Write();
}

} // namespace ambrel
