#include "editor/import/PowerPointReader.h"

#include "editor/import/CompoundDocumentReader.h"
#include "editor/import/PictureReader.h"
#include "editor/import/ShapeReader.h"
#include "editor/import/TextProperties.h"
#include "engine/host/files/VeltroFile.h"

#include <map>

namespace ambrel {

namespace {

/// Finds the parts of a slide show in the main stream of the file. When a slide show is saved, old versions
/// of its parts may remain in the stream. This class finds the latest version of each part.
class PartTable {
public:
    PartTable(std::span<const uint8_t> stream, const SlideRecord& currentUser) : stream_(stream) {
        constexpr size_t LastEdit = 8;
        // Each time the slide show was saved, a record was added to the file. Read these records from the
        // newest to the oldest, because only the newest position of each part is valid.
        for (uint32_t at = currentUser.Get<uint32_t>(LastEdit), previous = UINT32_MAX;
             at != 0 && at < previous;) {
            const SlideRecord edit = SlideRecord::ReadRecordAt(stream, at);
            if (edit.type != record::UserEdit) break;
            if (documentPart_ == 0) documentPart_ = edit.Get<uint32_t>(16);
            ReadDirectory(SlideRecord::ReadRecordAt(stream, edit.Get<uint32_t>(12)));
            previous = at;
            at = edit.Get<uint32_t>(8);
        }
    }

    SlideRecord Document() const { return Part(documentPart_); }
    SlideRecord Part(uint32_t number) const {
        const auto found = places_.find(number);
        return found == places_.end() ? SlideRecord() : SlideRecord::ReadRecordAt(stream_, found->second);
    }

private:
    void ReadDirectory(const SlideRecord& directory) {
        if (directory.type != record::PersistDirectory) return;
        for (size_t at = 0; at < directory.data.size();) {
            const uint32_t range = directory.Get<uint32_t>(at);
            at += 4;
            for (uint32_t i = 0; i < range >> 20 && at < directory.data.size(); ++i, at += 4)
                places_.try_emplace((range & 0xFFFFF) + i, directory.Get<uint32_t>(at));
        }
    }

    std::span<const uint8_t> stream_;
    std::map<uint32_t, uint32_t> places_;
    uint32_t documentPart_ = 0;
};

SlideScheme ReadScheme(const SlideRecord& slide) {
    constexpr int OwnScheme = 1;
    const SlideRecord stored = slide.FindChildRecord(record::ColourScheme, OwnScheme);
    SlideScheme scheme;
    for (size_t i = 0; i < scheme.size(); ++i) {
        const auto part = [&](size_t channel) { return stored.Get<uint8_t>(i * 4 + channel); };
        scheme[i] = AvoidKeyBlack({part(0), part(1), part(2)});
    }
    return scheme;
}

/// A slide and its masters. The slide inherits e.g. its background from a master. This may be a title master,
/// which itself inherits from the main master.
class SlideFamily {
public:
    enum Property : uint16_t { Objects = 1, Scheme = 2, Background = 4 };

    /// The keys of `masters` are the numbers by which slides refer to them.
    SlideFamily(const SlideRecord& slide, const std::map<uint32_t, SlideRecord>& masters) : members_{slide} {
        // Maximum number of members: the slide, the title master and the main master.
        constexpr size_t Largest = 3;
        while (members_.size() < Largest) {
            const auto master = masters.find(AtomOf(members_.back()).Get<uint32_t>(12));
            if (master == masters.end()) return;
            members_.push_back(master->second);
        }
    }

    /// Returns the master that contains the text styles. Returns the slide if its master is missing.
    const SlideRecord& MainMaster() const { return members_.back(); }
    /// Returns the slide if it has its own scheme or background, otherwise the master that defines it.
    const SlideRecord& OwnerOf(Property property) const { return members_[IndexOfOwner(property)]; }
    /// Returns the masters whose objects appear on the slide, from back to front.
    std::vector<SlideRecord> MastersWithVisibleObjects() const {
        const auto masters = std::span(members_).subspan(1, IndexOfOwner(Objects));
        return {masters.rbegin(), masters.rend()};
    }

private:
    static SlideRecord AtomOf(const SlideRecord& slide) { return slide.FindChildRecord(record::SlideAtom); }
    /// Returns the index in `members_` of the slide or master that defines the property.
    size_t IndexOfOwner(Property property) const {
        size_t i = 0;
        while (i + 1 < members_.size() && AtomOf(members_[i]).Get<uint16_t>(20) & property) ++i;
        return i;
    }

    std::vector<SlideRecord> members_; ///< the slide comes first
};

class Reader {
public:
    explicit Reader(std::vector<uint8_t> file)
        : file_(std::move(file)), stream_(file_.ReadStream(u"PowerPoint Document")),
          pictures_(file_.ReadStream(u"Pictures")), user_(file_.ReadStream(u"Current User")),
          parts_(stream_, SlideRecord::ReadRecordAt(user_, 0)), document_(parts_.Document()) {
        if (document_.type != record::Document)
            throw veltroFileException("the file does not contain a slide show");
    }

