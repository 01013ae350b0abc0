#pragma once

#include "engine/display/PictureCell.h"
#include "engine/host/WString.h"

#include <span>

namespace ambrel {

/// Pages with an actor's properties. The numbers are also the ids of the buttons that open the pages.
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
    /// The page is available for an actor if its GetEditMask() contains this bit. The bits are defined in the
    /// namespace `editpage`.
    uint32_t editMask;
    PictureCell picture;
    const char* name;
    /// Text of the page's entry in the context menu.
    const char* menuText;
    const char* title;
    const char* help;

    WString ToolTip() const;
};

/// All pages, in the order of their buttons.
extern const std::span<const PageInfo> Pages;

} // namespace ambrel
