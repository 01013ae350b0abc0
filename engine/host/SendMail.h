#pragma once

#include "engine/host/WString.h"

namespace ambrel {

/// Opens a message in the user's mail program, where the user sends it; an empty name attaches nothing. False
/// when there is no such program; the log then says so.
bool SendMail(const WString& to, const WString& subject, const WString& text, const WString& attachment = {});

/// The same for texts of scripts, in whose body "%0d" and the like stand for the character of that number.
bool SendMailViaShell(const WString& to, const WString& subject, const WString& body);

} // namespace ambrel
