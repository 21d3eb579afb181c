/*
 * Replaces far pieces with flat cards and gives them back when the viewer comes near or sees them
 * from too different an angle. UpdateLoop picks the piece, and MakeCard fits a card to its box,
 * renders the piece from the viewer's eye into a texture, and sets a visibility action, so that
 * culling now switches the card and the piece itself stays off. DropCard undoes this and returns
 * the texture to the factory. Init must come first, since the camera and the parent of the cards
 * are made there.
 */
#include "render/Imposters.h"
#include "core/Layers.h"
#include "engine/render/Camera.h"
#include "engine/render/MeshRenderer.h"
#include "render/AlignToBounds.h"
#include "render/Culling.h"
#include "track/scenery/Environment.h"

// In strips, since haze is worked out at the corners and a card is wide.
static std::shared_ptr<const Mesh> MakeImposterCard()
{
    constexpr uint32_t strips = 6;
    auto mesh = std::make_shared<Mesh>();
    mesh->subMeshes.resize(1);
    for (uint32_t i = 0; i <= strips; ++i)
        for (const float v : {0.0f, 1.0f})
            mesh->positions.emplace_back(mesh->uvs[0].emplace_back(float(i) / strips, v) - 0.5f, 0.0f);
    // Column i has its lower corner at i * 2 and its upper one after it, so strip 1 uses 2, 3, 5
    // and 2, 5, 4.
    for (uint32_t i = 0; i < strips; ++i)
        for (const uint32_t corner : {0, 1, 3, 0, 3, 2})
            mesh->subMeshes[0].push_back(i * 2 + corner);
    mesh->Changed();
    return mesh;
}

const Transform& ImposterObject::card() const
{
    return m_card->transform();
}

void ImposterObject::Create(const Material& material, SceneObject& parent)
{
    static const std::shared_ptr<const Mesh> mesh = MakeImposterCard();
    if (isCreated())
        return;
    SceneObject& object = NewObject("imposter", &parent);
    object.SetLayer(LayerImposters);
    m_card = object.Add<MeshRenderer>();
    m_card->mesh = mesh;
    m_card->materials = {std::make_shared<Material>(material)};
    m_card->castsShadow = false;
}

void ImposterObject::Fit(const Bounds& bounds, Vector3 lookDirection)
{
    // Kept for AngleTest, which measures how far the view has turned since the picture was taken.
    m_fitLookDirection = lookDirection;
    Transform& place = m_card->transform();
    AlignToBounds::AlignObject(place, lookDirection, bounds);
    if (const Vector3 size = place.localScale(); size.y > size.x)      // the picture is wide, so its long side must be too
    {
        // A card 20 wide and 35 high is turned by 90 degrees and scaled to 35 by 20, so it covers
        // the same place. RenderImposter takes its camera's rotation from the card, so the picture
        // turns along with it.
        place.SetRotation(place.rotation() * Euler(0, 0, 90));
        place.SetLocalScale({size.y, size.x, size.z});
    }
}

void ImposterObject::BindTexture(std::shared_ptr<RenderTexture> picture)
{
    m_imposterTexture = std::move(picture);
    m_card->Properties().SetTexture("_MainTex", m_imposterTexture);
}

void ImposterObject::SetVisibility(bool visible)
{
    if (m_card)
        m_card->SetEnabled(visible);
}

void ImposterObject::Move(Vector3 offset)
{
    if (m_card)
        m_card->transform().SetPosition(card().position() + offset);
}

std::shared_ptr<RenderTexture> ImposterObject::Invalidate()
{
    if (m_card)
    {
        m_card->Properties().Clear();              // so that the next card can have the picture in this very frame
        // Gone at once, not later: UpdateLoop may drop a card and ask isCreated() straight after,
        // to make the next one.
        DestroyNow(m_card->object());
    }
    return std::exchange(m_imposterTexture, nullptr);
}

// ImposterSystem

void ImposterSystem::Init(SceneObject& owner)
{
    m_owner = owner;
    m_camera = NewObject("imposter_camera", &owner).Add<Camera>();
    // Switched off, it draws only when RenderImposter calls Render.
    m_camera->SetEnabled(false);
    m_camera->clearMode = ClearMode::Color;
    // Alpha 0 marks what the piece does not cover.
    m_camera->clearColor = {0.5f, 0.5f, 0.5f, 0};
    m_camera->layers = visibleLayers;
}

void ImposterSystem::Register(const ImposterSystemNode& node)
{
    if (std::ranges::find(m_nodes, node) == m_nodes.end())
        m_nodes.push_back(node);
}

void ImposterSystem::Unregister(const ImposterSystemNode& node)
{
    // The card goes while the node is still known; otherwise the piece would stay off, with an
    // action that still refers to the imposter.
    DropCard(node);
    std::erase(m_nodes, node);
}

