/*
 * Bakes the sun's shadows onto road pieces near the camera, one step for each call of UpdateLoop,
 * so that the cost is spread over many frames. CheckNodes picks a piece; its depth map and the map
 * for cars are drawn once, and then each of its renderer sets takes a round of drawing, optional
 * blur and padding. The steps share the working textures and m_camera, whose pose from
 * RenderDepthMap must hold until the piece is done. Init has to come first, then ChangeQuality,
 * which makes the working textures.
 */
#include "render/ShadowmapSystem.h"
#include "engine/Scene.h"
#include "engine/render/Graphics.h"
#include "engine/render/MeshRenderer.h"
#include "render/AlignToBounds.h"
#include "render/Culling.h"
#include "render/Render.h"
#include "track/scenery/Environment.h"
#include <set>

constexpr TextureFormat bakedFormat = TextureFormat::R8;           // every card can draw into it

void ShadowmapSystem::Init(SceneObject& owner)
{
    m_camera = NewObject("shadow_depth_camera", &owner).Add<Camera>();
    m_camera->SetEnabled(false);
    m_camera->clearMode = ClearMode::Color;
    m_camera->orthographicSize = 1;
    m_camera->detail = 100;                        // from where the sun looks, bushes would be left out
    m_blurMat = std::make_shared<Material>("Baking/Blur");
    m_paddingMat = std::make_shared<Material>("Baking/Padding");
}

// The order of the list matters: RenderDepthMap takes the entries beside a piece for its
// neighbours on the road. A second registration is ignored.
void ShadowmapSystem::Register(const ShadowmapSystemNode& node)
{
    if (std::ranges::find(m_nodes, node) == m_nodes.end())
        m_nodes.push_back(node);
}

void ShadowmapSystem::Unregister(const ShadowmapSystemNode& node)
{
    node.shadowmapObject->Invalidate(m_rtFactory);
    std::erase(m_nodes, node);
    if (m_currentNode != node)
        return;
    m_currentNode.reset();
    m_state = State::CheckNodes;
}

void ShadowmapSystem::Register(ShadowmapReciever& receiver)
{
    if (std::ranges::find(m_recievers, &receiver) == m_recievers.end())
        m_recievers.push_back(&receiver);
}

void ShadowmapSystem::ChangeQuality(const QualitySettings& quality)
{
    m_settings = quality.shadowmapBakery;
    Invalidate();
}

void ShadowmapSystem::Release()
{
    m_settings.enabled = false;
    Invalidate();
}

// All sun, until a map is baked. Of the same kind as that: llvmpipe compiles a shader anew for another format, and for sides that are
// powers of two.
static std::shared_ptr<const Texture> StandInFor(int mapSize)
{
    // 1 is a power of two and 3 is not: a map size of 1024 gets a texture of 1 by 1, one of 1000
    // gets 3 by 3.
    const int size = std::has_single_bit(unsigned(mapSize)) ? 1 : 3;
    const std::vector<std::byte> white(size_t(size * size), std::byte(255));
    return std::make_shared<const Texture>(size, size, TextureOptions{.format = bakedFormat}, white);
}

