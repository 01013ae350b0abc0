#include "editor/menus/ObjectBar.h"

#include <cstdlib>

namespace ambrel {

bool ObjectBar::Init() {
    return Create(nullptr, {tag::Height(47), tag::Width(204), tag::Boxed(true)});
}
void ObjectBar::ImageButtonHit() {}
void ObjectBar::SoundButtonHit() {}
void ObjectBar::MediaButtonHit() {}
void ObjectBar::ThreedButtonHit() {}
void ObjectBar::TextButtonHit() {}
void ObjectBar::LastSceneButtonHit() {}
void ObjectBar::ControlButtonHit(ActorTypeCode) {}
void ObjectBar::OnMess(GObject*, int, MessParam, MessParam, MessParam) {}

} // namespace ambrel
