#include "engine/display/metafile/MetafileRecord.h"

#include <cmath>

namespace ambrel {

namespace {

enum Type : uint32_t {
    PolyBezier = 2,
    Polygon = 3,
    Polyline = 4,
    PolyBezierTo = 5,
    PolylineTo = 6,
    PolyPolyline = 7,
    PolyPolygon = 8,
    SetWindowExtEx = 9,
    SetWindowOrgEx = 10,
    SetViewportExtEx = 11,
    SetViewportOrgEx = 12,
    End = 14,
    SetPixelV = 15,
    SetBkMode = 18,
    SetPolyFillMode = 19,
    SetTextAlign = 22,
    SetTextColor = 24,
    SetBkColor = 25,
    MoveToEx = 27,
    IntersectClipRect = 30,
    SaveDC = 33,
    RestoreDC = 34,
    SetWorldTransform = 35,
    ModifyWorldTransform = 36,
    SelectObject = 37,
    CreatePen = 38,
    CreateBrushIndirect = 39,
    DeleteObject = 40,
    Ellipse = 42,
    Rectangle = 43,
    RoundRect = 44,
    Arc = 45,
    Chord = 46,
    Pie = 47,
    LineTo = 54,
    BeginPath = 59,
    EndPath = 60,
    CloseFigure = 61,
    FillPath = 62,
    StrokeAndFillPath = 63,
    StrokePath = 64,
    BitBlt = 76,
    StretchBlt = 77,
    StretchDibits = 81,
    ExtCreateFontIndirectW = 82,
    ExtTextOutA = 83,
    ExtTextOutW = 84,
    PolyBezier16 = 85,
    Polygon16 = 86,
    Polyline16 = 87,
    PolyBezierTo16 = 88,
    PolylineTo16 = 89,
    PolyPolyline16 = 90,
    PolyPolygon16 = 91,
    ExtCreatePen = 95,
};

constexpr uint32_t StockObject = 0x80000000;

MetafileObject StockObjectOf(uint32_t number) {
    const uint8_t greys[] = {255, 192, 128, 64, 0};
    if (number < 5)
        return MetafileBrush{true, MetafileBrush::Plain, Colour(greys[number], greys[number], greys[number])};
    switch (number) {
    case 5: return MetafileBrush{false, MetafileBrush::Plain, {}};
    case 6: return MetafilePen{true, 0, Colour(255, 255, 255)};
    case 7: return MetafilePen{};
    case 8: return MetafilePen{false, 0, {}};
    default: return {};
    }
}

/// Executes the drawing commands of an enhanced metafile. Each command is a record that begins with its type
/// and size. Offsets count from the start of the record.
class Player {
public:
    explicit Player(MetafileCanvas& canvas) : canvas_(canvas) {}

    void Play(uint32_t type, const MetafileRecord& record);

private:
    int Int(size_t offset) const { return record_->At<int32_t>(offset); }
    ShapePoint Point(size_t offset) const { return {double(Int(offset)), double(Int(offset + 4))}; }
    Rect Corners(size_t offset) const {
        const ShapePoint start = Point(offset);
        const ShapePoint end = Point(offset + 8);
        return {start.x, start.y, end.x - start.x, end.y - start.y};
    }

    bool PlayState(uint32_t type);
    bool PlayObject(uint32_t type);
    bool PlayPath(uint32_t type);
    void PlayFigures(uint32_t type);
    void PlayPicture(uint32_t type);
    void PlayText(bool wide);
    void Transform(size_t offset, uint32_t mode);
    /// Draws a shape. If the file is just defining an outline (path) from several shapes, adds the shape to
    /// it instead.
    void Add(const Shape& shape);
    /// Draws a line that starts at the current drawing position. If the file is just defining an outline
    /// (path), continues its last figure instead.
    void AddFrom(Figure figure);

