#include "editor/scene/storyboard/Storyboard.h"

#include "editor/Editor.h"
#include "editor/scene/storyboard/ScenePicture.h"
#include "editor/scene/storyboard/Scenes.h"
#include "editor/scene/undo/RecordsUndoItem.h"
#include "editor/scene/undo/SceneUndoItems.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/gui/base/Depths.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/input/LastInput.h"
#include "engine/gui/base/input/MouseTracking.h"
#include "engine/gui/base/looks/BitmapCache.h"
#include "engine/gui/base/looks/FX.h"
#include "engine/gui/base/screen/Screen.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/controls/ControlLooks.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/controls/ScrollBarObject.h"
#include "engine/gui/controls/requesters/RequesterClass.h"
#include "engine/gui/graphic/ImageObject.h"
#include "engine/gui/graphic/TextObject.h"
#include "engine/host/NameList.h"
#include "engine/host/files/Files.h"
#include "engine/host/log/CallTrace.h"
#include "engine/presentation/playing/ExpectedPictures.h"
#include "engine/presentation/playing/PlaySession.h"
#include "platform/desktop/Desktop.h"
#include "platform/desktop/Events.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace ambrel {

namespace {

constexpr int Left = 20, Top = 55; ///< position of the first thumbnail, in pixels
constexpr int Step = 140;          ///< distance from one thumbnail to the next, in pixels
constexpr int RightMargin = 65, BottomMargin = 20;
constexpr int ScrollerWidth = 16;

/// Returns how many thumbnails fit between the positions `start` and `limit`. Returns at least 1.
int CountFitting(int start, int size, int limit) {
    return std::max(0, limit - size - start) / Step + 1;
}

/// Must be called before the scene `moved` is deleted, or moved to the index `newPlace`. Actors that were to
/// stay on until this scene now stay on until the scene before it. Actors of this scene now only stay in
/// their own scene if it is moved behind their "Until" scene.
void ShortenStays(Editor& editor, const VisionChapter& moved, int newPlace = 0) {
    const Vision& presentation = *editor.presentation;
    const auto& scenes = presentation.Scenes();
    const int place = presentation.FindChapterIndexByName(moved.GetName());
    const WString& before = scenes[place > 0 ? place - 1 : scenes.size() - 1]->GetName();
    std::vector<std::pair<Actor*, WString>> ends;
    for (const auto& scene : scenes) {
        for (Actor* actor : scene->Actors()) {
            if (actor->persistence != Actor::Persistence::UntilScene) continue;
            const int until = presentation.FindChapterIndexByName(actor->untilSceneName);
            if (scene.get() != &moved && until == place) ends.emplace_back(actor, before);
            if (scene.get() == &moved && until > place && until <= newPlace)
                ends.emplace_back(actor, moved.GetName());
        }
    }
    if (ends.empty()) return;
    editor.undo->Change("Undo Change Actor Properties", [&] {
        for (const auto& [actor, last] : ends) actor->untilSceneName = last;
    });
}

} // namespace

Storyboard::Storyboard(Editor& editor) : editor_(editor) {}
Storyboard::~Storyboard() {
    // Remove the message handler. Otherwise, it would be called for tool bars that are deleted later, when
    // the storyboard no longer exists.
    if (Screen* screen = vscreen.GetScreen()) screen->RemoveMessHandler(ScrollHook);
}

bool Storyboard::Init() {
    Screen* screen = vscreen.GetScreen();
    scroller_ = NewObject<ScrollBarObject>(
        screen,
        {tag::X(0), tag::Y(Top), tag::Width(ScrollerWidth), tag::Height(400),
         tag::Z(depth::StoryboardScroller), tag::Vertical(true), tag::Alpha(guiSettings.scrollBarAlpha),
         OwnSurface, ScrollBarObject::Minimum(0), ScrollBarObject::Maximum(1), tag::Hidden(true)});
    screen->AddMessHandler(ScrollHook, this);
    return scroller_ != nullptr;
}

// --- Layout of the thumbnails ---

int Storyboard::SceneCount() const {
    return editor_.presentation->GetChapterCount();
}

SmallChapterView& Storyboard::ThumbAt(int index) {
    return *FindOrCreateThumbnail(editor_.presentation->Scenes()[index].get());
}

