#pragma once
// How the files of a set of shared configurations are written, and where they are kept.
#include "engine/Describe.h"
#include <string_view>

class IConfigFormat
{
public:
    virtual ~IConfigFormat() = default;
    virtual std::string fileExtension() const = 0;     // without the point
    virtual bool supportsMultithreading() const = 0;   // then it reads in the background

    template<class T>
    std::optional<T> Deserialize(const std::optional<std::string>& data) const    // nothing without data, or for damaged ones
    {
        std::optional<T> object(std::in_place);
        if (!data || !Read(*data, &*object, *TypeOf<T>()))
            object.reset();
        return object;
    }

    template<class T>
    std::string Serialize(const T& object) const
    {
        return Write(&object, *TypeOf<T>());
    }

protected:
    virtual bool Read(std::string_view data, void* newObject, const Type& type) const = 0;
    virtual std::string Write(const void* object, const Type& type) const = 0;
};

class JsonConfigFormat : public IConfigFormat          // foundation/RecordJson.h
{
public:
    explicit JsonConfigFormat(bool useShortClassnames) : m_useShortClassnames(useShortClassnames) {}

    std::string fileExtension() const override { return "json"; }
    bool supportsMultithreading() const override { return true; }

protected:
    bool Read(std::string_view data, void* newObject, const Type& type) const override;
    std::string Write(const void* object, const Type& type) const override;

private:
    bool m_useShortClassnames;
};

class FormattedJsonConfigFormat : public JsonConfigFormat   // indented, for people
{
public:
    using JsonConfigFormat::JsonConfigFormat;

protected:
    std::string Write(const void* object, const Type& type) const override;
};

class EditorJsonConfigFormat : public FormattedJsonConfigFormat
{
public:
    using FormattedJsonConfigFormat::FormattedJsonConfigFormat;
    bool supportsMultithreading() const override { return false; }
};

class IConfigDataManager
{
public:
    virtual ~IConfigDataManager() = default;
    virtual std::optional<std::string> GetFallbackData(const std::string& relativePath) = 0;   // what is built in
    virtual bool SetCachedData(std::string_view data, const std::string& relativePath) = 0;    // false, and logged: not written
    virtual std::optional<std::string> GetCachedData(const std::string& relativePath) = 0;
};

class DefaultConfigDataManager : public IConfigDataManager  // content/, and the player's folder
{
public:
    std::optional<std::string> GetFallbackData(const std::string& relativePath) override;
    bool SetCachedData(std::string_view data, const std::string& relativePath) override;
    std::optional<std::string> GetCachedData(const std::string& relativePath) override;
};

class EditorDefaultConfigDataManager : public DefaultConfigDataManager   // reads any folder, and writes nothing
{
public:
    std::optional<std::string> GetFallbackData(const std::string& path) override;
    bool SetCachedData(std::string_view, const std::string&) override { return true; }
};
