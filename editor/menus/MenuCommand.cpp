#include "editor/menus/MenuCommand.h"

namespace ambrel {

void RunCommand(Editor&, MenuCommand) {}
bool OfferHelp(Editor&) {
    return {};
}

} // namespace ambrel
