#pragma once

#include "engine/host/VeltroFile.h"

#include <utility>

namespace ambrel {

/// Writes a part of a presentation. Where a text in it is too long, `place` tells the author which one to
/// make shorter.
template <typename Write>
void WritePart(VeltroFile& file, const WString& place, const Write& write) {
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
