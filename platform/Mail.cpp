#include "platform/Mail.h"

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

std::string MailAddress(const Mail& mail) {
    return "mailto:" + Encoded(mail.to, "@,+") + "?subject=" + Encoded(mail.subject) +
           "&body=" + Encoded(mail.body);
}

std::vector<std::string> MailOpener(const Mail& mail) {
    if (mail.attachment.empty()) return {"xdg-open", MailAddress(mail)};
    return {"xdg-email", "--utf8", "--attach", mail.attachment, MailAddress(mail)};
}

bool ComposeMail(const Mail& mail) {
    return StartDesktopProgram(MailOpener(mail));
}

} // namespace ambrel::platform
