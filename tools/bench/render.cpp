// What the renderer adds to plain OpenGL that draws the same triangles, and what a frame costs when nothing is drawn.
#include "engine/device/Window.h"
#include "engine/render/Graphics.h"
#include "engine/render/MeshRenderer.h"
#include "engine/Scene.h"
#include <GLES3/gl3.h>
#include <benchmark/benchmark.h>
#include <fmt/format.h>
#include <map>
#include <malloc.h>

namespace
{
// Times the drawing of a wall of balls through the engine and through bare OpenGL calls. Both take
// the mesh from here, the places from Wall and the camera from BuildScene, so that only the way of
// drawing differs. Their frames end with glFinish, which waits for the graphics card and so brings
// its work into the time. A third benchmark runs the engine without a graphics backend, and the
// reporter at the end sets the first two against each other.
std::shared_ptr<Mesh> Ball()                       // 224 triangles, half of them turned away
{
    return Shapes::Sphere(0.5f, 16);
}

// A wall of balls, all of them in view.
std::vector<Matrix4> Wall(int balls)
{
    std::vector<Matrix4> places;
    // Rows and columns follow a 16:9 picture: 267 balls give the root of 474.7, so 21 across, and
    // 267 / 21 = 12 down. At least one ball is needed, or this divides by zero.
    const int across = int(std::sqrt(float(balls) * 16 / 9)), down = balls / across;
    for (int i = 0; i < balls; ++i)
    {
        const Vector3 position((float(i % across) + 0.5f) / float(across) - 0.5f, (float(i / across) + 0.5f) / float(down) - 0.5f, 1);
        // Balls of diameter 1 are scaled to 18 / across while their centres are 19 / across apart,
        // so neighbours in a row don't touch: 0.86 against 0.90 for 21 of them.
        places.push_back(Pose(position * Vector3(19, 10.7f, 10), Euler(20, 30, 0), Vector3(18.0f / float(across))));
    }
    return places;
}

void BuildScene(int balls)
{
    // Each benchmark builds its own scene; without this the balls and the camera of the last one
    // would still be there.
    UnloadAllScenes();
    NewObject("camera").Add<Camera>().fieldOfView = 60;
    const auto ball = Ball();
    const auto material = std::make_shared<Material>("Lit");
    for (const Matrix4& place : Wall(balls))
    {
        SceneObject& object = NewObject("ball");
        // Place and scale are read back from the matrix: its fourth column is the position, and
        // the length of its first column is the scale, which is the same along all axes. The
        // angles must be those used in Wall.
        object.transform().SetLocalPose(Vector3(place[3]), Euler(20, 30, 0));
        object.transform().SetLocalScale(Vector3(Length(Vector3(place[0]))));
        MeshRenderer& renderer = object.Add<MeshRenderer>();
        renderer.mesh = ball;
        renderer.materials = {material};
    }
}

void Renderer(benchmark::State& state)
{
    StartGraphics(GraphicsBackend::OpenGL);
    // The argument is the number of triangles in view, and a ball shows 112 of its 224: 30,000
    // gives 267 balls.
    BuildScene(int(state.range(0)) / 112);
    const auto frame = []
    {
        RenderCameras();
        glFinish();
    };
    frame();                                       // the first one compiles
    for (auto _ : state)
        frame();
    RenderCameras();
    // Halved because the half of each ball that is turned away is in the count too.
    state.counters["triangles in view"] = double(LastFrame().triangles) / 2;
}

// The least that shows the same: one buffer with all balls, one draw call, light per vertex.
void PlainOpenGl(benchmark::State& state)
{
    static constexpr const char* stages[] = {
        "#version 300 es\nlayout(location=0) in vec3 p; layout(location=1) in vec3 n; uniform mat4 m; out vec3 c;"
        "void main() { c = vec3(0.4) + 0.6 * max(dot(n, vec3(0.4, 0.7, -0.5)), 0.0); gl_Position = m * vec4(p, 1.0); }",
        "#version 300 es\nprecision mediump float; in vec3 c; out vec4 o; void main() { o = vec4(c, 1.0); }"};
    StartGraphics(GraphicsBackend::OpenGL);
    // Only the camera of this scene is used, for its matrices; its single ball is not drawn here.
    BuildScene(1);
    const GLuint program = glCreateProgram();
    for (int i = 0; i < 2; ++i)
    {
        const GLuint shader = glCreateShader(i ? GL_FRAGMENT_SHADER : GL_VERTEX_SHADER);
        glShaderSource(shader, 1, &stages[i], nullptr);
        glCompileShader(shader);
        glAttachShader(program, shader);
    }
    glLinkProgram(program);
    glUseProgram(program);
    const Camera& camera = *Camera::Main();
    const Matrix4 matrix = camera.ProjectionMatrix() * camera.ViewMatrix();
    glUniformMatrix4fv(glGetUniformLocation(program, "m"), 1, GL_FALSE, &matrix[0][0]);

    Mesh all;
    const auto ball = Ball();
    // The places are worked into the vertices once, so one matrix for the camera is enough for all
    // balls.
    for (const Matrix4& place : Wall(int(state.range(0)) / 112))
        all.Append(*ball, place);
    GLuint array, buffers[3];
    glGenVertexArrays(1, &array);
    glBindVertexArray(array);
    glGenBuffers(3, buffers);
    // In the order of the shader's locations, 0 for positions and 1 for normals; the third buffer
    // is left for the indices.
    const std::vector<Vector3>* lists[] = {&all.positions, &all.normals};
    for (GLuint i = 0; i < 2; ++i)
    {
        glBindBuffer(GL_ARRAY_BUFFER, buffers[i]);
        glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(lists[i]->size() * sizeof(Vector3)), lists[i]->data(), GL_STATIC_DRAW);
        glEnableVertexAttribArray(i);
        glVertexAttribPointer(i, 3, GL_FLOAT, GL_FALSE, 0, nullptr);
    }
    const std::vector<uint32_t>& indices = all.subMeshes[0];
    // The vertex array remembers this binding, so it must be bound already; the draw call then
    // finds the indices by itself.
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers[2]);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(indices.size() * 4), indices.data(), GL_STATIC_DRAW);
    glEnable(GL_DEPTH_TEST);
    // Clearing the depth obeys this mask too: switched off, the depth of the last frame would stay
    // and hide the next.
    glDepthMask(GL_TRUE);
    glEnable(GL_CULL_FACE);
    glViewport(0, 0, 1280, 720);
    const auto frame = [&indices]
    {
        glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
        glDrawElements(GL_TRIANGLES, GLsizei(indices.size()), GL_UNSIGNED_INT, nullptr);
        glFinish();
    };
    frame();                                       // the first one compiles
    for (auto _ : state)
        frame();
    glDeleteProgram(program);
    glDeleteVertexArrays(1, &array);
    glDeleteBuffers(3, buffers);
}

