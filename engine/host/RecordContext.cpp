#include "engine/host/RecordContext.h"

#include "engine/host/Files.h"

namespace ambrel {

WString RecordContext::FullName(const WString& name) const {
    // No folder belongs to a kind's own placeholder and to data built into programs.
    const bool isFile = !name.IsEmpty() && !name.StartsWith(u"@") && !name.StartsWith(u"::");
    return isFile && !IsAbsolutePath(name) ? folder + name : name;
}

} // namespace ambrel
