/*
 * Builds presentation files in memory from plain structures and can save them to disk.
 * Presentation::Write creates an Out, which holds the byte buffer, the target version, the origin
 * version and the counters of the random draws, and hands it by reference to scenes, then actors,
 * paths and commands. These append their fields at the end of the buffer, so the order of calls is
 * the layout of the file. Chunks run as callbacks, and their size is filled in once the callback
 * has returned. The target decides whether a field exists, the origin whether its value is known.
 */
#pragma once

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <fstream>
#include <functional>
#include <map>
#include <random>
#include <stdexcept>
#include <string>
#include <type_traits>
#include <vector>

/// Creates presentation files of any version from a short description:
///
///     fixture::Presentation show;
///     show.scenes = {{.name = u"Intro", .actors = {fixture::Text(u"Title", u"Hello")}}};
///     show.scenes[0].programs[fixture::Key('a')] = {fixture::Hide(u"Title")};
///     show.Save("intro.vzn");
///
/// Shares no code with the engine, because a mistake in shared code would not be noticed.
namespace fixture {

using Str = std::u16string;

/// The file version that the engine writes. It can also read older versions.
inline constexpr float NewestVersion = 2.15f;

/// Writes fields in the layout of a file version. If `origin` is an older version, fields that it did not
/// have get their default values. The result is the file that the engine must write after loading the older
/// one.
class Out {
public:
    // The origin is capped at the target version: Out(1.5f) has the origin 1.5, not 2.15. So a
    // field that the origin knew also exists in the target.
    explicit Out(float version = NewestVersion, float origin = NewestVersion, uint32_t variety = 0)
        : version(version), origin(std::min(version, origin)), variety(variety) {}

    const float version;
    const float origin;
    /// Random seed for fields that the descriptions do not contain. 0 gives them their usual values.
    const uint32_t variety;
    std::vector<uint8_t> bytes;

    // Versions compare as decimal numbers, not as pairs of integers: 1.9 is newer than 1.131, and
    // 1.08 is older than 1.1. Thresholds need the suffix `f`, so that a version equal to the
    // threshold compares as equal.
    bool From(float first) const { return version >= first; }
    template <typename T>
    T Known(float since, T value, T missing) const {
        // Chooses a value but writes nothing. With version 2.15 and origin 2.0, a field known
        // since 2.09 gets `missing`. Callers must still check the target version before they write
        // the result.
        return origin >= since ? value : missing;
    }
    /// Writes a field that the descriptions of presentations do not contain.
    template <typename T>
    Out& Field(const char* name, T usual, float since = 0) {
        return Field(name, usual, since, usual);
    }
    // The type of `usual` sets the size of the field: `false` takes one byte, `0` four and `0.`
    // eight. Changing a literal from 0 to 0. would therefore shift everything behind it.
    template <typename T>
    Out& Field(const char* name, T usual, float since, T missing) {
        // The draw happens even if the target version lacks the field. Otherwise later fields of
        // the same name would get other random values in older versions than in newer ones.
        const T value = Known(since, Vary(name, usual), missing);
        return From(since) ? Put(value) : *this;
    }
    /// Returns the usual value of a field, or a random one if `variety` is set. It is the same in all file
    /// versions.
    template <typename T>
    T Vary(const char* name, T usual) {
        // Counts the earlier draws for this name, so that repeated fields differ. The three
        // `scale` fields of the first look have the places 0, 1 and 2.
        const uint32_t place = drawn_[name]++;
        if (variety == 0) return usual;
        // The standard promises equal hashes only within one run of a program. So compare files
        // with a random seed only if the same run created them.
        const uint32_t drawn =
            std::minstd_rand(variety + 7 * place + static_cast<uint32_t>(std::hash<std::string>()(name)))();
        // Numbers are 0 to 199, and floating-point values are a quarter of that, up to 49.75.
        // Quarters are exact in binary, so storing them as float or double loses nothing.
        if constexpr (std::is_same_v<T, bool>) return drawn >> 8 & 1;
        return static_cast<T>(drawn % 200) / (std::is_floating_point_v<T> ? 4 : 1);
    }
    bool Before(float first) const { return version < first; }

