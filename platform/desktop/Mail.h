#pragma once

#include <string>
#include <vector>

namespace ambrel::platform {

struct Mail {
    std::string to;
    std::string subject;
    std::string body;
    std::string attachment; ///< path of a file; empty for none
};

/// Opens the message in the user's mail program, where the user can edit and send it. Returns false if the
/// desktop has no command for this.
bool ComposeMail(const Mail& mail);
/// Returns the command that ComposeMail runs. The command fails if there is no mail program.
std::vector<std::string> MailProgramCommand(const Mail& mail);

/// Returns a "mailto:" address with recipient, subject and text. The attachment is not included.
std::string MailtoAddress(const Mail& mail);

} // namespace ambrel::platform
