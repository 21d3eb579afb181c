#pragma once
// What is sent with a request, read in a time that grows with its length. Of two fields with one name the first counts.
#include <map>
#include <string>
#include <string_view>

using FormFields = std::map<std::string, std::string, std::less<>>;

std::string Unescape(std::string_view text);           // "a%20b" and "a+b" are "a b"

// Both add to `fields`, and return false for what is no form or has too many fields.
bool ReadQuery(std::string_view text, FormFields& fields);             // "a=1&b=2"
bool ReadForm(std::string_view contentType, std::string_view body, FormFields& fields);
