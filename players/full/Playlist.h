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

/// Files to be played one after the other.
class Playlist {
public:
    /// Reads a playlist file: a line of options, then a quoted file name a line. False when it cannot be
    /// read.
    bool ReadFile(const WString& file);
    void Add(const WString& file) { entries_.push_back(file); }
    /// Adds the playable files of a folder, "Song 2" before "Song 10". `folder` ends with a backslash. Hidden
    /// files are left out.
    void ScanFolder(const WString& folder, bool recurse);

    /// Nothing at the end; at random there is none.
    std::optional<WString> Next();
    std::optional<WString> Previous();
    /// True if another entry comes next, or came before.
    bool HasNext() const;
    bool HasPrevious() const { return random ? !before_.empty() : playing_.value_or(0) > 0; }

    bool HasEntriesBesides(const std::set<WString>& entries) const;
    const std::vector<WString>& Entries() const { return entries_; }

    bool random = false;
    bool repeat = false;

private:
    const WString& Play(size_t entry) { return entries_[playing_.emplace(entry)]; }

    std::vector<WString> entries_;
    std::optional<size_t> playing_;
    static constexpr size_t MostBefore = 100;
    std::deque<size_t> before_; ///< entries that played before, for going back while `random` is set
    std::minstd_rand chance_{
        static_cast<unsigned>(std::chrono::steady_clock::now().time_since_epoch().count())};
};

/// Playlists on top of each other: when the top one has ended, the one below goes on where it stood.
class PlaylistStack {
public:
    void Push(Playlist list);
    /// Null while there is none.
    Playlist* Top() { return lists_.empty() ? nullptr : &lists_.back(); }

    std::optional<WString> Next();
    std::optional<WString> Previous();
    bool HasNext() const { return std::ranges::any_of(lists_, &Playlist::HasNext); }
    bool HasPrevious() const { return !lists_.empty() && lists_.back().HasPrevious(); }
    bool HasEntriesBesides(const std::set<WString>& entries) const;

private:
    std::vector<Playlist> lists_;
};

} // namespace ambrel
