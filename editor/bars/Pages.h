#pragma once

#include "engine/display/PictureCell.h"
#include "engine/host/WString.h"

#include <array>

namespace ambrel {

/// The pages of properties; also the ids of the buttons that open them.
enum class Page : uint32_t {
    Path = 0x200,
    Actions = 0x800,
    Size = 0x1000,
    Embellish = 0x2000,
    Animation = 0x4000,
    Font = 0x8000,
    Media = 0x10000,
    States = 0x20000,
    Sound = 0x40000,
    Image = 0x80000,
    TimeLine = 0x100000,
};

struct PageInfo {
    Page page;
    uint32_t editMask; ///< of editpage: the actors whose GetEditMask has it offer the page
    PictureCell picture;
    const char* name;
    const char* menuText; ///< in the menu of the right mouse button
    const char* title;
    const char* help;

    WString ToolTip() const;
};

/// In the order of their buttons.
extern const std::array<PageInfo, 11> Pages;

} // namespace ambrel
