#include "editor/bars/Pages.h"

#include "assets/Pictures.h"
#include "engine/actors/Actor.h"

namespace ambrel {

namespace bank = picture::PropertiesBank;

namespace {

// clang-format off
constexpr PageInfo Rows[] = {
    {Page::Path, editpage::Path, bank::Path, "Path", "Path...", "Path",
     "Every actor moves along a path. Drag the points of the path in the scene, and split\nits segments to add more points. On this page you set how long the actor needs for\nthe path, and save paths for other actors."},
    {Page::TimeLine, editpage::TimeLine, bank::TimeLine, "TimeLine", "TimeLine...", "Time Line",
     "Shows when the selected actors appear, wait, move and disappear. Drag the edges of\nthe segments to change the times. Drag the slider to see the scene at any time."},
    {Page::Embellish, editpage::Embellish, bank::Embellish, "Embellish", "Embellishments...", "Embellishments",
     "Transparency and shadow at the selected point of the path. Between two points, the\nactor changes gradually."},
    {Page::Size, editpage::Size, bank::Size, "Size", "Size and Position...", "Position and Size",
     "Position, size, rotation and depth of the actor as numbers. You can also change most\nof them with the mouse."},
    {Page::Actions, editpage::Actions, bank::Actions, "Actions", "Actions...", "Actions",
     "What happens after a click, at a point of the path or at another event. Actions can\nhide or show actors, wait, play an effect, go to another scene or run a script."},
    {Page::Animation, editpage::Animation, bank::Animation, "Animation", "Animation...", "Animation",
     "Which pictures of an animation are shown, how fast, and whether it repeats.\nAnimations are GIF files, or files with many pictures such as balloon1.bnk.png."},
    {Page::Font, editpage::Font, bank::Font, "Font", "Font...", "Font",
     "The font and style of texts and button captions. Right-click a style for more options,\nsuch as a picture that fills the letters."},
    {Page::Media, editpage::Media, bank::Media, "Media", "Media...", "Media",
     "Which part of a film or a piece of music is played, at what speed and volume, and\nwhich part of the picture is visible."},
    {Page::Image, editpage::Image, bank::Image, "Image", "Image...", "Image",
     "Crops the picture, makes it gray, or makes one of its colors transparent."},
    {Page::Sound, editpage::Sound, bank::Sound, "Sound", "Sound...", "Sound",
     "The volume of the sound at the selected point of the path, and whether it repeats."},
    {Page::States, editpage::States, bank::States, "States", "Button...", "Button",
     "A button has three states: normal, with the mouse over it, and pressed. Choose the\nstate that you edit with N, H and S."},
};
// clang-format on

} // namespace

const std::span<const PageInfo> Pages = Rows;

WString PageInfo::ToolTip() const {
    return WString("|B|FX'Tahoma'12:9:4:|C000060") + title + ":\n|b|FX'Tahoma'10:4:4:|C000000" + help;
}

} // namespace ambrel
