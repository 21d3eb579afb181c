/*
 * Turns objects into plain JSON text and back, and writes that text to files, as it is or LZF
 * compressed. Reading a file is left to the caller, who has to decompress the second kind before
 * Deserialize. A failed write throws, a failed parse gives nothing.
 */
#pragma once
// The engine's JSON in texts and files, for tools.
#include "engine/PlainJson.h"
#include "engine/Resources.h"
#include "foundation/Lzf.h"
#include <stdexcept>

struct JSONUtils
{
    template<class T>
    static std::string Serialize(const T& object)
    {
        return ToPlainJson(object);
    }

    template<class T>
    static std::optional<T> Deserialize(std::string_view text)      // nothing for an empty or damaged one
    {
        std::optional<T> object(std::in_place);
        // A failed parse may have filled some members, so the object is dropped whole.
        if (!FromPlainJson(text, *object))
            object.reset();
        return object;
    }

    template<class T>
    static void SaveObjectToFile(const T& object, const std::filesystem::path& path)
    {
        Save(ToPlainJson(object), path);
    }

    template<class T>
    static void SaveObjectToFileWithCompressing(const T& object, const std::filesystem::path& path)
    {
        Save(LzfCompress(ToPlainJson(object)), path);
    }

private:
    static void Save(std::string_view bytes, const std::filesystem::path& path)
    {
        if (!WriteFileWhole(path, bytes))
            throw std::runtime_error("Cannot write " + path.string());
    }
};
