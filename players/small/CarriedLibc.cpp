// Some functions only exist in newer versions of the C library. This file replaces them, so that the program
// also runs on computers with an older version.

#if (defined __x86_64__ || defined __aarch64__) && defined __linux__

#include <dlfcn.h>
#include <link.h>
#include <unistd.h>

#define HIDDEN extern "C" [[gnu::visibility("hidden")]]

// The first version of the C library for this processor. Functions that were not changed since have this
// version.
#ifdef __x86_64__
#define FIRST_VERSION "GLIBC_2.2.5"
#else
#define FIRST_VERSION "GLIBC_2.17"
#endif

#if __GLIBC_PREREQ(2, 35)

// Use the older versions of these functions. The newer ones only handle errors differently.
asm(".symver OlderHypot, hypot@" FIRST_VERSION "\n.symver OlderHypotF, hypotf@" FIRST_VERSION);
extern "C" double OlderHypot(double, double);
extern "C" float OlderHypotF(float, float);
HIDDEN double Hypot(double, double) asm("hypot");
double Hypot(double x, double y) {
    return OlderHypot(x, y);
}
HIDDEN float HypotF(float, float) asm("hypotf");
float HypotF(float x, float y) {
    return OlderHypotF(x, y);
}

HIDDEN unsigned RandomNumber() asm("arc4random");
unsigned RandomNumber() {
    unsigned number = 0;
    return getentropy(&number, sizeof number) == 0 ? number : 0;
}

/// Finds the program or library that contains the code at this address. This function is called when an
/// exception is thrown.
HIDDEN int _dl_find_object(void* address, dl_find_object* result) noexcept {
    struct Search {
        const uintptr_t address;
        dl_find_object& result;
    } search{reinterpret_cast<uintptr_t>(address), *result};
    const auto look = [](dl_phdr_info* object, size_t, void* data) {
        const Search& wanted = *static_cast<Search*>(data);
        bool isThere = false;
        void* frames = nullptr;
        for (int i = 0; i < object->dlpi_phnum; ++i) {
            const ElfW(Phdr)& part = object->dlpi_phdr[i];
            const uintptr_t start = object->dlpi_addr + part.p_vaddr;
            if (part.p_type == PT_GNU_EH_FRAME) frames = reinterpret_cast<void*>(start);
            isThere |= part.p_type == PT_LOAD && wanted.address - start < part.p_memsz;
        }
        if (isThere) wanted.result.dlfo_eh_frame = frames;
        return int(isThere);
    };
    return dl_iterate_phdr(look, &search) && result->dlfo_eh_frame ? 0 : -1;
}

#endif

#if __GLIBC_PREREQ(2, 38)

#include <cstdarg>

asm(".symver OlderFmod, fmod@" FIRST_VERSION "\n.symver OlderFmodF, fmodf@" FIRST_VERSION);
extern "C" double OlderFmod(double, double);
extern "C" float OlderFmodF(float, float);
HIDDEN double Fmod(double, double) asm("fmod");
double Fmod(double x, double y) {
    return OlderFmod(x, y);
}
HIDDEN float FmodF(float, float) asm("fmodf");
float FmodF(float x, float y) {
    return OlderFmodF(x, y);
}

// Defines a function that reads a number from a text. It calls its older version. The newer one also accepts
// binary numbers, e.g. 0b101, which are not needed.
#define READS_NUMBERS(type, name)                                                                            \
    extern "C" type Older_##name(const char*, char**, int) asm(#name);                                       \
    HIDDEN type Newer_##name(const char*, char**, int) asm("__isoc23_" #name);                               \
    type Newer_##name(const char* text, char** end, int base) {                                              \
        return Older_##name(text, end, base);                                                                \
    }
READS_NUMBERS(long, strtol)
READS_NUMBERS(long long, strtoll)
READS_NUMBERS(unsigned long, strtoul)
READS_NUMBERS(unsigned long long, strtoull)

extern "C" int OlderScan(const char*, const char*, va_list) asm("__isoc99_vsscanf");
HIDDEN int ScanList(const char*, const char*, va_list) asm("__isoc23_vsscanf");
int ScanList(const char* text, const char* format, va_list values) {
    return OlderScan(text, format, values);
}
HIDDEN int Scan(const char*, const char*, ...) asm("__isoc23_sscanf");
int Scan(const char* text, const char* format, ...) {
    va_list values;
    va_start(values, format);
    const int count = OlderScan(text, format, values);
    va_end(values);
    return count;
}
extern "C" int OlderScanFile(void*, const char*, va_list) asm("__isoc99_vfscanf");
HIDDEN int ScanFile(void*, const char*, ...) asm("__isoc23_fscanf");
int ScanFile(void* file, const char* format, ...) {
    va_list values;
    va_start(values, format);
    const int count = OlderScanFile(file, format, values);
    va_end(values);
    return count;
}

// Appends the text `from` to the text `to`, as far as there is room. Returns the length that the result would
// have if there were enough room.
template <class Unit>
size_t CopyInto(Unit* to, const Unit* from, size_t used, size_t size) {
    size_t length = 0;
    for (; from[length]; ++length)
        if (used + length + 1 < size) to[used + length] = from[length];
    if (used < size) to[used + length < size ? used + length : size - 1] = 0;
    return used + length;
}
template <class Unit>
size_t LengthWithin(const Unit* text, size_t size) {
    size_t length = 0;
    while (length < size && text[length]) ++length;
    return length;
}
#define COPIES(Unit, copy, append)                                                                           \
    HIDDEN size_t Copy_##copy(Unit*, const Unit*, size_t) asm(#copy);                                        \
    size_t Copy_##copy(Unit* to, const Unit* from, size_t size) {                                            \
        return CopyInto(to, from, 0, size);                                                                  \
    }                                                                                                        \
    HIDDEN size_t Append_##append(Unit*, const Unit*, size_t) asm(#append);                                  \
    size_t Append_##append(Unit* to, const Unit* from, size_t size) {                                        \
        return CopyInto(to, from, LengthWithin(to, size), size);                                             \
    }
COPIES(char, strlcpy, strlcat)
COPIES(wchar_t, wcslcpy, wcslcat)

#endif
#endif
