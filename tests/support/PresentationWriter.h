#pragma once

#include <cstdint>
#include <cstring>
#include <fstream>
#include <functional>
#include <map>
#include <string>
#include <type_traits>
#include <vector>

/// Makes presentation files of any version from a short description:
///
///     fixture::Presentation show;
///     show.scenes = {{.name = u"Intro", .actors = {fixture::Text(u"Title", u"Hello")}}};
///     show.scenes[0].programs[fixture::Key('a')] = {fixture::Hide(u"Title")};
///     show.Save("intro.vzn");
///
/// It knows the format from its description alone and shares no code with the engine's readers and writers,
/// so that neither can hide a mistake of the other.
namespace fixture {

using Str = std::u16string;

/// What the engine writes; older ones it only reads.
inline constexpr float NewestVersion = 2.15f;

/// Bytes in the layout of one file version.
class Out {
public:
    explicit Out(float version = NewestVersion) : version(version) {}

    const float version;
    std::vector<uint8_t> bytes;

    bool From(float first) const { return version >= first; }
    bool Before(float first) const { return version < first; }

    template <typename T>
    Out& Put(T value) {
        static_assert(std::is_arithmetic_v<T>);
        const size_t at = bytes.size();
        bytes.resize(at + sizeof(T));
        std::memcpy(&bytes[at], &value, sizeof(T));
        return *this;
    }
    Out& U8(int value) { return Put(static_cast<uint8_t>(value)); }
    Out& U16(int value) { return Put(static_cast<uint16_t>(value)); }
    Out& U32(int64_t value) { return Put(static_cast<uint32_t>(value)); }
    Out& F32(double value) { return Put(static_cast<float>(value)); }
    Out& F64(double value) { return Put(value); }
    Out& Text(const Str& text) {
        U32(static_cast<int64_t>(text.size()));
        for (const char16_t unit : text) U16(unit);
        return *this;
    }
    Out& Zeros(size_t count) {
        bytes.resize(bytes.size() + count);
        return *this;
    }

    /// Chunks up to version 1.02 have short headers; so has the outermost of every file.
    template <typename Body>
    void Chunk(const char* id, Body body, bool outermost = false) {
        for (int i = 3; i >= 0; i--) U8(id[i]);
        const size_t sizeAt = bytes.size();
        Zeros(8);
        if (!outermost && version > 1.02f) Zeros(12);
        body();
        const uint64_t size = bytes.size() - sizeAt - 8;
        std::memcpy(&bytes[sizeAt], &size, sizeof(size));
    }
};

// Commands

struct Condition {
    enum Mode { None, Until, While, If };
    enum Kind { Pressed, Released, Highlighted, Expression, MediaPlaying, PathPlaying, EffectPlaying };

    int mode = None;
    int kind = Pressed;
    Str left{}; ///< the variable; of other kinds than Expression, the actor
    int op = 0; ///< = != > < >= <=
    Str right = u"1";
    bool rightIsVariable = false;
};

/// What the one record of all commands held before version 1.06.
struct OldValues {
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

/// The numbers are those that the file holds; actor commands had others before versions 1.9 and 2.0.
struct Command {
    int commandClass = 0;
    int subKind = 0;
    std::function<void(Out&)> fields = [](Out&) {};
    OldValues old{};
    Condition condition{};

    Command When(Condition how) const {
        Command command = *this;
        command.condition = std::move(how);
        return command;
    }

