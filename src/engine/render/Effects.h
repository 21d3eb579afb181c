#pragma once
// What has no solid shape: lines, particles, and pictures that stand in the world.
//
// A decal on the road needs no class: a MeshRenderer with Shapes::Plane and the shader "Decal" lies on what is below it.
// With the material "Materials/BlobShadow" it is the soft shadow of a car.
#include "engine/render/MeshRenderer.h"

// A ribbon through some points that turns its flat side to the camera.
class LineRenderer : public MeshRenderer
{
public:
    LineRenderer();
    LineRenderer(const LineRenderer& other);

    float startWidth = 0.1f, endWidth = 0.1f;               // metres
    Color startColor, endColor;

    void SetPoints(std::vector<Vector3> points);
    const std::vector<Vector3>& points() const { return m_points; }
    void Rebuild();                                         // after a change of width or colour

private:
    std::vector<Vector3> m_points;
    std::shared_ptr<Mesh> m_ribbon = std::make_shared<Mesh>();
};

struct Particle
{
    Vector3 position, velocity;                             // metres, m/s
    Color32 color;
    float size = 1;                                         // metres across
    float rotation = 0, spin = 0;                           // degrees, degrees a second
    float lifetime = 1, age = 0;                            // seconds
};

// Smoke, dust, sparks. One draw call each. The shader "Smoke" takes light, "Glow" shines by itself.
class ParticleSystem : public MeshRenderer
{
public:
    struct Range
    {
        float from = 1, to = 1;
    };

    ParticleSystem();
    ParticleSystem(const ParticleSystem& other);

    // How new ones begin. They fly along the object's forward axis.
    float rate = 10;                                        // a second, while it plays
    Range lifetime, speed, size, rotation{0, 360}, spin{0, 0};
    Color color;
    float spread = 20;                                      // degrees around the forward axis; 180: to all sides
    float radius = 0;                                       // metres around the object where they begin

    // How they live.
    float gravity = 0, drag = 0;                            // m/s² downwards; share of the speed lost each second
    std::vector<float> sizeOverLife;                        // factors from birth to death, evenly spaced
    std::vector<Color> colorOverLife;
    float stretch = 0;                                      // seconds of its way that a particle shows: for sparks
    int most = 500;
    bool playsAtOnce = true, loops = true;
    float duration = 5;                                     // seconds, when it does not loop

    void Play();                                            // from the start
    void Stop() { m_playing = false; }                      // those in the air live on
    bool IsPlaying() const { return m_playing; }
    void Emit(int count);
    void Emit(const Particle& particle);
    void Shift(Vector3 offset);                             // all that are in the air
    std::vector<Particle>& particles() { return m_particles; }   // to read and to write; in the world when worldSpace is set

    void OnEnable() override;
    void OnDisable() override;
    void LateUpdate() override;

private:
    void Move(float step);
    void Rebuild();

    std::vector<Particle> m_particles;
    std::shared_ptr<Mesh> m_quads = std::make_shared<Mesh>();
    float m_played = 0, m_due = 0;                          // seconds; particles that are due, with a fraction
    bool m_playing = false;
};

// A picture that stands in the world, such as a marker above a car.
class SpriteRenderer : public MeshRenderer
{
public:
    SpriteRenderer();
    void Show(std::shared_ptr<const Texture> texture, Vector2 size, const Rect& part = {0, 0, 1, 1});   // size in metres
    void SetColor(const Color& color) { Properties().SetColor("_Color", color); }
    void SetFacesCamera(bool faces);                        // it does by default
};
