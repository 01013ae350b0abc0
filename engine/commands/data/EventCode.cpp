#include "engine/commands/data/EventCode.h"

#include "platform/desktop/Events.h"

namespace ambrel {

namespace key = platform::key;

namespace {

/// A character and another key can have the same number, e.g. "p" and F1. This value is then added to one of
/// the two numbers.
constexpr int Apart = 256;

constexpr KeyName Keys[] = {
    {32, "Space"},     {97, "A"},         {98, "B"},       {99, "C"},       {100, "D"},   {101, "E"},
    {102, "F"},        {103, "G"},        {104, "H"},      {105, "I"},      {106, "J"},   {107, "K"},
    {108, "L"},        {109, "M"},        {110, "N"},      {111, "O"},      {112, "P"},   {113, "Q"},
    {114, "R"},        {115, "S"},        {116, "T"},      {117, "U"},      {118, "V"},   {119, "W"},
    {120, "X"},        {121, "Y"},        {122, "Z"},      {49, "1"},       {50, "2"},    {51, "3"},
    {52, "4"},         {53, "5"},         {54, "6"},       {55, "7"},       {56, "8"},    {57, "9"},
    {48, "0"},         {45, "-"},         {61, "="},       {92, "\\"},      {91, "["},    {93, "]"},
    {96, "`"},         {59, ";"},         {39, "'"},       {44, ","},       {46, "."},    {47, "/"},
    {368, "F1"},       {369, "F2"},       {370, "F3"},     {371, "F4"},     {372, "F5"},  {373, "F6"},
    {374, "F7"},       {375, "F8"},       {376, "F9"},     {377, "F10"},    {378, "F11"}, {123, "F12"},
    {9, "TAB"},        {27, "Escape"},    {37, "Left"},    {295, "Right"},  {38, "Up"},   {40, "Down"},
    {33, "Page Up"},   {34, "Page Down"}, {301, "Insert"}, {302, "Delete"}, {36, "Home"}, {35, "End"},
    {8, "Back Space"}, {13, "Enter"}};
static_assert(std::size(Keys) == 74);

constexpr const char* MouseNames[] = {"Left Down", "Right Down", "Middle Down", "Left Up",
                                      "Right Up",  "Middle Up",  "Wheel Down",  "Wheel Up",
                                      "Enter",     "Exit",       "Move"};

} // namespace

EventCode KeyEventCode(int number, bool isCharacter) {
    // There are no events for characters above 0xFF.
    if (isCharacter && number > 0xFF) number = 0;
    if (isCharacter && number >= 'A' && number <= 'Z') number += 'a' - 'A';
    // True if this number means a key such as Page Up, and not the character with the same number.
    const bool meansKey =
        (number >= key::PageUp && number <= key::Down && number != key::Right) || number == key::F12;
    if (isCharacter == meansKey) number += Apart;
    return MakeEventCode(EventKind::Key, static_cast<uint32_t>(number));
}

EventCode OlderKeyEventCode(EventCode code) {
    for (const int number : {key::Right, key::Insert, key::Delete})
        if (code == KeyEventCode(number, false)) return code - Apart;
    const bool isF1To11 = code >= KeyEventCode(key::F1, false) && code < KeyEventCode(key::F12, true);
    return isF1To11 ? code - Apart : code;
}

std::span<const KeyName> KeyNames() {
    return Keys;
}

std::span<const char* const> MouseEventNames() {
    return MouseNames;
}

int KeyCodeToKeyIndex(uint32_t keyCode) {
    for (size_t i = 0; i < std::size(Keys); i++)
        if (Keys[i].code == keyCode) return static_cast<int>(i);
    return -1;
}

WString EventCodeName(EventCode code) {
    const uint32_t parameter = code & 0xFFFF;
    switch (KindOf(code)) {
    case EventKind::Mouse:
        return u"Mouse " + WString(parameter < std::size(MouseNames) ? MouseNames[parameter] : "");
    case EventKind::Key: {
        const int key = KeyCodeToKeyIndex(parameter);
        return u"Key [" + WString(Keys[key < 0 ? 0 : key].name) + u"]";
    }
    case EventKind::Trigger: return u"Trigger [" + WString(parameter) + u"]";
    case EventKind::Birth: return "Birth";
    case EventKind::MediaFinished: return "Media Finished";
    case EventKind::Death: return "Death";
    case EventKind::Collision: return "Collision";
    case EventKind::TextChanged: return "TextChanged";
    }
    return {};
}

} // namespace ambrel
