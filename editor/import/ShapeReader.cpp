#include "editor/import/ShapeReader.h"

#include "editor/import/ShapeText.h"
#include "editor/import/TextProperties.h"

#include <algorithm>
#include <cstdlib>
#include <map>

namespace ambrel {

namespace {

/// Converts coordinates within a group of shapes to those of the slide.
struct GroupMap {
    Rect inner{0, 0, 1, 1};
    Rect outer{0, 0, 1, 1};

    Rect ToSlide(const Rect& place) const {
        const double scaleX = outer.width / inner.width;
        const double scaleY = outer.height / inner.height;
        return {outer.x + (place.x - inner.x) * scaleX, outer.y + (place.y - inner.y) * scaleY,
                place.width * scaleX, place.height * scaleY};
    }
};

Rect FromEdges(double left, double top, double right, double bottom) {
    return {left, top, right - left, bottom - top};
}

Rect ReadEdges(const SlideRecord& record) {
    return FromEdges(record.Get<int32_t>(0), record.Get<int32_t>(4), record.Get<int32_t>(8),
                     record.Get<int32_t>(12));
}

/// Returns position and size in slide units. Returns nothing if the shape has no position.
std::optional<Rect> ReadAnchor(const SlideRecord& shape, const GroupMap& group) {
    if (const SlideRecord child = shape.FindChildRecord(record::ChildAnchor); !child.data.empty())
        return group.ToSlide(ReadEdges(child));
    const SlideRecord anchor = shape.FindChildRecord(record::ClientAnchor);
    if (anchor.data.size() >= 16) {
        return FromEdges(anchor.Get<int32_t>(4), anchor.Get<int32_t>(0), anchor.Get<int32_t>(8),
                         anchor.Get<int32_t>(12));
    }
    if (anchor.data.size() >= 8) {
        return FromEdges(anchor.Get<int16_t>(2), anchor.Get<int16_t>(0), anchor.Get<int16_t>(4),
                         anchor.Get<int16_t>(6));
    }
    return {};
}

namespace shape {
enum Property : uint16_t {
    CropTop = 0x100,
    CropBottom = 0x101,
    CropLeft = 0x102,
    CropRight = 0x103,
    Picture = 0x104,
    FillKind = 0x180,
    FillColour = 0x181,
    FillOpacity = 0x182,
    FillPicture = 0x186,
    FillSwitches = 0x1BF,
};
/// In the file, fractions and opacities are stored as integers. This integer stands for 1.0.
constexpr uint32_t Solid = 0x10000;
} // namespace shape

// Format of the property table of a shape. Each entry contains the number of a property and its value.
constexpr size_t EntrySize = 6;
constexpr uint16_t NumberBits = 0x3FFF; ///< the other bits of the number are flags
constexpr uint16_t IsLong = 0x8000;     ///< the value does not fit into the entry, which contains its length

std::map<uint16_t, uint32_t> ReadProperties(const SlideRecord& owner) {
    const SlideRecord table = owner.FindChildRecord(record::PropertyTable);
    std::map<uint16_t, uint32_t> properties;
    for (size_t i = 0; i < table.instance && (i + 1) * EntrySize <= table.data.size(); ++i)
        properties[table.Get<uint16_t>(i * EntrySize) & NumberBits] = table.Get<uint32_t>(i * EntrySize + 2);
    return properties;
}

/// Reads a list of points. `at` is its position in the record.
std::vector<Vector3> ReadPoints(const SlideRecord& record, size_t at) {
    std::vector<Vector3> points(record.Get<uint16_t>(at));
    const bool isWide = record.Get<uint16_t>(at + 4) == 2 * sizeof(int32_t);
    const auto coordinate = [&](size_t i) -> double {
        return isWide ? record.Get<int32_t>(at + 6 + i * 4) : record.Get<int16_t>(at + 6 + i * 2);
    };
    for (size_t i = 0; i < points.size(); ++i) points[i] = {coordinate(2 * i), coordinate(2 * i + 1)};
    return points;
}

/// Returns the corners of a free form that fills `place`. Returns none for most other shapes.
std::vector<Vector3> ReadCorners(const SlideRecord& owner, const Rect& place) {
    constexpr uint16_t FormWidth = 0x142, FormHeight = 0x143, FormCorners = 0x145;
    const SlideRecord table = owner.FindChildRecord(record::PropertyTable);
    std::vector<Vector3> corners;
    double width = 21600, height = 21600;
    // Long values follow after the last entry, in the same order.
    size_t longValue = table.instance * EntrySize;
    for (size_t i = 0; i < table.instance; ++i) {
        const uint16_t flags = table.Get<uint16_t>(i * EntrySize), number = flags & NumberBits;
        const uint32_t value = table.Get<uint32_t>(i * EntrySize + 2);
        if (number == FormWidth) width = value;
        if (number == FormHeight) height = value;
        if (number == FormCorners) corners = ReadPoints(table, longValue);
        if (flags & IsLong) longValue += value;
    }
    for (Vector3& corner : corners)
        corner = {place.x + corner.x * place.width / width, place.y + corner.y * place.height / height};
    return corners;
}

Colour FillColour(uint32_t stored, const SlideScheme& scheme) {
    constexpr uint32_t FromScheme = 8;
    const auto byte = [stored](int number) { return stored >> (8 * number) & 0xFF; };
    if (byte(3) == FromScheme && byte(0) < scheme.size()) return scheme[byte(0)];
    return AvoidKeyBlack(Colour(byte(0), byte(1), byte(2)));
}

/// Reads the fill and the picture of a shape. `usualFill` is used if the fill has no colour.
void ReadLook(SlideShape& result, const SlideRecord& owner, uint32_t usualFill, const ShapeContext& context) {
    const std::map<uint16_t, uint32_t> properties = ReadProperties(owner);
    const auto get = [&](shape::Property number, uint32_t otherwise) {
        const auto found = properties.find(number);
        return found == properties.end() ? otherwise : found->second;
    };
    const auto picture = [&](shape::Property number) {
        // Pictures are counted from 1. 0 means that there is none.
        const uint32_t entry = get(number, 0);
        return entry > 0 && entry <= context.pictureOfEntry.size() ? context.pictureOfEntry[entry - 1] : -1;
    };

    result.picture = picture(shape::Picture);
    if (result.picture >= 0) {
        const auto fraction = [&](shape::Property number) {
            return std::clamp(static_cast<int32_t>(get(number, 0)) / double(shape::Solid), 0.0, 1.0);
        };
        result.crop = {fraction(shape::CropLeft), fraction(shape::CropTop), 1 - fraction(shape::CropRight),
                       1 - fraction(shape::CropBottom)};
        return;
    }
    constexpr uint32_t IsFilled = 0x10;
    const bool hasFill = properties.contains(shape::FillColour) || properties.contains(shape::FillPicture);
    if (!(get(shape::FillSwitches, hasFill ? IsFilled : 0) & IsFilled)) return;
    constexpr uint32_t Plain = 0;
    result.opacity = std::min(get(shape::FillOpacity, shape::Solid) / double(shape::Solid), 1.0);
    if (get(shape::FillKind, Plain) != Plain) result.picture = picture(shape::FillPicture);
    if (result.picture >= 0) return;
    result.fill = FillColour(get(shape::FillColour, usualFill), context.scheme);
}

/// Reads a link. It contains three texts: a title, a file or address, and a position within the file.
SlideAction ReadLink(SlideAction::Kind kind, uint32_t number, const SlideRecord& links) {
    for (const SlideRecord& link : links.ChildRecords()) {
        if (link.type != record::Link || link.FindChildRecord(record::LinkAtom).Get<uint32_t>(0) != number)
            continue;
        std::vector<SlideRecord> texts = link.ChildRecords();
        std::erase_if(texts, [](const SlideRecord& text) { return text.type != record::String; });
        if (texts.empty()) break;
        // The last text of a link to a slide has the form "number,place,title".
        if (kind == SlideAction::ToSlide) {
            const std::string place = WString(texts.back().GetText()).ToUtf8();
            return {kind, static_cast<uint32_t>(std::strtoul(place.c_str(), nullptr, 10))};
        }
        constexpr int Target = 1;
        const WString target = link.FindChildRecord(record::String, Target).GetText();
        return {kind, 0, target.IsEmpty() ? WString(texts.back().GetText()) : target};
    }
    return {};
}

SlideAction ReadAction(const SlideRecord& owner, const SlideRecord& links) {
    const SlideRecord atom = owner.FindChildRecord(record::ClientData)
                                 .FindChildRecord(record::InteractiveInfo)
                                 .FindChildRecord(record::InteractiveInfoAtom);
    constexpr uint8_t Jump = 3, Link = 4;
    using enum SlideAction::Kind;
    constexpr SlideAction::Kind jumps[] = {None,      NextSlide,     PreviousSlide, FirstSlide,
                                           LastSlide, PreviousSlide, EndShow};
    constexpr SlideAction::Kind targets[] = {
        NextSlide, PreviousSlide, FirstSlide, LastSlide, None, RestartShow, None, ToSlide, Open, None, Open};
    const uint8_t action = atom.Get<uint8_t>(8), jump = atom.Get<uint8_t>(10), target = atom.Get<uint8_t>(12);
    if (action == Jump && jump < std::size(jumps)) return {jumps[jump]};
    if (action != Link || target >= std::size(targets)) return {};
    const SlideAction::Kind kind = targets[target];
    return kind == ToSlide || kind == Open ? ReadLink(kind, atom.Get<uint32_t>(4), links) : SlideAction{kind};
}

class ShapeCollector {
public:
    explicit ShapeCollector(const ShapeContext& context) : context_(context) {}

