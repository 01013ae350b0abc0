#include "platform/desktop/Mail.h"

#include "platform/Processes.h"

#include <string_view>

namespace ambrel::platform {

namespace {

std::string Encoded(std::string_view text, std::string_view alsoPlain = "") {
    constexpr std::string_view Plain = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-_.~";
    constexpr char Digits[] = "0123456789ABCDEF";
    std::string out;
    char before = 0;
    for (const char unit : text) {
        if (unit == '\n' && before != '\r') out += "%0D"; // lines of a mail end with CR LF
        before = unit;
        if (Plain.find(unit) != Plain.npos || alsoPlain.find(unit) != alsoPlain.npos) {
            out += unit;
        } else {
            out += '%';
            out += Digits[static_cast<unsigned char>(unit) >> 4];
            out += Digits[unit & 15];
        }
    }
    return out;
}

} // namespace

std::string MailtoAddress(const Mail& mail) {
    return "mailto:" + Encoded(mail.to, "@,+") + "?subject=" + Encoded(mail.subject) +
           "&body=" + Encoded(mail.body);
}

std::vector<std::string> MailProgramCommand(const Mail& mail) {
    if (mail.attachment.empty()) return {"xdg-open", MailtoAddress(mail)};
    return {"xdg-email", "--utf8", "--attach", mail.attachment, MailtoAddress(mail)};
}

bool ComposeMail(const Mail& mail) {
    return StartDesktopProgram(MailProgramCommand(mail));
}

} // namespace ambrel::platform
