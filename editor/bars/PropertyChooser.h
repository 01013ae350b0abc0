#pragma once

#include "engine/gui/controls/requesters/ListRequester.h"

#include <functional>

namespace ambrel {

/// Asks the author to select some properties of an actor. For example, he selects the properties that are
/// copied to another control point of the path.
class PropertyChooser {
public:
    struct Question {
        const char* title;
        const char* prompt;
        const char* group;
        /// The properties that can be selected. The bits are defined in the namespace `property`.
        uint32_t offered;
        uint32_t ticked;
        /// Text for the tool tips. It explains what happens with the ticked properties.
        const char* tickMeaning = nullptr;
    };
    /// `answer` is called after the author has clicked on "Ok".
    void Open(const Question& question, std::function<void(uint32_t ticked)> answer);

private:
    uint32_t Ticked() const;

    GuiPtr<ListRequester> requester_;
    uint32_t offered_ = 0;
};

} // namespace ambrel
