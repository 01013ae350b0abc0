#include "editor/scene/ActorConversions.h"

#include <cstdlib>

namespace ambrel {

void ActorConversions::UpdateActorToolsItems(Actor*) {}
bool ActorConversions::ConvertActorToImageActor(const WString&, bool) {
    return {};
}
bool ActorConversions::ConvertActorImageFormat(const WString&) {
    return {};
}

} // namespace ambrel
