#include "engine/host/settings/Permission.h"

#include "engine/host/Sha256.h"
#include "engine/host/files/Files.h"
#include "engine/host/log/Log.h"
#include "engine/host/log/Notifier.h"
#include "engine/host/settings/HostProfile.h"
#include "engine/host/settings/Registry.h"
#include "platform/files/SharedFolders.h"

#include <algorithm>
#include <filesystem>
#include <map>
#include <utility>
#include <vector>

namespace ambrel {

namespace {

namespace fs = std::filesystem;

ActingPresentation* acting = nullptr;

bool HasHiddenPart(const fs::path& path) {
    return std::ranges::any_of(path, [](const fs::path& part) {
        return part.string().starts_with('.') && part != "." && part != "..";
    });
}

/// The user's answers until the program ends. The value is true if the presentation has permission.
std::map<WString, bool> answers;

/// Something that needs the user's permission, e.g. "start a program" and its command line.
struct Wish {
    WString action;
    WString what;
    /// If true, a refusal is stored in the settings. Otherwise, the user is asked again when the program is
    /// started the next time.
    bool storesRefusal;
    /// If the presentation wants to change a hidden file, its name. Each of these files needs its own
    /// permission.
    WString hiddenFile{};
};

bool Ask(const WString& key, const Wish& wish) {
    constexpr char Section[] = "Allowed Presentations";
    constexpr int Allow = 1;
    constexpr size_t MostLetters = 300;
    if (const auto known = answers.find(key); known != answers.end()) return known->second;
    if (WString stored; GetRegistrySectionValue(Section, key, stored)) return answers[key] = stored.ToBool();
    const WString& what = wish.what;
    const WString shown = what.Length() > MostLetters ? what.Substring(0, MostLetters) + "..." : what;
    const int answer = Notifier::Current().Ask(
        "Do You Trust This Presentation?",
        "\"" + GetPathFileName(acting->File()) + "\" wants to " + wish.action + ":\n\n" + shown +
            "\n\nAllow this only if you know who has made the presentation.",
        {"&Don't Allow", "&Allow"});
    // Do not store a refusal if nobody has answered the question.
    if (answer == Allow || (wish.storesRefusal && answer != Notifier::Cancelled))
        SetRegistrySectionValue(Section, key, answer == Allow ? "true" : "false");
    return answers[key] = answer == Allow;
}

bool Decide(const Wish& wish) {
    const auto isAllowed = [&] {
        const WString& contents = acting->ContentsHash();
        // Answers are stored by the hash of the presentation file. If the file cannot be read, the hash is
        // empty, and an answer would apply to all unreadable presentations. So refuse without asking.
        return !contents.IsEmpty() &&
               Ask(wish.hiddenFile.IsEmpty() ? contents : contents + " " + wish.hiddenFile, wish);
    };
    const bool allowed = !Host().asksForPermission || (acting && isAllowed());
    LogPrintfLn(allowed ? "The presentation may %s: %s" : "The presentation was not allowed to %s: %s",
                wish.action, wish.what);
    return allowed;
}

} // namespace

ActingPresentation::ActingPresentation(const WString& file, const WString& ownFolder,
                                       const WString& otherFolder)
    : file_(AbsolutePath(file)), ownFolders_{ownFolder, otherFolder}, outer_(std::exchange(acting, this)) {}

ActingPresentation::~ActingPresentation() {
    acting = outer_;
}

const WString& ActingPresentation::ContentsHash() {
    if (contents_.IsEmpty()) contents_ = Sha256OfFile(NativePath(file_));
    return contents_;
}

bool ActingPresentation::MayChangeWithoutAsking(const WString& file) const {
    return IsInOwnFolders(file) ||
           (outer_ && outer_->MayChangeWithoutAsking(file_) && outer_->MayChangeWithoutAsking(file));
}

bool ActingPresentation::IsInOwnFolders(const WString& file) const {
    const fs::path path = ResolvedPath(file);
    const std::vector<std::string> shared = platform::SharedFolders();
    return std::ranges::any_of(ownFolders_, [&](const WString& own) {
        if (own.IsEmpty()) return false;
        const fs::path folder = ResolvedPath(own);
        return IsWithinFolder(path, folder) && !HasHiddenPart(path.lexically_relative(folder)) &&
               std::ranges::none_of(shared, [&](const fs::path& other) {
                   std::error_code error;
                   return IsWithinFolder(fs::weakly_canonical(other, error), folder);
               });
    });
}

bool MayStartProgram(const WString& commandLine) {
    return Decide({.action = "start a program", .what = commandLine, .storesRefusal = true});
}

bool MayChangeFile(const WString& file) {
    const fs::path path = ResolvedPath(file);
    const WString shown = WString::FromUtf8(path.string());
    // A published presentation is part of its program. The viewer may type the program's name, e.g. as his
    // own name, and a command may use it as the name of a file.
    if (std::error_code error; fs::equivalent(path, "/proc/self/exe", error)) {
        LogPrintfLn("The presentation was not allowed to change its own program %s", shown);
        return false;
    }
    if (acting && acting->MayChangeWithoutAsking(file)) {
        // The user's answers are stored under the hash of the unchanged presentation file. So calculate this
        // hash before the presentation changes its own file.
        if (IsWithinFolder(ResolvedPath(acting->File()), path)) acting->ContentsHash();
        LogPrintfLn("The presentation changes its file %s", shown);
        return true;
    }
    // The user's data folder is inside a hidden folder, but its files do not count as hidden. So for files in
    // the data folder, only check the rest of the path.
    const fs::path data = ResolvedPath("c:\\");
    const bool isHidden = HasHiddenPart(IsWithinFolder(path, data) ? path.lexically_relative(data) : path);
    return Decide({.action = IsNameFree(file) ? "save data in a new file" : "change a file",
                   .what = shown,
                   .storesRefusal = false,
                   .hiddenFile = isHidden ? shown : WString()});
}

} // namespace ambrel
