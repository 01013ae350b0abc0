#pragma once

#include <string>
#include <vector>

namespace ambrel::platform {

struct Mail {
    std::string to;
    std::string subject;
    std::string body;
    std::string attachment; ///< a file of this machine; empty for none
};

/// Opens the message in the user's mail program, where the user sends it. False when the desktop has no way
/// to look for one.
bool ComposeMail(const Mail& mail);
/// What does it, with its arguments: it fails when there is no mail program.
std::vector<std::string> MailOpener(const Mail& mail);

/// The address that describes a message without its attachment, with every character that has a meaning of
/// its own encoded.
std::string MailAddress(const Mail& mail);

} // namespace ambrel::platform
