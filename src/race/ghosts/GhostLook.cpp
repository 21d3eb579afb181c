/*
 * Stores a car's look in the record format of .NET's BinaryFormatter and takes it apart again.
 * LookWriter numbers its objects and puts out the setup, then the arrays its lists refer to.
 * LookReader gathers all objects by id in a map and only then follows the ids from the root. Both
 * work from the same LookClass tables, so the order of members there is the order of values in the
 * bytes. Whatever does not fit the tables throws DamagedBytes.
 */
#include "race/ghosts/GhostLook.h"
#include "race/ghosts/Bytes.h"
#include <algorithm>
#include <map>

namespace
{
enum class LookRecord : uint8_t
{
    Header = 0, ClassWithId = 1, SystemClass = 4, Class = 5, Array = 7, Reference = 9, Null = 10, End = 11, Library = 12,
    FewNulls = 13, ManyNulls = 14,
};

// What follows in the bytes depends on it: a primitive has one byte for its type, a system class a
// name, a class a name and a library id.
enum class MemberType : uint8_t { Primitive = 0, SystemClass = 3, Class = 4 };

constexpr uint8_t int32Primitive = 8;
constexpr int32_t lookRootId = 1, lookLibraryId = 2;

struct LookClass
{
    struct Member
    {
        std::string name;
        std::string type;                              // empty: a number of 32 bits
    };

    std::string name;
    std::vector<Member> members;
};

LookClass ListClassOf(const std::string& item)
{
    return {"List`1[[" + item + "]]", {{"_items", item + "[]"}, {"_size"}, {"_version"}}};
}

// An enum is stored as an object with a single number in it, so each part needs two objects. The
// tables below copy names from those above and must stay behind them, for they are set up from top
// to bottom.
const LookClass partTypeClass{"Customization.Enums.BodyPartType", {{"value__"}}};
const LookClass axlesClass{"Customization.Enums.WheelAxles", {{"value__"}}};
const LookClass bodyPartClass{"BodyPartHolder", {{"type", partTypeClass.name}, {"id"}}};
const LookClass tyreClass{"WheelTiresInfo", {{"axles", axlesClass.name}, {"id"}}};
const LookClass vinylClass{"VinylSystem.VinylLayer"};  // only named by its list, which is always empty
const LookClass listClass = ListClassOf("");           // for the reader one list is like another
const LookClass setupClass{"CurrentVisualSetup", {{"bodyKitId"},
                                                  {"bodyParts", ListClassOf(bodyPartClass.name).name},
                                                  {"wheelTires", ListClassOf(tyreClass.name).name},
                                                  {"vinylLayers", ListClassOf(vinylClass.name).name},
                                                  {"frontRimPartId"}}};

class LookWriter
{
public:
    std::string Write(const GhostLook& look)
    {
        Put(LookRecord::Header, lookRootId, -1, 1, 0);
        Put(LookRecord::Library, lookLibraryId);
        m_out.WriteText("Game, Version=0.0.0.0, Culture=neutral, PublicKeyToken=null");

        // An array may not stand inside an object, so the lists name theirs, and these follow.
        const int32_t partsId = m_nextId++, tyresId = m_nextId++, vinylsId = m_nextId++;
        // The arrays have taken the ids 3, 4 and 5, so the lists go on from 6. The five members
        // must follow in the order of setupClass.
        BeginObject(setupClass, lookRootId);
        Put(look.bodyKitId);
        PutList(bodyPartClass, partsId, look.bodyParts.size());
        PutList(tyreClass, tyresId, look.wheelTires.size());
        // A null here stands for the usual vinyls and an empty list for the opposite; the reader
        // tells them apart by the id 0.
        look.hasUsualVinyls ? Put(LookRecord::Null) : PutList(vinylClass, vinylsId, 0);
        Put(look.frontRimPartId);

        PutArray(partsId, bodyPartClass, partTypeClass, look.bodyParts);
        PutArray(tyresId, tyreClass, axlesClass, look.wheelTires);
        if (!look.hasUsualVinyls)
            PutArray(vinylsId, vinylClass, {}, {});
        Put(LookRecord::End);
        return std::move(m_out.bytes);
    }

private:
    template<class... Numbers>
    void Put(Numbers... numbers) { (m_out.Write(numbers), ...); }

    void PutClassName(const std::string& name)
    {
        m_out.WriteText(name);
        Put(lookLibraryId);
    }