    // Appends the value in the byte order of the machine that runs the tests.
    template <typename T>
    Out& Put(T value) {
        // Rejects strings and structures, whose raw memory is not their form in the file.
        static_assert(std::is_arithmetic_v<T>);
        const size_t at = bytes.size();
        bytes.resize(at + sizeof(T));
        std::memcpy(&bytes[at], &value, sizeof(T));
        return *this;
    }
    // Keeps the lowest byte, so flags become 0 or 1. The wider variants cut in the same way:
    // U32(-1) writes four bytes of 255.
    Out& U8(int value) { return Put(static_cast<uint8_t>(value)); }
    Out& U16(int value) { return Put(static_cast<uint16_t>(value)); }
    Out& U32(int64_t value) { return Put(static_cast<uint32_t>(value)); }
    Out& F32(double value) { return Put(static_cast<float>(value)); }
    Out& F64(double value) { return Put(value); }
    // The length counts UTF-16 units, not bytes, and there is no terminator. "Hi" takes 4 + 2 * 2
    // = 8 bytes, and an empty text takes four zero bytes.
    Out& Text(const Str& text) {
        U32(static_cast<int64_t>(text.size()));
        for (const char16_t unit : text) U16(unit);
        return *this;
    }
    Out& Zeros(size_t count) {
        bytes.resize(bytes.size() + count);
        return *this;
    }

    /// Writes a chunk. Its header is short up to version 1.02. The header of the outermost chunk is always
    /// short.
    template <typename Body>
    void Chunk(const char* id, Body body, bool outermost = false) {
        // The four letters are stored in reverse: "ACTR" appears in the file as RTCA.
        for (int i = 3; i >= 0; i--) U8(id[i]);
        // This must be an index, not a pointer, because the body makes the vector grow and may
        // move its memory.
        const size_t sizeAt = bytes.size();
        Zeros(8);
        // These bytes belong to the long header, but the size below counts them. An empty inner
        // chunk has the size 12 in version 2.15 and 0 in version 1.02.
        if (!outermost && version > 1.02f) Zeros(12);
        body();
        // Known only after the body has run. The 8 bytes of the size field itself are left out,
        // and so are the letters before it.
        const uint64_t size = bytes.size() - sizeAt - 8;
        std::memcpy(&bytes[sizeAt], &size, sizeof(size));
    }

private:
    // Number of draws so far for each field name. Every new Out starts from zero, which makes two
    // writes of the same description draw the same values.
    std::map<std::string, uint32_t> drawn_;
};

// --- Commands ---

struct Condition {
    // The positions in both lists are the numbers in the file, so new entries must not change the
    // existing order.
    enum Mode { None, Until, While, If };
    enum Kind { Pressed, Released, Highlighted, Expression, MediaPlaying, PathPlaying, EffectPlaying };

    // Even without a condition, all the other members are written, with their default values.
    int mode = None;
    int kind = Pressed;
    Str left{}; ///< a variable if the kind is Expression, otherwise an actor
    int op = 0; ///< index in the list: = != > < >= <=
    Str right = u"1";
    bool rightIsVariable = false;
};

/// Fields that all commands shared before version 1.06.
struct OldValues {
    // The functions that create commands fill in just the members that their kind uses. The rest
    // are written with these defaults.
    bool inFrames = false;
    double waitTime = 1;
    double value = 1;
    int sceneNumber = 0;
    Str variable{};
    Str scene{};
    Str sound{};
    Str effectCaption{};
    int effectKind = 0;
    int effectOperation = 0;
    bool effectConfigured = false;
    Str effectFile{};
    int effectFlags = 0;
    int effectLoops = 0;
    bool loop = false;
};

/// A command with the numbers that identify it in files. Before versions 1.9 and 2.0, actor commands had
/// other numbers.
struct Command {
    int commandClass = 0;
    int subKind = 0;
    // Writes what is specific to this kind of command. It runs long after the creating function
    // has returned, so it must hold copies of its values and no references. Versions before 1.06
    // do not call it.
    std::function<void(Out&)> fields = [](Out&) {};
    OldValues old{};
    Condition condition{};

    // Changes a copy, so one command can be reused with several conditions. Before version 1.06
    // only the operands and the operator reach the file, not `mode` and `kind`.
    Command When(Condition how) const {
        Command command = *this;
        command.condition = std::move(how);
        return command;
    }

