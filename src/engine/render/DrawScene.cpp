// How a camera draws the scene, and drawing by hand.
#include "engine/Time.h"
#include "engine/render/DrawList.h"
#include "engine/render/Effects.h"
#include "engine/render/Shader.h"
#include "engine/render/Shadows.h"

namespace
{
// ListForCamera sets this and later puts the former value back, so it stays true for the outer
// camera when one camera draws within another.
bool cameraIsDrawing = false;                      // then drawing by hand goes into its picture

Vector4 ToVector(const Color& color)
{
    return {color.r, color.g, color.b, color.a};
}

// The haze is whole at `reach` metres at the latest.
void SetLight(FrameValues& values, float reach = INFINITY)
{
    // The sun's direction is turned round, and its w of 0 marks a direction, not a place.
    const SceneLight& light = Light();
    values.sunDirection = Vector4(-Normalize(light.sunDirection), 0);
    values.sun = ToVector(light.sun);
    values.sky = ToVector(light.sky);
    values.ground = ToVector(light.ground);
    values.fog = ToVector(light.fog);
    values.skyTop = ToVector(light.skyTop);
    values.skyHorizon = ToVector(light.skyHorizon);
    // Linear haze stores one over its length in x and its start in y: start 50, end 300 and a
    // reach of 200 give 1/150 and 50. The floor of 0.01 keeps the division finite when the end
    // lies at or before the start. Exponential haze uses only z, and x = 0 with z = 0 means no
    // haze at all.
    if (light.fogMode == FogMode::Linear)
        values.fogRange = {1 / std::max(std::min(light.fogEnd, reach) - light.fogStart, 0.01f), light.fogStart, 0, 0};
    else
        values.fogRange = {0, 0, light.fogMode == FogMode::Exponential ? light.fogDensity : 0, 0};
}

FrameValues ValuesFor(const Camera& camera, Vector2 size)
{
    // `size` is the size in pixels of the part of the target that the camera fills, not of the
    // whole target. SetShadows and SetLight fill in the rest, so a caller needs no call of its own
    // for them.
    FrameValues values;
    values.view = camera.ViewMatrix();
    values.projection = camera.ProjectionMatrix();
    values.viewProjection = values.projection * values.view;
    values.cameraPosition = Vector4(camera.transform().position(), 1);
    values.cameraRight = Vector4(camera.transform().right(), 0);
    values.cameraUp = Vector4(camera.transform().up(), 0);
    values.screen = {size.x, size.y, float(Time::Now()), 0};
    SetShadows(values);
    // With a sky, linear haze is whole at the far plane at the latest, so things cut off there
    // have already faded into it.
    SetLight(values, camera.clearMode == ClearMode::Sky ? camera.farPlane : INFINITY);
    return values;
}

void Clear(const Camera& camera, bool drawsSky)
{
    if (camera.clearMode == ClearMode::Nothing)
        return;
    // A sky covers what nothing else covers; its colour only shows where the sky is left out.
    const Color color = camera.clearMode == ClearMode::Sky ? Light().skyHorizon : camera.clearColor;
    Graphics::Set({.depth = DepthUse::Write});     // or the depth would stay
    glClearColor(color.r, color.g, color.b, color.a);
    // Where the sky will be drawn, clearing the colour would be wasted, so only the depth goes.
    // glClear obeys the scissor box, which DrawingInto has set by now, so a camera with a small
    // part leaves the rest of the target alone.
    glClear(drawsSky || camera.clearMode == ClearMode::Depth ? GL_DEPTH_BUFFER_BIT : GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
}

// Rings of a ball around the camera, close together near the horizon, where the colour changes most.
std::shared_ptr<Mesh> MakeSkyDome()
{
    auto mesh = std::make_shared<Mesh>();
    mesh->name = "Sky";
    mesh->subMeshes.resize(1);
    constexpr float heights[] = {-90, 0, 2.5f, 6, 11, 19, 33, 90};   // degrees
    constexpr uint32_t sides = 20;
    // Each ring has 21 vertices for 20 sides: the last lies on the first and closes the ring.
    for (const float height : heights)
        for (uint32_t i = 0; i <= sides; ++i)
            mesh->positions.push_back(Euler(-height, float(i) * 360 / sides, 0) * Forward);
    for (uint32_t ring = 0; ring + 1 < std::size(heights); ++ring)
        for (uint32_t i = 0; i < sides; ++i)
        {
            // `b` is the vertex above `a` in the next ring. For ring 0 and side 0 that gives a = 0
            // and b = 21, hence the triangles 0, 21, 22 and 0, 22, 1.
            const uint32_t a = ring * (sides + 1) + i, b = a + sides + 1;   // seen from inside
            mesh->subMeshes[0].insert(mesh->subMeshes[0].end(), {a, b, b + 1, a, b + 1, a + 1});
        }
    mesh->Changed();
    return mesh;
}

// Draws one mesh at once, as a single instance, with whatever target and frame values are set now.
// Callers must have a graphics session and must have called SetFrame.
void DrawOne(const Mesh& mesh, int subMesh, const Matrix4& place, const Material& material, const ShaderValues* values = nullptr)
{
    // The tint goes into the instance. A "_Color" among `values` wins over the material's, and
    // without either the default Color is used.
    const ShaderValues& colored = values && values->Find("_Color") ? *values : material;
    const Instance instance(place, colored.Find("_Color") ? colored.GetColor("_Color") : Color());
    Graphics::Upload(mesh);
    Graphics::SetInstances({&instance, 1});
    Program& program = Program::For(material);
    program.Use(material, values);
    Graphics::Set(program.state());
    Graphics::Draw(mesh, subMesh, 0, 1);
}

void DrawSky()
{
    // All four are made when the first sky is drawn and then kept. The scene may bring its own sky
    // mesh and material, each by itself; the sun is drawn after the sky in either case.
    static const std::shared_ptr<Mesh> dome = MakeSkyDome();
    static const std::shared_ptr<Mesh> sun = Shapes::Plane(2, 2);
    static const Material& skyMaterial = *new Material("Sky");
    static const Material& sunMaterial = *new Material("Sun");
    DrawOne(Light().skyMesh ? *Light().skyMesh : *dome, 0, {}, Light().skyMaterial ? *Light().skyMaterial : skyMaterial);
    DrawOne(*sun, 0, {}, sunMaterial);
}

// A camera may draw within another one, each from a list of its own.
class ListForCamera
{
public:
    // The lists work as a stack: s_used is the depth of nesting, and a list is kept for the next
    // camera at the same depth. A camera drawn from a handler of another takes s_lists[1] while
    // the outer one goes on with s_lists[0]. The unique_ptr matters here: when the vector grows,
    // the outer camera's list stays where it is.
    ListForCamera() : m_before(std::exchange(cameraIsDrawing, true))
    {
        if (s_lists.size() <= s_used)
            s_lists.push_back(std::make_unique<DrawList>());
        list = s_lists[s_used++].get();
    }
    // A copy would give the same list back twice.
    ListForCamera(const ListForCamera&) = delete;
    ~ListForCamera()
    {
        --s_used;
        cameraIsDrawing = m_before;
    }

    DrawList* list;

private:
    bool m_before;
    static inline std::vector<std::unique_ptr<DrawList>> s_lists;
    static inline size_t s_used = 0;
};

// Draws one camera from start to end: handlers, values, list, opaque things, sky, handlers again,
// transparent things. A `shader` replaces those of the materials and leaves the sky out. `screen`
// counts only when the camera has no target of its own.
void Draw(Camera& camera, RenderTexture* screen, const std::string* shader, const std::string* tag, Drawn drawn = Drawn::All)
{
    // Both before the list is made: handlers may move the camera and change what renderers show.
    Camera::beforeCull.Raise(camera);
    Camera::beforeRender.Raise(camera);
    {
        // Holding the target here keeps it alive even if a handler gives the camera another one
        // during the drawing.
        const std::shared_ptr<RenderTexture> own = camera.target;
        RenderTexture* target = own ? own.get() : screen;
        const FrameValues values = ValuesFor(camera, Graphics::SizeOf(target) * Vector2(camera.part.width, camera.part.height));
        const ListForCamera use;
        DrawList::ChooseLods(camera);
        use.list->Collect({.view = values.view,
                           .projection = values.projection,
                           .position = camera.transform().position(),
                           .forward = camera.transform().forward(),
                           .layers = camera.layers,
                           .layerDistance = &camera.layerDistance,
                           .shader = shader,
                           .tag = tag,
                           .subject = camera.subject.get(),
                           .drawn = drawn,
                           .sortsByDistance = camera.transparencySortMode == TransparencySortMode::Perspective});
        // Stays empty without a session, since DrawingInto calls OpenGL. It is declared after the
        // list and so ends before it, and both end with this block: when afterRender is raised,
        // the target is finished and the outer one is bound again.
        std::optional<DrawingInto> drawing;
        if (Graphics::Session())
        {
            drawing.emplace(target, camera.part);
            Graphics::SetFrame(values);
            const bool drawsSky = camera.clearMode == ClearMode::Sky && !shader;
            Clear(camera, drawsSky);
            use.list->DrawOpaque();
            if (drawsSky)
                DrawSky();
        }
        for (size_t i = 0; i < camera.afterOpaque.size(); ++i)   // one may add another
            camera.afterOpaque[i](camera);
        use.list->DrawTransparent();
    }
    Camera::afterRender.Raise(camera);
}
}

// Draws at once, into the camera's own target or else the screen, whether the camera is enabled or
// not.
void Camera::RenderWith(const std::string& shader, const std::string& tag, Drawn drawn)
{
    Draw(*this, nullptr, &shader, &tag, drawn);
}

namespace
{
void SetReflection()
{
    const std::shared_ptr<const Texture>& reflection = Light().reflection;
    // The texture is only set when it differs from the one there, while the keyword is set each
    // time.
    if (ShaderGlobals().GetTexture("_Reflection") != reflection)
        ShaderGlobals().SetTexture("_Reflection", reflection);
    SetGlobalKeyword("HAS_Reflection", reflection != nullptr);
}
}

struct CameraOrder
{
    static void RenderOne(Camera& camera, RenderTexture* screen)
    {
        // An empty replacement shader means that materials keep their own; the tag is then not
        // passed either.
        const bool replaces = !camera.m_replacementShader.empty();
        Draw(camera, screen, replaces ? &camera.m_replacementShader : nullptr, replaces ? &camera.m_replacementTag : nullptr);
    }

