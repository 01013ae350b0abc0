#include "fuzz/ModelCheck.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    ambrel::CheckModel({data, size}, ambrel::Read3DStudio);
    return 0;
}
