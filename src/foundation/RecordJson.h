#pragma once
// The stored form of the game's own records: save records, the profile, and what the game server sends. Every scalar is a
// quoted text, and "__class" closes each object:
//
//     {"money":"30000", "cars":[ "1001", "1002" ], "__class":"SaveData.MoneySaveData"}
//
// Texts already stored this way must stay readable. Layouts and tables have another form: engine/PlainJson.h.
// Any thread may read and write.
#include "engine/Describe.h"
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>

struct JsonError : std::runtime_error
{
    using std::runtime_error::runtime_error;
};

struct JsonLimits                      // of what strangers send
{
    size_t text = SIZE_MAX;            // bytes
    size_t list = SIZE_MAX;            // items
    size_t values = SIZE_MAX;          // in the whole text, also those that nobody reads
};

struct JSON
{
    // A pointer to a base class is written as what it really points to.
    template<class T>
    static std::string Serialize(const T& object, bool useShortClassnames = false)
    {
        return Write(&object, *TypeOf<T>(), useShortClassnames);
    }

    static std::string Format(std::string_view text);         // one member a line, for people

    // Throws a JsonError when something does not fit. Nothing for a text without object or list.
    template<class T>
    static std::optional<T> Parse(std::string_view text)
    {
        return ReadNew<T>(text, false);
    }

    // Fills an object that exists: what the text lacks stays.
    template<class T>
    static void Parse(std::string_view text, T& object, bool skipErrors = false)
    {
        Fill(text, &object, *TypeOf<T>(), skipErrors);
    }

    // Never throws. A member that does not fit is skipped with a warning and keeps its default.
    template<class T>
    static std::optional<T> TryParse(std::string_view text, bool logError = true)
    {
        return Guarded<T>(logError, [&] { return ReadNew<T>(text, true); });
    }

    // One member of the text's outermost object; nothing if it breaks the limits.
    template<class T>
    static std::optional<T> TryParseNodeObject(std::string_view text, std::string_view member, bool logError = true, JsonLimits most = {})
    {
        return Guarded<T>(logError, [&]
        {
            std::optional<T> value(std::in_place);
            return ReadMember(text, member, &*value, *TypeOf<T>(), most) ? std::move(value) : std::nullopt;
        });
    }
    static std::optional<std::string> TryParseNodeValue(std::string_view text, std::string_view member, bool logError = true);

    // The same for types that are only known when the program runs.
    static std::string Write(const void* object, const Type& type, bool useShortClassnames = false);
    static bool Read(std::string_view text, void* newObject, const Type& type, bool skipErrors);   // false: nothing in it
    static void Fill(std::string_view text, void* object, const Type& type, bool skipErrors);

    // Spare
    template<class T>
    static std::optional<T> ParseAndSkipErrors(std::string_view text)
    {
        return TryParse<T>(text, false);
    }

private:
    template<class T>
    static std::optional<T> ReadNew(std::string_view text, bool skipErrors)
    {
        std::optional<T> object(std::in_place);
        if (!Read(text, &*object, *TypeOf<T>(), skipErrors))
            object.reset();
        return object;
    }

    template<class T, class Action>
    static std::optional<T> Guarded(bool logError, Action read)
    {
        try
        {
            return read();
        }
        catch (const JsonError& error)
        {
            if (logError)
                LogFailure(error);
            return std::nullopt;
        }
    }

    static bool ReadMember(std::string_view text, std::string_view member, void* newObject, const Type& type, JsonLimits most);
    static void LogFailure(const JsonError& error);
};
