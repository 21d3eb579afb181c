/*
 * Parses whole numbers and lowers letters in texts from outside, independent of locale.
 */
#include "foundation/Texts.h"

std::optional<int> TryParseInt(std::string_view text)
{
    constexpr std::string_view spaces = " \t\r\n";
    text.remove_prefix(std::min(text.find_first_not_of(spaces), text.size()));
    text = text.substr(0, text.find_last_not_of(spaces) + 1);
    // A plus is dropped because ParseNumber takes none. Before a minus it stays, so "+-5" fails
    // instead of giving -5.
    if (text.starts_with('+') && !text.starts_with("+-"))
        text.remove_prefix(1);
    return ParseNumber<int>(text);
}

std::string ToLower(std::string_view text)
{
    std::string lower(text);
    for (char& letter : lower)
        if (letter >= 'A' && letter <= 'Z')
            letter += 'a' - 'A';
    return lower;
}
