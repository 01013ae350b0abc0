#pragma once

#include "editor/bars/ActorTimes.h"
#include "editor/bars/PropertyBar.h"

#include <functional>
#include <memory>

namespace ambrel {

class CanvasObject;
class FrameObject;
class MenuButtonObject;
class MenuObject;
class SceneScrub;
class ScrollBarObject;

/// When each selected actor moves, waits and is visible; scrubs through the scene.
class TimeLineBar : public PropertyBar {
public:
    explicit TimeLineBar(Editor& editor);
    ~TimeLineBar() override;
    bool Init() override;
    void Fill() override { SetUpTimeLines(); }
    void Hide() override;
    void Resize(const Rect& placement) override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;

    /// Shows the selected actors, a row for each, and the times that they have now.
    void SetUpTimeLines();
    /// The scene is as it is edited again, also while somebody holds the slider.
    void EndScrubbing();

private:
    struct Row {
        uint64_t actor = 0;
        GuiPtr<TextObject> name;
        GuiPtr<TimeLineObject> line;
    };

    bool CanChange() const override;
    std::unique_ptr<Row> MakeRow();

    // The rows
    int RecordOf(const Row& row) const;
    /// Null for a row whose actor is not selected any more.
    Actor* ActorOf(const Row& row) const;
    void ReadRow(Row& row);
    void PlaceRows();
    void PointMoved(const Actor& actor);
    void SelectPoint(const Row& row, int moment);
    /// The lengths that the author has dragged.
    void TakeOver(const Row& row);

    // The scale. Times are seconds.
    double VisibleTime() const { return length_ / zoom_; }
    double FirstVisibleTime() const;
    void ShowScale();
    void ShowSeconds();
    void ShowTime();
    void SetZoom(double zoom);

    // Scrubbing
    void BeginScrubbing();
    void SliderMoved();
    void ShowScene();

    // TimeLineMenu.cpp
    bool MakeMenus();
    void ShowTimeLineMenu(const Row& row, int moment);
    void Choose(int command);
    void ChooseZoom(int command);
    void AddPoint(Actor& actor, int behind);
    /// Can be taken back as one step.
    void ChangeTimes(Actor& actor, const std::function<void(ActorTimes&)>& change);

    GuiPtr<FrameObject> grounds_[3];
    GuiPtr<TextObject> timeText_, zoomText_;
    GuiPtr<SliderObject> slider_;
    GuiPtr<ScrollBarObject> rowScroller_, timeScroller_;
    GuiPtr<MenuButtonObject> zoomButton_;
    GuiPtr<MenuObject> zoomMenu_, menu_;
    GuiPtr<> grip_;
    GuiPtr<CanvasObject> marker_;
    std::vector<GuiPtr<TextObject>> seconds_;
    std::vector<std::unique_ptr<Row>> rows_;

    double length_ = 1; ///< of the whole scale
    double zoom_ = 1;
    double time_ = 0; ///< where the slider stands
    double sliderUnit_ = 1;
    TimeLineObject::Snap snap_ = TimeLineObject::Snap::Tenths;
    std::unique_ptr<SceneScrub> scrub_;
    bool sceneWanted_ = false;
    uint64_t menuActor_ = 0;
    int menuMoment_ = 0;
};

} // namespace ambrel
