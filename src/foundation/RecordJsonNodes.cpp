/*
 * Turns a stored text into a flat list of nodes in one pass, and writes nodes back as text. Parse
 * gathers characters into m_token; a colon makes the token the pending name, a comma or closing
 * bracket makes it a node, and an opening bracket takes over the name for its own node. What has
 * no place in an object or list is dropped, with its depth still counted. Names and texts are
 * views into the source or into m_decoded.
 */
#include "foundation/RecordJsonNodes.h"
#include "engine/Utf8.h"
#include "foundation/RecordJson.h"
#include <array>
#include <charconv>

namespace
{
// This also bounds ToText, which calls itself once per level: 200 open brackets pass, the next one
// throws.
constexpr size_t deepest = 200;

// What ends a run of plain characters, inside quotes and outside.
constexpr auto endsQuotedRun = []
{
    std::array<bool, 256> ends{};
    for (const unsigned char c : {'"', '\\', '\n', '\r'})
        ends[c] = true;
    return ends;
}();
constexpr auto endsPlainRun = []
{
    std::array<bool, 256> ends = endsQuotedRun;
    for (const unsigned char c : {'{', '}', '[', ']', ':', ',', ' ', '\t'})
        ends[c] = true;
    return ends;
}();

const char* EndOfRun(const char* at, const char* end, const std::array<bool, 256>& ends)
{
    // The cast matters where char is signed: a UTF-8 byte such as 0xC3 would otherwise become a
    // negative index.
    while (at != end && !ends[static_cast<unsigned char>(*at)])
        ++at;
    return at;
}

uint32_t ReadCode(const char* at, const char* end)           // four hexadecimal digits
{
    uint32_t code = 0;
    // The pointer test turns down "12G4", where from_chars stops at the G after two digits.
    if (end - at < 4 || std::from_chars(at, at + 4, code, 16).ptr != at + 4)
        throw JsonError("JSON Parse: A character code has four hexadecimal digits");
    return code;
}
}

JSONNodes::JSONNodes(std::string_view source, size_t mostNodes) : m_sourceSize(source.size()), m_mostNodes(mostNodes)
{
    m_nodes.reserve(std::min(source.size() / 16, mostNodes));
    Parse(source);
}

void JSONNodes::Parse(std::string_view source)
{
    const char* end = source.data() + source.size();
    for (const char* at = source.data(); at != end;)
    {
        switch (*at)
        {
        case '{': Open(JSONNode::Object); break;
        case '[': Open(JSONNode::Array); break;
        case '}':
        case ']': Close(); break;
        case ',': AddToken(); break;
        case ':':
            m_name = m_token;
            ClearToken();
            break;
        case '"': at = ParseQuoted(at + 1, end); continue;
        case ' ':
        case '\t':
        case '\n':
        case '\r': break;
        case '\\':
            at += at + 1 != end;             // it and the next character say nothing here
            break;
        default:
        {
            const char* run = EndOfRun(at, end, endsPlainRun);
            Append(at, run);
            at = run;
            continue;
        }
        }
        ++at;
    }
    if (!m_open.empty())
        throw JsonError("JSON Parse: The text ends too early");
}

const char* JSONNodes::ParseQuoted(const char* at, const char* end)
{
    while (true)
    {
        const char* run = EndOfRun(at, end, endsQuotedRun);
        Append(at, run);
        if (run == end)
            throw JsonError("JSON Parse: Quotation marks seems to be messed up.");
        at = run + 1;
        if (*run == '"')
            return at;
        // A raw line break inside quotes matches neither test and is dropped. A backslash at the
        // very end makes the next round throw.
        if (*run == '\\' && at != end)
            at = ParseEscape(at, end);
    }
}

const char* JSONNodes::ParseEscape(const char* at, const char* end)
{
    static constexpr std::string_view names = "trnbf", meanings = "\t\r\n\b\f";
    if (*at != 'u')
    {
        const size_t special = names.find(*at);
        AppendDecoded({special == names.npos ? at : &meanings[special], 1});
        return at + 1;
    }
    uint32_t code = ReadCode(++at, end);
    at += 4;
    const bool isPair = code >= 0xd800 && code < 0xdc00 && end - at >= 6 && at[0] == '\\' && at[1] == 'u';
    // D83D followed by DE00 gives 0x10000 + (0x3D << 10) + 0x200 = 0x1F600. A second code that is
    // no low half is not consumed here; it is read next as an escape of its own.
    if (const uint32_t low = isPair ? ReadCode(at + 2, end) : 0; low >= 0xdc00 && low < 0xe000)
    {
        code = 0x10000 + ((code - 0xd800) << 10) + (low - 0xdc00);
        at += 6;
    }
    if (code >= 0xd800 && code < 0xe000)
        code = 0xfffd;                       // half a pair is no character
    AppendDecoded(AsUtf8(code));
    return at;
}

