// Looks for bytes that break a reader, changing those of a folder and keeping what reaches new code:
//
//     cmake --preset fuzz && ninja -C build/fuzz fuzz
//     build/fuzz/fuzz ghost /tmp/ghosts tests/outside/ghost -max_total_time=600
//
// What it finds is a file crash-...: put it into tests/outside/<reader> once the reader stands it.
#include "engine/Log.h"
#include "engine/Resources.h"
#include "fuzz/Readers.h"
#include <algorithm>
#include <cstdio>
#include <cstdlib>

static const OutsideReader* reader = nullptr;

extern "C" int LLVMFuzzerInitialize(int* argc, char*** argv)
{
    if (*argc > 1)
    {
        const auto found = std::ranges::find(OutsideReaders(), std::string_view((*argv)[1]), [](const OutsideReader& known) { return std::string_view(known.name); });
        reader = found == OutsideReaders().end() ? nullptr : &*found;
    }
    if (!reader)
    {
        std::fputs("Say which reader:", stderr);
        for (const OutsideReader& known : OutsideReaders())
            std::fprintf(stderr, " %s", known.name);
        std::fputs("\n", stderr);
        std::exit(2);
    }
    (*argv)[1] = (*argv)[0];
    ++*argv;
    --*argc;
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* bytes, size_t size)
{
    reader->read({reinterpret_cast<const char*>(bytes), size});
    return 0;
}
