#include "editor/bars/TimeLineBar.h"

#include <cstdlib>

namespace ambrel {

bool TimeLineBar::Init() {
    return true;
}
void TimeLineBar::Fill() {}
void TimeLineBar::OnMess(GObject*, int, MessParam, MessParam, MessParam) {}
void TimeLineBar::SetUpTimeLines() {}
bool TimeLineBar::IsScrubbing() {
    return {};
}

} // namespace ambrel
