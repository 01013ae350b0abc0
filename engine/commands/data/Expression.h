#pragma once

#include "engine/host/WString.h"

namespace ambrel {

struct PlayState;
class VeltroFile;

/// A comparison of a variable with a value or another variable, e.g. "points > 3".
struct Expression {
    enum Operator : uint32_t { Equal, NotEqual, Greater, Less, GreaterOrEqual, LessOrEqual };

    WString left = u"???";
    WString right = u"1";
    uint32_t op = Equal;
    bool rightIsVariable = false;

    /// Returns the result of the comparison. If a variable does not exist, returns false and reports an error
    /// to `play`.
    bool IsExpressionTrue(PlayState& play) const;

    void WriteToFile(VeltroFile& file) const;
    void ReadFromFile(VeltroFile& file);

    /// Returns "=", "!=", ">", "<", ">=" or "<=", or an empty text if the operator is invalid.
    static const char* OperatorName(uint32_t op);
    friend bool operator==(const Expression&, const Expression&) = default;
};

} // namespace ambrel
