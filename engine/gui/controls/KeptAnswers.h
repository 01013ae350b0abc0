#pragma once

#include "engine/host/WString.h"

#include <optional>

namespace ambrel {

// What the user has said of messages that he does not want to see again, by their keys.

/// Nothing for a message that is to be shown. A note, which has one button, is settled with 0. Of a question,
/// the answer must be known.
std::optional<int> KeptAnswer(const WString& key, size_t buttonCount);
/// Nothing: the message is shown the next time, too.
void KeepAnswer(const WString& key, size_t buttonCount, std::optional<int> answer);
/// All of them are shown again.
void ForgetKeptAnswers();

} // namespace ambrel
