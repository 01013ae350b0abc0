#include "engine/actors/Actor.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/gui/graphic/Placeholders.h"
#include "engine/host/FileTypes.h"
#include "engine/path/VisionStep.h"

namespace ambrel {

namespace {

/// Numbers without a kind of their own once had one.
const char* ActorKindName(ActorTypeCode typeCode) {
    constexpr const char* names[] = {"Image",    "Text", "Sound",      "Media",      "Three D", "Button",
                                     "Num Type", "MCI",  "Background", "Last Scene", "OLE"};
    const auto index = static_cast<size_t>(typeCode);
    if (index < std::size(names)) return names[index];
    return typeCode == ActorTypeCode::Window ? "Window" : "CheckBox";
}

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
    out << "\t\tActor: " << MarkupOfPlainText(Name()) << "\n\t\t[\n";
    if (detail > 0) {
        out << "\t\t\tType: " << ActorKindName(typeCode_);
        switch (typeCode_) {
        case ActorTypeCode::Image:
            out << ", FileName:  " << file << ", " << ImageFileTypeName(GetFileName());
            break;
        case ActorTypeCode::Media:
            out << ", FileName:  " << file << ", " << MediaFileTypeName(GetFileName());
            break;
        case ActorTypeCode::Threed:
            out << ", FileName:  " << file << ", " << ModelFileTypeName(GetFileName());
            break;
        case ActorTypeCode::Sound: out << ", FileName:  " << file; break;
        default: break;
        }
        if (!comment.IsEmpty()) {
            WString indented = comment;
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
