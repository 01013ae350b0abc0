#pragma once

#include "engine/host/VeltroFile.h"

#include <vector>

namespace ambrel {

class Bitmap;

/// Writes pictures as the pages of a document. Throws a veltroFileException when there is no room for it.
class PdfWriter {
public:
    explicit PdfWriter(const WString& name);
    void AddPage(const Bitmap& picture);
    /// The file is complete, and not there before.
    void Close();

private:
    void Put(const std::string& text);
    void BeginObject();
    void AddStream(const std::string& entries, const std::vector<uint8_t>& bytes);
    int NextObject() const { return static_cast<int>(places_.size()) + 1; }

    DiskFile file_;
    uint64_t size_ = 0;
    std::vector<uint64_t> places_; ///< of the objects, which count from 1
    std::vector<int> pages_;       ///< their objects
};

} // namespace ambrel
