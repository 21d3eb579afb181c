/*
 * Packs bytes into a gzip stream behind their length, and restores them. The text overloads wrap
 * the byte ones: packing runs through zlib and then Base64, unpacking takes the same path
 * backwards, and damage found at either step comes out as an empty optional. Exceptions are kept
 * for too much input, for zlib failing to start and for a stream that runs short.
 */
#include "foundation/spare/Zip.h"
#include <algorithm>
#include <fmt/format.h>
#include <istream>
#include <openssl/evp.h>
#include <stdexcept>
#include <zlib.h>

namespace
{
constexpr size_t sizeFieldBytes = 4;
constexpr int gzipWindowBits = MAX_WBITS + 16;         // the 16 asks zlib for gzip's header instead of its own

std::span<const uint8_t> BytesOfText(std::string_view text)
{
    return {reinterpret_cast<const uint8_t*>(text.data()), text.size()};
}

std::string ToBase64(std::span<const uint8_t> bytes)
{
    // Four characters for every three bytes begun, and one more for the zero that EVP_EncodeBlock
    // writes at the end: 4 bytes need 8 + 1. The zero is left out of the result.
    std::vector<uint8_t> text((bytes.size() + 2) / 3 * 4 + 1);
    EVP_EncodeBlock(text.data(), bytes.data(), int(bytes.size()));
    return {text.begin(), text.end() - 1};
}
}

std::optional<std::vector<uint8_t>> FromBase64(std::string_view text)
{
    std::vector<uint8_t> bytes(text.size());
    // EVP_DecodeBlock counts padding as decoded bytes, so "TQ==" gives 3, of which 1 is real. Its
    // error, -1, stays negative after the subtraction.
    const int padding = text.ends_with("==") ? 2 : text.ends_with('=');
    const int count = EVP_DecodeBlock(bytes.data(), reinterpret_cast<const uint8_t*>(text.data()), int(text.size())) - padding;
    if (count < 0)
        return {};
    bytes.resize(size_t(count));
    return bytes;
}

std::vector<uint8_t> Zip(std::span<const uint8_t> bytes)
{
    // Keeps the size within both the four-byte field and zlib's 32-bit counters.
    if (bytes.size() > INT32_MAX)
        throw std::length_error("Too many bytes to zip");
    z_stream stream{};
    if (deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, gzipWindowBits, MAX_MEM_LEVEL, Z_DEFAULT_STRATEGY) != Z_OK)
        throw std::bad_alloc();
    std::vector<uint8_t> packed(sizeFieldBytes + deflateBound(&stream, bytes.size()));
    // Lowest byte first: 300 is stored as 44, 1, 0, 0.
    for (size_t i = 0; i < sizeFieldBytes; ++i)
        packed[i] = uint8_t(bytes.size() >> 8 * i);
    stream.next_in = const_cast<uint8_t*>(bytes.data());
    stream.avail_in = uInt(bytes.size());
    stream.next_out = packed.data() + sizeFieldBytes;
    stream.avail_out = uInt(packed.size() - sizeFieldBytes);
    deflate(&stream, Z_FINISH);                        // cannot fail: there is room for the worst case
    packed.resize(sizeFieldBytes + stream.total_out);
    deflateEnd(&stream);
    return packed;
}

std::string Zip(std::string_view text)
{
    return ToBase64(Zip(BytesOfText(text)));
}

std::optional<std::vector<uint8_t>> Unzip(std::span<const uint8_t> packed, size_t most)
{
    if (packed.size() < sizeFieldBytes)
        return {};
    size_t size = 0;
    for (size_t i = 0; i < sizeFieldBytes; ++i)
        size |= size_t(packed[i]) << 8 * i;
    // Must come before the vector is made, since the size is only a claim by the input.
    if (size > most)
        return {};
    std::vector<uint8_t> bytes(size);
    if (size == 0)
        return bytes;
    z_stream stream{};
    if (inflateInit2(&stream, gzipWindowBits) != Z_OK)
        throw std::bad_alloc();
    stream.next_in = const_cast<uint8_t*>(packed.data() + sizeFieldBytes);
    stream.avail_in = uInt(packed.size() - sizeFieldBytes);
    stream.next_out = bytes.data();
    stream.avail_out = uInt(size);
    const int result = inflate(&stream, Z_FINISH);
    inflateEnd(&stream);
    // Z_BUF_ERROR means that input or room ran out first. What was unpacked by then is kept.
    if (result != Z_STREAM_END && result != Z_BUF_ERROR)
        return {};
    return bytes;
}

std::optional<std::string> Unzip(std::string_view packed, size_t most)
{
    const std::optional<std::vector<uint8_t>> decoded = FromBase64(packed);
    const std::optional<std::vector<uint8_t>> bytes = decoded ? Unzip(*decoded, most) : std::nullopt;
    if (!bytes)
        return {};
    return std::string(bytes->begin(), bytes->end());
}

std::vector<uint8_t> ForcedReadBytes(std::istream* stream, int count)
{
    std::vector<uint8_t> bytes;
    if (count > 0 && !stream)
        throw std::invalid_argument(fmt::format("Null stream to read {} bytes from", count));
    while (int(bytes.size()) < count)
    {
        char chunk[4096];
        // A count of 10000 is read as 4096, 4096 and 1808. A short read is kept, and the next
        // round, getting nothing, throws.
        stream->read(chunk, std::min(count - int(bytes.size()), int(sizeof chunk)));
        if (stream->gcount() == 0)
            throw std::runtime_error(
                fmt::format("Not enough data in stream to read. Required {}, available {}", count, bytes.size()));
        bytes.insert(bytes.end(), chunk, chunk + stream->gcount());
    }
    return bytes;
}
