#pragma once
// What cameras see where nothing else is. Beside an Environment, its material also gives the haze its colours:
// "_SkyTopColor", "_SkyMidColor" and "_SkyBotColor", the height "_SkyMidColorPos" of the middle one, and "_SkyScale" of them all.
#include "engine/Describe.h"
#include "engine/Object.h"

class Material;
class Mesh;

class Sky : public Component
{
public:
    const std::shared_ptr<const Material>& SkyMaterial() const { return m_skyMaterial; }

    void OnEnable() override;
    void OnDisable() override;

    // Spare
    void SetSkyMaterial(std::shared_ptr<const Material> material);
    void SetSkyMesh(std::shared_ptr<const Mesh> mesh);

private:
    DESCRIBED;
    void Show() const;

    std::shared_ptr<const Mesh> m_skyMesh;     // null: a ball
    std::shared_ptr<const Material> m_skyMaterial;
};
