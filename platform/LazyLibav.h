#pragma once

namespace ambrel::platform {

/// Whether this machine has the libraries that read and write films, music and many kinds of pictures. They are
/// loaded when they are first asked for; nobody may call them where this is false.
bool HasLibav();

} // namespace ambrel::platform
