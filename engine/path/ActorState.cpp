#include "engine/path/ActorState.h"

#include "engine/host/files/VeltroFile.h"
#include "engine/path/SensibleNumber.h"

#include <span>
#include <variant>

namespace ambrel {

namespace {

// These types define how the values of an actor's appearance, e.g. its opacity, are interpolated between two
// control points.

struct Flag {
    uint32_t bit;
    void Copy(ActorState& to, const ActorState& from) const {
        to.flags = (to.flags & ~bit) | (from.flags & bit);
    }
    void Mix(ActorState& to, const ActorState& a, const ActorState&, double) const { Copy(to, a); }
};

template <class T>
struct Field {
    T ActorState::*value;
    void Copy(ActorState& to, const ActorState& from) const { to.*value = from.*value; }
};

double Between(double a, double b, double part) {
    return a + (b - a) * part;
}

struct Number : Field<int32_t> {
    void Mix(ActorState& to, const ActorState& a, const ActorState& b, double part) const {
        to.*value = RoundCoordinate(Between(a.*value, b.*value, part));
    }
};

/// The opacity of an actor or of its shadow. A stored value of 0 means opaque, so it is interpolated as 256.
struct Alpha : Field<int32_t> {
    double Mixed(const ActorState& a, const ActorState& b, double part) const {
        return Between(a.*value ? a.*value : 256, b.*value ? b.*value : 256, part);
    }
    void Store(ActorState& to, int32_t alpha) const { to.*value = alpha >= 256 ? 0 : alpha; }
    void Mix(ActorState& to, const ActorState& a, const ActorState& b, double part) const {
        Store(to, RoundCoordinate(Mixed(a, b, part)));
    }
};

struct Rgb : Field<uint32_t> {
    void Mix(ActorState& to, const ActorState& a, const ActorState& b, double part) const {
        uint32_t colour = 0;
        for (int shift : {16, 8, 0}) {
            const double channel = Between(a.*value >> shift & 0xFF, b.*value >> shift & 0xFF, part);
            colour |= static_cast<uint32_t>(RoundCoordinate(channel)) << shift;
        }
        to.*value = colour;
    }
};

struct Real : Field<double> {
    void Mix(ActorState& to, const ActorState& a, const ActorState& b, double part) const {
        to.*value = Between(a.*value, b.*value, part);
    }
};

struct Vector : Field<Vector3> {
    bool whole;
    void Mix(ActorState& to, const ActorState& a, const ActorState& b, double part) const {
        for (double Vector3::*axis : {&Vector3::x, &Vector3::y, &Vector3::z}) {
            const double mixed = Between(a.*value.*axis, b.*value.*axis, part);
            to.*value.*axis = whole ? RoundCoordinate(mixed) : mixed;
        }
    }
};

struct Edges : Field<Rect> {
    void Mix(ActorState& to, const ActorState& a, const ActorState& b, double part) const {
        Rect mixed;
        for (double Rect::*edge : {&Rect::x, &Rect::y, &Rect::width, &Rect::height}) {
            mixed.*edge = Between(a.*value.*edge, b.*value.*edge, part);
        }
        to.*value = mixed;
    }
};

struct PropertyRow {
    uint32_t bit;
    std::variant<Flag, Number, Alpha, Rgb, Real, Vector, Edges> field;
};

constexpr PropertyRow Rows[] = {
    {property::Alpha, Alpha{&ActorState::alpha}},
    {property::ShadowAlpha, Alpha{&ActorState::shadowAlpha}},
    {property::Transparency, Flag{ActorState::Transparent}},
    {property::Shadow, Flag{ActorState::DropShadow}},
    {property::KeyColour, Rgb{&ActorState::keyColour}},
    {property::ShadowColour, Rgb{&ActorState::shadowColour}},
    {property::ShadowOffset, Vector{{&ActorState::shadowOffset}, true}},
    {property::Scale, Vector{{&ActorState::scale}, false}},
    {property::Speed, Number{&ActorState::speed}},
    {property::Crop, Edges{&ActorState::crop}},
    {property::Volume, Real{&ActorState::volume}},
    {property::Rate, Real{&ActorState::rate}},
};

template <size_t Count>
void Skip(VeltroFile& file) {
    uint8_t bytes[Count];
    file.ReadExact(bytes, Count);
}

constexpr double Vector3::*Axes[] = {&Vector3::x, &Vector3::y, &Vector3::z};
constexpr double Rect::*Places[] = {&Rect::x, &Rect::y, &Rect::z, &Rect::width, &Rect::height, &Rect::depth};
constexpr size_t CropPadding = 7;

} // namespace

constexpr uint32_t ActorState::Properties = [] {
    uint32_t bits = 0;
    for (const PropertyRow& row : Rows) bits |= row.bit;
    return bits;
}();
static_assert(!(property::Embellishments & ~ActorState::Properties), "each embellishment has a row");

void ActorState::CopySelectedProperties(const ActorState& source, uint32_t properties) {
    for (const PropertyRow& row : Rows) {
        if (row.bit & properties) {
            std::visit([&](const auto& field) { field.Copy(*this, source); }, row.field);
        }
    }
}

void ActorState::InterpolateProperty(uint32_t property, const ActorState& from, const ActorState& to,
                                     double part) {
    for (const PropertyRow& row : Rows) {
        if (row.bit == property) {
            std::visit([&](const auto& field) { field.Mix(*this, from, to, part); }, row.field);
        }
    }
}

ActorState ActorState::Interpolate(const ActorState& from, const ActorState& to, double part) {
    ActorState between = from;
    for (const PropertyRow& row : Rows) {
        std::visit([&](const auto& field) { field.Mix(between, from, to, part); }, row.field);
    }
    between.rate = from.rate;
    // Playing cuts off the fractions of these two values. Control points round them.
    between.speed = static_cast<int32_t>(Between(from.speed, to.speed, part));
    constexpr Alpha shadow{&ActorState::shadowAlpha};
    shadow.Store(between, static_cast<int32_t>(shadow.Mixed(from, to, part)));
    return between;
}

void ActorState::Write(VeltroFile& file) const {
    for (uint32_t word : {flags, keyColour, reserved1, reserved2, shadowColour, reserved3, reserved4}) {
        file.Write(word);
    }
    file.Write(alpha);
    file.Write(shadowAlpha);
    for (const Vector3* vector : {&shadowOffset, &scale}) {
        for (auto axis : Axes) file.Write(vector->*axis);
    }
    file.Write(speed);
    file.Write(volume);
    file.Write(rate);
    for (auto place : Places) file.Write(crop.*place);
    file.Write(crop.flag);
    const uint8_t padding[CropPadding] = {};
    file.WriteExact(padding, CropPadding);
}

void ActorState::Read(VeltroFile& file) {
    *this = {};
    const RecordContext& context = file.context;
    const auto read = [&file](double& value) {
        if (const auto stored = file.Read<double>(); IsPlausibleNumber(stored)) value = stored;
    };
    if (!context.IsVersionAtLeast(1.04f)) {
        return;
    }
    for (uint32_t* word :
         {&flags, &keyColour, &reserved1, &reserved2, &shadowColour, &reserved3, &reserved4}) {
        file.Read(*word);
    }
    file.Read(alpha);
    file.Read(shadowAlpha);
    for (Vector3* vector : {&shadowOffset, &scale}) {
        for (auto axis : Axes) read(vector->*axis);
    }
    file.Read(speed);
    if (!context.IsVersionAtLeast(1.99f)) {
        Skip<14>(file);
    }
    if (!context.IsVersionAtLeast(1.9f)) {
        return;
    }
    if (!context.IsVersionAtLeast(1.99f)) {
        Skip<24>(file);
    }
    read(volume);
    read(rate);
    for (auto place : Places) read(crop.*place);
    file.Read(crop.flag);
    Skip<CropPadding>(file);
    if (!context.IsVersionAtLeast(2.13f)) {
        Skip<16>(file);
    }
}

} // namespace ambrel
