#pragma once

#include <pthread.h>

namespace fixture {

/// While this object exists, no new threads can be started, because each would need an impossibly large
/// stack.
class NoThreads {
public:
    NoThreads() {
        pthread_getattr_default_np(&before_);
        pthread_attr_t hopeless = before_;
        pthread_attr_setstacksize(&hopeless, size_t{1} << 47);
        pthread_setattr_default_np(&hopeless);
    }
    ~NoThreads() { pthread_setattr_default_np(&before_); }
    NoThreads(const NoThreads&) = delete;
    NoThreads& operator=(const NoThreads&) = delete;

private:
    pthread_attr_t before_;
};

} // namespace fixture
