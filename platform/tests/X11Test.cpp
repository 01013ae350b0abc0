#include "platform/Processes.h"
#include "platform/SdlX11.h"

#include <gtest/gtest.h>

// Its macros would break the names of all that stands before.
#include <X11/Xlib.h>
#include <dlfcn.h>

namespace ambrel::platform {

namespace {
std::string complaint;
}

/// Who asks for the copied text may have closed its window before the answer.
TEST(X11, WhatTheServerRefusesIsToldAndNothingElse) {
    void* const xlib = dlopen("libX11.so.6", RTLD_NOW);
    if (!xlib) GTEST_SKIP() << "there is no X11";
    const auto exchange = reinterpret_cast<decltype(&XSetErrorHandler)>(dlsym(xlib, "XSetErrorHandler"));
    WatchX11(nullptr);
    const XErrorHandler handler = exchange(nullptr);
    OnComplaint([](const std::string& text) { complaint = text; });
    XErrorEvent error{};
    error.request_code = 18;
    error.error_code = 3;
    error.resourceid = 0x2a;
    handler(nullptr, &error);
    OnComplaint(nullptr);
    EXPECT_EQ(complaint, "X11 refuses request 18.0 for 0x2a with error 3");
}

} // namespace ambrel::platform
