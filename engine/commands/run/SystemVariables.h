#pragma once

#include "engine/host/WString.h"

#include <ctime>

namespace ambrel {

/// Returns the present value of a built-in variable. `index` is its position in the list of variables.
WString ReadSystemVariable(int index);

/// Returns the time in the form "12:05:00 am", followed by a line feed.
WString TimeText(const std::tm& time);
/// Returns the time in the form "9:05:00".
WString ShortTimeText(const std::tm& time);

} // namespace ambrel
