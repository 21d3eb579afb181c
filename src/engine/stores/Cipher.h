#pragma once
// Enciphers what the program keeps on this device. The key is random, made once for each installation.
#include <array>
#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <string_view>

class Cipher
{
public:
    // Reads the key from the file or from the copy beside it, or makes one. A damaged key is set aside, never overwritten.
    // Where the two differ, `fits` tells a good one, by what it has enciphered. Nothing when the file can be neither read nor written.
    static std::optional<Cipher> ForInstallation(const std::filesystem::path& keyFile, const std::function<bool(const Cipher&)>& fits = {});

    static Cipher ForKey(std::string_view key);                          // such a file's 32 bytes
    static Cipher ForDigits(std::string_view digits);                    // takes 64 MB and some 50 ms, so that nobody can try many

    std::string Close(std::string_view bytes) const;                     // another result each time
    std::optional<std::string> Open(std::string_view closed) const;     // nothing when it was changed or has another key
    std::string Mark(std::string_view name) const;                       // the same for the same name; does not give it away

private:
    using Key = std::array<unsigned char, 32>;
    explicit Cipher(const Key& installation);

    Key m_values, m_names;
};
