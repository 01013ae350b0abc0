#include "engine/commands/data/Variables.h"

#include "engine/commands/data/ProgramMap.h"
#include "engine/host/UniqueName.h"
#include "engine/host/files/VeltroFile.h"

#include <algorithm>
#include <charconv>
#include <optional>

namespace ambrel {

namespace {

constexpr const char* BuiltInNames[] = {
    "3D_Active",    "CPU_Speed",       "Current_Version", "Install_Path", "Time",         "ShortTime",
    "Date",         "ShortDate",       "Scene_Time",      "MouseX",       "MouseY",       "CanvasWidth",
    "CanvasHeight", "KeyboardShowing", "Random",          "CPU_Type",     "TotalMemory",  "FreeMemory",
    "OS",           "GFXCard",         "TotalVideoMem",   "TotalAGPMem",  "FreeVideoMem", "FreeAGPMem",
    "CurrentRes",   "SysToSysTime",    "SysToVidTime",    "SysToAGPTime", "AGPToSysTime", "AGPToVidTime",
    "AGPToAGPTime", "VidToSysTime",    "VidToVidTime",    "VidToAGPTime"};

BuiltInVariableReader readBuiltIn = nullptr;

// Files older than this version contain the values of variables as numbers, not as texts.
constexpr float TextValues = 1.131f;

} // namespace

int BuiltInVariableCount() {
    return static_cast<int>(std::size(BuiltInNames));
}
const char* BuiltInVariableName(int index) {
    return BuiltInNames[index];
}
void SetBuiltInVariableReader(BuiltInVariableReader reader) {
    readBuiltIn = reader;
}

bool Variable::IsNumber() const {
    return !Name().IsEmpty() && Name() == initialValue_ && variables::IsVariableNumber(Name());
}

WString Variable::GetValue() const {
    if (!IsBuiltIn()) return value_;
    return readBuiltIn ? readBuiltIn(builtIn_) : WString();
}

WString Variable::ShownValue() const {
    return IsComputed() ? variables::WithoutTrailingZeros(GetValue()) : GetValue();
}

void Variable::SetValue(const WString& text, bool isComputed) {
    if (IsBuiltIn()) return;
    value_ = text;
    isComputed_ = isComputed;
}
void Variable::SetInitialValue(const WString& text) {
    if (!IsBuiltIn()) initialValue_ = text;
}

void Variable::WriteToFile(VeltroFile& file) const {
    file.WriteString(Name());
    file.WriteString(file.context.ConvertFileNamesInText(initialValue_));
}

void Variable::ReadFromFile(VeltroFile& file) {
    SetName(file.ReadString());
    initialValue_ = file.context.IsVersionAtLeast(TextValues)
                        ? file.ReadString()
                        : variables::WithoutTrailingZeros(WString(file.Read<float>()));
}

Variables::Variables() {
    for (int i = 0; i < BuiltInVariableCount(); i++)
        list_.Append(std::unique_ptr<Variable>(new Variable(BuiltInNames[i], i)));
}

Variable* Variables::FindVariableByName(const WString& name, const Variable* skip) const {
    Variable* first = list_.Find(name);
    if (!first || first != skip) return first;
    const auto& all = list_.All();
    const auto other = std::ranges::find_if(
        all, [&](const auto& variable) { return variable.get() != skip && variable->Name() == name; });
    return other == all.end() ? nullptr : other->get();
}

Variable* Variables::FindTypedVariable(const WString& name, bool withBuiltIns, const Variable* skip) const {
    Variable* exact = FindVariableByName(name, skip);
    if (exact && (withBuiltIns || !exact->IsBuiltIn())) return exact;
    const auto& all = list_.All();
    const auto similar = std::ranges::find_if(all, [&, lowered = name.Lowered()](const auto& variable) {
        return variable.get() != skip && !variable->IsBuiltIn() && variable->Name().Lowered() == lowered;
    });
    return similar == all.end() ? nullptr : similar->get();
}

int Variables::AddVariable(const WString& name, bool makeNew) {
    return AddVariable(Variable(name), makeNew);
}

int Variables::AddVariable(Variable variable, bool makeNew) {
    if (makeNew)
        variable.SetName(list_.UnusedName(variable.Name()));
    else if (const int taken = IndexOf(variable.Name()); taken >= 0)
        return taken;
    list_.Append(std::make_unique<Variable>(std::move(variable)));
    return Count() - 1;
}

bool Variables::RenameVariable(int index, const WString& name) {
    Variable& variable = (*this)[index];
    if (variable.IsBuiltIn() || FindVariableByName(name, &variable)) return false;
    variable.SetName(name);
    return true;
}

void Variables::DeleteVariable(int index) {
    if (index >= BuiltInVariableCount() && index < Count()) list_.Take(index);
}

void Variables::DestroyList() {
    while (Count() > BuiltInVariableCount()) list_.Take(Count() - 1);
}

void Variables::ResetVariables() {
    for (const auto& variable : list_.All()) variable->Reset();
}

void Variables::AddMissingVariables(const Program& program) {
    const auto add = [this](const WString& name) {
        if (!list_.Find(name)) AddVariable(name, true);
    };
    for (const Command& command : program) {
        const WString& target = command.Text(CommandField::VariableName);
        const bool chosen = !target.IsEmpty() && target != u"???";
        if (command.IsOfClass(command::VariableClass) && chosen) add(target);
        if (command.conditionMode != ConditionMode::If || command.conditionKind != ConditionKind::Expression)
            continue;
        const Expression& expression = command.expression;
        if (IsValidVariableName(expression.left)) add(expression.left);
        // The right side may be a value, such as Paris, instead of a variable.
        if (expression.rightIsVariable && IsValidVariableName(expression.right)) add(expression.right);
    }
}

namespace variables {

namespace {

// Calls `compute` with the two values if both are numbers. Returns false if they are not.
template <typename Compute>
bool WithNumbers(const WString& a, const WString& b, Compute compute) {
    double left = 0, right = 0;
    if (!EvalNumberFromText(a, left) || !EvalNumberFromText(b, right)) return false;
    compute(left, right);
    return true;
}

constexpr std::u16string_view Digits = u"0123456789";

/// True if the number has two decimals, like most prices.
bool HasCents(const WString& number) {
    return number.Length() > 3 && number[number.Length() - 3] == u'.';
}

/// Returns the result of a calculation as text, normally with three decimals. If `a` or `b` seems to be a
/// price, e.g. 3.10, the third decimal is left out if it is 0.
WString ResultText(double result, const WString& a, const WString& b) {
    WString text(result);
    if ((HasCents(a) || HasCents(b)) && text.EndsWith(u"0")) text.Erase(text.Length() - 1);
    return text;
}

/// True if the whole text is one number. An empty text counts as 0.
bool IsCompleteNumber(const WString& text) {
    const std::string bytes = text.ToUtf8();
    const char* end = bytes.data() + bytes.size();
    double number = 0;
    return text.IsEmpty() || std::from_chars(bytes.data(), end, number).ptr == end;
}

/// True for the same number with different separators, e.g. 20,250 and 20.250. The viewer may type a comma
/// where the author has written a point.
bool DifferOnlyInSeparators(WString a, WString b) {
    a.ReplaceAll(u",", u".");
    b.ReplaceAll(u",", u".");
    return a == b && IsVariableNumber(a);
}

/// True for a time such as 9:30, 09:30 or 09:30:15.
bool IsTimeOfDay(const WString& text) {
    std::u16string form = text.Utf16Text();
    std::ranges::replace_if(
        form, [](char16_t unit) { return Digits.find(unit) != Digits.npos; }, u'0');
    return form == u"0:00" || form == u"00:00" || form == u"0:00:00" || form == u"00:00:00";
}

/// A date with slashes, e.g. 12/24 or 12/24/26. The order of the members determines which date is earlier.
struct Date {
    int year = 0; ///< 0 if the text contains no year
    int month = 0;
    int day = 0;
    auto operator<=>(const Date&) const = default;
};

/// Returns nothing if the text is not a date of the form month/day or month/day/year.
std::optional<Date> ParseDate(std::u16string_view text) {
    Date date;
    for (int* number : {&date.month, &date.day, &date.year}) {
        const size_t end = text.find(u'/');
        const std::u16string_view digits = text.substr(0, end);
        const bool isYear = number == &date.year;
        if (digits.size() != 2 && digits.size() != (isYear ? 4 : 1)) return {};
        if (digits.find_first_not_of(Digits) != digits.npos) return {};
        *number = WString(digits).ToInt();
        if (isYear && digits.size() == 2) *number += *number < 69 ? 2000 : 1900;
        if (end == text.npos) return number == &date.month ? std::nullopt : std::optional(date);
        text.remove_prefix(end + 1);
    }
    return {};
}

/// Returns the digits of a whole number without the separators between its thousands. Returns an empty text
/// if `number` is anything else.
std::u16string JoinThousands(std::u16string_view number, char16_t separator) {
    std::u16string digits(number.substr(0, number.find(separator)));
    if (digits.empty()) return {};
    number.remove_prefix(digits.size());
    for (; number.size() > 3 && number.front() == separator; number.remove_prefix(4))
        digits += number.substr(1, 3);
    const bool isNumber = number.empty() && digits.find_first_not_of(Digits) == digits.npos;
    return isNumber ? digits : std::u16string();
}

/// Removes the first group of digits from the text, with everything before it. Returns the number that the
/// digits stand for, or -1 if there is none.
double TakeDigits(std::u16string_view& text) {
    text.remove_prefix(std::min(text.find_first_of(Digits), text.size()));
    const std::u16string_view group = text.substr(0, text.find_first_not_of(Digits));
    text.remove_prefix(group.size());
    return group.empty() ? -1 : WString(group).ToDouble();
}

/// Compares two texts that contain several numbers, e.g. dates. The first numbers that differ determine the
/// result.
int CompareDigits(std::u16string_view a, std::u16string_view b) {
    while (true) {
        const double left = TakeDigits(a), right = TakeDigits(b);
        if (left != right) return left > right ? 1 : -1;
        if (left < 0) return 0;
    }
}

} // namespace

bool IsVariableNumber(const WString& text) {
    return text.View().find_first_not_of(u"0123456789.-") == std::u16string_view::npos;
}

bool EvalNumberFromText(const WString& text, double& out) {
    if (!IsVariableNumber(text)) return false;
    out = text.ToDouble();
    return true;
}

void AddValues(WString& a, const WString& b) {
    if (!WithNumbers(a, b, [&](double left, double right) { a = ResultText(left + right, a, b); })) a += b;
}

void SubtractValues(WString& a, const WString& b) {
    WithNumbers(a, b, [&](double left, double right) { a = ResultText(left - right, a, b); });
}

void MultiplyValues(WString& a, const WString& b) {
    WithNumbers(a, b, [&](double left, double right) { a = ResultText(left * right, a, b); });
}

void DivideValues(WString& a, const WString& b) {
    WithNumbers(a, b, [&](double left, double right) {
        a = ResultText(NearlyEqual(left, 0) ? 0.0 : NearlyEqual(right, 0) ? right : left / right, a, b);
    });
}

WString WithDecimalPoint(const WString& value) {
    std::u16string_view number = value.View();
    const std::u16string_view sign = number.substr(0, number.starts_with(u'-') ? 1 : 0);
    number.remove_prefix(sign.size());
    if (number.find(u',') == number.npos) return value;
    const size_t last = number.find_last_of(u",.");
    std::u16string_view whole = number.substr(0, last), decimals = number.substr(last + 1);
    const bool hasDecimals = decimals.size() != 3 || whole == u"0" || number.find(u'.') != number.npos;
    if (!hasDecimals) whole = number;
    const std::u16string digits = JoinThousands(whole, hasDecimals && number[last] == u',' ? u'.' : u',');
    const bool isNumber =
        !digits.empty() && !decimals.empty() && decimals.find_first_not_of(Digits) == decimals.npos;
    if (!isNumber) return value;
    WString result = WString(sign) + digits;
    return hasDecimals ? result + u"." + decimals : result;
}

WString WithoutTrailingZeros(const WString& value) {
    const size_t point = value.Find(u'.');
    if (point == WString::npos || point == 0 || value.Length() != point + 4 || !IsVariableNumber(value))
        return value;
    const size_t last = value.View().find_last_not_of(u'0');
    const WString shown = value.Substring(0, last == point ? point : last + 1);
    return shown == u"-0" ? WString(u"0") : shown;
}

int CompareValues(const WString& one, const WString& other) {
    const WString left = one.Trimmed(), right = other.Trimmed();
    if (DifferOnlyInSeparators(left, right)) return 0;
    const WString a = WithDecimalPoint(left), b = WithDecimalPoint(right);
    int order = 0;
    const bool numbers = WithNumbers(a, b, [&order](double first, double second) {
        order = NearlyEqual(first, second) ? 0 : first > second ? 1 : -1;
    });
    // Some texts only begin with a number, e.g. dates or results such as 2-1. If these numbers are equal,
    // compare the rest of the texts.
    if (numbers && order == 0 && !(IsCompleteNumber(a) && IsCompleteNumber(b)))
        return CompareDigits(WithoutTrailingZeros(a).View(), WithoutTrailingZeros(b).View());
    if (numbers) return order;
    if (IsTimeOfDay(a) && IsTimeOfDay(b)) return CompareDigits(a.View(), b.View());
    std::optional<Date> first = ParseDate(a.View()), second = ParseDate(b.View());
    if (first && second) {
        if (first->year == 0 || second->year == 0) first->year = second->year = 0;
        return first == second ? 0 : first > second ? 1 : -1;
    }
    return a == b ? 0 : a > b ? 1 : -1;
}

bool AreValuesEqual(const WString& one, const WString& other) {
    const WString a = one.Trimmed(), b = other.Trimmed();
    if (IsTimeOfDay(a) && IsTimeOfDay(b)) {
        const auto withoutSeconds = [](const WString& time) {
            return time.Substring(0, time.Find(u':') + 3);
        };
        const WString left = withoutSeconds(a), right = withoutSeconds(b);
        if ((left == a) != (right == b)) return CompareValues(left, right) == 0;
    }
    return CompareValues(a, b) == 0;
}

} // namespace variables

} // namespace ambrel
