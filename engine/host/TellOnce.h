#pragma once

#include "engine/host/WString.h"

namespace ambrel {

/// Tells the user of a fault in what plays, once in each play: a scene that repeats meets it again and again.
void TellOnce(const WString& title, const WString& text);
/// What was told may be told again.
void ForgetTold();

} // namespace ambrel
