#include "engine/host/BoxPatience.h"

#include "engine/host/HostProfile.h"

#include <utility>

namespace ambrel {

namespace {
std::chrono::milliseconds patience{};
}

BoxInShow::BoxInShow() {
    if (!Host().IsEditor()) patience = std::chrono::minutes(1);
}

BoxInShow::~BoxInShow() {
    patience = {};
}

std::chrono::milliseconds NextMessageBoxTimeout() {
    return std::exchange(patience, {});
}

} // namespace ambrel
