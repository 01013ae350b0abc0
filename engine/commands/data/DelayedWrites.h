#pragma once

#include "engine/host/WString.h"
#include "platform/files/ReadFile.h"

#include <chrono>
#include <functional>
#include <map>
#include <optional>
#include <string>

namespace ambrel {

/// Writes texts to data files. If a file cannot be written now, e.g. because its disk is full, the text is
/// kept in memory and written later. File paths are those of the operating system.
class DelayedWrites {
public:
    struct Text {
        std::string bytes{};
        /// Written before `bytes` if the file does not end with this separator or a line break.
        std::string separator{};
        /// Path of another file, or empty. If the file to write does not exist yet, the contents of the other
        /// file are copied into it first.
        std::string origin{};
        /// True if `bytes` replace the contents of the file. False if they are added at its end.
        bool replaces = false;
    };

    /// Returns the only object of this class. It exists until the program ends, because a text may be written
    /// after its presentation has ended.
    static DelayedWrites& Get();

    /// Stores `text` for the file at `path`. Write() must be called to write it.
    void Add(const std::string& path, const Text& text);
    /// Writes the text that is stored for the file at `path`. Returns 0 if this succeeds, otherwise an error
    /// number of the system. After an error, the text stays in memory.
    int Write(const std::string& path);

    /// Tries again to write all stored texts.
    void RetryDelayedWrites() { RetryDelayedWrites({}); }
    /// Tries to write all stored texts, and lists those that cannot be written in the log. Must be called
    /// when the last presentation ends.
    void FlushDelayedWrites();
    /// Tries to write all stored texts. If a file cannot be written, `askWhere` asks the user for another
    /// file, and returns its name. If it returns an empty name, the text is lost. Must be called before the
    /// program ends.
    void FlushDelayedWrites(
        const std::function<WString(const WString& file, const std::string& reason)>& askWhere);

    /// Returns the contents of a file. If a text is waiting to replace them, returns this text, so that e.g.
    /// a counter does not continue from an old value. Texts that are waiting to be added at the end are not
    /// included. If `isDiskUnavailable` is true, uses the contents that the file had when it was last read.
    std::optional<std::string> Read(const std::string& path, bool isDiskUnavailable,
                                    const platform::IfUnreadable& ifUnreadable);

private:
    struct Entry : Text {
        /// Contents that the file had when it could not be replaced. If they have changed since, another
        /// player has saved a newer value, and the text stored here is not needed any more.
        std::optional<std::string> former{};

        bool IsDelayedWriteOutdated(const std::string& path) const;
    };

    void RetryDelayedWrites(std::chrono::milliseconds patience);
    int WriteEntry(const Entry& entry, const std::string& path, std::chrono::milliseconds patience);
    void RemoveOutdatedDelayedWrites();
    std::optional<std::string> ReadFileOrLastContents(const std::string& path) const;

    std::map<std::string, Entry> waiting_; ///< texts that are not written yet; the key is the file path
    /// Contents of files when they were last read or replaced. The key is the file path.
    std::map<std::string, std::string> lastSeen_;
};

} // namespace ambrel
