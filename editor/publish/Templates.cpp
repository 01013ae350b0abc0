#include "editor/publish/Templates.h"

#include "engine/host/Format.h"
#include "engine/host/NameSortKey.h"
#include "engine/host/files/Files.h"
#include "engine/host/files/Folders.h"

#include <algorithm>

namespace ambrel {

std::vector<WString> FindTemplates() {
    std::vector<WString> names;
    for (const WString& folder : {ProgramFolders().runPath + "Templates\\", WString(OwnTemplates)}) {
        const auto first = static_cast<std::ptrdiff_t>(names.size());
        for (const FolderEntry& entry : ListFolderEntries(folder + "*.vzn", TreatAsEmpty)) {
            if (!entry.isFolder) names.push_back(folder + entry.name);
        }
        std::ranges::sort(names.begin() + first, names.end(), {},
                          [](const WString& name) { return NameSortKey(GetPathWithoutExtension(name)); });
    }
    return names;
}

WString NewTemplateName() {
    if (!CreateFolderPath(OwnTemplates)) return {};
    for (int number = 0; number < 1000; ++number) {
        const WString name = Format("%sTemplate%03d.vzn", OwnTemplates, number);
        if (IsNameFree(name)) return name;
    }
    return {};
}

} // namespace ambrel
