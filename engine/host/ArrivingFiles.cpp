#include "engine/host/ArrivingFiles.h"

#include <algorithm>
#include <atomic>
#include <condition_variable>
#include <filesystem>
#include <mutex>
#include <utility>
#include <vector>

namespace ambrel {

namespace {

/// Protects the data of all ArrivingFiles objects.
std::mutex mutex;
std::condition_variable hasArrived;
std::vector<ArrivingFiles*> atWork;
std::atomic<bool> isAnyAtWork = false;

std::string RealPath(const std::string& path) {
    std::error_code ignored;
    return std::filesystem::weakly_canonical(path, ignored);
}

} // namespace

ArrivingFiles::~ArrivingFiles() {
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

void ArrivingFiles::Add(const std::string& nativePath, Writer write) {
    files_.push_back({RealPath(nativePath), std::move(write)});
}

void ArrivingFiles::Start() {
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

ArrivingFiles* ArrivingFiles::Find(const std::string& path) {
    const auto found = std::ranges::find_if(atWork, [&path](const ArrivingFiles* arriving) {
        return std::ranges::find(arriving->files_, path, &File::path) != arriving->files_.end();
    });
    return found == atWork.end() ? nullptr : *found;
}

bool ArrivingFiles::IsArriving(const std::string& nativePath) {
    if (!isAnyAtWork) return false;
    const std::string path = RealPath(nativePath);
    const std::lock_guard lock(mutex);
    return Find(path);
}

void ArrivingFiles::Hurry(const std::string& nativePath) {
    if (!isAnyAtWork) return;
    const std::string path = RealPath(nativePath);
    const std::lock_guard lock(mutex);
    if (ArrivingFiles* arriving = Find(path)) arriving->PutFirst(path);
}

void ArrivingFiles::Await(const std::string& nativePath) {
    if (!isAnyAtWork) return;
    const std::string path = RealPath(nativePath);
    std::unique_lock lock(mutex);
    if (ArrivingFiles* arriving = Find(path)) arriving->PutFirst(path);
    hasArrived.wait(lock, [&path] { return !Find(path); });
}

void ArrivingFiles::PutFirst(const std::string& path) {
    const auto file = std::ranges::find(files_, path, &File::path);
    std::rotate(files_.begin(), file, std::next(file));
}

void ArrivingFiles::Run() {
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
