#pragma once

#include <deque>
#include <functional>
#include <string>
#include <thread>

namespace ambrel {

/// A queue of files that are unpacked in the background. Until a file is complete, the file on disk contains
/// only the beginning of its data.
class BackgroundUnpacking {
public:
    /// Function that unpacks a complete file, or deletes the file if the data is damaged. It calls `goesOn`
    /// from time to time. If `goesOn` returns false, the function stops and returns false, and is called
    /// again later. It runs on a background thread, so it must not write to the log.
    using Writer = std::function<bool(const std::function<bool()>& goesOn)>;

    BackgroundUnpacking() = default;
    /// Stops the background thread. Files that are not complete remain incomplete.
    ~BackgroundUnpacking();
    BackgroundUnpacking(const BackgroundUnpacking&) = delete;
    BackgroundUnpacking& operator=(const BackgroundUnpacking&) = delete;

    void Add(const std::string& nativePath, Writer write);
    /// Starts unpacking in the background. Must be called after the last Add.
    void Start();

    static bool IsBeingUnpacked(const std::string& nativePath);
    /// Moves the file to the front of the queue.
    static void UnpackFileNext(const std::string& nativePath);
    /// Blocks until the file is complete. Returns at once if the file is not in any queue.
    static void WaitUntilUnpacked(const std::string& nativePath);

private:
    struct File {
        std::string path;
        Writer write;
    };

    /// Returns the BackgroundUnpacking object that will write this file, or null. The caller must hold the
    /// lock.
    static BackgroundUnpacking* Find(const std::string& path);
    void MoveFileToQueueFront(const std::string& path);
    void Run();

    /// Files that are not complete yet. The first one is being written.
    std::deque<File> files_;
    bool stops_ = false;
    std::thread thread_;
};

} // namespace ambrel