int Storyboard::ColumnCount() const {
    return CountFitting(Left, SceneThumbnail::Width, vscreen.GetScreenWidth() - RightMargin);
}

int Storyboard::RowCount() const {
    const int columns = ColumnCount();
    return std::max(1, (SceneCount() + columns - 1) / columns);
}

int Storyboard::VisibleRowCount() const {
    return CountFitting(Top, SceneThumbnail::Height, vscreen.GetScreenHeight() - BottomMargin);
}

void Storyboard::PositionSmallChapterViews() {
    const CallTrace trace("Storyboard::PositionSmallChapterViews()", this);
    if (SceneCount() == 0) {
        scroller_->Hide();
    } else if (editor_.viewMode == ViewMode::Storyboard) {
        const int columns = ColumnCount(), visible = VisibleRowCount();
        firstVisibleRow_ = std::clamp(firstVisibleRow_, 0, std::max(0, RowCount() - visible));
        for (int index = 0; index < SceneCount(); ++index) {
            SmallChapterView& thumbnail = ThumbAt(index);
            const int row = index / columns - firstVisibleRow_;
            if (&thumbnail == pressed_)
                continue; // The dragged thumbnail follows the mouse, so do not move it to its place.
            if (row < 0 || row >= visible)
                thumbnail.Hide();
            else
                thumbnail.ShowThumbnailAt(Left + Step * (index % columns), Top + Step * row);
        }
        UpdateStoryboardScrollBar();
        RequestThumbnailPainting();
    }
    vscreen.GetScreen()->Invalidate();
}

void Storyboard::UpdateStoryboardScrollBar() {
    const int visible = VisibleRowCount();
    if (RowCount() <= visible) return scroller_->Hide();
    scroller_->Resize({vscreen.GetScreenWidth() - 2.0 * ScrollerWidth, Top, ScrollerWidth,
                       vscreen.GetScreenHeight() - static_cast<double>(Top + BottomMargin)});
    scroller_->Show();
    if (SliderObject* slider = scroller_->GetSlider()) {
        slider->SetRange(0, RowCount(), visible);
        slider->SetValue(firstVisibleRow_);
    }
}

void Storyboard::HideSmallChapterViews() {
    for (const auto& scene : editor_.presentation->Scenes()) {
        if (scene->thumbnail) static_cast<SmallChapterView&>(*scene->thumbnail).Hide();
    }
    scroller_->Hide();
    vscreen.GetScreen()->Invalidate();
}

void Storyboard::ScrollTo(int row) {
    if (row == firstVisibleRow_) return;
    firstVisibleRow_ = row;
    PositionSmallChapterViews();
}

void Storyboard::ScrollByMouseWheel() {
    ScrollTo(firstVisibleRow_ - (WheelDelta > 0 ? 1 : -1));
}

void Storyboard::ScrollHook(GObject*, GObject* sender, int message, MessParam, MessParam, void* user) {
    Storyboard& storyboard = *static_cast<Storyboard*>(user);
    if (!sender || sender != storyboard.scroller_.get() || message != MSG_SLIDERMOVING) return;
    storyboard.ScrollTo(static_cast<int>(storyboard.scroller_->GetSlider()->GetValue()));
}

// --- Pictures of the scenes ---

SmallChapterView* Storyboard::FindOrCreateThumbnail(VisionChapter* scene) {
    if (!scene) return nullptr;
    if (!scene->thumbnail) scene->thumbnail = std::make_unique<SmallChapterView>(editor_, *scene);
    return static_cast<SmallChapterView*>(scene->thumbnail.get());
}

void Storyboard::ClearPointersTo(const SmallChapterView& thumbnail) {
    if (selectedThumb == &thumbnail) selectedThumb = nullptr;
    if (pressed_ == &thumbnail) pressed_ = nullptr;
    if (expected_ == &thumbnail) expected_ = nullptr;
}

void Storyboard::MakeSmallChapterViewsFor(VisionChapter& scene, bool render) {
    SmallChapterView& thumbnail = *FindOrCreateThumbnail(&scene);
    if (render && !thumbnail.IsPictureUpToDate()) MakeThumbFromView(thumbnail);
}

