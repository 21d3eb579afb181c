/*
 * Turns lists of text into one text and back: Split cuts at each separator, Join puts the pieces
 * together, and ToStringFormat uses both.
 */
#include "foundation/Lists.h"

std::string ToStringFormat(const std::vector<std::string>& items, std::string_view itemFormat, std::string_view emptyValue)
{
    std::string text;
    // The item serves as separator between the pieces of its format: "{0}; " splits into "" and ";
    // ", and joining these with "a" gives "a; ".
    for (const std::string& item : items)
        text += Join(item, Split(itemFormat, "{0}"));
    return text.empty() ? std::string(emptyValue) : text;
}

std::vector<std::string> Split(std::string_view text, std::string_view separator)
{
    std::vector<std::string> pieces;
    for (size_t end = text.find(separator); end != text.npos; end = text.find(separator))
    {
        pieces.emplace_back(text.substr(0, end));
        text.remove_prefix(end + separator.size());
    }
    pieces.emplace_back(text);
    return pieces;
}

std::string Join(std::string_view separator, const std::vector<std::string>& values)
{
    std::string text;
    for (const std::string& value : values)
    {
        // Compares addresses, not values, so a later value that equals the first still gets its
        // separator.
        if (&value != &values.front())
            text += separator;
        text += value;
    }
    return text;
}
