#pragma once
// The tree of a stored text, laid out flat: each node is followed by those inside it. Records are read with RecordJson.h.
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

struct JSONNode
{
    enum Kind : uint8_t
    {
        Value,
        Array,
        Object,
    };

    std::string_view name;           // as a member of an object
    std::string_view text;           // of a Value; of an Object what its "__class" says
    uint32_t end = 0;                // index of the node that follows this one and all inside it
    Kind kind = Value;
};

// Throws a JsonError. Members without a name and values without text leave no node; readers rely on that.
class JSONNodes
{
public:
    explicit JSONNodes(std::string_view source, size_t mostNodes = SIZE_MAX);      // the text must outlive this
    JSONNodes(const JSONNodes&) = delete;

    bool empty() const { return m_nodes.empty(); }
    const JSONNode& Root() const { return m_nodes.front(); }
    const JSONNode* Find(const JSONNode& object, std::string_view name) const;   // the last one of that name

    // Visits what is directly inside a node.
    template<class Visit>
    void EachIn(const JSONNode& node, Visit visit) const
    {
        for (const JSONNode* child = &node + 1; child != m_nodes.data() + node.end; child = m_nodes.data() + child->end)
            visit(*child);
    }

    std::string ToText(const JSONNode& node) const;          // for messages

private:
    void Parse(std::string_view source);
    const char* ParseQuoted(const char* at, const char* end);
    const char* ParseEscape(const char* at, const char* end);
    void Append(const char* begin, const char* end);
    void AppendDecoded(std::string_view bytes);
    void ClearToken();
    void AddNode(std::string_view text, uint32_t end, JSONNode::Kind kind);
    void AddToken();
    bool HasPlace() const;
    void Open(JSONNode::Kind kind);
    void Close();

    std::vector<JSONNode> m_nodes;
    std::vector<uint32_t> m_open;
    std::string_view m_name, m_token;                        // point into the source where possible,
    std::string m_decoded;                                   // else into this, which never moves
    size_t m_sourceSize, m_mostNodes;
    bool m_isDecoded = false;                                // the token stands at the end of m_decoded
    size_t m_unwanted = 0;                                   // depth inside something without a place
};

void WriteJSONText(std::string& out, std::string_view text); // quoted and escaped
