#include "editor/bars/Pages.h"

#include "assets/Pictures.h"
#include "engine/actors/Actor.h"

namespace ambrel {

namespace bank = picture::PropertiesBank;

// clang-format off
const std::array<PageInfo, 11> Pages{{
    {Page::Path, editpage::Path, bank::Path, "Path", "Path...", "Path Properties Bar",
     " The PathBar contains all the properties that pertain to the Path of the actor.\n"
     " These include the time the path takes, the amount of elasticity the path has, and\n"
     " options to load and save path templates.\n"
     "\n"
     "|b|FX'Tahoma'9:4:4:|C600000 (note for all actor properties)\n"
     "\n"
     "|b|FX'Tahoma'10:4:4:|C000000 Every actor has a path, which is a description of how the actor moves in its scene.\n"
     " A path is broken down into segments, controlled by points surrounding the segments.\n"
     " These control points can be dragged around the screen, and more points added to\n"
     " create the shape of movement you are wanting.\n"
     "\n"
     " Each segment of the path is allocated an amount of time, and while the presentation\n"
     " is playing, the actor moves along the path at the rate that you specify.\n"
     "\n"
     " At each control point, the actors appearance can be changed. As the actor moves from\n"
     " control point to control point along the segment, its appearance is altered to smoothly\n"
     " reflect changes between the two points. This is called interpolation.\n"},
    {Page::TimeLine, editpage::TimeLine, bank::TimeLine, "TimeLine", "TimeLine...", "Timeline Properties Bar",
     " The TimelineBar allows editing of the actors timing, duration in the scene,\n"
     " hiding and showing of the action in path segments, and provides a jog\n"
     " tool to allow you to examine at your own control the movement of the\n"
     " actors in your scene.\n"
     "\n"
     " You can show as many actors in the timeline at once as you wish by\n"
     " selecting the actors (multi select with the control key) on the scene, the\n"
     " timeline will update automatically.\n"},
    {Page::Embellish, editpage::Embellish, bank::Embellish, "Embellish", "Embellishments...", "Embellishment Properties Bar",
     " Embellishments are visual effects that are placed on an actor to enhance\n"
     " its appearance.  The EmbellishmentBar is used to control these effects.\n"
     "\n"
     " You can tell an actor to draw masked, that is, when the actors image\n"
     " is a certain color, it is not drawn. The actor can have a transparency setting\n"
     " which draws the actor at a selected level of opaqueness. You can also give\n"
     " the actor a shadow, which can have a controllable position and color per\n"
     " point on the path.\n"},
    {Page::Size, editpage::Size, bank::Size, "Size", "Size and Position...", "Position and Size Properties Bar",
     " You can alter the position and size of an actor quickly and easily by\n"
     " dragging and resizing with the resize bar, but there may be times when\n"
     " you will want to change these values numerically.\n"
     "\n"
     " The PosBar has options for changing the position, size, depth, rotation\n"
     " and offsets for actors. They can be entered numerically or fine tuned.\n"},
    {Page::Actions, editpage::Actions, bank::Actions, "Actions", "Actions...", "Actions Properties Bar",
     " The ActionBar provides the interface to manage actions and events for your actor.\n"
     "\n"
     " Actions tell the actor to do certain things, and can be triggered in many different ways,\n"
     " including from control points, from events such as a mouse button press, or a piece\n"
     " of music finishing. Common actions are commands like Hide or Show an actor, make\n"
     " the actor pause or wait for a certain period of time or go to another scene on a mouse\n"
     " press. Actions can get very powerful, you can use variables, do file operations and\n"
     " even execute ABscript files which is a powerful graphic oriented flavour of JScript.\n"
     "\n"
     " Another powerful action is the 'Effect' action. This allows you to tell an actor to play\n"
     " any type of supported effect, which includes numerous transitions.\n"
     "\n"
     " You can take actions as far as you want to go, from simple menu type operations\n"
     " to games and complex interactive quizzes.\n"},
    {Page::Animation, editpage::Animation, bank::Animation, "Animation", "Animation...", "Animation Properties Bar",
     " The AnimBar allows control of an animation banks playback.\n"
     "\n"
     " You can change the start and stop frames, the repeat frame, describe how\n"
     " the animation runs, looping or ping-ponging, and change the rate of playback.\n"
     "\n"
     " Animations are files that contain banks of images, and their filesnames have\n"
     " the suffix '.bnk.frm' where '.frm' is the image format of the file. For example\n"
     " in the gfx\\anims folder there is an animation called balloon1.bnk.png.\n"
     "\n"
     " Animation files such as gif and fli files are loaded via the Media actor,\n"
     " and are controlled from the MediaBar.\n"},
    {Page::Font, editpage::Font, bank::Font, "Font", "Font...", "Font Properties Bar",
     " The FontBar allows editing of text styles for the Text actor and the Button actor.\n"
     "\n"
     " There are a broad range of text styles available, from bold and itallic to shadows\n"
     " and textures. Textures can also be other actors, for instance, you can select a\n"
     " piece of text to draw the frames of a movie being played in a Media Actor.\n"
     "\n"
     " Most of the Style options have extra detail options which can be accessed by\n"
     " clicking on the option with the right mouse button.\n"
     "\n"
     " When it comes time to publish your presentation, the font used may be in a\n"
     " form that is not distributable. In this case you can convert the Text actor into\n"
     " an Image actor that displays an image of the text rather than the text.\n"
     " This option is available from the context menu in the tools sub-menu.\n"},
    {Page::Media, editpage::Media, bank::Media, "Media", "Media...", "Media Properties Bar",
     " The MediaActor controls how media, being movies and sound is played\n"
     " back. You can set a cut region which limits playback to that area, you can\n"
     " alter the volume and playback rate, and crop visual media to an area inside\n"
     " the movie. As playing media is an extremely intensive operation for computers\n"
     " to handle, it is good to limit the amount of media on each scene. Keep in mind\n"
     " the specifications of the computer/s that are going to be used to play your\n"
     " presentations.\n"},
    {Page::Image, editpage::Image, bank::Image, "Image", "Image...", "Image Properties Bar",
     " Images can be manipulated from the ImageBar. This bar contains\n"
     " controls that allow you to set a crop area of an image to display, convert\n"
     " an image to grey scale, and map transparency colors.\n"},
    {Page::Sound, editpage::Sound, bank::Sound, "Sound", "Sound...", "Sound Properties Bar",
     " The SoundBar allows control of the playback of the Sound actor.\n"
     "\n"
     " You can adjust the volume of the sound, which is interpolated between\n"
     " control points, allowing for smooth sound transitions.\n"},
    {Page::States, editpage::States, bank::States, "States", "Button...", "Button Properties Bar",
     " The ButtonBar allows editing of the appearance of Button actors for each of\n"
     " their states.\n"
     "\n"
     " Button actors have three states, each state is a description of how the button\n"
     " looks depending on how the mouse is interacting with it at the time. The three\n"
     " states are Normal - when the mouse is not over the actor, Highlighted - when the\n"
     " mouse is over the actor, and Selected - when the mouse is clicked on the actor.\n"
     "\n"
     " You select the state you want to edit by clicking on one of the three state buttons\n"
     " at the top left of the Button Bar, then change the properties, such as Label, colors,\n"
     " or images to display instead of the default frames.\n"},
}};
// clang-format on

WString PageInfo::ToolTip() const {
    WString tip =
        WString("|B|FX'Tahoma'12:9:4:|C000060") + title + ":\n|b|FX'Tahoma'10:4:4:|C000000\n" + help;
    // What the others refer to.
    if (page == Page::Path) return tip;
    return tip + "\n|b|FX'Tahoma'9:4:4:|C600000 note: see ToolTip on 'PathBar' for more information.\n";
}

} // namespace ambrel
