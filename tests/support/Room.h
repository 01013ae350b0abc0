#pragma once

#include <csignal>
#include <sys/resource.h>

namespace fixture {

/// Simulates a full disk: while this object exists, no file can become longer than `bytes`.
class Room {
public:
    explicit Room(rlim_t bytes) {
        getrlimit(RLIMIT_FSIZE, &before_);
        const rlimit small{bytes, before_.rlim_max};
        setrlimit(RLIMIT_FSIZE, &small);
    }
    ~Room() {
        setrlimit(RLIMIT_FSIZE, &before_);
        std::signal(SIGXFSZ, handler_);
    }
    Room(const Room&) = delete;
    Room& operator=(const Room&) = delete;

private:
    rlimit before_;
    void (*const handler_)(int) = std::signal(SIGXFSZ, SIG_IGN);
};

} // namespace fixture
