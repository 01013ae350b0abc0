#include "editor/bars/Pages.h"

#include "assets/Pictures.h"
#include "engine/actors/Actor.h"

namespace ambrel {

namespace bank = picture::PropertiesBank;

// clang-format off
const std::array<PageInfo, 11> Pages{{
    {Page::Path, editpage::Path, bank::Path, "Path", "Path...", "Path",
     "Every actor has a path, along which it moves. Drag its points on the scene, and\n"
     "split its segments where you want more of them. This page sets how long the way\n"
     "takes, and keeps paths for other actors."},
    {Page::TimeLine, editpage::TimeLine, bank::TimeLine, "TimeLine", "TimeLine...", "Time Line",
     "When the selected actors come, wait, move and go. Drag the edges of their segments,\n"
     "or the slider above them to see the scene at any moment."},
    {Page::Embellish, editpage::Embellish, bank::Embellish, "Embellish", "Embellishments...", "Embellishments",
     "Transparency and shadow, at each point of the path. On its way from point to point,\n"
     "the actor changes smoothly."},
    {Page::Size, editpage::Size, bank::Size, "Size", "Size and Position...", "Position and Size",
     "The numbers behind what you drag with the mouse: place, size, rotation and depth."},
    {Page::Actions, editpage::Actions, bank::Actions, "Actions", "Actions...", "Actions",
     "What happens at a point of the path, on a click or at another event: hide or show an\n"
     "actor, wait, play an effect, go to another scene, run a script."},
    {Page::Animation, editpage::Animation, bank::Animation, "Animation", "Animation...", "Animation",
     "Which pictures of an animation are shown, how fast, and whether it begins again.\n"
     "Animations are files with many pictures, named like balloon1.bnk.png."},
    {Page::Font, editpage::Font, bank::Font, "Font", "Font...", "Font",
     "The look of texts and of the captions of buttons. A right click on a style offers more\n"
     "of it, such as the picture that fills the letters."},
    {Page::Media, editpage::Media, bank::Media, "Media", "Media...", "Media",
     "Which part of a film or a piece of music is played, how fast and how loud, and what\n"
     "is seen of the film."},
    {Page::Image, editpage::Image, bank::Image, "Image", "Image...", "Image",
     "Shows a part of the picture, without its colors, or with a color left out."},
    {Page::Sound, editpage::Sound, bank::Sound, "Sound", "Sound...", "Sound",
     "How loud the sound is, at each point of the path, and whether it begins again."},
    {Page::States, editpage::States, bank::States, "States", "Button...", "Button",
     "A button has three looks: as it stands there, with the mouse above it, and pressed.\n"
     "N, H and S choose the one that you edit."},
}};
// clang-format on

WString PageInfo::ToolTip() const {
    return WString("|B|FX'Tahoma'12:9:4:|C000060") + title + ":\n|b|FX'Tahoma'10:4:4:|C000000" + help;
}

} // namespace ambrel
