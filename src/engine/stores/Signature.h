#pragma once
// Tells who has written a text, whoever hands it on: only who knows the writer's secret can sign like him.
#include <string>
#include <string_view>

struct Signature
{
    static std::string Of(std::string_view text, std::string_view secret);
    static std::string SignerOf(std::string_view text, std::string_view signature);    // one name for each secret; empty for another text
};
