#include "editor/scene/ActorConversions.h"

#include <cstdlib>

namespace ambrel {

void ActorConversions::UpdateActorToolsItems(Actor*) {}
bool ActorConversions::SaveActorAsImage(const WString&) {
    return {};
}
bool ActorConversions::SaveMediaFrames(const WString&) {
    return {};
}
bool ActorConversions::ConvertMediaToAnim(const WString&) {
    return {};
}
bool ActorConversions::ConvertActorToImageActor(const WString&, bool) {
    return {};
}
bool ActorConversions::ConvertActorImageFormat(const WString&) {
    return {};
}

} // namespace ambrel
