/*
 * Checks ChooseFile with a simulated desktop portal on a private message bus, and with a script
 * named zenity where no portal answers. Serve claims the portal's name and starts a thread that
 * answers one request, so it has to come before ChooseFile. Ask makes the call and joins the
 * thread, after which the recorded request may be read. The callback given to ChooseFile decides
 * whether to keep waiting, and some tests count its calls to see what ended the dialog.
 */
#include "platform/desktop/FileChooser.h"

#include "platform/files/Paths.h"
#include "tests/support/FakePrograms.h"

#include <dbus/dbus.h>
#include <signal.h>
#include <unistd.h>

#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <thread>

#include <gmock/gmock.h>

using namespace ambrel::platform;

namespace {

/// Starts a separate message bus with a simulated file dialog whose user answers immediately.
class PortalTest : public testing::Test {
protected:
    // Starts one message bus for all tests, because the library reads its address only once.
    static void SetUpTestSuite() {
        // The daemon moves to the background, so the pipe ends soon and pclose does not wait for
        // the bus itself. The address and the process number arrive on separate lines and are read
        // in that order.
        std::FILE* output =
            popen("dbus-daemon --session --fork --print-address=1 --print-pid=1 2>/dev/null", "r");
        char address[512] = "", pid[32] = "";
        const bool started =
            std::fgets(address, sizeof address, output) && std::fgets(pid, sizeof pid, output);
        pclose(output);
        // Without a daemon bus_ stays 0, and SetUp skips each test.
        if (!started) return;
        bus_ = std::atoi(pid);
        // The line break that fgets keeps would become part of the address.
        address[std::strcspn(address, "\n")] = 0;
        setenv("DBUS_SESSION_BUS_ADDRESS", address, 1);
    }
    static void TearDownTestSuite() {
        // The daemon has detached itself and would outlive the tests if it were not ended by its
        // number.
        if (bus_) kill(bus_, SIGTERM);
        unsetenv("DBUS_SESSION_BUS_ADDRESS");
    }
    void SetUp() override {
        if (!bus_) GTEST_SKIP() << "there is no dbus-daemon";
    }

    /// Answers one request with `uris` and records the request. If `filter` is null, the dialog's program
    /// ends before the user has chosen a file.
    void Serve(std::vector<const char*> uris, const char* filter) {
        // A private connection is not shared with other users of the library in this process, so
        // the thread can close it without cutting them off.
        DBusConnection* connection = dbus_bus_get_private(DBUS_BUS_SESSION, nullptr);
        // By default, the library ends the whole process when a connection to the bus is lost.
        dbus_connection_set_exit_on_disconnect(connection, FALSE);
        // The name is claimed before the thread starts, so the service can already be found when
        // Serve returns.
        dbus_bus_request_name(connection, "org.freedesktop.portal.Desktop", 0, nullptr);
        // The arguments are captured by value because the thread outlives this call.
        portal_ = std::thread([=, this] {
            // Each round waits at most 100 milliseconds for data, then handles what has arrived.
            // The loop ends after a request was answered or when the bus is gone.
            for (bool answered = false; !answered && dbus_connection_read_write(connection, 100);)
                while (DBusMessage* message = dbus_connection_pop_message(connection)) {
                    // The bus sends messages of its own, such as the signal that a name was
                    // acquired, which must not pass for the request.
                    if (dbus_message_get_type(message) == DBUS_MESSAGE_TYPE_METHOD_CALL) {
                        member_ = dbus_message_get_member(message);
                        signature_ = dbus_message_get_signature(message);
                        // Only the first argument is read. The library returns a pointer into the
                        // message, so the text is copied before the message is released.
                        const char* owner = "";
                        dbus_message_get_args(message, nullptr, DBUS_TYPE_STRING, &owner, DBUS_TYPE_INVALID);
                        owner_ = owner;
                        Answer(connection, message, uris, filter);
                        answered = true;
                    }
                    dbus_message_unref(message);
                }
            // Flushing sends the queued answer before the connection closes. Closing also gives up
            // the service's name, by which a waiting caller can notice that the dialog's program
            // has ended.
            dbus_connection_flush(connection);
            dbus_connection_close(connection);
            dbus_connection_unref(connection);
        });
    }

