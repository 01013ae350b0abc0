#include "players/full/Film.h"

#include "engine/actors/Placeholder.h"
#include "engine/display/Bitmap.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/screen/Screen.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/host/files/Files.h"
#include "engine/host/log/Log.h"
#include "platform/media/SoundMixer.h"

#include <algorithm>
#include <cmath>

namespace ambrel {

namespace {

constexpr double TimeToLook = 5;

} // namespace

std::unique_ptr<Film> Film::Open(const WString& file, std::function<void()> ended) {
    std::unique_ptr<Film> film(new Film);
    film->media_ = NewObject<MediaObject>(
        nullptr, {tag::X(0), tag::Y(0), MediaObject::FileName(file), tag::Dead(true), tag::Hidden(true)});
    if (!film->media_ || film->media_->GetMediaKind() == MediaObject::Kind::Missing) {
        LogPrintfLn("failed to load media into media object");
        return nullptr;
    }
    film->title_ = TitleOfFile(file);
    film->ended_ = std::move(ended);
    film->media_->SetFilmEndHandler([film = film.get()] { film->EndOrRepeatFilm(); });
    const bool isPicture = file.HasExtension("gif") || file.HasExtension("tif") || file.HasExtension("tiff");
    film->isBrief_ = isPicture && MediaObject::MediaTimeToSeconds(film->media_->GetDuration()) < TimeToLook;
    film->SetLoop(false);
    return film;
}

Film::~Film() {
    // Remove this handler. Otherwise, it could still be called after this object was deleted.
    if (media_) media_->SetFilmEndHandler({});
    SetPlaying(false);
}

void Film::Enter() {
    media_->Show();
    vscreen.GetScreen()->ShowInFullResolution(media_.get());
}

void Film::SetPlaying(bool playing) {
    // `playback.playing` is the number of presentations that are playing. Films count, too, because the rest
    // of the program handles them in the same way.
    playback.playing += playing - playing_;
    if (playing != playing_) playback.paused = false;
    playing_ = playing;
}

void Film::Run(bool running) {
    if (running_) seen_ += FrameStartTime - seenSince_;
    seenSince_ = FrameStartTime;
    running_ = running;
    running ? media_->Resume() : media_->Pause();
}

void Film::Play() {
    SetPlaying(true);
    Run(true);
}

void Film::Stop() {
    SetPlaying(false);
    Run(false);
    Seek(0);
}

void Film::Pause() {
    if (!playing_ || playback.paused) return;
    playback.paused = true;
    Run(false);
}

void Film::Resume() {
    if (!IsPaused()) return;
    playback.paused = false;
    Run(true);
}

void Film::PauseForQuestion(bool resting) {
    if (playing_ && !playback.paused) Run(!resting);
}

void Film::Seek(double time) {
    const double length = Length();
    time = std::clamp(time, 0.0, length > 0 ? length : HUGE_VAL);
    seen_ = static_cast<int64_t>(time * 1000);
    seenSince_ = FrameStartTime;
    media_->Seek(isBrief_ ? 0 : static_cast<int64_t>(time * MediaObject::UnitsPerSecond), true);
}

double Film::Time() const {
    if (!isBrief_) return MediaObject::MediaTimeToSeconds(media_->GetPosition());
    const double seen = static_cast<double>(seen_ + (running_ ? FrameStartTime - seenSince_ : 0)) / 1000;
    return loop_ ? std::fmod(seen, TimeToLook) : std::min(seen, TimeToLook);
}

double Film::Length() const {
    return isBrief_ ? TimeToLook : MediaObject::MediaTimeToSeconds(media_->GetDuration());
}

void Film::EndOrRepeatFilm() {
    if (!playing_) return;
    // A short animation is repeated until the user has had enough time to look at it.
    if (isBrief_ && (loop_ || Time() < TimeToLook))
        media_->Play(true);
    else
        ended_();
}

void Film::SetLoop(bool loop) {
    loop_ = loop;
    media_->SetLoop(loop && !isBrief_);
}

void Film::SetSoundAndSpeed(const PlayLevels& levels) {
    // A presentation may have changed the volume of the whole program. Reset it.
    platform::SetOverallGain({});
    media_->SetVolume(levels.volume);
    media_->SetBalance(static_cast<int>(levels.balance * 20000 - 10000));
    media_->SetRate(levels.rate);
}

platform::Size Film::PictureSize() const {
    const Bitmap* picture = media_->HasPicture() ? media_->GetFrame() : nullptr;
    return picture ? platform::Size{picture->GetWidth(), picture->GetHeight()} : platform::Size{};
}

void Film::FitIntoScreenArea(platform::Size room) {
    const platform::Size picture = PictureSize();
    if (picture.width == 0 || picture.height == 0) return;
    const Vector3 size = FitInside({double(picture.width), double(picture.height), 0},
                                   {double(room.width), double(room.height), 0});
    const int width = RoundCoordinate(size.x), height = RoundCoordinate(size.y);
    Rect place;
    place.x = (room.width - width) / 2;
    place.y = (room.height - height) / 2;
    place.width = width;
    place.height = height;
    media_->Resize(place);
}

} // namespace ambrel
