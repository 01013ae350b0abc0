#include "fuzz/ModelCheck.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    ambrel::CheckModel({data, size}, ambrel::ReadLightWave);
    return 0;
}