void Storyboard::MakeThumbFromView(SmallChapterView& thumbnail) {
    const PresentationProperties& properties = editor_.presentation->properties;
    if (!canvas_ || canvas_->HasLostPixels()) {
        canvas_ = std::make_unique<Bitmap>();
        if (!canvas_->Create({.width = properties.canvasWidth, .height = properties.canvasHeight}))
            throw std::bad_alloc();
    }
    canvas_->SetSize(properties.canvasWidth, properties.canvasHeight);
    PaintScene(editor_, thumbnail.Scene(), *canvas_);
    thumbnail.ShowScenePicture(*canvas_);
    passesSincePicture_ = 0;
    if (!picturesWanted_) canvas_.reset();
}

void Storyboard::RepaintThumbnails() {
    for (int index = 0; index < SceneCount(); ++index) ThumbAt(index).InvalidatePicture();
    if (editor_.viewMode == ViewMode::Storyboard) RequestThumbnailPainting();
}

void Storyboard::RepaintThumbnail(VisionChapter& scene) {
    FindOrCreateThumbnail(&scene)->InvalidatePicture();
    if (editor_.viewMode == ViewMode::Storyboard) RequestThumbnailPainting();
}

/// Draws outdated thumbnails in the next pass of the main loop.
void Storyboard::RequestThumbnailPainting() {
    if (std::exchange(picturesWanted_, true)) return;
    QueueDeferredCall([this, alive = std::weak_ptr<int>(alive_)] {
        if (!alive.expired()) PaintOutdatedThumbnails();
    });
}

void Storyboard::PaintOutdatedThumbnails() {
    using namespace std::chrono_literals;
    // Maximum time for drawing in one pass of the main loop, so that the mouse moves smoothly.
    constexpr auto Share = 10ms;
    const platform::Clock& clock = platform::Clock::Current();
    const auto end = clock.Now() + Share;
    // Drawing a complicated scene may take long, and the mouse does not react meanwhile. If one scene has
    // taken longer than `Long`, thumbnails are only drawn when the mouse has not moved for the time `Rest`.
    constexpr auto Long = 100ms, Rest = 500ms;
    if (mouse.x != seenMouse_.x || mouse.y != seenMouse_.y || mouse.presses != seenMouse_.presses)
        mouseMoved_ = clock.Now();
    seenMouse_ = mouse;
    const bool isSeen = editor_.viewMode == ViewMode::Storyboard && playback.playing == 0;
    const bool isBusy =
        isSeen && (mouse.buttons[0] ||
                   (longest_ > Long && (!ExclusiveObjects.empty() || clock.Now() - mouseMoved_ < Rest)));
    SmallChapterView* thumbnail = nullptr;
    bool waits = isBusy;
    while (!waits && (thumbnail = NextOutdatedThumbnail())) {
        if (!ArePicturesPreloaded(*thumbnail)) {
            waits = true;
            break;
        }
        const auto start = clock.Now();
        MakeThumbFromView(*thumbnail);
        longest_ = std::max(longest_, clock.Now() - start);
        if (clock.Now() >= end) break;
    }
    picturesWanted_ = false;
    // Nothing is drawn while the author uses the mouse or a photograph is being loaded, but this function
    // will be called again at once. Wait a little, because it would otherwise use the processor all the time.
    if (waits) platform::Desktop::Current().WaitForEvent(Share);
    if (thumbnail || isBusy)
        RequestThumbnailPainting();
    else
        FreeUnusedPictures();
}

/// Reads the photographs of a scene in a background thread, so that the mouse still reacts meanwhile. Returns
/// true when the scene can be drawn.
bool Storyboard::ArePicturesPreloaded(const SmallChapterView& thumbnail) {
    if (std::exchange(expected_, &thumbnail) != &thumbnail) {
        std::vector<PicturesAhead::Expected> photographs = PicturesAtSceneStart(thumbnail.Scene());
        std::erase_if(photographs, [](const PicturesAhead::Expected& picture) {
            // Size in bytes; smaller files are read quickly enough without a background thread.
            constexpr int64_t Small = 64 << 10;
            return GetFileSize64(picture.name) < Small;
        });
        VeltroGUI::preloadBitmaps(photographs);
    }
    return !VeltroGUI::continuePreloading();
}

