#pragma once
// The flares of a car's lamps, the pool of light before it, and the police's flashing lights.
#include "engine/Object.h"
#include "engine/Signal.h"

class BaseCar;
class Car;

// Below a car. It sorts the flares below it by their names: "headlight", "taillight", "brakelight", "reverselight". A child
// "headlight_projection" is kept on the road, looking into it.
class CarLights : public Component
{
public:
    void SetActiveHeadlights(bool on) { m_headlights.SetActive(on); }
    void SetActiveHeadlightsProjection(bool on) { m_projection.SetActive(on); }
    void SetActiveTaillights(bool on) { m_taillights.SetActive(on); }
    void SetActiveBrakelights(bool on) { m_brakelights.SetActive(on); }
    void SetActiveReverselights(bool on) { m_reverselights.SetActive(on); }

    void Start() override;

private:
    struct Group
    {
        std::vector<Ref<SceneObject>> members;
        bool isOn = false;

        void SetActive(bool on);
    };

    bool SortFlares();                         // whether any belongs to a group
    void LayProjectionOnRoad();

    Group m_headlights, m_taillights, m_brakelights, m_reverselights, m_projection;
    Ref<BaseCar> m_baseCar;
    Vector3 m_rayStart;                        // in its own axes, high above where the projection stood
    Subscription m_wheelsUpdated, m_carUpdated;
};

// A light bar. Its children "red flash" and "blue flash" take turns, and so do the lamps "red" and "blue" where it has them.
class CopSirenLights : public Component
{
public:
    bool playsAtOnce = false;

    static CopSirenLights& AddTo(SceneObject& bar, Vector3 red, Vector3 blue);         // with its two flashes

    bool isPlaying() const { return m_isPlaying; }
    void SetPlaying(bool playing);
    void StartBlinking() { SetPlaying(true); }
    void StopBlinking() { SetPlaying(false); }

    void Start() override;
    void Update() override;

private:
    enum class Burning { Neither, Red, Blue };

    void Show(Burning burning);

    bool m_isPlaying = false;
    float m_played = 0;                        // seconds
    Burning m_burning = Burning::Neither;
};

// Beside a CopCar: its lights flash while it chases somebody. CopSirenSound wails meanwhile.
class CopSirenControl : public Component
{
public:
    void SetSirenActive(bool active);

    void OnEnable() override;
    void OnDisable() override;

private:
    Subscription m_pursuit;
};
