#pragma once
#include <string>
#include <vector>

// What the files in content/DB say and no record takes in: misspelt fields, values and enumerations.
std::vector<std::string> FindUnreadValues();

// Colours with a part that is not between 0 and 1, and those that nobody would see.
std::vector<std::string> FindWrongColors();

// Pictures come with the screens that show them, so a kind of which none exists yet is told apart from a gap in one.
struct MissingPictures
{
    std::vector<std::string> single, wholeKinds;
};
MissingPictures FindMissingPictures();