    void Write(Out& out) const {
        out.U32(commandClass).U32(subKind);
        // Old files use one fixed record for all commands, filled from `old` instead of `fields`.
        if (out.Before(1.06f)) return WriteOld(out);
        out.U32(condition.mode).U32(condition.kind);
        WriteExpression(out);
        fields(out);
    }

private:
    void WriteExpression(Out& out) const {
        out.Text(condition.left).Text(condition.right).U32(condition.op);
        // Version 1.98 added this byte. When an older file has been loaded, it is 0 whatever the
        // description says.
        if (out.From(1.98f)) out.U8(out.Known(1.98f, condition.rightIsVariable, false));
    }
    // All fields are written for every command, used or not, so the length depends only on the
    // texts and on whether the effect fields exist, which came after version 1.01.
    void WriteOld(Out& out) const {
        out.U8(old.inFrames).F32(old.waitTime).U8(0).U32(-1).F32(old.value).U32(0).U32(old.sceneNumber);
        out.U32(0).U32(0).Text(old.variable).Text(old.scene).Text(old.sound);
        if (out.version > 1.01f) {
            out.Text(old.effectCaption).U32(old.effectKind).U32(old.effectOperation).U8(old.effectConfigured);
            out.Text(old.effectFile).U32(old.effectFlags).U32(old.effectLoops);
        }
        WriteExpression(out);
        out.U8(old.loop);
    }
};

// Before version 1.06 the actor's name is not written, because the old record has no field for it.
inline Command ActorCommand(int subKind, const Str& actor) {
    return {0, subKind, [=](Out& out) { out.Text(actor); }};
}
inline Command Hide(const Str& actor) {
    return ActorCommand(1, actor);
}
inline Command Show(const Str& actor) {
    return ActorCommand(2, actor);
}

// The time is given twice: as a double for the new layout and, through `waitTime`, as a float for
// the old one. The variable exists since version 2.0 and is empty after loading an older file.
inline Command Wait(const Str& actor, double seconds, const Str& variable = {}) {
    return {0,
            0,
            [=](Out& out) {
                out.Text(actor).Field("frames", false).F64(seconds);
                if (out.From(2.0f)) out.Text(out.Known(2.0f, variable, Str()));
            },
            {.waitTime = seconds}};
}

// A plain structure instead of a function, so that callers can name the few members they set. It
// converts to a Command when it is put into a Program.
struct Effect {
    Str actor{};
    Str mapFile{};
    int flags = 0;
    int loops = 1;
    double time = 1;
    int operation = 0;
    Str caption{};
    bool configured = true;

