/*
 * Turns the text of a query or a form body into named fields. ReadForm picks the reader by content
 * type: ReadParts cuts a multipart body at its boundary and takes the values as they are, while
 * ReadQuery splits pairs and decodes them with Unescape. Fields read before a failure stay in the
 * map.
 */
#include "server/http/Forms.h"
#include <array>

namespace
{
// Counted anew in each call and with duplicates, so a query and a body may bring this many each.
constexpr size_t mostFields = 64;

constexpr std::array<int8_t, 256> hexDigits = []
{
    std::array<int8_t, 256> digits;
    digits.fill(-1);                                   // is none
    for (int i = 0; i < 16; ++i)
        digits[size_t("0123456789abcdef"[i])] = digits[size_t("0123456789ABCDEF"[i])] = int8_t(i);
    return digits;
}();

// The cast keeps a negative char inside the table.
int HexDigit(char c) { return hexDigits[uint8_t(c)]; }

// What stands behind `start`, up to one of the characters in `ends`.
std::string_view Behind(std::string_view start, std::string_view ends, std::string_view text)
{
    const size_t place = text.find(start);
    if (place == text.npos)
        return {};
    text.remove_prefix(place + start.size());
    return text.substr(0, text.find_first_of(ends));
}

// Each part begins with lines about it, one of which has its name, and an empty line.
bool ReadParts(std::string_view body, std::string_view boundary, FormFields& fields)
{
    // The line break before a boundary belongs to the delimiter, not to the value. The first
    // boundary has none before it, hence the substr(2).
    const std::string delimiter = "\r\n--" + std::string(boundary);
    if (boundary.empty() || !body.starts_with(std::string_view(delimiter).substr(2)))
        return false;
    body.remove_prefix(delimiter.size() - 2);
    for (size_t count = 0; count < mostFields && body.starts_with("\r\n"); ++count)
    {
        const size_t end = body.find(delimiter), lines = body.find("\r\n\r\n");
        if (end == body.npos || lines > end)
            return false;
        fields.emplace(Behind("; name=\"", "\"", body.substr(0, lines)), body.substr(lines + 4, end - lines - 4));
        body.remove_prefix(end + delimiter.size());
    }
    // After the last part comes "--"; a further part beyond the limit leaves "\r\n" here and
    // fails.
    return body.starts_with("--");
}
}

std::string Unescape(std::string_view text)
{
    std::string plain(text.size(), '\0');
    char* end = plain.data();
    for (size_t i = 0; i < text.size(); ++i)
    {
        // One bad digit makes the whole negative: "%4g" gives 64 | -1 = -1, and the '%' stays as
        // it is. "%20" gives 2 << 4 | 0 = 32.
        const int code = text[i] == '%' && i + 2 < text.size() ? HexDigit(text[i + 1]) << 4 | HexDigit(text[i + 2]) : -1;
        *end++ = code >= 0 ? char(code) : text[i] == '+' ? ' ' : text[i];
        i += code >= 0 ? 2 : 0;
    }
    plain.resize(size_t(end - plain.data()));
    return plain;
}

bool ReadQuery(std::string_view text, FormFields& fields)
{
    for (size_t count = 0; !text.empty() && count < mostFields; ++count)
    {
        // Split before decoding, so that "%26" in a value does not end the pair. Without '=' the
        // value is empty.
        const std::string_view pair = text.substr(0, text.find('&'));
        const size_t equals = std::min(pair.find('='), pair.size());
        fields.emplace(Unescape(pair.substr(0, equals)), Unescape(pair.substr(std::min(equals + 1, pair.size()))));
        text.remove_prefix(std::min(pair.size() + 1, text.size()));
    }
    return text.empty();
}

bool ReadForm(std::string_view contentType, std::string_view body, FormFields& fields)
{
    // A missing boundary comes out empty, which ReadParts refuses.
    if (contentType.starts_with("multipart/form-data"))
        return ReadParts(body, Behind("boundary=", ";", contentType), fields);
    return ReadQuery(body, fields);
}
