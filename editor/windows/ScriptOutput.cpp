#include "editor/windows/ScriptOutput.h"

#include "engine/display/text/TextMarkup.h"
#include "engine/host/Format.h"

#include <algorithm>
#include <utility>

namespace ambrel {

ScriptOutput::~ScriptOutput() {
    if (&ScriptConsole::Current() == this) ScriptConsole::Install(nullptr);
}

bool ScriptOutput::Create(GObject* parent, const TagList& tags) {
    if (!ListViewObject::Create(parent, tags)) return false;
    ScriptConsole::Install(this);
    return true;
}

void ScriptOutput::Print(const WString& line) {
    // Maximum number of lines, and number of old lines that are deleted when it is reached. A script may
    // print continuously.
    constexpr int most = 5000, dropped = 500;
    if (GetRowCount() >= most) {
        for (int i = 0; i < dropped; ++i) DeleteRow(0);
        for (int* row : {&burstStart_, &wantedTop_})
            if (*row >= 0) *row = std::max(0, *row - dropped);
    }
    AddItem(line.IsEmpty() ? WString(u" ") : line);
    if (burstStart_ < 0) wantedTop_ = GetRowCount() - 1;
}

bool ScriptOutput::PrintError(const WString& script, int line, const WString& description) {
    const WString place = script == u"Console" ? WString() : Format("%s, line %d: ", script, line);
    const WString text = place + description;
    for (size_t from = 0, end = 0; end < text.Length(); from = end + 1) {
        end = std::min(text.Find(u'\n', from), text.Length());
        Print(u"|CA00000" + PlainTextToMarkup(text.Substring(from, end - from)));
    }
    return true;
}

void ScriptOutput::BeginOutput() {
    if (burstStart_ < 0) burstStart_ = GetRowCount();
}

void ScriptOutput::EndOutput() {
    if (burstStart_ >= 0) wantedTop_ = burstStart_;
    burstStart_ = -1;
}

void ScriptOutput::Draw() {
    if (wantedTop_ >= 0) SetTop(std::exchange(wantedTop_, -1));
    ListViewObject::Draw();
}

} // namespace ambrel