/// Frees the memory of pictures that were loaded for thumbnails. Only called when all thumbnails are drawn,
/// because several scenes often use the same pictures.
void Storyboard::FreeUnusedPictures() {
    canvas_.reset();
    if (editor_.viewMode != ViewMode::Storyboard || playback.playing > 0) return;
    if (std::exchange(expected_, nullptr)) VeltroGUI::preloadBitmaps({});
    // After a scene was drawn, the objects of its actors are only deleted after this number of passes of the
    // main loop. Until then, their pictures are in use and cannot be freed.
    constexpr int UntilObjectsAreGone = 2;
    if (passesSincePicture_++ < UntilObjectsAreGone) return RequestThumbnailPainting();
    VeltroGUI::dropUnusedBitmaps();
}

SmallChapterView* Storyboard::NextOutdatedThumbnail() {
    if (editor_.viewMode != ViewMode::Storyboard || playback.playing > 0) return nullptr;
    SmallChapterView* hidden = nullptr;
    for (int index = 0; index < SceneCount(); ++index) {
        SmallChapterView& thumbnail = ThumbAt(index);
        if (thumbnail.IsPictureUpToDate()) continue;
        if (thumbnail.IsVisible()) return &thumbnail;
        if (!hidden) hidden = &thumbnail;
    }
    return hidden;
}

// --- Selecting scenes ---

void Storyboard::SelectThumb(SmallChapterView* thumbnail) {
    if (selectedThumb && selectedThumb != thumbnail) selectedThumb->MakeLowImage();
    selectedThumb = thumbnail;
    if (thumbnail) {
        thumbnail->MakeHighImage();
        editor_.currentChapter = &thumbnail->Scene();
    }
}

void Storyboard::ShowScene(VisionChapter* scene) {
    SelectThumb(FindOrCreateThumbnail(scene));
    const auto& scenes = editor_.presentation->Scenes();
    const auto found = std::ranges::find(scenes, scene, [](const auto& own) { return own.get(); });
    if (found == scenes.end()) return;
    const int row = static_cast<int>(found - scenes.begin()) / ColumnCount();
    ScrollTo(std::clamp(firstVisibleRow_, row - VisibleRowCount() + 1, row));
}

void Storyboard::MoveThumb(int key) {
    namespace keys = platform::key;
    const auto& scenes = editor_.presentation->Scenes();
    const auto found = std::ranges::find_if(scenes, [this](const auto& scene) {
        return selectedThumb && &selectedThumb->Scene() == scene.get();
    });
    if (found == scenes.end()) return;
    const int index = static_cast<int>(found - scenes.begin());
    const int columns = ColumnCount(), column = index % columns, rowStart = index - column;
    const int rowEnd = std::min(rowStart + columns, SceneCount()) - 1;
    int next = index;
    switch (key) {
    case keys::Left: next = index == rowStart ? rowEnd : index - 1; break;
    case keys::Right: next = index == rowEnd ? rowStart : index + 1; break;
    case keys::Up:
        next = index >= columns ? index - columns : column + (SceneCount() - 1 - column) / columns * columns;
        break;
    case keys::Down: next = index + columns < SceneCount() ? index + columns : column; break;
    default: return;
    }
    if (next != index) ShowScene(scenes[next].get());
}

void Storyboard::OpenSelectedScene() {
    if (editor_.presentationLocked || !selectedThumb) return;
    // The scene is opened a little later. Handle further keys only after that. Otherwise, an arrow key could
    // select another scene before.
    DelayInputToNextPass();
    QueueDeferredCall([this, alive = std::weak_ptr<int>(alive_)] {
        if (alive.expired() || !selectedThumb || editor_.viewMode != ViewMode::Storyboard) return;
        editor_.scenes->EditChapter(&selectedThumb->Scene());
    });
}

// --- Deleting scenes ---