    void AddGroup(const SlideRecord& group, const GroupMap& outer, int depth) {
        constexpr int DeepestGroup = 30;
        if (depth > DeepestGroup) return;
        GroupMap map = outer;
        bool isFirst = true;
        for (const SlideRecord& member : group.ChildRecords()) {
            // The first shape in a group only describes the position and size of the group.
            if (isFirst && member.type == record::Shape)
                map = MapOf(member, outer);
            else if (member.type == record::ShapeGroup)
                AddGroup(member, map, depth + 1);
            else if (member.type == record::Shape)
                AddShape(member, map);
            isFirst = false;
        }
    }

    std::vector<SlideShape> shapes;

private:
    static GroupMap MapOf(const SlideRecord& group, const GroupMap& outer) {
        const Rect inner = ReadEdges(group.FindChildRecord(record::GroupCoordinates));
        const std::optional<Rect> place = ReadAnchor(group, outer);
        return place && inner.width > 0 && inner.height > 0 ? GroupMap{inner, *place} : outer;
    }

    void AddShape(const SlideRecord& record, const GroupMap& map) {
        const std::optional<Rect> place = ReadAnchor(record, map);
        if (!place) return;
        constexpr double Scale = ShapeContext::PixelsPerUnit;
        SlideShape shape{
            .place = {place->x * Scale, place->y * Scale, place->width * Scale, place->height * Scale}};
        constexpr uint32_t FillOfScheme = 0x08000004;
        ReadLook(shape, record, FillOfScheme, context_);
        shape.corners = ReadCorners(record, shape.place);
        shape.text = ReadShapeText(record.FindChildRecord(record::ClientTextBox), context_);
        shape.action = ReadAction(record, context_.links);
        // An invisible fill is only needed for clicks on a link.
        const bool isLink = shape.action.kind != SlideAction::None;
        if (shape.opacity <= 0 && !isLink) {
            shape.fill.reset();
            shape.picture = -1;
        }
        if (isLink && !shape.fill && shape.picture < 0 && !shape.text) {
            shape.fill = Colour(255, 255, 255);
            shape.opacity = 0;
        }
        const SlideRecord placeholder =
            record.FindChildRecord(record::ClientData).FindChildRecord(record::Placeholder);
        shape.isPlaceholder = !placeholder.data.empty();
        shapes.push_back(std::move(shape));
    }

    const ShapeContext& context_;
};

SlideRecord DrawingOf(const SlideRecord& slide) {
    return slide.FindChildRecord(record::Drawing).FindChildRecord(record::ArtDrawing);
}

} // namespace

std::vector<SlideShape> ReadShapes(const SlideRecord& slide, const ShapeContext& context) {
    ShapeCollector collector(context);
    collector.AddGroup(DrawingOf(slide).FindChildRecord(record::ShapeGroup), {}, 0);
    return std::move(collector.shapes);
}

SlideShape ReadBackground(const SlideRecord& slide, const ShapeContext& context) {
    SlideShape background{.place = {}};
    constexpr uint32_t BackgroundOfScheme = 0x08000000;
    ReadLook(background, DrawingOf(slide).FindChildRecord(record::Shape), BackgroundOfScheme, context);
    return background;
}

} // namespace ambrel
