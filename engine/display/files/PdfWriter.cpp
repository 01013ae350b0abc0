#include "engine/display/files/PdfWriter.h"

#include "engine/display/Bitmap.h"
#include "engine/host/files/TemporaryFolder.h"
#include "engine/host/files/WholeFile.h"

#include <algorithm>
#include <cstdio>
#include <new>
#include <utility>
#include <zlib.h>

namespace ambrel {

namespace {

/// Length of the longer side of a page in points, as on A4 paper. Printers scale the pages to their paper.
constexpr double LongestSide = 842;

/// Number of the PDF object that lists the pages. It is fixed, because the pages refer to this object before
/// it is written.
constexpr int PageList = 1;

struct CompressedPicture {
    const char* filter; ///< name of the compression in PDF files
    std::vector<uint8_t> bytes;
};

std::vector<uint8_t> CompressWithoutLoss(const Bitmap& picture) {
    const int width = picture.GetWidth(), height = picture.GetHeight();
    std::vector<uint32_t> row(width);
    std::vector<uint8_t> rgb;
    rgb.reserve(size_t(width) * height * 3);
    for (int y = 0; y < height; ++y) {
        picture.ReadRow(y, row.data());
        for (const uint32_t pixel : row)
            for (const int shift : {16, 8, 0}) rgb.push_back(static_cast<uint8_t>(pixel >> shift));
    }
    uLongf size = compressBound(rgb.size());
    std::vector<uint8_t> packed(size);
    if (compress(packed.data(), &size, rgb.data(), rgb.size()) != Z_OK) throw std::bad_alloc();
    packed.resize(size);
    return packed;
}

/// Compresses the picture as JPEG if this takes less than half the space. This is the case for photographs,
/// but not for drawings and texts.
CompressedPicture Compress(const Bitmap& picture) {
    std::vector<uint8_t> exact = CompressWithoutLoss(picture);
    const TemporaryFolder folder;
    WString file = folder.Path() + "\\page.jpg";
    std::optional<std::vector<uint8_t>> jpeg;
    if (picture.Save(file)) jpeg = ReadWholeFile(file);
    if (jpeg && jpeg->size() < exact.size() / 2) return {"DCTDecode", std::move(*jpeg)};
    return {"FlateDecode", std::move(exact)};
}

} // namespace

PdfWriter::PdfWriter(const WString& name) : file_(name, VeltroFile::Writing), places_(PageList) {
    WriteTextAndCountBytes("%PDF-1.4\n");
}

void PdfWriter::WriteTextAndCountBytes(const std::string& text) {
    file_.WriteExact(text.data(), text.size());
    size_ += text.size();
}

void PdfWriter::BeginPdfObject() {
    places_.push_back(size_);
    WriteTextAndCountBytes(std::to_string(places_.size()) + " 0 obj\n");
}

void PdfWriter::AddPdfStream(const std::string& entries, const std::vector<uint8_t>& bytes) {
    BeginPdfObject();
    WriteTextAndCountBytes("<<" + entries + "/Length " + std::to_string(bytes.size()) + ">>\nstream\n");
    file_.WriteExact(bytes.data(), bytes.size());
    size_ += bytes.size();
    WriteTextAndCountBytes("\nendstream\nendobj\n");
}

void PdfWriter::AddPage(const Bitmap& picture) {
    const int width = picture.GetWidth(), height = picture.GetHeight();
    const double scale = LongestSide / std::max(width, height);
    const std::string across = std::to_string(int(width * scale + 0.5)),
                      down = std::to_string(int(height * scale + 0.5));
    const int image = NextPdfObjectNumber();
    const CompressedPicture compressed = Compress(picture);
    AddPdfStream("/Type/XObject/Subtype/Image/ColorSpace/DeviceRGB/BitsPerComponent 8/Filter/" +
                     std::string(compressed.filter) + "/Width " + std::to_string(width) + "/Height " +
                     std::to_string(height),
                 compressed.bytes);
    const std::string drawing = across + " 0 0 " + down + " 0 0 cm /P Do";
    const int contents = NextPdfObjectNumber();
    AddPdfStream({}, {drawing.begin(), drawing.end()});
    pages_.push_back(NextPdfObjectNumber());
    BeginPdfObject();
    WriteTextAndCountBytes("<</Type/Page/Parent " + std::to_string(PageList) + " 0 R/MediaBox[0 0 " + across +
                           ' ' + down + "]/Resources<</XObject<</P " + std::to_string(image) +
                           " 0 R>>>>/Contents " + std::to_string(contents) + " 0 R>>\nendobj\n");
}

void PdfWriter::Close() {
    const int catalogue = NextPdfObjectNumber();
    BeginPdfObject();
    WriteTextAndCountBytes("<</Type/Catalog/Pages " + std::to_string(PageList) + " 0 R>>\nendobj\n");
    places_[PageList - 1] = size_;
    WriteTextAndCountBytes(std::to_string(PageList) + " 0 obj\n<</Type/Pages/Count " +
                           std::to_string(pages_.size()) + "/Kids[");
    for (const int page : pages_) WriteTextAndCountBytes(std::to_string(page) + " 0 R ");
    WriteTextAndCountBytes("]>>\nendobj\n");

    const uint64_t table = size_;
    WriteTextAndCountBytes("xref\n0 " + std::to_string(places_.size() + 1) + "\n0000000000 65535 f \n");
    for (const uint64_t place : places_) {
        char line[32];
        std::snprintf(line, sizeof(line), "%010llu 00000 n \n", static_cast<unsigned long long>(place));
        WriteTextAndCountBytes(line);
    }
    WriteTextAndCountBytes("trailer\n<</Size " + std::to_string(places_.size() + 1) + "/Root " +
                           std::to_string(catalogue) + " 0 R>>\nstartxref\n" + std::to_string(table) +
                           "\n%%EOF\n");
    file_.Close();
}

} // namespace ambrel
