// Which road pieces are drawn.
#include "engine/render/Stage.h"
#include "render/Frame.h"
#include "render/QualityManager.h"
#include "render/TrackRender.h"
#include "track/scenery/ObjectRandomView.h"

namespace
{
struct Road : Stage
{
    Road()
    {
        camera->target = nullptr;
        NewObject("render").Add<MainRender>();
        // Shadows and imposters are off, so that only the culling of the pieces themselves is at
        // work.
        QualityManager::SetQualitySettings({.lodBias = 1, .carDynamicShadow = {.enabled = false},
                                            .imposterSettings = {.enabled = false}});
        TrackRender::CreateInstance();
        REQUIRE(TrackRender::instance());
    }

    // Init hands the piece to the track render, which hides it until a frame has judged it.
    // Without a track render the piece simply stays on.
    MeshRenderer& Lay(Vector3 place)
    {
        MeshRenderer& piece = Add(place, {}, {2, 2, 2});
        TrackItemRenderer::Init(piece.object());
        return piece;
    }
};
}

TEST_CASE_FIXTURE(Road, "a road piece is on while it is near or in view")
{
    // A piece reaches 1 to each side of its place. At -200.9 its front edge lies at -199.9 and
    // still counts as near, while at -201 it lies at -200 and no longer does.
    const struct { const char* name; Vector3 place; bool shown; } cases[] = {
        {"far ahead", {0, 0, 900}, true},          {"beyond the far plane", {0, 0, 1002}, false},
        {"near behind", {0, 0, -200.9f}, true},    {"at the limit behind", {0, 0, -201}, false},
        {"far to the right", {400, 0, 600}, false}, {"a corner in view", {347, 0, 600}, true},
        {"far below", {0, -400, 600}, false},
    };
    for (const auto& c : cases)
    {
        INFO(c.name);
        const MeshRenderer& piece = Lay(c.place);
        CHECK_FALSE(piece.enabled());
        DrawFrame();
        CHECK(piece.enabled() == c.shown);
        DestroyNow(piece.object());                // without a word to the track render
        FreeDestroyed();
    }

    MeshRenderer& piece = Lay({1000, 0, 0});
    // Moving the origin by 1000 puts the piece at 0, right by the camera. Judged by its old place
    // it would stay hidden.
    TrackRender::instance()->OnChangeWorldOrigin({1000, 0, 0});
    DrawFrame();
    CHECK(piece.enabled());

    TrackRender::DestroyInstance();
    CHECK(Lay({0, 0, -900}).enabled());
}

TEST_CASE_FIXTURE(Road, "culling leaves a piece as it was made")
{
    MeshRenderer& piece = Add({0, 0, 500}, {});
    // This one is off before Init, and has to stay off when the rest of the piece is switched on
    // again.
    MeshRenderer& unlit = NewObject("lamp", &piece.object()).Add<MeshRenderer>();
    MeshRenderer& broken = NewObject("post", &piece.object()).Add<MeshRenderer>();
    ObjectRandomView& sign = NewObject("sign", &piece.object()).Add<ObjectRandomView>();
    unlit.SetEnabled(false);
    TrackItemRenderer::Init(piece.object());
    TrackItemRenderer::Init(piece.object());       // laid again while it is hidden
    // Destroyed after Init has seen it, so the next frame has to get by without it.
    DestroyNow(broken);
    DrawFrame();
    CHECK(piece.enabled());
    CHECK(sign.isVisible());
    CHECK_FALSE(unlit.enabled());

    CullingObject& culled = *piece.Get<TrackItemRenderer>()->cullingObject;
    bool standInShown = false;
    // The action is called at once with the present state, true here, and from then on it stands
    // in for the piece, which is itself switched off.
    culled.OverrideVisibilityAction([&](bool visible) { standInShown = visible; });
    CHECK(standInShown);
    CHECK_FALSE(piece.enabled());
    CHECK_FALSE(sign.isVisible());
    camera->transform().SetLocalRotation(Euler(0, 180, 0));
    DrawFrame();
    CHECK_FALSE(standInShown);

    // The camera still looks away, yet the piece comes back on: after Dispose the view no longer
    // decides, and each part returns to its own state.
    TrackItemRenderer::Dispose(piece.object());
    DrawFrame();
    CHECK(piece.enabled());
    CHECK_FALSE(unlit.enabled());
}

TEST_CASE("a ray meets a plane ahead, behind or never")
{
    // The plane lies at height 1 and the ray starts at 4. Straight down that is 3, on the slant 3
    // / 0.6 = 5, and upwards -3, which is no hit. A ray almost level with the plane gives 0. The
    // normal has length 2, which must not change the distance.
    const struct { Vector3 direction; bool hits; float distance; } cases[] = {
        {{0, -1, 0}, true, 3}, {{0.8f, -0.6f, 0}, true, 5}, {{0, 1, 0}, false, -3}, {{1, -0.00001f, 0}, false, 0}};
    for (const auto& c : cases)
    {
        float distance = 99;
        CHECK(Optimizations::FastRaycast(Up * 2.0f, {7, 1, 7}, {0, 4, 0}, c.direction, distance) == c.hits);
        CHECK(distance == doctest::Approx(c.distance));
    }
}
