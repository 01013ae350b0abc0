#pragma once

#include "engine/host/WString.h"

#include <ctime>

namespace ambrel {

/// The present value of a built-in variable, by its place in the variable list.
WString ReadSystemVariable(int index);

/// "12:05:00 am" and a line feed.
WString TimeText(const std::tm& time);
/// "9:05:00"
WString ShortTimeText(const std::tm& time);

} // namespace ambrel
