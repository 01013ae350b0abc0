#pragma once

#include "engine/host/NamedList.h"

#include <memory>
#include <set>
#include <vector>

namespace ambrel {

class Program;
class VeltroFile;

/// A variable of a presentation. Its value is a text, which commands can change and use for calculations.
/// Built-in variables are read-only. They contain information about the machine, the time and the playing
/// presentation.
class Variable : public Named {
public:
    explicit Variable(const WString& name) : Named(name) {}

    bool IsBuiltIn() const { return builtIn_ >= 0; }
    /// True if the name is a number. Such a variable has its name as value. It is created if the author types
    /// a number where a command expects a variable, and is hidden in the editor.
    bool IsNumber() const;
    WString GetValue() const;
    /// Returns the value for display, without unnecessary decimals of calculated numbers. Typed values stay
    /// unchanged.
    WString ShownValue() const;
    void SetValue(const WString& text, bool isComputed = false);
    /// The value at the start of the presentation. Only this value is saved.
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
    // Index in the list of built-in variables, or -1.
    int builtIn_ = -1;
    bool isComputed_ = false;
};

/// The variables of a presentation. Built-in variables come first, so a variable with the same name cannot
/// hide them.
class Variables {
public:
    Variables();

    int Count() const { return list_.Count(); }
    Variable& operator[](int index) const { return *list_.All().at(index); }
    Variable* FindVariableByName(const WString& name, const Variable* skip = nullptr) const;
    /// Returns -1 if there is no such variable.
    int IndexOf(const WString& name) const { return list_.IndexOf(list_.Find(name)); }

    /// Adds a variable and returns its index. If the name already exists and `makeNew` is true, the new
    /// variable gets another name. If `makeNew` is false, returns the index of the existing variable.
    int AddVariable(const WString& name, bool makeNew);
    int AddVariable(Variable variable, bool makeNew);
    /// Returns false if the name is already in use.
    bool RenameVariable(int index, const WString& name);
    void DeleteVariable(int index);
    void DestroyList();
    void ResetVariables();

    /// Adds all missing variables that the commands refer to, with empty values.
    void AddMissingVariables(const Program& program);

private:
    NamedList<Variable> list_;
};

/// Number of built-in variables. Their values come from the function set with SetBuiltInVariableReader.
int BuiltInVariableCount();
const char* BuiltInVariableName(int index);
using BuiltInVariableReader = WString (*)(int index);
void SetBuiltInVariableReader(BuiltInVariableReader reader);

/// Functions for the values of variables. Values are texts. They count as numbers if they consist only of
/// digits, "." and "-".
namespace variables {
bool IsVariableNumber(const WString& text);
bool EvalNumberFromText(const WString& text, double& out);
void AddValues(WString& a, const WString& b);
void SubtractValues(WString& a, const WString& b);
void MultiplyValues(WString& a, const WString& b);
void DivideValues(WString& a, const WString& b);
/// Returns a calculated number without trailing zeros.
WString WithoutTrailingZeros(const WString& value);
/// Returns -1 if `a` is less than `b`, 0 if they are equal, and 1 if `a` is greater.
int CompareValues(const WString& a, const WString& b);
} // namespace variables

} // namespace ambrel
