#pragma once

namespace ambrel {

/// A key of the on-screen keyboard: its position in the picture of the keyboard, and the characters that it
/// types without and with Caps Lock. The picture is generated from the table of these keys.
struct KeyboardKey {
    int x, y, width, height;
    char16_t plain, shifted;
};

namespace keyboard {

constexpr int Width = 599;
constexpr int Height = 183;
/// Position and size of the light on the Caps Lock key
constexpr int LightX = 42, LightY = 96, LightWidth = 6, LightHeight = 3;

constexpr char16_t CapsLock = 1, Backspace = 8, Tab = 9, Enter = 13;

constexpr KeyboardKey Keys[] = {
    {6, 2, 28, 28, u'`', u'~'},          {45, 2, 28, 28, u'1', u'!'},
    {86, 2, 28, 28, u'2', u'@'},         {126, 2, 28, 28, u'3', u'#'},
    {166, 2, 28, 28, u'4', u'$'},        {205, 2, 28, 28, u'5', u'%'},
    {246, 2, 28, 28, u'6', u'^'},        {286, 2, 28, 28, u'7', u'&'},
    {326, 2, 28, 28, u'8', u'*'},        {366, 2, 28, 28, u'9', u'('},
    {406, 2, 28, 28, u'0', u')'},        {446, 2, 28, 28, u'-', u'_'},
    {486, 2, 28, 28, u'=', u'+'},        {526, 2, 64, 28, Backspace, Backspace},
    {5, 38, 46, 28, Tab, Tab},           {66, 38, 28, 28, u'q', u'Q'},
    {106, 38, 28, 28, u'w', u'W'},       {146, 38, 28, 28, u'e', u'E'},
    {186, 38, 28, 28, u'r', u'R'},       {226, 38, 28, 28, u't', u'T'},
    {266, 38, 28, 28, u'y', u'Y'},       {306, 38, 28, 28, u'u', u'U'},
    {346, 38, 28, 28, u'i', u'I'},       {386, 38, 28, 28, u'o', u'O'},
    {426, 38, 28, 28, u'p', u'P'},       {466, 38, 28, 28, u'[', u'{'},
    {506, 38, 28, 28, u']', u'}'},       {546, 38, 48, 28, u'\\', u'|'},
    {5, 76, 48, 28, CapsLock, CapsLock}, {75, 76, 28, 28, u'a', u'A'},
    {115, 76, 28, 28, u's', u'S'},       {155, 76, 28, 28, u'd', u'D'},
    {195, 76, 28, 28, u'f', u'F'},       {235, 76, 28, 28, u'g', u'G'},
    {275, 76, 28, 28, u'h', u'H'},       {315, 76, 28, 28, u'j', u'J'},
    {355, 76, 28, 28, u'k', u'K'},       {395, 76, 28, 28, u'l', u'L'},
    {435, 76, 28, 28, u';', u':'},       {475, 76, 28, 28, u'\'', u'"'},
    {516, 76, 76, 28, Enter, Enter},     {96, 115, 28, 28, u'z', u'Z'},
    {136, 115, 28, 28, u'x', u'X'},      {176, 115, 28, 28, u'c', u'C'},
    {216, 115, 28, 28, u'v', u'V'},      {256, 115, 28, 28, u'b', u'B'},
    {296, 115, 28, 28, u'n', u'N'},      {336, 115, 28, 28, u'm', u'M'},
    {376, 115, 28, 28, u',', u'<'},      {416, 115, 28, 28, u'.', u'>'},
    {456, 115, 28, 28, u'/', u'?'},      {197, 153, 185, 22, u' ', u' '},
};

} // namespace keyboard
} // namespace ambrel
