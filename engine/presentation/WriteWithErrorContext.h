#pragma once

#include "engine/host/files/VeltroFile.h"

#include <utility>

namespace ambrel {

/// Calls a function that writes a part of a presentation to a file. If this fails because a text is too long,
/// `place` is added to the error message, so that the author can find the text.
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
