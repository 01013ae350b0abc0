/*
 * Checks what reaches the log in normal use, from traced calls and when the program dies, and
 * which hooks receive debug keys. The fixture starts a.log in a scratch folder and switches
 * tracing on; its destructor switches it off again because the flags are global. Fatal errors run
 * inside EXPECT_EXIT, that is, in a child process. Only its exit state, its error output and its
 * files remain, so the parent reads the log and the saved work afterwards.
 */
#include "engine/host/log/Log.h"

#include "engine/host/DebugKeys.h"
#include "engine/host/log/CriticalError.h"
#include "engine/host/log/RunReport.h"
#include "engine/host/tests/TempFolder.h"
#include "platform/Processes.h"
#include "tests/support/Await.h"
#include "tests/support/FakePrograms.h"

#include <csignal>
#include <filesystem>
#include <gmock/gmock.h>
#include <new>
#include <thread>

namespace ambrel {

class LogTest : public TempFolder {
protected:
    LogTest() {
        SetLogFile(folder + "a.log");
        LogPrintf("start\n");
        TracingEnabled = true;
    }
    ~LogTest() override { TracingEnabled = TraceEcho = false; }
    // Called from a noexcept lambda, these two functions lead to std::terminate while their
    // exception is still current, so a handler can find out what was thrown.
    static void RunOutOfMemory() { throw std::bad_alloc(); }
    static void Boom() { throw std::runtime_error("boom"); }
    bool LogHas(const std::string& text) const { return Read("a.log").find(text) != std::string::npos; }
};

TEST_F(LogTest, MovesWithItsName) {
    LogPrintfLn("%s", WString(u"größer"));
    // Setting the same name again must not empty the log.
    SetLogFile(folder + "a.log");
    // The literal is split because the e would otherwise be read as a further digit of the escape
    // \x9F.
    EXPECT_TRUE(LogHas("start\r\ngr\xC3\xB6\xC3\x9F"
                       "er\r\n"));
    Write("b.log", "older");
    // The text logged so far moves along and replaces the older content of b.log; a.log
    // disappears.
    SetLogFile(folder + "b.log");
    LogPrintf("more");
    EXPECT_NE(Read("b.log").find("start"), std::string::npos);
    EXPECT_EQ(Read("b.log").find("older"), std::string::npos);
    EXPECT_TRUE(Read("b.log").ends_with("more"));
    EXPECT_FALSE(FileExists(folder + "a.log"));
    SetLogFile("logs.log");
    EXPECT_EQ(LogFile(), "c:\\logs.log");
}

TEST_F(LogTest, DoesNotFillTheDisk) {
    // 17 << 20 is 17 MiB, which is beyond the limit. The next output starts a new log, and the old
    // one is kept as a.log0.
    std::filesystem::resize_file(NativeLogFile(), 17 << 20);
    LogPrintf("latest");
    EXPECT_EQ(Read("a.log"), "latest");
    EXPECT_NE(Read("a.log0").find("start"), std::string::npos);
}

TEST_F(LogTest, ErrorsNameTheOpenCalls) {
    const int object = 0;
    CallTrace outer("Outer()");
    {
        CallTrace inner("Thing::Method()", &object);
        // An object that is given but null marks the call as illegal, whereas Outer() names no
        // object and is listed normally.
        CallTrace lost("Thing::Lost()", nullptr);
        LogError("went wrong");
    }
    LogTraceBack(false);
    EXPECT_TRUE(LogHas("#error\r\n---"));
    EXPECT_TRUE(LogHas(">>> Error: went wrong\r\n"));
    EXPECT_TRUE(LogHas("\r\n>Outer()(LogTest.cpp:"));
    // Each open call is indented by one blank more than its caller.
    EXPECT_TRUE(LogHas("\r\n >Thing::Method()(LogTest.cpp:"));
    EXPECT_TRUE(LogHas(") (0x0) <<< ILLEGAL CALL TO UNINITIALISED CLASS METHOD\r\n"));
    EXPECT_TRUE(LogHas("Thing::Lost() : file LogTest.cpp, line "));
    EXPECT_TRUE(Read("a.log").ends_with(")\r\n"));
}

TEST_F(LogTest, SwitchingTracingWhileCallsAreOpenIsHarmless) {
    {
        CallTrace on("On()");
        // The destructor must still take the call off the list, or Newest would point to an object
        // that is gone.
        TracingEnabled = false;
    }
    EXPECT_EQ(CallTrace::Newest(), nullptr);
    {
        CallTrace off("Off()");
        // Inner() is indented by one blank, so Off() counts as a level although it was opened
        // while tracing was off.
        TracingEnabled = TraceEcho = true;
        CallTrace inner("Inner()");
    }
    EXPECT_EQ(CallTrace::Newest(), nullptr);
    EXPECT_TRUE(LogHas("\r\n >Inner()(LogTest.cpp:"));
    TracingEnabled = false;
    LogError("unseen");
    EXPECT_FALSE(LogHas("unseen"));
}

TEST_F(LogTest, DisplayResultsHaveNames) {
    // The first number has a name and an explanation; the second has none and gives the line
    // "unsupported error".
    LogDirectDrawError(0x887601C2);
    LogDirectDrawError(12345);
    EXPECT_TRUE(LogHas(
        "DDERR_SURFACELOST\r\n   The surface memory is gone and must be restored.\r\nunsupported error\r\n"));
}

TEST_F(LogTest, ReportsTheMachineAndTheRun) {
    LogSystemHeaders();
    WriteConclusionBlock();
    EXPECT_TRUE(LogHas("#version\r\nAmbrel Media version 2.01.0005 (build "));
    EXPECT_TRUE(LogHas("#conclusion\r\n"));
    EXPECT_GT(MeasureCPUSpeed(), 100);
    // Twelve rounds must leave ten old logs, so the oldest give way.
    for (int i = 0; i < 12; ++i) KeepPreviousLog(folder + "a.log");
    EXPECT_EQ(ListFolderEntries(folder + "a.log?", TreatAsEmpty).size(), 10u);
}

TEST_F(LogTest, AnUnhandledExceptionSavesWorkAndFails) {
    const auto fail = [&] {
        CallTrace trace("Editor::Work()");
        InstallCriticalErrorHandler();
        SetSaveWorkHook([&] { Write("saved", "work"); });
        // The exception cannot leave the noexcept lambda, so the handler runs while trace is still
        // open and can list Editor::Work().
        []() noexcept { Boom(); }();
    };
    EXPECT_EXIT(fail(), testing::ExitedWithCode(EXIT_FAILURE),
                "Critical Error: A critical error has occurred");
    EXPECT_EQ(Read("saved"), "work");
    EXPECT_TRUE(LogHas("Critical Error Handler Called\r\n   boom\r\n"));
    EXPECT_TRUE(LogHas(">Editor::Work()("));
}

TEST_F(LogTest, ALibraryThatEndsTheProgramLosesNoWork) {
    const auto fail = [&] {
        SetSaveWorkHook([&] { Write("saved", "work"); });
        platform::SetSuddenEndHandler(SaveOpenWork);
        // The library's success code must not hide the sudden end: the work is saved and the
        // program reports failure.
        std::exit(EXIT_SUCCESS);
    };
    EXPECT_EXIT(fail(), testing::ExitedWithCode(EXIT_FAILURE), "");
    EXPECT_EQ(Read("saved"), "work");
}

TEST_F(LogTest, ASecondFailureWhileSavingEndsTheProgram) {
    const auto fail = [] {
        InstallCriticalErrorHandler();
        // The hook fails while the first failure is being handled. The handler must notice that it
        // is called again and end instead of saving once more.
        SetSaveWorkHook([]() noexcept { Boom(); });
        std::terminate();
    };
    EXPECT_EXIT(fail(), testing::ExitedWithCode(EXIT_FAILURE), "");
    EXPECT_TRUE(LogHas("Critical Error Handler Called Recursive!"));
}

TEST_F(LogTest, TheLackOfMemoryIsToldEvenWhenSavingFailsOfIt) {
    const auto fail = [] {
        InstallCriticalErrorHandler();
        // Memory runs out a second time while saving, and the message must still name the lack of
        // memory.
        SetSaveWorkHook([]() noexcept { RunOutOfMemory(); });
        []() noexcept { RunOutOfMemory(); }();
    };
    EXPECT_EXIT(fail(), testing::ExitedWithCode(EXIT_FAILURE), "Resource error: Fatal Error: Out of memory");
}

TEST_F(LogTest, AnotherThreadSavesNothing) {
    const auto fail = [&] {
        InstallCriticalErrorHandler();
        SetSaveWorkHook([&] { Write("saved", "work"); });
        // The handler ends the whole process from within this thread, so join does not return. The
        // hook is left out because the main thread may be in the middle of changing the work.
        std::thread([]() noexcept { Boom(); }).join();
    };
    EXPECT_EXIT(fail(), testing::ExitedWithCode(EXIT_FAILURE), "Critical Error: .* The log file is /");
    EXPECT_FALSE(FileExists(folder + "saved"));
}

TEST_F(LogTest, AFatalSignalOnlyWritesTheLog) {
    const auto fail = [&] {
        CallTrace trace("Actor::Draw()", this);
        InstallCriticalErrorHandler();
        SetSaveWorkHook([&] { Write("saved", "work"); });
        // The signal must still kill the process after the log has been written, so that the
        // caller sees the true cause. The hook is not run.
        raise(SIGSEGV);
    };
    EXPECT_EXIT(fail(), testing::KilledBySignal(SIGSEGV), "signal 11");
    EXPECT_TRUE(LogHas("signal 11\r\n  TraceBack, newest first\r\n  Actor::Draw() (LogTest.cpp:"));
    EXPECT_FALSE(FileExists(folder + "saved"));
}

TEST_F(LogTest, ACrashLeavesABoxBehind) {
    const FakePrograms programs(native + "/programs");
    // Writes the arguments to part and then renames it, so the test cannot read a half-written
    // box.
    programs.Add("zenity", "echo \"$@\" > " + native + "/part; mv " + native + "/part " + native + "/box");
    const auto fail = [&] {
        Write("copy.vzn", "work");
        InstallCriticalErrorHandler();
        // The second argument names a copy of the work that already exists, which the box can
        // mention without the hook being run.
        SetSaveWorkHook([] {}, folder + "copy.vzn");
        raise(SIGSEGV);
    };
    EXPECT_EXIT(fail(), testing::KilledBySignal(SIGSEGV), "signal 11");
    // The box is shown by a program of its own that may outlast the crashed process, so the test
    // has to wait for its file.
    EXPECT_TRUE(fixture::Await([this] { return !Read("box").empty(); }));
    EXPECT_THAT(Read("box"), testing::HasSubstr("The log file is " + native + "/a.log"));
    EXPECT_THAT(Read("box"),
                testing::HasSubstr("copy of your unsaved work was saved in " + native + "/copy.vzn"));
}

TEST_F(LogTest, AnAbortFails) {
    EXPECT_EXIT(CriticalAbort("no timer"), testing::ExitedWithCode(EXIT_FAILURE),
                "Abort error!: no timer \".*LogTest.cpp\"");
    EXPECT_TRUE(LogHas("#error\r\nAbort: \"no timer\"\r\n"));
}

TEST(DebugKeys, TheFirstHookThatTakesAKeyKeepsIt) {
    // Static, so that the lambdas reach the counters without capturing anything.
    static int calls[2];
    const RunTimeDebugKeysHook first = [](int key, intptr_t, void* user, bool) {
        calls[0] += *static_cast<int*>(user);
        return key == 5;
    };
    const RunTimeDebugKeysHook second = [](int, intptr_t, void*, bool) { return ++calls[1] < 0; };
    EXPECT_FALSE(CheckForTunTimeDebugKeys(5, 0));
    int one = 1, ten = 10;
    AddRunTimeDebugKeysHook(first, &one);
    // Adding the same hook again replaces its user data instead of calling it twice.
    AddRunTimeDebugKeysHook(first, &ten);
    AddRunTimeDebugKeysHook(second, nullptr);
    EXPECT_TRUE(CheckForTunTimeDebugKeys(5, 0));
    EXPECT_FALSE(CheckForTunTimeDebugKeys(6, 0));
    // Only ten is in use: keys 5 and 6 add 10 each. The second hook sees only key 6, because the
    // first one keeps key 5.
    EXPECT_EQ(calls[0], 20);
    EXPECT_EQ(calls[1], 1);
    RemoveRunTimeDebugKeysHook(first);
    RemoveRunTimeDebugKeysHook(second);
}

} // namespace ambrel
