#include "assets/Pictures.h"
#include "engine/display/Bank.h"
#include "engine/gui/base/looks/SkinFiles.h"
#include "engine/gui/controls/ButtonObject.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/controls/menus/ToolBarObject.h"
#include "samples/gallery/Gallery.h"

namespace ambrel {

namespace {

struct Group {
    const char* file;
    PictureCell texture; ///< background of the bar
    int gap;             ///< space between buttons
    std::vector<PictureCell> pictures;
};

const std::vector<Group>& Groups() {
    using namespace picture;
    namespace icons = ToolbarIconsBank;
    static const std::vector<Group> groups = {
        {"ToolbarIconsBank.png",
         ToolbarBank::ToolButtons,
         1,
         {icons::Open,      icons::Save,        icons::SaveAs,    icons::Cut,         icons::Copy,
          icons::Paste,     icons::Delete,      icons::Undo,      icons::Redo,        icons::SceneView,
          icons::ActorView, icons::AddScene,    icons::Preview,   icons::Play,        icons::Magnify,
          icons::MagnifyOn, icons::CentreView,  icons::Bold,      icons::Italic,      icons::Underline,
          icons::StrikeOut, icons::Outline,     icons::Shadow,    icons::Texture,     icons::Smooth,
          icons::Spacing,   icons::JustifyLeft, icons::AlignLeft, icons::BoxFitsText, icons::Variables}},
        {"ActorBank.png",
         ToolbarBank::General,
         2,
         {ActorBank::Image, ActorBank::Sound, ActorBank::Media, ActorBank::Text, ActorBank::Model,
          ActorBank::Button, ActorBank::LastScene, ActorBank::CheckBox, ActorBank::Radio, ActorBank::ComboBox,
          ActorBank::List, ActorBank::Slider, ActorBank::Menu}},
        {"PropertiesBank.png",
         ToolbarBank::PropertyBar,
         0,
         {PropertiesBank::Path, PropertiesBank::TimeLine, PropertiesBank::Embellish, PropertiesBank::Size,
          PropertiesBank::Actions, PropertiesBank::Image, PropertiesBank::Font, PropertiesBank::States,
          PropertiesBank::Media, PropertiesBank::Sound, PropertiesBank::Animation}},
        {"MinibarBank.png",
         ToolbarBank::TitleBar,
         1,
         {MinibarBank::Align, MinibarBank::Resize, MinibarBank::PlainLook, MinibarBank::KeepFront,
          MinibarBank::Move, MinibarBank::MoveLocked, MinibarBank::Size, MinibarBank::SizeLocked}},
    };
    return groups;
}

void FillBars(Gallery& gallery) {
    double y = 60;
    for (const Group& group : Groups()) {
        Bank* bank = LoadSkinBank(group.file);
        if (!bank) continue;
        const int width = bank->GetItemWidth(0, 0), height = bank->GetItemHeight(0, 0);
        for (const int state : {STATE_NORMAL, STATE_HIGHLIGHTED, STATE_SELECTED, STATE_DISABLED}) {
            GObject& bar =
                gallery.Add<ToolBarObject>({tag::X(24), tag::Y(y), tag::Width(752), tag::Height(height + 5),
                                            tag::OfNormal.Image(guiSettings.toolBarBank, group.texture)});
            double x = 16;
            for (const PictureCell& cell : group.pictures) {
                TagList tags = tag::PictureOptionsForStates(bank, cell);
                tags.Add({tag::X(x), tag::Y(2), tag::Width(width), tag::Height(height)});
                gallery.Add<ButtonObject>(tags, state, &bar);
                x += width + group.gap;
            }
            y += height + 5;
        }
        y += 10;
    }
}

const GalleryPage page("Bars", FillBars);

} // namespace

} // namespace ambrel
