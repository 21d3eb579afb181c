#pragma once
// News of controls and of what happens to cars, on the global event bus.
#include "core/GlobalEventSystem.h"
#include <cstdint>

class CopCar;
struct DriftData;
struct InputControlProfile;
struct InputDevice;
struct TrickInfo;
enum class DeviceChange : uint8_t;

struct HardwareChanged { const InputDevice* device; DeviceChange change; };
struct InputSchemeChangeEvent { const InputControlProfile* currentProfile; };
struct PauseRequestedEvent {};
struct NextCameraRequestedEvent {};
struct CopActivatedEvent { bool isActivated; CopCar* copCar; };
struct AllCopsDeactivatedEvent {};
struct CameraShakeCauseHappenedEvent { float strength; };
struct SuggestRespawnToPlayerEvent { bool suggestOn; };
struct PlayerCarUpsideDownEvent { bool upsideDown; float resetProgress; };
struct PlayerCarDamagedEvent {};
struct PlayerCarTrickComboEvent { const TrickInfo* info; };
struct PlayerCarTrickCompletedEvent { const TrickInfo* info; };
struct PlayerCarTrickFailedEvent {};
struct PlayerCarBurnedNitroEvent { float burnedNitro; };
struct PlayerCarDriftTrickEvent { const TrickInfo* trickInfo; const DriftData* data; };
struct PlayerCarSlipStreamTrickEvent { const TrickInfo* trickInfo; float currentFrameNitroReward; };
