#pragma once

#include "engine/host/WString.h"

#include <compare>
#include <functional>
#include <span>
#include <variant>

namespace ambrel {

class Command;

/// Identifies a kind of command by its class (actor, scene, presentation, variable, sound, global, trigger)
/// and its number in this class. Used in files and in the editor's menu.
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

/// The values of commands. Different kinds of commands use the same field for the same purpose.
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

/// What a text value refers to. Used when renaming, publishing and creating reports.
enum class Names : uint8_t {
    Nothing,
    Actor,
    Scene,
    Variable,
    Script,
    /// A file that must exist when the command runs.
    File,
    /// Another presentation. It is searched for when the command runs.
    Presentation,
    /// A document, address or other text. It is stored exactly as the author typed it.
    Document
};

/// Function that is called for each name of another object in a command, always in the same order. It may
/// change the name.
using NameVisitor = std::function<void(Names what, WString& name)>;

/// A NameVisitor that updates references after an object was renamed.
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
    /// The first file version that contains the field, or NotStored.
    float since = 0;
    double number = 0;
    const char16_t* text = u"";

    static constexpr float NotStored = 1e9f;
    /// True if the text may contain file names, among other text.
    bool MayMentionFiles() const {
        return type == StoredAs::Text && (names == Names::Nothing || names == Names::Document);
    }
    CommandValue Default() const;
};

/// The name of a command in the editor's menu.
struct MenuName {
    /// A slash separates submenu and name. Empty if the command is in no menu.
    const char* text;
    /// Text on the menu's button after the command was chosen, if it differs from `text`.
    const char* chosen;

    constexpr MenuName(const char* text, const char* chosen = "") : text(text), chosen(chosen) {}
};

/// Describes a kind of command: everything that is needed to read, write, copy, rename, publish and edit it.
/// The code that executes commands is in engine/commands/run.
struct CommandKind {
    CommandCode code;
    MenuName menuName;
    /// Kinds of commands with the same number have the same fields, so the editor can change one into the
    /// other.
    int typeNumber;
    std::span<const CommandFieldInfo> fields;
    /// Returns the description for lists and reports, without the condition.
    WString (*describe)(const Command&);
    /// Text used by `describe`. It is needed because several kinds of commands share one function.
    const char* wording = "";
    /// Folder of the published package in which the command's file is stored.
    const char* publishFolder = "";
    /// Bit mask of the actor types that the command can be used with.
    uint32_t actorTypes = 0xFFFFFFFF;
};

std::span<const CommandKind> CommandKinds();

/// Returns null if the code is invalid.
const CommandKind* FindCommandKind(CommandCode code);

} // namespace ambrel
