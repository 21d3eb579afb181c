#include "server/http/Forms.h"
#include <charconv>

namespace
{
constexpr size_t mostFields = 64;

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
    return body.starts_with("--");
}
}

std::string Unescape(std::string_view text)
{
    std::string plain;
    plain.reserve(text.size());
    for (size_t i = 0; i < text.size(); ++i)
    {
        unsigned char code = 0;
        const char* digits = text.data() + i + 1;
        if (text[i] == '%' && i + 2 < text.size() && std::from_chars(digits, digits + 2, code, 16).ptr == digits + 2)
        {
            plain += char(code);
            i += 2;
        }
        else
            plain += text[i] == '+' ? ' ' : text[i];
    }
    return plain;
}

bool ReadQuery(std::string_view text, FormFields& fields)
{
    for (size_t count = 0; !text.empty() && count < mostFields; ++count)
    {
        const std::string_view pair = text.substr(0, text.find('&'));
        const size_t equals = std::min(pair.find('='), pair.size());
        fields.emplace(Unescape(pair.substr(0, equals)), Unescape(pair.substr(std::min(equals + 1, pair.size()))));
        text.remove_prefix(std::min(pair.size() + 1, text.size()));
    }
    return text.empty();
}

bool ReadForm(std::string_view contentType, std::string_view body, FormFields& fields)
{
    if (contentType.starts_with("multipart/form-data"))
        return ReadParts(body, Behind("boundary=", ";", contentType), fields);
    return ReadQuery(body, fields);
}
