/*
 * Lets tools build and edit the form of a table's records, and turns the default of a field to
 * text and back. A SchemaItem holds its fields as SchemaNodeData, and each of these keeps its
 * default as text, which NodeDataSerializer reads by the field's kind whenever defValue is asked
 * for. NodeTypeInfo links the kinds to type descriptions and class names. The text thus depends on
 * the kind, and changing the kind has to drop it.
 */
#include "data/spare/Schema.h"
#include "data/spare/Authoring.h"
#include "engine/PlainJson.h"
#include "engine/Utf8.h"
#include "foundation/Texts.h"

namespace
{
// Gives a bare value an object to stand in, so that the default 12 is stored as {"value":"12"}.
// The field's name is part of the stored text, and renaming it would make older defaults
// unreadable.
struct PrimitiveTypeWrapper
{
    std::string value;
};
}

DESCRIBE_ENUM(NodeType, byteType, boolType, charType, doubleType, floatType, intType, stringType, animationCurveType,
              animationClipType, audioClipType, boundsType, colorType, gameObjectType, layerMaskType, materialType, rectType,
              spriteType, textureType, texture2DType, vector2Type, vector3Type, vector4Type, enumType, listType, recordReference,
              customType);
DESCRIBE_ENUM(SchemaItemFlags, NONE, CUSTOM_ID);
DESCRIBE(PrimitiveTypeWrapper, FIELD(value));
DESCRIBE(SchemaNodeData, BASE(DbItem), FIELD(_key), FIELD(extType), FIELD(value), FIELD(tooltip), FIELD(_defValueSerialized));
DESCRIBE(SchemaItem, BASE(DbItem), FIELD(nodeList), FIELD(isGenerated), FIELD(nameToCheck), FIELD(databaseName), FIELD(flags),
         FIELD(baseClassList));

// A field

SchemaNodeData::SchemaNodeData(NodeType kind, std::string name, std::string typeName, const NodeValue& fallback)
    : extType(std::move(typeName)), value(std::move(name)), _key(kind)
{
    SetDefValue(fallback);
}

void SchemaNodeData::SetKey(NodeType kind)
{
    // The stored text was written for the old kind and could be misread under the new one. Setting
    // the same kind again keeps the default.
    if (std::exchange(_key, kind) != kind)
        _defValueSerialized.clear();
}

NodeValue SchemaNodeData::defValue() const
{
    return NodeDataSerializer::Deserialize(*this, _defValueSerialized);
}

void SchemaNodeData::SetDefValue(const NodeValue& fallback)
{
    // The value is not checked against the field's kind here. A mismatch shows when defValue reads
    // the text back: "abc" in an int field comes out as none.
    _defValueSerialized = NodeDataSerializer::Serialize(fallback);
}

bool SchemaNodeData::IsSerializable() const
{
    return NodeDataSerializer::isSerializable(_key);
}

// A schema

SchemaItem::SchemaItem(int listIndex) : nameToCheck("Schema_" + std::to_string(listIndex))
{
    // The first node carries the schema's name, which GetSchemaName reads, and the second is the
    // first real field. SchemaItem(3) thus starts with "Schema_3" and "name".
    nodeList = {{NodeType::stringType, nameToCheck}, {NodeType::stringType, "name"}};
}

void SchemaItem::Insert(int index, SchemaNodeData item)
{
    // An index equal to Count() is allowed and appends. Index 0 puts the new node in front of the
    // one that names the schema, so the schema takes the new node's name.
    if (index < 0 || index > Count())
        throw std::out_of_range(fmt::format("A schema of {} nodes has no place {}", Count(), index));
    nodeList.insert(nodeList.begin() + index, std::move(item));
}

void SchemaItem::Remove(int index)
{
    // GetElement throws for a place outside the list, a negative one included, since it turns into
    // a huge size_t. The reference it returns leads to the overload that erases by address.
    Remove(GetElement(index));
}

void SchemaItem::Remove(const SchemaNodeData& item)
{
    // Compares addresses, not contents, so of two equal fields the right one goes, and a copy of a
    // node removes nothing. After the erase, the caller's reference no longer stands for the
    // removed node.
    const auto found = std::ranges::find_if(nodeList, [&item](const SchemaNodeData& node) { return &node == &item; });
    if (found != nodeList.end())
        nodeList.erase(found);
}

