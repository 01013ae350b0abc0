#include "editor/shell/Splash.h"

#include "engine/gui/base/Alignment.h"
#include "engine/gui/base/Depths.h"
#include "engine/gui/base/screen/Screen.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/graphic/ImageObject.h"
#include "engine/gui/graphic/TextObject.h"
#include "engine/host/log/Log.h"

namespace ambrel {

namespace {

constexpr char PictureName[] = "::RESOURCE:126";
constexpr int ShownLines = 3;
/// Texts that are shown while the editor starts. Three lines are visible at a time. The first lines are
/// empty, so that the text scrolls in from below.
constexpr const char* Lines[] = {"",
                                 "",
                                 "",
                                 "Initializing GUI...",
                                 "Initializing Interface...",
                                 "Initializing Plugins...",
                                 "Initializing Player...",
                                 "Initializing View...",
                                 "Initializing 3D...",
                                 "Initializing Paths...",
                                 "Initializing Scripting..."};
constexpr int LastStep = static_cast<int>(std::size(Lines)) - ShownLines;

} // namespace

Splash::Splash() {
    Screen* screen = vscreen.GetScreen();
    constexpr double width = 320, height = 240;
    picture_ = NewObject<ImageObject>(
        screen,
        {tag::X(0), tag::Y(0), tag::Width(width), tag::Height(height), tag::Z(depth::Splash),
         tag::Align(align::X(Edge::Centre, Edge::Centre) | align::Y(Edge::Centre, Edge::Centre), screen),
         ImageObject::FileName(PictureName)});
    if (!picture_) {
        LogError("failed to create splashscreen");
        return;
    }
    AddWindowShadow(*picture_->FindFX(STATE_NORMAL));
    progress_ =
        NewObject<TextObject>(picture_.get(), {tag::X(18), tag::Y(146), tag::Width(180),
                                               TextObject::Multiline(true), tag::ForeColour(255, 255, 255),
                                               tag::Font(guiSettings.fontName, guiSettings.fontSize + 1)});
    vscreen.Draw();
}

Splash::~Splash() {
    if (Screen* screen = vscreen.GetScreen()) screen->Invalidate();
}

void Splash::Step() {
    if (step_ < LastStep) ++step_;
    if (progress_) {
        WString text;
        for (int i = 0; i < ShownLines; ++i) text += WString(Lines[step_ + i]) + u"\n";
        progress_->SetText(text);
        // Draw the picture again to remove the old text.
        picture_->BuildImage();
    }
    vscreen.Draw();
}

} // namespace ambrel
