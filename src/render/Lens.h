#pragma once
// What a lens adds to the picture of a race: dark corners, and the sun's flare and the dust that it lights up.
// Both go by one pixel that says how much of the sun is seen; it never leaves the card.
#include "engine/render/Material.h"
#include "engine/render/Mesh.h"

class Vignette : public Component
{
public:
    float lensDirtAmount = 1, vignetteAmount = 1;
    std::shared_ptr<const Texture> brightnessTexture;  // null: no sun

    void OnEnable() override;
    void OnDisable() override;

private:
    void Setup();
    void Release();
    void Draw();

    Fresh<std::shared_ptr<Material>> m_material;       // null while it is off
    Subscription m_quality, m_postRender;
};

// Glows, rings and streaks on the line from the sun through the middle of the picture.
class SunFlareRender : public Component
{
public:
    struct Element
    {
        enum class Shape : int { Glow, Ghost, Ring, Rays };

        Shape shape = Shape::Glow;
        float position = 0;                            // 0: on the sun, 1: in the middle, 2: opposite
        Vector2 size{0.1f, 0.1f};                      // in heights of the picture
        Color color;
    };
    std::vector<Element> elements;

    void Setup(std::shared_ptr<const Texture> brightnessTexture);
    void Release();
    void Draw(Vector2 viewportPosition, float aspect);

private:
    Fresh<std::shared_ptr<Material>> m_material;
    Fresh<std::shared_ptr<Mesh>> m_mesh;
};

// Beside a SunFlareRender, and beside or below the Vignette.
class SunLensFlare : public Component
{
public:
    void OnEnable() override;
    void OnDisable() override;

private:
    void Setup();
    void Release();
    void Draw();

    Fresh<std::shared_ptr<Material>> m_onePixelMat;
    Fresh<std::shared_ptr<RenderTexture>> m_onePixelRT;    // null while it is off
    Subscription m_quality, m_postRender;
};
