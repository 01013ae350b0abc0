#include "editor/shell/MovieRequests.h"

#include "editor/Editor.h"
#include "editor/scene/Storyboard.h"
#include "editor/shell/Playing.h"
#include "editor/windows/Windows.h"
#include "engine/gui/controls/Notifications.h"
#include "engine/presentation/Vision.h"

#include <utility>

namespace ambrel {

void MovieRequests::Serve() {
    if (frameRecorder || editor_.playing->IsPlaying()) return;
    if (std::exchange(editor_.requests.presentationMovie, false)) MakePresentationMovie();
    if (std::exchange(editor_.requests.sceneMovie, false)) MakeSceneMovie();
}

void MovieRequests::MakePresentationMovie() {
    presentationMovie_.fileName.Clear();
    if (AskHow(presentationMovie_))
        Record(presentationMovie_, editor_.presentation->CalcLength(), [this] { editor_.playing->Play(); });
}

void MovieRequests::MakeSceneMovie() {
    if (editor_.viewMode == ViewMode::Storyboard) {
        const SmallChapterView* selected = editor_.storyboard->selectedThumb;
        editor_.currentChapter = selected ? &selected->Scene() : nullptr;
    }
    if (editor_.currentChapter && AskHow(sceneMovie_))
        Record(sceneMovie_, editor_.currentChapter->CalcLength(), [this] { editor_.playing->Preview(); });
}

bool MovieRequests::AskHow(MovieSettings& settings) {
    const MovieSettings usual;
    settings.width = usual.width;
    settings.height = usual.height;
    settings.aviKeyFrameInterval = usual.aviKeyFrameInterval;
    settings.aviDataRate = usual.aviDataRate;
    settings.aviQuality = usual.aviQuality;
    settings.aviRate = usual.aviRate;
    return RunMovieWindow(editor_, settings);
}

void MovieRequests::Record(const MovieSettings& settings, double length, const std::function<void()>& play) {
    WriteMovie movie(settings, length);
    if (movie.IsOK()) play();
    if (movie.Finish()) {
        PostNotification({.message = "The movie was created successfully",
                          .buttons = "Continue",
                          .title = "Movie",
                          .width = 350,
                          .height = 150});
        return;
    }
    const WString reason = movie.ErrorCode() == WriteMovie::Interrupted
                               ? "The Movie Creation was Interrupted.\nThe Movie is not complete.\n"
                               : "There was an Error Creating the Movie.\n" + movie.ErrorText();
    PostNotification({.message = reason, .buttons = "Ok", .title = "Movie", .width = 350, .height = 150});
}

} // namespace ambrel
