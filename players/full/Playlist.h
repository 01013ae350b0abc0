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

/// A list of files that are played one after the other.
class Playlist {
public:
    /// Reads a playlist file. The first line contains options, each of the others a file name in quotes.
    /// Returns false if the file cannot be read.
    bool ReadFile(const WString& file);
    void Add(const WString& file) { entries_.push_back(file); }
    /// Adds all files of a folder that can be played, except hidden ones. Numbers are sorted by value: "Song
    /// 2" comes before "Song 10". `folder` must end with a backslash.
    void ScanFolder(const WString& folder, bool recurse);

    /// Returns the next file. Returns nothing at the end of the list. With `random`, the list never ends.
    std::optional<WString> Next();
    std::optional<WString> Previous();
    /// True if there is another entry after or before the current one.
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
    std::deque<size_t>
        before_; ///< entries that were played before; used for going back while `random` is set
    std::minstd_rand chance_{
        static_cast<unsigned>(std::chrono::steady_clock::now().time_since_epoch().count())};
};

/// Several playlists. A playlist can contain other playlists. When the inner one has ended, the outer one
/// continues.
class PlaylistStack {
public:
    void Push(Playlist list);
    /// Returns the playlist that is playing now, or null if there is none.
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
