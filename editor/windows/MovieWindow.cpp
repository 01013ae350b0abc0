#include "editor/Editor.h"
#include "editor/menus/FileCommands.h"
#include "editor/shell/FeatureFlags.h"
#include "editor/windows/FormWindow.h"
#include "editor/windows/Windows.h"
#include "engine/gui/controls/requesters/FileToWrite.h"
#include "engine/gui/controls/requesters/RequesterClass.h"
#include "engine/host/Format.h"
#include "engine/host/files/FileTypes.h"
#include "engine/host/files/Files.h"
#include "engine/host/settings/Registry.h"

#include <algorithm>
#include <cmath>

namespace ambrel {

namespace {

using platform::MovieCodec;
using platform::MovieKind;

// Settings that store the author's choices.
constexpr struct {
    const char* name;
    int MovieSettings::*number;
} Numbers[] = {
    {"DefaultMovieKeyFrames", &MovieSettings::aviKeyFrameInterval},
    {"DefaultMovieDataRate", &MovieSettings::aviDataRate},
    {"DefaultMovieQuality", &MovieSettings::aviQuality},
    {"DefaultQTMovieQuality", &MovieSettings::quickTimeQuality},
};
constexpr struct {
    const char* name;
    double MovieSettings::*rate;
} Rates[] = {
    {"DefaultMovieAVIFrameRate", &MovieSettings::aviRate},
    {"DefaultMovieQTFrameRate", &MovieSettings::quickTimeRate},
};

void ReadDefaults(MovieSettings& settings) {
    if (!OpenRegistryRoot(0, MakerKey)) return;
    WString value;
    for (const auto& [name, number] : Numbers)
        if (GetRegistryValue(name, value)) settings.*number = value.ToInt();
    for (const auto& [name, rate] : Rates)
        if (GetRegistryValue(name, value)) settings.*rate = value.ToDouble();
    if (GetRegistryValue("DefaultMovieFourCC", value))
        settings.aviCompressor = static_cast<uint32_t>(value.ToInt());
    if (GetRegistryValue("DefaultMovieQuickTime", value))
        settings.format = value.ToBool() ? MovieKind::QuickTime : MovieKind::Avi;
    // Earlier versions proposed "Animation", and stored it even after AVI films. It is then no choice of the
    // author.
    if (GetRegistryValue("DefaultQTMovieCodec", value) &&
        !(settings.format == MovieKind::Avi && value == "Animation"))
        settings.quickTimeCompressor = value;
}

void WriteDefaults(const MovieSettings& settings) {
    if (!MakeRegistryRoot(MakerKey)) return;
    for (const auto& [name, number] : Numbers) SetRegistryValue(name, WString(settings.*number));
    for (const auto& [name, rate] : Rates) SetRegistryValue(name, WString(settings.*rate));
    SetRegistryValue("DefaultMovieFourCC", WString(settings.aviCompressor));
    SetRegistryValue("DefaultQTMovieCodec", settings.quickTimeCompressor);
    SetRegistryValue("DefaultMovieQuickTime", settings.format == MovieKind::QuickTime ? "true" : "false");
}

std::vector<WString> NamesOf(const std::vector<MovieCodec>& codecs) {
    std::vector<WString> names;
    for (const MovieCodec& codec : codecs) names.push_back(WString::FromUtf8(codec.name));
    return names;
}

// Quality of a movie: the author chooses it in percent, but each file format has its own scale.

constexpr int BestAvi = 10000, BestQuickTime = 1024;

/// Converts the quality from the scale of a file format to percent. `best` is the highest value of this
/// scale. Rounds up, because 0 percent would stand for the default quality.
int ToPercent(int quality, int best) {
    return (std::clamp(quality, 0, best) * 100 + best - 1) / best;
}
int FromPercent(int percent, int best) {
    return percent * best / 100;
}

/// Replaces the file extension by that of the movie format, because video players recognise the format by it.
void GiveExtension(WString& name, const char* extension) {
    if (name.IsEmpty()) return;
    // The file dialog may already have added an extension, as in "film.mp4.avi".
    while (IsInFileGroup(name, filegroup::Movie)) name.RemoveExtension();
    name << "." << extension;
}

} // namespace

bool RunMovieWindow(Editor& editor, MovieSettings& settings, double length) {
    ReadDefaults(settings);
    const WString folder = GetPathFolder(settings.fileName);
    const std::vector<MovieCodec> avi = platform::MovieCodecs(MovieKind::Avi);
    const std::vector<MovieCodec> quickTime = platform::MovieCodecs(MovieKind::QuickTime);
    int format = static_cast<int>(settings.format);
    int aviCodec = 0, quickTimeCodec = 0;
    for (size_t i = 0; i < avi.size(); ++i)
        if (avi[i].code == settings.aviCompressor) aviCodec = static_cast<int>(i);
    for (size_t i = 0; i < quickTime.size(); ++i)
        if (WString::FromUtf8(quickTime[i].name) == settings.quickTimeCompressor)
            quickTimeCodec = static_cast<int>(i);
    const auto extension = [&] {
        const uint32_t codec = quickTime.empty() ? 0 : quickTime[quickTimeCodec].code;
        return platform::MovieExtension(static_cast<MovieKind>(format), codec);
    };
    GiveExtension(settings.fileName, extension());

    int aviQuality = ToPercent(settings.aviQuality, BestAvi);
    int quickTimeQuality = ToPercent(settings.quickTimeQuality, BestQuickTime);

    const WString title = GetPathFileName(editor.files->currentFileName);
    FormWindow form("Create Movie Properties (" + title + ")", "Create", 440);
    form.AddPage("Movie");
    form.AddFile("Filename", settings.fileName, [&] {
        const char* kind = format == 0 ? "AVI Movies" : "QuickTime Movies";
        return FileRequester({.title = "Select movie file",
                              .kind = FileRequest::Save,
                              .filters = {{kind, WString("*.") + extension()}},
                              .requester = "MovieFile"});
    });
    form.AddChoice("Format", {"AVI", "QuickTime"}, format);
    constexpr int Smallest = 16;
    form.AddNumber("Width", settings.width, Smallest, platform::MovieFile::LargestSide);
    form.AddNumber("Height", settings.height, Smallest, platform::MovieFile::LargestSide);
    const int seconds = std::max(1, static_cast<int>(std::lround(length)));
    form.AddNote(Format("The film will last about %d:%02d minutes.", seconds / 60, seconds % 60));
    form.AddNote("QuickTime with H.264 plays in browsers and on phones.");
    form.AddNote("Scenes that wait for a click last as long as their longest path.");
    form.AddNote("The film only shows what appears by itself, without clicks.");
    form.AddNote("The film has no sound.");
    const bool isAdvanced = IsFeatureEnabled(Feature::AdvancedMovie);
    form.AddPage("AVI");
    form.AddChoice("Compressor", NamesOf(avi), aviCodec);
    form.AddNumber("Pictures per second", settings.aviRate, 1.0, 60.0);
    if (isAdvanced) {
        form.AddNumber("Quality % (0: standard)", aviQuality, 0, 100);
        form.AddNumber("Key frame every (0: any)", settings.aviKeyFrameInterval, 0, 1000);
        form.AddNumber("Bytes per second (0: any)", settings.aviDataRate, 0, 100000000);
        form.SetLastToolTip("Used instead of the quality");
        form.SetUpdateFunction([&] { form.Enable(aviQuality, settings.aviDataRate == 0); });
    }
    form.AddPage("QuickTime");
    form.AddChoice("Compressor", NamesOf(quickTime), quickTimeCodec);
    form.AddNumber("Pictures per second", settings.quickTimeRate, 1.0, 60.0);
    if (isAdvanced) form.AddNumber("Quality % (0: standard)", quickTimeQuality, 0, 100);
    const bool accepted = form.Run([&] {
        settings.format = static_cast<MovieKind>(format);
        GiveExtension(settings.fileName, extension());
        if (!settings.fileName.IsEmpty() && !IsAbsolutePath(settings.fileName))
            settings.fileName = folder + settings.fileName;
        if (settings.fileName.IsEmpty()) DoRequester("Create Movie", "You must specify a file for the movie");
        return !settings.fileName.IsEmpty() && AskToReplaceFile(settings.fileName);
    });
    if (!accepted) return false;
    settings.aviQuality = FromPercent(aviQuality, BestAvi);
    settings.quickTimeQuality = FromPercent(quickTimeQuality, BestQuickTime);
    if (!avi.empty()) settings.aviCompressor = avi[aviCodec].code;
    if (!quickTime.empty()) settings.quickTimeCompressor = WString::FromUtf8(quickTime[quickTimeCodec].name);
    WriteDefaults(settings);
    return true;
}

} // namespace ambrel
