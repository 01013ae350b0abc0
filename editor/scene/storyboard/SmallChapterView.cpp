#include "editor/scene/storyboard/SmallChapterView.h"

#include "assets/Pictures.h"
#include "editor/Editor.h"
#include "editor/scene/storyboard/ShortName.h"
#include "editor/scene/storyboard/Storyboard.h"
#include "engine/actors/Placeholder.h"
#include "engine/display/Bank.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/gui/base/looks/FX.h"
#include "engine/gui/base/looks/SkinFiles.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/graphic/ImageObject.h"
#include "engine/gui/graphic/TextObject.h"
#include "engine/presentation/Vision.h"

#include <algorithm>
#include <cmath>

namespace ambrel {

namespace {

const Rect SceneArea(4, 4, SceneThumbnail::Width, SceneThumbnail::Height);
const Rect NameArea(4, 100, SceneThumbnail::Width, 17);

Bank& Frames() {
    static Bank* const bank = LoadSkinBank("ThumbBank.png");
    return *bank;
}

std::shared_ptr<Bitmap> NewBitmap(const BitmapSettings& settings) {
    auto bitmap = std::make_shared<Bitmap>();
    if (!bitmap->Create(settings)) throw std::bad_alloc();
    return bitmap;
}

/// The picture of a scene on the storyboard. A double click opens the scene.
class Card : public ImageObject {
public:
    QuickPress MessagesOnDoubleClick() override { return QuickPress::DoubleClick; }
};

} // namespace

SmallChapterView::SmallChapterView(Editor& editor, VisionChapter& scene) : editor_(editor), scene_(scene) {}

SmallChapterView::~SmallChapterView() {
    editor_.storyboard->ClearPointersTo(*this);
}

Storyboard& SmallChapterView::TheStoryboard() const {
    return *editor_.storyboard;
}

std::unique_ptr<SceneThumbnail> SmallChapterView::CopyThumbnailFor(VisionChapter& scene) const {
    auto copy = std::make_unique<SmallChapterView>(editor_, scene);
    copy->small_ = small_;
    copy->made_ = made_;
    copy->ground_ = ground_;
    copy->canvasWidth_ = canvasWidth_;
    copy->canvasHeight_ = canvasHeight_;
    return copy;
}

void SmallChapterView::MakePictureAndLabel() {
    const int width = Frames().GetItemWidth(0, 0), height = Frames().GetItemHeight(0, 0);
    card_ = NewBitmap({.width = width, .height = height});
    picture_ = NewObject<Card>(nullptr, {tag::Width(width), tag::Height(height), tag::Hidden(true),
                                         tag::UseSourceKey(true), tag::SourceKey(TransparentControlColour),
                                         ImageObject::Picture(card_)});
    if (!picture_) throw std::bad_alloc();
    nameLabel_ = NewObject<TextObject>(
        picture_.get(),
        {tag::X(NameArea.x), tag::Y(NameArea.y), tag::Width(NameArea.width), tag::Height(NameArea.height),
         TextObject::Editable(!editor_.presentationLocked), TextObject::SelectAllOnEdit(true),
         TextObject::NoHoverState(true), tag::UseSourceKey(true), tag::Boxed(true)});
    if (!nameLabel_) throw std::bad_alloc();
    picture_->AddMessHandler(Storyboard::ThumbHook, this);
    DrawFrame();
    ShowSceneName();
}

void SmallChapterView::ShowThumbnailAt(double x, double y) {
    constexpr double depth = 99;
    if (!picture_) MakePictureAndLabel();
    picture_->SetPosition(x, y, depth);
    if (!picture_->IsVisible()) picture_->Show();
}

void SmallChapterView::Hide() {
    if (picture_) picture_->Hide();
}

bool SmallChapterView::IsVisible() const {
    return picture_ && picture_->IsVisible();
}

bool SmallChapterView::IsPictureUpToDate() const {
    const PresentationProperties& properties = editor_.presentation->properties;
    return made_ && ground_ == scene_.backgroundColour && canvasWidth_ == properties.canvasWidth &&
           canvasHeight_ == properties.canvasHeight;
}

void SmallChapterView::ShowScenePicture(const Bitmap& scene) {
    ground_ = scene_.backgroundColour;
    canvasWidth_ = scene.GetWidth();
    canvasHeight_ = scene.GetHeight();
    // Create a new bitmap instead of changing the old one, because a copy of the scene may still use the old
    // one.
    small_ = NewBitmap({.width = Width, .height = Height, .depth = 32});
    const Vector3 size =
        FitInside({double(scene.GetWidth()), double(scene.GetHeight()), 0}, {Width, Height, 0});
    const double width = std::round(size.x), height = std::round(size.y);
    constexpr bool smooth = true;
    small_->FillRect({0, 0, Width, Height}, Colour());
    small_->CopyConverted(scene, {},
                          {std::floor((Width - width) / 2), std::floor((Height - height) / 2), width, height},
                          smooth);
    // This colour is almost the same as the transparent colour of the storyboard. It replaces the transparent
    // colour in the picture of the scene. Otherwise, the picture would have holes.
    uint32_t nearKey = small_->ColourToPixel(Colour(247, 8, 247));
    if (const BitmapLock lock(*small_); lock)
        small_->ReplacePixelValue({0, 0, Width, Height}, small_->ColourToPixel(TransparentControlColour),
                                  nearKey);
    made_ = true;
    DrawFrame();
}

void SmallChapterView::SetHighlighted(bool high) {
    if (high_ == high) return;
    high_ = high;
    DrawFrame();
    ShowSceneName();
}

void SmallChapterView::DrawFrame() {
    if (!picture_) return;
    if (card_->HasLostPixels()) card_->RestoreSurfaces();
    Frames().CopyItem(*card_, high_ ? 1 : 0, 0);
    if (small_) card_->CopyConverted(*small_, {}, SceneArea);
    picture_->Invalidate();
}

void SmallChapterView::SetTitle(const WString&) {
    ShowSceneName();
}

void SmallChapterView::ShowSceneName() {
    if (!nameLabel_) return;
    const WString& name = scene_.GetName();
    nameLabel_->SetToolTip(name);
    ShowShortenedName(name, [this](const WString& text) {
        // Returns false if the text is too long, so that it is shortened. While the author edits the name, it
        // is shown completely.
        nameLabel_->SetTextString((high_ ? "|C0000FF" : "|CFFFFFF") + PlainTextToMarkup(text));
        return nameLabel_->IsEditing() || nameLabel_->ContentWidth() <= NameArea.width;
    });
}

std::vector<uint8_t> SmallChapterView::GetPixels() {
    // The thumbnail is saved with the presentation. If it was not drawn yet, leave it out, because drawing
    // all missing thumbnails now would take too long.
    if (!small_) return {};
    const BitmapLock lock(*small_);
    std::vector<uint8_t> pixels;
    pixels.reserve(Width * Height * 3);
    for (int y = 0; y < Height; ++y) {
        for (int x = 0; x < Width; ++x) {
            const Colour colour = small_->GetPixelColour(x, y);
            for (const int part : {colour.Red(), colour.Green(), colour.Blue()})
                pixels.push_back(static_cast<uint8_t>(part));
        }
    }
    return pixels;
}

} // namespace ambrel