    MetafileCanvas& canvas_;
    const MetafileRecord* record_ = nullptr;
    Shape path_;
    bool makingPath_ = false;
    bool startsFigure_ = true;
};

void Player::Add(const Shape& shape) {
    if (makingPath_)
        path_.insert(path_.end(), shape.begin(), shape.end());
    else
        canvas_.Draw(shape);
}

void Player::AddFrom(Figure figure) {
    if (figure.points.empty()) return;
    canvas_.state.position = figure.points.back();
    if (!makingPath_) {
        canvas_.Outline({figure});
    } else if (startsFigure_ || path_.empty()) {
        path_.push_back(std::move(figure));
        startsFigure_ = false;
    } else {
        auto& points = path_.back().points;
        points.insert(points.end(), figure.points.begin() + 1, figure.points.end());
    }
}

void Player::Play(uint32_t type, const MetafileRecord& record) {
    record_ = &record;
    if (PlayState(type) || PlayObject(type) || PlayPath(type)) return;
    switch (type) {
    case LineTo: AddFrom({{canvas_.state.position, Point(8)}, false}); break;
    case Ellipse: Add(EllipseShape(Corners(8))); break;
    case Rectangle: Add(RectangleShape(Corners(8))); break;
    case RoundRect: Add(RoundRectShape(Corners(8), Int(24), Int(28))); break;
    case Arc: Add(ArcShape(Corners(8), Point(24), Point(32), ArcEnds::Open)); break;
    case Chord: Add(ArcShape(Corners(8), Point(24), Point(32), ArcEnds::Chord)); break;
    case Pie: Add(ArcShape(Corners(8), Point(24), Point(32), ArcEnds::Pie)); break;
    case SetPixelV: canvas_.FillRect({Point(8).x, Point(8).y, 1, 1}, record.ReadColourAt(16)); break;
    case BitBlt:
    case StretchBlt:
    case StretchDibits: PlayPicture(type); break;
    case ExtTextOutA: PlayText(false); break;
    case ExtTextOutW: PlayText(true); break;
    default: PlayFigures(type); break;
    }
}

bool Player::PlayState(uint32_t type) {
    auto& state = canvas_.state;
    const auto setExtent = [&](ShapePoint& extent) {
        if (Int(8) != 0 && Int(12) != 0) extent = Point(8);
    };
    switch (type) {
    case SaveDC: canvas_.Save(); return true;
    case RestoreDC: canvas_.Restore(Int(8)); return true;
    case SetWindowExtEx: setExtent(state.windowExtent); return true;
    case SetWindowOrgEx: state.windowOrigin = Point(8); return true;
    case SetViewportExtEx: setExtent(state.viewportExtent); return true;
    case SetViewportOrgEx: state.viewportOrigin = Point(8); return true;
    case SetWorldTransform: Transform(8, 4); return true;
    case ModifyWorldTransform: Transform(8, record_->At<uint32_t>(32)); return true;
    case SetBkMode: state.opaqueText = Int(8) == 2; return true;
    case SetPolyFillMode: state.winding = Int(8) == 2; return true;
    case SetTextAlign: state.textAlign = record_->At<uint32_t>(8); return true;
    case SetTextColor: state.textColour = record_->ReadColourAt(8); return true;
    case SetBkColor: state.backColour = record_->ReadColourAt(8); return true;
    case IntersectClipRect: canvas_.LimitDrawingToArea(Corners(8)); return true;
    case MoveToEx:
        state.position = Point(8);
        startsFigure_ = true;
        return true;
    default: return false;
    }
}

/// Changes the transformation of coordinates. `mode` 1 resets it, 2 and 3 apply the new transformation before
/// or after the present one, 4 replaces it.
void Player::Transform(size_t offset, uint32_t mode) {
    auto& s = canvas_.state;
    double m[6]; // order in the file: xx, yx, xy, yy, dx, dy
    for (int i = 0; i < 6; ++i) m[i] = record_->At<float>(offset + 4 * i);
    const double old[6] = {s.xx, s.yx, s.xy, s.yy, s.dx, s.dy};
    const double* first = mode == 2 ? m : old;
    const double* second = mode == 2 ? old : m;
    const double identity[6] = {1, 0, 0, 1, 0, 0};
    if (mode == 1) first = second = identity;
    if (mode == 4) first = identity;
    s.xx = first[0] * second[0] + first[1] * second[2];
    s.yx = first[0] * second[1] + first[1] * second[3];
    s.xy = first[2] * second[0] + first[3] * second[2];
    s.yy = first[2] * second[1] + first[3] * second[3];
    s.dx = first[4] * second[0] + first[5] * second[2] + second[4];
    s.dy = first[4] * second[1] + first[5] * second[3] + second[5];
}

bool Player::PlayObject(uint32_t type) {
    const auto index = record_->At<uint32_t>(8);
    switch (type) {
    case SelectObject:
        if (index & StockObject)
            canvas_.Select(StockObjectOf(index & ~StockObject));
        else
            canvas_.Select(size_t(index));
        return true;
    case DeleteObject: canvas_.Delete(index); return true;
    case CreatePen:
        canvas_.StoreObjectAt(index, MakePen(record_->At<uint32_t>(12), Int(16), record_->ReadColourAt(24)));
        return true;
    case ExtCreatePen:
        canvas_.StoreObjectAt(index, MakePen(record_->At<uint32_t>(28), Int(32), record_->ReadColourAt(40)));
        return true;
    case CreateBrushIndirect:
        canvas_.StoreObjectAt(index,
                              MakeBrush(record_->At<uint32_t>(12), record_->ReadColourAt(16), Int(20)));
        return true;
    case ExtCreateFontIndirectW: {
        MetafileFont font;
        font.height = Int(12);
        font.angle = Int(20);
        font.bold = Int(28) >= 600;
        font.italic = record_->At<uint8_t>(32) != 0;
        font.underline = record_->At<uint8_t>(33) != 0;
        font.strike = record_->At<uint8_t>(34) != 0;
        for (size_t i = 0; i < 32; ++i) {
            const auto unit = record_->At<char16_t>(40 + 2 * i);
            if (unit == 0) break;
            font.face += unit;
        }
        canvas_.StoreObjectAt(index, font);
        return true;
    }
    default: return false;
    }
}

bool Player::PlayPath(uint32_t type) {
    switch (type) {
    case BeginPath:
        path_.clear();
        makingPath_ = true;
        startsFigure_ = true;
        return true;
    case EndPath: makingPath_ = false; return true;
    case CloseFigure:
        if (!path_.empty()) path_.back().closed = true;
        startsFigure_ = true;
        return true;
    case FillPath: canvas_.FillShape(path_); return true;
    case StrokeAndFillPath:
        for (Figure& figure : path_) figure.closed = true;
        canvas_.Draw(path_);
        return true;
    case StrokePath: canvas_.Outline(path_); return true;
    default: return false;
    }
}

/// Draws lines, polygons and curves. Their points have 32-bit or 16-bit coordinates.
void Player::PlayFigures(uint32_t type) {
    const bool small = type >= PolyBezier16 && type <= PolyPolygon16;
    const uint32_t kind = small ? type - PolyBezier16 + PolyBezier : type;
    if (kind < PolyBezier || kind > PolyPolygon) return;
    const size_t pointSize = small ? 4 : 8;
    const auto readPoints = [&](size_t offset, size_t count) {
        std::vector<ShapePoint> points;
        for (size_t i = 0; i < count && offset + pointSize <= record_->Size(); ++i, offset += pointSize)
            points.push_back(small ? ShapePoint{double(record_->At<int16_t>(offset)),
                                                double(record_->At<int16_t>(offset + 2))}
                                   : Point(offset));
        return points;
    };

    // Position in the record at which the number of points or figures is stored.
    constexpr size_t CountOffset = 24;
    if (kind == PolyPolyline || kind == PolyPolygon) {
        const size_t count = std::min<size_t>(record_->At<uint32_t>(CountOffset), record_->Size() / 4);
        size_t at = CountOffset + 8 + 4 * count;
        Shape shape;
        for (size_t i = 0; i < count; ++i) {
            const size_t points = record_->At<uint32_t>(CountOffset + 8 + 4 * i);
            shape.push_back({readPoints(at, points), kind == PolyPolygon});
            at += points * pointSize;
        }
        Add(shape);
        return;
    }

    std::vector<ShapePoint> points = readPoints(CountOffset + 4, record_->At<uint32_t>(CountOffset));
    const bool continues = kind == PolyBezierTo || kind == PolylineTo;
    if (continues) points.insert(points.begin(), canvas_.state.position);
    if (points.empty()) return;
    Figure figure;
    if (kind == PolyBezier || kind == PolyBezierTo) {
        figure.points.push_back(points[0]);
        for (size_t i = 1; i + 2 < points.size(); i += 3)
            AddBezier(figure, points[i], points[i + 1], points[i + 2]);
    } else {
        figure.points = std::move(points);
    }
    figure.closed = kind == Polygon;
    if (continues)
        AddFrom(std::move(figure));
    else
        Add({figure});
}

void Player::PlayPicture(uint32_t type) {
    const bool dib = type == StretchDibits;
    const ShapePoint start = Point(24);
    const ShapePoint size = Point(dib ? 72 : 32);
    const auto operation = record_->At<uint32_t>(dib ? 68 : 40);
    // Position in the record at which four numbers are stored: offset and size of the picture's header, and
    // offset and size of its pixels.
    const size_t places = dib ? 48 : 84;
    const auto part = [&](size_t offset) {
        return record_->Part(record_->At<uint32_t>(offset), record_->At<uint32_t>(offset + 4));
    };
    const Rect dest(start.x, start.y, size.x, size.y);
    if (record_->At<uint32_t>(places + 4) == 0) {
        if (canvas_.state.brush.visible) canvas_.FillRect(dest, canvas_.state.brush.colour);
        return;
    }
    const ShapePoint from = Point(dib ? 32 : 44);
    const ShapePoint taken = dib ? Point(40) : type == StretchBlt ? Point(100) : size;
    canvas_.DrawPicture(dest, {from.x, from.y, taken.x, taken.y}, part(places), part(places + 8), operation);
}

void Player::PlayText(bool wide) {
    const ShapePoint at = Point(36);
    const size_t length = std::min<size_t>(record_->At<uint32_t>(44), record_->Size());
    const size_t offset = record_->At<uint32_t>(48);
    WString text;
    for (size_t i = 0; i < length; ++i)
        text += wide ? record_->At<char16_t>(offset + 2 * i) : char16_t(record_->At<uint8_t>(offset + i));
    canvas_.DrawText(at, text);
}

} // namespace

void PlayEnhancedMetafile(std::span<const uint8_t> records, MetafileCanvas& canvas) {
    constexpr size_t HeaderSize = 8;
    Player player(canvas);
    while (records.size() >= HeaderSize) {
        const MetafileRecord header(records);
        const auto type = header.At<uint32_t>(0);
        const size_t size = header.At<uint32_t>(4);
        if (type == End || size < HeaderSize || size > records.size()) return;
        player.Play(type, MetafileRecord(records.first(size)));
        records = records.subspan(size);
    }
}

} // namespace ambrel
