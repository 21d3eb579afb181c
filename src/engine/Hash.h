#pragma once
#include <cstdint>
#include <string_view>

// The one hash for whatever ends in a file, a seed or a message: 32-bit FNV-1a over UTF-8. Never std::hash there.
constexpr uint32_t TextHash(std::string_view text)
{
    uint32_t hash = 2166136261u;
    for (const char c : text)
        hash = (hash ^ static_cast<unsigned char>(c)) * 16777619u;
    return hash;
}
