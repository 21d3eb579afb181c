/*
 * Builds the meshes of lines, particles and standing pictures on the processor and leaves the
 * drawing to MeshRenderer. For lines and particles all vertices of a piece lie at its middle, and
 * the second uv tells the shader how far to move each one; therefore the bounds are widened after
 * each rebuild. A line is rebuilt when its points are set or when asked. A particle system emits,
 * moves and rebuilds in LateUpdate, and without a graphics backend it does all but the rebuilding.
 * What many renderers have in common, such as plain materials, is made once and shared.
 */
#include "engine/render/Effects.h"
#include "engine/Random.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "engine/render/Graphics.h"

DESCRIBE(ParticleSystem::Range, FIELD(from), FIELD(to));
DESCRIBE(ParticleSystem, BASE(MeshRenderer), FIELD(rate), FIELD(lifetime), FIELD(speed), FIELD(size), FIELD(rotation), FIELD(spin), FIELD(color),
         FIELD(spread), FIELD(radius), FIELD(gravity), FIELD(drag), FIELD(sizeOverLife), FIELD(colorOverLife), FIELD(stretch), FIELD(most),
         FIELD(playsAtOnce), FIELD(loops), FIELD(duration), FIELD(worldSpace));
TEMPLATE_COMPONENT(ParticleSystem);

namespace
{
// Clockwise from the lower left, two triangles for each four vertices.
void MakeQuadIndices(std::vector<uint32_t>& indices, size_t quads)
{
    // Quads already there keep their indices, as these depend on nothing but the place in the
    // list. Going from 2 to 5 quads writes only quads 2 to 4, the first of them as 8, 9, 10, 8,
    // 10, 11; fewer quads just cut the list off.
    const size_t before = indices.size() / 6;
    indices.resize(quads * 6);
    for (size_t i = before; i < quads; ++i)
    {
        const uint32_t first = uint32_t(i * 4);
        const uint32_t corners[] = {first, first + 1, first + 2, first, first + 2, first + 3};
        std::copy(std::begin(corners), std::end(corners), indices.begin() + ptrdiff_t(i * 6));
    }
}

void Widen(Mesh& mesh, float by)                   // the shader moves vertices away from their middle
{
    Bounds bounds = mesh.bounds();
    bounds.extents += Vector3(by);
    mesh.SetBounds(bounds);
}
}

// LineRenderer

LineRenderer::LineRenderer()
{
    static const auto plain = std::make_shared<const Material>("Line", RenderQueue::Transparent);
    materials = {plain};
    // The renderer and m_ribbon share one mesh, so Rebuild changes what is drawn.
    mesh = m_ribbon;
    worldSpace = true;
    castsShadow = false;
}

LineRenderer::LineRenderer(const LineRenderer& other)
    : MeshRenderer(other), startWidth(other.startWidth), endWidth(other.endWidth), startColor(other.startColor), endColor(other.endColor),
      m_points(other.m_points), m_ribbon(std::make_shared<Mesh>(*other.m_ribbon))
{
    // The copied base still points to the other line's mesh. Without this the copy would show that
    // one, and its own Rebuild would have no effect on the picture.
    mesh = m_ribbon;
}

void LineRenderer::SetPoints(std::vector<Vector3> points)
{
    m_points = std::move(points);
    Rebuild();
}

// Makes two vertices for each point and two triangles for each stretch between points. Fewer than
// two points leave an empty ribbon, and the same test keeps count - 1 from being a divisor of
// zero.
void LineRenderer::Rebuild()
{
    Mesh& ribbon = *m_ribbon;
    ribbon.positions.clear();
    ribbon.tangents.clear();
    ribbon.colors.clear();
    ribbon.uvs[0].clear();
    ribbon.uvs[1].clear();
    ribbon.subMeshes.resize(1);
    ribbon.subMeshes[0].clear();
    const size_t count = m_points.size();
    for (size_t i = 0; i < count && count > 1; ++i)
    {
        const float along = float(i) / float(count - 1);
        // The direction runs from the point before to the point after, which smooths the corners;
        // at both ends the point itself stands in for the missing neighbour.
        const Vector3 direction = Normalize(m_points[std::min(i + 1, count - 1)] - m_points[i > 0 ? i - 1 : 0]);
        // With widths from 0.1 to 0.3, the second of five points has along = 0.25, a width of 0.15
        // and so a half of 0.075.
        const float half = LerpUnclamped(startWidth, endWidth, along) / 2;
        for (const float side : {-1.0f, 1.0f})
        {
            ribbon.positions.push_back(m_points[i]);
            ribbon.tangents.emplace_back(direction, 1);
            ribbon.colors.push_back(LerpUnclamped(startColor, endColor, along));
            ribbon.uvs[0].emplace_back(along, side * 0.5f + 0.5f);
            ribbon.uvs[1].emplace_back(side * half, 0);
        }
        // Point i owns the vertices 2i and 2i + 1, and the next point the two after them. The last
        // point begins no new stretch.
        const uint32_t first = uint32_t(i * 2);
        if (i + 1 < count)
            ribbon.subMeshes[0].insert(ribbon.subMeshes[0].end(), {first, first + 1, first + 3, first, first + 3, first + 2});
    }
    ribbon.Changed(true);
    Widen(ribbon, std::max(startWidth, endWidth));
}