bool Storyboard::ConfirmSceneDeletion() const {
    const auto& scenes = editor_.presentation->Scenes();
    if (!selectedThumb || &selectedThumb->Scene() == scenes.back().get()) return true;
    const VisionChapter& scene = selectedThumb->Scene();
    std::vector<WString> names;
    for (const Actor* actor : scene.Actors()) {
        using enum Actor::Persistence;
        const bool endsHere = actor->persistence == None ||
                              (actor->persistence == UntilScene && actor->untilSceneName == scene.GetName());
        if (!endsHere) names.push_back(actor->Name());
    }
    enum { Delete, Cancel };
    return names.empty() ||
           RequesterClass().Requester(
               ListNames("These actors stay on in later scenes.\nThey will disappear there, too:\n", names,
                         [](const WString& name) { return PlainTextToMarkup(name); }),
               Delete, "&Delete||&Cancel", "Delete Scene", {.width = 400}) == Delete;
}

void Storyboard::DeleteSelectedChapter() {
    if (!selectedThumb || pressed_) return;
    ScenesUndoItem::Order remaining = ScenesUndoItem::SceneOrderOf(*editor_.presentation);
    std::erase(remaining, selectedThumb->Scene().serial);
    const UndoHistory::OneStep whole(*editor_.undo);
    DeleteScriptsOf(editor_, ScriptName({selectedThumb->Scene().GetName()}));
    ShortenStays(editor_, selectedThumb->Scene());
    editor_.undo->PerformAndRecord(
        std::make_unique<ScenesUndoItem>("Undo Delete Chapter", editor_, std::move(remaining)));
}

// --- Mouse and names of the thumbnails ---

void Storyboard::ThumbHook(GObject*, GObject*, int message, MessParam p1, MessParam p2, void* user) {
    SmallChapterView& thumbnail = *static_cast<SmallChapterView*>(user);
    thumbnail.TheStoryboard().OnThumbMessage(thumbnail, message, p1 != 0, p2 != 0);
}

void Storyboard::OnThumbMessage(SmallChapterView& thumbnail, int message, bool backward, bool aborted) {
    switch (message) {
    case MSG_SETFOCUS:
        if (!pressed_) SelectThumb(&thumbnail);
        thumbnail.ShowSceneName(); // Show the complete name while the author edits it.
        break;
    case MSG_MBUTTON1DOWN: Press(thumbnail); break;
    case MSG_MOUSEMOVE: Drag(); break;
    case MSG_INTELLIWHEEL: ScrollByMouseWheel(); break;
    case MSG_DBLCLICK: OpenSelectedScene(); break;
    case MSG_UPDATEOBJECT: thumbnail.DrawFrame(); break;
    case MSG_TEXTCHANGED: aborted ? thumbnail.ShowSceneName() : Rename(thumbnail); break;
    case MSG_TABFORWARD: EditNextSceneName(thumbnail, backward); break;
    default: break;
    }
}

void Storyboard::Press(SmallChapterView& thumbnail) {
    if (pressed_) return;
    pressed_ = &thumbnail;
    grabX_ = mouse.x - thumbnail.Picture()->GetX();
    grabY_ = mouse.y - thumbnail.Picture()->GetY();
    SelectThumb(&thumbnail);
    press_.Begin(*thumbnail.Picture());
}

void Storyboard::Drag() {
    if (!pressed_ || editor_.presentationLocked) return;
    constexpr int translucent = 100;
    ImageObject& picture = *pressed_->Picture();
    picture.GetFX(STATE_NORMAL)->SetAlpha(translucent);
    picture.SetPosition(mouse.x - grabX_, mouse.y - grabY_, depth::Topmost);
    picture.Invalidate();
    ScrollWhileDragging();
}

/// Scrolls the storyboard while the author holds a dragged thumbnail over the first or last visible row.
/// There is a short delay, so that he can also drop it there.
void Storyboard::ScrollWhileDragging() {
    using namespace std::chrono_literals;
    constexpr auto BeforeFirst = 700ms, BetweenRows = 300ms;
    const int last = Top + Step * (VisibleRowCount() - 1);
    const int way = mouse.y < Top + SceneThumbnail::Height ? -1 : mouse.y >= last ? 1 : 0;
    const int row = std::clamp(firstVisibleRow_ + way, 0, std::max(0, RowCount() - VisibleRowCount()));
    const auto now = platform::Clock::Current().Now();
    const int before = std::exchange(scrollWay_, pressed_ && row != firstVisibleRow_ ? way : 0);
    if (before != scrollWay_) nextRow_ = now + BeforeFirst;
    if (scrollWay_ == 0) return;
    if (now >= nextRow_) {
        nextRow_ = now + BetweenRows;
        ScrollTo(row);
    }
    if (std::exchange(scrollAwaited_, true)) return;
    QueueDeferredCall([this, alive = std::weak_ptr<int>(alive_)] {
        if (alive.expired()) return;
        scrollAwaited_ = false;
        ScrollWhileDragging();
    });
}

