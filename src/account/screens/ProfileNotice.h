#pragma once
#include "engine/Object.h"
#include "engine/stores/Preferences.h"

class ContextOwner;

// Tells the player when his profile was damaged or cannot be saved: in the menus, and when no other dialog is open. Who would have
// to begin with the lessons learns why before them (LoadSyncState).
class ProfileNotice : public Component
{
public:
    void TellNext(ContextOwner* screens = nullptr);    // whatever he has not answered yet
    void AskToQuit();                                  // from the map, or when he closes the window while something is not saved
    void Stay() { m_leavesSince.reset(); }             // he has answered no

private:
    void Awake() override;
    void Update() override;

    std::optional<StoreTrouble> m_unanswered;          // its window has opened
    std::optional<double> m_leavesSince;               // real time; he is asked whether he means it, or soon will be
    Subscription m_windowCloses;
};

bool IsWindowOpen();                                    // some dialog stands in front of all else
