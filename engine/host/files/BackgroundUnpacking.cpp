#include "engine/host/files/BackgroundUnpacking.h"

#include <algorithm>
#include <atomic>
#include <condition_variable>
#include <filesystem>
#include <mutex>
#include <utility>
#include <vector>

namespace ambrel {

namespace {

/// Protects the data of all BackgroundUnpacking objects.
std::mutex mutex;
std::condition_variable hasArrived;
std::vector<BackgroundUnpacking*> atWork;
std::atomic<bool> isAnyAtWork = false;

std::string RealPath(const std::string& path) {
    std::error_code ignored;
    return std::filesystem::weakly_canonical(path, ignored);
}

} // namespace

BackgroundUnpacking::~BackgroundUnpacking() {
    {
        const std::lock_guard lock(mutex);
        stops_ = true;
    }
    if (thread_.joinable()) thread_.join();
    const std::lock_guard lock(mutex);
    std::erase(atWork, this);
    isAnyAtWork = !atWork.empty();
    hasArrived.notify_all();
}

void BackgroundUnpacking::Add(const std::string& nativePath, Writer write) {
    files_.push_back({RealPath(nativePath), std::move(write)});
}

void BackgroundUnpacking::Start() {
    if (files_.empty()) return;
    try {
        const std::lock_guard lock(mutex);
        atWork.push_back(this);
        isAnyAtWork = true;
        thread_ = std::thread([this] { Run(); });
    } catch (const std::system_error&) {
        Run(); // If no thread can be started, write the files now.
    }
}

BackgroundUnpacking* BackgroundUnpacking::Find(const std::string& path) {
    const auto found = std::ranges::find_if(atWork, [&path](const BackgroundUnpacking* arriving) {
        return std::ranges::find(arriving->files_, path, &File::path) != arriving->files_.end();
    });
    return found == atWork.end() ? nullptr : *found;
}

bool BackgroundUnpacking::IsBeingUnpacked(const std::string& nativePath) {
    if (!isAnyAtWork) return false;
    const std::string path = RealPath(nativePath);
    const std::lock_guard lock(mutex);
    return Find(path);
}

void BackgroundUnpacking::UnpackFileNext(const std::string& nativePath) {
    if (!isAnyAtWork) return;
    const std::string path = RealPath(nativePath);
    const std::lock_guard lock(mutex);
    if (BackgroundUnpacking* arriving = Find(path)) arriving->MoveFileToQueueFront(path);
}

void BackgroundUnpacking::WaitUntilUnpacked(const std::string& nativePath) {
    if (!isAnyAtWork) return;
    const std::string path = RealPath(nativePath);
    std::unique_lock lock(mutex);
    if (BackgroundUnpacking* arriving = Find(path)) arriving->MoveFileToQueueFront(path);
    hasArrived.wait(lock, [&path] { return !Find(path); });
}

void BackgroundUnpacking::MoveFileToQueueFront(const std::string& path) {
    const auto file = std::ranges::find(files_, path, &File::path);
    std::rotate(files_.begin(), file, std::next(file));
}

void BackgroundUnpacking::Run() {
    std::unique_lock lock(mutex);
    while (!stops_ && !files_.empty()) {
        const File file = files_.front();
        lock.unlock();
        const bool isDone = file.write([&] {
            const std::lock_guard look(mutex);
            return !stops_ && files_.front().path == file.path;
        });
        lock.lock();
        if (!isDone) continue;
        files_.erase(std::ranges::find(files_, file.path, &File::path));
        hasArrived.notify_all();
    }
}

} // namespace ambrel
