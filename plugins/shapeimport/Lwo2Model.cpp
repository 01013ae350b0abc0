/*
 * Parses nested tagged chunks into a Model and leaves the mesh alone. Reader::Read walks the outer
 * chunks, whose sizes take four bytes, and ForEachPart walks the inner ones, whose sizes take two.
 * Points, polygons and maps go to the newest layer, so the order of chunks matters: polygon tags
 * take effect only if the names and polygons they refer to came earlier. Chunks with unknown tags
 * are skipped by their size.
 */
#include "plugins/shapeimport/Lwo2Model.h"

namespace ambrel::lwo2 {

namespace {

/// Reads an index of two bytes, or of four if the first one is 0xFF.
uint32_t ReadIndex(ModelBytes& in) {
    // The low byte of the first value supplies bits 16 to 23: 0xFF01 followed by 0x0002 gives
    // 0x10002, or 65538.
    const uint32_t first = in.Read<uint16_t>();
    return first < 0xFF00 ? first : (first & 0xFF) << 16 | in.Read<uint16_t>();
}

Point ReadPoint(ModelBytes& in) {
    Point point;
    in.Read(point[0], point[1], point[2]);
    return point;
}

/// Calls `visit` with the tag and contents of each part of a chunk.
template <typename Visit>
void ForEachPart(ModelBytes& in, Visit&& visit) {
    while (!in.IsAtEnd()) {
        const uint32_t tag = in.ReadTag();
        ModelBytes body = in.Take(in.Read<uint16_t>());
        visit(tag, body);
    }
}

class Reader {
public:
    Model Read(ModelBytes in) {
        while (!in.IsAtEnd()) {
            // The tag needs a statement of its own, because C++ does not fix the order in which
            // the arguments of ReadChunk are evaluated.
            const uint32_t tag = in.ReadTag();
            ReadChunk(tag, in.Take(in.Read<uint32_t>()));
        }
        // A member is not moved implicitly on return. The reader is used up afterwards.
        return std::move(model_);
    }

private:
    /// Returns the layer that is being read. Creates a layer if the file does not begin with one.
    Layer& CurrentLayer() {
        return model_.layers.empty() ? model_.layers.emplace_back() : model_.layers.back();
    }

    void ReadChunk(uint32_t tag, ModelBytes in) {
        switch (tag) {
        case ModelTag("LAYR"): model_.layers.emplace_back(); break;
        case ModelTag("PNTS"):
            while (in.RemainingBytes() >= sizeof(Point)) CurrentLayer().points.push_back(ReadPoint(in));
            break;
        case ModelTag("POLS"): ReadPolygons(in); break;
        case ModelTag("PTAG"): ReadPolygonTags(in); break;
        case ModelTag("TAGS"):
            while (!in.IsAtEnd()) tags_.push_back(in.ReadPaddedText());
            break;
        case ModelTag("CLIP"): ReadClip(in); break;
        case ModelTag("VMAP"): CurrentLayer().maps.push_back(ReadVertexMap(in, false)); break;
        case ModelTag("VMAD"): CurrentLayer().discontinuousMaps.push_back(ReadVertexMap(in, true)); break;
        case ModelTag("SURF"): ReadSurface(in); break;
        default: break;
        }
    }

    void ReadPolygons(ModelBytes in) {
        // The low ten bits are the count, at most 1023. The bits above them are dropped, so 0x0403
        // means three points.
        constexpr uint16_t countMask = 0x3FF;
        if (in.ReadTag() != ModelTag("FACE")) return;
        while (!in.IsAtEnd()) {
            // A polygon without points is stored too, so that the numbers of later polygons still
            // match those in the tag and map chunks.
            Polygon& polygon = CurrentLayer().polygons.emplace_back();
            for (int count = in.Read<uint16_t>() & countMask; count > 0; --count)
                polygon.points.push_back(static_cast<int32_t>(ReadIndex(in)));
        }
    }

