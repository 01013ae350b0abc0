#pragma once

#include "engine/host/WString.h"

#include <algorithm>
#include <chrono>
#include <deque>
#include <optional>
#include <random>
#include <set>
#include <vector>

namespace ambrel {

/// A list of files that are played one after another.
class Playlist {
public:
    /// Reads a playlist file. Its first line contains options, and each further line a file name in quotes.
    /// Returns false if the file cannot be read.
    bool ReadFile(const WString& file);
    void Add(const WString& file) { entries_.push_back(file); }
    /// Adds all files in a folder that can be played, except hidden ones. If `recurse` is true, subfolders
    /// are included. `folder` must end with a backslash. Numbers in names are sorted by their value, e.g.
    /// "Song 2" before "Song 10".
    void ScanFolder(const WString& folder, bool recurse);

    /// Returns the next file, or nothing at the end of the list. If `random` or `repeat` is true, the list
    /// never ends.
    std::optional<WString> Next();
    std::optional<WString> Previous();
    /// True if there is a file after the present one.
    bool HasNextEntry() const;
    bool HasPreviousEntry() const { return random ? !before_.empty() : playing_.value_or(0) > 0; }

    bool HasEntriesBesides(const std::set<WString>& entries) const;
    const std::vector<WString>& Entries() const { return entries_; }

    bool random = false;
    bool repeat = false;

private:
    const WString& Play(size_t entry) { return entries_[playing_.emplace(entry)]; }

    std::vector<WString> entries_;
    std::optional<size_t> playing_;
    static constexpr size_t MostBefore = 100;
    /// The files that were played before. If `random` is true, Previous() returns them in reverse order.
    std::deque<size_t> before_;
    std::minstd_rand chance_{
        static_cast<unsigned>(std::chrono::steady_clock::now().time_since_epoch().count())};
};

/// A playlist can contain other playlists. This class stores the outer one and the inner ones. When an inner
/// one has ended, the outer one continues.
class PlaylistStack {
public:
    void Push(Playlist list);
    /// Returns the innermost playlist, whose files are playing now. Returns null if there is none.
    Playlist* Top() { return lists_.empty() ? nullptr : &lists_.back(); }

    std::optional<WString> Next();
    std::optional<WString> Previous();
    bool HasNextEntry() const { return std::ranges::any_of(lists_, &Playlist::HasNextEntry); }
    bool HasPreviousEntry() const { return !lists_.empty() && lists_.back().HasPreviousEntry(); }
    bool HasEntriesBesides(const std::set<WString>& entries) const;

private:
    std::vector<Playlist> lists_;
};

} // namespace ambrel
