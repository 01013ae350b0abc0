#include "engine/actors/ActorKinds.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/gui/graphic/Placeholders.h"
#include "engine/path/VisionStep.h"

namespace ambrel {

namespace {

void AppendPointPrograms(const StepPath& path, WString& out, const CommandText& describe) {
    for (int i = 0; i < path.PointCount(); ++i) {
        const Program& program = path.GetPointEvent(i)->program;
        if (program.IsEmpty()) continue;
        out << "\t\t\tPoint " << i << "\n";
        program.AppendReportText(out, 4, describe);
        out << "\n";
    }
}

} // namespace

void Actor::AppendReportText(int detail, WString& out, const CommandText& describe) const {
    const WString file = FileNameAsMarkup(GetFileName());
    out << "\t\tActor: " << PlainTextToMarkup(Name()) << "\n\t\t[\n";
    if (detail > 0) {
        const ActorKind& kind = *FindActorKind(typeCode_);
        out << "\t\t\tType: " << kind.reportName;
        if (kind.fileType) {
            const WString type = kind.fileType(GetFileName());
            out << ", FileName:  " << file << (type.IsEmpty() ? "" : ", ") << type;
        }
        if (!comment.IsEmpty()) {
            WString indented = PlainTextToMarkup(comment);
            indented.ReplaceAll(u"\n", u"\n\t\t\t\t\t\t\t");
            out << "\n\t\t\tComment: " << indented;
        }
        out << "\n\n";
    }
    if (!programs_.IsEmpty()) {
        out << "\t\t\tActor Scripts\n\n";
        programs_.AppendReportText(out, 3, describe);
    }
    for (const auto& step : steps_) {
        if (const StepPath* path = step->GetPath()) AppendPointPrograms(*path, out, describe);
    }
    out << "\t\t]\n";
}

} // namespace ambrel
