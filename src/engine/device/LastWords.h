#pragma once
#include <filesystem>

// What cuts the program off leaves its reason on the console and in the log: a crash, an exception that nobody caught, a library that
// calls exit, as Xlib does when the display is gone. `main` holds one of these for all of its run.
// A terminal that is closed ends it in good order, and a reader of its output or a server that hangs up does not end it at all.
class LastWords
{
public:
    LastWords();
    LastWords(const LastWords&) = delete;
    ~LastWords();

    static void WriteTo(const std::filesystem::path& log);         // besides the console
    static void StartAfterCrash(const char* argument);             // of this program, which starts once more to tell the player
};
