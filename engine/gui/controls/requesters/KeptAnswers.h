#pragma once

#include "engine/host/WString.h"

#include <optional>

namespace ambrel {

// Saved answers to messages that the user does not want to see again. `key` identifies the message.

/// Returns the saved answer to a message, or nothing if the message must be shown. For messages with one
/// button, the answer is always 0.
std::optional<int> LoadSavedAnswer(const WString& key, size_t buttonCount);
/// Saves the answer to a message. If `answer` is empty, deletes it, so that the message is shown again.
void SaveAnswer(const WString& key, size_t buttonCount, std::optional<int> answer);
/// Deletes all saved answers, so that all messages are shown again.
void DeleteSavedAnswers();

} // namespace ambrel
