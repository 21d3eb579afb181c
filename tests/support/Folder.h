/*
 * Makes a folder of its own for each object and removes it with all its contents at the end.
 */
#pragma once
#include <filesystem>
#include <stdexcept>
#include <stdlib.h>
#include <string>

// A fresh folder for a test's files, gone with the test.
struct TemporaryFolder
{
    TemporaryFolder()
    {
        // The X's are overwritten in place by mkdtemp, so the name must be a string that can be
        // changed.
        std::string name = (std::filesystem::temp_directory_path() / "racing-test-XXXXXX").string();
        if (!mkdtemp(name.data()))
            throw std::runtime_error("Cannot make the folder " + name);
        path = name;
    }
    TemporaryFolder(const TemporaryFolder&) = delete;
    ~TemporaryFolder()
    {
        // Takes the error instead of an exception, which must not leave a destructor.
        std::error_code error;
        std::filesystem::remove_all(path, error);
    }

    std::filesystem::path operator/(const std::filesystem::path& name) const { return path / name; }

    std::filesystem::path path;
};
