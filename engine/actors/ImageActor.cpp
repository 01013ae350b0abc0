#include "engine/actors/ImageActor.h"

#include "engine/actors/Placeholder.h"
#include "engine/display/Bank.h"
#include "engine/display/files/PngFile.h"
#include "engine/display/metafile/Metafile.h"
#include "engine/gui/base/Depths.h"
#include "engine/gui/base/input/Pointers.h"
#include "engine/gui/base/looks/BitmapCache.h"
#include "engine/gui/graphic/ImageObject.h"
#include "engine/gui/graphic/Placeholders.h"
#include "engine/host/files/FileTypes.h"
#include "engine/host/files/Files.h"
#include "engine/host/files/VeltroFile.h"
#include "engine/host/files/WholeFile.h"
#include "engine/host/log/Log.h"
#include "engine/path/VisionStep.h"
#include "platform/media/MediaInput.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace ambrel {

namespace {

/// Marks data in the file that contain the speed of slow animations in frames per second. The normal field
/// for the speed is a whole number, so it cannot be less than 1.
constexpr uint32_t RateChunk = ChunkId("RATE");

/// Loads all frames of an animation into `bank`, and sets `rate` to its speed in frames per second. If the
/// file does not contain a speed, `rate` stays unchanged.
bool FillBank(Bank& bank, const WString& fileName, double& rate) {
    if (IsPictureBankFileName(fileName)) {
        std::shared_ptr<Bitmap> ready = VeltroGUI::takePreloadedBitmap(fileName);
        if (!ready) return bank.Load(fileName);
        bank.SetBitmap(std::move(ready));
        return true;
    }
    VeltroGUI::PictureStrip strip = VeltroGUI::loadAnimation(fileName);
    if (!strip.bitmap) return false;
    bank.SetBitmap(std::move(strip.bitmap));
    rate = strip.rate;
    return true;
}

/// Returns the initial size for a vector picture. Such a picture has no size in pixels, but its proportions
/// are stored in the file.
Vector3 SizeOfDrawing(const WString& fileName) {
    constexpr Vector3 usual{640, 480, 0};
    const auto drawing = IsDrawingExtension(fileName) ? LoadMetafile(fileName) : nullptr;
    if (!drawing || drawing->Width() == 0 || drawing->Height() == 0) return {};
    const Vector3 size =
        FitInside({double(std::abs(drawing->Width())), double(std::abs(drawing->Height())), 0}, usual);
    return {std::max(std::round(size.x), 1.0), std::max(std::round(size.y), 1.0), 0};
}

/// True for animated WebP files, which this program cannot show.
bool IsAnimatedWebP(const WString& fileName) {
    constexpr size_t flags = 20;
    constexpr uint8_t animated = 2;
    const auto file = ReadFileStart(fileName, flags + 1);
    return file && file->size() > flags &&
           std::string_view(reinterpret_cast<const char*>(&(*file)[8]), 8) == "WEBPVP8X" &&
           (*file)[flags] & animated;
}

/// True for HEIC and AVIF pictures, which this program cannot show. Such a file may have the extension of
/// another format, e.g. ".jpg".
bool IsHeicOrAvif(const WString& fileName) {
    constexpr size_t size = 12;
    const auto file = ReadFileStart(fileName, size);
    if (!file || file->size() < size) return false;
    const std::string_view start(reinterpret_cast<const char*>(file->data()), size);
    constexpr std::string_view kinds = "heic heix heim heis hevc hevx mif1 msf1 avif avis";
    return start.substr(4, 4) == "ftyp" && kinds.find(start.substr(8)) != kinds.npos;
}

/// If the file exists but cannot be shown, returns the reason as a line for the error message. Otherwise,
/// returns an empty text.
WString WhyRefused(const WString& fileName) {
    if (IsAnimatedWebP(fileName))
        return "\nAnimated WebP pictures cannot be shown. Save the animation as GIF.";
    if (IsHeicOrAvif(fileName)) return "\nHEIC and AVIF pictures cannot be shown. Save the picture as JPEG.";
    int width, height;
    if (!FileExists(fileName) || !Bitmap::GetBitmapSize(fileName, width, height)) return "";
    const bool isLargeFilm =
        fileName.HasExtension("gif") && int64_t{width} * height > platform::MostFilmPixels;
    return isLargeFilm || !Surface::HasMemoryForPicture(width, height)
               ? "\nThere is not enough memory for it."
               : "";
}

/// Returns the size of a photograph without loading it. Returns 0 for other pictures, and for photographs
/// that cannot be shown without the plug-in for additional formats, e.g. damaged ones.
platform::Size SizeOfPhotograph(const WString& fileName) {
    platform::Size size;
    const bool isReadable = (fileName.HasExtension("jpg") || fileName.HasExtension("jpeg")) &&
                            Bitmap::IsReadableWithoutPlugIn(fileName) &&
                            Bitmap::GetBitmapSize(fileName, size.width, size.height);
    return isReadable ? size : platform::Size{};
}

/// A picture bank is one large picture that contains all frames of an animation. Returns the number of frames
/// in its first row, or in its first column if `alongRow` is false.
int CountItems(const Bank& bank, bool alongRow) {
    int count = 0;
    while (bank.GetItemWidth(alongRow ? 0 : count, alongRow ? count : 0) > 0) ++count;
    return count;
}

} // namespace

