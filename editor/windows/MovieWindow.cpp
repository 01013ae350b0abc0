#include "editor/Editor.h"
#include "editor/menus/FileCommands.h"
#include "editor/shell/FeatureFlags.h"
#include "editor/windows/FormWindow.h"
#include "editor/windows/Windows.h"
#include "engine/gui/controls/FileToWrite.h"
#include "engine/gui/controls/RequesterClass.h"
#include "engine/host/Files.h"

namespace ambrel {

namespace {

using platform::MovieCodec;
using platform::MovieKind;

std::vector<WString> NamesOf(const std::vector<MovieCodec>& codecs) {
    std::vector<WString> names;
    for (const MovieCodec& codec : codecs) names.push_back(WString::FromUtf8(codec.name));
    return names;
}

} // namespace

bool RunMovieWindow(Editor& editor, MovieSettings& settings) {
    const std::vector<MovieCodec> avi = platform::MovieCodecs(MovieKind::Avi);
    const std::vector<MovieCodec> quickTime = platform::MovieCodecs(MovieKind::QuickTime);
    int format = static_cast<int>(settings.format);
    int aviCodec = 0, quickTimeCodec = 0;
    for (size_t i = 0; i < avi.size(); ++i)
        if (avi[i].code == settings.aviCompressor) aviCodec = static_cast<int>(i);
    for (size_t i = 0; i < quickTime.size(); ++i)
        if (WString::FromUtf8(quickTime[i].name) == settings.quickTimeCompressor)
            quickTimeCodec = static_cast<int>(i);

    const WString title = GetPathFileName(editor.files->currentFileName);
    FormWindow form("Create Movie Properties (" + title + ")", "Create", 440);
    form.AddPage("Movie");
    form.AddFile("Filename", settings.fileName, [] {
        return FileToWrite(
            {.title = "Select movie file", .filters = {{"Movies", "*.avi;*.mov"}}, .requester = "MovieFile"});
    });
    form.AddChoice("Format", {"AVI", "QuickTime"}, format);
    constexpr int Smallest = 16, Largest = 4096;
    form.AddNumber("Width", settings.width, Smallest, Largest);
    form.AddNumber("Height", settings.height, Smallest, Largest);
    form.AddPage("AVI");
    form.AddChoice("Compressor", NamesOf(avi), aviCodec);
    form.AddNumber("Pictures a second", settings.aviRate, 1.0, 60.0);
    if (IsFeatureEnabled(Feature::AdvancedMovie)) {
        form.AddNumber("Quality (up to 10000)", settings.aviQuality, 0, 10000);
        form.AddNumber("Pictures between key frames", settings.aviKeyFrameInterval, 0, 1000);
        form.AddNumber("Bytes a second", settings.aviDataRate, 0, 100000000);
    }
    form.AddPage("QuickTime");
    form.AddChoice("Compressor", NamesOf(quickTime), quickTimeCodec);
    form.AddNumber("Pictures a second", settings.quickTimeRate, 1.0, 60.0);
    if (IsFeatureEnabled(Feature::AdvancedMovie))
        form.AddNumber("Quality (up to 1024)", settings.quickTimeQuality, 0, 1024);
    const bool accepted = form.Run([&settings] {
        if (settings.fileName.IsEmpty()) DoRequester("Create Movie", "You must specify a file for the movie");
        return !settings.fileName.IsEmpty();
    });
    if (!accepted) return false;

    settings.format = static_cast<MovieKind>(format);
    if (!avi.empty()) settings.aviCompressor = avi[aviCodec].code;
    if (!quickTime.empty()) settings.quickTimeCompressor = WString::FromUtf8(quickTime[quickTimeCodec].name);
    if (WString extension; !GetPathFileName(settings.fileName).GetExtension(extension))
        settings.fileName += settings.format == MovieKind::Avi ? ".avi" : ".mov";
    return true;
}

} // namespace ambrel
