#include "editor/import/ImportPowerPoint.h"

#include "editor/import/PowerPointReader.h"
#include "editor/import/SlideShowWriter.h"
#include "engine/host/files/VeltroFile.h"
#include "engine/host/log/CallTrace.h"

namespace ambrel {

void ImportPowerPointFile(const WString& source, const WString& target) {
    const CallTrace trace("ImportPowerPointFile()");
    DiskFile file(source, VeltroFile::Reading);
    const SlideShow show = ReadPowerPoint(file.ReadBlock(file.GetSize()));
    WriteSlideShow(show, target);
}

} // namespace ambrel
