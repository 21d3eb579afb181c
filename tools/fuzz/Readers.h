#pragma once
// Everything that reads bytes from outside this program: stored, downloaded, sent by players. None may crash, hang or fill
// the memory, whatever it gets. `fuzz` (Main.cpp) looks for bytes that make one do so, tests/outside replays what it found.
#include <span>
#include <string_view>

struct OutsideReader
{
    const char* name;
    void (*read)(std::string_view bytes);
};

std::span<const OutsideReader> OutsideReaders();
