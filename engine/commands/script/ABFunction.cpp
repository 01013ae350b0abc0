#include "engine/commands/script/ABFunction.h"

#include <algorithm>

namespace ambrel {

bool ABFunction::ParseArguments(std::span<WString> values) {
    if (std::ranges::all_of(values, [&](WString& value) { return ParseArgument(value); })) return true;
    if (!HasArgumentError()) error_ = u"An argument of " + method_ + u"() is missing.";
    return false;
}

} // namespace ambrel
