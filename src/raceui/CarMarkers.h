#pragma once
// Badges that ride on the rivals' cars. They belong to the picture only: no car and no race mode knows of them.
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

class BaseCar;
class Camera;
class CarHealth;

void AddCarMarkers();                                  // for all rivals of the race; seen from its start on

// Turns to the camera, keeps a size that can be read, and fades when the car is no longer ahead of the player.
class CarMarkerBase : public Component
{
public:
    float nearDistance = 5, farDistance = 90;          // metres ahead of the player
    float nearScale = 0.2f, farScale = 1;              // the size there
    float maxHideMarkerDistance = 5;                   // nearer ones need no badge

    void Attach(BaseCar& car);
    void LateUpdate() override;

protected:
    virtual void UpdateState() {}

    Ref<BaseCar> m_car;

private:
    void UpdateVisibility(float ahead);
    void FaceCamera(float ahead);

    Ref<CanvasGroup> m_body{this, "body"};
    Ref<Camera> m_camera;
    bool m_isVisible = false;
    float m_cooldown = 0;                              // seconds until it may come or go again, or it would flicker
};

// Its place in the race
class CarPositionMarker : public CarMarkerBase
{
protected:
    void UpdateState() override;

private:
    Ref<Text> m_positionText{this, "positionText"};
    int m_lastPosition = -1;
    float m_positionTimer = 0;                         // seconds until it may change again
};

// How much it can still take, where rivals are to be rammed
class CarHealthBar : public CarMarkerBase
{
protected:
    void UpdateState() override;

private:
    Ref<Image> m_fill{this, "fill"};
    Ref<CarHealth> m_health;
};