// Throws all maps away and makes the working textures for the present settings; baking begins anew
// at CheckNodes. When disabled it stops once the keywords are off, and no working textures are
// held.
void ShadowmapSystem::Invalidate()
{
    for (const ShadowmapSystemNode& node : m_nodes)
        node.shadowmapObject->Invalidate(m_rtFactory);
    for (ShadowmapReciever* receiver : m_recievers)
        receiver->SetProjectedShadow(nullptr);
    m_state = State::CheckNodes;
    m_currentNode.reset();
    m_depthMap = m_blurShadowMap = m_shadowMap = nullptr;

    // For all materials at once, or the first shadow of a race would wait for a shader. Without a map they are in the sun.
    SetGlobalKeyword("SHADOW_MAP_ON", m_settings.enabled);
    SetGlobalKeyword("GLOBAL_SHADOW_ON", m_settings.enabled);
    if (!m_settings.enabled)
        return;
    ShaderGlobals().SetFloat("_SB_Distance", m_settings.bakingDistance);
    ShaderGlobals().SetTexture("_ShadowMap", StandInFor(m_settings.shadowMapSize));
    ShaderGlobals().SetTexture("_GlobalShadowMap", StandInFor(m_settings.globalShadowMapSize));
    const int depthSize = m_settings.depthMapSize, size = m_settings.shadowMapSize;
    m_depthMap = std::make_shared<RenderTexture>(depthSize, depthSize, TextureOptions{.filter = TextureFilter::Point}, 16);
    m_shadowMap = std::make_shared<RenderTexture>(size, size, TextureOptions{}, 0);
    if (m_settings.useBlur)
        m_blurShadowMap = std::make_shared<RenderTexture>(size, size, TextureOptions{}, 0);
}

// Draws one scenery mesh of each vertex layout with the depth shader, a million metres away so
// that it leaves no mark. The depth map from Invalidate serves as target, so this comes after
// ChangeQuality.
void ShadowmapSystem::PrepareShaders()
{
    if (!m_settings.enabled)
        return;
    const Matrix4 outOfSight = Pose(Vector3(1e6f), {});
    Material depth("Baking/Depth");
    std::set<int> layouts;                         // llvmpipe compiles a shader for each
    for (const SceneObject* root : ActiveScene().roots())
        for (const MeshRenderer* renderer : root->GetAllInChildren<MeshRenderer>(true))
        {
            const Material* paint = renderer->mesh && !renderer->materials.empty() ? renderer->materials[0].get() : nullptr;
            if (paint && paint->HasTag(sceneryTag) && layouts.insert(renderer->mesh->Layout()).second)
                DrawMesh(*renderer->mesh, outOfSight, depth, 0, nullptr, m_depthMap.get());
        }
}

void ShadowmapSystem::UpdateLoop(Vector3 cameraPosition)
{
    if (!m_settings.enabled)
        return;
    // Goes back before Step, as later states would use the lost renderer; CheckNodes then drops
    // the piece.
    if (m_currentNode && !m_currentNode->shadowmapObject->HasReceivers())  // one was destroyed meanwhile
        m_state = State::CheckNodes;
    m_state = Step(cameraPosition);
    for (const ShadowmapSystemNode& node : m_nodes)
        node.shadowmapObject->FadeIn();
    UpdateRecievers();
}

// Does the work of the present state and returns the next one. With blur, the first set of a piece
// takes eight calls from CheckNodes to DiscardContents; a further set takes six, because
// m_hasDepthMap skips the depth map and the map for cars. Without blur each round is one call
// shorter.
ShadowmapSystem::State ShadowmapSystem::Step(Vector3 cameraPosition)
{
    switch (m_state)
    {
    case State::CheckNodes:
        CheckNodes(cameraPosition);
        return !m_currentNode ? State::CheckNodes : m_hasDepthMap ? State::NeedRendererSet : State::DoDepthMap;
    case State::DoDepthMap:
        RenderDepthMap();
        return State::DoGlobalShadowMap;
    case State::DoGlobalShadowMap:
        RenderGlobalShadowMap();
        return State::NeedRendererSet;
    case State::NeedRendererSet:
        m_camera->subject = m_currentNode->shadowmapObject->GetCurrentRendererSet().renderer->object();
        return State::DoShadowMap;
    case State::DoShadowMap:
        RenderShadowMap();
        return m_settings.useBlur ? State::DoBlur : State::DoPadding;
    case State::DoBlur:
        CopyPicture(*m_blurShadowMap, m_shadowMap.get(), m_blurMat.get());
        return State::DoPadding;
    case State::DoPadding:
        Pad();
        return State::DiscardContents;
    case State::DiscardContents:
        m_shadowMap->Discard();
        if (m_blurShadowMap)
            m_blurShadowMap->Discard();
        return State::CheckNodes;
    }
    throw std::logic_error("Unknown state of the shadow maps");
}

