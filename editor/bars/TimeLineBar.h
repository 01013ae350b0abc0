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

/// Shows when each selected actor moves, waits and is visible. With a slider, the author can display the
/// scene at any time.
class TimeLineBar : public PropertyBar {
public:
    explicit TimeLineBar(Editor& editor);
    ~TimeLineBar() override;
    bool Init() override;
    void ShowValues() override { SetUpTimeLines(); }
    void Hide() override;
    void Resize(const Rect& placement) override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;

    /// Updates the rows of the time line, one for each selected actor.
    void SetUpTimeLines();
    /// Stops showing the scene at the time of the slider, and shows it again as it was edited.
    void EndScrubbing();

private:
    struct Row {
        uint64_t actor = 0;
        GuiPtr<TextObject> name;
        GuiPtr<TimeLineObject> line;
    };

    bool CanEditValues() const override;
    std::unique_ptr<Row> MakeRow();

    // --- Rows, one for each selected actor ---
    int SelectionIndexOf(const Row& row) const;
    /// Returns the actor of a row, or null if the actor is no longer selected.
    Actor* ActorOf(const Row& row) const;
    void UpdateRow(Row& row);
    void ArrangeRows();
    void UpdateRowsOf(const Actor& actor);
    void SelectPoint(const Row& row, int moment);
    /// Applies the times that the author has changed in a row by dragging.
    void ApplyDraggedTimes(const Row& row);

    // --- Scale of the time line, in seconds ---
    double VisibleDuration() const { return length_ / zoom_; }
    double FirstVisibleTime() const;
    void UpdateTimeSliders();
    void UpdateTimeScaleLabels();
    void ShowTime();
    void SetZoom(double zoom);

    // --- Displaying the scene at the time of the slider ---
    void BeginScrubbing();
    void SliderMoved();
    void ShowSceneAtSliderTime();

    // --- Context menu: TimeLineMenu.cpp ---
    bool MakeMenus();
    void ShowTimeLineMenu(const Row& row, int moment);
    void ExecuteMenuEntry(int command);
    void ChooseZoom(int command);
    void AddControlPointAfter(Actor& actor, int behind);
    /// Calls `change` to change the times of an actor. Creates an undo step.
    void ChangeActorTimes(Actor& actor, const std::function<void(ActorTimes&)>& change);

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

    uint64_t scene_ = 0; ///< serial number of the scene that was shown last
    /// Length of the time line in seconds.
    double length_ = 1;
    double zoom_ = 1;
    /// Position of the slider on the time line, in seconds.
    double time_ = 0;
    double sliderUnit_ = 1;
    TimeLineObject::Snap snap_ = TimeLineObject::Snap::Tenths;
    std::unique_ptr<SceneScrub> scrub_;
    bool sceneWanted_ = false;
    uint64_t menuActor_ = 0;
    int menuMoment_ = 0;
};

} // namespace ambrel
