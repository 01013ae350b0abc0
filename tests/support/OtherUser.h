#pragma once

#include <cstdlib>
#include <filesystem>
#include <string>
#include <unistd.h>

namespace fixture {

/// The administrator may read all files. So while this object exists, a test that the administrator runs acts
/// as another user, who owns `folder` and its contents.
class OtherUser {
public:
    explicit OtherUser(const std::string& folder) {
        if (getuid() != 0) return;
        constexpr uid_t Other = 65534;
        isReady_ = chown(folder.c_str(), Other, Other) == 0;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(folder))
            isReady_ = lchown(entry.path().c_str(), Other, Other) == 0 && isReady_;
        isReady_ = isReady_ && seteuid(Other) == 0;
    }
    ~OtherUser() {
        if (getuid() == 0 && seteuid(0) != 0) std::abort();
    }
    OtherUser(const OtherUser&) = delete;
    OtherUser& operator=(const OtherUser&) = delete;

    bool IsReady() const { return isReady_; }

private:
    bool isReady_ = true;
};

} // namespace fixture
