#include "platform/desktop/FileChooser.h"

#include "platform/Processes.h"
#include "platform/Unicode.h"
#include "platform/desktop/SdlX11.h"
#include "platform/files/Paths.h"

#include <dbus/dbus.h>
#include <unistd.h>

#include <cctype>
#include <cstdlib>
#include <filesystem>
#include <memory>
#include <optional>

namespace ambrel::platform {

namespace {

constexpr const char* Portal = "org.freedesktop.portal.Desktop";

struct Unref {
    void operator()(DBusConnection* connection) const {
        dbus_connection_close(connection);
        dbus_connection_unref(connection);
    }
    void operator()(DBusMessage* message) const { dbus_message_unref(message); }
};
using Connection = std::unique_ptr<DBusConnection, Unref>;
using Message = std::unique_ptr<DBusMessage, Unref>;

/// Adds a text to a D-Bus message. Replaces invalid characters, which occur in damaged file names, because
/// libdbus would abort the program.
void AppendText(DBusMessageIter& at, const std::string& text) {
    std::u16string units = ToUtf16(text);
    for (size_t i = 0; i < units.size(); ++i) {
        const auto isHalf = [&](size_t k, char16_t kind) {
            return k < units.size() && (units[k] & 0xFC00) == kind;
        };
        if (isHalf(i, 0xD800) && isHalf(i + 1, 0xDC00))
            ++i;
        else if (isHalf(i, 0xD800) || isHalf(i, 0xDC00))
            units[i] = 0xFFFD;
    }
    const std::string valid = ToUtf8(units);
    const char* chars = valid.c_str();
    dbus_message_iter_append_basic(&at, DBUS_TYPE_STRING, &chars);
}

/// Adds the options of a request to a D-Bus message for the desktop's portal service, which shows the file
/// chooser.
class Options {
public:
    explicit Options(DBusMessageIter& parent) : parent_(parent) {
        dbus_message_iter_open_container(&parent_, DBUS_TYPE_ARRAY, "{sv}", &array_);
    }
    ~Options() { dbus_message_iter_close_container(&parent_, &array_); }
    Options(const Options&) = delete;
    Options& operator=(const Options&) = delete;

