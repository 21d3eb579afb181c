#pragma once
// The library's header, which would tell only the address of a `const char*`: now a failed check names its row.
#include_next <doctest/doctest.h>

template<>
struct doctest::StringMaker<const char*>
{
    static String convert(const char* text) { return text ? text : "(null)"; }
};
