/*
 * Packs bytes with the LZF library and unpacks them by trying ever larger buffers, since the
 * packed form does not say how much room it needs.
 */
#include "foundation/Lzf.h"
#include <cerrno>
#include <lzf.h>

std::string LzfCompress(std::string_view bytes)
{
    std::string packed(bytes.size() + bytes.size() / 32 + 16, '\0');     // one more byte for each 32 that cannot be packed
    packed.resize(lzf_compress(bytes.data(), unsigned(bytes.size()), packed.data(), unsigned(packed.size())));
    return packed;
}

std::optional<std::string> LzfDecompress(std::string_view packed, size_t most)
{
    if (packed.empty())
        return "";
    // 100 packed bytes are tried with 400, then 800, 1600 and so on, the last try being exactly
    // `most`.
    for (size_t size = std::min(packed.size() * 4, most);; size = std::min(size * 2, most))
    {
        std::string bytes(size, '\0');
        const unsigned unpacked = lzf_decompress(packed.data(), unsigned(packed.size()), bytes.data(), unsigned(size));
        if (unpacked > 0)
        {
            bytes.resize(unpacked);
            return bytes;
        }
        // E2BIG means that the buffer was too small; another error will not go away with more
        // room.
        if (errno != E2BIG || size == most)
            return std::nullopt;
    }
}
