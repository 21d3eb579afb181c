#pragma once
#include "engine/jobs/Jobs.h"
#include "track/road/Bending.h"
#include "track/road/TrackItem.h"

class Mesh;
class MeshRenderer;
class MeshCollider;

// A piece as it was made, straight. All its copies on the road share it.
struct StraightPiece
{
    struct Shape
    {
        std::shared_ptr<const Mesh> mesh;
        Matrix4 toPiece;                       // from the mesh's own axes
    };
    struct Line
    {
        std::vector<Vector3> points;
        Matrix4 toPiece;
    };
    struct Thing                               // moved and turned as a whole
    {
        Matrix4 parentToPiece;
        Vector3 position;
        Quaternion rotation;
    };
    std::vector<Shape> shapes;                 // those that are seen, then those that are felt
    std::vector<Line> lines;
    std::vector<Thing> things;
};

struct BentPiece
{
    struct Shape
    {
        std::vector<Vector3> positions, normals;
    };
    struct Thing
    {
        Vector3 position;
        Quaternion rotation;
    };
    std::vector<Shape> shapes;
    std::vector<std::vector<Vector3>> lines;
    std::vector<Thing> things;
};

BentPiece Bend(const StraightPiece& piece, const BentCurve& curve);

float LandReachOf(const SceneObject& piece);   // metres from the road's middle to where the land of a straight piece ends

// On a template of a road piece: knows what of it is bent, and what only stands on it and is moved.
class TrackTemplate : public Component
{
public:
    Ref<TrackItem> trackItem;

    void Prepare();                            // once for each template, and again for its mirror image
    const StraightPiece& straight() const { return *m_straight; }
    Job<BentPiece> Wrap(std::shared_ptr<const BentCurve> curve) const;
    void TakeShape(const BentPiece& bent);
    void Show(const BentPiece& bent, const CurveEnd& start);   // main thread: the piece stands on the road and can be driven on

private:
    std::vector<Ref<MeshRenderer>> m_renderers;
    std::vector<Ref<MeshCollider>> m_colliders;
    std::vector<Ref<TrackSpline>> m_splines;
    std::vector<Ref<SceneObject>> m_things;
    std::shared_ptr<const StraightPiece> m_straight;
};
