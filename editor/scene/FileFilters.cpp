#include "editor/scene/FileFilters.h"

#include "engine/host/FileTypes.h"

namespace ambrel {

namespace {

constexpr char AllFiles[] = "*.*";

}

std::vector<FileRequest::Filter> ImageFileFilters() {
    WString all;
    for (const PictureType& type : PictureTypes()) {
        if (type.use == PictureType::Known) continue;
        if (!all.IsEmpty()) all += ";";
        all = all + "*." + type.extension;
    }
    return {
        {"All Image Files", all},
        {"JPEG (.jpg)", "*.jpg;*.jpeg"},
        {"Portable Network Graphics (.png)", "*.png"},
        {"Bitmap (.bmp)", "*.bmp"},
        {"All Files", AllFiles},
    };
}

std::vector<FileRequest::Filter> SoundFileFilters() {
    return {{"Sound Files", "*.wav"}, {"All Files", AllFiles}};
}

std::vector<FileRequest::Filter> MediaFileFilters() {
    constexpr char movies[] = "*.avi;*.m1v;*.m2p;*.m4v;*.mkv;*.mov;*.mp4;*.mpe;*.mpeg;*.mpg;*.ogv;*.qt;*.vob;"
                              "*.webm;*.wmv";
    constexpr char sounds[] = "*.aac;*.aif;*.aiff;*.flac;*.m4a;*.mid;*.midi;*.mp3;*.oga;*.ogg;*.opus;*.wav;"
                              "*.wma";
    return {
        {"All Media Files", WString(movies) + ";" + sounds},
        {"Movie Files", movies},
        {"Sound Files", sounds},
        {"All Files", AllFiles},
    };
}

std::vector<FileRequest::Filter> ModelFileFilters() {
    return {{"3D Files", "*.3ds;*.cob;*.dxf;*.lwo"}, {"All Files", AllFiles}};
}

std::vector<WString> AskForImageFiles(const WString& title, const WString& requester) {
    const WString chosen = FileRequester(
        {.title = title, .filters = ImageFileFilters(), .requester = requester, .multiple = true});
    if (chosen.IsEmpty()) return {};
    if (SelectedFiles.empty()) return {chosen};
    std::vector<WString> files; // several files are in the chosen folder
    for (const WString& name : SelectedFiles) files.push_back(chosen + "\\" + name);
    return files;
}

} // namespace ambrel