ImageActor::ImageActor(SceneHost& host) : AnimatedActor(ActorTypeCode::Image, host) {}

ImageActor::~ImageActor() = default;

std::unique_ptr<Actor> ImageActor::Clone() const {
    std::unique_ptr<ImageActor> copy(new ImageActor(*this));
    copy->CopyObjectsFrom(*this);
    return copy;
}

void ImageActor::Create(const WString& fileName) {
    fileName_ = fileName;
    // Reset the frame numbers, because they belong to the previous file.
    settings.startFrame = settings.repeatFrame = settings.endFrame = 0;
}

bool ImageActor::IsImageFile(const WString& fileName) {
    return IsImageExtension(fileName);
}

bool ImageActor::IsAnimationFile(const WString& fileName) {
    return IsPictureBankFileName(fileName) || fileName.HasExtension("gif") || IsAnimatedPng(fileName);
}

ImageObject* ImageActor::Picture() const {
    return static_cast<ImageObject*>(FirstObject());
}

GObject* ImageActor::MakeActorStepGObject(VisionStep& step) {
    const WaitCursorGuard busy;
    AnimStop();
    frameCount_ = 0;
    bank_ = nullptr;
    shownFile_.Clear();
    const Vector3 size = step.GetPath() ? step.GetPath()->GetSize(1) : Vector3{};
    if (fileName_ == TemplateName) {
        return MakePlaceholder(*this, step,
                               "|CFFFFFFTemplate Image Actor\nRight Click on a Control Point\n"
                               "And Select 'Change Image'",
                               size.x, size.y);
    }
    GuiPtr<ImageObject> object;
    if (IsAnimationFile(fileName_)) object = MakeAnimation();
    if (!object && FileExists(fileName_)) object = MakePicture(step.GetPath());
    if (!object)
        return MakePlaceholder(*this, step,
                               "|CFFFFFFMissing Image Actor\n" + FileNameAsMarkup(fileName_) +
                                   WhyRefused(fileName_),
                               size.x, size.y);
    animated_ = frameCount_ > 1;
    FitToCanvas(*object);
    AddObjectAtCanvasCentre(step, std::move(object), Host());
    AdaptPathToFile();
    ApplySettings();
    return step.GetObject();
}

void ImageActor::ReplacePlaceholder() {
    if (Picture() && Picture()->IsPlaceholder() && FileExists(fileName_)) BuildFirstObject();
}

GuiPtr<ImageObject> ImageActor::MakeAnimation() {
    if (!LoadBank(fileName_)) return nullptr;
    auto object = NewObject<ImageObject>(Host().View(), {tag::Z(depth::Actors), tag::Text(fileName_),
                                                         ImageObject::Source(bank_.get(), 0, 0),
                                                         tag::AlwaysRedraw(true), tag::Dead(noMessaging)});
    if (!object) return object;
    AssignAnimationFrames(*object);
    // Use the speed that is stored in the file. The path may set another speed later.
    object->SetRate(fileRate_);
    return object;
}

