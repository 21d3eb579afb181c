#pragma once
#include <cstdint>
#include <string_view>

// A part of the car model, by the hash of its name in any case. Car models store it, so the hash stays as it is.
struct TypeID
{
    uint32_t id = 0;

    constexpr TypeID() = default;
    constexpr TypeID(uint32_t value) : id(value) {}
    constexpr TypeID(const char* name) : TypeID(std::string_view(name)) {}
    constexpr TypeID(std::string_view name)
    {
        for (const char c : name)
        {
            id += static_cast<unsigned char>(c >= 'A' && c <= 'Z' ? c + 'a' - 'A' : c);
            id += id << 10;
            id ^= id >> 6;
        }
        id += id << 3;
        id ^= id >> 11;
        id += id << 15;
    }

    constexpr operator uint32_t() const { return id; }
};
