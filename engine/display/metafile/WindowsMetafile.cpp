/*
 * Plays the records of an old metafile one after another on a canvas. PlayWindowsMetafile cuts the
 * data into records and gives each to a new Player, which either creates an object, changes
 * `canvas.state` or draws. As the settings live in the canvas and not in the Player, they carry
 * over from record to record, and the order of the records matters. Arguments missing at the end
 * of a short record are read as 0.
 */
#include "engine/display/metafile/MetafileRecord.h"

#include "engine/host/files/Files.h"

namespace ambrel {

namespace {

// Functions that are not listed here reach the default case in Play and have no effect.
enum Function : uint16_t {
    End = 0x0000,
    SaveDC = 0x001E,
    SetBkMode = 0x0102,
    SetPolyFillMode = 0x0106,
    RestoreDC = 0x0127,
    SelectObject = 0x012D,
    SetTextAlign = 0x012E,
    DibCreatePatternBrush = 0x0142,
    CreatePalette = 0x00F7,
    DeleteObject = 0x01F0,
    CreatePatternBrush = 0x01F9,
    SetBkColor = 0x0201,
    SetTextColor = 0x0209,
    SetWindowOrg = 0x020B,
    SetWindowExt = 0x020C,
    OffsetWindowOrg = 0x020F,
    LineTo = 0x0213,
    MoveTo = 0x0214,
    CreatePenIndirect = 0x02FA,
    CreateFontIndirect = 0x02FB,
    CreateBrushIndirect = 0x02FC,
    Polygon = 0x0324,
    Polyline = 0x0325,
    ScaleWindowExt = 0x0410,
    IntersectClipRect = 0x0416,
    Ellipse = 0x0418,
    Rectangle = 0x041B,
    SetPixel = 0x041F,
    TextOut = 0x0521,
    PolyPolygon = 0x0538,
    RoundRect = 0x061C,
    PatBlt = 0x061D,
    CreateRegion = 0x06FF,
    Arc = 0x0817,
    Pie = 0x081A,
    Chord = 0x0830,
    DibBitBlt = 0x0940,
    ExtTextOut = 0x0A32,
    DibStretchBlt = 0x0B41,
    SetDibToDev = 0x0D33,
    StretchDib = 0x0F43,
};

/// Executes one drawing command of an old metafile. Each command is a record: its size, its function number,
/// and arguments. The arguments are 16-bit numbers, counted from 0.
class Player {
public:
    Player(MetafileCanvas& canvas, const MetafileRecord& record) : canvas_(canvas), record_(record) {}

    void Play(uint16_t function);

private:
    // Reads a signed number, so 0xFFFF is -1. Word 3 starts at byte 6 of the arguments.
    int Word(size_t number) const { return record_.At<int16_t>(2 * number); }
    /// Reads a point. Its y coordinate is stored before x, because arguments are in reverse order.
    ShapePoint Point(size_t number) const { return {double(Word(number + 1)), double(Word(number))}; }
    // Lists of points are not reversed: x comes first.
    ShapePoint PointInOrder(size_t number) const { return {double(Word(number)), double(Word(number + 1))}; }
    // Reads bottom, right, top and left, in this order. Width or height is negative if the corners
    // are swapped.
    Rect Corners(size_t number) const {
        const ShapePoint end = Point(number);
        const ShapePoint start = Point(number + 2);
        return {start.x, start.y, end.x - start.x, end.y - start.y};
    }
    // Reads height, width, top and left, in this order.
    Rect Sized(size_t number) const {
        const ShapePoint size = Point(number);
        const ShapePoint start = Point(number + 2);
        return {start.x, start.y, size.x, size.y};
    }
    // Stops at the last point that is completely inside the record, whatever `count` says. A
    // negative count gives no points.
    Figure Points(size_t number, int count, bool closed) const {
        Figure figure;
        figure.closed = closed;
        for (int i = 0; i < count && 2 * (number + 2) <= record_.Size(); ++i, number += 2)
            figure.points.push_back(PointInOrder(number));
        return figure;
    }
    void PlayPolyPolygon();
    void PlayText(uint16_t function);
    void PlayPicture(uint16_t function);
    bool Create(uint16_t function);