std::string SchemaItem::GetSchemaQualifiedName() const
{
    return DataPathHelper::DATABASE_CLASS_NAMESPACE + ("." + GetSchemaName());
}

const SchemaNodeData* SchemaItem::FindFieldNodeData(std::string_view fieldName) const
{
    const auto found = std::ranges::find(nodeList, fieldName, &SchemaNodeData::value);
    // An empty name gives null even if some node is still unnamed. The pointer leads into nodeList
    // and is good until nodes are inserted or removed.
    return fieldName.empty() || found == nodeList.end() ? nullptr : &*found;
}

std::string SchemaItem::GetTooltipForField(std::string_view fieldName) const
{
    const SchemaNodeData* node = FindFieldNodeData(fieldName);
    return node ? node->tooltip : "-";
}

void SchemaList::SetIsGenerated(int index, bool value)
{
    // Edits a copy and hands it back through Fill. A wrong index throws from at() before that, so
    // the list stays as it was.
    std::vector<SchemaItem> schemas = GetItems();
    schemas.at(size_t(index)).isGenerated = value;
    Fill(std::move(schemas));
}

// Defaults

namespace
{
std::string Wrapped(std::string text)
{
    return ToPlainJson(PrimitiveTypeWrapper{std::move(text)});
}

template<class Number>
NodeValue ReadNumber(const std::string& text)
{
    // A text that is no number of this type becomes an empty NodeValue and not 0, so the caller
    // can tell a bad default from a real zero.
    const std::optional<Number> number = ParseNumber<Number>(text);
    return number ? NodeValue(*number) : NodeValue();
}

template<class Record>
NodeValue ReadRecord(const std::string& text)
{
    Record record{};
    return FromPlainJson(text, record) ? NodeValue(record) : NodeValue();
}

NodeValue ReadBool(const std::string& text)
{
    // Case does not matter, which lets it read the "True" and "False" that Serialize writes. Other
    // words, such as "yes" or "1", give none.
    const bool isTrue = strcasecmp(text.c_str(), "true") == 0;
    return isTrue || strcasecmp(text.c_str(), "false") == 0 ? NodeValue(isTrue) : NodeValue();
}

std::string FirstLetter(const std::string& text)
{
    // Counts bytes of UTF-8 up to the start of the next character, so a letter of two bytes such
    // as "é" is kept whole. An empty text gives one zero character and not an empty string.
    size_t length = 1;
    while (length < text.size() && IsInsideCharacter(text[length]))
        ++length;
    return text.empty() ? std::string(1, '\0') : text.substr(0, length);
}

NodeValue ReadEnumName(const std::string& text, const std::string& typeName)
{
    // The enum is looked up by the field's extType and serves to check the name. The number that
    // SetEnum finds is dropped, because the default of an enumeration is kept as its name.
    const Type* type = GenericUtils::GetTypeAtAnyPrice(typeName);
    int64_t number = 0;
    return type && type->kind == Kind::Enum && SetEnum(*type, text, &number) ? NodeValue(text) : NodeValue();
}
}

bool NodeDataSerializer::isSerializable(NodeType type)
{
    using enum NodeType;
    constexpr NodeType others[] = {colorType, layerMaskType, vector2Type, vector3Type, vector4Type, enumType, recordReference};
    return NodeTypeInfo::IsSystemType(type) || std::ranges::find(others, type) != std::end(others);
}

std::string NodeDataSerializer::Serialize(const NodeValue& value)
{
    // The order of the branches matters: bool is an arithmetic type too and would otherwise be
    // written by the number branch. Numbers and texts are wrapped, while colours and vectors are
    // already JSON objects and go out bare.
    return std::visit([]<class T>(const T& held) -> std::string
    {
        if constexpr (std::is_same_v<T, std::monostate>)
            return "";
        else if constexpr (std::is_same_v<T, bool>)
            return Wrapped(held ? "True" : "False");
        else if constexpr (std::is_arithmetic_v<T> || std::is_same_v<T, std::string>)
            return Wrapped(fmt::format("{}", held));
        else
            return ToPlainJson(held);
    }, value);
}

