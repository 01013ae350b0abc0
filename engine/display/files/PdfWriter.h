#pragma once

#include "engine/host/files/VeltroFile.h"

#include <vector>

namespace ambrel {

class Bitmap;

/// Writes pictures as pages of a PDF file. Throws veltroFileException if writing fails.
class PdfWriter {
public:
    explicit PdfWriter(const WString& name);
    void AddPage(const Bitmap& picture);
    /// Completes the file and gives it its final name. Before, the data are in a temporary file.
    void Close();

private:
    void WriteTextAndCountBytes(const std::string& text);
    void BeginPdfObject();
    void AddPdfStream(const std::string& entries, const std::vector<uint8_t>& bytes);
    int NextPdfObjectNumber() const { return static_cast<int>(places_.size()) + 1; }

    DiskFile file_;
    uint64_t size_ = 0;
    std::vector<uint64_t> places_; ///< position of each PDF object in the file
    std::vector<int> pages_;       ///< numbers of the PDF objects that are pages
};

} // namespace ambrel
