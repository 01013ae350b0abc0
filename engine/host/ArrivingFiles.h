#pragma once

#include <deque>
#include <functional>
#include <string>
#include <thread>

namespace ambrel {

/// Files that are written while the program goes on. Until then, only their beginnings stand under their
/// names.
class ArrivingFiles {
public:
    /// Puts the whole file in its place, or removes it. It answers false, and is called again, when it had to
    /// give up because `goesOn` did. It runs on another thread, where nothing may be logged.
    using Writer = std::function<bool(const std::function<bool()>& goesOn)>;

    ArrivingFiles() = default;
    /// What has not arrived yet never will.
    ~ArrivingFiles();
    ArrivingFiles(const ArrivingFiles&) = delete;
    ArrivingFiles& operator=(const ArrivingFiles&) = delete;

    void Add(const std::string& nativePath, Writer write);
    /// After the last one was added.
    void Start();

    static bool IsArriving(const std::string& nativePath);
    /// The file comes next.
    static void Hurry(const std::string& nativePath);
    /// Returns when the whole file is there.
    static void Await(const std::string& nativePath);

private:
    struct File {
        std::string path;
        Writer write;
    };

    /// In all that are at work; the caller holds the lock.
    static ArrivingFiles* Find(const std::string& path);
    void PutFirst(const std::string& path);
    void Run();

    std::deque<File> files_; ///< the first is being written
    bool stops_ = false;
    std::thread thread_;
};

} // namespace ambrel
