/*
 * Draws the vignette and the sun flare over the scene once its camera has rendered. SunLensFlare
 * measures the sun into a one-pixel texture, which it shares with the SunFlareRender beside it and
 * a Vignette at or above it, then has the flare drawn. The vignette draws on a subscription of its
 * own and reads the same pixel. Quality changes switch both on and off: Setup makes materials and
 * subscribes to the camera, Release undoes that, and either may be called repeatedly.
 */
#include "render/Lens.h"
#include "engine/Random.h"
#include "engine/Template.h"
#include "engine/render/Graphics.h"
#include "render/MainRender.h"
#include "render/QualityManager.h"

// brightnessTexture is left out, since SunLensFlare sets it at run time.
DESCRIBE(Vignette, FIELD(lensDirtAmount), FIELD(vignetteAmount));
TEMPLATE_COMPONENT(Vignette);
DESCRIBE_ENUM(SunFlareRender::Element::Shape, Glow, Ghost, Ring, Rays);
DESCRIBE(SunFlareRender::Element, FIELD(shape), FIELD(position), FIELD(size), FIELD(color));
DESCRIBE(SunFlareRender, FIELD(elements));
TEMPLATE_COMPONENT(SunFlareRender);
DESCRIBE(SunLensFlare, BASE(Component));
TEMPLATE_COMPONENT(SunLensFlare);

namespace
{
// The middle of the picture costs nothing. uv goes from 0 on the inner edge to 1 beyond the corners.
std::shared_ptr<const Mesh> MakeVignetteRing()
{
    constexpr uint32_t Segments = 45;
    // The corners of a square from -1 to 1 lie 1.414 from its middle. Between two outer points, 8
    // degrees apart, the edge comes as near as 1.42 * cos(4°) = 1.4165, so the corners stay
    // covered. Fewer segments need a larger OuterSize.
    constexpr float InnerSize = 0.8f, OuterSize = 1.42f;
    auto mesh = std::make_shared<Mesh>();
    mesh->subMeshes.resize(1);
    for (uint32_t i = 0; i < Segments; ++i)
    {
        const float angle = float(i) / Segments * 2 * Pi;
        const Vector3 side(std::cos(angle), std::sin(angle), 0);
        // Inner points get even indices and outer ones odd, which the triangles below count on.
        mesh->positions.insert(mesh->positions.end(), {side * InnerSize, side * OuterSize});
        mesh->uvs[0].insert(mesh->uvs[0].end(), {{0, 0}, {1, 1}});
        // The remainder closes the ring: the last segment, i = 44, starts at 88, and its corners 2
        // and 3 become 0 and 1 instead of 90 and 91.
        for (const uint32_t corner : {0, 1, 3, 3, 2, 0})
            mesh->subMeshes[0].push_back((i * 2 + corner) % (Segments * 2));
    }
    mesh->Changed();
    return mesh;
}

// Specks of dust, so far out of focus that each is a disc.
std::shared_ptr<const Texture> PaintLensDirt()
{
    constexpr int width = 384, height = 216, specks = 90;
    std::vector<uint8_t> dirt(width * height);
    RandomSequence random(3);
    for (int i = 0; i < specks; ++i)
    {
        // All specks draw from one sequence, so another order of these calls paints another
        // picture. Every fifth speck, from the first on, may grow larger than the rest.
        const int middleX = random.Next(width), middleY = random.Next(height), radius = random.Next(3, i % 5 ? 8 : 17);
        const float strength = float(random.Next(25, 80));
        for (int y = std::max(middleY - radius, 0); y <= std::min(middleY + radius, height - 1); ++y)
            for (int x = std::max(middleX - radius, 0); x <= std::min(middleX + radius, width - 1); ++x)
            {
                // Full inside, fading over the outermost two pixels: with radius 6, a pixel 5 away
                // is covered by half, and a strength of 40 adds 20 to it.
                const float cover = Clamp01((float(radius) - Length(Vector2(x - middleX, y - middleY))) / 2);
                uint8_t& pixel = dirt[size_t(y * width + x)];
                // Overlapping specks add up. The sum is an int, so it stops at 255 instead of
                // wrapping round to dark.
                pixel = uint8_t(std::min(pixel + int(cover * strength), 255));
            }
    }
    return std::make_shared<Texture>(width, height, TextureOptions{.format = TextureFormat::R8}, std::as_bytes(std::span(dirt)));
}
}

void Vignette::OnEnable()
{
    // If settings are in force, the handler runs before Subscribe returns. It also runs for
    // changes that have nothing to do with the vignette.
    m_quality = QualityManager::Subscribe([this](const QualitySettings& quality)
    {
        quality.vignette.enabled ? Setup() : Release();
    }, true);
}

void Vignette::OnDisable()
{
    // Ended first, so that no later quality change can set it up again.
    m_quality.End();
    Release();
}

// Both amounts are read here only; a new value shows after the next Release and Setup.
void Vignette::Setup()
{
    if (m_material)
        return;
    m_material = std::make_shared<Material>("Hidden/Vignette");
    m_material->SetTexture("_MainTex", PaintLensDirt());
    m_material->SetFloat("_LensDirtAmount", lensDirtAmount);
    m_material->SetFloat("_VignetteAmount", vignetteAmount);
    // Draw uses the material without a check, so it is subscribed last here and ended first in
    // Release.
    m_postRender = MainRender::onSceneCameraPostRender.Subscribe(Bind<&Vignette::Draw>(this));
}

void Vignette::Release()
{
    m_postRender.End();
    m_material.reset();
}