void ShadowmapSystem::CheckNodes(Vector3 cameraPosition)
{
    // A piece once begun is finished even if the camera moves away, and m_hasDepthMap stays true
    // for its remaining sets.
    if (m_currentNode && m_currentNode->shadowmapObject->requireComputing && m_currentNode->shadowmapObject->HasReceivers())
        return;
    m_currentNode.reset();
    m_hasDepthMap = false;
    // Goes through the whole list even after a piece is chosen, as finished pieces out of reach
    // give their textures back here. The first in the list that needs baking wins, not the
    // nearest.
    for (const ShadowmapSystemNode& node : m_nodes)
    {
        ShadowmapObject& shadows = *node.shadowmapObject;
        const bool isReachable = node.cullingObject->isVisible() &&
                                 node.cullingObject->SqrDistanceTo(cameraPosition) < Square(m_settings.bakingDistance);
        if (!shadows.HasReceivers())
            shadows.requireComputing = false;
        else if (!isReachable && !shadows.requireComputing)
            shadows.Invalidate(m_rtFactory);
        else if (isReachable && shadows.requireComputing && !m_currentNode)
            m_currentNode = node;
    }
}

void ShadowmapSystem::RenderDepthMap()
{
    constexpr float backShift = 200;               // metres towards the sun from where shadows may come
    const Environment* environment = Environment::instance();
    const ShadowmapObject& shadows = *m_currentNode->shadowmapObject;
    AlignToBounds::AlignCamera(*m_camera, environment ? environment->LimitedSunDirection() : -Up, shadows.bounds(), backShift,
                               shadows.boundsMatrix());

    // Its neighbours throw shadows onto it too, whether they are in view or not.
    const auto current = std::ranges::find(m_nodes, *m_currentNode);
    // Counting from 0, piece 2 of five gets 1 to 3, and piece 0 gets 0 and 1. The comparisons add
    // or subtract 1 only where a neighbour exists, and the second iterator is one past the last
    // caster.
    const std::span casters(current - (current != m_nodes.begin()), current + 1 + (current + 1 != m_nodes.end()));
    const auto EnableShadowCaster = [](const MeshRenderer& renderer) { return renderer.castsShadow; };
    for (const ShadowmapSystemNode& node : casters)
        node.cullingObject->ChangeRenderersStates(CullingObject::Mode::Func, EnableShadowCaster);
    // NeedRendererSet may have left a renderer of the former piece here, but casters are wanted
    // from all around.
    m_camera->subject = nullptr;
    m_camera->layers = visibleLayers;
    m_camera->clearColor = {1, 1, 1, 1};
    m_camera->target = m_depthMap;
    m_camera->RenderWith("Baking/Depth", sceneryTag, Drawn::ShadowCasters);
    m_camera->target = nullptr;
    for (const ShadowmapSystemNode& node : casters)
        node.cullingObject->ChangeRenderersStates(CullingObject::Mode::Default);
    m_hasDepthMap = true;
}

// The caller sets layers and clear colour beforehand. The camera must still stand where
// RenderDepthMap put it, because the matrix that leads into the depth map is calculated from its
// present pose.
void ShadowmapSystem::RenderReceivers(const std::shared_ptr<RenderTexture>& target, const char* shader, const char* tag)
{
    const Environment* environment = Environment::instance();
    ShaderValues& globals = ShaderGlobals();
    globals.SetFloat("_SB_Bias", m_settings.depthBias + (environment ? environment->additionalShadowBias : 0));
    globals.SetMatrix("_SB_ShadowMatrix", CalcShadowMatrix(*m_camera));
    globals.SetTexture("_SB_DepthMap", m_depthMap);
    // The piece may have left the view since it was chosen, and would be missing from its own map.
    m_currentNode->cullingObject->ChangeRenderersStates(CullingObject::Mode::Enable);
    m_camera->target = target;
    m_camera->RenderWith(shader, tag, Drawn::ShadowReceivers);
    m_camera->target = nullptr;
    m_currentNode->cullingObject->ChangeRenderersStates(CullingObject::Mode::Default);
    globals.SetTexture("_SB_DepthMap", nullptr);
}