    SlideShow Read() {
        ReadSize();
        context_.pictureOfEntry = ReadPictures();
        ReadFonts();
        context_.links = document_.FindChildRecord(record::LinkList);
        constexpr int Slides = 0;
        constexpr int Masters = 1;
        for (const SlideRecord& entry :
             document_.FindChildRecord(record::SlideList, Masters).ChildRecords()) {
            if (entry.type == record::SlidePersist)
                masters_.emplace(entry.Get<uint32_t>(12), parts_.Part(entry.Get<uint32_t>(0)));
        }
        const std::vector<SlideRecord> list =
            document_.FindChildRecord(record::SlideList, Slides).ChildRecords();
        for (size_t i = 0; i < list.size(); ++i) {
            if (list[i].type != record::SlidePersist) continue;
            // `end` is the index after the last text of this slide. The list contains an entry for each
            // slide, followed by the texts of the slide.
            size_t end = i + 1;
            while (end < list.size() && list[end].type != record::SlidePersist) ++end;
            ReadSlide(list[i], std::span(list).subspan(i + 1, end - i - 1));
        }
        return std::move(show_);
    }

private:
    void ReadSize() {
        constexpr int UnitsPerInch = 576;
        const SlideRecord atom = document_.FindChildRecord(record::DocumentAtom);
        const int width = atom.Get<int32_t>(0);
        const int height = atom.Get<int32_t>(4);
        constexpr int MostInches = 100;
        const auto isPossible = [](int units) { return units > 0 && units <= MostInches * UnitsPerInch; };
        if (!isPossible(width) || !isPossible(height)) throw veltroFileException("the slides have no size");
        // Round down. Otherwise, a shape that covers the whole slide would leave a line uncovered at the edge
        // of the canvas.
        constexpr double tolerance = 0.01;
        show_.width = static_cast<int>(width * ShapeContext::PixelsPerUnit + tolerance);
        show_.height = static_cast<int>(height * ShapeContext::PixelsPerUnit + tolerance);
    }

    /// Reads all pictures of the slide show. Shapes refer to a picture by its number in the file. For each
    /// number, returns the index in SlideShow::pictures, or -1 if the picture cannot be read.
    std::vector<int> ReadPictures() {
        std::vector<int> indices;
        const SlideRecord store = document_.FindChildRecord(record::DrawingGroup)
                                      .FindChildRecord(record::ArtGroup)
                                      .FindChildRecord(record::PictureStore);
        for (const SlideRecord& entry : store.ChildRecords()) {
            constexpr size_t PlaceInStream = 28;
            const uint32_t at = entry.Get<uint32_t>(PlaceInStream);
            std::optional<SlidePicture> picture = ReadPicture(SlideRecord::ReadRecordAt(pictures_, at));
            indices.push_back(picture ? static_cast<int>(show_.pictures.size()) : -1);
            if (picture) show_.pictures.push_back(std::move(*picture));
        }
        return indices;
    }

    void ReadFonts() {
        const SlideRecord fonts =
            document_.FindChildRecord(record::Environment).FindChildRecord(record::FontCollection);
        for (const SlideRecord& font : fonts.ChildRecords()) {
            constexpr size_t LongestFace = 32;
            if (font.type == record::FontEntity) context_.faces.push_back(font.GetText(LongestFace));
        }
    }

    void ReadSlide(const SlideRecord& entry, std::span<const SlideRecord> outline) {
        const SlideRecord record = parts_.Part(entry.Get<uint32_t>(0));
        if (record.type != record::SlideContainer) return;
        const SlideFamily family(record, masters_);
        context_.scheme = ReadScheme(family.OwnerOf(SlideFamily::Scheme));
        context_.master = family.MainMaster();
        context_.outline = outline;
        Slide slide{.number = entry.Get<uint32_t>(12)};
        slide.background = context_.scheme[0];
        AddBackground(slide, family.OwnerOf(SlideFamily::Background));
        for (const SlideRecord& master : family.MastersWithVisibleObjects()) {
            for (SlideShape& shape : ReadShapes(master, context_)) {
                if (IsFrame(shape) && shape.action.kind == SlideAction::None) continue;
                shape.text.reset();
                shape.positionLocked = shape.picture < 0;
                if (shape.picture >= 0 || (shape.fill && !shape.isPlaceholder))
                    slide.shapes.push_back(std::move(shape));
            }
        }
        for (SlideShape& shape : ReadShapes(record, context_)) slide.shapes.push_back(std::move(shape));
        show_.slides.push_back(std::move(slide));
    }

    /// True if the box around a free form covers the middle of the slide, but the form itself does not. Free
    /// forms are imported as boxes, so this one would hide what the slide shows.
    bool IsFrame(const SlideShape& shape) const {
        const Rect middle(show_.width / 2.0, show_.height / 2.0, 1, 1);
        if (shape.corners.empty() || !shape.place.Overlaps(middle)) return false;
        // The middle is inside of the form if a line from there to the top crosses an odd number of edges.
        bool isInside = false;
        for (size_t i = 0; i < shape.corners.size(); ++i) {
            const Vector3 &a = shape.corners[i], &b = shape.corners[(i + 1) % shape.corners.size()];
            if ((a.x < middle.x) == (b.x < middle.x)) continue;
            if (a.y + (b.y - a.y) * (middle.x - a.x) / (b.x - a.x) < middle.y) isInside = !isInside;
        }
        return !isInside;
    }

    void AddBackground(Slide& slide, const SlideRecord& owner) {
        SlideShape background = ReadBackground(owner, context_);
        if (background.fill) slide.background = *background.fill;
        if (background.picture < 0) return;
        background.place = {0, 0, double(show_.width), double(show_.height)};
        background.positionLocked = true;
        slide.shapes.push_back(std::move(background));
    }

    const CompoundDocumentReader file_;
    const std::vector<uint8_t> stream_;
    const std::vector<uint8_t> pictures_;
    const std::vector<uint8_t> user_;
    const PartTable parts_;
    const SlideRecord document_;
    // Master slides. The key is the number by which slides refer to them.
    std::map<uint32_t, SlideRecord> masters_;
    ShapeContext context_;
    SlideShow show_;
};

} // namespace

SlideShow ReadPowerPoint(std::vector<uint8_t> file) {
    return Reader(std::move(file)).Read();
}

} // namespace ambrel
