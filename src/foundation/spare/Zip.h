#pragma once
// Packed bytes that know their size: four bytes of it, the lowest first, then a gzip stream. A text is packed into Base64.
#include <cstdint>
#include <iosfwd>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

constexpr size_t maxUnzippedSize = 20 * 1024 * 1024;   // bytes; the size comes from outside, and its memory is taken at once

std::optional<std::vector<uint8_t>> FromBase64(std::string_view text);     // empty when it is none

std::vector<uint8_t> Zip(std::span<const uint8_t> bytes);
std::string Zip(std::string_view text);

// Nothing when it is damaged or says that it is longer than `most`. What a stream that ends early leaves out is zeros.
std::optional<std::vector<uint8_t>> Unzip(std::span<const uint8_t> packed, size_t most = maxUnzippedSize);
std::optional<std::string> Unzip(std::string_view packed, size_t most = maxUnzippedSize);

// Exactly so many bytes, or it throws. Memory grows only with what really comes, so the count may be read from a file.
std::vector<uint8_t> ForcedReadBytes(std::istream* stream, int count);