    // A class is described with its first object.
    void BeginObject(const LookClass& type, int32_t id)
    {
        // With all three lists written as 6 to 8, the first body part gets id 9 and its place 10;
        // the second part, 11, then writes only its own id and the 9 that describes it.
        if (const auto [first, isNew] = m_firstOfClass.try_emplace(type.name, id); !isNew)
            return Put(LookRecord::ClassWithId, id, first->second);
        Put(LookRecord::Class, id);
        m_out.WriteText(type.name);
        Put(int32_t(type.members.size()));
        for (const LookClass::Member& member : type.members)
            m_out.WriteText(member.name);
        // The names of all members come first, then all their kinds, then the details of each, so
        // this takes three passes.
        for (const LookClass::Member& member : type.members)
            Put(member.type.empty() ? MemberType::Primitive : MemberType::Class);
        for (const LookClass::Member& member : type.members)
            member.type.empty() ? Put(int32Primitive) : PutClassName(member.type);
        Put(lookLibraryId);
    }

    void PutList(const LookClass& item, int32_t arrayId, size_t count)
    {
        BeginObject(ListClassOf(item.name), m_nextId++);
        // These are the values of the list's three members: _items refers to an array that comes
        // later, _size is the count, _version is 0.
        Put(LookRecord::Reference, arrayId, int32_t(count), 0);
    }

    void PutArray(int32_t id, const LookClass& item, const LookClass& place, const std::vector<GhostLook::Part>& parts)
    {
        Put(LookRecord::Array, id, uint8_t(0), 1, int32_t(parts.size()), MemberType::Class);   // a plain one, of one dimension
        PutClassName(item.name);
        for (const GhostLook::Part& part : parts)
        {
            BeginObject(item, m_nextId++);
            BeginObject(place, m_nextId++);
            // The place object is still open and takes its number first; that finishes the item's
            // first member, and the id after it is the item's second.
            Put(part.place, part.id);
        }
    }

    ByteWriter m_out;
    std::map<std::string, int32_t> m_firstOfClass;
    int32_t m_nextId = lookLibraryId + 1;
};

// Objects may name others that come later, so all are read first, and the look is put together afterwards.
class LookReader
{
public:
    explicit LookReader(std::string_view bytes) : m_in(bytes) {}

    GhostLook Read()
    {
        Expect(m_in.Read<LookRecord>() == LookRecord::Header, "has no header");
        const int32_t rootId = m_in.Read<int32_t>();
        m_in.Take(3 * sizeof(int32_t));
        for (LookRecord record = NextRecord(); record != LookRecord::End; record = NextRecord())
            ReadObject(record, 0);

        const std::vector<int32_t>& setup = ValuesOf(rootId, &setupClass);
        Expect(ItemsOf(setup[3]).empty(), "has a vinyl layer");
        return {.bodyKitId = setup[0],
                .bodyParts = PartsOf(setup[1], bodyPartClass, partTypeClass, lastBodyPartType),
                .wheelTires = PartsOf(setup[2], tyreClass, axlesClass, lastAxle),
                .hasUsualVinyls = setup[3] == 0,
                .frontRimPartId = setup[4]};
    }

private:
    // Counts and nesting come from the bytes, so these bound memory and recursion. What LookWriter
    // puts out nests to a depth of 2: array, item, place.
    static constexpr size_t longestName = 512, longestArray = 256, mostObjects = 1024;
    static constexpr int deepest = 8, lastBodyPartType = 23, lastAxle = 1;

    struct StoredObject
    {
        const LookClass* type = nullptr;               // null: an array
        std::vector<int32_t> values;                   // numbers, or the ids of objects; 0 is none
    };

    static void Expect(bool isSo, const char* fault)
    {
        if (!isSo)
            throw DamagedBytes(std::string("The car's look ") + fault);
    }

    LookRecord NextRecord()                            // libraries may come between any two, and mean nothing here
    {
        LookRecord record = m_in.Read<LookRecord>();
        for (; record == LookRecord::Library; record = m_in.Read<LookRecord>())
        {
            m_in.Read<int32_t>();
            m_in.ReadText(longestName);
        }
        return record;
    }

    // Everything shrinks to one number: null to 0, a reference to its id, which may not have been
    // read yet, while an object written in place is read here and gives its own id.
    int32_t ReadValue(LookRecord record, int depth)
    {
        return record == LookRecord::Null ? 0 : record == LookRecord::Reference ? m_in.Read<int32_t>() : ReadObject(record, depth);
    }

    int32_t ReadObject(LookRecord record, int depth)
    {
        using enum LookRecord;
        Expect(record == Array || record == Class || record == SystemClass || record == ClassWithId, "has a record of an unknown kind");
        Expect(depth <= deepest && m_objects.size() < mostObjects, "is too large");
        const int32_t id = m_in.Read<int32_t>();
        // Zero is kept for null. An object is entered before its members are read, so one nested
        // inside it cannot take its id either.
        Expect(id != 0 && !m_objects.contains(id), "has two objects with one id");
        if (record == Array)
        {
            ReadArray(m_objects[id].values, depth);
            return id;
        }
        // A short record borrows the class of an object entered before it, which must not be an
        // array.
        const LookClass* type = record == ClassWithId ? ObjectWith(m_in.Read<int32_t>()).type : ReadClass(record == Class);
        Expect(type, "takes an array for a class");
        // The reference stays good while nested objects are added, because std::map does not move
        // its elements.
        StoredObject& object = m_objects[id] = {type};
        for (const LookClass::Member& member : type->members)
            object.values.push_back(member.type.empty() ? m_in.Read<int32_t>() : ReadValue(NextRecord(), depth + 1));
        return id;
    }

