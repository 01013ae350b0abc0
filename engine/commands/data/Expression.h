#pragma once

#include "engine/host/WString.h"

namespace ambrel {

struct PlayState;
class VeltroFile;

/// Compares a variable with a value or with another variable.
struct Expression {
    enum Operator : uint32_t { Equal, NotEqual, Greater, Less, GreaterOrEqual, LessOrEqual };

    WString left = u"???";
    WString right = u"1";
    uint32_t op = Equal;
    bool rightIsVariable = false;

    /// False, with an error noted in the play state, when a variable is missing.
    bool Holds(PlayState& play) const;

    void WriteToFile(VeltroFile& file) const;
    void ReadFromFile(VeltroFile& file);

    /// "=", "!=", ">", "<", ">=", "<="; empty for an unknown operator.
    static const char* OperatorName(uint32_t op);
    friend bool operator==(const Expression&, const Expression&) = default;
};

} // namespace ambrel