GuiPtr<ImageObject> ImageActor::MakePicture(StepPath* path) {
    const Vector3 size = path ? path->GetSize(1) : Vector3{};
    TagList tags{tag::Z(depth::Actors),
                 tag::Text(fileName_),
                 tag::AlwaysRedraw(true),
                 tag::Dead(noMessaging),
                 tag::SourceKey(TransparentColour()),
                 tag::UseSourceKey(GetTransparencyFilter().keyReach > 0)};
    // A new actor has no path of movement yet, so it is unknown how large the picture will be displayed. Only
    // read the size of a photograph now. The editor loads it when the scene is displayed.
    const platform::Size photograph = path ? platform::Size{} : SizeOfPhotograph(fileName_);
    if (photograph.width > 0) {
        fileShape.AdaptPathToSize(nullptr, photograph, false);
        tags.Add({tag::Width(photograph.width), tag::Height(photograph.height)});
        auto object = NewObject<ImageObject>(Host().View(), tags);
        if (object) object->SetUnloadedPicture(fileName_);
        return object;
    }
    // Of all other pictures, load only a very small version for a new actor, if their format allows this.
    tags.Add({ImageObject::FileName(fileName_),
              ImageObject::LargestSize(path ? GetLargestSize(fileName_) : platform::Size{1, 1})});
    const Vector3 shape = NearlyEqual(size.x, 0) ? SizeOfDrawing(fileName_) : Vector3{};
    if (shape.x > 0) {
        tags.Add(tag::Width(shape.x));
        tags.Add(tag::Height(shape.y));
    } else {
        // If the size is 0, do not set it. The object then gets the original size of the picture.
        if (!NearlyEqual(size.x, 0)) tags.Add(tag::Width(size.x));
        if (!NearlyEqual(size.y, 0)) tags.Add(tag::Height(size.y));
    }
    return NewObject<ImageObject>(Host().View(), tags);
}

/// Loads a file with several frames. If this fails, the actor keeps its old frames.
bool ImageActor::LoadBank(const WString& fileName) {
    const CallTrace trace("ImageActor::LoadBank()", this);
    auto bank = std::make_shared<Bank>();
    if (!FillBank(*bank, fileName, fileRate_) || bank->GetItemWidth(0, 0) == 0) {
        // This is not an error, because the file may contain a single picture.
        return false;
    }
    bank_ = std::move(bank);
    return true;
}

void ImageActor::AssignAnimationFrames(ImageObject& object) {
    // If the first row contains only one frame, all frames are in the first column.
    const bool alongRow = CountItems(*bank_, true) > 1;
    object.SetBank(bank_, alongRow);
    frameCount_ = CountItems(*bank_, alongRow);
    ApplyAnimationSettings(object);
}

void ImageActor::ApplyAnimationSettings(ImageObject& object) const {
    const int last = frameCount_ - 1;
    const auto within = [last](uint32_t frame) {
        return frame == 0 || frame > static_cast<uint32_t>(last) ? last : static_cast<int>(frame);
    };
    const int start = std::min(static_cast<int>(std::min<uint32_t>(settings.startFrame, INT32_MAX)), last);
    const int end = within(settings.endFrame);
    object.SetAnimationFrames(frameCount_, start, end >= start ? end + 1 : end, within(settings.repeatFrame));
    object.SetLoop(settings.loop);
    object.SetPingPong(settings.pingPong);
}

void ImageActor::FitToCanvas(GObject& object) const {
    if (!fitToCanvas) return;
    Vector3 size{double(Host().CanvasWidth()), double(Host().CanvasHeight()), 0};
    if (keepAspect) size = FitInside({object.GetWidth(), object.GetHeight(), 0}, size);
    object.Resize(Rect(COORD_UNSET, COORD_UNSET, size.x, size.y));
}

PixelFilter ImageActor::GetTransparencyFilter() const {
    const StepPath* path = FirstPath();
    const PointEvent* event = path ? path->GetPointEvent(1) : nullptr;
    const ActorState* state = event ? event->GetState(0) : nullptr;
    if (!state || !(state->flags & ActorState::Transparent)) return {};
    const int tolerance = static_cast<int>(std::min<uint32_t>(settings.transparentTolerance, 100));
    return {settings.greyScale, std::max(tolerance * 255 / 100, 1), state->keyColour & 0xFFFFFF};
}

Colour ImageActor::TransparentColour() const {
    const StepPath* path = FirstPath();
    const ActorState* state = path ? path->GetPointEvent(0)->GetState(0) : nullptr;
    return Colour::FromArgb(0xFF000000 | (state ? state->keyColour : 0));
}

void ImageActor::ApplySettings() {
    ImageObject* object = Picture();
    if (!object) return;
    object->ChangeFilters(
        {.greyScale = settings.greyScale,
         .keyTolerance = static_cast<int>(std::min<uint32_t>(settings.transparentTolerance, 100)),
         .flipX = settings.flipX,
         .flipY = settings.flipY});
    object->SetCrop(settings.crop.on, settings.crop.edges);
    if (frameCount_ > 0) ApplyAnimationSettings(*object);
}

