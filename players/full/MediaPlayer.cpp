#include "players/full/MediaPlayer.h"

#include "engine/display/Bitmap.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/host/Log.h"

#include <algorithm>

namespace ambrel {

bool MediaPlayer::Load(const WString& file) {
    auto media = NewObject<MediaObject>(nullptr, {tag::X(0), tag::Y(0), MediaObject::FileName(file),
                                                  tag::Dead(true), MediaObject::Looping(loop_)});
    if (!media || media->GetKind() == MediaObject::Kind::Missing) {
        LogPrintfLn("failed to load media into media object");
        return false;
    }
    Close();
    media_ = std::move(media);
    isPicture_ = file.HasExtension("gif") || file.HasExtension("tif") || file.HasExtension("tiff");
    media_->OnEnded([this] { FileEnded(); });
    media_->SetVolume(volume_);
    SetBalance(balance_);
    media_->SetRate(rate_);
    return true;
}

void MediaPlayer::Close() {
    SetPlaying(false);
    media_.reset();
}

void MediaPlayer::SetPlaying(bool playing) {
    // Others see it as they see a presentation that plays.
    playback.playing += playing - playing_;
    playing_ = playing;
    playback.paused = false;
}

bool MediaPlayer::Play() {
    playedFrom_ = FrameStartTime;
    SetPlaying(media_ && media_->Play(true));
    return playing_;
}

void MediaPlayer::Stop() {
    if (media_) media_->Stop();
    SetPlaying(false);
}

void MediaPlayer::TogglePause() {
    if (!playing_) return;
    playback.paused = !playback.paused;
    playback.paused ? media_->Pause() : media_->Resume();
}

void MediaPlayer::SeekPercent(double percent) {
    if (media_)
        media_->Seek(static_cast<int64_t>(media_->GetDuration() * std::clamp(percent, 0.0, 100.0) * 0.01));
}

double MediaPlayer::GetPercent() const {
    const int64_t duration = media_ ? media_->GetDuration() : 0;
    return duration > 0 ? media_->GetPosition() * 100.0 / duration : 0;
}

int64_t MediaPlayer::GetTime() const {
    return media_ ? media_->GetPosition() / (MediaObject::UnitsPerSecond / 100) : 0;
}

void MediaPlayer::SetLoop(bool loop) {
    loop_ = loop;
    if (media_) media_->SetLoop(loop);
}

void MediaPlayer::SetVolume(double volume) {
    volume_ = volume;
    if (media_) media_->SetVolume(volume);
}

void MediaPlayer::SetBalance(double balance) {
    balance_ = balance;
    if (media_) media_->SetBalance(static_cast<int>(balance * 20000 - 10000));
}

void MediaPlayer::SetRate(double rate) {
    rate_ = rate;
    if (media_) media_->SetRate(rate);
}

platform::Size MediaPlayer::PictureSize() const {
    const Bitmap* picture = media_ && media_->HasPicture() ? media_->GetFrame() : nullptr;
    return picture ? platform::Size{picture->GetWidth(), picture->GetHeight()} : platform::Size{};
}

void MediaPlayer::FitInto(platform::Size stage) {
    const platform::Size picture = PictureSize();
    if (picture.width == 0 || picture.height == 0) return;
    const double scale = std::min(double(stage.width) / picture.width, double(stage.height) / picture.height);
    const int width = RoundCoordinate(picture.width * scale);
    const int height = RoundCoordinate(picture.height * scale);
    Rect place;
    place.x = (stage.width - width) / 2;
    place.y = (stage.height - height) / 2;
    place.width = width;
    place.height = height;
    media_->Resize(place);
}

void MediaPlayer::FileEnded() {
    if (!playing_) return;
    constexpr int64_t timeToLook = 5000;
    if (isPicture_ && FrameStartTime - playedFrom_ < timeToLook)
        media_->Play(true); // short animations go round
    else
        ended_();
}

} // namespace ambrel