    operator Command() const {
        // The lambda must own a copy. Capturing `this` would leave it with a pointer to an Effect
        // that is often a temporary.
        const Effect e = *this;
        return {0,
                6,
                [e](Out& out) {
                    out.Text(e.actor).U32(1).U8(e.configured).Text(e.caption).Text(e.mapFile);
                    out.U32(e.flags).U32(e.loops).F64(e.time).U32(e.operation);
                },
                {.effectCaption = caption,
                 .effectKind = 1,
                 .effectOperation = operation,
                 .effectConfigured = configured,
                 .effectFile = mapFile,
                 .effectFlags = flags,
                 .effectLoops = loops}};
    }
};

inline Command ChangeText(const Str& actor, const Str& text, const Str& variable = {}) {
    return {0, 7, [=](Out& out) { out.Text(actor).Text(text).Text(variable); }};
}
inline Command ChangeImage(const Str& actor, const Str& file) {
    return {0, 8, [=](Out& out) { out.Text(actor).Text(file); }};
}
inline Command EditText(const Str& actor, const Str& variable, bool multiLine = false, int maxChars = 0,
                        int edge = 0) {
    return {0, 9, [=](Out& out) {
                out.Text(actor).U8(multiLine).Field("numeric", false).U32(maxChars).U32(edge).Text(variable);
            }};
}
/// Creates a command that moves (`subKind` 10), resizes (11) or rotates (12) an actor.
inline Command ChangePath(int subKind, const Str& actor, const Str& x, const Str& y, const Str& z,
                          bool relative) {
    return {0, subKind, [=](Out& out) {
                out.Text(actor).Text(x).Text(y).Text(z);
                // Before version 2.09, moves were always absolute, even if the file contains another value.
                if (subKind != 10 || out.From(1.96f))
                    out.U8(subKind == 10 ? out.Known(2.09f, relative, out.version < 2.09f && relative)
                                         : relative);
            }};
}
/// Creates a command for scenes. `subKind`: next (0), previous (1), jump (2), restart (3), divert (4) or
/// return (5).
inline Command Scene(int subKind, const Str& scene = {}) {
    // The old record receives the name of the scene, but its scene number stays 0.
    return {1, subKind, [=](Out& out) { out.Text(scene).Field("scene index", 0); }, {.scene = scene}};
}
/// Creates a command that ends (`subKind` 0) or restarts (1) the presentation.
inline Command EndPresentation(int subKind = 0) {
    return {2, subKind};
}
/// Creates a command for a variable. `subKind`: set (0), add (1), subtract (2), multiply (3), divide (4),
/// save (5) or load (6). Before version 1.131, the value is a number.
inline Command Variable(int subKind, const Str& name, const Str& value, const Str& source = u"(From TextBox)",
                        const Str& file = u"(No File)", int delimiter = 0xFFFF, bool overwrite = false) {
    // Stays 0 if the text does not begin with a number or the number is out of range. std::stod
    // ignores what follows a number, so "12abc" gives 12.
    double number = 0;
    try {
        number = std::stod(std::string(value.begin(), value.end()));
    } catch (const std::exception&) {
    }
    return {3,
            subKind,
            [=](Out& out) {
                out.Text(name).Field("old flag", false).Field("old value", 1).Field("second value", 0);
                // From version 1.131 on, the text is written exactly as described, even if the
                // origin stored a number. To compare with a loaded older file, spell the value as
                // the engine prints it.
                out.From(1.131f) ? out.Text(value) : out.F64(number);
                // Both alternatives of `Known` must have the same type, so the default has to be
                // turned into a Str explicitly.
                if (out.From(1.96f)) out.Text(out.Known(1.96f, source, Str(u"(From TextBox)")));
                if (out.From(2.03f)) out.U16(out.Known(2.03f, delimiter, 0xFFFF));
                out.Field("overwrite", overwrite, 2.03f, false);
                if (out.From(2.03f)) out.Text(out.Known(2.03f, file, Str(u"(No File)")));
            },
            {.value = number, .variable = name}};
}
/// Creates a command for a sound. `subKind`: play (0), stop (1) or set the volume (2).
inline Command Sound(int subKind, const Str& file, double volume = 1, bool loop = false) {
    // The type of the first argument separates this command from the actor of the same name, which
    // takes two texts. In the old record the volume uses the same field as the number of a
    // variable command.
    return {4,
            subKind,
            [=](Out& out) {
                out.Text(file).U8(loop).F64(volume);
                if (out.From(1.096f)) out.Text(u"");
            },
            {.value = volume, .sound = file, .loop = loop}};
}
// The commands of class 5, from here to PlayPresentation, set nothing in the old record. Before
// version 1.06 only their two numbers tell them apart.
inline Command DoNothing() {
    return {5, 0};
}
inline Command Execute(const Str& path, const Str& parameters = {}, int window = 0, int action = 0) {
    return {5, 1, [=](Out& out) {
                out.Text(path).Text(parameters).U32(window).U32(action);
                if (out.From(2.02f)) out.Text(u"").Text(u"");
            }};
}
inline Command PrintScreen(bool dialog) {
    return {5, 2, [=](Out& out) { out.U8(dialog); }};
}
inline Command RunScript(const Str& script, const Str& variable = {}, const Str& argument = {},
                         const Str& result = {}) {
    return {5, 3, [=](Out& out) {
                out.Text(script);
                // The order in this list is the order in the file. After loading a file older than
                // 2.02, all three are empty but still present.
                for (const Str& name : {variable, argument, result})
                    if (out.From(2.02f)) out.Text(out.Known(2.02f, name, Str()));
            }};
}
inline Command ChangeMouse(int cursor) {
    return {5, 4, [=](Out& out) { out.U32(cursor); }};
}
inline Command ShowKeyboard() {
    return {5, 5};
}
inline Command HideKeyboard() {
    return {5, 6};
}
inline Command PlayPresentation(const Str& file, bool progress = false, bool endThis = false) {
    return {5, 7, [=](Out& out) { out.Text(file).Text(u"").U8(progress).U8(endThis); }};
}
// Takes the bare number. TriggerEvent adds 0x20000 to it to form the event code under which a
// program is listed.
inline Command Trigger(int number) {
    return {6, 0, [=](Out& out) { out.U32(number); }};
}

using Program = std::vector<Command>;

// The count comes first, so an empty program still takes four bytes.
inline void WriteProgram(Out& out, const Program& program) {
    out.U32(static_cast<int64_t>(program.size()));
    for (const Command& command : program) command.Write(out);
}

/// Lists of actions, sorted by the code of the event that starts them.
using Programs = std::map<uint32_t, Program>;
// Event codes hold the kind in the upper 16 bits and the detail in the lower ones: Key('a') is
// 0x10061. A detail above 0xFFFF would run into the next kind.
constexpr uint32_t Mouse(uint32_t what) {
    return what;
}
constexpr uint32_t Key(uint32_t code) {
    return 0x10000 + code;
}
constexpr uint32_t TriggerEvent(uint32_t number) {
    return 0x20000 + number;
}
constexpr uint32_t Birth = 0x30000, MediaFinished = 0x40000, Death = 0x50000, Collision = 0x60000,
                   TextChanged = 0x70000;

inline void WritePrograms(Out& out, const Programs& programs) {
    // Before version 1.07 the chunk is absent and the programs are dropped. A newer file made from
    // such an old one has the chunk, with a count of 0.
    if (out.Before(1.07f)) return;
    out.Chunk("PGMM", [&] {
        const Programs known = out.Known(1.07f, programs, {});
        out.U32(static_cast<int64_t>(known.size()));
        // The map yields ascending codes, so mouse programs come before key programs, in whatever
        // order a test added them.
        for (const auto& [code, program] : known) {
            out.U32(code);
            WriteProgram(out, program);
        }
    });
}

// --- Paths ---

/// Appearance of an actor at a control point of its path.
struct Look {
    int flags = 0; ///< 0x4: shadow, 0x10: transparent colour
    uint32_t keyColour = 0;
    uint32_t shadowColour = 0;
    int alpha = 0;
    int shadowAlpha = 0;
    int speed = 15;
    double volume = 1;
    double rate = 1;

