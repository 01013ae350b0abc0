#pragma once

#include "engine/gui/controls/ListRequester.h"

#include <functional>

namespace ambrel {

/// Lets the author tick some of the properties that a point of a path can set.
class PropertyChooser {
public:
    struct Question {
        const char* title;
        const char* prompt;
        const char* group;
        uint32_t offered; ///< bits of `property`
        uint32_t ticked;
        const char* tickMeaning = nullptr; ///< stands in the tool tips
    };
    /// The answer arrives after "Ok".
    void Open(const Question& question, std::function<void(uint32_t ticked)> answer);

private:
    uint32_t Ticked() const;

    GuiPtr<ListRequester> requester_;
    uint32_t offered_ = 0;
};

} // namespace ambrel
