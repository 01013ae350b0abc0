#include "engine/gui/base/input/Pointers.h"

#include "assets/Pictures.h"
#include "engine/display/Bank.h"
#include "engine/gui/base/GuiState.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/input/PointerNumbers.h"
#include "engine/gui/base/looks/SkinFiles.h"
#include "engine/gui/base/screen/Screen.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/host/log/Log.h"
#include "platform/desktop/Desktop.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace ambrel {

namespace {

struct PointerPicture {
    Bank* bank;
    int row, column;
    int hotX, hotY;
};

// Pictures of mouse pointers. The first one has the number 1.
std::vector<PointerPicture> pictures;

bool IsInWindow() {
    return vscreen.IsScreenMode(ScreenMode::Windowed) || vscreen.IsScreenMode(ScreenMode::Surfaced);
}

/// Makes the desktop show a mouse pointer: a standard pointer of the desktop, or a picture of this program.
bool ShowSystemPointer(int number) {
    platform::Desktop& desktop = platform::Desktop::Current();
    if (number <= pointer::AllWays) {
        desktop.SetPointer(static_cast<platform::PointerShape>(number));
        return true;
    }
    const PointerPicture& picture = pictures[number - 1];
    PixelRect item;
    Bitmap* bitmap = picture.bank ? picture.bank->GetBitmap() : nullptr;
    if (!bitmap || !picture.bank->GetItemRect(item, picture.row, picture.column) || item.IsEmpty())
        return false;
    const BitmapLock lock(*bitmap);
    if (!lock) return false;
    platform::Frame frame = ToPlatformFrame(*bitmap);
    frame.pixels = bitmap->GetPixelAddress(item.left, item.top);
    frame.width = item.Width();
    frame.height = item.Height();
    desktop.SetPointer(number, frame, {picture.hotX, picture.hotY}, TransparentControlColour.argb & 0xFFFFFF);
    return true;
}

} // namespace

bool VeltroGUI::SetCursor(int number) {
    if (number < 0 || number > RegisteredCursorCount()) return false;
    const bool system = IsInWindow()                               ? pointerSettings.systemInWindow
                        : vscreen.IsScreenMode(ScreenMode::Custom) ? pointerSettings.systemInFullScreen
                                                                   : false;
    if (system && !ShowSystemPointer(number)) return false;
    if (!system) platform::Desktop::Current().SetPointer(platform::PointerShape::None);
    const bool changes = std::exchange(gui.currentPointer, number) != number;
    Screen* screen = vscreen.GetScreen();
    if (changes && !system && screen) screen->Invalidate();
    return true;
}

int CurrentMousePointer() {
    return gui.currentPointer;
}
int WaitCursorCount() {
    return gui.busyCount;
}

void PushWaitCursor() {
    ++gui.busyCount;
    gui.savedPointers.push_back(gui.currentPointer);
    VeltroGUI::SetCursor(pointer::Wait);
}

void PopWaitCursor() {
    if (gui.busyCount > 0) --gui.busyCount;
    int pointer = pointer::Arrow;
    if (!gui.savedPointers.empty()) {
        pointer = gui.savedPointers.back();
        gui.savedPointers.pop_back();
    }
    VeltroGUI::SetCursor(pointer);
}

NormalPointer::NormalPointer()
    : pointer_(gui.currentPointer), busyCount_(std::exchange(gui.busyCount, 0)),
      hiders_(std::exchange(gui.pointerHiders, 0)) {
    VeltroGUI::SetCursor(pointer::Arrow);
}

NormalPointer::~NormalPointer() {
    gui.busyCount = busyCount_;
    gui.pointerHiders = hiders_;
    VeltroGUI::SetCursor(pointer_);
}

HiddenPointer::HiddenPointer() {
    ++gui.pointerHiders;
}
HiddenPointer::~HiddenPointer() {
    --gui.pointerHiders;
}

bool RegisterCursor(Bank* bank, int row, int column, int hotX, int hotY) {
    pictures.push_back({bank, row, column, hotX, hotY});
    return true;
}

int RegisteredCursorCount() {
    return static_cast<int>(pictures.size());
}

void LoadPointers() {
    if (!pictures.empty()) return;
    Bank* bank = LoadSkinBank(u"CursorBank.png");
    if (!bank) LogError(u"failed to create cursor bank");
    namespace pointers = picture::CursorBank;
    struct Row {
        PictureCell cell;
        int hotX, hotY;
    };
    // Pictures of the mouse pointers, in the order of pointer::Number.
    constexpr Row Rows[] = {{pointers::Arrow, 0, 2},
                            {pointers::Wait, 7, 11},
                            {pointers::TextBeam, 5, 10},
                            {pointers::SizeVertical, 7, 12},
                            {pointers::SizeHorizontal, 10, 11},
                            {pointers::SizeDiagonal1, 6, 6},
                            {pointers::SizeDiagonal2, 7, 6},
                            {pointers::SizeAll, 7, 6},
                            {pointers::Circle, 6, 8},
                            {pointers::Pipette, 2, 16},
                            {pointers::Magnifier, 8, 8},
                            {pointers::RotateBottomRight, 8, 8},
                            {pointers::RotateBottomLeft, 8, 8},
                            {pointers::RotateTopLeft, 8, 8},
                            {pointers::RotateTopRight, 8, 8},
                            {pointers::Rotate3d, 8, 8},
                            {pointers::RotateX, 8, 8},
                            {pointers::RotateY, 8, 8},
                            {pointers::RotateZ, 8, 8},
                            {pointers::Hand1, 8, 8},
                            {pointers::Hand2, 8, 8},
                            {pointers::Hand3, 8, 8},
                            {pointers::Hand4, 8, 8},
                            {pointers::Hand5, 8, 8},
                            {pointers::Wait2, 8, 8},
                            {pointers::Precision, 8, 8},
                            {pointers::Unavailable, 8, 8},
                            {pointers::Pen, 8, 8}};
    static_assert(std::size(Rows) == pointer::Count - 1);
    for (const Row& row : Rows) RegisterCursor(bank, row.cell.row, row.cell.column, row.hotX, row.hotY);
    VeltroGUI::SetCursor(pointer::Arrow);
}

bool IsPointerDrawn() {
    if (gui.pointerHiders > 0 || gui.currentPointer < 1 || gui.currentPointer > RegisteredCursorCount())
        return false;
    if (IsInWindow()) return gui.pointerInWindow.value_or(false) && pointerSettings.drawInWindow;
    return pointerSettings.drawInFullScreen || !vscreen.IsScreenMode(ScreenMode::Custom);
}

void DrawMousePointer() {
    if (!IsPointerDrawn()) return;
    const PointerPicture& picture = pictures[gui.currentPointer - 1];
    Bitmap* screen = vscreen.GetScreenBitmap();
    if (!picture.bank || !screen) return;
    BlitParams look;
    look.srcKey = TransparentControlColour;
    look.alpha = pointerSettings.alpha;
    picture.bank->BlitItem(*screen, picture.row, picture.column, static_cast<int>(mouse.x) - picture.hotX,
                           static_cast<int>(mouse.y) - picture.hotY, 0, 0,
                           pointerSettings.alpha != 0 ? BLIT_SRCKEY | BLIT_ALPHA : BLIT_SRCKEY, look);
}

bool SetPointerInWindow(bool inside) {
    return std::exchange(gui.pointerInWindow, inside) != inside;
}

bool IsPointerOutsideWindow() {
    return !gui.pointerInWindow.value_or(false);
}

} // namespace ambrel
