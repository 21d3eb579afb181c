#pragma once
// The scrambler and the hashes of the content cache. The scrambler hides public files from curious eyes, no more:
// never use it for secrets, nor as a proof of where something comes from. Secrets have engine/stores/Cipher.h.
#include <cstdint>
#include <filesystem>
#include <string>
#include <string_view>

struct CryptUtils
{
    static std::string EncryptToBytes(std::string_view bytes, int seed);
    static std::string DecryptToBytes(std::string_view bytes, int seed) { return EncryptToBytes(bytes, seed); }

    static uint32_t CalcCRC32(std::string_view bytes);                     // as zlib has it
    static std::string CalcMD5(std::string_view bytes);                    // 32 lower-case hexadecimal digits

    static std::string ToHex(std::string_view bytes);                      // lower-case
    static std::string FromHex(std::string_view digits);                   // up to whatever is none

    // Spare: spare/CryptUtils.cpp
    static std::string CalculateMD5(const std::filesystem::path& file);    // throws when it cannot be read
};
