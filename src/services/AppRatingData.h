#pragma once
// A player's rating of the game, as it travels to the server and back.
#include <string>

struct AppRatingData
{
    std::string version;                               // of the game
    int rating = 0;                                    // stars; 0: none given
    std::string userResponse;

    std::string GetBinaryData() const;                 // its JSON

    // Spare: spare/Services.cpp
    std::string ToString() const;
};

struct RestAppRatingResult
{
    std::string ratingBinary;                          // as the game has sent it; empty: it never has

    AppRatingData data() const;                        // no stars when it cannot be read

    // Spare
    std::string ToString() const { return "RestAppRatingResult: " + data().ToString(); }
};
