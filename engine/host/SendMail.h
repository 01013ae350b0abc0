#pragma once

#include "engine/host/WString.h"

namespace ambrel {

/// Opens a new message in the user's mail program. Nothing is sent until the user does so. Returns false and
/// writes to the log if the desktop has no command for this.
bool SendMail(const WString& to, const WString& subject, const WString& text, const WString& attachment = {});

/// Opens a new message in the user's mail program. Used by scripts. In `body`, codes like "%0d" stand for the
/// character with that hexadecimal number.
bool SendMailViaShell(const WString& to, const WString& subject, const WString& body);

} // namespace ambrel
