/*
 * Runs particles, lines and sprites on a clock that moves by hand, and checks them by their state
 * or by pixels read back. Each test builds its scene on a Stage, and tests that need time step
 * whole frames, so counts and falls can be worked out beforehand. The last test switches shadows
 * on and off through the global light and compares the same pixel.
 */
#include "engine/render/Stage.h"
#include "engine/Loop.h"
#include "engine/Time.h"
#include "engine/render/Effects.h"

namespace
{
// Takes over the engine's time while it lives and gives it back at the end. Each frame advances
// the clock before it runs, so the frame sees the new time.
struct SteadyClock : FakeClocks                    // frames of a tenth of a second
{
    SteadyClock() { Time::UseClocks(this); }
    ~SteadyClock() override { Time::UseClocks(nullptr); }

    void Frames(int count)
    {
        for (int i = 0; i < count; ++i)
        {
            Advance(0.1);
            RunFrame();
        }
    }
};
}

TEST_CASE("particles are born at their rate, fall, and die")
{
    Stage stage;
    SteadyClock clock;
    ParticleSystem& system = NewObject("dust").Add<ParticleSystem>();
    system.rate = 20;
    system.lifetime = {1, 1};
    system.gravity = 10;
    // Half a second at 20 per second makes 10 at most, and none has reached its lifetime of 1 yet;
    // the lower limit allows for a late start.
    clock.Frames(5);
    const size_t born = system.particles().size();
    CHECK(born >= 8);
    CHECK(born <= 10);
    SceneObject& copy = Instantiate(system.object());
    CHECK(copy.Get<ParticleSystem>()->particles().empty());
    // Without new births, the 1.2 seconds that follow outlast all the old particles but not the
    // one with a lifetime of 3. It falls about 0.5 * 10 * 1.2 * 1.2 = 7.2, from 100 to below 96.
    system.Stop();
    system.Emit({.position = {0, 100, 0}, .lifetime = 3});
    clock.Frames(12);
    REQUIRE(system.particles().size() == 1);
    CHECK(system.particles()[0].position.y < 96);
    // Brings its age to 3.2, past its lifetime of 3.
    clock.Frames(20);
    CHECK(system.particles().empty());
}

TEST_CASE("effects show where they are, from every side")
{
    const struct { const char* name; std::function<void()> build; } cases[] = {
        {"particle", []
            {
                ParticleSystem& system = NewObject("glow").Add<ParticleSystem>();
                system.materials = {std::make_shared<Material>("Glow", RenderQueue::Transparent)};
                system.playsAtOnce = false;
                system.Stop();
                system.Emit({.color = {255, 0, 0}, .size = 4, .lifetime = 100});
            }},
        {"line", []
            {
                LineRenderer& line = NewObject("line").Add<LineRenderer>();
                line.startWidth = line.endWidth = 2;
                line.startColor = line.endColor = {1, 0, 0};
                line.SetPoints({{0, -3, 0}, {0, 0, 0}, {0, 3, 0}});
            }},
        {"sprite", []
            {
                SpriteRenderer& sprite = NewObject("sprite").Add<SpriteRenderer>();
                sprite.Show(nullptr, {2, 2});
                sprite.SetColor({1, 0, 0});
            }},
    };
    for (const auto& c : cases)
        for (const float yaw : {0.0f, 90.0f, 200.0f})
        {
            Stage stage;
            SteadyClock clock;
            c.build();
            clock.Frames(1);
            // Moves the camera on a circle of 6 around the origin, still looking at it. A flat
            // shape that kept its direction would be seen edge-on from one of these sides. No
            // frame runs after the move, so the shape must turn when it is drawn.
            stage.camera->transform().SetPose(Euler(0, yaw, 0) * Vector3(0, 0, -6), Euler(0, yaw, 0));
            const Color32 pixel = stage.At(16, 16);
            INFO(c.name << " seen at " << yaw << ": " << ToText(pixel));
            CHECK(pixel.r > 200);
            CHECK(Near(stage.At(2, 16), black));
        }
}

TEST_CASE("things on a shadow layer darken what lies behind them, seen from the sun")
{
    Stage stage;
    Light().sunDirection = {0, -1, 0.01f};
    Light().sun = {1, 1, 1};
    // With no light but the sun and full strength, a shadowed spot is black, which makes the
    // limits below sharp.
    Light().sky = Light().ground = {0, 0, 0};
    Light().shadowStrength = 1;
    stage.camera->target = nullptr;                // the shadow map follows the camera of the screen
    stage.camera->transform().SetPose({0, 8, -8}, Euler(45, 0, 0));
    stage.box = Shapes::Plane(40, 40);
    stage.Add({0, 0, 0}, {1, 1, 1});
    stage.box = Shapes::Box();
    stage.Add({0, 20, 0}, {1, 1, 1}, {3, 1, 3}).object().SetLayer(9);   // high above the picture
    const auto middle = []
    {
        RenderCameras();
        // Row 32, column 32 of a picture 64 wide: the camera at (0, 8, -8) looks down at 45
        // degrees, so this is the ground at the origin, right under the box.
        return ReadScreen().pixels[32 * 64 + 32];
    };
    CHECK(middle().r > 250);
    Light().shadowLayers = 1u << 9;
    CHECK(middle().r < 5);
    // Far to the right in the same row the ground is outside the shadow, so the box must not
    // darken everything.
    CHECK(ReadScreen().pixels[32 * 64 + 60].r > 250);
    Light().shadowLayers = 0;
    CHECK(middle().r > 250);
}