// Cars look this map up by their place as the sun sees it. The clear colour is still the white of
// RenderDepthMap, which means sun, as in StandInFor.
void ShadowmapSystem::RenderGlobalShadowMap()
{
    const int size = m_settings.globalShadowMapSize;
    const auto map = m_rtFactory.Get(size, size, 16, bakedFormat, TextureFilter::Bilinear, TextureWrap::Clamp);
    m_camera->layers = globalShadowVisibleLayers;
    RenderReceivers(map, "Baking/GlobalShadow", drivenOnTag);
    map->Settle();
    m_currentNode->shadowmapObject->SetProjectedShadow(map, CalcShadowMatrix(*m_camera));
}

void ShadowmapSystem::RenderShadowMap()
{
    m_camera->layers = ~0u;
    m_camera->clearColor = {0, 0, 0, 0};
    RenderReceivers(m_settings.useBlur ? m_blurShadowMap : m_shadowMap, "Baking/Shadow", "");
}

void ShadowmapSystem::Pad()
{
    // Whoever can afford soft shadows can afford that far ones do not glitter.
    const TextureFilter filter = m_settings.useBlur ? TextureFilter::Trilinear : TextureFilter::Bilinear;
    const int size = m_settings.shadowMapSize;
    const auto map = m_rtFactory.Get(size, size, 0, bakedFormat, filter, TextureWrap::Clamp);
    CopyPicture(*m_shadowMap, map.get(), m_paddingMat.get());
    map->Settle();
    ShadowmapObject& shadows = *m_currentNode->shadowmapObject;
    shadows.Finalize(shadows.GetCurrentRendererSet(), map);
}

// The boxes of pieces overlap, in bends by much: a car is on the one whose middle is nearest.
void ShadowmapSystem::UpdateRecievers()
{
    for (ShadowmapReciever* receiver : m_recievers)
    {
        const Vector3 position = receiver->position();
        const ShadowmapObject* found = nullptr;
        float nearest = INFINITY;
        for (const ShadowmapSystemNode& node : m_nodes)
        {
            const ShadowmapObject& shadows = *node.shadowmapObject;
            if (shadows.requireComputing || !shadows.HasReceivers())
                continue;
            const float distance = Distance(position, TransformPoint(shadows.boundsMatrix(), shadows.bounds().center));
            if (distance < nearest && shadows.Contains(position))
            {
                found = &shadows;
                nearest = distance;
            }
        }
        if (found)
            receiver->SetProjectedShadow(found);
    }
}

void ShadowmapSystem::ChangeWorldOrigin(Vector3 originOffset)
{
    // The sets still to come calculate their matrix from this pose, so it must move with the
    // pieces to go on matching the depth map.
    m_camera->transform().SetPosition(m_camera->transform().position() - originOffset);    // a piece may be half baked
    for (const ShadowmapSystemNode& node : m_nodes)
        node.shadowmapObject->MoveProjectedShadowMatrix(originOffset);
}

// Leads from the world through view and projection to a range of 0 to 1: an x of -1, 0 or 1
// becomes 0, 0.5 or 1.
Matrix4 ShadowmapSystem::CalcShadowMatrix(const Camera& camera)
{
    Matrix4 projection = camera.ProjectionMatrix();
    // Drops the constant part of depth, so that it counts from the camera and not from the near
    // plane: a point level with the camera gets 0 here and 0.5 after the last step.
    projection[3][2] = 0;
    return Pose(Vector3(0.5f), {}, Vector3(0.5f)) * projection * camera.ViewMatrix();
}
