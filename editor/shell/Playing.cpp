#include "editor/shell/Playing.h"

#include "engine/presentation/Vision.h"

#include <cstdlib>

namespace ambrel {

Playing::Playing(Editor& editor) : editor_(editor) {}
Playing::~Playing() = default;
void Playing::Play() {}
void Playing::Preview() {}
void Playing::PlayPresentationFile(const WString&) {}
bool Playing::IsPlaying() const {
    return {};
}
void Playing::DropRetired() {}

} // namespace ambrel
