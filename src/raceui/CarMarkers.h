#pragma once
// Badges that ride on the rivals' cars. They belong to the picture only: no car and no race mode knows of them.
#include "campaign/screens/BossAvatarImage.h"
#include "engine/Tween.h"
#include "engine/ui/text/Text.h"

class BaseCar;
class CarMarkerBase;

CarMarkerBase* AddCarMarker(BaseCar& car);             // the one that this kind of race has, if any; seen from its start on

// Turns to the camera, keeps a size that can be read, and fades when the car is no longer ahead of the player.
class CarMarkerBase : public Component
{
public:
    static constexpr float ANTI_STROBE_COOLDOWN = 0.5f;    // seconds of real time between coming and going

    float maxScale = 3;                                // added to its size of 1 when the car is near; below 0 it shrinks
    float maxSizeDistance = 5, minSizeDistance = 90;   // metres ahead of the player: near, and far
    float maxHideMarkerDistance = 5;                   // nearer cars need no badge; 0: they do
    float farHideMarkerDistance = 0;                   // nor do those from here on; 0: they do

    virtual void Attach(BaseCar& car);
    void DestroySelf() { Destroy(object()); }
    bool SetVisible(bool visible, bool forced = false);    // false: it is so already, or must wait for the cooldown

    void LateUpdate() override;

protected:
    virtual void OnRaceStarted();
    virtual void OnHealthChanged(float share) {}       // 0 to 1; from the start of the race to its end
    virtual void UpdateState() {}                      // in each frame in which it is seen
    bool isSeen() const { return m_isShown && m_body->alpha > 0; }

    Ref<BaseCar> m_car;
    int m_position = -1;                               // of the car in the race

private:
    bool IsBodyWanted() const;

    Ref<CanvasGroup> m_markerParent{this, "markerParent"}, m_body{this, "body"};
    bool m_isVisible = false, m_isShown = false;       // as wished, and as carried out
    double m_lastSetVisibleTime = 0;
    float m_distanceToPlayer = -1;                     // metres ahead of him
    bool m_isBehindHill = false;
    float m_untilNextLook = 0;                         // seconds
    Subscription m_raceStarted, m_raceEnded, m_healthChanged;
};

// Its place in the race, or the face of a boss
class CarPositionMarker : public CarMarkerBase
{
public:
    void Attach(BaseCar& car) override;

protected:
    void UpdateState() override;
    virtual int maxPositions() const { return 6; }

    Ref<Text> m_positionText{this, "positionText"};

private:
    Ref<BossAvatarImage> m_bossIcon{this, "bossIcon?"};
    int m_lastPosition = -1;
    float m_positionTimer = 0;                         // seconds until it may change again
};

// How much it can still take, where rivals are to be rammed
class CarHealthBar : public CarMarkerBase
{
protected:
    void OnHealthChanged(float share) override;

private:
    Ref<Image> m_fill{this, "fill"};
};

// Its place, and its health from the first damage on
class CarRivalHealthBar : public CarPositionMarker
{
public:
    void Attach(BaseCar& car) override;

protected:
    void OnHealthChanged(float share) override;

private:
    Ref<SceneObject> m_healthBar{this, "healthBar"};
    Ref<Image> m_fill{this, "fill"};
};

// Whose run it is, in a race against other players
class CarGhostMarker : public CarPositionMarker
{
public:
    void Attach(BaseCar& car) override;
    Rect NameOnScreen() const;                         // from the lower left, 0 to 1

protected:
    void UpdateState() override;
    int maxPositions() const override;

private:
    void KeepNameReadable();

    Ref<Image> m_avatarImage{this, "avatarImage"};
    Ref<Text> m_nicknameText{this, "nicknameText?"};
    float m_lift = 0;                                  // of the name, in the layout's units
};

// What a duel on the open road is about
class DuelCarMarker : public CarMarkerBase
{
public:
    void Attach(BaseCar& car) override;

private:
    Ref<BossAvatarImage> m_rivalIcon{this, "rivalIcon"};
    Ref<Text> m_iconText{this, "iconText"};
    Ref<Image> m_coloredBorder{this, "coloredBorder"};
};
