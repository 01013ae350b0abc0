#include "engine/commands/data/ProgramMap.h"

#include <algorithm>

namespace ambrel {

Program* ProgramMap::FindProgram(EventCode code) {
    const auto found = programs_.find(code);
    return found == programs_.end() ? nullptr : &found->second;
}
const Program* ProgramMap::FindProgram(EventCode code) const {
    return const_cast<ProgramMap*>(this)->FindProgram(code);
}

bool ProgramMap::HasCommands(EventCode code) const {
    const Program* program = FindProgram(code);
    return program && !program->IsEmpty();
}

int ProgramMap::FindUsedEventOfKind(EventCode code) const {
    for (auto i = programs_.lower_bound(code); i != programs_.end() && KindOf(i->first) == KindOf(code); ++i)
        if (!i->second.IsEmpty()) return static_cast<int>(i->first);
    return -1;
}

void ProgramMap::VisitReferencedNames(const NameVisitor& visit) {
    for (auto& [code, program] : programs_) program.VisitReferencedNames(visit);
}

void ProgramMap::CollectVariableNames(std::set<WString>& names) const {
    for (const auto& [code, program] : programs_) program.CollectVariableNames(names);
}

void ProgramMap::AppendReportText(WString& text, int indent, const CommandText& describe) const {
    const std::u16string tabs(static_cast<size_t>(std::clamp(indent, 0, 54)), u'\t');
    for (const auto& [code, program] : programs_) {
        if (program.IsEmpty()) continue;
        text << tabs << EventCodeName(code) << u'\n';
        program.AppendReportText(text, indent + 1, describe);
        text << u'\n';
    }
}

size_t ProgramMap::MemoryUse() const {
    size_t size = sizeof(ProgramMap);
    for (const auto& [code, program] : programs_) size += program.MemoryUse();
    return size;
}

} // namespace ambrel
