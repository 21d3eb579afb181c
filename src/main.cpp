/*
 * Turns the command line into one of three runs, each a pair of start and end functions: the crash
 * notice, a single race or the whole game. Unreadable options end with code 2 and help with 0,
 * before any of them begins.
 */
#include "app/Program.h"
#include "app/ProgramNotice.h"
#include "app/ProgramOptions.h"
#include "app/StartGame.h"
#include "app/StartRace.h"
#include "core/OnlyDevBuildBase.h"
#include "engine/device/LastWords.h"
#include <cstdio>

int main(int argc, char** argv)
{
    KeepFreedMemory();
    const LastWords lastWords;
    OnlyDevBuildBase::isDevBuild = DEVELOPER_TOOLS;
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
    // Stands before StartAfterCrash, so the run that reports a crash does not arm another.
    if (options->hasCrashed)
        return RunProgram(*options, TellGameHasCrashed, [](const ProgramOptions&) { return 0; });
    if (options->HasPlayer())
        LastWords::StartAfterCrash(crashedOption);
    if (options->StartsRace())
        return RunProgram(*options, StartRaceFromOptions, EndRaceFromOptions);
    return RunProgram(*options, StartGame, EndGame);
}
