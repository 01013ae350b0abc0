#include "editor/shell/FeatureFlags.h"

#include <cstdlib>

namespace ambrel {

bool IsFeatureEnabled(Feature) {
    return {};
}
void RegisterSuperUserProperties() {}
void ForgetFeatureFlags() {}

} // namespace ambrel
