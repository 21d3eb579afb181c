#include "server/league/Names.h"
#include "engine/Utf8.h"
#include "foundation/Texts.h"
#include "multiplayer/Multiplayer.h"
#include "server/league/ComputerDrivers.h"
#include <algorithm>

namespace
{
// Blanks, and characters that only direct others.
const struct { char32_t first, last; } invisible[] = {
    {0, 0x20},        {0x7F, 0xA0},     {0xAD, 0xAD},     {0x34F, 0x34F},   {0x61C, 0x61C},   {0x115F, 0x1160}, {0x17B4, 0x17B5},
    {0x180B, 0x180F}, {0x2000, 0x200F}, {0x2028, 0x202F}, {0x205F, 0x206F}, {0x2800, 0x2800}, {0x3000, 0x3000}, {0x3164, 0x3164},
    {0xFE00, 0xFE0F}, {0xFEFF, 0xFEFF}, {0xFFA0, 0xFFA0}, {0xFFF0, 0xFFFB}, {0xE0000, 0xE0FFF},
};

// What other alphabets have for the letters of ComputerDriver::mark.
const struct { char letter; std::u32string_view looksAlike; } doubles[] = {
    {'C', U"\u0421\u0441\u03F9\u03F2\u216D\u217D\uFF23\uFF43"},
    {'P', U"\u0420\u0440\u03A1\u03C1\uFF30\uFF50"},
    {'U', U"\u054D\u057D\u03C5\u222A\uFF35\uFF55"},
    {'[', U"\uFF3B\u3010"},
    {']', U"\uFF3D\u3011"},
};

// What can be seen of it, in capitals.
std::string LookOf(std::string_view name)
{
    std::string look;
    while (!name.empty())
    {
        const Utf8Character character = FirstCharacter(name);
        name.remove_prefix(std::max<size_t>(character.bytes, 1));
        if (std::ranges::any_of(invisible, [&](const auto& range) { return range.first <= character.code && character.code <= range.last; }))
            continue;
        const auto alike = std::ranges::find_if(doubles, [&](const auto& one) { return one.looksAlike.find(character.code) != one.looksAlike.npos; });
        look += alike == std::end(doubles) ? AsUtf8(character.code) : std::string(1, alike->letter);
    }
    return InCapitals(look);
}
}

bool MayPlayerBeCalled(std::string_view name)
{
    const std::string look = LookOf(name);
    return MultiplayerUtils::IsValidName(name) && !look.empty() && look.find(ComputerDriver::mark) == look.npos;
}
