#pragma once
// What the files of this folder share: the card's state and the way to the private parts of textures and meshes.
#include "engine/render/Graphics.h"
#include <GLES3/gl3.h>

enum class Blend : uint8_t { Off, Alpha, Add, Multiply, Light, Premultiplied };
enum class Cull : uint8_t { Back, Front, Off };
enum class DepthUse : uint8_t { Write, Read, Off };

struct DrawState
{
    Blend blend = Blend::Off;
    Cull cull = Cull::Back;
    DepthUse depth = DepthUse::Write;
    float offset = 0;                              // below 0: pulled towards the camera, for what lies on a surface

    bool operator==(const DrawState&) const = default;
};

// Fixed places of what a vertex has; content/Shaders/Common.glsl declares the same.
enum VertexPlace : unsigned
{
    PositionPlace, NormalPlace, TangentPlace, ColorPlace, UvPlace,
    InstancePlace = 8,                             // three rows of its matrix
    InstanceColorPlace = 11,
};

struct Instance                                    // as the shaders read it
{
    Vector4 rows[3];
    Color color;

    Instance() = default;
    Instance(const Matrix4& place, const Color& tint);
};

// The values that all shaders see; the block `Frame` in Common.glsl.
struct FrameValues
{
    Matrix4 view, projection, viewProjection, shadowMatrix;
    Vector4 cameraPosition, cameraRight, cameraUp;
    Vector4 sunDirection, sun, sky, ground;        // sunDirection points to the sun
    Vector4 fog, fogRange;                         // fogRange: scale and start of the linear one, density of the other
    Vector4 skyTop, skyHorizon;
    Vector4 shadowRange;
    Vector4 screen;                                // width, height, time in seconds, shadow strength
};

constexpr int TextureUnits = 16;

struct Graphics
{
    static unsigned Session();                     // 0: nothing is drawn; another number after each start

    static Vector2 SizeOf(const RenderTexture* target);

    static void Set(const DrawState& state);
    static void SetFrame(const FrameValues& values);
    static void BindTexture(int unit, unsigned handle);
    static void BindVertexArray(unsigned handle);
    static void UseProgram(unsigned handle);
    static void ForgetState();                     // after others have used OpenGL

    static void Upload(const Mesh& mesh);          // if it has changed
    static void Draw(const Mesh& mesh, int subMesh, size_t firstInstance, int count);   // of those given last
    static void SetInstances(std::span<const Instance> instances);
    static void ReadInstancesFrom(size_t first);   // by the vertex array that is bound

    static unsigned WhiteTexture();
    static FrameStatistics& Counting();            // the frame that is being drawn
    static void BeginFrame();
    static void MakeFrame(RenderTexture& texture, int depthBits);
    static void FreeFrame(RenderTexture& texture);
    static unsigned FrameOf(const RenderTexture* target);   // to draw into
    static void ResolveSamples(const RenderTexture& from, unsigned toFrame);
    static void Finish(RenderTexture& target);     // brings the texture and its smaller copies up to date
};

// While it lives, all drawing goes into this part of the target (null: the screen). Then what was drawn into before is back,
// with its camera's values.
class DrawingInto
{
public:
    explicit DrawingInto(RenderTexture* target, const Rect& part = {0, 0, 1, 1});
    DrawingInto(const DrawingInto&) = delete;
    ~DrawingInto();

private:
    void Bind() const;

    RenderTexture* m_target;
    Rect m_part;                                   // in shares of it
    DrawingInto* m_before;
    FrameValues m_valuesBefore;
};

void ForgetShaderFiles();
