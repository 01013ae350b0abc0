#pragma once

/// Tool tips of the insert buttons: a title and an explanation. The supported file formats are appended.
namespace ambrel::insertiontip {

#define TIP(title, text) "|B|FX'Tahoma'12:9:4:|C000060" title "\n|b|FX'Tahoma'10:4:4:|C000000" text

inline constexpr char Image[] = TIP("Insert an Image Actor: (or right click for sub-menu)",
                                    " Choose an image in the file requester. It is shown in the scene,\n"
                                    " where it can be customized.\n"
                                    "\n"
                                    " Supported Image files are:\n");

inline constexpr char LastScene[] = TIP(
    "Insert a LastScene Actor:", " It shows a snapshot of the previous scene, taken just before that ends.\n"
                                 " In the first scene it is a blank box.\n"
                                 "\n"
                                 " While you edit, it is transparent to view and mouse: select it from\n"
                                 " the actor list. An 'Ease Out' effect on it makes a transition between\n"
                                 " the two scenes.");

inline constexpr char Sound[] =
    TIP("Insert a Sound Actor:", " Wave files are for short effects and loops. Other music becomes\n"
                                 " a Media actor, which plays once.\n"
                                 "\n"
                                 " The actor's position on the scene pans the sound: at the top left it\n"
                                 " plays front left, at the bottom right it plays rear right.\n"
                                 "\n"
                                 "|C600000 Long wav files and music are better played by a Media Actor.");

inline constexpr char Media[] =
    TIP("Insert a Media Actor:", " Media are films (AVI, MPEG) or streamed sound (mp3, wma). Sound without\n"
                                 " pictures shows a speaker while you edit, and nothing while it plays.\n"
                                 "\n"
                                 " Supported Media files are:\n");

inline constexpr char Text[] =
    TIP("Insert a Text Actor:", " Double-click inside its frame to edit it; the frame turns green.\n"
                                " The styles of the text are on the Font page. A right click on its style\n"
                                " buttons gives extra options.\n"
                                "\n"
                                " Any TrueType font can be used. Convert the text actor into an image actor\n"
                                " (context menu) when the font cannot be passed on with the presentation.\n"
                                "\n"
                                " Resizing is off at first. The right-most MiniBar button switches it on.");

inline constexpr char Model[] =
    TIP("Insert a 3D Actor:", " Choose a 3D model in the file requester. It can be animated and rotated:\n"
                              " the mouse turns it after \"Edit->Rotate Actor\" or ctrl+t.\n"
                              "\n"
                              " Supported 3D files are:\n");

inline constexpr char NoModel[] = TIP("3D Actor:", " 3D is turned off at the moment.\n"
                                                   " It can be turned on in the preferences.\n"
                                                   "\n"
                                                   " Supported 3D files are (when enabled):\n");

inline constexpr char Button[] =
    TIP("Insert a Button Actor:", " A button actor shows text, frames or images. It has three states:\n"
                                  "\tNormal: the mouse is elsewhere\n"
                                  "\tHighlighted: the mouse is over it\n"
                                  "\tSelected: the mouse presses it\n"
                                  "\n"
                                  " Edit them on the States page, and choose among them with its buttons\n"
                                  " N, H and S.");

inline constexpr char Window[] = "|B|FX'Tahoma'12:9:4:|C000060Insert a Window Actor";

#undef TIP

} // namespace ambrel::insertiontip
