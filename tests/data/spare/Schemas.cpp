/*
 * Checks schemas as data: fields and their defaults survive being written as JSON and read back,
 * and a schema can be edited and kept in a table. The later cases work from names of types,
 * telling which fields refer to a table and making records and lists from such names. They share
 * no state; each case builds its own objects.
 */
#include "data/records/StageRecords.h"
#include "data/spare/Authoring.h"
#include "data/spare/Schema.h"
#include "engine/PlainJson.h"
#include <doctest/doctest.h>

TEST_CASE("a field's default comes back from the stored schema as it was given")
{
    using enum NodeType;
    // Where only one value stands, it must come back unchanged. An empty second value means that
    // the default is lost because it does not fit its kind: "many" is no int, 300 is too large for
    // a byte, and "Sailing" is not in the enum. Others are converted: 12 becomes the text "12",
    // and a char keeps the first letter, not the first byte, so "Жук" gives "Ж".
    const struct { NodeType kind; NodeValue given, read = given; const char* type = ""; } cases[] = {
        {byteType, uint8_t(200)}, {boolType, true}, {boolType, false}, {doubleType, 0.1}, {floatType, 0.7f}, {intType, -12},
        {recordReference, 500003}, {layerMaskType, 1 << 20}, {stringType, R"(a "b")"}, {stringType, 12, "12"},
        {charType, "Жук", "Ж"}, {charType, "", std::string(1, '\0')},
        {colorType, Color{1, 0.5f, 0, 1}}, {vector2Type, Vector2(1, 2)}, {vector3Type, Vector3(1, 2, 3)},
        {vector4Type, Vector4(4)},
        {enumType, "Drift", "Drift", "DB.Meta.StageType"},
        {enumType, "Sailing", {}, "DB.Meta.StageType"}, {enumType, "Drift", {}, "DB.Meta.Nowhere"},
        {intType, {}}, {intType, "many", {}}, {byteType, 300, {}}, {listType, 12, R"({"value":"12"})"},
    };
    for (const auto& c : cases)
    {
        const std::string stored = ToPlainJson(SchemaNodeData(c.kind, "field", c.type, c.given));
        INFO(stored);
        SchemaNodeData node;
        REQUIRE(FromPlainJson(stored, node));
        CHECK(bool(node.defValue() == c.read));
    }

    SchemaNodeData laps(intType, "laps", "", 3);
    // Setting the kind it already has keeps the default; another kind drops it, and 3 is not
    // turned into 3.0f.
    laps.SetKey(intType);
    CHECK(std::get<int>(laps.defValue()) == 3);
    laps.SetKey(floatType);
    CHECK(std::holds_alternative<std::monostate>(laps.defValue()));
}

TEST_CASE("schemas are edited and kept in a table")
{
    SchemaItem schema(3);
    schema.Add({NodeType::intType, "laps"});
    schema.Insert(1, {NodeType::boolType, "wet"});
    // A new schema begins with two fields. Laps is added at 2, and the insertion at 1 moves it to
    // 3.
    schema.GetElement(3).tooltip = "How often";
    schema.Remove(*schema.FindFieldNodeData("name"));
    // Three fields are left after the removal, so 3 would be the last place to insert at and 4
    // lies beyond it.
    CHECK_THROWS_AS(schema.Insert(4, {}), std::out_of_range);

    SchemaList list;
    std::string error;
    REQUIRE(list.Overwrite(R"({"m_database":[)" + ToPlainJson(schema) + "]}", error));
    list.SetIsGenerated(0, true);
    const SchemaItem& read = list.GetItems().at(0);
    CHECK(read.isGenerated);
    CHECK(read.GetSchemaQualifiedName() == "DB.Meta.Schema_3");
    CHECK(read.nodeList.at(1).key() == NodeType::boolType);
    CHECK(read.GetTooltipForField("laps") == "How often");
    // The dash is the answer for a field that is no longer there.
    CHECK(read.GetTooltipForField("name") == "-");
}

TEST_CASE("which fields refer to a table, and what their types are called")
{
    // Both halves must fit: the kind is a list or a record reference, and the type is a table's
    // record. An int that names StageMetaVask does not refer, nor does a list of enum values.
    const struct { NodeType kind; const char* type; bool refers; } cases[] = {
        {NodeType::listType, "DB.Meta.StageMetaVask", true},
        {NodeType::recordReference, "DB.Meta.Schema_3", true},
        {NodeType::listType, "DB.Meta.SmallSerializables.DropReward", false},
        {NodeType::listType, "DB.Meta.StageType", false},
        {NodeType::listType, "", false},
        {NodeType::intType, "DB.Meta.StageMetaVask", false},
    };
    for (const auto& c : cases)
        CHECK_MESSAGE(NodeTypeInfo::IsTableRectord({c.kind, "field", c.type}) == c.refers, c.type);

    CHECK(NodeTypeInfo::ToStandardType(NodeType::floatType) == TypeOf<float>());
    CHECK(NodeTypeInfo::ToStandardType(NodeType::colorType) == TypeOf<Color>());
    CHECK(NodeTypeInfo::ToStandardType(NodeType::vector4Type) == TypeOf<Vector4>());
    CHECK(NodeTypeInfo::ToStandardType(NodeType::listType) == TypeOf<Vector3>());
    CHECK(NodeTypeInfo::GetTypeNameList().size() == TypeOf<NodeType>()->count);

    // Applied twice, the ending is added only once.
    CHECK(TableRecordRefsUtils::TypeToTableReferenceType(TableRecordRefsUtils::TypeToTableReferenceType("Car")) == "CarTableRef");
    CHECK(TableRecordRefsUtils::TypeFromTableReferenceType("CarTableRef") == "Car");
    // With nothing before the ending, the name stays whole.
    CHECK(TableRecordRefsUtils::TypeFromTableReferenceType("TableRef") == "TableRef");
    CHECK(TableRecordRefsUtils::UnqualifiedDBName("DB.Meta.Car", true) == "CarDatabase");
}

TEST_CASE("a tool makes records and their lists by the names of their types")
{
    // The cast is not checked, so its type must be the one named in the text.
    const auto stage = std::static_pointer_cast<StageMetaVask>(GenericUtils::MakeDefault(*GenericUtils::GetTypeAtAnyPrice("DB.Meta.StageMetaVask")));
    const Type* rivals = GenericUtils::GetListOfTType("RivalData");
    REQUIRE(rivals == TypeOf<std::vector<RivalData>>());
    // Resize knows the list only through the type beside the pointer, so the two must belong
    // together.
    GenericUtils::Resize(&stage->rivalsData, *rivals, 3);
    CHECK(stage->rivalsData.size() == 3);
    CHECK(GenericUtils::GetTemplateArg(*rivals) == TypeOf<RivalData>());
    CHECK(GenericUtils::GetListOfTType("Nowhere") == nullptr);

    DbItem model;
    model.SetId(7);
    TableRecordRefsUtils::SetRecordId(stage->rivalsData[2].modelMeta, model);
    CHECK(TableRecordRefsUtils::GetRecordId(&stage->rivalsData[2].modelMeta) == 7);
}
