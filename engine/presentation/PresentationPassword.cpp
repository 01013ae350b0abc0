/*
 * Turns a password into a CRC-32 key and that key into a check block, so passwords are compared by
 * their blocks. The mode is kept separately and does not affect the comparison.
 */
#include "engine/presentation/PresentationPassword.h"

#include "engine/host/Crc32.h"
#include "engine/host/files/VeltroFile.h"

#include <cstring>

namespace ambrel {

namespace {

using Block = std::array<uint32_t, 6>;

/// Encrypts a fixed text with the key. The result is stored instead of the password.
Block Encipher(uint32_t key) {
    constexpr char CheckText[] = "Ambrel presentation key.";
    Block block;
    // The text has 24 characters without its final zero, which fills the six 32-bit words exactly.
    static_assert(sizeof(CheckText) - 1 == sizeof(block));
    std::memcpy(block.data(), CheckText, sizeof(block));
    for (uint32_t& word : block) {
        word ^= key;
    }
    return block;
}

uint32_t KeyOf(const WString& password) {
    return CRC32(0, password.ToNarrow(), static_cast<int32_t>(password.Length()));
}

} // namespace

PresentationPassword::PresentationPassword() : checkBlock_(Encipher(0)) {}

void PresentationPassword::Set(const WString& password, PasswordMode newMode) {
    mode = password.IsEmpty() ? PasswordMode::None : newMode;
    // Key 0 leaves the text unchanged, so removing the password restores the block of a new
    // object.
    checkBlock_ = Encipher(password.IsEmpty() ? 0 : KeyOf(password));
}

bool PresentationPassword::IsPasswordCorrect(const WString& password) const {
    return checkBlock_ == Encipher(KeyOf(password));
}

void PresentationPassword::Write(VeltroFile& file) const {
    file.Write(mode);
    file.WriteExact(checkBlock_.data(), sizeof(checkBlock_));
}

void PresentationPassword::Read(VeltroFile& file) {
    // Must keep the order of Write(): first the mode, then the 24 bytes of the block.
    file.Read(mode);
    file.ReadExact(checkBlock_.data(), sizeof(checkBlock_));
}

} // namespace ambrel