void ImposterSystem::UpdateLoop(const Camera& viewer)
{
    if (!m_settings.enabled || !imposterMaterial)
        return;
    const Vector3 eye = viewer.transform().position();
    for (const ImposterSystemNode& node : m_nodes)
    {
        const CullingObject& culled = *node.cullingObject;
        // A piece behind a card still counts as visible here, since the action changes what is
        // switched and not the flag.
        if (!culled.isVisible())
            continue;
        const bool isFar = culled.SqrDistanceTo(eye) > Square(m_settings.minViewDistance);
        if (!isFar || node.imposterObject->AngleTest(culled.bounds.center - eye, m_settings.thresholdAngle))
            DropCard(node);
        if (isFar && !node.imposterObject->isCreated())
            return MakeCard(node, viewer);
    }
}

void ImposterSystem::MakeCard(const ImposterSystemNode& node, const Camera& viewer)
{
    ImposterObject& imposter = *node.imposterObject;
    const Bounds& bounds = node.cullingObject->bounds;
    imposter.Create(*imposterMaterial, *m_owner);
    imposter.Fit(bounds, bounds.center - viewer.transform().position());
    const auto picture = m_rtFactory.Get(m_settings.textureWidth, m_settings.textureHeight, 16, TextureFormat::Rgba8,
                                         TextureFilter::Bilinear, TextureWrap::Clamp);
    RenderImposter(node, viewer, picture);
    picture->Settle();
    imposter.BindTexture(picture);
    // Comes last, for it turns the piece off and tells the card the present visibility. The
    // imposter is held by reference, so it must live until DropCard clears the action.
    node.cullingObject->OverrideVisibilityAction([&imposter](bool visible) { imposter.SetVisibility(visible); });
}

void ImposterSystem::RenderImposter(const ImposterSystemNode& node, const Camera& viewer,
                                    const std::shared_ptr<RenderTexture>& picture)
{
    const Transform& card = node.imposterObject->card();
    // The floor keeps a flat box from giving a height of 0, by which the aspect is divided.
    const Vector3 eye = viewer.transform().position(), size = glm::max(card.localScale(), 0.01f);
    const float distance = Distance(card.position(), eye), opening = size.y / (2 * distance);
    Camera& camera = *m_camera;
    camera.transform().SetPose(eye, card.rotation());
    // The view just frames the card: a height of 20 at 400 m gives an opening of 0.025, so 2.9
    // degrees.
    camera.fieldOfView = 2 * std::atan(opening) * RadToDeg;
    camera.SetAspect(size.x / size.y);
    // Only the depth of the piece is taken in: 30 deep at 400 m means from 385 to 415.
    camera.nearPlane = std::max(distance - size.z / 2, 0.01f);
    camera.farPlane = distance + size.z / 2;
    camera.subject = node.imposterObject->piece;
    camera.target = picture;

    // The picture shows those things that the piece will show when it takes over again, or they would pop up then.
    const float handOver = m_settings.minViewDistance + size.z / 2;
    // The ratio of the openings takes out the magnification of the narrow lens. The last factor
    // counts the piece as if it stood at the hand-over distance: at 630 m, with a hand-over at
    // 315, detail doubles.
    camera.detail = LodGroup::detail * opening / std::tan(viewer.fieldOfView * DegToRad / 2) * distance / handOver;

    const Environment* environment = Environment::instance();
    node.cullingObject->ChangeRenderersStates(CullingObject::Mode::Enable);
    if (environment)
        environment->ImposterFog(true);            // the card gets the haze of its distance as it is drawn
    camera.Render();
    if (environment)
        environment->ImposterFog(false);
    node.cullingObject->ChangeRenderersStates(CullingObject::Mode::Default);
    camera.target = nullptr;
}

void ImposterSystem::DropCard(const ImposterSystemNode& node)
{
    // Asked first, because UpdateLoop comes here for each near visible piece in turn, and clearing
    // the action hides and shows the piece by force.
    if (node.imposterObject->isCreated())
        node.cullingObject->OverrideVisibilityAction({});
    m_rtFactory.Release(node.imposterObject->Invalidate().get());
}

void ImposterSystem::ChangeWorldOrigin(Vector3 originOffset)
{
    // The cards move against the offset, as the culling boxes do, so the pictures remain valid.
    for (const ImposterSystemNode& node : m_nodes)
        node.imposterObject->Move(-originOffset);
}

void ImposterSystem::ChangeQuality(const QualitySettings& quality)
{
    // The cards go because their textures have the old size; later updates make new ones, one per
    // call.
    m_settings = quality.imposterSettings;
    Invalidate();
}

void ImposterSystem::Invalidate()
{
    for (const ImposterSystemNode& node : m_nodes)
        DropCard(node);
}
