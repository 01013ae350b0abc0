#pragma once

#include "engine/commands/data/CommandKinds.h"
#include "engine/commands/data/Expression.h"

#include <optional>
#include <vector>

namespace ambrel {

enum class ConditionMode : uint32_t { None, Until, While, If };

/// What the condition of a command tests. All kinds except Expression test the state of an actor.
enum class ConditionKind : uint32_t {
    Pressed,
    Released,
    Highlighted,
    Expression,
    MediaPlaying,
    PathPlaying,
    EffectPlaying
};

/// A command that the author has added to a list of commands. Contains its kind, condition and values, but no
/// code to execute it, see CommandRunner.
class Command {
public:
    ConditionMode conditionMode = ConditionMode::None;
    ConditionKind conditionKind = ConditionKind::Pressed;
    Expression expression;
    /// The actor that the condition tests.
    WString targetName;

    explicit Command(const CommandKind& kind);
    /// Returns nothing if no kind of command has this code.
    static std::optional<Command> Make(CommandCode code);

    CommandCode Code() const { return kind_->code; }
    const CommandKind& Kind() const { return *kind_; }
    bool Is(CommandCode code) const { return kind_->code == code; }
    bool IsOfClass(uint32_t commandClass) const { return kind_->code.commandClass == commandClass; }
    bool IsRepeating() const {
        return conditionMode == ConditionMode::Until || conditionMode == ConditionMode::While;
    }

    /// Changes the kind of this command. Its condition stays unchanged, and so do all values that the old and
    /// the new kind have in common.
    void ChangeCommandKind(const CommandKind& kind);

    bool Has(CommandField field) const { return FindValue(field) != nullptr; }
    /// The functions that read a field return 0 or an empty text if the command does not have the field. In
    /// this case, Set() does nothing.
    int64_t Number(CommandField field) const;
    double Real(CommandField field) const;
    bool Flag(CommandField field) const { return Number(field) != 0; }
    const WString& Text(CommandField field) const;
    void Set(CommandField field, const CommandValue& value);
    void Set(CommandField field, const WString& text) { Set(field, CommandValue(text)); }
    void Set(CommandField field, const char16_t* text) { Set(field, CommandValue(WString(text))); }
    void Set(CommandField field, double number) { Set(field, CommandValue(number)); }
    void Set(CommandField field, int64_t number) { Set(field, CommandValue(number)); }
    void Set(CommandField field, int number) { Set(field, int64_t{number}); }

    /// True if the command can be used with actors of this type.
    bool CanActOn(int actorType) const;

    void VisitReferencedNames(const NameVisitor& visit);

    /// Returns the description of the command for lists and reports, with markup.
    WString Description() const { return ConditionText() + kind_->describe(*this); }
    WString ConditionText() const;

    /// Returns the files that must be published with this command.
    std::vector<WString> FilesToPublish() const;

    void WriteToFile(VeltroFile& file) const;
    /// Reads a command. If its kind is unknown, returns nothing. In this case, only the code of the command
    /// has been read from the file.
    static std::optional<Command> NewFromFile(VeltroFile& file);

    size_t MemoryUse() const;
    friend bool operator==(const Command&, const Command&) = default;

private:
    const CommandValue* FindValue(CommandField field) const;
    void ReadFromFile(VeltroFile& file);

    const CommandKind* kind_;
    // The values of the command, one for each field of its kind.
    std::vector<CommandValue> values_;
};

} // namespace ambrel
