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
    /// The owner passes all its messages on to Take. The answer arrives after "Ok".
    void Open(GObject* owner, const Question& question, std::function<void(uint32_t ticked)> answer);
    /// True for messages that are the chooser's.
    bool Take(const GObject* sender, int message, MessParam p1);

private:
    uint32_t Ticked() const;

    GuiPtr<ListRequester> requester_;
    uint32_t offered_ = 0;
    std::function<void(uint32_t)> answer_;
};

} // namespace ambrel
