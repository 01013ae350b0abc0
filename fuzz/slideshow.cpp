#include "editor/import/PowerPointReader.h"
#include "engine/host/files/VeltroFile.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    try {
        ambrel::ReadPowerPoint({data, data + size});
    } catch (const ambrel::veltroFileException&) {
    }
    return 0;
}