    void Write(Out& out) const {
        out.U32(commandClass).U32(subKind);
        if (out.Before(1.06f)) return WriteOld(out);
        out.U32(condition.mode).U32(condition.kind);
        WriteExpression(out);
        fields(out);
    }

private:
    void WriteExpression(Out& out) const {
        out.Text(condition.left).Text(condition.right).U32(condition.op);
        if (out.From(1.98f)) out.U8(condition.rightIsVariable);
    }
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

inline Command ActorCommand(int subKind, const Str& actor) {
    return {0, subKind, [=](Out& out) { out.Text(actor); }};
}
inline Command Hide(const Str& actor) {
    return ActorCommand(1, actor);
}
inline Command Show(const Str& actor) {
    return ActorCommand(2, actor);
}

inline Command Wait(const Str& actor, double seconds, const Str& variable = {}) {
    return {0,
            0,
            [=](Out& out) {
                out.Text(actor).U8(0).F64(seconds);
                if (out.From(2.0f)) out.Text(variable);
            },
            {.waitTime = seconds}};
}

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
    return {0, 9,
            [=](Out& out) { out.Text(actor).U8(multiLine).U8(0).U32(maxChars).U32(edge).Text(variable); }};
}
/// Move (10), resize (11) or rotate (12).
inline Command ChangePath(int subKind, const Str& actor, const Str& x, const Str& y, const Str& z,
                          bool relative) {
    return {0, subKind, [=](Out& out) {
                out.Text(actor).Text(x).Text(y).Text(z);
                if (subKind != 10 || out.From(1.96f)) out.U8(relative);
            }};
}
/// Next (0), previous (1), jump (2), restart (3), divert (4) or return (5).
inline Command Scene(int subKind, const Str& scene = {}) {
    return {1, subKind, [=](Out& out) { out.Text(scene).U32(0); }, {.scene = scene}};
}
/// End (0) or restart (1).
inline Command EndPresentation(int subKind = 0) {
    return {2, subKind};
}
/// Set (0), add, subtract, multiply, divide, save (5) or load (6). Before version 1.131 the value is a
/// number.
inline Command Variable(int subKind, const Str& name, const Str& value, const Str& source = u"(From TextBox)",
                        const Str& file = u"(No File)", int delimiter = 0xFFFF) {
    double number = 0;
    try {
        number = std::stod(std::string(value.begin(), value.end()));
    } catch (const std::exception&) {
    }
    return {3,
            subKind,
            [=](Out& out) {
                out.Text(name).U8(0).U32(1).U32(0);
                out.From(1.131f) ? out.Text(value) : out.F64(number);
                if (out.From(1.96f)) out.Text(source);
                if (out.From(2.03f)) out.U16(delimiter).U8(0).Text(file);
            },
            {.value = number, .variable = name}};
}
/// Play (0), stop (1) or volume (2).
inline Command Sound(int subKind, const Str& file, double volume = 1, bool loop = false) {
    return {4,
            subKind,
            [=](Out& out) {
                out.Text(file).U8(loop).F64(volume);
                if (out.From(1.096f)) out.Text(u"");
            },
            {.value = volume, .sound = file, .loop = loop}};
}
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
                if (out.From(2.02f)) out.Text(variable).Text(argument).Text(result);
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
inline Command Trigger(int number) {
    return {6, 0, [=](Out& out) { out.U32(number); }};
}

using Program = std::vector<Command>;

inline void WriteProgram(Out& out, const Program& program) {
    out.U32(static_cast<int64_t>(program.size()));
    for (const Command& command : program) command.Write(out);
}

/// Programs by event code.
using Programs = std::map<uint32_t, Program>;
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
    if (out.Before(1.07f)) return;
    out.Chunk("PGMM", [&] {
        out.U32(static_cast<int64_t>(programs.size()));
        for (const auto& [code, program] : programs) {
            out.U32(code);
            WriteProgram(out, program);
        }
    });
}

// Paths

/// How an actor looks at a point.
struct Look {
    int flags = 0; ///< 0x4 shadow, 0x10 transparent colour
    uint32_t keyColour = 0;
    uint32_t shadowColour = 0;
    int alpha = 0;
    int shadowAlpha = 0;
    int speed = 15;
    double volume = 1;
    double rate = 1;

    void Write(Out& out) const {
        if (out.Before(1.04f)) return;
        out.U32(flags)
            .U32(keyColour)
            .U32(0)
            .U32(0)
            .U32(shadowColour)
            .U32(0)
            .U32(0)
            .U32(alpha)
            .U32(shadowAlpha);
        out.F64(10).F64(10).F64(0).F64(1).F64(1).F64(1).U32(speed);
        if (out.Before(1.99f)) out.Zeros(14);
        if (out.Before(1.9f)) return;
        if (out.Before(1.99f)) out.Zeros(24);
        out.F64(volume).F64(rate);
        out.F64(0).F64(0).F64(-65000).F64(1).F64(1).F64(-65000).Zeros(8); // crop: the whole picture
        if (out.Before(2.13f)) out.Zeros(16);
    }
};

struct Point {
    double x = 0; ///< of the object's centre
    double y = 0;
    double z = 0;
    double width = 100;
    double height = 50;
    double seconds = 1;      ///< to the next point
    uint32_t properties = 0; ///< bits of what the point defines
    Look look{};
    Program program{};
};

struct Path {
    /// The first and the last point are never reached; at least four.
    std::vector<Point> points = std::vector<Point>(4);
    int endPoint = -1;
    int states = 1;

