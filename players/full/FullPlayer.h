#pragma once

#include "players/common/PlayerApp.h"
#include "players/full/MediaPlayer.h"
#include "players/full/PlayControl.h"
#include "players/full/PlayMenu.h"
#include "players/full/PlayerSettings.h"
#include "players/full/Playlist.h"

#include <optional>
#include <set>

namespace ambrel {

/// AmbrelPlayer: plays presentations and plain media files, one after the other, until the user quits.
///
/// Keys, menu and control bar only leave requests; each pass serves them in a fixed order. Passes run inside
/// a playing presentation too, so a request that needs it gone waits until it has ended.
class FullPlayer : public PlayerApp, public PlayCommands {
public:
    FullPlayer() : PlayerApp(FullPlayerProfile) {}
    ~FullPlayer() override;

    void PropertiesRead(Vision& presentation) override;
    void PasswordRefused(Vision& presentation) override;
    void PlayEnded(Vision& presentation) override;
    void ShowPlayTime(double time) override { presentationTime_ = static_cast<int64_t>(time); }

protected:
    platform::Size PlanWindow() override;
    bool Begin() override;
    void ServeRequests() override;
    platform::Size FullScreenSize() const override;
    void ScreenResized() override;
    void TellLoadFailure(const WString& name, const WString& reason) override;

private:
    enum class Item { None, Presentation, Media };

    struct Requests {
        bool stop = false; ///< stays until nothing plays any more
        bool advance = false;
        bool next = false;
        bool previous = false;
        bool openFile = false;
        bool openFolder = false;
    };

    // PlayCommands
    void Do(PlayCommand command) override;
    void Set(PlayLevel level, double value) override;
    double Get(PlayLevel level) const override;

    bool IsPlaying() const;
    void TogglePause();
    void Step(bool forward);
    void SetRepeat(bool repeat);
    void SetRandom(bool random);

    // The steps of a pass
    void OfferMenu();
    void LoadPending();
    void PassOver(const WString& file);
    void StartPlaying();
    void ChangeTrack();
    void StopPlaying();
    void AskForFile();
    void AskForFolder();
    void UpdateBar();
    bool IsBarSeen() const;
    int RoomForBar() const;
    void MakeRoomForBar();
    void QuitWhenAlone();

    /// A file that the user named: a playlist, or something to play.
    void Open(const WString& file);
    void PlayEntry(const std::optional<WString>& entry);
    bool LoadItem(const WString& file);
    bool LoadMedia(const WString& file);
    /// The size of the film, or less when the monitor is smaller.
    platform::Size StageForPicture() const;
    void MakeStageForPicture();

    static void InputHook(GObject* object, GObject* sender, int message, MessParam p1, MessParam p2,
                          void* player);
    void KeyDown(int key);
    void KeyUp(int key);

    PlayOptions options_;
    Requests requests_;
    WString pending_; ///< the file to load next
    Item item_ = Item::None;
    PlaylistStack playlists_;
    bool playlistMode_ = false;
    std::set<WString> unplayable_; ///< entries of the list, since the last one that could be played
    MediaPlayer media_{[this] { requests_.stop = requests_.advance = true; }};

    int64_t presentationTime_ = 0; ///< in hundredths of a second
    bool cutShort_ = false;        ///< the presentation did not play to its end
    bool barWanted_ = true;
    bool barForbidden_ = false; ///< while a presentation plays
    int usedKey_ = 0;           ///< held, and a program of the presentation has it
    std::unique_ptr<PlayMenu> menu_;
    GuiPtr<PlayControl> bar_;
};

} // namespace ambrel