    template <class Write>
    void Add(const char* name, const char* type, Write write) {
        DBusMessageIter entry, value;
        dbus_message_iter_open_container(&array_, DBUS_TYPE_DICT_ENTRY, nullptr, &entry);
        dbus_message_iter_append_basic(&entry, DBUS_TYPE_STRING, &name);
        dbus_message_iter_open_container(&entry, DBUS_TYPE_VARIANT, type, &value);
        write(value);
        dbus_message_iter_close_container(&entry, &value);
        dbus_message_iter_close_container(&array_, &entry);
    }
    void AddText(const char* name, const std::string& text) {
        Add(name, "s", [&](DBusMessageIter& value) { AppendText(value, text); });
    }
    void AddFlag(const char* name, bool flag) {
        Add(name, "b", [&](DBusMessageIter& value) {
            const dbus_bool_t wide = flag;
            dbus_message_iter_append_basic(&value, DBUS_TYPE_BOOLEAN, &wide);
        });
    }
    void AddPath(const char* name, const std::string& path) {
        Add(name, "ay", [&](DBusMessageIter& value) {
            DBusMessageIter bytes;
            const char* chars = path.c_str();
            dbus_message_iter_open_container(&value, DBUS_TYPE_ARRAY, "y", &bytes);
            dbus_message_iter_append_fixed_array(&bytes, DBUS_TYPE_BYTE, &chars,
                                                 static_cast<int>(path.size()) + 1);
            dbus_message_iter_close_container(&value, &bytes);
        });
    }

private:
    DBusMessageIter& parent_;
    DBusMessageIter array_;
};

/// Turns "*.png" into "*.[pP][nN][gG]", because the file chooser distinguishes upper and lower case in
/// patterns.
std::string AnyCase(const std::string& pattern) {
    std::string result;
    for (const char c : pattern) {
        const auto letter = static_cast<unsigned char>(c);
        if (std::isalpha(letter)) {
            result += '[';
            result += static_cast<char>(std::tolower(letter));
            result += static_cast<char>(std::toupper(letter));
            result += ']';
        } else {
            result += c;
        }
    }
    return result == "*.*" ? "*" : result;
}

void WriteFilter(DBusMessageIter& parent, const FileFilter& filter) {
    DBusMessageIter entry, patterns;
    dbus_message_iter_open_container(&parent, DBUS_TYPE_STRUCT, nullptr, &entry);
    AppendText(entry, filter.name);
    dbus_message_iter_open_container(&entry, DBUS_TYPE_ARRAY, "(us)", &patterns);
    for (const std::string& pattern : filter.patterns) {
        DBusMessageIter pair;
        const dbus_uint32_t isGlob = 0;
        dbus_message_iter_open_container(&patterns, DBUS_TYPE_STRUCT, nullptr, &pair);
        dbus_message_iter_append_basic(&pair, DBUS_TYPE_UINT32, &isGlob);
        AppendText(pair, AnyCase(pattern));
        dbus_message_iter_close_container(&patterns, &pair);
    }
    dbus_message_iter_close_container(&entry, &patterns);
    dbus_message_iter_close_container(&parent, &entry);
}

Message MakeRequest(const FileQuestion& question, const std::string& owner, const std::string& token) {
    const bool save = question.kind == FileQuestion::Kind::Save;
    Message request(dbus_message_new_method_call(Portal, "/org/freedesktop/portal/desktop",
                                                 "org.freedesktop.portal.FileChooser",
                                                 save ? "SaveFile" : "OpenFile"));
    DBusMessageIter arguments;
    dbus_message_iter_init_append(request.get(), &arguments);
    AppendText(arguments, owner);
    AppendText(arguments, question.title);
    Options options(arguments);
    options.AddText("handle_token", token);
    if (question.multiple) options.AddFlag("multiple", true);
    if (question.kind == FileQuestion::Kind::Folder) options.AddFlag("directory", true);
    if (!question.folder.empty()) options.AddPath("current_folder", question.folder);
    if (save && !question.name.empty()) options.AddText("current_name", question.name);
    if (!question.filters.empty()) {
        options.Add("filters", "a(sa(us))", [&](DBusMessageIter& value) {
            DBusMessageIter list;
            dbus_message_iter_open_container(&value, DBUS_TYPE_ARRAY, "(sa(us))", &list);
            for (const FileFilter& filter : question.filters) WriteFilter(list, filter);
            dbus_message_iter_close_container(&value, &list);
        });
        if (question.filter >= 0 && question.filter < static_cast<int>(question.filters.size()))
            options.Add("current_filter", "(sa(us))", [&](DBusMessageIter& value) {
                WriteFilter(value, question.filters[question.filter]);
            });
    }
    return request;
}

std::string TextAt(DBusMessageIter& at) {
    if (dbus_message_iter_get_arg_type(&at) != DBUS_TYPE_STRING) return {};
    const char* text;
    dbus_message_iter_get_basic(&at, &text);
    return text;
}

FileAnswer ReadResponse(DBusMessage* response, const FileQuestion& question) {
    FileAnswer answer;
    answer.filter = question.filter;
    DBusMessageIter arguments, results;
    if (!dbus_message_iter_init(response, &arguments) ||
        dbus_message_iter_get_arg_type(&arguments) != DBUS_TYPE_UINT32)
        return answer;
    dbus_uint32_t outcome;
    dbus_message_iter_get_basic(&arguments, &outcome);
    if (outcome != 0 || !dbus_message_iter_next(&arguments) ||
        dbus_message_iter_get_arg_type(&arguments) != DBUS_TYPE_ARRAY)
        return answer;
    for (dbus_message_iter_recurse(&arguments, &results);
         dbus_message_iter_get_arg_type(&results) == DBUS_TYPE_DICT_ENTRY; dbus_message_iter_next(&results)) {
        DBusMessageIter entry, value, content;
        dbus_message_iter_recurse(&results, &entry);
        const std::string name = TextAt(entry);
        dbus_message_iter_next(&entry);
        if (dbus_message_iter_get_arg_type(&entry) != DBUS_TYPE_VARIANT) continue;
        dbus_message_iter_recurse(&entry, &value);
        const int type = dbus_message_iter_get_arg_type(&value);
        if (type != DBUS_TYPE_ARRAY && type != DBUS_TYPE_STRUCT) continue;
        dbus_message_iter_recurse(&value, &content);
        if (name == "uris") {
            for (; dbus_message_iter_get_arg_type(&content) == DBUS_TYPE_STRING;
                 dbus_message_iter_next(&content))
                if (std::string path = PathFromUri(TextAt(content)); !path.empty())
                    answer.names.push_back(std::move(path));
        } else if (name == "current_filter") {
            const std::string chosen = TextAt(content);
            for (size_t i = 0; i < question.filters.size(); ++i)
                if (question.filters[i].name == chosen) answer.filter = static_cast<int>(i);
        }
    }
    return answer;
}

/// Asks the desktop's portal service to show a file chooser. Returns nothing if there is no such service.
std::optional<FileAnswer> AskPortal(const FileQuestion& question, const std::string& owner,
                                    const std::function<bool()>& idle) {
    const Connection bus(dbus_bus_get_private(DBUS_BUS_SESSION, nullptr));
    if (!bus) return std::nullopt;
    dbus_connection_set_exit_on_disconnect(bus.get(), FALSE);
    dbus_bus_add_match(bus.get(),
                       "type='signal',interface='org.freedesktop.portal.Request',member='Response'", nullptr);
    dbus_bus_add_match(bus.get(),
                       "type='signal',interface='org.freedesktop.DBus',member='NameOwnerChanged',"
                       "arg0='org.freedesktop.portal.Desktop'",
                       nullptr);
    static int count = 0;
    const Message request =
        MakeRequest(question, owner, "ambrel" + std::to_string(getpid()) + "_" + std::to_string(++count));
    dbus_uint32_t number = 0;
    if (!dbus_connection_send(bus.get(), request.get(), &number)) return std::nullopt;

    // Wait for the answer to the request. The first request may have to start the service, which can take
    // seconds.
    std::string chooser;
    while (dbus_connection_read_write(bus.get(), 20)) {
        while (const Message message{dbus_connection_pop_message(bus.get())}) {
            if (dbus_message_get_reply_serial(message.get()) == number) {
                const char* handle = nullptr;
                if (!dbus_message_get_args(message.get(), nullptr, DBUS_TYPE_OBJECT_PATH, &handle,
                                           DBUS_TYPE_INVALID))
                    return std::nullopt;
                chooser = handle;
            } else if (!chooser.empty()) {
                if (dbus_message_is_signal(message.get(), "org.freedesktop.portal.Request", "Response") &&
                    dbus_message_has_path(message.get(), chooser.c_str()))
                    return ReadResponse(message.get(), question);
                // Stop waiting if the service that shows the file chooser has crashed or ended.
                if (dbus_message_is_signal(message.get(), DBUS_INTERFACE_DBUS, "NameOwnerChanged"))
                    return FileAnswer{};
            }
        }
        // Stop waiting if `idle` returns false. The file chooser then closes, because the connection to its
        // service is closed.
        if (!idle()) break;
    }
    return FileAnswer{};
}

std::optional<FileAnswer> AskZenity(const FileQuestion& question, const std::string& owner,
                                    const std::function<bool()>& idle) {
    std::vector<std::string> command{"zenity", "--file-selection", "--separator=\n",
                                     "--title=" + question.title};
    if (question.kind == FileQuestion::Kind::Save) command.push_back("--save");
    if (question.kind == FileQuestion::Kind::Folder) command.push_back("--directory");
    if (question.multiple) command.push_back("--multiple");
    if (!question.folder.empty()) command.push_back("--filename=" + question.folder + "/" + question.name);
    for (const FileFilter& filter : question.filters) {
        std::string option = "--file-filter=" + filter.name + " |";
        for (const std::string& pattern : filter.patterns) option += " " + AnyCase(pattern);
        command.push_back(option);
    }
    bool isAttached = false;
    const auto attachAndIdle = [&] {
        isAttached = isAttached || AttachToOwnerOnX11(owner);
        return idle();
    };
    const std::optional<ProgramResult> result = RunProgram(command, attachAndIdle);
    if (!result) return std::nullopt;
    const std::string& output = result->output;
    FileAnswer answer;
    answer.filter = question.filter;
    for (size_t start = 0, end; (end = output.find('\n', start)) != std::string::npos; start = end + 1)
        answer.names.push_back(output.substr(start, end - start));
    return answer;
}

} // namespace

std::string PathFromUri(const std::string& uri) {
    constexpr std::string_view Scheme = "file://";
    if (!uri.starts_with(Scheme)) return {};
    const size_t slash = uri.find('/', Scheme.size());
    if (slash == std::string::npos) return {};
    std::string path;
    for (size_t i = slash; i < uri.size(); ++i) {
        if (uri[i] == '%' && i + 2 < uri.size() && std::isxdigit(static_cast<unsigned char>(uri[i + 1])) &&
            std::isxdigit(static_cast<unsigned char>(uri[i + 2]))) {
            path += static_cast<char>(std::stoi(uri.substr(i + 1, 2), nullptr, 16));
            i += 2;
        } else {
            path += uri[i];
        }
    }
    return path;
}

FileAnswer ChooseFile(const FileQuestion& asked, const std::string& owner,
                      const std::function<bool()>& idle) {
    FileQuestion question = asked;
    // If the folder does not exist, e.g. on a removed USB stick, show the documents folder. Otherwise, the
    // file chooser would show the program's current folder.
    std::error_code error;
    if (!std::filesystem::is_directory(question.folder, error))
        question.folder = NativePath(DocumentsFolder());
    if (auto answer = AskPortal(question, owner, idle)) return *answer;
    if (auto answer = AskZenity(question, owner, idle)) return *answer;
    return {.asked = false};
}

} // namespace ambrel::platform