// ParticleSystem

namespace
{
// Its own dice: with the picture off, the race must run the same.
float Between(const ParticleSystem::Range& range)
{
    // One sequence for all systems, beginning from the same seed in each run.
    static RandomSequence dice(1);
    return LerpUnclamped(range.from, range.to, float(dice.NextDouble()));
}

float Between(float from, float to)
{
    return Between(ParticleSystem::Range{from, to});
}

template<class T>
T OverLife(const std::vector<T>& list, float life, T missing)
{
    if (list.empty())
        return missing;
    // Three entries 1, 3, 2 at life 0.75 give place 1.5, halfway between the second and the third:
    // 2.5. At life 1 the place is the last entry, and the min below keeps its neighbour inside the
    // list.
    const float place = Clamp01(life) * float(list.size() - 1);
    const size_t i = size_t(place);
    return LerpUnclamped(list[i], list[std::min(i + 1, list.size() - 1)], place - float(i));
}
}

ParticleSystem::ParticleSystem()
{
    static const auto smoke = std::make_shared<const Material>("Smoke", RenderQueue::Transparent);
    materials = {smoke};
    mesh = m_quads;
    worldSpace = true;
    castsShadow = false;
}

// Each setting has to be named here: a new field that is forgotten would silently get its default
// in the copy. worldSpace and the materials come with the base.
ParticleSystem::ParticleSystem(const ParticleSystem& other)
    : MeshRenderer(other), rate(other.rate), lifetime(other.lifetime), speed(other.speed), size(other.size), rotation(other.rotation),
      spin(other.spin), color(other.color), spread(other.spread), radius(other.radius), gravity(other.gravity), drag(other.drag),
      sizeOverLife(other.sizeOverLife), colorOverLife(other.colorOverLife), stretch(other.stretch), most(other.most),
      playsAtOnce(other.playsAtOnce), loops(other.loops), duration(other.duration)
{
    mesh = m_quads;                                // a copy begins without particles
}

void ParticleSystem::OnEnable()
{
    MeshRenderer::OnEnable();
    if (playsAtOnce)
        Play();
}

void ParticleSystem::OnDisable()
{
    MeshRenderer::OnDisable();
    // Particles do not outlast a disabling; OnEnable begins anew if playsAtOnce is set.
    m_particles.clear();
    m_playing = false;
}

void ParticleSystem::Play()
{
    m_playing = true;
    // The time and the fraction of a due particle start from zero, but those already in the air
    // stay.
    m_played = m_due = 0;
}

void ParticleSystem::Emit(int count)
{
    // In world space a particle gets the object's pose at birth and is free of it afterwards.
    // Otherwise it begins around the origin, and the object's own matrix carries it along.
    const Vector3 middle = worldSpace ? transform().position() : Vector3();
    const Quaternion aim = worldSpace ? transform().rotation() : Quaternion();
    for (int i = 0; i < count; ++i)
    {
        // Read from the right: first tilted away from the forward axis by up to `spread`, then
        // turned around that axis by any angle.
        const Quaternion off = Euler(0, 0, Between(0, 360)) * Euler(Between(0, spread), 0, 0);
        const Vector3 start = Euler(Between(0, 360), Between(0, 360), 0) * Forward * Between(0, radius);
        Emit({.position = middle + start,
              .velocity = aim * off * Forward * Between(speed),
              .color = color,
              .size = Between(size),
              .rotation = Between(rotation),
              .spin = Between(spin),
              .lifetime = Between(lifetime)});
    }
}

void ParticleSystem::Emit(const Particle& particle)
{
    // When the system is full, new particles are dropped and the old ones live on. One that begins
    // with no life left is refused, which also keeps a newborn's age / lifetime from being 0 / 0.
    if (int(m_particles.size()) < most && particle.age < particle.lifetime)
        m_particles.push_back(particle);
}

void ParticleSystem::Shift(Vector3 offset)
{
    for (Particle& particle : m_particles)
        particle.position += offset;
    // Rebuilt at once, so that the picture does not show the old places until the next LateUpdate.
    if (GetGraphicsBackend() != GraphicsBackend::None)
        Rebuild();
}

void ParticleSystem::LateUpdate()
{
    const float step = Time::Delta();
    if (m_playing)
    {
        m_played += step;
        m_due += rate * step;
        // Only whole particles are born and the fraction waits: rate 25 and a step of 0.1 make 2.5
        // due, so 2 come now, and with the 0.5 left over 3 come next time.
        const int count = int(m_due);
        m_due -= float(count);
        Emit(count);
        if (!loops && m_played >= duration)
            m_playing = false;
    }
    // Comes after the emission, so newborn particles already move and age by this whole step.
    Move(step);
    if (GetGraphicsBackend() != GraphicsBackend::None)
        Rebuild();
}

