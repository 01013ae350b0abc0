#include "engine/host/files/VeltroFile.h"

#include <cstdlib>

using namespace ambrel;

/// Reads chunk headers, texts, numbers of items and skipped chunks, as presentations are read. The first byte
/// of the input selects the format.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    if (size == 0) return 0;
    MemoryFile file({data + 1, size - 1});
    file.context.longChunkHeaders = data[0] & 1;
    try {
        ChunkHeader header;
        for (uint64_t last = 0; file.RemainingBytes() > 0; last = file.Tell()) {
            file.ReadChunkHeader(header, data[0] & 2);
            if (header.id == ChunkId("CHAP")) file.ReadString();
            if (header.id == ChunkId("ACTR")) file.ReadBlock(file.ReadCount(1));
            if (header.id == ChunkId("STEP")) file.SkipChunk();
            // Each step must read at least one byte. Otherwise, a loop that reads the whole file would never
            // end.
            if (file.RemainingBytes() > 0 && file.Tell() <= last) std::abort();
        }
    } catch (const veltroFileException&) {
    }
    return 0;
}
