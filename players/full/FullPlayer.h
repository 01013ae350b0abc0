#pragma once

#include "engine/host/Geometry.h"
#include "players/common/PlayerApp.h"
#include "players/full/PlayControl.h"
#include "players/full/PlayItem.h"
#include "players/full/PlayMenu.h"
#include "players/full/PlayerSettings.h"
#include "players/full/Playlist.h"

#include <utility>

namespace ambrel {

/// AmbrelPlayer: plays presentations and plain media files, one after the other, until the user quits.
///
/// Keys, menu and control bar only leave requests; each pass serves them in a fixed order. Passes run inside
/// a playing presentation too. What is opened is loaded beside what plays, and takes its place only when it
/// can be played.
class FullPlayer : public PlayerApp, public PlayCommands {
public:
    FullPlayer() : PlayerApp(FullPlayerProfile) {}
    ~FullPlayer() override;

    void PropertiesRead(Vision&) override {} // nothing changes before all of it is there
    bool AsksPasswordFirst() const override { return true; }
    void PlayEnded(Vision& presentation) override;

protected:
    platform::Size InitialWindowSize() override;
    bool Begin() override;
    void ServeRequests() override;
    platform::Size FullScreenSize() const override;
    void SetFullScreen(bool fullScreen) override;
    void ScreenResized() override;

private:
    static constexpr Colour IdleGround{21, 31, 51};

    struct Requests {
        bool stop = false; ///< stays until nothing plays any more
        bool next = false;
        bool previous = false;
        bool openFile = false;
        bool openFolder = false;
        std::vector<WString> files; ///< to play at once: from the command line, or dropped on the window
    };

    /// What plays stands still while the user chooses, answers or waits.
    class PauseForQuestion {
    public:
        explicit PauseForQuestion(FullPlayer& player) : player_(player) {
            player_.SetPausedForQuestion(true);
        }
        ~PauseForQuestion() { player_.SetPausedForQuestion(false); }
        PauseForQuestion(const PauseForQuestion&) = delete;
        PauseForQuestion& operator=(const PauseForQuestion&) = delete;

    private:
        FullPlayer& player_;
    };

    // PlayCommands
    void Do(PlayCommand command) override;
    void Set(PlayLevel level, double value) override;
    double Get(PlayLevel level) const override;

    bool IsPlaying() const { return item_ && item_->IsPlaying(); }
    /// Something plays, or is about to.
    bool IsBusy() const { return IsPlaying() || playRequested_ || opened_ || requests_.next; }
    void SeekBy(double seconds);
    /// True if the "next" or "previous" button of the control bar has something to do.
    bool MayStep(bool forward) const;
    void Toggle(bool PlayOptions::*option, bool Playlist::*ofList);

    // The steps of a pass
    void ShowRequestedMenu();
    void AskForFile();
    void AskForFolder();
    void OpenFiles();
    void StopPlaying();
    void SwitchToOpenedItem();
    void UpdateBackgroundColour();
    void StartPlaying();
    void UpdateBar();
    void QuitIfUnattended();

    /// What plays has come to its end by itself.
    void ItemEnded();

    // OpenFiles.cpp: what is played, and after what

    /// A file that the user named: a playlist, or something to play.
    void Open(const WString& file);
    void OpenList(Playlist list, const WString& name);
    /// Files, and those in folders, one after the other.
    void OpenFilesAndFolders(const std::vector<WString>& names);
    std::unique_ptr<PlayItem> LoadItem(const WString& file, WString& reason);
    /// The next entry that can be played, or the one before; null when there is none.
    template <class List>
    std::unique_ptr<PlayItem> LoadEntry(List& list, bool forward);
    void ChangeTrack(bool forward);
    void ShowFailure(const WString& file, const WString& reason);
    void SetPausedForQuestion(bool resting);
    /// The menu tells how it goes on.
    void UpdateMenuTicks();

    // PlayerWindow.cpp: the window belongs to its user

    void AdaptWindowToItem();
    platform::Size WindowSizeFor(const Stage& stage) const;
    /// Whether the user has moved or sized the window. It is his from then on.
    void DetectUserWindowChange();
    /// The player has changed it itself.
    void RememberWindowPlacement();
    bool IsBarVisible() const;
    int HeightForBar(bool fullScreen) const;
    void ResizeWindowForBar();
    /// True if the item on the screen has moving pictures of its own, and is no presentation.
    bool IsFilm() const;
    void WatchMouse();

    // PlayerInput.cpp: keys and mouse

    static void InputHook(GObject* object, GObject* sender, int message, MessParam p1, MessParam p2,
                          void* player);
    void KeyDown(int key, bool isCharacter, char16_t typed);
    void KeyUp(int key);

    PlayOptions options_;
    PlayOptions readOptions_; ///< as they were at the start
    PlayLevels levels_;
    Requests requests_;
    std::unique_ptr<PlayItem> item_;
    std::unique_ptr<PlayItem> opened_; ///< waits for the present one to end
    PlaylistStack playlists_;
    bool playlistMode_ = false;
    int resting_ = 0;

    bool cutShort_ = false; ///< the presentation did not play to its end
    int pressedKey_ = 0;    ///< it is held, and the player's
    bool pressedInShow_ = false;
    bool barWanted_ = true;
    bool barForbidden_ = false; ///< while a presentation plays
    std::unique_ptr<PlayMenu> menu_;
    GuiPtr<PlayControl> bar_;

    std::optional<bool> usersFullScreen_; ///< while a presentation has its own way
    int roomInWindow_ = 0;                ///< for the bar, when the full screen was entered
    platform::Area ownPlace_;             ///< where the player has left the window
    platform::Size sizeBefore_;
    int64_t placedAt_ = 0; ///< in the time of FrameStartTime
    bool isMoved_ = false;
    bool isSized_ = false;

    platform::Point mousePlace_;
    int64_t mouseMovedAt_ = 0; ///< in the time of FrameStartTime
    bool isPointerHidden_ = false;
};

} // namespace ambrel
