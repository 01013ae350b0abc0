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

/// The program AmbrelPlayer. Plays presentations, films and music, one after the other, until the user quits.
///
/// Keys, the menu and the control bar only store requests. Each pass of the main loop handles them in a fixed
/// order, also while a presentation is playing. A file that the user opens is loaded while the current one
/// continues to play. It replaces the current one only if it can be played.
class FullPlayer : public PlayerApp, public PlayCommands {
public:
    FullPlayer() : PlayerApp(FullPlayerProfile) {}
    ~FullPlayer() override;

    /// Does nothing, because this player only changes its window after the whole presentation was loaded.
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
        bool stop = false; ///< true from the user's command "Stop" until nothing plays any more
        bool next = false;
        bool previous = false;
        bool openFile = false;
        bool openFolder = false;
        std::vector<WString> files; ///< files to play at once, from the command line or dropped on the window
    };

    /// Pauses playing while this object exists, e.g. while the user chooses a file or answers a question.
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
    /// True if something plays or is about to play.
    bool IsPlayingOrStarting() const { return IsPlaying() || playRequested_ || opened_ || requests_.next; }
    void SeekBy(double seconds);
    /// True if the button "Next" or "Previous" of the control bar would have an effect.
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

    /// Called when the current item has reached its end without being stopped by the user.
    void RequestNextOrRepeat();

    // --- Choosing what is played (OpenFiles.cpp) ---

    /// Opens a file that the user has chosen. It may be a playlist.
    void Open(const WString& file);
    void OpenList(Playlist list, const WString& name);
    /// Plays several files one after the other. For folders, plays all files in them.
    void OpenFilesAndFolders(const std::vector<WString>& names);
    std::unique_ptr<PlayItem> LoadItem(const WString& file, WString& reason);
    /// Loads the next or the previous entry that can be played. Returns null if there is none.
    template <class List>
    std::unique_ptr<PlayItem> LoadEntry(List& list, bool forward);
    void ChangeTrack(bool forward);
    void ShowFailure(const WString& file, const WString& reason);
    void SetPausedForQuestion(bool resting);
    /// Updates the ticks of the menu items "Repeat" and "Random".
    void UpdateMenuTicks();

    // --- Size and position of the window (PlayerWindow.cpp) ---

    void AdaptWindowToItem();
    platform::Size WindowSizeFor(const Stage& stage) const;
    /// Checks whether the user has moved or resized the window. From then on, the player does not move or
    /// resize the window itself.
    void DetectUserWindowChange();
    /// Must be called after the player itself has moved or resized the window.
    void RememberWindowPlacement();
    bool IsBarVisible() const;
    int HeightForBar(bool fullScreen) const;
    void ResizeWindowForBar();
    /// True if the current item is a film, not a presentation or music.
    bool IsFilm() const;
    void WatchMouse();

    // --- Keyboard and mouse (PlayerInput.cpp) ---

    static void InputHook(GObject* object, GObject* sender, int message, MessParam p1, MessParam p2,
                          void* player);
    void KeyDown(int key, bool isCharacter, char16_t typed);
    void KeyUp(int key);

    PlayOptions options_;
    PlayOptions readOptions_; ///< options as they were when the program started
    PlayLevels levels_;
    Requests requests_;
    std::unique_ptr<PlayItem> item_;
    std::unique_ptr<PlayItem> opened_; ///< loaded item, which starts when the current one has ended
    PlaylistStack playlists_;
    bool playlistMode_ = false;
    int resting_ = 0;

    bool cutShort_ = false; ///< true if the presentation was stopped before its end
    int pressedKey_ = 0;    ///< key that is held down and belongs to the player, not to the presentation
    bool pressedInShow_ = false;
    bool barWanted_ = true;
    bool barForbidden_ = false; ///< true while a presentation plays that hides the control bar
    std::unique_ptr<PlayMenu> menu_;
    GuiPtr<PlayControl> bar_;

    /// The user's choice of full screen or window. Stored while a presentation uses the other mode, to be
    /// restored afterwards.
    std::optional<bool> usersFullScreen_;
    int roomInWindow_ = 0;    ///< height of the control bar in the window, before full screen was entered
    platform::Area ownPlace_; ///< position and size that the player has given the window
    platform::Size sizeBefore_;
    int64_t placedAt_ = 0; ///< time of the last change of the window by the player, as in FrameStartTime
    bool isMoved_ = false;
    bool isSized_ = false;

    platform::Point mousePlace_;
    int64_t mouseMovedAt_ = 0; ///< time of the last movement of the mouse, as in FrameStartTime
    bool isPointerHidden_ = false;
};

} // namespace ambrel
