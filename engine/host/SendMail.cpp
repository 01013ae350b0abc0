#include "engine/host/SendMail.h"

#include "engine/host/log/CallTrace.h"
#include "engine/host/log/Log.h"
#include "platform/desktop/Mail.h"
#include "platform/files/Paths.h"

#include <cctype>

namespace ambrel {

namespace {

/// Replaces codes such as "%0d" by the character with this hexadecimal number. Only codes that begin with a
/// digit count, so that a text like "5%fee" stays unchanged.
std::string WithoutNumbers(const std::string& text) {
    std::string out;
    for (size_t i = 0; i < text.size(); ++i) {
        const bool isNumber = text[i] == '%' && i + 2 < text.size() &&
                              std::isdigit(static_cast<unsigned char>(text[i + 1])) &&
                              std::isxdigit(static_cast<unsigned char>(text[i + 2]));
        out += isNumber ? static_cast<char>(std::stoi(text.substr(i + 1, 2), nullptr, 16)) : text[i];
        if (isNumber) i += 2;
    }
    return out;
}

bool Compose(const platform::Mail& mail) {
    if (ComposeMail(mail)) return true;
    LogError("there is no mail program to send the message with");
    return false;
}

} // namespace

bool SendMail(const WString& to, const WString& subject, const WString& text, const WString& attachment) {
    const CallTrace trace("SendMail()");
    return Compose({to.ToUtf8(), subject.ToUtf8(), text.ToUtf8(),
                    attachment.IsEmpty() ? std::string() : platform::NativePath(attachment.View())});
}

bool SendMailViaShell(const WString& to, const WString& subject, const WString& body) {
    const CallTrace trace("SendMailViaShell()");
    return Compose({to.ToUtf8(), subject.ToUtf8(), WithoutNumbers(body.ToUtf8()), {}});
}

} // namespace ambrel