    void Write(Out& out) const {
        out.Chunk("SPAT", [&] {
            const auto count = static_cast<int64_t>(points.size());
            double total = 0;
            for (size_t i = 1; i + 2 < points.size(); i++) total += points[i].seconds;
            out.Text(u"Path 01").U32(1).U32(count).F64(0).F64(total).U8(0);
            out.U32(12).F64(1).F64(1).F64(1).U8(0);
            for (const Point& point : points) {
                out.F64(point.x).F64(point.y).F64(point.z).F64(point.width).F64(point.height).F64(0);
                for (int i = 0; i < 6; i++) out.F64(0);
            }
            out.Zeros(4 * points.size());
            for (const Point& point : points) {
                out.F64(point.seconds);
                if (out.From(1.08f)) out.U8(0).F64(0);
            }
            out.U32(endPoint);
            if (out.From(1.095f)) out.U32(states).U32(0);
            out.U32(count);
            for (const Point& point : points) WritePoint(out, point);
        });
    }

private:
    void WritePoint(Out& out, const Point& point) const {
        out.Chunk("PEVT", [&] {
            out.U32(point.properties).U32(states);
            for (int i = 0; i < states; i++) point.look.Write(out);
            if (out.Before(1.06f)) return WriteProgram(out, point.program);
            out.Chunk("PRGM", [&] { WriteProgram(out, point.program); });
        });
    }
};

// Actors

struct Actor {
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
    Str content{}; ///< the file's name, or the text
    Programs programs{};
    Path path{};
    Str comment{};
    int persistence = 0;
    int persistenceCount = 0;
    Str untilScene{};
    int pathEndPoint = -1;
    bool loop = true;

    void Write(Out& out) const {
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
            if (out.From(2.03f) && out.Before(2.12f)) out.U32(0);
        });
    }

private:
    void WriteCommon(Out& out) const {
        out.Text(name).U32(type);
        if (out.From(1.105f))
            out.Chunk("ACPR", [&] {
                out.Text(comment).U8(1).U32(persistence).U32(persistenceCount).Text(untilScene);
            });
        if (out.From(1.115f)) out.U32(pathEndPoint);
        if (out.From(1.92f)) out.U8(0);
        if (out.From(2.05f)) out.U8(0);
        if (out.From(2.06f)) out.U8(0);
    }

    void WriteKind(Out& out) const {
        switch (type) {
        case ImageType:
            out.Text(content);
            if (out.From(1.13f)) out.U8(0);
            if (out.From(1.9f)) out.U32(0).U8(0);
            if (out.From(1.99f)) out.U8(0);
            if (out.From(2.15f)) out.U8(0).U8(0);
            break;
        case MediaType:
            out.Text(content);
            if (out.From(1.9f)) out.U8(0).Zeros(16).U8(loop).F64(1);
            if (out.From(2.14f)) out.U8(0);
            break;
        case SoundType:
            out.Text(content);
            if (out.From(1.91f)) out.U8(loop);
            break;
        case TextType:
        case ThreedType: out.Text(content); break;
        case ButtonType: WriteButton(out); break;
        default: break;
        }
    }

    void WriteButton(Out& out) const {
        out.Text(u"").U32(4);
        for (int state = 0; state < 4; state++) {
            out.U8(0).Text(u"").Text(content);
            if (out.version > 1.02f) out.Text(u"");
            for (const int component : {255, 255, 255, 0, 0, 0, 47, 91, 156})
                out.Before(1.06f) ? out.U32(component) : out.U8(component);
        }
    }
};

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
/// Buttons, windows and check boxes have three looks at each point.
inline Actor Control(int type, const Str& name, const Str& text = {}) {
    Actor actor{type, name, text};
    actor.path.states = 3;
    return actor;
}
inline Actor Button(const Str& name, const Str& text) {
    return Control(Actor::ButtonType, name, text);
}

