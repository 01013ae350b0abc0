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
/// respond, its text is kept and written later. Paths are those of the operating system.
class DelayedWrites {
public:
    struct Text {
        std::string bytes{};
        std::string
            separator{};       ///< text that ends an unfinished row in the file before the bytes are appended
        std::string origin{};  ///< for a new file: path of the file whose contents are copied into it first
        bool replaces = false; ///< true: the bytes replace the file; false: they are appended
    };

    /// Returns the only instance. It outlives the presentations, because a text may be written after its
    /// presentation has ended.
    static DelayedWrites& Get();

    /// Queues `text` for the file at `path`. Write() writes it later.
    void Add(const std::string& path, const Text& text);
    /// Writes the queued text for `path`. Returns 0, or an error number of the system. After an error, the
    /// text stays in the queue.
    int Write(const std::string& path);

    /// Tries again to write all texts that could not be written. Files locked by other programs are skipped.
    void RetryDelayedWrites() { RetryDelayedWrites({}); }
    /// Must be called when the last presentation ends. Tries to write all remaining texts and logs which
    /// files still cannot be written.
    void FlushDelayedWrites();
    /// Must be called before the program ends. Tries to write all remaining texts. If a file cannot be
    /// written, `askWhere` returns the file to try next, which may be the same one. If it returns an empty
    /// name, the text is not saved.
    void FlushDelayedWrites(
        const std::function<WString(const WString& file, const std::string& reason)>& askWhere);

    /// Returns the contents that the file will have after its queued text is written. Without this text, a
    /// counter would continue from an old value. With `isDiskUnavailable`, returns the contents that the file
    /// had when it was last read.
    std::optional<std::string> Read(const std::string& path, bool isDiskUnavailable,
                                    const platform::IfUnreadable& ifUnreadable);

private:
    struct Entry : Text {
        /// Old contents of a file that could not be replaced. If the file has other contents later, another
        /// player has saved a newer value. The text in this queue is then discarded.
        std::optional<std::string> former{};

        bool IsDelayedWriteOutdated(const std::string& path) const;
    };

    void RetryDelayedWrites(std::chrono::milliseconds patience);
    int WriteEntry(const Entry& entry, const std::string& path, std::chrono::milliseconds patience);
    void RemoveOutdatedDelayedWrites();
    std::optional<std::string> ReadFileOrLastContents(const std::string& path) const;

    std::map<std::string, Entry> waiting_; ///< texts that are not written yet, by the path of their file
    /// Contents of files when they were last read or replaced. Empty if there was no file.
    std::map<std::string, std::string> lastSeen_;
};

} // namespace ambrel
