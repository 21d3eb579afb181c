#pragma once
// When the player last played this profile on each of his computers. Every copy has it, so of any two it is known which has grown from
// the other, wherever they have been meanwhile: none of its times is earlier.
#include "core/SaveData.h"
#include <map>

struct LastPlayedSaveData : SaveDataBase
{
    std::map<std::string, int64_t> times;              // by computer; empty: nobody knows. 0 after a reset: begun anew
    std::map<std::string, int64_t> givenUp;            // the same of what he has left for this profile

    bool IsLaterThan(const LastPlayedSaveData& other) const;           // in something; each of two may be
    bool HasBeenSameAs(const LastPlayedSaveData& other) const;
    bool HasBegunAnewAfter(const LastPlayedSaveData& other) const;

    void NotePlay();                                   // here and now
    void NoteCopy();                                   // a server is about to get this one
    void TakePlaceOf(const LastPlayedSaveData& other); // though that one is later in something
    void NoteGivenUp(const LastPlayedSaveData& other); // for this one, which stays as it is, and no later than its other copies
    void BeginAnewAfter(const LastPlayedSaveData& other);
    void Forget();

private:
    int64_t TimeOn(const std::string& computer) const; // also of what was given up
};