// Culling, sorting and grouping; the most that a frame costs before its first draw.
void NothingDrawn(benchmark::State& state)
{
    StartGraphics(GraphicsBackend::None);
    // Here the argument is the number of balls, not of triangles.
    BuildScene(int(state.range(0)));
    for (auto _ : state)
        RenderCameras();
}

// Prints how much longer the renderer takes than plain OpenGL.
class WithRatio : public benchmark::ConsoleReporter
{
    void ReportRuns(const std::vector<Run>& runs) override
    {
        // First the usual row, so that the ratio stands beneath it.
        ConsoleReporter::ReportRuns(runs);
        for (const Run& run : runs)
        {
            const std::string name = run.benchmark_name();
            const size_t slash = name.find('/');
            const double time = run.GetAdjustedRealTime();
            if (name.starts_with("PlainOpenGl"))
                m_plain[name.substr(slash)] = time;
            else if (const auto plain = m_plain.find(name.substr(slash)); plain != m_plain.end())
                GetOutputStream() << fmt::format("    {:.2f} times plain OpenGL\n", time / plain->second);
        }
    }
    // Kept between calls, as the two benchmarks of a pair are reported in separate ones.
    std::map<std::string, double> m_plain;
};
}

// They run in the order of these lines. Plain OpenGL has to come first, or its time is not yet
// known when the renderer's is printed.
BENCHMARK(PlainOpenGl)->Arg(30000)->Arg(50000)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(Renderer)->Arg(30000)->Arg(50000)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(NothingDrawn)->Arg(2000)->Unit(benchmark::kMicrosecond)->UseRealTime();

int main(int argc, char** argv)
{
    // Freed memory stays with the process, and blocks below 32 MiB come from the heap, so that
    // frames don't pay again and again for fetching pages from the system.
    mallopt(M_TRIM_THRESHOLD, 1 << 30);
    mallopt(M_MMAP_THRESHOLD, 32 << 20);
    if (!OpenWindow({.offscreen = true}))
        return 1;
    benchmark::Initialize(&argc, argv);
    WithRatio reporter;
    benchmark::RunSpecifiedBenchmarks(&reporter);
    UnloadAllScenes();
}