void ParticleSystem::Move(float step)
{
    // A drag of 2 and a step of 0.1 keep 0.8 of the speed. The floor matters for long steps, where
    // the factor would go below zero and turn the flight round.
    const float kept = std::max(1 - drag * step, 0.0f);
    for (Particle& particle : m_particles)
    {
        particle.age += step;
        particle.velocity.y -= gravity * step;
        particle.velocity *= kept;
        particle.position += particle.velocity * step;
        particle.rotation += particle.spin * step;
    }
    // Done before Rebuild, so that no particle past its lifetime gets a quad. The others keep
    // their order.
    std::erase_if(m_particles, [](const Particle& particle) { return particle.age >= particle.lifetime; });
}

void ParticleSystem::Rebuild()
{
    Mesh& quads = *m_quads;
    // Nothing to show and nothing shown. When the last particle has just died the mesh still has
    // quads, so one more pass runs and empties it.
    if (m_particles.empty() && quads.positions.empty())
        return;
    const size_t count = m_particles.size();
    quads.positions.resize(count * 4);
    quads.colors.resize(count * 4);
    quads.uvs[0].resize(count * 4);
    quads.uvs[1].resize(count * 4);
    quads.tangents.resize(stretch > 0 ? count * 4 : 0);
    quads.subMeshes.resize(1);
    MakeQuadIndices(quads.subMeshes[0], count);
    constexpr Vector2 corners[] = {{-1, -1}, {-1, 1}, {1, 1}, {1, -1}};
    float largest = 0;
    for (size_t i = 0; i < count; ++i)
    {
        const Particle& particle = m_particles[i];
        const float life = particle.age / particle.lifetime;
        const float half = particle.size * OverLife(sizeOverLife, life, 1.0f) / 2;
        const Color tint = OverLife(colorOverLife, life, Color());
        const Color32 own = particle.color;
        const Color32 shown = Color{float(own.r) / 255 * tint.r, float(own.g) / 255 * tint.g, float(own.b) / 255 * tint.b, float(own.a) / 255 * tint.a};
        // Cosine and sine already contain the half size, so the corners below only need turning.
        const float turn = particle.rotation * DegToRad, c = std::cos(turn) * half, s = std::sin(turn) * half;
        // Half the way flown in `stretch` seconds, plus the half size: speed 10, stretch 0.1 and
        // half 0.05 give 0.55.
        const float length = stretch > 0 ? Length(particle.velocity) * stretch / 2 + half : half;
        // A corner of a turned square lies 1.41 halves from the middle, so 1.5 covers it at any
        // angle.
        largest = std::max({largest, half * 1.5f, length});
        for (size_t j = 0; j < 4; ++j)
        {
            const Vector2 corner = corners[j];
            quads.positions[i * 4 + j] = particle.position;
            quads.colors[i * 4 + j] = shown;
            quads.uvs[0][i * 4 + j] = corner * 0.5f + 0.5f;
            // A stretched particle is laid along its flight, for which the tangent carries the
            // direction; its rotation is ignored then.
            quads.uvs[1][i * 4 + j] = stretch > 0 ? Vector2(corner.x * half, corner.y * length) : Vector2(corner.x * c - corner.y * s, corner.x * s + corner.y * c);
            if (stretch > 0)
                quads.tangents[i * 4 + j] = Vector4(Normalize(particle.velocity), 1);
        }
    }
    quads.Changed(true);
    Widen(quads, largest);
}

// SpriteRenderer

SpriteRenderer::SpriteRenderer()
{
    castsShadow = false;
    SetFacesCamera(true);
}

void SpriteRenderer::SetFacesCamera(bool faces)
{
    static const auto make = [](bool facing)
    {
        auto material = std::make_shared<Material>("Sprite", RenderQueue::Transparent);
        material->SetKeyword("FACES_CAMERA", facing);
        return std::shared_ptr<const Material>(material);
    };
    // Two materials serve all sprites, so they are const and must stay as they are. What differs
    // from one sprite to another, such as texture and colour, goes into Properties().
    static const std::shared_ptr<const Material> both[] = {make(false), make(true)};
    materials = {both[faces ? 1 : 0]};
}

void SpriteRenderer::Show(std::shared_ptr<const Texture> texture, Vector2 size, const Rect& part)
{
    // A new mesh each time, not a change of the old one, which a copy of this renderer may still
    // be using.
    auto quad = std::make_shared<Mesh>();
    for (const Vector2& corner : {Vector2(0, 0), Vector2(0, 1), Vector2(1, 1), Vector2(1, 0)})
    {
        // The middle of the picture lies at the object: a size of 2 by 1 reaches from (-1, -0.5)
        // to (1, 0.5).
        const Vector2 place = (corner - 0.5f) * size;
        quad->positions.emplace_back(place, 0.0f);
        // `part` is the piece of the texture to show, in shares of its width and height.
        quad->uvs[0].emplace_back(part.x + corner.x * part.width, part.y + corner.y * part.height);
    }
    quad->subMeshes.resize(1);
    MakeQuadIndices(quad->subMeshes[0], 1);
    quad->Changed();
    Widen(*quad, std::max(size.x, size.y) / 2);    // however it turns
    mesh = quad;
    Properties().SetTexture("_MainTex", std::move(texture));
}
