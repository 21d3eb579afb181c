#pragma once
#include <optional>
#include <string>
#include <string_view>

// LZF, the packing of the content cache: quick, and the packed bytes tell nothing of their size.
std::string LzfCompress(std::string_view bytes);
std::optional<std::string> LzfDecompress(std::string_view packed, size_t most = 20'971'520);   // nothing when damaged or longer