void Vignette::Draw()
{
    static const std::shared_ptr<const Mesh> ring = MakeVignetteRing();
    // Handed over at each draw, because SunLensFlare sets and clears it at moments of its own.
    m_material->SetTexture("_BrightnessTex", brightnessTexture);
    DrawMesh(*ring, {}, *m_material, 0, nullptr, MainRender::sceneTarget());
}

// SunFlareRender

void SunFlareRender::Setup(std::shared_ptr<const Texture> brightnessTexture)
{
    // All elements go into one mesh and one draw. Later changes to the list need another Setup.
    m_material = std::make_shared<Material>("SunFlare");
    m_material->SetTexture("_BrightnessTex", std::move(brightnessTexture));
    m_mesh = std::make_shared<Mesh>();
    m_mesh->subMeshes.resize(1);
    for (const Element& element : elements)
    {
        // Indices come before the positions, while positions.size() is still the quad's first
        // corner: the second quad gets 4, 5, 6, 4, 6, 7.
        for (const uint32_t corner : {0, 1, 2, 0, 2, 3})
            m_mesh->subMeshes[0].push_back(uint32_t(m_mesh->positions.size()) + corner);
        m_mesh->positions.insert(m_mesh->positions.end(), {{-1, -1, 0}, {-1, 1, 0}, {1, 1, 0}, {1, -1, 0}});
        m_mesh->uvs[0].insert(m_mesh->uvs[0].end(), 4, element.size);
        // The shape travels as its number, Glow as 0 to Rays as 3, so the order of the enum
        // matters to the shader.
        m_mesh->uvs[1].insert(m_mesh->uvs[1].end(), 4, {element.position, float(element.shape)});
        m_mesh->colors.insert(m_mesh->colors.end(), 4, element.color);
    }
    m_mesh->Changed();
}

void SunFlareRender::Release()
{
    m_material.reset();
    m_mesh.reset();
}

void SunFlareRender::Draw(Vector2 viewportPosition, float aspect)
{
    // From 0..1 to -1..1: a sun at (0.75, 0.5) becomes (0.5, 0).
    m_material->SetVector("_Sun", {viewportPosition * 2.0f - 1.0f, aspect, 0});
    DrawMesh(*m_mesh, {}, *m_material, 0, nullptr, MainRender::sceneTarget());
}

// SunLensFlare

void SunLensFlare::OnEnable()
{
    m_quality = QualityManager::Subscribe([this](const QualitySettings& quality)
    {
        quality.sunLensFlare.enabled ? Setup() : Release();
    }, true);
}

void SunLensFlare::OnDisable()
{
    m_quality.End();
    Release();
}

void SunLensFlare::Setup()
{
    // The texture doubles as the sign that it is on; a second pass would count this reader twice.
    if (m_onePixelRT || !Get<SunFlareRender>())
        return;
    m_onePixelMat = std::make_shared<Material>("SunBrightness");
    m_onePixelRT = std::make_shared<RenderTexture>(1, 1, TextureOptions{}, 0);
    Get<SunFlareRender>()->Setup(m_onePixelRT);
    if (Vignette* vignette = object().GetInParents<Vignette>())
        vignette->brightnessTexture = m_onePixelRT;
    // Makes the scene go into an image, which Draw needs for measuring. Release must take back
    // exactly this one.
    ++MainRender::imageReaders;
    m_postRender = MainRender::onSceneCameraPostRender.Subscribe(Bind<&SunLensFlare::Draw>(this));
}

void SunLensFlare::Release()
{
    // Without this, switching off what was never on would push imageReaders below zero and cancel
    // out another reader.
    if (!m_onePixelRT)
        return;
    m_postRender.End();
    --MainRender::imageReaders;
    m_onePixelMat.reset();
    m_onePixelRT.reset();
    if (SunFlareRender* flare = Get<SunFlareRender>())
        flare->Release();
    // Otherwise the vignette would hold on to the last measurement.
    if (Vignette* vignette = object().GetInParents<Vignette>())
        vignette->brightnessTexture = nullptr;
}

// The sun is measured before its flare is drawn. In the last frame's picture it would see that flare, and never go out.
void SunLensFlare::Draw()
{
    // Not null here: the signal is raised only for the camera that sceneCamera() returns.
    const Camera& camera = *MainRender::sceneCamera();
    constexpr float away = 1000;                   // metres; a near point would tremble with the rounding of its place
    const Vector3 sun = camera.WorldToViewport(camera.transform().position() - Normalize(Light().sunDirection) * away);
    const bool isOnScreen = sun.z > 0 && sun.x > 0 && sun.x < 1 && sun.y > 0 && sun.y < 1;
    // A camera with its own target, as during a screenshot, is measured there. The scene image is
    // asked for only when the sun's middle is on screen, as that may cost a pass.
    const std::shared_ptr<RenderTexture> image = !isOnScreen ? nullptr : camera.target ? camera.target : MainRender::sceneImage();
    // Wipes the last measurement, which the vignette would go on reading, and leaves the flare
    // undrawn.
    if (!image)
        return m_onePixelRT->Clear();
    constexpr float discRadius = 0.022f;           // as a tangent; a little less than Sun.glsl draws
    const Matrix4 lens = camera.ProjectionMatrix();
    // The projection scales tangents to -1..1, so half of it fits the viewport's 0..1. With a 60
    // degree vertical view, 1.732 * 0.011 makes the disc's radius about 0.019 of the height.
    m_onePixelMat->SetVector("_MainTex_ST", {Vector2(lens[0][0], lens[1][1]) * (discRadius / 2), sun.x, sun.y});
    CopyPicture(*image, m_onePixelRT.get(), m_onePixelMat.get());
    Get<SunFlareRender>()->Draw(Vector2(sun), camera.Aspect());
}