    MetafileCanvas& canvas_;
    const MetafileRecord& record_;
};

void Player::Play(uint16_t function) {
    auto& state = canvas_.state;
    // Create reports whether it has handled the function, so the switch below need not know the
    // functions for creating objects.
    if (Create(function)) return;
    switch (function) {
    case SaveDC: canvas_.Save(); break;
    case RestoreDC: canvas_.Restore(Word(0)); break;
    case SelectObject: canvas_.Select(record_.At<uint16_t>(0)); break;
    case DeleteObject: canvas_.Delete(record_.At<uint16_t>(0)); break;
    case SetBkMode: state.opaqueText = Word(0) == 2; break;
    case SetPolyFillMode: state.winding = Word(0) == 2; break;
    case SetTextAlign: state.textAlign = record_.At<uint16_t>(0); break;
    case SetBkColor: state.backColour = record_.ReadColourAt(0); break;
    case SetTextColor: state.textColour = record_.ReadColourAt(0); break;
    case SetWindowOrg: state.windowOrigin = Point(0); break;
    case SetWindowExt:
        // An extent of 0 could not be scaled to the viewport, so the previous one is kept.
        if (Word(0) != 0 && Word(1) != 0) state.windowExtent = Point(0);
        break;
    case OffsetWindowOrg:
        state.windowOrigin.x += Point(0).x;
        state.windowOrigin.y += Point(0).y;
        break;
    case ScaleWindowExt: // the arguments are two fractions, by which the height and the width are multiplied
        if (Word(0) == 0 || Word(1) == 0 || Word(2) == 0 || Word(3) == 0) break;
        // The divisor comes before the factor. The words 4, 1, 2, 3 change an extent of 100 x 100
        // to a height of 25 and a width of 150. The conversion to double keeps the fractions.
        state.windowExtent.y *= static_cast<double>(Word(1)) / Word(0);
        state.windowExtent.x *= static_cast<double>(Word(3)) / Word(2);
        break;
    case IntersectClipRect: canvas_.LimitDrawingToArea(Corners(0)); break;
    case MoveTo: state.position = Point(0); break;
    case LineTo:
        canvas_.Outline({{{state.position, Point(0)}, false}});
        // Must follow the drawing, which starts at the old position. The next LineTo continues
        // from here.
        state.position = Point(0);
        break;
    // Word 0 is the number of points, and the list starts at word 1.
    case Polyline: canvas_.Draw({Points(1, Word(0), false)}); break;
    case Polygon: canvas_.Draw({Points(1, Word(0), true)}); break;
    case PolyPolygon: PlayPolyPolygon(); break;
    case Rectangle: canvas_.Draw(RectangleShape(Corners(0))); break;
    case Ellipse: canvas_.Draw(EllipseShape(Corners(0))); break;
    // The height and width of the corners come first, so the area starts at word 2.
    case RoundRect: canvas_.Draw(RoundRectShape(Corners(2), Word(1), Word(0))); break;
    // In reverse order, the end point is at word 0, the start point at word 2 and the area at word
    // 4. The same holds for Pie and Chord.
    case Arc: canvas_.Draw(ArcShape(Corners(4), Point(2), Point(0), ArcEnds::Open)); break;
    case Pie: canvas_.Draw(ArcShape(Corners(4), Point(2), Point(0), ArcEnds::Pie)); break;
    case Chord: canvas_.Draw(ArcShape(Corners(4), Point(2), Point(0), ArcEnds::Chord)); break;
    // The colour takes up words 0 and 1. The pixel is a square of one logical unit, so its size in
    // the bitmap depends on the scale.
    case SetPixel: canvas_.FillRect({Point(2).x, Point(2).y, 1, 1}, record_.ReadColourAt(0)); break;
    case PatBlt: {
        // These two operations fill the area without using the brush.
        constexpr uint32_t Whiteness = 0x00FF0062, Blackness = 0x00000042;
        // The operation takes up two words, so the area starts at word 2. Other operations than
        // the two above fill it with the colour of the brush, without its hatch.
        const auto operation = record_.At<uint32_t>(0);
        if (operation == Whiteness)
            canvas_.FillRect(Sized(2), Colour(255, 255, 255));
        else if (operation == Blackness)
            canvas_.FillRect(Sized(2), Colour(0, 0, 0));
        else if (state.brush.visible)
            canvas_.FillRect(Sized(2), state.brush.colour);
        break;
    }
    case TextOut:
    case ExtTextOut: PlayText(function); break;
    case DibBitBlt:
    case DibStretchBlt:
    case SetDibToDev:
    case StretchDib: PlayPicture(function); break;
    default: break;
    }
}

/// Creates a pen, a brush or another object. Each object gets the next free number. Therefore, objects that
/// are not supported must be created, too. Otherwise, later objects would get wrong numbers.
bool Player::Create(uint16_t function) {
    switch (function) {
    case CreatePenIndirect:
        // Word 2 is skipped: the colour starts at byte 6, which is word 3.
        canvas_.Create(MakePen(record_.At<uint16_t>(0), Word(1), record_.ReadColourAt(6)));
        return true;
    case CreateBrushIndirect:
        canvas_.Create(MakeBrush(record_.At<uint16_t>(0), record_.ReadColourAt(2), Word(3)));
        return true;
    case CreateFontIndirect: {
        // The name may fill its 32 bytes or be cut off by the end of the record. The copy in
        // `face` adds a final zero, and c_str() drops what follows the first zero.
        const auto name = record_.Part(18, 32);
        const std::string face(reinterpret_cast<const char*>(name.data()), name.size());
        canvas_.Create(MetafileFont{double(Word(0)), Word(4) >= 600, record_.At<uint8_t>(10) != 0,
                                    record_.At<uint8_t>(11) != 0, record_.At<uint8_t>(12) != 0,
                                    DecodeText(face.c_str()), double(Word(2))});
        return true;
    }
    case DibCreatePatternBrush:
    case CreatePatternBrush:
        // The pattern is not read. A plain medium grey replaces it.
        canvas_.Create(MetafileBrush{true, MetafileBrush::Plain, Colour(128, 128, 128)});
        return true;
    case CreatePalette:
    // The font only takes up the number that the palette or region would have.
    case CreateRegion: canvas_.Create(MetafileFont{}); return true;
    default: return false;
    }
}

void Player::PlayPolyPolygon() {
    Shape shape;
    const int count = record_.At<uint16_t>(0);
    // Counts words. The number of figures and the list of their sizes come before the points. With
    // two figures of 3 and 4 points, the first starts at word 3 and the second at word 3 + 2 * 3 =
    // 9.
    size_t at = 1 + count;
    for (int i = 0; i < count && 2 * at < record_.Size(); ++i) {
        const int points = record_.At<uint16_t>(2 * (1 + i));
        shape.push_back(Points(at, points, true));
        at += 2 * size_t(points);
    }
    // All figures are drawn as one shape, so that inner figures can become holes, depending on
    // `state.winding`.
    canvas_.Draw(shape);
}

void Player::PlayText(uint16_t function) {
    const bool extended = function == ExtTextOut;
    constexpr int HasRectangle = 6;
    const size_t length = record_.At<uint16_t>(extended ? 4 : 0);
    // Offsets in bytes. In the extended form, four words come before the text, followed by a
    // rectangle of another four words if the options ask for it.
    const size_t start = !extended ? 2 : record_.At<uint16_t>(6) & HasRectangle ? 16 : 8;
    const auto bytes = record_.Part(start, length);
    // The simple form stores the position after the text, which is padded to whole words. A text
    // of 5 bytes takes up words 1 to 3, so the position is at word 4.
    const size_t place = extended ? 0 : 1 + (length + 1) / 2;
    canvas_.DrawText(Point(place), DecodeText({reinterpret_cast<const char*>(bytes.data()), bytes.size()}));
}

void Player::PlayPicture(uint16_t function) {
    const auto operation = record_.At<uint32_t>(0);
    // The picture extends from its header to the end of the record. Part cuts the excessive size
    // down to what is left.
    const auto draw = [&](size_t headerWord, const Rect& source, const Rect& dest, uint32_t op) {
        canvas_.DrawPicture(dest, source, record_.Part(2 * headerWord, record_.Size()), {}, op);
    };
    switch (function) {
    case DibBitBlt:
        // There is only one size, at words 4 and 5, which serves for source and destination.
        // Therefore, the picture is not stretched.
        return draw(8, {double(Word(3)), double(Word(2)), double(Word(5)), double(Word(4))}, Sized(4),
                    operation);
    case DibStretchBlt: return draw(10, Sized(2), Sized(6), operation);
    // Everything is one word later than in DibStretchBlt, because word 2 holds another argument.
    case StretchDib: return draw(11, Sized(3), Sized(7), operation);
    default: return draw(9, {}, Sized(5), 0);
    }
}

} // namespace

void PlayWindowsMetafile(std::span<const uint8_t> records, MetafileCanvas& canvas) {
    constexpr size_t HeaderSize = 6;
    while (records.size() >= HeaderSize) {
        const MetafileRecord header(records);
        // The size is stored in words and includes the header: 4 means 8 bytes, which is the
        // header and one argument. Widening it before doubling avoids an overflow of 32 bits.
        const size_t size = size_t(header.At<uint32_t>(0)) * 2;
        const auto function = header.At<uint16_t>(4);
        // A size below that of the header could keep the loop at the same place forever, and one
        // beyond the data would make `subspan` invalid. What was drawn before stays.
        if (function == End || size < HeaderSize || size > records.size()) return;
        const MetafileRecord record(records.subspan(HeaderSize, size - HeaderSize));
        Player(canvas, record).Play(function);
        records = records.subspan(size);
    }
}

} // namespace ambrel
