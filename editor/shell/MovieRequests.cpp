#include "editor/shell/MovieRequests.h"

#include "editor/Editor.h"
#include "editor/menus/FileCommands.h"
#include "editor/publish/MissingFiles.h"
#include "editor/shell/Playing.h"
#include "editor/windows/Windows.h"
#include "engine/actors/Placeholder.h"
#include "engine/commands/data/PlayState.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/screen/Screen.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/controls/requesters/Notifications.h"
#include "engine/gui/graphic/Placeholders.h"
#include "engine/host/files/FileContents.h"
#include "engine/host/files/FileTypes.h"
#include "engine/host/files/Files.h"
#include "engine/presentation/Vision.h"
#include "platform/files/Paths.h"

#include <algorithm>
#include <utility>

namespace ambrel {

namespace {

/// Makes the screen at least as large as the canvas, because a movie is recorded from the screen. The
/// destructor restores the old size.
class RoomForCanvas {
public:
    RoomForCanvas() : size_(SizeOfScreen()) {
        vscreen.GetScreen()->Resize({0, 0, std::max(size_.width, double(vscreen.canvasWidth)),
                                     std::max(size_.height, double(vscreen.canvasHeight))});
    }
    ~RoomForCanvas() {
        if (!ProgramRunning) return;
        Screen& screen = *vscreen.GetScreen();
        const platform::Area client = screen.Window()->ClientArea();
        const bool isWindowed = screen.Mode() == ScreenMode::Windowed;
        screen.Resize(isWindowed ? Rect(0, 0, client.width, client.height) : size_);
        if (screen.Window()->IsFullScreen() != screen.CoversMonitor())
            screen.SendMess(nullptr, MSG_SCREENCHANGE, 1);
    }
    RoomForCanvas(const RoomForCanvas&) = delete;
    RoomForCanvas& operator=(const RoomForCanvas&) = delete;

private:
    static Rect SizeOfScreen() {
        return {0, 0, double(vscreen.GetScreenWidth()), double(vscreen.GetScreenHeight())};
    }
    const Rect size_;
};

/// Returns the file name that is suggested for a movie, without an extension. The file is in the folder of
/// the presentation. If the presentation was never saved, it is in the user's folder for videos.
WString OfferedName(const Editor& editor, const WString& title) {
    const FileCommands& files = *editor.files;
    const WString folder =
        files.HasFileName() ? GetPathFolder(files.currentFileName) : WString(platform::VideosFolder());
    const WString name = folder + ToValidFileName(title);
    // The scene of a dropped film has the name of the film. The new movie must not replace it.
    for (const auto& scene : editor.presentation->Scenes())
        for (const Actor* actor : scene->Actors())
            if (IsInFileGroup(actor->GetFileName(), filegroup::Movie) &&
                IsSameFile(GetPathWithoutExtension(actor->GetFileName()), name))
                return name + " movie";
    return name;
}

} // namespace

void MovieRequests::DoPendingWork() {
    if (frameRecorder || editor_.playing->IsPlaying()) return;
    if (std::exchange(editor_.requests.presentationMovie, false)) MakePresentationMovie();
    if (std::exchange(editor_.requests.sceneMovie, false)) MakeSceneMovie();
}

void MovieRequests::MakePresentationMovie() {
    presentationMovie_.fileName = OfferedName(editor_, TitleOfFile(editor_.files->currentFileName));
    const double length = editor_.presentation->CalcLength();
    if (!AskForMovieSettings(presentationMovie_, length) || !AskForMissingFiles(editor_)) return;
    const auto play = [this] { editor_.playing->Play(); };
    const auto toNextScene = [] { PlayState::Current().events |= play::NextScene; };
    Record(presentationMovie_, length, play, toNextScene);
}

void MovieRequests::MakeSceneMovie() {
    const VisionChapter* scene = editor_.playing->SceneToPreview();
    if (!scene) return;
    sceneMovie_.fileName = OfferedName(editor_, scene->GetName());
    const double length = scene->CalcLength();
    if (AskForMovieSettings(sceneMovie_, length) && AskForMissingFiles(editor_, scene))
        Record(sceneMovie_, length, [this] { editor_.playing->Preview(); });
}

bool MovieRequests::AskForMovieSettings(MovieSettings& settings, double length) {
    // Suggest the size of the canvas. The author can change it.
    settings.width = editor_.presentation->properties.canvasWidth;
    settings.height = editor_.presentation->properties.canvasHeight;
    return RunMovieWindow(editor_, settings, length);
}

void MovieRequests::Record(const MovieSettings& settings, double length, const std::function<void()>& play,
                           const std::function<void()>& toNextScene) {
    const AllMediaShown allMedia;
    WriteMovie movie(settings, length, toNextScene);
    if (movie.HasNoRecordingError()) {
        const RoomForCanvas room;
        play();
    }
    if (movie.FinishMovieFile()) {
        const char* result = movie.WasStoppedEarly()
                                 ? "The Movie Creation was Interrupted.\nThe Movie is not complete.\n"
                                 : "The movie was created successfully\n";
        PostNotification({.message = result + PlainTextToMarkup(PathForDisplay(settings.fileName)),
                          .buttons = "Continue",
                          .title = "Movie",
                          .width = 420,
                          .height = 150});
    } else if (movie.ErrorCode() != WriteMovie::Interrupted) { // no message if the user cancelled
        PostNotification(
            {.message = "There was an Error Creating the Movie.\n" + PlainTextToMarkup(movie.ErrorText()),
             .buttons = "Ok",
             .title = "Movie",
             .width = 350,
             .height = 150});
    }
}

} // namespace ambrel
