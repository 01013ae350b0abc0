#include "engine/commands/data/ProgramMap.h"
#include "engine/host/files/FileSearch.h"
#include "engine/host/files/VeltroFile.h"

#include <cmath>
#include <cstdlib>
#include <cstring>

using namespace ambrel;

/// Reads a list of commands as it is stored in presentation files. The first four bytes of the input are the
/// version of the file. After writing and reading the commands again, they must be the same.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    float version;
    if (size < sizeof(version)) return 0;
    std::memcpy(&version, data, sizeof(version));
    if (!std::isfinite(version)) return 0;
    searchAnswers.noToAll = true;

    MemoryFile file({data + sizeof(version), size - sizeof(version)});
    file.context.version = version;
    file.context.longChunkHeaders = true;
    ProgramMap programs;
    try {
        programs.ReadChunk(file);
    } catch (const veltroFileException&) {
        return 0;
    }
    WString report;
    programs.AppendReportText(report, 1, &Command::Description);

    BufferFile written, again;
    written.context.longChunkHeaders = again.context.longChunkHeaders = true;
    programs.WriteChunk(written);
    written.Seek(0, VeltroFile::FromStart);
    programs.ReadChunk(written);
    programs.WriteChunk(again);
    if (written.Bytes() != again.Bytes()) std::abort();
    return 0;
}