    void Write(Out& out) const {
        // A look has no bytes at all in these versions. Later its size varies: 102 bytes in
        // version 1.5, 214 in 1.95, 176 in 2.0 and 160 in 2.15.
        if (out.Before(1.04f)) return;
        // Uses 64 bits so that signed and unsigned members fit the same function. U32 then cuts
        // them to four bytes.
        const auto known = [&out](int64_t value, int64_t missing = 0) {
            return out.Known(1.04f, value, missing);
        };
        const auto spare = [&out] { out.Field("spare look", 0, 1.04f).Field("spare look", 0, 1.04f); };
        out.U32(known(flags)).U32(known(keyColour));
        spare();
        out.U32(known(shadowColour));
        spare();
        out.U32(known(alpha)).U32(known(shadowAlpha));
        for (const double offset : {10., 10., 0.}) out.Field("shadow offset", offset, 1.04f);
        for (int axis = 0; axis < 3; axis++) out.Field("scale", 1., 1.04f);
        out.U32(known(speed, 15));
        // Has to come before the return below, because versions from 1.04 up to 1.9 also have
        // these bytes.
        if (out.Before(1.99f)) out.Zeros(14);
        if (out.Before(1.9f)) return;
        if (out.Before(1.99f)) out.Zeros(24);
        out.F64(out.Known(1.9f, volume, 1.)).F64(out.Known(1.9f, rate, 1.));
        // Crop rectangle that contains the whole picture.
        for (const double edge : {0., 0., -65000., 1., 1., -65000.}) out.Field("crop", edge, 1.9f);
        // The flag and the zeros together fill eight bytes.
        out.Field("cropped", false, 1.9f).Zeros(7);
        if (out.Before(2.13f)) out.Zeros(16);
    }
};

struct Point {
    double x = 0; ///< centre of the object
    double y = 0;
    double z = 0;
    double width = 100;
    double height = 50;
    double seconds = 1;      ///< time until the next control point
    uint32_t properties = 0; ///< bits for the properties that this control point defines
    Look look{};
    Program program{};
};

struct Path {
    /// At least four control points. The first and the last are never reached.
    std::vector<Point> points = std::vector<Point>(4);
    // Written in all versions, but a value other than -1 needs an origin of at least 1.115.
    int endPoint = -1;
    // Number of looks written for each control point. It has to suit the type of the actor, see
    // Control.
    int states = 1;

    void Write(Out& out) const {
        out.Chunk("SPAT", [&] {
            const auto count = static_cast<int64_t>(points.size());
            // The actor only moves between the second and the last but one control point.
            const auto duration = [this](size_t i) {
                // Written as `i + 2 <` because `size() - 2` would wrap around for fewer than two
                // points. With four points of one second each, only point 1 counts and the total
                // is 1.
                return i > 0 && i + 2 < points.size() ? points[i].seconds : 0;
            };
            double total = 0;
            for (size_t i = 0; i < points.size(); i++) total += duration(i);
            // Drawn once and kept, because control points without an elasticity of their own
            // repeat it below. A second draw would give another value.
            const double elasticity = out.Vary("elasticity", 0.);
            out.Text(u"Path 01").Field("path number", 1).U32(count).F64(elasticity).F64(total);
            out.Field("keeps time", false).U32(12);
            for (int axis = 0; axis < 3; axis++) out.Field("path scale", 1.);
            out.Field("even speed", false);
            // The file stores separate lists: positions of all points, then locks, then times,
            // then looks and programs. So these loops cannot be merged.
            for (const Point& point : points) {
                out.F64(point.x).F64(point.y).F64(point.z).F64(point.width).F64(point.height).F64(0);
                for (int i = 0; i < 6; i++) out.Field("rotation", 0.);
            }
            // This flag takes four bytes, unlike most flags written through U8 or Field.
            for (size_t i = 0; i < points.size(); i++) out.U32(out.Vary("locked", false));
            for (size_t i = 0; i < points.size(); i++) {
                // Both values are drawn even if they are not written, which keeps later draws
                // equal in all versions. If the origin is older than 1.08, the point falls back to
                // the elasticity of the path.
                const bool hasOwn = out.Known(1.08f, out.Vary("has own elasticity", false), false);
                const double own = out.Vary("own elasticity", 0.);
                out.F64(duration(i));
                if (out.From(1.08f)) out.U8(hasOwn).F64(hasOwn ? own : elasticity);
            }
            out.U32(out.Known(1.115f, endPoint, -1));
            if (out.From(1.095f)) out.U32(states);
            out.Field("second path number", 0, 1.095f);
            out.U32(count);
            for (const Point& point : points) WritePoint(out, point);
        });
    }

private:
    void WritePoint(Out& out, const Point& point) const {
        out.Chunk("PEVT", [&] {
            out.U32(point.properties).U32(states);
            // The description has one look per point, so all states of a control look the same.
            for (int i = 0; i < states; i++) point.look.Write(out);
            // Old files have the program directly in this chunk; from version 1.06 on it has a
            // chunk of its own.
            if (out.Before(1.06f)) return WriteProgram(out, point.program);
            out.Chunk("PRGM", [&] { WriteProgram(out, point.program); });
        });
    }
};

// --- Actors ---

struct Actor {
    // These numbers are written to the file, which is why the gaps matter.
    enum Type {
        ImageType = 0,
        TextType,
        SoundType,
        MediaType,
        ThreedType,
        ButtonType,
        LastSceneType = 9,
        WindowType = 11,
        CheckType = 17
    };