    const LookClass* ReadClass(bool hasLibrary)
    {
        const std::string_view name = m_in.ReadText(longestName);
        const LookClass* type = name.find("List`1[") != name.npos ? &listClass : nullptr;
        for (const LookClass* known : {&setupClass, &bodyPartClass, &tyreClass, &partTypeClass, &axlesClass})
            if (name == known->name)
                type = known;
        Expect(type && m_in.ReadCount() == type->members.size(), "has an unknown class");
        for (const LookClass::Member& member : type->members)
            Expect(m_in.ReadText(longestName) == member.name, "has an unknown member");
        const std::string_view memberTypes = m_in.Take(type->members.size());
        for (size_t i = 0; i < memberTypes.size(); ++i)
            ReadTypeDetail(MemberType(memberTypes[i]), type->members[i].type.empty());
        if (hasLibrary)
            m_in.Read<int32_t>();
        return type;
    }

    void ReadTypeDetail(MemberType type, bool mustBeNumber)
    {
        if (mustBeNumber)
            return Expect(type == MemberType::Primitive && m_in.Read<uint8_t>() == int32Primitive, "has a member of the wrong type");
        Expect(type == MemberType::Class || type == MemberType::SystemClass, "has a member of the wrong type");
        // The declared name is dropped; what counts is the class of the object itself, which
        // ValuesOf compares.
        m_in.ReadText(longestName);
        if (type == MemberType::Class)
            m_in.Read<int32_t>();
    }

    void ReadArray(std::vector<int32_t>& items, int depth)
    {
        Expect(m_in.Read<uint8_t>() == 0 && m_in.Read<int32_t>() == 1, "has an array that is no plain one");
        const size_t length = m_in.ReadCount();
        Expect(length <= longestArray, "is too large");
        ReadTypeDetail(m_in.Read<MemberType>(), false);
        while (items.size() < length)
        {
            const LookRecord record = NextRecord();
            if (record != LookRecord::FewNulls && record != LookRecord::ManyNulls)
            {
                items.push_back(ReadValue(record, depth + 1));
                continue;
            }
            // Nulls in a row are packed into a count, of one byte or four. An array of 4 with one
            // item and FewNulls 3 becomes {id, 0, 0, 0}. The subtraction cannot wrap, since the
            // loop runs only while items are short of length.
            const size_t nulls = record == LookRecord::FewNulls ? m_in.Read<uint8_t>() : m_in.ReadCount();
            Expect(nulls <= length - items.size(), "has more items than its array");
            items.resize(items.size() + nulls);
        }
    }

    const StoredObject& ObjectWith(int32_t id) const
    {
        Expect(m_objects.contains(id), "lacks an object");
        return m_objects.at(id);
    }

    const std::vector<int32_t>& ValuesOf(int32_t id, const LookClass* type) const
    {
        // Tables are compared by address, and a null type asks for an array.
        Expect(ObjectWith(id).type == type, "has an object of the wrong class");
        return ObjectWith(id).values;
    }

    std::vector<int32_t> ItemsOf(int32_t listId) const
    {
        if (listId == 0)
            return {};
        const std::vector<int32_t> &list = ValuesOf(listId, &listClass), &items = ValuesOf(list[0], nullptr);
        // A .NET list may keep spare room, so the array can be longer than the count, and only the
        // first list[1] items are real.
        Expect(list[1] >= 0 && size_t(list[1]) <= items.size(), "has more items than its array");
        return {items.begin(), items.begin() + list[1]};
    }

    std::vector<GhostLook::Part> PartsOf(int32_t listId, const LookClass& item, const LookClass& place, int lastPlace) const
    {
        std::vector<GhostLook::Part> parts;
        for (const int32_t id : ItemsOf(listId))
        {
            // A null among the counted items fails here, as no object has the id 0. After that
            // part[0] leads to the place object with the number in it, and part[1] is the part's
            // id.
            const std::vector<int32_t>& part = ValuesOf(id, &item);
            parts.push_back({ValuesOf(part[0], &place)[0], part[1]});
            Expect(parts.back().place >= 0 && parts.back().place <= lastPlace, "has a part in no place of a car");
        }
        return parts;
    }

    ByteReader m_in;
    std::map<int32_t, StoredObject> m_objects;
};
}

std::string ObjectToByteArray(const GhostLook& look)
{
    // Each call needs a new writer, for the ids and the described classes belong to one look.
    return LookWriter().Write(look);
}

GhostLook ByteArrayToObject(std::string_view bytes)
{
    return LookReader(bytes).Read();
}
