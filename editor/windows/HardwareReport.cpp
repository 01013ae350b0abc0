#include "editor/windows/HardwareReport.h"

#include "engine/commands/script/ScriptHost.h"
#include "engine/gui/base/DisplayDevices.h"

#include <algorithm>

namespace ambrel {

WString InspectMachine(bool measureMemory, const HardwareProgress& progress) {
    constexpr char file[] = "c:\\hardware.log";
    SetHardwareLogFile(file);
    InspectHardware(measureMemory, progress);
    return ReadTextFileToString(file).value_or(WString());
}

WString ConclusionOf(const WString& report) {
    constexpr std::u16string_view mark = u"#Conclusion\n";
    const size_t start = report.Find(mark);
    return start == WString::npos ? WString() : report.Substring(start + mark.size());
}

} // namespace ambrel