NodeValue NodeDataSerializer::Deserialize(const SchemaNodeData& node, const std::string& text)
{
    using enum NodeType;
    if (text.empty())
        return {};
    // Colours and vectors come first because their text has no wrapper around it. Read as a
    // PrimitiveTypeWrapper, they would lose their fields.
    switch (node.key())
    {
    case colorType: return ReadRecord<Color>(text);
    case vector2Type: return ReadRecord<Vector2>(text);
    case vector3Type: return ReadRecord<Vector3>(text);
    case vector4Type: return ReadRecord<Vector4>(text);
    default: break;
    }
    if (!node.IsSerializable())
        return text;
    PrimitiveTypeWrapper wrapper;
    if (!FromPlainJson(text, wrapper))
        return {};
    switch (node.key())
    {
    case byteType: return ReadNumber<uint8_t>(wrapper.value);
    case boolType: return ReadBool(wrapper.value);
    case charType: return FirstLetter(wrapper.value);
    case doubleType: return ReadNumber<double>(wrapper.value);
    case floatType: return ReadNumber<float>(wrapper.value);
    case stringType: return wrapper.value;
    case enumType: return ReadEnumName(wrapper.value, node.extType);
    // Whole numbers, layer masks and record references end here, as these are the kinds left that
    // can have a default.
    default: return ReadNumber<int>(wrapper.value);
    }
}

// Kinds

bool NodeTypeInfo::IsTableRectord(const SchemaNodeData& node)
{
    if (IsSystemType(node.key()) || !node.extType.starts_with(DataPathHelper::DATABASE_CLASS_NAMESPACE))
        return false;
    const Type* known = GenericUtils::GetTypeAtAnyPrice(node.extType);         // else of a schema that has no code yet
    // An unknown type passes on the strength of its namespace alone. A known one must be the
    // record type of some table, compared by the address of its description.
    return !known || std::ranges::any_of(AllTables(), [known](const ISchema* table) { return &table->RecordType() == known; });
}

const Type& NodeTypeInfo::TranslateToSystemType(NodeType type)
{
    switch (type)
    {
    case NodeType::byteType: return *TypeOf<uint8_t>();
    case NodeType::boolType: return *TypeOf<bool>();
    case NodeType::doubleType: return *TypeOf<double>();
    case NodeType::floatType: return *TypeOf<float>();
    case NodeType::intType: return *TypeOf<int>();
    // Characters land here as well, in line with NodeValue, which holds a letter as text.
    default: return *TypeOf<std::string>();
    }
}

std::string NodeTypeInfo::TranslateToString(NodeType type, bool addNamespace)
{
    static constexpr const char* classes[] = {"AnimationCurve", "Clip",      "SoundClip", "Bounds",  "Color",
                                              "SceneObject",    "LayerMask", "Material",  "Rect",    "Sprite",
                                              "Texture",        "Texture",   "Vector2",   "Vector3", "Vector4"};
    const bool isOfEngine = type >= NodeType::animationCurveType && type <= NodeType::vector4Type;
    // The classes stand in the order of the enum from animationCurveType, 8, to vector4Type, 22.
    // Thus colorType, 12, gives index 4, "Color", and a kind outside that range gives index 13,
    // "Vector3". A new engine kind needs its class at the same place.
    const int index = int(isOfEngine ? type : NodeType::vector3Type) - int(NodeType::animationCurveType);
    return std::string(addNamespace ? "Engine." : "") + classes[index];
}

const Type* NodeTypeInfo::ToStandardType(NodeType type)
{
    return IsSystemType(type) ? &TranslateToSystemType(type) : GenericUtils::GetTypeAtAnyPrice(TranslateToString(type, true));
}

std::vector<std::string> NodeTypeInfo::GetTypeNameList()
{
    // Seven names written out for the system kinds, the rest added from the enum. As the enum
    // skips 6, "std::string" is at place 6 while stringType is 7, so a place in this list is not
    // the number of the kind.
    std::vector<std::string> names{"uint8_t", "bool", "char", "double", "float", "int", "std::string"};
    for (const NodeType type : Fields<NodeType>::values)
        if (!IsSystemType(type))
            names.push_back(TranslateToString(type, true));
    return names;
}