// Scenes and the whole

struct SceneRecord {
    Str name{};
    std::vector<Actor> actors{};
    Programs programs{};
    int endRule = 2; ///< 0 at once, 1 never, 2 mouse button, 3 key
    Str comment{};
    uint32_t colour = 0;
    Str effect{};
    bool thumbnail = false;

    void Write(Out& out) const {
        out.Chunk("CHAP", [&] {
            out.Text(name);
            if (out.From(1.06f))
                out.Text(comment).U8(colour >> 16 & 255).U8(colour >> 8 & 255).U8(colour & 255);
            if (out.From(2.04f)) out.Text(effect);
            if (out.version > 1.0f) out.U8(thumbnail).Zeros(thumbnail ? 32400 : 0);
            if (out.From(2.03f) && out.Before(2.12f)) out.U32(0);
            out.U32(static_cast<int64_t>(actors.size()));
            for (const Actor& actor : actors) actor.Write(out);
            WritePrograms(out, programs);
            if (out.From(2.01f)) out.U32(endRule);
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
    int passwordMode = 3; ///< never asked for
    uint32_t passwordKey = 0;
    bool ignoreEscape = false;
    bool ignoreCursorKeys = false;
    bool ignoreSpaceBar = false;
    Programs programs{};
    std::map<Str, Str> scripts{};
    std::vector<SceneRecord> scenes{};
    std::vector<std::pair<Str, Str>> variables{}; ///< before version 1.131 their values are numbers

    std::vector<uint8_t> Write() const {
        Out out(version);
        out.Chunk(
            version > 1.02f ? "VIS2" : "VISN", [&] { WriteBody(out); }, true);
        return out.bytes;
    }

    void Save(const std::string& path) const {
        const std::vector<uint8_t> bytes = Write();
        std::ofstream file(path, std::ios::binary);
        file.write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
        if (!file.flush()) throw std::runtime_error("cannot write " + path);
    }

private:
    void WriteBody(Out& out) const {
        out.Text(fileName).Text(author).Text(comment).F32(version);
        if (out.From(1.02f)) {
            out.U32(passwordMode);
            const char text[] = "Ambrel presentation key.";
            for (int i = 0; i < 24; i++) out.U8(text[i] ^ (passwordKey >> i % 4 * 8 & 255));
        }
        if (out.From(1.04f)) out.Chunk("USER", [&] { WriteUser(out); });
        if (out.From(2.14f)) out.Zeros(8 + 4 + 4 + 2);
        if (out.From(2.10f)) out.U8(0);
        WritePrograms(out, programs);
        if (out.From(2.03f)) {
            out.U32(static_cast<int64_t>(scripts.size()));
            for (const auto& [name, text] : scripts) out.Text(name).Text(text);
        }
        out.U32(static_cast<int64_t>(scenes.size()));
        for (const SceneRecord& scene : scenes) scene.Write(out);
        if (out.Before(1.12f) || out.From(1.95f)) WriteVariables(out);
    }

    void WriteUser(Out& out) const {
        out.Text(author).Text(company).Text(comment).U32(width).U32(height);
        if (out.Before(1.08f)) {
            out.U8(0).U8(0).U8(0);
            return;
        }
        out.U8(0).U8(0).U8(ignoreEscape).U8(ignoreCursorKeys).U8(ignoreSpaceBar).U8(0).U8(0);
        if (out.From(1.108f)) out.Zeros(4);
        if (out.From(1.97f)) out.U8(0).Text(u"");
        if (out.From(2.11f)) out.U32(0);
    }

    void WriteVariables(Out& out) const {
        out.U32(static_cast<int64_t>(variables.size()));
        for (const auto& [name, value] : variables) {
            out.Text(name);
            out.From(1.131f) ? out.Text(value) : out.F32(std::stod(std::string(value.begin(), value.end())));
        }
    }
};

} // namespace fixture