    void ReadPolygonTags(ModelBytes in) {
        if (in.ReadTag() != ModelTag("SURF")) return;
        std::vector<Polygon>& polygons = CurrentLayer().polygons;
        while (!in.IsAtEnd()) {
            const uint32_t polygon = ReadIndex(in);
            const auto tag = in.Read<uint16_t>();
            // Pairs with a number out of range are ignored, and the polygon keeps the surface name
            // it had.
            if (polygon < polygons.size() && tag < tags_.size()) polygons[polygon].surface = tags_[tag];
        }
    }

    void ReadClip(ModelBytes in) {
        Clip& clip = model_.clips.emplace_back();
        in.Read(clip.index);
        ForEachPart(in, [&clip](uint32_t tag, ModelBytes& part) {
            if (tag != ModelTag("STIL")) return;
            clip.file = part.ReadPaddedText();
            // Adds the missing separator after a drive: C:wood.png becomes C:\wood.png.
            if (clip.file[1] == u':' && clip.file[2] != u'\\') clip.file.Insert(2, u"\\");
        });
    }

    static VertexMap ReadVertexMap(ModelBytes in, bool ofCorners) {
        VertexMap map;
        map.type = in.ReadTag();
        const size_t dimensions = in.Read<uint16_t>();
        map.name = in.ReadPaddedText();
        // The map is returned without entries if it is of another type, or if its entries do not
        // consist of two floats.
        if (map.type != ModelTag("TXUV") || dimensions != 2) return map;
        while (!in.IsAtEnd()) {
            const uint32_t point = ReadIndex(in);
            auto& place = ofCorners ? map.corners[{point, ReadIndex(in)}] : map.points[point];
            in.Read(place[0], place[1]);
        }
        return map;
    }

    void ReadSurface(ModelBytes in) {
        Surface& surface = model_.surfaces.emplace_back();
        surface.name = in.ReadPaddedText();
        in.ReadPaddedText(); // skip the name of the surface from which the values were copied
        ForEachPart(in, [&surface](uint32_t tag, ModelBytes& part) {
            switch (tag) {
            case ModelTag("COLR"): part.Read(surface.colour[0], surface.colour[1], surface.colour[2]); break;
            case ModelTag("SIDE"): part.Read(surface.sides); break;
            case ModelTag("BLOK"): surface.blocks.push_back(ReadBlock(part)); break;
            default: break;
            }
        });
    }

    static Block ReadBlock(ModelBytes& in) {
        Block block;
        ForEachPart(in, [&block](uint32_t tag, ModelBytes& part) {
            switch (tag) {
            case ModelTag("IMAP"): block.isImageMap = true; break;
            case ModelTag("TMAP"): ReadPlacement(part, block); break;
            // The enumerators must keep the order of the numbers in the file. A number beyond them
            // is stored as it is, and Mapping::Apply then leaves the corners unchanged.
            case ModelTag("PROJ"): block.projection = static_cast<Projection>(part.Read<uint16_t>()); break;
            case ModelTag("AXIS"): part.Read(block.axis); break;
            case ModelTag("IMAG"): block.clip = ReadIndex(part); break;
            case ModelTag("WRAP"): part.Read(block.wrapWidth, block.wrapHeight); break;
            case ModelTag("WRPW"): part.Read(block.widthAmount); break;
            case ModelTag("WRPH"): part.Read(block.heightAmount); break;
            case ModelTag("VMAP"): block.vertexMap = part.ReadPaddedText(); break;
            default: break;
            }
        });
        return block;
    }

    static void ReadPlacement(ModelBytes& in, Block& block) {
        // Set even if no part follows, because Mapping::Apply does nothing for a block without it.
        block.hasPlacement = true;
        ForEachPart(in, [&block](uint32_t tag, ModelBytes& part) {
            switch (tag) {
            case ModelTag("CNTR"): block.centre = ReadPoint(part); break;
            case ModelTag("SIZE"): block.size = ReadPoint(part); break;
            case ModelTag("ROTA"): block.rotation = ReadPoint(part); break;
            default: break;
            }
        });
    }

    Model model_;
    std::vector<WString> tags_;
};

} // namespace

Model ReadModel(ModelBytes in) {
    return Reader().Read(in);
}

} // namespace ambrel::lwo2
