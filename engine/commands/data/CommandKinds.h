#pragma once

#include "engine/host/WString.h"

#include <compare>
#include <functional>
#include <span>
#include <variant>

namespace ambrel {

class Command;

/// Identifies a kind of command. Consists of a class, e.g. commands for actors, and a number in this class.
/// The values are stored in files.
struct CommandCode {
    uint32_t commandClass = 0;
    uint32_t subKind = 0;
    friend constexpr auto operator<=>(const CommandCode&, const CommandCode&) = default;
};

namespace command {
inline constexpr uint32_t ActorClass = 0, SceneClass = 1, PresentationClass = 2, VariableClass = 3,
                          SoundClass = 4, GlobalClass = 5, TriggerClass = 6;

inline constexpr CommandCode Wait{0, 0}, Hide{0, 1}, Show{0, 2}, RestartPath{0, 3}, MediaPlay{0, 4},
    MediaStop{0, 5}, Effect{0, 6}, ChangeText{0, 7}, ChangeImage{0, 8}, EditText{0, 9}, Move{0, 10},
    Resize{0, 11}, Rotate{0, 12}, MediaPause{0, 13}, PathPlay{0, 14}, PathPause{0, 15}, Time{0, 16};
inline constexpr CommandCode NextScene{1, 0}, PreviousScene{1, 1}, JumpToScene{1, 2}, RestartScene{1, 3},
    DivertToScene{1, 4}, ReturnFromScene{1, 5};
inline constexpr CommandCode EndPresentation{2, 0}, RestartPresentation{2, 1};
inline constexpr CommandCode Set{3, 0}, Add{3, 1}, Subtract{3, 2}, Multiply{3, 3}, Divide{3, 4}, Save{3, 5},
    Load{3, 6};
inline constexpr CommandCode PlaySound{4, 0}, StopSound{4, 1}, SoundVolume{4, 2};
inline constexpr CommandCode DoNothing{5, 0}, Execute{5, 1}, PrintScreen{5, 2}, RunScript{5, 3},
    ChangeMouse{5, 4}, ShowKeyboard{5, 5}, HideKeyboard{5, 6}, PlayPresentation{5, 7};
inline constexpr CommandCode Trigger{6, 0};
} // namespace command

/// The values that a command can have. Each kind of command has some of them.
enum class CommandField : uint8_t {
    ActorName,
    InFrames,
    Amount,
    VariableName,
    NewText,
    ImageFile,
    MultiLine,
    Numeric,
    MaxChars,
    Alignment,
    XVariable,
    YVariable,
    ZVariable,
    Relative,
    EffectKind,
    Configured,
    Caption,
    AlphaMapFile,
    FadeFlags,
    Loops,
    Time,
    Operation,
    SceneName,
    SceneIndex,
    OldFlag,
    OldValueA,
    OldValueB,
    ValueText,
    SourceVariable,
    Delimiter,
    Overwrite,
    FileName,
    FileVariable,
    Loop,
    Volume,
    ExtraText,
    ScriptName,
    ScriptVariable,
    ArgumentVariable,
    ResultVariable,
    Path,
    Parameters,
    WindowMode,
    Action,
    PathVariable,
    SpareText,
    ShowDialog,
    Cursor,
    ShowProgressBar,
    EndThisPresentation,
    TriggerNumber,
};

using CommandValue = std::variant<int64_t, double, WString>;

/// How a value is stored in files.
enum class StoredAs : uint8_t { Text, Byte, Word, Unsigned, Signed, Double };

/// What the text in a field is: the name of an actor, a scene and so on, or nothing special.
enum class Names : uint8_t {
    Nothing,
    Actor,
    Scene,
    Variable,
    Script,
    /// A file that the command needs.
    File,
    /// Another presentation, which the command plays.
    Presentation,
    /// A document, an internet address or another text. When it is saved, names of files in it are converted,
    /// e.g. to relative ones.
    Document
};

/// Function that is called for each name in a command. `what` says what has this name, e.g. an actor. The
/// function may change the name.
using NameVisitor = std::function<void(Names what, WString& name)>;

/// A NameVisitor that replaces one name by another. Used when e.g. an actor was renamed.
struct Renaming {
    Names what;
    const WString& from;
    const WString& to;

    void operator()(Names named, WString& name) const {
        if (named == what && name == from) name = to;
    }
};

struct CommandFieldInfo {
    CommandField field;
    StoredAs type = StoredAs::Text;
    Names names = Names::Nothing;
    /// The first version of the file format that contains this field.
    float since = 0;
    double number = 0;
    const char16_t* text = u"";

    /// True if the text in this field may contain file names.
    bool MayMentionFiles() const {
        return type == StoredAs::Text && (names == Names::Nothing || names == Names::Document);
    }
    CommandValue Default() const;
};

/// The name of a command in the editor's menu.
struct MenuName {
    /// The name, e.g. "Wait", or "Media/Play" in the submenu Media. Empty if the command is in no menu.
    const char* text;
    /// Text that the button of the menu shows after the author has chosen this command. If it is empty, the
    /// button shows the name without the submenu.
    const char* chosen;

    constexpr MenuName(const char* text, const char* chosen = "") : text(text), chosen(chosen) {}
};

/// All properties of a kind of command, e.g. its fields. The functions that execute commands are in
/// engine/commands/run.
struct CommandKind {
    CommandCode code;
    MenuName menuName;
    /// Kinds of commands with the same number have the same fields. The editor can change one into another
    /// and keep the values.
    int typeNumber;
    std::span<const CommandFieldInfo> fields;
    /// Function that returns a description of the command for lists and reports.
    WString (*describe)(const Command&);
    /// The words for this kind of command in its description. The function `describe` adds e.g. the name of
    /// the actor.
    const char* wording = "";
    /// Sub-folder for the file of this command in a published package.
    const char* publishFolder = "";
    /// The types of actors for which this command can be used, as bits.
    uint32_t actorTypes = 0xFFFFFFFF;
};

std::span<const CommandKind> CommandKinds();

/// Returns null if no kind of command has this code.
const CommandKind* FindCommandKind(CommandCode code);

} // namespace ambrel
