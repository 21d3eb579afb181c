#pragma once
// Whether this version of the game may go on with this profile, and what the device keeps when the server's takes its place.
#include "engine/Object.h"

class ContextOwner;
struct PlayerDataWillBeUpdatedFromServerEvent;

enum class RemoteControlState : int { OK, VersionBad, VersionDowngrade, NewVersion, ServerMaintenance };

class ProfileChecks : public Component
{
public:
    RemoteControlState remoteControlState() const { return m_remoteControlState; }     // of the last check

    void CheckClientForRemoteControl();                // in the first frame, and after each profile from the server
    bool TryValidate(ContextOwner& screens) const;

    // Before a profile of that version may take the place of this one. False: a dialog says why, and leads back or out of the game.
    static bool CanTakeOver(int profileVersion, ContextOwner& screens);

private:
    void Awake() override;
    void Start() override { CheckClientForRemoteControl(); }
    static void OnUpdateFromServer(const PlayerDataWillBeUpdatedFromServerEvent& update);

    RemoteControlState m_remoteControlState = RemoteControlState::OK;
    Subscription m_profileComes;
};
