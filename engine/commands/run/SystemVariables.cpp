#include "engine/commands/run/SystemVariables.h"

#include "engine/gui/base/GObject.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/controls/OnScreenKBObject.h"
#include "engine/host/Format.h"
#include "engine/host/Numbers.h"
#include "engine/host/log/RunReport.h"
#include "engine/host/settings/Registry.h"
#include "engine/presentation/playing/PlaySession.h"
#include "platform/Machine.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <random>

namespace ambrel {

namespace {

std::tm Now() {
    const std::time_t now = std::time(nullptr);
    std::tm local{};
    localtime_r(&now, &local);
    return local;
}

WString DateText() {
    char text[16];
    const std::tm now = Now();
    std::strftime(text, sizeof(text), "%m/%d/%y", &now);
    return text;
}

WString InstallPath() {
    static WString path = u"Not Installed";
    if (OpenRegistryRoot(0, MakerKey)) GetRegistryValue(u"Search Path", path);
    return path;
}

WString Random() {
    static std::minstd_rand numbers(
        static_cast<unsigned>(std::chrono::steady_clock::now().time_since_epoch().count()));
    return WString(static_cast<double>(numbers() % 1000) * 0.001);
}

const Vision* Presentation() {
    const PlaySession* session = PlaySession::Current();
    return session ? &session->presentation : nullptr;
}

WString SceneTime() {
    const PlaySession* session = PlaySession::Current();
    return WString(session ? session->SceneTime() * 0.001 : 0.0);
}

// Returns the pixel of the canvas that is under the mouse. If the mouse is beside the canvas, returns the
// nearest pixel.
Vector3 MouseOnCanvas() {
    const PlaySession* session = PlaySession::Current();
    const GObject* view = session ? session->presentation.View() : nullptr;
    Vector3 place{mouse.x, mouse.y, 0};
    if (!view) return place;
    view->UnmapPoint(place.x, place.y, Mapping::Position);
    const auto pixel = [](double value, int size) { return std::clamp(std::floor(value), 0.0, size - 1.0); };
    const PresentationProperties& canvas = session->presentation.properties;
    return {pixel(place.x, canvas.canvasWidth), pixel(place.y, canvas.canvasHeight), 0};
}

WString Canvas(int PresentationProperties::*size) {
    const Vision* presentation = Presentation();
    return WString(presentation ? presentation->properties.*size : 0);
}

WString KeyboardShowing() {
    const GObject* keyboard = OnScreenKBObject::Find();
    return WString(keyboard && keyboard->IsVisible());
}

WString Bytes(int64_t amount) {
    return FormatQuantity(amount, Quantity::Bytes, 2);
}
WString VideoMemory(int64_t amount) {
    return amount ? Bytes(amount) : WString(u"(Unavailable)");
}

WString GraphicsCard() {
    static const std::string name = platform::GraphicsCardName();
    return name.empty() ? WString(u"(Unavailable)") : WString::FromUtf8(name);
}

/// Functions that return the values of the built-in variables, in the order of their list. There may be more
/// variables than functions. The others are not available on this system.
constexpr WString (*Readers[])() = {
    [] { return WString(u"true"); }, // Value of the variable "3D_Active".
    [] { return WString(MeasureCPUSpeed()); },
    [] { return WString(u"2.01.0005"); },
    InstallPath,
    [] { return TimeText(Now()); },
    [] { return ShortTimeText(Now()); },
    DateText,
    DateText,
    SceneTime,
    [] { return WString(MouseOnCanvas().x); },
    [] { return WString(MouseOnCanvas().y); },
    [] { return Canvas(&PresentationProperties::canvasWidth); },
    [] { return Canvas(&PresentationProperties::canvasHeight); },
    KeyboardShowing,
    Random,
    [] { return WString::FromUtf8(platform::ProcessorName()); },
    [] { return Bytes(platform::PhysicalMemory().total); },
    [] { return Bytes(platform::PhysicalMemory().available); },
    [] { return WString::FromUtf8(platform::SystemName()); },
    GraphicsCard,
    [] { return VideoMemory(vscreen.GetTotalVidMem()); },
    [] { return VideoMemory(vscreen.GetTotalNLVidMem()); },
    [] { return VideoMemory(vscreen.GetFreeVidMem()); },
    [] { return VideoMemory(vscreen.GetFreeNLVidMem()); },
};

} // namespace

WString ReadSystemVariable(int index) {
    const auto place = static_cast<size_t>(index);
    return place < std::size(Readers) ? Readers[place]() : WString(u"(Unavailable)");
}

WString TimeText(const std::tm& time) {
    const int hour = time.tm_hour % 12 == 0 ? 12 : time.tm_hour % 12;
    return Format("%d:%02d:%02d %hs\n", hour, time.tm_min, time.tm_sec, time.tm_hour < 12 ? "am" : "pm");
}

WString ShortTimeText(const std::tm& time) {
    return Format("%d:%02d:%02d", time.tm_hour, time.tm_min, time.tm_sec);
}

} // namespace ambrel
