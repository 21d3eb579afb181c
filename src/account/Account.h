#pragma once
// What the rest of the game may ask about signing in, the profile's copy on the server, and beginning anew.
// All of it answers also in a game without a server. Who needs more includes SyncManager.h or SocialManager.h.
#include <functional>
#include <string>

class ContextOwner;

enum class SyncState : int { Offline, Conflict, AutoSync };            // Offline: not signed in yet

struct ProfileSync
{
    static SyncState currentSyncState();
    static std::string svLoginToken();                 // empty before the first sign-in to this server; never log it
    static std::string TokenFor(std::string_view audience);            // the same, when it was given by that server (Protocol::audience)
    static void Request();                             // compares the profile with the server's and uploads it, without a word
    static bool HasCopyOnServer();                     // as far as is known
    static std::string WhyNotCopied();                 // the key of a text while something is wrong, else empty
    static bool IsStartingUp();                        // the start waits for the sign-in, or for the player's choice of a profile
    static std::string GetProfileForReport();          // its text, without anything that names the player or signs him in
    static std::string GetProgressForReport();         // how far it has come, in one line

    // For a request whose token the server doesn't know. Calls the first once there is another token, else the second.
    static void SignInAgain(const std::string& refusedToken, std::function<void()> onSuccess, std::function<void()> onFail);

    static void ShowSyncPage(ContextOwner& screens);   // for the settings: signing in, and saving to the server by hand
    static void SignIn(ContextOwner& screens);         // the same page, which signs him in at once
    static void LinkComputers(ContextOwner& screens);  // on a shared server: one player on two computers
};

struct GameClientValidator
{
    // False when this version may not go on, or the server is closed: a dialog then says so, and leads only out of the game.
    static bool TryValidate(ContextOwner& screens);
};

// A reset wipes the profile on this device without asking, says so, and quits. The server keeps its copy, and the next start offers it.
struct ResetAllController
{
    static void ResetAll() { ResetAllAndQuit(false); }                 // leaves the first car, and no coins
    static void ResetAllAndQuit(bool withTutorial);
    static bool IsRestartWithTutorial();
    static void QuitApplication();

    // Spare
    static void ResetAllAndSetStartWithTutor() { ResetAllAndQuit(true); }
};