bool ImageActor::LoadImageFile(const WString& fileName) {
    const CallTrace trace("ImageActor::LoadImageFile()", this);
    ImageObject* object = Picture();
    if (!object || fileName == (shownFile_.IsEmpty() ? fileName_ : shownFile_)) return true;
    WString found = fileName;
    if (!FindActorFile(*this, found)) return false;
    const auto show = [&](const WString& file) {
        if (IsAnimationFile(file) && LoadBank(file)) {
            AssignAnimationFrames(*object);
            // Show the first frame. If the previous animation was playing, the new one now plays from its
            // start.
            object->Rewind();
            return true;
        }
        if (!object->SetBitmap(file)) return false;
        bank_ = nullptr;
        frameCount_ = 0;
        object->SetAnimationFrames(0, 0, 0, 0);
        return true;
    };
    if (show(found)) {
        shownFile_ = fileName;
        return true;
    }
    LogPrintfLn("The picture %s of the actor %s cannot be read.", PathOrNameForDisplay(found), Name());
    WString before = shownFile_.IsEmpty() ? fileName_ : shownFile_;
    FindActorFile(*this, before) ? show(before) : object->SetBitmap(TemplateName);
    return false;
}

void ImageActor::RestorePicture() {
    if (shownFile_.IsEmpty()) return;
    // Show the file that the author has chosen. If this fails, show the placeholder.
    if (!LoadImageFile(fileName_)) Picture()->SetBitmap(TemplateName);
    shownFile_.Clear();
}

std::function<void()> ImageActor::SaveForRestore() {
    return [this, authored = settings] {
        RestorePicture();
        settings = authored;
        ApplySettings();
        if (ImageObject* object = Picture()) object->SetManualStepping(false);
    };
}

bool ImageActor::Talk(ABFunction& call, WString& value) {
    if (call.Method() == u"flipX") {
        settings.flipX = !settings.flipX;
        ApplySettings();
    } else if (call.Method() == u"flipY") {
        settings.flipY = !settings.flipY;
        ApplySettings();
    } else if (call.Method() == u"change") {
        WString fileName;
        if (call.ParseArgument(fileName)) LoadImageFile(fileName);
    } else {
        return Actor::Talk(call, value);
    }
    return true;
}

void ImageActor::SaveBitmap(const WString& fileName) {
    ImageObject* object = Picture();
    // If the actor shows an animation, save its current frame.
    const std::unique_ptr<Bitmap> frame = object ? object->CopyPictureBankItem() : nullptr;
    const Bitmap* picture = frame ? frame.get() : object ? object->GetPictureWithFilters() : nullptr;
    if (!picture && object && object->GetPicture())
        throw veltroFileException(
            ("The picture " + PathOrNameForDisplay(fileName_) + " is missing.").ToUtf8());
    // If the picture is missing, throw an exception. Otherwise, the placeholder would be saved.
    WritePicture(picture, fileName);
}

void ImageActor::SavePicture(const WString& fileName) {
    const Bitmap* picture = Picture() ? Picture()->GetFullSizePicture() : nullptr;
    picture ? picture->Write(fileName) : SaveBitmap(fileName);
}

void ImageActor::ApplyState(const ActorState& state) {
    if (!FirstObject()) return;
    SetRate(state.speed);
    if (settings.crop.on) Picture()->SetCrop(true, state.crop);
}

platform::Size ImageActor::GetLargestSize(const WString& fileName) const {
    const StepPath* path = FirstPath();
    if (!path || settings.crop.on || IsAnimationFile(fileName)) return {};
    Vector3 largest;
    for (int point = 0; point < path->PointCount(); ++point) {
        for (const ActorState& state : path->GetPointEvent(point)->states) {
            // Load the picture in its original size, because the transparent colour must be found in the
            // original pixels.
            if (state.flags & ActorState::Transparent) return {};
            Vector3 size = path->GetSize(point);
            size *= state.scale;
            largest = {std::max(largest.x, size.x), std::max(largest.y, size.y), 0};
        }
    }
    const GObject* view = Host().View();
    if (view) largest *= view->GetScale();
    return {static_cast<int>(std::ceil(largest.x)), static_cast<int>(std::ceil(largest.y))};
}

void ImageActor::PrepareFileLoading() {
    if (ImageObject* object = Picture()) object->SetMaximumPictureSize(GetLargestSize(fileName_));
}

