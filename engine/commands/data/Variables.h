#pragma once

#include "engine/host/NamedList.h"

#include <memory>
#include <set>
#include <vector>

namespace ambrel {

class Program;
class VeltroFile;

/// A variable of a presentation. Its value is a text, which commands can change. If it is a number, they can
/// also calculate with it.
///
/// Built-in variables cannot be changed. They contain e.g. the time.
class Variable : public Named {
public:
    explicit Variable(const WString& name) : Named(name) {}

    bool IsBuiltIn() const { return builtIn_ >= 0; }
    /// True if the name is a number. If the author types a number where a command expects a variable, a
    /// variable with this name and value is created. The editor does not list it.
    bool IsNumber() const;
    WString GetValue() const;
    /// Returns the value as it is shown to viewers. Calculated numbers are shown without zeros at the end of
    /// their decimals.
    WString ShownValue() const;
    void SetValue(const WString& text, bool isComputed = false);
    /// The value at the start of the presentation. The presentation file contains only this value, not the
    /// present one.
    const WString& InitialValue() const { return initialValue_; }
    void SetInitialValue(const WString& text);
    void Reset() { SetValue(initialValue_); }
    bool IsComputed() const { return IsBuiltIn() || isComputed_; }

    void WriteToFile(VeltroFile& file) const;
    void ReadFromFile(VeltroFile& file);

private:
    friend class Variables;
    Variable(const WString& name, int builtIn) : Named(name), builtIn_(builtIn) {}

    WString value_;
    WString initialValue_;
    // Index in the list of built-in variables. -1 if this variable is not built in.
    int builtIn_ = -1;
    bool isComputed_ = false;
};

/// The variables of a presentation. Built-in variables are at the beginning of the list. If another variable
/// has the same name, the built-in one is found first.
class Variables {
public:
    Variables();

    int Count() const { return list_.Count(); }
    Variable& operator[](int index) const { return *list_.All().at(index); }
    Variable* FindVariableByName(const WString& name, const Variable* skip = nullptr) const;
    /// Returns the variable that the author means with a typed name, or null if there is none. Prefers the
    /// exact name, but also finds the author's own variables in any letter case. A built-in variable needs
    /// its exact name, and is never returned if `withBuiltIns` is false.
    Variable* FindTypedVariable(const WString& name, bool withBuiltIns, const Variable* skip = nullptr) const;
    /// Returns the position of the variable in the list, or -1 if there is none with this name.
    int IndexOf(const WString& name) const { return list_.IndexOf(list_.Find(name)); }

    /// Adds a variable and returns its index. If the name already exists, the result depends on `makeNew`: If
    /// it is true, the new variable gets another name. If it is false, the index of the existing variable is
    /// returned.
    int AddVariable(const WString& name, bool makeNew);
    int AddVariable(Variable variable, bool makeNew);
    /// Returns false if another variable already has this name.
    bool RenameVariable(int index, const WString& name);
    void DeleteVariable(int index);
    void DestroyList();
    void ResetVariables();

    /// Adds the variables that are named in commands for variables or in "If" conditions, but that do not
    /// exist yet. Their values are empty.
    void AddMissingVariables(const Program& program);

private:
    NamedList<Variable> list_;
};

/// Returns the number of built-in variables.
int BuiltInVariableCount();
const char* BuiltInVariableName(int index);
using BuiltInVariableReader = WString (*)(int index);
void SetBuiltInVariableReader(BuiltInVariableReader reader);

/// Functions for the values of variables. A value is a text. It counts as a number if it consists only of
/// digits, "." and "-".
namespace variables {
bool IsVariableNumber(const WString& text);
bool EvalNumberFromText(const WString& text, double& out);
void AddValues(WString& a, const WString& b);
void SubtractValues(WString& a, const WString& b);
void MultiplyValues(WString& a, const WString& b);
void DivideValues(WString& a, const WString& b);
/// Returns a number such as 3,40 or 1,250.00 with a decimal point and without separators between thousands.
/// Returns other texts unchanged. Actions and conditions call this before they use a value as a number.
///
/// A comma before exactly three digits separates thousands, except after a lone 0, as in 0,250.
WString WithDecimalPoint(const WString& value);
/// Returns a calculated number without zeros at the end of its decimals.
WString WithoutTrailingZeros(const WString& value);
/// Returns -1 if `a` is less than `b`, 0 if they are equal, and 1 if `a` is greater. Ignores blanks before
/// and after both values, because nobody sees them.
int CompareValues(const WString& a, const WString& b);
/// True if both values are equal. If only one of two times of day has seconds, ignores them. Therefore, 12:00
/// is equal to all times from 12:00:00 to 12:00:59.
bool AreValuesEqual(const WString& a, const WString& b);
} // namespace variables

} // namespace ambrel
