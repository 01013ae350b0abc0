#include "editor/bars/ImageBar.h"

#include <cstdlib>

namespace ambrel {

bool ImageBar::Init() {
    return true;
}
void ImageBar::Fill() {}
void ImageBar::OnMess(GObject*, int, MessParam, MessParam, MessParam) {}

} // namespace ambrel
