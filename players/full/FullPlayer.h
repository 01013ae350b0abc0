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

/// The program AmbrelPlayer. Plays presentations, films and music until the user quits.
///
/// Commands that open or end a file are only stored as requests, which are executed in the next pass of the
/// main loop. If the user opens another file, the present one is paused while the new one is loaded. It only
/// ends if the new one can be played.
class FullPlayer : public PlayerApp, public PlayCommands {
public:
    FullPlayer() : PlayerApp(FullPlayerProfile) {}
    ~FullPlayer() override;

    /// Does nothing. The window is only changed when the presentation is loaded completely.
    void OnPropertiesRead(Vision&) override {}
    bool AsksPasswordFirst() const override { return true; }
    void OnPlaybackEnd(Vision& presentation) override;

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
        bool stop = false; ///< true after the command "Stop" until nothing plays any more
        bool next = false;
        bool previous = false;
        bool openFile = false;
        bool openFolder = false;
        std::vector<WString> files; ///< files to play now, e.g. those that the user has dropped on the window
    };

    /// Pauses playing, e.g. while the user answers a question. The destructor continues it.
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

    // Overrides of PlayCommands
    void Do(PlayCommand command) override;
    void Set(PlayLevel level, double value) override;
    double Get(PlayLevel level) const override;

    bool IsPlaying() const { return item_ && item_->IsPlaying(); }
    /// True if something is playing or will start soon.
    bool IsPlayingOrStarting() const { return IsPlaying() || playRequested_ || opened_ || requests_.next; }
    void SeekBy(double seconds);
    /// True if the button "Next" or "Previous" is enabled. `forward` says which of them is meant.
    bool CanChangeTrack(bool forward) const;
    void TogglePlayOption(bool PlayOptions::*option, bool Playlist::*ofList);

    // --- Steps of each pass of the main loop, in this order ---
    void ShowRequestedMenu();
    void AskForFile();
    void AskForFolder();
    void OpenFiles();
    void StopPlaying();
    void SwitchToOpenedItem();
    void UpdateBackgroundColour();
    void StartPlaying();
    void UpdateControlBar();
    void QuitIfUnattended();

    /// Called when the present file has been played to its end. Plays the next one, or repeats it if the user
    /// wants this.
    void RequestNextOrRepeat();

    // --- Choosing what is played (OpenFiles.cpp) ---

    /// Opens a file that the user has chosen. This may also be a playlist.
    void Open(const WString& file);
    void OpenList(Playlist list, const WString& name);
    /// Plays several files one after another. For a folder, plays all files in it.
    void OpenFilesAndFolders(const std::vector<WString>& names);
    std::unique_ptr<PlayItem> LoadItem(const WString& file, WString& reason);
    /// Loads the next or previous file of the list that can be played. Returns null if there is none.
    template <class List>
    std::unique_ptr<PlayItem> LoadEntry(List& list, bool forward);
    void ChangeTrack(bool forward);
    void ShowFailure(const WString& file, const WString& reason);
    void SetPausedForQuestion(bool resting);
    /// Updates the ticks in the menu, and whether the present film is repeated.
    void UpdateMenuTicks();

    // --- Size and position of the window (PlayerWindow.cpp) ---

    void AdaptWindowToItem();
    platform::Size WindowSizeFor(const Stage& stage) const;
    /// Finds out whether the user has moved or resized the window. If he has, the player no longer moves or
    /// resizes it automatically.
    void DetectUserWindowChange();
    /// Must be called when the player has moved or resized the window. Otherwise, DetectUserWindowChange()
    /// would believe that the user has done this.
    void RememberWindowPlacement();
    bool IsBarVisible() const;
    int HeightForBar(bool fullScreen) const;
    void ResizeWindowForBar();
    /// True if the present file is a film.
    bool IsFilm() const;
    void WatchMouse();

    // --- Keyboard and mouse (PlayerInput.cpp) ---

    static void InputHook(GObject* object, GObject* sender, int message, MessParam p1, MessParam p2,
                          void* player);
    void KeyDown(int key, bool isCharacter, char16_t typed);
    void KeyUp(int key);

    PlayOptions options_;
    PlayOptions readOptions_; ///< the options when the program started
    PlayLevels levels_;
    Requests requests_;
    std::unique_ptr<PlayItem> item_;
    std::unique_ptr<PlayItem> opened_; ///< loaded file that will play when the present one has ended
    /// File that could not be opened, e.g. because the user did not know its password. If nothing else is
    /// loaded, the command "Play" tries to open it again.
    WString unopenedFile_;
    PlaylistStack playlists_;
    bool playlistMode_ = false;
    int resting_ = 0;

    bool cutShort_ = false; ///< true if the presentation was stopped before its end
    /// Pressed key that is meant for the player and not for the presentation; 0 if there is none.
    int pressedKey_ = 0;
    bool pressedInShow_ = false;
    bool barWanted_ = true;
    bool barForbidden_ = false; ///< true if the present presentation hides the control bar while it plays
    std::unique_ptr<PlayMenu> menu_;
    GuiPtr<PlayControl> bar_;

    /// Has a value while a presentation or film determines whether the player uses the full screen. The value
    /// is true if the user himself had chosen full screen. His choice is restored afterwards.
    std::optional<bool> usersFullScreen_;
    /// Height of the control bar below the picture before the program switched to full screen.
    int roomInWindow_ = 0;
    platform::Area ownPlace_; ///< position and size of the window after the player has last changed them
    platform::Size sizeBefore_;
    int64_t placedAt_ = 0; ///< time when the player last changed the window, as a value of FrameStartTime
    bool isMoved_ = false;
    bool isSized_ = false;

    platform::Point mousePlace_;
    int64_t mouseMovedAt_ = 0; ///< time when the mouse last moved, as a value of FrameStartTime
    bool isPointerHidden_ = false;
};

} // namespace ambrel
