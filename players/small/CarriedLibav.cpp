// Makes the functions of the libav libraries, which are linked into the program, available to its plug-ins.

#include "platform/LazyLibav.h"
#include "platform/LibavFunctions.h"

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
