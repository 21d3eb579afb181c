/*
 * Packs values into a string of bytes and reads them back in the same order, for there are no tags
 * to tell one from another. Each read of ByteReader comes down to Take, which does the one check
 * against the end. The reader and the views it hands out own nothing, so the bytes must outlive
 * them.
 */
#pragma once
// Little-endian numbers and counted texts, as ghosts are stored. Whoever reads past the end gets a DamagedBytes.
#include <bit>
#include <cstdint>
#include <cstring>
#include <stdexcept>
#include <string>
#include <string_view>

// Numbers are copied as they lie in memory, so a big-endian build would produce other bytes; it
// does not compile instead.
static_assert(std::endian::native == std::endian::little);

struct DamagedBytes : std::runtime_error
{
    using std::runtime_error::runtime_error;
};

struct ByteWriter
{
    std::string bytes;

    template<class Number>
    void Write(Number number) { bytes.append(reinterpret_cast<const char*>(&number), sizeof number); }

    void WriteText(std::string_view text)              // its length goes first, seven bits to a byte
    {
        // 300 becomes 0xAC 0x02: the low seven bits with the top bit set for more to come, then
        // 300 >> 7 = 2.
        size_t length = text.size();
        for (; length >= 0x80; length >>= 7)
            Write(uint8_t(length | 0x80));
        Write(uint8_t(length));
        bytes += text;
    }

    void WriteBlock(std::string_view block)            // its length goes first, in four bytes
    {
        Write(int32_t(block.size()));
        bytes += block;
    }
};

class ByteReader
{
public:
    explicit ByteReader(std::string_view bytes) : m_rest(bytes) {}

    size_t left() const { return m_rest.size(); }

    std::string_view Take(size_t count)
    {
        if (count > left())
            throw DamagedBytes("Not enough data in stream to read. Required " + std::to_string(count) + ", available " +
                               std::to_string(left()));
        const std::string_view taken = m_rest.substr(0, count);
        m_rest.remove_prefix(count);
        return taken;
    }

    template<class Number>
    Number Read()
    {
        Number number;
        std::memcpy(&number, Take(sizeof number).data(), sizeof number);
        return number;
    }

    size_t ReadCount()
    {
        const int32_t count = Read<int32_t>();
        // A negative count would turn into a huge size_t.
        if (count < 0)
            throw DamagedBytes("Negative count " + std::to_string(count));
        return size_t(count);
    }

    std::string_view ReadText(size_t longest)
    {
        size_t length = 0;
        // Five bytes at most, and the length is checked before any text is taken: 0x80 0x01 is 0 +
        // (1 << 7) = 128.
        for (int shift = 0; shift < 35; shift += 7)
        {
            const uint8_t part = Read<uint8_t>();
            length |= size_t(part & 0x7F) << shift;
            if (part < 0x80 && length <= longest)
                return Take(length);
            if (part < 0x80)
                break;
        }
        throw DamagedBytes("A text is too long");
    }

    std::string_view ReadBlock() { return Take(ReadCount()); }

private:
    std::string_view m_rest;
};
