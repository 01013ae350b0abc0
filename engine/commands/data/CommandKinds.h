#pragma once

#include "engine/host/WString.h"

#include <compare>
#include <functional>
#include <span>
#include <variant>

namespace ambrel {

class Command;

/// What a command does: a class (actor, scene, presentation, variable, sound, global, trigger) and a kind
/// within it. Stored files and the editor's menu use the numbers.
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

/// Names of the values that commands hold. A name means the same in every kind that has it.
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

/// How a field stands in a file.
enum class StoredAs : uint8_t { Text, Byte, Word, Unsigned, Signed, Double };

/// What a text names. Renaming, publishing and reports go by it.
enum class Names : uint8_t {
    Nothing,
    Actor,
    Scene,
    Variable,
    Script,
    File,         ///< that the command cannot do without
    Presentation, ///< which is looked for when it shall play
    Document      ///< or an address or anything else: the name stays as the author has written it
};

/// Hears each name by which somebody calls something else, always in the same order, and may change it.
using NameVisitor = std::function<void(Names what, WString& name)>;

/// Something gets another name, and whoever names it follows.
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
    /// The first file version that holds the field; NotStored for one that no file holds.
    float since = 0;
    double number = 0;
    const char16_t* text = u"";

    static constexpr float NotStored = 1e9f;
    /// Whether it holds a text in which the names of files may stand, among others.
    bool MayMentionFiles() const {
        return type == StoredAs::Text && (names == Names::Nothing || names == Names::Document);
    }
    CommandValue Default() const;
};

/// The name of a kind in the editor's menu of commands.
struct MenuName {
    const char* text;   ///< "Path/Play" stands in a submenu, a kind without a name in none
    const char* chosen; ///< on the menu's button, behind the class, where that says it in other words

    constexpr MenuName(const char* text, const char* chosen = "") : text(text), chosen(chosen) {}
};

/// One row of the table of command kinds: all that reading, writing, copying, renaming, publishing, reports
/// and the editor's menu need to know. What a command does when it runs stands in engine/commands/run.
struct CommandKind {
    CommandCode code;
    MenuName menuName;
    /// Kinds with equal numbers share their fields, so that the editor may turn one into the other in place.
    int typeNumber;
    std::span<const CommandFieldInfo> fields;
    /// The text of the command's row in lists and reports, without the condition in front.
    WString (*describe)(const Command&);
    /// What `describe` says of this kind, where several kinds share the function.
    const char* wording = "";
    /// The folder of a published package that takes the command's file.
    const char* publishFolder = "";
    /// Type codes of the actors that the command can act on, as a bit mask.
    uint32_t actorTypes = 0xFFFFFFFF;
};

std::span<const CommandKind> CommandKinds();

/// Null for a code that names no command.
const CommandKind* FindCommandKind(CommandCode code);

} // namespace ambrel
