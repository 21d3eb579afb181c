#pragma once
// The copies of the profile that this one has grown from: all that they held is here, or was spent here. Any other copy on a
// server has something from another device, or what was lost on this one.
//
// The list lies in the store of the records, so it is as old as they are, and gone once one of them was damaged. Each server has
// one of its own: however long the player is elsewhere, nobody asks him when he comes back. But a profile that he took there has
// grown from none of the others, so all lists end with it.
#include "account/ProgressEssence.h"

struct SeenCopies
{
    struct Common                                      // the last copy that was known to be the same here and on the server
    {
        std::string mark;
        ProgressEssence progress;
        std::string userId;                            // whose copy it was: with another of his computers he may become another player
    };

    static std::string MarkOf(std::string_view profile);               // tells its text from any other; empty for no profile
    static bool Has(const std::string& mark);
    static void Add(const std::string& mark);          // as the latest
    static void Forget(const std::string& mark);       // the server has refused it
    static std::optional<Common> GetCommon();
    static bool IsLatest(const Common& copy);          // nothing was sent since
    static void SetCommon(const Common& copy);
    static void ForgetAll();                                           // when a server's profile takes the place of this one
    static bool IsProfileFromElsewhere();                              // another server's did, and this one's were not seen since
    static void NoteReset();                           // the profile begins anew
    static bool IsAfterReset();                        // until it and the copy on this server are the same again

    // A profile that had to go, unasked, for the copy of a server that he visits. That one may be made up, so at home he is offered his own.
    static void KeepForHome(const std::string& profile);
    static std::string GetKeptForHome();
    static void ForgetKeptForHome();
};