    int type = ImageType;
    Str name{};
    Str content{}; ///< file name, or the text of a text actor
    Programs programs{};
    Path path{};
    Str comment{};
    int persistence = 0;
    int persistenceCount = 0;
    Str untilScene{};
    // Used by sounds and media only. After loading a file without this field, a sound does not
    // loop but a film does.
    bool loop = true;

    void Write(Out& out) const {
        // The type is written twice: here, before the chunk, and again inside it after the name.
        out.U32(type);
        out.Chunk("ACTR", [&] {
            WriteCommon(out);
            WriteKind(out);
            out.U32(1);
            out.Chunk("STEP", [&] {
                out.Text(u"Create").U32(0).U32(1);
                path.Write(out);
            });
            WritePrograms(out, programs);
            // Four bytes that only versions from 2.03 up to 2.12 have, 2.12 excluded. Scenes have
            // the same.
            if (out.From(2.03f) && out.Before(2.12f)) out.U32(0);
        });
    }

private:
    void WriteCommon(Out& out) const {
        out.Text(name).U32(type);
        if (out.From(1.105f))
            out.Chunk("ACPR", [&] {
                out.Text(out.Known(1.105f, comment, Str())).Field("see through", true, 1.105f);
                out.U32(out.Known(1.105f, persistence, 0)).U32(out.Known(1.105f, persistenceCount, 0));
                out.Text(out.Known(1.105f, untilScene, Str()));
            });
        // Repeats the end point that the path writes as well. Both must use the same threshold to
        // agree.
        if (out.From(1.115f)) out.U32(out.Known(1.115f, path.endPoint, -1));
        out.Field("position locked", false, 1.92f)
            .Field("no mouse", false, 2.05f)
            .Field("size locked", false, 2.06f);
    }

