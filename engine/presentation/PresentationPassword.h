#pragma once

#include "engine/host/WString.h"

#include <array>
#include <cstdint>

namespace ambrel {

class VeltroFile;

/// Says when a password is required: to edit the presentation, or also to play it. `None` and `Never` both
/// mean that no password is required. The values are stored in presentation files.
enum class PasswordMode : int32_t { None = 0, ToEdit = 1, ToPlay = 2, Never = 3 };

/// Password protection of a presentation. Instead of the password, the file contains a fixed text that was
/// encrypted with the password.
class PresentationPassword {
public:
    PresentationPassword();

    PasswordMode mode = PasswordMode::Never;

    /// Protects the presentation with a password. An empty password removes the protection.
    void Set(const WString& password, PasswordMode newMode);
    bool IsPasswordCorrect(const WString& password) const;
    bool operator==(const PresentationPassword&) const = default;

    void Write(VeltroFile& file) const;
    void Read(VeltroFile& file);

private:
    std::array<uint32_t, 6> checkBlock_;
};

} // namespace ambrel