// A token is mostly one piece of the source and needs no copy.
void JSONNodes::Append(const char* begin, const char* end)
{
    // Pieces that lie apart in the source, as in "ab" "cd", cannot share one view and are joined
    // in m_decoded to abcd.
    if (m_token.empty())
        m_token = {begin, size_t(end - begin)};
    else if (!m_isDecoded && m_token.data() + m_token.size() == begin)
        m_token = {m_token.data(), m_token.size() + size_t(end - begin)};
    else
        AppendDecoded({begin, size_t(end - begin)});
}

void JSONNodes::AppendDecoded(std::string_view bytes)
{
    m_decoded.reserve(m_sourceSize);         // enough for all tokens, so none of them ever moves
    if (!m_isDecoded)
    {
        const size_t begin = m_decoded.size();
        m_decoded += m_token;
        m_token = {m_decoded.data() + begin, m_token.size()};
        m_isDecoded = true;
    }
    m_decoded += bytes;
    m_token = {m_token.data(), m_token.size() + bytes.size()};
}

void JSONNodes::ClearToken()
{
    m_token = {};
    m_isDecoded = false;
}

// What is about to be added belongs to a list, or to an object under a name.
bool JSONNodes::HasPlace() const
{
    return m_unwanted == 0 && !m_open.empty() && (m_nodes[m_open.back()].kind == JSONNode::Array || !m_name.empty());
}

void JSONNodes::AddNode(std::string_view text, uint32_t end, JSONNode::Kind kind)
{
    if (m_nodes.size() == m_mostNodes)
        throw JsonError("JSON Parse: There are too many values");
    m_nodes.push_back({m_name, text, end, kind});
}

void JSONNodes::AddToken()
{
    if (!m_token.empty() && HasPlace())
    {
        // The object's own node takes the class text, and the member still gets a node below, so
        // EachIn visits it too.
        if (m_name == "__class" && m_nodes[m_open.back()].kind == JSONNode::Object)
            m_nodes[m_open.back()].text = m_token;
        AddNode(m_token, uint32_t(m_nodes.size() + 1), JSONNode::Value);
    }
    m_name = {};
    ClearToken();
}

void JSONNodes::Open(JSONNode::Kind kind)
{
    if (m_open.size() + m_unwanted >= deepest)
        throw JsonError("JSON Parse: Nested too deeply");
    // The first bracket becomes the root. Once that is closed nothing has a place, so a second
    // object behind it is only counted, not stored.
    if (m_nodes.empty() || HasPlace())
    {
        // An index, since m_nodes may move as it grows. The node's end stays 0 until Close fills
        // it in.
        m_open.push_back(uint32_t(m_nodes.size()));
        AddNode({}, 0, kind);
    }
    else
        ++m_unwanted;
    // Otherwise the items in "a":[ "1" ] would carry the name a as well.
    m_name = {};
    ClearToken();
}

void JSONNodes::Close()
{
    if (m_open.empty() && m_unwanted == 0)
        throw JsonError("JSON Parse: Too many closing brackets");
    // The last item has no comma behind it, so it must be added while its parent is still open.
    AddToken();
    if (m_unwanted > 0)
    {
        --m_unwanted;
        return;
    }
    // For {"a":"1", "b":["2"]} the ends are 4 for the root, 2 for a, 4 for b and 4 for the item in
    // it. EachIn on the root thus goes from a to b and stops.
    m_nodes[m_open.back()].end = uint32_t(m_nodes.size());
    m_open.pop_back();
}

const JSONNode* JSONNodes::Find(const JSONNode& object, std::string_view name) const
{
    const JSONNode* found = nullptr;
    if (object.kind == JSONNode::Object)
        EachIn(object, [&](const JSONNode& member) { found = member.name == name ? &member : found; });
    return found;
}

std::string JSONNodes::ToText(const JSONNode& node) const
{
    std::string text;
    if (node.kind == JSONNode::Value)
    {
        WriteJSONText(text, node.text);
        return text;
    }
    const bool isObject = node.kind == JSONNode::Object;
    const char* separator = "";
    text += isObject ? "{" : "[ ";
    EachIn(node, [&](const JSONNode& child)
    {
        text += std::exchange(separator, ", ");
        if (isObject)
        {
            WriteJSONText(text, child.name);
            text += ':';
        }
        text += ToText(child);
    });
    return text += isObject ? "}" : " ]";
}

void WriteJSONText(std::string& out, std::string_view text)
{
    // The two run in parallel: a character found in special is written as a backslash and the
    // letter at the same index in names. Other bytes, UTF-8 included, pass unchanged.
    static constexpr std::string_view special = "\"\\\n\r\t\b\f", names = "\"\\nrtbf";
    out += '"';
    for (size_t begin = 0; begin < text.size();)
    {
        const size_t end = std::min(text.find_first_of(special, begin), text.size());
        out.append(text, begin, end - begin);
        if (end < text.size())
        {
            out += '\\';
            out += names[special.find(text[end])];
        }
        begin = end + 1;
    }
    out += '"';
}