    void WriteKind(Out& out) const {
        // The types without a case write nothing here, so their `content` does not reach the file.
        switch (type) {
        case ImageType:
            out.Text(content).Field("crop image", false, 1.13f);
            // Reads back the flag just written, as Field does not return its value. The version
            // check is needed because without the field the last byte belongs to the file name,
            // and it may be nonzero.
            if (out.bytes.back() && out.From(1.13f))
                for (int edge = 0; edge < 4; edge++) out.Field("edge", 0.);
            out.Field("tolerance", 0, 1.9f).Field("grey", false, 1.9f).Field("animated", false, 1.99f);
            // Here the last byte is `animated`; before version 1.99 it would be `grey`.
            if (out.bytes.back() && out.From(1.99f)) {
                out.Field("loop", false).Field("ping pong", false);
                for (int frame = 0; frame < 3; frame++) out.Field("frame", 0);
            }
            out.Field("flip", false, 2.15f).Field("flip", false, 2.15f);
            break;
        case MediaType:
            out.Text(content);
            // Visible part of a film: whether it is shortened, then its start and end. Their unit is 100
            // nanoseconds, or milliseconds before version 2.07.
            out.Field("crop film", false, 1.9f);
            for (int end = 0; end < 2; end++) {
                // Drawn as 0 to 199 milliseconds in every version, so that files of different
                // versions mean the same range. 150 becomes 1,500,000 from version 2.07 on. The
                // 64-bit type makes each end eight bytes long.
                const int64_t milliseconds = out.Known(1.9f, out.Vary("range", 0), 0);
                if (out.From(1.9f)) out.Put(milliseconds * (out.Before(2.07f) ? 1 : 10'000));
            }
            if (out.From(1.9f)) out.U8(out.Known(1.9f, loop, true));
            out.Field("spare film", 1., 1.9f).Field("spare film byte", false, 2.14f);
            break;
        case SoundType:
            out.Text(content);
            if (out.From(1.91f)) out.U8(out.Known(1.91f, loop, false));
            break;
        case TextType:
        case ThreedType: out.Text(content); break;
        case ButtonType: WriteButton(out); break;
        default: break;
        }
    }

    void WriteButton(Out& out) const {
        out.Text(u"").U32(4);
        // A button always has four states here, each with the same text, although its path has
        // three looks per point.
        for (int state = 0; state < 4; state++) {
            out.Field("uses image", false).Text(u"").Text(content);
            if (out.version > 1.02f) out.Text(u"");
            // Three colours of three components. They take 36 bytes before version 1.06 and 9
            // bytes from then on.
            for (const int component : {255, 255, 255, 0, 0, 0, 47, 91, 156})
                out.Before(1.06f) ? out.U32(component) : out.U8(component);
        }
    }
};

// This function and the next ones fill the first members of Actor by position, so type, name and
// content must stay in front and in this order.
inline Actor Image(const Str& name, const Str& file) {
    return {Actor::ImageType, name, file};
}
inline Actor Text(const Str& name, const Str& text) {
    return {Actor::TextType, name, text};
}
inline Actor Sound(const Str& name, const Str& file) {
    return {Actor::SoundType, name, file};
}
inline Actor Media(const Str& name, const Str& file) {
    return {Actor::MediaType, name, file};
}
inline Actor Threed(const Str& name, const Str& file) {
    return {Actor::ThreedType, name, file};
}
inline Actor LastScene(const Str& name) {
    return {Actor::LastSceneType, name};
}
/// Creates a button, window or check box. These have three appearances at each control point, one for each
/// state of the control.
inline Actor Control(int type, const Str& name, const Str& text = {}) {
    Actor actor{type, name, text};
    actor.path.states = 3;
    return actor;
}
inline Actor Button(const Str& name, const Str& text) {
    return Control(Actor::ButtonType, name, text);
}

// --- Scenes and presentations ---

struct SceneRecord {
    Str name{};
    std::vector<Actor> actors{};
    Programs programs{};
    int endRule = 2; ///< when the scene ends: 0 at once, 1 never, 2 at a mouse click, 3 at a key
    Str comment{};
    uint32_t colour = 0;
    Str effect{};
    bool thumbnail = false;

    void Write(Out& out) const {
        out.Chunk("CHAP", [&] {
            out.Text(name);
            if (out.From(1.06f)) out.Text(out.Known(1.06f, comment, Str()));
            for (const int shift : {16, 8, 0})
                if (out.From(1.06f)) out.U8(out.Known(1.06f, colour, 0u) >> shift & 255);
            if (out.From(2.04f)) out.Text(out.Known(2.04f, effect, Str()));
            // The flag exists after version 1.0. The 32400 bytes follow only if it is set.
            if (out.version > 1.0f) out.U8(thumbnail).Zeros(thumbnail ? 32400 : 0);
            if (out.From(2.03f) && out.Before(2.12f)) out.U32(0);
            out.U32(static_cast<int64_t>(actors.size()));
            for (const Actor& actor : actors) actor.Write(out);
            WritePrograms(out, programs);
            // After loading a file older than 2.01 the rule is 0, not the default 2 of the member.
            if (out.From(2.01f)) out.U32(out.Known(2.01f, endRule, 0));
        });
    }
};

struct Presentation {
    float version = NewestVersion;
    Str fileName{};
    Str author{};
    Str comment{};
    Str company{};
    int width = 800;
    int height = 600;
    int passwordMode = 3; ///< 3: never ask for the password
    uint32_t passwordKey = 0;
    bool ignoreEscape = false;
    bool ignoreCursorKeys = false;
    bool ignoreSpaceBar = false;
    Programs programs{};
    std::map<Str, Str> scripts{};
    std::vector<SceneRecord> scenes{};
    /// Names and values. Before version 1.131, values are numbers.
    std::vector<std::pair<Str, Str>> variables{};
    uint32_t variety = 0; ///< random seed for fields of the file that this structure does not contain

    /// Returns the file that the engine must write after loading this one.
    std::vector<uint8_t> WriteLoadedAndSaved() const { return Write(Out(NewestVersion, version, variety)); }
    // Target and origin are the same here, so no value is replaced for being unknown to an older
    // origin.
    std::vector<uint8_t> Write() const { return Write(Out(version, version, variety)); }

    void Save(const std::string& path) const {
        const std::vector<uint8_t> bytes = Write();
        std::ofstream file(path, std::ios::binary);
        file.write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
        // Output is buffered, so some errors appear only at the flush. A file that could not be
        // opened also ends here, because the stream stays in its failed state.
        if (!file.flush()) throw std::runtime_error("cannot write " + path);
    }

private:
    // Takes `out` by value, so each call has its own buffer and its own draw counters.
    std::vector<uint8_t> Write(Out out) const {
        // The name changes after version 1.02, the same limit at which inner chunks get the long
        // header. The outermost header stays short in both cases.
        out.Chunk(
            out.version > 1.02f ? "VIS2" : "VISN", [&] { WriteBody(out); }, true);
        return out.bytes;
    }

    void WriteBody(Out& out) const {
        out.Text(fileName).Text(author).Text(comment).F32(out.version);
        if (out.From(1.02f)) {
            out.U32(passwordMode);
            const char text[] = "Ambrel presentation key.";
            // Mixes the text with the four key bytes in turn, lowest first. With the key
            // 0x01020304, 'A' (0x41) becomes 0x41 ^ 0x04 = 0x45, and the fifth letter uses 0x04
            // again. The terminator of the text is not written.
            for (int i = 0; i < 24; i++) out.U8(text[i] ^ (passwordKey >> i % 4 * 8 & 255));
        }
        if (out.From(1.04f)) out.Chunk("USER", [&] { WriteUser(out); });
        out.Field("spare block", 0., 2.14f).Field("spare number", 0, 2.14f);
        if (out.From(2.14f)) out.Text(u"");
        out.Field("spare byte", false, 2.14f).Field("spare byte", false, 2.14f);
        if (out.From(2.10f)) out.U8(0);
        WritePrograms(out, programs);
        if (out.From(2.03f)) {
            const auto known = out.Known(2.03f, scripts, {});
            out.U32(static_cast<int64_t>(known.size()));
            for (const auto& [name, text] : known) out.Text(name).Text(text);
        }
        out.U32(static_cast<int64_t>(scenes.size()));
        for (const SceneRecord& scene : scenes) scene.Write(out);
        // Files have no variables from version 1.12 until 1.95. `Known` handles a single
        // threshold, so target and origin are tested separately: a file of version 1.5 saved as
        // 2.15 has a list with the count 0, while one of version 1.1 keeps its variables.
        const auto hasVariables = [](float version) { return version < 1.12f || version >= 1.95f; };
        if (hasVariables(out.version)) WriteVariables(out, hasVariables(out.origin));
    }

    void WriteUser(Out& out) const {
        out.Text(author).Text(out.Known(1.04f, company, Str())).Text(comment);
        // The alternatives equal the default members, so a test that leaves the size alone expects
        // the same numbers for any origin.
        out.U32(out.Known(1.04f, width, 800)).U32(out.Known(1.04f, height, 600));
        // Drawn before the versions part, because the order in the file differs: full screen comes
        // first before version 1.08, but after the ignored keys from then on.
        const bool fullScreen = out.Vary("full screen", false), aspect = out.Vary("aspect", false),
                   screenSizes = out.Vary("screen sizes", false);
        if (out.Before(1.08f)) {
            out.U8(fullScreen).U8(aspect).U8(screenSizes);
            return;
        }
        // The default of `aspect` after loading a file without this chunk is true, although its
        // usual value is false.
        out.U8(out.Known(1.04f, aspect, true)).U8(out.Known(1.04f, screenSizes, false));
        for (const bool ignored : {ignoreEscape, ignoreCursorKeys, ignoreSpaceBar})
            out.U8(out.Known(1.08f, ignored, false));
        out.U8(out.Known(1.04f, fullScreen, false)).Field("no play control", false, 1.08f);
        for (int i = 0; i < 4; i++) out.Field("window", false, 1.108f);
        out.Field("windowed", false, 1.97f);
        if (out.From(1.97f)) out.Text(u"");
        if (out.From(2.11f)) out.U32(0);
    }

    void WriteVariables(Out& out, bool known) const {
        out.U32(known ? static_cast<int64_t>(variables.size()) : 0);
        if (!known) return;
        // Keeps the order of the description, unlike scripts, which are sorted by name.
        for (const auto& [name, value] : variables) {
            out.Text(name);
            // A text that is not a number makes std::stod throw here, and the exception leaves
            // Write and Save. The Variable command uses 0 instead. Numbers are floats here but
            // doubles in that command.
            out.From(1.131f) ? out.Text(value) : out.F32(std::stod(std::string(value.begin(), value.end())));
        }
    }
};

} // namespace fixture
