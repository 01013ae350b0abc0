#pragma once

#include "engine/host/WString.h"
#include "platform/ReadFile.h"

#include <chrono>
#include <functional>
#include <map>
#include <optional>
#include <string>

namespace ambrel {

/// Writes texts to data files. If a file cannot be written, e.g. because its disk is full or does not
/// respond, its text is kept and written later. All paths are native ones.
class DelayedWrites {
public:
    struct Text {
        std::string bytes{};
        std::string separator{}; ///< ends an unfinished row in the file before the bytes are appended
        std::string origin{};    ///< path of the file whose contents a new file begins with
        bool replaces = false;   ///< otherwise the bytes are appended
    };

    /// There is one instance, because a presentation may end before its text can be written.
    static DelayedWrites& Get();

    /// Adds `text` to the text for the file at `path`, or replaces it. Nothing is written yet.
    void Add(const std::string& path, const Text& text);
    /// Writes the text for `path`. Returns 0, or an error number of the system. After an error, the text is
    /// kept.
    int Write(const std::string& path);

    /// Tries to write everything that is kept. Files locked by other programs are skipped.
    void Retry() { Retry({}); }
    /// Tries the same when the last presentation ends, and logs what is still not saved.
    void Finish();
    /// Tries the same before the program ends. If a file cannot be written, `askWhere` returns the file to
    /// try next, which may be the same one. An empty name gives up.
    void Finish(const std::function<WString(const WString& file, const std::string& reason)>& askWhere);

    /// Returns the contents that the file will have when its text is written, so that a counter continues
    /// from its last value. If the disk is away, returns the contents last seen there.
    std::optional<std::string> Read(const std::string& path, bool isDiskAway,
                                    const platform::IfUnreadable& ifUnreadable);

private:
    struct Entry : Text {
        /// Contents of a file that could not be replaced. If the file holds something else later, another
        /// player has saved a newer value.
        std::optional<std::string> former{};

        bool IsOutdated(const std::string& path) const;
    };

    void Retry(std::chrono::milliseconds patience);
    int WriteEntry(const Entry& entry, const std::string& path, std::chrono::milliseconds patience);
    void DropOutdated();
    std::optional<std::string> ReadOrRecall(const std::string& path) const;

    std::map<std::string, Entry> waiting_; ///< by path
    /// Contents of files when they were last read or replaced. Empty if there was no file.
    std::map<std::string, std::string> lastSeen_;
};

} // namespace ambrel
