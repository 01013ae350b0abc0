#pragma once

#include "engine/host/NamedList.h"

#include <memory>
#include <set>
#include <vector>

namespace ambrel {

class Program;
class VeltroFile;

/// A named text that a presentation computes with. Built-in ones tell about the machine, the clock and the
/// playing presentation; they can be read, nothing else.
class Variable : public Named {
public:
    explicit Variable(const WString& name) : Named(name) {}

    bool IsBuiltIn() const { return builtIn_ >= 0; }
    /// A number that stands where a command wants the name of a variable. It has that name and that value, so
    /// commands need no other form for it, and authors do not see it among their variables.
    bool IsNumber() const;
    WString GetValue() const;
    /// The value as people read it: computed numbers have three decimals, whether they need them or not. What
    /// somebody has typed stays as he wanted it.
    WString ShownValue() const;
    void SetValue(const WString& text, bool isComputed = false);
    /// The value at the start of every play, and the only one that is stored.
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
    int builtIn_ = -1; // row in the list of built-in variables
    bool isComputed_ = false;
};

/// The variables of one presentation, the built-in ones first: no variable of a presentation can hide them.
class Variables {
public:
    Variables();

    int Count() const { return list_.Count(); }
    Variable& operator[](int index) const { return *list_.All().at(index); }
    Variable* FindVariableByName(const WString& name, const Variable* skip = nullptr) const;
    /// -1 for none of that name.
    int IndexOf(const WString& name) const { return list_.IndexOf(list_.Find(name)); }

    /// With `makeNew`, a name in use is changed into a free one; without, the variable of that name is taken.
    int AddVariable(const WString& name, bool makeNew);
    int AddVariable(Variable variable, bool makeNew);
    /// False when the name is taken or belongs to a built-in variable.
    bool RenameVariable(int index, const WString& name);
    void DeleteVariable(int index);
    void DestroyList();
    void ResetVariables();

    /// Makes the variables that the commands name and that are missing, with empty values.
    void AddMissing(const Program& program);

private:
    NamedList<Variable> list_;
};

/// Built-in variables, in the order of the variable list. Their values come from higher up: whoever knows the
/// screen and the playing presentation sets the reader at start-up.
int BuiltInVariableCount();
const char* BuiltInVariableName(int index);
using BuiltInVariableReader = WString (*)(int index);
void SetBuiltInVariableReader(BuiltInVariableReader reader);

/// Values are texts that count as numbers when they hold only digits, "." and "-".
namespace variables {
bool IsVariableNumber(const WString& text);
bool EvalNumberFromText(const WString& text, double& out);
void AddValues(WString& a, const WString& b);
void SubtractValues(WString& a, const WString& b);
void MultiplyValues(WString& a, const WString& b);
void DivideValues(WString& a, const WString& b);
/// Without the zeros at the end of a computed number.
WString ShownNumber(const WString& value);
/// -1, 0 or 1.
int CompareValues(const WString& a, const WString& b);
} // namespace variables

} // namespace ambrel
