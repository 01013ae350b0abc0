#pragma once

#include "engine/host/VeltroFile.h"

#include <utility>

namespace ambrel {

/// Writes a part of a presentation to a file. `place` is the name of this part. If a text is too long, the
/// error message contains this name, so that the author can find the text.
template <typename Write>
void WriteWithErrorContext(VeltroFile& file, const WString& place, const Write& write) {
    RecordContext& context = file.context;
    try {
        write();
        if (std::exchange(context.hasCutText, false) && context.cutTextPlace.IsEmpty())
            context.cutTextPlace = place;
    } catch (const veltroFileTextException& error) {
        throw veltroFileException((place + ": " + error.what()).ToUtf8());
    }
}

} // namespace ambrel
