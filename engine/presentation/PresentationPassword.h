#pragma once

#include "engine/host/WString.h"

#include <array>
#include <cstdint>

namespace ambrel {

class VeltroFile;

/// When a presentation asks for its password. Files hold the numbers; any other number never asks.
enum class PasswordMode : int32_t { None = 0, ToEdit = 1, ToPlay = 2, Never = 3 };

/// Guards the opening of a presentation. The file holds no password, only a fixed text that was enciphered
/// with a key made from it.
class PresentationPassword {
public:
    PresentationPassword();

    PasswordMode mode = PasswordMode::Never;

    /// An empty password takes the protection away.
    void Set(const WString& password, PasswordMode newMode);
    bool Accepts(const WString& password) const;
    bool operator==(const PresentationPassword&) const = default;

    void Write(VeltroFile& file) const;
    void Read(VeltroFile& file);

private:
    std::array<uint32_t, 6> checkBlock_;
};

} // namespace ambrel
