#include "editor/windows/HardwareReport.h"

#include "engine/commands/script/ScriptHost.h"
#include "engine/gui/base/screen/DisplayDevices.h"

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
    if (start == WString::npos) return {};
    const size_t first = start + mark.size(), lineEnd = report.EndsWith(u"\n");
    return report.Substring(first, report.Length() - first - lineEnd);
}

} // namespace ambrel