bool ImageActor::SetNonGFXPurgeState(bool purge) {
    ImageObject* object = Picture();
    if (!object) return true;
    if (frameCount_ > 0 && purge) {
        bank_ = nullptr;
        object->SetBank(nullptr);
    } else if (frameCount_ > 0 && !bank_ && LoadBank(shownFile_.IsEmpty() ? fileName_ : shownFile_)) {
        AssignAnimationFrames(*object);
    }
    // The actor may no longer move, e.g. a logo that stays on. Its object is then not resized automatically.
    if (!purge && AdaptPathToFile() && Host().IsScenePlaying()) MoveToPathPosition();
    return true;
}

bool ImageActor::AdaptPathToFile() {
    // Actions and scripts stretch their pictures into the actor's frame on purpose. If the file is missing,
    // the original size of a reduced picture is not exactly known.
    if (!Picture() || !shownFile_.IsEmpty() || !FileExists(fileName_)) return false;
    const Bitmap* picture = Picture()->GetPicture();
    if (!bank_ && !picture) return false;
    platform::Size now; // stays 0 for drawings, which have no size in pixels
    if (bank_)
        now = {bank_->GetItemWidth(0, 0), bank_->GetItemHeight(0, 0)};
    else if (!IsDrawingExtension(fileName_))
        now = VeltroGUI::pictureSizeInFile(*picture);
    return fileShape.AdaptPathToSize(FirstPath(), now, settings.crop.on,
                                     picture && picture->IsRotatedInFile());
}

WString ImageActor::GetKindName() const {
    return fileName_.IsEmpty() ? "Image" : TitleOfFile(fileName_);
}

uint32_t ImageActor::GetEditMask() const {
    return Actor::GetEditMask() | (frameCount_ > 1 ? uint32_t{editpage::Animation} : 0);
}

WString ImageActor::GetReportText() const {
    return "Filename : " + fileName_ + "\nImage Type :" + ImageFileTypeName(fileName_) + "\n";
}

size_t ImageActor::CalcMemUsage(bool withObjects) const {
    return Actor::CalcMemUsage(withObjects) + fileName_.Length() * 2 + 120;
}

void ImageActor::WriteToFile(VeltroFile& file) {
    Actor::WriteToFile(file);
    file.WriteString(file.context.FileNameToStore(fileName_));
    const PictureCrop& crop = settings.crop;
    file.Write<uint8_t>(crop.on);
    if (crop.on) {
        for (const double edge : {crop.edges.x, crop.edges.y, crop.edges.width, crop.edges.height})
            file.Write(edge);
    }
    file.Write(settings.transparentTolerance);
    file.Write<uint8_t>(settings.greyScale);
    file.Write<uint8_t>(animated_);
    if (animated_) {
        file.Write<uint8_t>(settings.loop);
        file.Write<uint8_t>(settings.pingPong);
        for (const uint32_t frame : {settings.startFrame, settings.endFrame, settings.repeatFrame})
            file.Write(frame);
    }
    file.Write<uint8_t>(settings.flipX);
    file.Write<uint8_t>(settings.flipY);
}

void ImageActor::WriteAdditionalData(VeltroFile& file) const {
    if (!animated_ || fileRate_ <= 0 || fileRate_ >= 1) return;
    file.StartNewChunk(RateChunk, ChunkHeader::Skippable);
    file.Write(fileRate_);
    file.EndChunk();
}

void ImageActor::ReadAdditionalChunk(uint32_t chunkId, VeltroFile& contents) {
    if (chunkId != RateChunk) return;
    const auto rate = contents.Read<double>();
    if (rate > 0 && rate < 1) fileRate_ = rate;
}

void ImageActor::ReadFromFile(VeltroFile& file) {
    Actor::ReadFromFile(file);
    fileName_ = file.ReadString();
    fileShape.MarkAsJustRead();
    if (!file.context.IsVersionAtLeast(1.13f)) return;
    if (file.Read(settings.crop.on); settings.crop.on) {
        Rect& edges = settings.crop.edges;
        for (double* edge : {&edges.x, &edges.y, &edges.width, &edges.height}) file.Read(*edge);
    }
    if (!file.context.IsVersionAtLeast(1.9f)) return;
    file.Read(settings.transparentTolerance);
    file.Read(settings.greyScale);
    if (!file.context.IsVersionAtLeast(1.99f)) return;
    if (file.Read(animated_); animated_) {
        file.Read(settings.loop);
        file.Read(settings.pingPong);
        for (uint32_t* frame : {&settings.startFrame, &settings.endFrame, &settings.repeatFrame})
            file.Read(*frame);
    }
    if (!file.context.IsVersionAtLeast(2.15f)) return;
    file.Read(settings.flipX);
    file.Read(settings.flipY);
}

} // namespace ambrel
