#include "platform/media/LazyLibav.h"

#include "platform/media/LibavFunctions.h"

#ifndef __x86_64__

bool ambrel::platform::HasLibav() {
    return true; // the program is linked with the libraries, so they are always available
}

#else

extern "C" {
#include <libavcodec/version.h>
#include <libavformat/version.h>
#include <libavutil/version.h>
#include <libswresample/version.h>
#include <libswscale/version.h>
}

#include <cstdio>
#include <cstdlib>
#include <dlfcn.h>

// The libav libraries are loaded only when they are needed, because they load more than a hundred other
// libraries, which would double the start-up time. Each libav function is defined here as a jump to an
// address in a table. At first, this is the address of a loader. The loader replaces it by the address of the
// real function.

// clang-format off
#define LAZY_FUNCTION(name) \
    ".globl " #name "\n.hidden " #name "\n.type " #name ", @function\n" \
    #name ": jmp *slot_" #name "(%rip)\n" \
    "load_" #name ": lea slot_" #name "(%rip), %r11\n" \
    "jmp loadAndCall\n" \
    ".pushsection .rodata\ntext_" #name ": .asciz \"" #name "\"\n.popsection\n" \
    ".pushsection .data\n.balign 8\nslot_" #name ": .quad load_" #name ", text_" #name "\n.popsection\n"

// Calls FillLibavSlot, which finds the real function, and then jumps to that function. All registers that may
// hold arguments are saved meanwhile.
asm(".text\n"
    "loadAndCall:\n"
    "push %r11\npush %rdi\npush %rsi\npush %rdx\npush %rcx\npush %r8\npush %r9\npush %rax\n"
    "sub $136, %rsp\n"
    "movups %xmm0, (%rsp)\nmovups %xmm1, 16(%rsp)\nmovups %xmm2, 32(%rsp)\nmovups %xmm3, 48(%rsp)\n"
    "movups %xmm4, 64(%rsp)\nmovups %xmm5, 80(%rsp)\nmovups %xmm6, 96(%rsp)\nmovups %xmm7, 112(%rsp)\n"
    "mov %r11, %rdi\n"
    "call FillLibavSlot\n"
    "movups (%rsp), %xmm0\nmovups 16(%rsp), %xmm1\nmovups 32(%rsp), %xmm2\nmovups 48(%rsp), %xmm3\n"
    "movups 64(%rsp), %xmm4\nmovups 80(%rsp), %xmm5\nmovups 96(%rsp), %xmm6\nmovups 112(%rsp), %xmm7\n"
    "add $136, %rsp\n"
    "pop %rax\npop %r9\npop %r8\npop %rcx\npop %rdx\npop %rsi\npop %rdi\npop %r11\n"
    "jmp *(%r11)\n"
    LIBAV_FUNCTIONS(LAZY_FUNCTION));
// clang-format on

namespace {

struct Slot {
    void* function;
    const char* name;
};

constexpr const char* Libraries[] = {
    "libavutil.so." AV_STRINGIFY(LIBAVUTIL_VERSION_MAJOR),
    "libavcodec.so." AV_STRINGIFY(LIBAVCODEC_VERSION_MAJOR),
    "libavformat.so." AV_STRINGIFY(LIBAVFORMAT_VERSION_MAJOR),
    "libswscale.so." AV_STRINGIFY(LIBSWSCALE_VERSION_MAJOR),
    "libswresample.so." AV_STRINGIFY(LIBSWRESAMPLE_VERSION_MAJOR),
};
constexpr int LibraryCount = sizeof Libraries / sizeof *Libraries;

/// Type of a function that finds a libav function by its name. Published programs contain such a function if
/// the libraries are built into them.
using FindCarried = void* (*)(const char* name);
FindCarried CarriedLibav() {
    static const FindCarried find = [] {
        const auto carried = reinterpret_cast<FindCarried (*)()>(dlsym(RTLD_DEFAULT, "AmbrelCarriedLibav"));
        return carried ? carried() : nullptr;
    }();
    return find;
}

/// Loads the installed libav libraries. Returns their handles, or null if a library is missing.
void* const* Open() {
    static void* handles[LibraryCount];
    static const bool complete = [] {
        for (int i = 0; i < LibraryCount; ++i)
            if (!(handles[i] = dlopen(Libraries[i], RTLD_LAZY | RTLD_LOCAL))) return false;
        return true;
    }();
    return complete ? handles : nullptr;
}

} // namespace

extern "C" __attribute__((visibility("hidden"), used)) void FillLibavSlot(Slot* slot) {
    if (const FindCarried find = CarriedLibav()) {
        slot->function = find(slot->name);
        return;
    }
    void* const* handles = Open();
    for (int i = 0; handles && i < LibraryCount; ++i) {
        if (void* function = dlsym(handles[i], slot->name)) {
            slot->function = function;
            return;
        }
    }
    std::fprintf(stderr, "%s is missing\n", slot->name);
    // Before any libav function is called, HasLibav() must have returned true.
    std::abort();
}

bool ambrel::platform::HasLibav() {
    return CarriedLibav() || Open();
}

#endif
