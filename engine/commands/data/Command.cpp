#include "engine/commands/data/Command.h"

#include "engine/commands/data/Variables.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/host/files/FileTypes.h"
#include "engine/host/files/Files.h"
#include "engine/host/files/VeltroFile.h"
#include "engine/host/log/Log.h"

#include <utility>

namespace ambrel {

namespace {

// Shown instead of an invalid condition, e.g. from a damaged file.
constexpr const char* Unknown = "???";

const char* NameOf(ConditionMode mode) {
    switch (mode) {
    case ConditionMode::None: return "None";
    case ConditionMode::Until: return "Until";
    case ConditionMode::While: return "While";
    case ConditionMode::If: return "If";
    }
    return Unknown;
}

const char* NameOf(ConditionKind kind) {
    switch (kind) {
    case ConditionKind::Pressed: return "Pressed";
    case ConditionKind::Released: return "Released";
    case ConditionKind::Highlighted: return "Highlighted";
    case ConditionKind::Expression: return "Expression";
    case ConditionKind::MediaPlaying: return "Media Playing";
    case ConditionKind::PathPlaying: return "Path Playing";
    case ConditionKind::EffectPlaying: return "Effect Playing";
    }
    return Unknown;
}

// Files older than this version contain the values of variables as numbers, not as texts.
constexpr float TextValues = 1.131f;

CommandValue ReadValue(const CommandFieldInfo& info, VeltroFile& file) {
    if (info.field == CommandField::ValueText && !file.context.IsVersionAtLeast(TextValues))
        return variables::WithoutTrailingZeros(WString(file.Read<double>()));
    switch (info.type) {
    case StoredAs::Text: return file.ReadString();
    case StoredAs::Byte: return int64_t{file.Read<uint8_t>()};
    case StoredAs::Word: return int64_t{file.Read<uint16_t>()};
    case StoredAs::Unsigned: return int64_t{file.Read<uint32_t>()};
    case StoredAs::Signed: return int64_t{file.Read<int32_t>()};
    case StoredAs::Double: return file.Read<double>();
    }
    return {};
}

void WriteValue(const CommandFieldInfo& info, const CommandValue& value, VeltroFile& file) {
    const auto number = [&] { return std::get<int64_t>(value); };
    switch (info.type) {
    case StoredAs::Text: file.WriteString(std::get<WString>(value)); break;
    case StoredAs::Byte: file.Write(static_cast<uint8_t>(number())); break;
    case StoredAs::Word: file.Write(static_cast<uint16_t>(number())); break;
    case StoredAs::Unsigned: file.Write(static_cast<uint32_t>(number())); break;
    case StoredAs::Signed: file.Write(static_cast<int32_t>(number())); break;
    case StoredAs::Double: file.Write(std::get<double>(value)); break;
    }
}

// In older files, some actor commands have other numbers. Converts such a number to the present one.
void RenumberOldCode(CommandCode& code, const RecordContext& context) {
    if (code.commandClass != command::ActorClass) return;
    uint32_t& kind = code.subKind;
    if (!context.IsVersionAtLeast(1.9f)) {
        if (kind >= 7 && kind <= 10) kind += 6;
    } else if (!context.IsVersionAtLeast(2.0f)) {
        if (kind >= 11 && kind <= 14) kind += 2;
    }
}

// Returns the caption that is saved for an effect. The caption contains the name of a file, which may get
// another name when the presentation is published.
WString StoredCaption(const Command& command, const RecordContext& context) {
    const auto published = context.storedNames.find(command.Text(CommandField::AlphaMapFile));
    const int64_t operation = command.Number(CommandField::Operation);
    if (published == context.storedNames.end() || (operation != 0 && operation != 6))
        return command.Text(CommandField::Caption);
    return (operation == 0 ? u"CrossFade.Create " : u"CrossFade.Change ") + published->second;
}

// Returns the text that is saved for the command "Change Text". If it is an absolute file path, or if its
// letters are filled with a picture, it contains the file name that is used in the saved presentation.
WString StoredNewText(const WString& text, const RecordContext& context) {
    const auto stored = [&context](const WString& name) {
        const WString changed = context.FileNameToStore(name);
        return changed == name ? name : WithSlashes(changed);
    };
    const WString whole = IsAbsolutePath(text) ? stored(text) : text;
    return whole == text ? RenameTextures(text, stored) : whole;
}

} // namespace

Command::Command(const CommandKind& kind) : kind_(&kind) {
    values_.reserve(kind.fields.size());
    for (const CommandFieldInfo& info : kind.fields) values_.push_back(info.Default());
}

std::optional<Command> Command::Make(CommandCode code) {
    const CommandKind* kind = FindCommandKind(code);
    return kind ? std::optional<Command>(*kind) : std::nullopt;
}

void Command::ChangeCommandKind(const CommandKind& kind) {
    Command changed(kind);
    if (kind.typeNumber == kind_->typeNumber) {
        changed.values_ = values_;
    } else if (IsOfClass(command::ActorClass) && kind.code.commandClass == command::ActorClass) {
        changed.Set(CommandField::ActorName, Text(CommandField::ActorName));
    }
    kind_ = &kind;
    values_ = std::move(changed.values_);
}

const CommandValue* Command::FindValue(CommandField field) const {
    for (size_t i = 0; i < values_.size(); i++)
        if (kind_->fields[i].field == field) return &values_[i];
    return nullptr;
}

int64_t Command::Number(CommandField field) const {
    const CommandValue* value = FindValue(field);
    const int64_t* number = value ? std::get_if<int64_t>(value) : nullptr;
    return number ? *number : 0;
}

double Command::Real(CommandField field) const {
    const CommandValue* value = FindValue(field);
    const double* number = value ? std::get_if<double>(value) : nullptr;
    return number ? *number : static_cast<double>(Number(field));
}

const WString& Command::Text(CommandField field) const {
    static const WString Empty;
    const CommandValue* value = FindValue(field);
    const WString* text = value ? std::get_if<WString>(value) : nullptr;
    return text ? *text : Empty;
}

void Command::Set(CommandField field, const CommandValue& value) {
    auto* own = const_cast<CommandValue*>(FindValue(field));
    if (!own) return;
    if (own->index() == value.index()) {
        *own = value;
    } else if (auto* real = std::get_if<double>(own); real && std::holds_alternative<int64_t>(value)) {
        *real = static_cast<double>(std::get<int64_t>(value));
    }
}

bool Command::CanActOn(int actorType) const {
    return actorType >= 0 && actorType < 32 && (kind_->actorTypes >> actorType & 1) != 0;
}

void Command::VisitReferencedNames(const NameVisitor& visit) {
    for (size_t i = 0; i < values_.size(); i++)
        if (const Names what = kind_->fields[i].names; what != Names::Nothing)
            visit(what, std::get<WString>(values_[i]));
    visit(Names::Actor, targetName);
    visit(Names::Variable, expression.left);
    visit(expression.rightIsVariable ? Names::Variable : Names::Nothing, expression.right);
}

WString Command::ConditionText() const {
    WString text = u"|S0101080808";
    if (conditionMode == ConditionMode::None && conditionKind == ConditionKind::Pressed) return text;
    text << u"|B|Cffff00( " << NameOf(conditionMode) << u" ";
    if (conditionKind == ConditionKind::Expression)
        text << PlainTextToMarkup(expression.left.IsEmpty() ? Expression().left : expression.left) << u" "
             << Expression::OperatorName(expression.op) << u" " << PlainTextToMarkup(expression.right);
    else
        text << NameOf(conditionKind);
    return text << u" )|Cffffff|b ";
}

std::vector<WString> Command::FilesToPublish() const {
    const bool isOfPlayingSound = Is(command::StopSound) || Is(command::SoundVolume);
    const bool isWithoutMap =
        Is(command::Effect) && !(Flag(CommandField::Configured) && Number(CommandField::EffectKind) == 1);
    std::vector<WString> files;
    if (isOfPlayingSound || isWithoutMap) return files;
    for (const CommandFieldInfo& info : kind_->fields) {
        const WString& name = Text(info.field);
        if (info.names == Names::File && !name.IsEmpty() && name != TemplateName) files.push_back(name);
    }
    return files;
}

void Command::WriteToFile(VeltroFile& file) const {
    file.Write(Code().commandClass);
    file.Write(Code().subKind);
    file.Write(conditionMode);
    file.Write(conditionKind);
    // The file format has no field for the actor that the condition tests. Save its name as the left side of
    // the expression, which such a condition does not use.
    Expression stored = expression;
    if (conditionKind != ConditionKind::Expression) stored.left = targetName;
    stored.WriteToFile(file);

    for (size_t i = 0; i < values_.size(); i++) {
        const CommandFieldInfo& info = kind_->fields[i];
        CommandValue value = values_[i];
        if (info.names == Names::File)
            value = file.context.FileNameToStore(std::get<WString>(value));
        else if (info.names == Names::Presentation)
            value = file.context.PresentationNameToStore(std::get<WString>(value));
        else if (info.field == CommandField::FileName)
            value = file.context.VariablesFileNameToStore(std::get<WString>(value));
        else if (info.field == CommandField::NewText)
            value = StoredNewText(std::get<WString>(value), file.context);
        else if (info.MayMentionFiles())
            value = file.context.ConvertFileNamesInText(std::get<WString>(value));
        if (info.field == CommandField::Caption) value = StoredCaption(*this, file.context);
        WriteValue(info, value, file);
    }
}

std::optional<Command> Command::NewFromFile(VeltroFile& file) {
    CommandCode code;
    file.Read(code.commandClass);
    file.Read(code.subKind);
    RenumberOldCode(code, file.context);
    std::optional<Command> command = Make(code);
    if (command) command->ReadFromFile(file);
    return command;
}

void Command::ReadFromFile(VeltroFile& file) {
    file.Read(conditionMode);
    file.Read(conditionKind);
    expression.ReadFromFile(file);
    if (conditionKind != ConditionKind::Expression) targetName = std::exchange(expression.left, {});

    for (size_t i = 0; i < values_.size(); i++) {
        const CommandFieldInfo& info = kind_->fields[i];
        if (!file.context.IsVersionAtLeast(info.since)) continue;
        CommandValue& value = values_[i];
        value = ReadValue(info, file);
        if (info.names == Names::File || info.names == Names::Presentation)
            value = WithoutQuotes(std::get<WString>(value));
    }

    if (Text(CommandField::SourceVariable) == u"(From SpinBox)")
        Set(CommandField::SourceVariable, u"(From TextBox)");
    // Older files say that the movement is relative, although it is always absolute.
    if (Is(command::Move) && !file.context.IsVersionAtLeast(2.09f)) Set(CommandField::Relative, 0);
}

size_t Command::MemoryUse() const {
    size_t size = sizeof(Command) + values_.size() * sizeof(CommandValue);
    for (const CommandValue& value : values_)
        if (const WString* text = std::get_if<WString>(&value)) size += text->Length() * sizeof(char16_t);
    return size;
}

} // namespace ambrel
