#pragma once
// The form of a table's records, as data: its fields with their kinds, defaults and hints. For tools that edit tables;
// the game itself goes by DESCRIBE.
#include "data/Database.h"
#include "engine/Math.h"
#include <variant>

enum class NodeType : int
{
    byteType, boolType, charType, doubleType, floatType, intType, stringType = 7,
    animationCurveType, animationClipType, audioClipType, boundsType, colorType, gameObjectType, layerMaskType, materialType,
    rectType, spriteType, textureType, texture2DType, vector2Type, vector3Type, vector4Type,
    enumType, listType, recordReference = 26, customType,
};

enum class SchemaItemFlags : int { NONE, CUSTOM_ID };

// The default of a field. A character is a text of one letter, a value of an enumeration its name, a mask of layers and a
// reference to a record are an int.
using NodeValue = std::variant<std::monostate, uint8_t, bool, double, float, int, std::string, Color, Vector2, Vector3, Vector4>;

class SchemaNodeData : public DbItem       // one field
{
public:
    SchemaNodeData() = default;
    SchemaNodeData(NodeType kind, std::string name, std::string typeName = "", const NodeValue& fallback = {});

    std::string extType;                   // name of the type of an enumeration, list, reference or custom field
    std::string value;                     // its name
    std::string tooltip;

    NodeType key() const { return _key; }
    void SetKey(NodeType kind);            // another kind drops the default
    NodeValue defValue() const;
    void SetDefValue(const NodeValue& fallback);
    bool IsSerializable() const;           // it can have a default

private:
    DESCRIBED;
    NodeType _key = NodeType::byteType;
    std::string _defValueSerialized;
};

struct SchemaItem : DbItem                 // one type of record
{
    SchemaItem() = default;
    explicit SchemaItem(int listIndex);    // "Schema_3", with a field "name"

    std::vector<SchemaNodeData> nodeList;  // the first one is no field: it names the schema
    bool isGenerated = false;
    std::string nameToCheck, databaseName;
    SchemaItemFlags flags = SchemaItemFlags::NONE;
    std::vector<std::string> baseClassList;

    int Count() const { return int(nodeList.size()); }
    SchemaNodeData& GetElement(int index) { return nodeList.at(size_t(index)); }   // these throw for a place outside the list
    void Insert(int index, SchemaNodeData item);
    void Remove(int index);
    void Remove(const SchemaNodeData& item);                       // that very one
    void Add(SchemaNodeData item) { nodeList.push_back(std::move(item)); }

    const std::string& GetSchemaName() const { return nodeList.at(0).value; }
    std::string GetSchemaQualifiedName() const;                    // "DB.Meta.StageMetaVask"
    const SchemaNodeData* FindFieldNodeData(std::string_view fieldName) const;
    std::string GetTooltipForField(std::string_view fieldName) const;   // "-" when there is no such field
};

struct SchemaList : BaseSchema<SchemaItem>
{
    void SetIsGenerated(int index, bool value);
};

// A default as text: {"value":"12"}, and places and colours as the engine's JSON has them.
struct NodeDataSerializer
{
    static bool isSerializable(NodeType type);
    static std::string Serialize(const NodeValue& value);          // empty for none

    // None for a text that is empty or does not fit the field. A kind that has no default gets its text back.
    static NodeValue Deserialize(const SchemaNodeData& node, const std::string& text);
};

struct NodeTypeInfo
{
    static bool IsSystemType(NodeType type) { return type <= NodeType::stringType; }
    static bool IsCustom(const SchemaNodeData& node) { return node.key() == NodeType::customType; }
    static bool IsTableRectord(const SchemaNodeData& node);        // it refers to records of a table

    static const Type& TranslateToSystemType(NodeType type);       // text for all that is no number or switch
    static std::string TranslateToString(NodeType type, bool addNamespace);   // the engine's class; Vector3 for other kinds
    static const Type* ToStandardType(NodeType type);              // null for a class that no file can describe
    static std::vector<std::string> GetTypeNameList();             // one for each kind, to choose from
};
