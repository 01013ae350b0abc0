// The libav libraries, which decode films and sounds, are a part of the program. This file allows plug-ins to
// call their functions.

#include "platform/media/LazyLibav.h"
#include "platform/media/LibavFunctions.h"

#include <string_view>

#define DECLARE(name) void name();
#define ENTRY(name) {#name, name},

extern "C" {

LIBAV_FUNCTIONS(DECLARE)

__attribute__((visibility("default"))) void* AmbrelLibavFunction(const char* wanted) {
    struct Function {
        std::string_view name;
        void (*address)();
    };
    static constexpr Function Functions[] = {LIBAV_FUNCTIONS(ENTRY)};
    for (const auto& [name, address] : Functions)
        if (name == wanted) return reinterpret_cast<void*>(address);
    return nullptr;
}
}

bool ambrel::platform::HasLibav() {
    return true;
}
