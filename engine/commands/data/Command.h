#pragma once

#include "engine/commands/data/CommandKinds.h"
#include "engine/commands/data/Expression.h"

#include <optional>
#include <vector>

namespace ambrel {

enum class ConditionMode : uint32_t { None, Until, While, If };

/// What the condition of a command tests: an expression, or the state of an actor.
enum class ConditionKind : uint32_t {
    Pressed,
    Released,
    Highlighted,
    Expression,
    MediaPlaying,
    PathPlaying,
    EffectPlaying
};

/// A command in a list of commands, with its condition and the values that the author has chosen. Commands
/// are executed by class CommandRunner.
class Command {
public:
    ConditionMode conditionMode = ConditionMode::None;
    ConditionKind conditionKind = ConditionKind::Pressed;
    Expression expression;
    /// Name of the actor whose state the condition tests.
    WString targetName;

    explicit Command(const CommandKind& kind);
    /// Creates a command of the given kind. Returns nothing if there is no such kind.
    static std::optional<Command> Make(CommandCode code);

    CommandCode Code() const { return kind_->code; }
    const CommandKind& Kind() const { return *kind_; }
    bool Is(CommandCode code) const { return kind_->code == code; }
    bool IsOfClass(uint32_t commandClass) const { return kind_->code.commandClass == commandClass; }
    bool IsRepeating() const {
        return conditionMode == ConditionMode::Until || conditionMode == ConditionMode::While;
    }

    /// Changes the kind of this command. The condition is kept. The values are kept if both kinds have the
    /// same fields. Otherwise, only the name of the actor is kept, if both kinds are for actors.
    void ChangeCommandKind(const CommandKind& kind);

    bool Has(CommandField field) const { return FindValue(field) != nullptr; }
    /// These functions return the value of a field. If this kind of command does not have the field, they
    /// return 0 or an empty text.
    int64_t Number(CommandField field) const;
    double Real(CommandField field) const;
    bool Flag(CommandField field) const { return Number(field) != 0; }
    const WString& Text(CommandField field) const;
    /// Changes the value of a field. Does nothing if this kind of command does not have the field.
    void Set(CommandField field, const CommandValue& value);
    void Set(CommandField field, const WString& text) { Set(field, CommandValue(text)); }
    void Set(CommandField field, const char16_t* text) { Set(field, CommandValue(WString(text))); }
    void Set(CommandField field, double number) { Set(field, CommandValue(number)); }
    void Set(CommandField field, int64_t number) { Set(field, CommandValue(number)); }
    void Set(CommandField field, int number) { Set(field, int64_t{number}); }

    /// True if the command can be used with actors of this type.
    bool CanActOn(int actorType) const;

    /// Calls `visit` for each name in the command. If the condition compares a variable with a number or
    /// text, also calls it for this value, with Names::Nothing, so that undo can restore it.
    void VisitReferencedNames(const NameVisitor& visit);

    /// Returns a description of the command for lists and reports, with formatting codes.
    WString Description() const { return ConditionText() + kind_->describe(*this); }
    WString ConditionText() const;

    /// Returns the files that the command needs in a published presentation.
    std::vector<WString> FilesToPublish() const;

    void WriteToFile(VeltroFile& file) const;
    /// Reads a command from a file. If its kind is unknown, returns nothing, and has only read the number of
    /// the kind.
    static std::optional<Command> NewFromFile(VeltroFile& file);

    size_t MemoryUse() const;
    friend bool operator==(const Command&, const Command&) = default;

private:
    const CommandValue* FindValue(CommandField field) const;
    void ReadFromFile(VeltroFile& file);

    const CommandKind* kind_;
    // The values of the command, in the order of the fields in `kind_`.
    std::vector<CommandValue> values_;
};

} // namespace ambrel
