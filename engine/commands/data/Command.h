#pragma once

#include "engine/commands/data/CommandKinds.h"
#include "engine/commands/data/Expression.h"

#include <optional>
#include <vector>

namespace ambrel {

enum class ConditionMode : uint32_t { None, Until, While, If };

/// Every kind but Expression asks for the state of an actor.
enum class ConditionKind : uint32_t {
    Pressed,
    Released,
    Highlighted,
    Expression,
    MediaPlaying,
    PathPlaying,
    EffectPlaying
};

/// One action of a program, as plain data: which kind, under which condition, with which values.
/// Copies are independent; what the command does when it runs is the CommandRunner's.
class Command {
public:
    ConditionMode conditionMode = ConditionMode::None;
    ConditionKind conditionKind = ConditionKind::Pressed;
    Expression expression;
    /// The actor whose state the condition asks for.
    WString targetName;

    explicit Command(const CommandKind& kind);
    /// Nothing for a code that names no command.
    static std::optional<Command> Make(CommandCode code);

    CommandCode Code() const { return kind_->code; }
    const CommandKind& Kind() const { return *kind_; }
    bool Is(CommandCode code) const { return kind_->code == code; }
    bool IsOfClass(uint32_t commandClass) const { return kind_->code.commandClass == commandClass; }
    bool IsRepeating() const {
        return conditionMode == ConditionMode::Until || conditionMode == ConditionMode::While;
    }

    /// Becomes another kind; the condition stays, and so do the values that both kinds have.
    void ChangeKind(const CommandKind& kind);

    bool Has(CommandField field) const { return FindValue(field) != nullptr; }
    /// A field that this kind lacks reads as 0 or as an empty text, and is not set.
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

    /// Whether the command can act on an actor of this type code.
    bool CanActOn(int actorType) const;

    void VisitNames(const NameVisitor& visit);

    /// The command's line in lists and reports, with GUI text markup.
    WString Description() const { return ConditionText() + kind_->describe(*this); }
    WString ConditionText() const;

    /// What a published package must hold for this command.
    std::vector<WString> FilesToPublish() const;

    void WriteToFile(VeltroFile& file) const;
    /// Nothing for an empty slot or an unknown kind, of which no more than the code is read.
    static std::optional<Command> NewFromFile(VeltroFile& file);

    size_t MemoryUse() const;
    friend bool operator==(const Command&, const Command&) = default;

private:
    const CommandValue* FindValue(CommandField field) const;
    void ReadFromFile(VeltroFile& file);

    const CommandKind* kind_;
    std::vector<CommandValue> values_; // one for each field of the kind
};

} // namespace ambrel
