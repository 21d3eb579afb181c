/*
 * Scrambles bytes with a stream that grows from a seed, and makes checksums, digests and
 * hexadecimal text. EncryptToBytes XORs each byte with one step of a fresh ByteStream, so a second
 * run with the same seed restores the input, and the length never changes.
 */
#include "foundation/CryptUtils.h"
#include <fmt/format.h>
#include <openssl/evp.h>
#include <sodium.h>
#include <stdexcept>
#include <zlib.h>

namespace
{
// A subtractive generator. Files in the cache depend on every step of it. The arithmetic wraps, so it is unsigned.
class ByteStream
{
public:
    explicit ByteStream(int seed)
    {
        // The absolute value of INT32_MIN does not fit an int, so the largest value stands in. A
        // seed and its negative give the same stream.
        const uint32_t size = seed == INT32_MIN ? largest : uint32_t(std::abs(seed));
        uint32_t next = 161803398u - size;
        uint32_t value = 1;
        m_table[55] = next;
        for (uint32_t i = 1; i < 55; ++i)
        {
            // 21 and 55 share no factor, so the places 21, 42, 8 and so on meet each of 1 to 54
            // once; 55 was filled before the loop.
            const uint32_t place = 21 * i % 55;
            m_table[place] = value;
            value = Difference(next, value);
            next = m_table[place];
        }
        // Later entries mix with ones already changed in the same round: entry 25 uses entry 1.
        // The order of the loop is therefore part of the result.
        for (int round = 0; round < 4; ++round)
            for (uint32_t i = 1; i < 56; ++i)
                m_table[i] = Difference(m_table[i], m_table[1 + (i + 30) % 55]);
    }

    char Next()
    {
        // Both places run from 1 to 55 and then start again at 1. The first call uses 1 and 22.
        m_first = m_first % 55 + 1;
        m_second = m_second % 55 + 1;
        uint32_t value = m_table[m_first] - m_table[m_second];
        if (value == largest)
            --value;
        if (int32_t(value) < 0)
            value += largest;
        // The new value replaces an old one and feeds later steps; the caller gets only its low
        // byte.
        m_table[m_first] = value;
        return char(value);
    }

private:
    static constexpr uint32_t largest = INT32_MAX;

    static uint32_t Difference(uint32_t a, uint32_t b)
    {
        const uint32_t difference = a - b;
        return int32_t(difference) < 0 ? difference + largest : difference;
    }

    uint32_t m_table[56] = {};       // the first one is not used
    uint32_t m_first = 0, m_second = 21;
};
}

std::string CryptUtils::EncryptToBytes(std::string_view bytes, int seed)
{
    std::string scrambled(bytes);
    ByteStream stream(seed);
    for (char& c : scrambled)
        c ^= stream.Next();
    return scrambled;
}

uint32_t CryptUtils::CalcCRC32(std::string_view bytes)
{
    return uint32_t(crc32_z(0, reinterpret_cast<const Bytef*>(bytes.data()), bytes.size()));
}

std::string CryptUtils::CalcMD5(std::string_view bytes)
{
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned size = 0;
    if (!EVP_Digest(bytes.data(), bytes.size(), digest, &size, EVP_md5(), nullptr))
        throw std::runtime_error("MD5 is not available");
    return ToHex({reinterpret_cast<const char*>(digest), size});
}

std::string CryptUtils::ToHex(std::string_view bytes)
{
    std::string text;
    // Where char is signed, byte 255 would otherwise be formatted as -1 and not as ff.
    for (const char byte : bytes)
        text += fmt::format("{:02x}", static_cast<unsigned char>(byte));
    return text;
}

std::string CryptUtils::FromHex(std::string_view digits)
{
    std::string bytes(digits.size() / 2, '\0');
    size_t size = 0;
    sodium_hex2bin(reinterpret_cast<unsigned char*>(bytes.data()), bytes.size(), digits.data(), digits.size(), nullptr, &size, nullptr);
    return bytes.substr(0, size);
}