    // The portal answers in two steps: the reply only names a request object, and the user's
    // choice follows as a signal from that object.
    static void Answer(DBusConnection* connection, DBusMessage* call, const std::vector<const char*>& uris,
                       const char* filter) {
        const char* handle = "/org/freedesktop/portal/desktop/request/1/ambrel";
        DBusMessage* reply = dbus_message_new_method_return(call);
        dbus_message_append_args(reply, DBUS_TYPE_OBJECT_PATH, &handle, DBUS_TYPE_INVALID);
        dbus_connection_send(connection, reply, nullptr);
        dbus_message_unref(reply);
        if (!filter) return;

        DBusMessage* response = dbus_message_new_signal(handle, "org.freedesktop.portal.Request", "Response");
        DBusMessageIter top, results, entry, value, list, pair;
        // In the portal's protocol, 0 stands for a choice and 1 for a cancelled dialog.
        const dbus_uint32_t outcome = uris.empty() ? 1 : 0;
        dbus_message_iter_init_append(response, &top);
        dbus_message_iter_append_basic(&top, DBUS_TYPE_UINT32, &outcome);
        dbus_message_iter_open_container(&top, DBUS_TYPE_ARRAY, "{sv}", &results);
        // Opens an entry with its key and leaves the variant open for the caller to fill.
        // Containers must be closed from the inside out, so close() has to follow before the next
        // entry.
        const auto open = [&](const char* name, const char* type) {
            dbus_message_iter_open_container(&results, DBUS_TYPE_DICT_ENTRY, nullptr, &entry);
            dbus_message_iter_append_basic(&entry, DBUS_TYPE_STRING, &name);
            dbus_message_iter_open_container(&entry, DBUS_TYPE_VARIANT, type, &value);
        };
        const auto close = [&] {
            dbus_message_iter_close_container(&entry, &value);
            dbus_message_iter_close_container(&results, &entry);
        };
        open("uris", "as");
        dbus_message_iter_open_container(&value, DBUS_TYPE_ARRAY, "s", &list);
        for (const char* uri : uris) dbus_message_iter_append_basic(&list, DBUS_TYPE_STRING, &uri);
        dbus_message_iter_close_container(&value, &list);
        close();
        // The filter is sent as its name with an empty list of patterns, so only the name can tell
        // which one was chosen.
        open("current_filter", "(sa(us))");
        dbus_message_iter_open_container(&value, DBUS_TYPE_STRUCT, nullptr, &pair);
        dbus_message_iter_append_basic(&pair, DBUS_TYPE_STRING, &filter);
        dbus_message_iter_open_container(&pair, DBUS_TYPE_ARRAY, "(us)", &list);
        dbus_message_iter_close_container(&pair, &list);
        dbus_message_iter_close_container(&value, &pair);
        close();
        dbus_message_iter_close_container(&top, &results);
        dbus_connection_send(connection, response, nullptr);
        dbus_message_unref(response);
    }

    FileAnswer Ask(const FileQuestion& question) {
        FileAnswer answer = ChooseFile(question, "x11:2a", [] { return true; });
        // Joining makes the recorded texts ready to read. A thread that is still joinable would
        // also end the program when it is destroyed.
        portal_.join();
        return answer;
    }

    inline static int bus_ = 0;
    std::thread portal_;
    std::string member_, signature_, owner_;
};

const std::vector<FileFilter> Filters{{"Pictures", {"*.png", "*.jpg"}}, {"All Files", {"*.*"}}};

} // namespace

TEST_F(PortalTest, TakesSeveralFilesAndTheChosenFilter) {
    Serve({"file:///p/a%20b.png", "file:///p/c.png"}, "All Files");
    const FileAnswer answer = Ask({.title = "Add", .folder = "/p", .filters = Filters, .multiple = true});
    EXPECT_THAT(answer.names, testing::ElementsAre("/p/a b.png", "/p/c.png"));
    // "All Files" is the second entry of Filters, and counting starts at 0.
    EXPECT_EQ(answer.filter, 1);
    EXPECT_EQ(member_, "OpenFile");
    EXPECT_EQ(signature_, "ssa{sv}");
    EXPECT_EQ(owner_, "x11:2a");
}

TEST_F(PortalTest, ACancelledSaveHasNoName) {
    Serve({}, "Pictures");
    // The three bytes encode U+D83D, half of a surrogate pair. The check of member_ below shows
    // that the request is sent despite them.
    const std::string halfCharacter = "new\xED\xA0\xBD.png"; // the D-Bus library rejects such invalid text
    EXPECT_TRUE(
        Ask({.kind = FileQuestion::Kind::Save, .name = halfCharacter, .filters = Filters}).names.empty());
    EXPECT_EQ(member_, "SaveFile");
}

TEST_F(PortalTest, ADialogEndsWithItsService) {
    Serve({}, nullptr);
    int calls = 0;
    // The callback would give up only at its 1000th call, so a lower count shows that the end of
    // the service ended the dialog.
    const FileAnswer answer = ChooseFile({.title = "Open"}, "", [&] { return ++calls < 1000; });
    portal_.join();
    EXPECT_TRUE(answer.asked && answer.names.empty());
    EXPECT_LT(calls, 1000);
}

TEST_F(PortalTest, ADialogEndsWithItsProgram) {
    namespace fs = std::filesystem;
    const fs::path folder = fs::temp_directory_path() / ("ambrel-chooser-" + std::to_string(getpid()));
    const ambrel::FakePrograms programs(folder);
    // With exec, sleep takes over the process of the shell, so ending the started program ends
    // sleep as well.
    programs.Add("zenity", "exec sleep 60");

    int calls = 0;
    const auto start = std::chrono::steady_clock::now();
    // The callback returns true twice and false the third time, after which it must not be asked
    // again. The limit of 30 seconds lies well below the 60 of the script, so waiting for its
    // natural end would fail.
    EXPECT_TRUE(ChooseFile({.title = "Open"}, "", [&] { return ++calls < 3; }).names.empty());
    EXPECT_EQ(calls, 3);
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(30));

    // The script now prints its own arguments, one on each line. ChooseFile takes these lines for
    // chosen names, which makes the command line visible in the answer.
    programs.Add("zenity", "printf '%s\\n' \"$@\"");
    // The requested folder does not exist, so the dialog must start in the documents folder. The
    // slash at the end marks it as a folder.
    const FileAnswer answer =
        ChooseFile({.title = "Open", .folder = "/stick/that/is/gone"}, "", [] { return true; });
    EXPECT_THAT(answer.names, testing::Contains("--filename=" + NativePath(DocumentsFolder()) + "/"));
    fs::remove_all(folder);
}