void Storyboard::Release() {
    if (!pressed_) return; // There is no dragged thumbnail if its scene has been deleted.
    const VisionChapter& moved = pressed_->Scene();
    const SmallChapterView* target = ThumbAt(mouse.x, mouse.y);
    const int gap = InsertionIndexAt(mouse.x, mouse.y);
    Cancel();
    if (editor_.presentationLocked || (!target && gap < 0)) return;
    const ScenesUndoItem::Order before = ScenesUndoItem::SceneOrderOf(*editor_.presentation);
    const auto indexOf = [&before](const VisionChapter& scene) {
        return std::ranges::find(before, uint64_t(scene.serial)) - before.begin();
    };
    const auto place = target ? indexOf(target->Scene()) : gap - (indexOf(moved) < gap ? 1 : 0);
    ScenesUndoItem::Order order = before;
    std::erase(order, uint64_t(moved.serial));
    order.insert(order.begin() + place, moved.serial);
    if (order == before) return;
    const UndoHistory::OneStep whole(*editor_.undo);
    ShortenStays(editor_, moved, static_cast<int>(place));
    editor_.undo->PerformAndRecord(
        std::make_unique<ScenesUndoItem>("Undo Move Chapter", editor_, std::move(order)));
}

void Storyboard::Cancel() {
    if (!pressed_) return;
    SmallChapterView& thumbnail = *std::exchange(pressed_, nullptr);
    press_.End();
    thumbnail.Picture()->GetFX(STATE_NORMAL)->SetAlpha(0);
    PositionSmallChapterViews();
}

VisionChapter* Storyboard::SceneAt(double x, double y) {
    const SmallChapterView* thumbnail = ThumbAt(x, y);
    return thumbnail ? &thumbnail->Scene() : nullptr;
}

SmallChapterView* Storyboard::ThumbAt(double x, double y) {
    for (int index = 0; index < SceneCount(); ++index) {
        SmallChapterView& thumbnail = ThumbAt(index);
        if (&thumbnail != pressed_ && thumbnail.IsVisible() && thumbnail.Picture()->ContainsPoint(x, y))
            return &thumbnail;
    }
    return nullptr;
}

int Storyboard::InsertionIndexAt(double x, double y) const {
    const int columns = ColumnCount(), count = SceneCount();
    const int row = static_cast<int>(std::floor((y - Top) / Step));
    if (row < 0 || row >= VisibleRowCount()) return -1;
    const int column = std::min(static_cast<int>(std::floor((x - Left) / Step)), columns - 1);
    const bool isBeside = x >= Left + Step * column + SmallChapterView::Width;
    const int first = (firstVisibleRow_ + row) * columns; // index of the first scene in the row
    const int index = first + column + (isBeside ? 1 : 0);
    if (index < count) return isBeside ? index : -1;
    return first < count || index == count ? count : -1;
}

void Storyboard::Rename(SmallChapterView& thumbnail) {
    if (editor_.presentationLocked) return;
    editor_.scenes->Rename(thumbnail.Scene(), thumbnail.NameLabel()->GetText());
    thumbnail.ShowSceneName(); // If the new name was not accepted, show the old one again.
}

/// Called when Tab is pressed while the name of a scene is edited. Edits the name of the next scene, or of
/// the previous one if `backward` is true.
void Storyboard::EditNextSceneName(const SmallChapterView& thumbnail, bool backward) {
    const int count = SceneCount();
    int index = 0;
    while (&ThumbAt(index) != &thumbnail) ++index;
    SmallChapterView& next = ThumbAt((index + (backward ? count - 1 : 1)) % count);
    ShowScene(&next.Scene());
    next.NameLabel()->BeginTyping();
}

} // namespace ambrel
