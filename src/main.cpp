#include "app/Program.h"
#include "app/ProgramOptions.h"
#include "app/StartGame.h"
#include "app/StartRace.h"
#include <cstdio>
#include <malloc.h>

int main(int argc, char** argv)
{
    // Fresh memory pages are slow. Both lines or none: with the first alone, each 1 MB vector costs 2 ms.
    mallopt(M_TRIM_THRESHOLD, 1 << 30);
    mallopt(M_MMAP_THRESHOLD, 32 << 20);

    std::string error;
    const auto options = ReadOptions({argv + 1, argv + argc}, error);
    if (!options)
    {
        std::fprintf(stderr, "%s\n", error.c_str());
        return 2;
    }
    if (options->help)
    {
        std::fputs(programHelp, stdout);
        return 0;
    }
    if (options->stage || options->autopilot)
        return RunProgram(*options, StartRaceFromOptions, EndRaceFromOptions);
    return RunProgram(*options, StartGame, EndGame);
}