    // Draws either the cameras that have a target or those that have none, lowest depth first. The
    // sort is stable, so cameras of equal depth keep their order in LiveCameras().
    static void Render(bool withTarget, RenderTexture* screen)
    {
        static std::vector<Ref<Camera>> order;     // a handler may destroy one
        order.assign(LiveCameras().begin(), LiveCameras().end());
        std::ranges::stable_sort(order, {}, [](const Ref<Camera>& camera) { return camera->depth; });
        // Each camera is checked when its turn comes and not before, because the handlers of an
        // earlier one may have destroyed it, disabled it or changed its target.
        for (const Ref<Camera>& camera : order)
            if (camera && camera->isActiveAndEnabled() && bool(camera->target) == withTarget)
            {
                // Measured only in this regular round. Camera::Render by hand goes straight to
                // RenderOne and leaves the velocity as it is.
                camera->MeasureVelocity();
                RenderOne(*camera, screen);
            }
        order.clear();
    }
};

void Camera::Render()
{
    CameraOrder::RenderOne(*this, nullptr);
}

// When the whole world is moved by `offset`, what was remembered in world coordinates has to move
// along. Particles that are not in world space are left out, as they follow their object anyway.
void ShiftDrawnWorld(Vector3 offset)
{
    for (Camera* camera : LiveCameras())
        camera->m_lastPosition += offset;
    for (MeshRenderer* renderer : LiveRenderers())
        if (ParticleSystem* system = renderer->worldSpace ? dynamic_cast<ParticleSystem*>(renderer) : nullptr)
            system->Shift(offset);
}

void BeginCameras()
{
    // The order counts: the counters are swapped before anything is drawn, and cameras with a
    // target come first, so that screen cameras can show their pictures of this frame.
    Graphics::BeginFrame();
    SetReflection();
    ForgetShadows();
    CameraOrder::Render(true, nullptr);
}

void RenderScreenCameras(RenderTexture* inPlaceOfScreen)
{
    // Shadows are made for the main camera, after the cameras with targets and before those of the
    // screen. Without a main camera this step is left out.
    if (const Camera* camera = Camera::Main())
        DrawShadows(*camera);
    CameraOrder::Render(false, inPlaceOfScreen);
}

void RenderCameras()
{
    BeginCameras();
    RenderScreenCameras(nullptr);
}

void DrawMesh(const Mesh& mesh, const Matrix4& place, Material& material, int subMesh, const Camera* camera, RenderTexture* target)
{
    if (!Graphics::Session())
        return;
    // While a camera is drawing, a call without camera and target joins its picture and uses its
    // frame values. In all other cases a DrawingInto is opened, which gives the outer target and
    // values back at the end.
    if (cameraIsDrawing && !camera && !target)
        return DrawOne(mesh, subMesh, place, material);
    FrameValues values;                            // without a camera, positions are those of the picture: -1 to 1
    SetLight(values);
    // ValuesFor replaces everything set above, the light included. It gets the size of the whole
    // target; the camera's `part` is not used here.
    if (camera)
        values = ValuesFor(*camera, Graphics::SizeOf(target));
    const DrawingInto drawing(target);
    Graphics::SetFrame(values);
    DrawOne(mesh, subMesh, place, material);
}

void DrawMesh(const Mesh& mesh, const Material& material, const ShaderValues& values, RenderTexture& target)
{
    if (!Graphics::Session())
        return;
    // Positions are those of the picture, as above, but this one goes into `target` even while a
    // camera is drawing. `values` are laid over those of the material.
    FrameValues frame;
    SetLight(frame);
    const DrawingInto drawing(&target);
    Graphics::SetFrame(frame);
    DrawOne(mesh, 0, {}, material, &values);
}

void DrawSurroundings(RenderTexture& panorama, Vector3 place, uint32_t layers)
{
    if (!Graphics::Session())
        return;
    SceneObject& object = NewObject("surroundings");
    Camera& camera = object.Add<Camera>();
    // Disabled, so that the regular round passes it by. Render() below draws it all the same.
    camera.SetEnabled(false);
    // A square picture with an angle of 90 degrees covers a quarter of the horizon, so the four
    // turns below close the circle.
    camera.fieldOfView = 90;
    camera.layers = layers;
    camera.target = RenderTexture::Temporary(panorama.height(), panorama.height(), {}, 24);
    Material side("Panorama");
    for (const float yaw : {0.0f, 90.0f, 180.0f, 270.0f})
    {
        object.transform().SetPose(place, Euler(0, yaw, 0));
        camera.Render();
        // Tells the material which way this quarter looks; the copy itself runs over the whole
        // panorama each time.
        side.SetVector("_Side", Vector4(object.transform().forward(), 0));
        CopyPicture(*camera.target, &panorama, &side);
    }
    DestroyNow(object);
}
