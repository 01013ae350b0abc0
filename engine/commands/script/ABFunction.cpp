#include "engine/commands/script/ABFunction.h"

#include <algorithm>

namespace ambrel {

bool ABFunction::ParseArguments(std::span<WString> values) {
    return std::ranges::all_of(values, [&](WString& value) { return ParseArgument(value); });
}

} // namespace ambrel
