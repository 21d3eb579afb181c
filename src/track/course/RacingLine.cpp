#include "track/course/RacingLine.h"
#include "engine/Template.h"
#include "track/Track.h"

DESCRIBE(RacingLine, FIELD(resolution), FIELD(stiffness), FIELD(damping), FIELD(margin), FIELD(iterations));
TEMPLATE_COMPONENT(RacingLine);

namespace
{
struct CrossLine                               // a point of the line slides along it
{
    Vector3 origin, right;
};

struct Relaxation
{
    std::vector<CrossLine> road;
    float leftBorder, rightBorder;             // metres, as far as the line may go
    float stiffness, damping;
    int iterations;

    std::vector<Vector3> Run() const;

private:
    void AddForces(const std::vector<Vector3>& points, std::vector<Vector3>& forces) const;
};

// The points are a springy rod: wherever it is bent it pushes back. The first one stays in the middle.
std::vector<Vector3> Relaxation::Run() const
{
    std::vector<Vector3> points, velocities(road.size()), forces(road.size());
    for (const CrossLine& line : road)
        points.push_back(line.origin + line.right * ((leftBorder + rightBorder) / 2));
    for (int i = 0; i < iterations; ++i)
    {
        std::ranges::fill(forces, Vector3());
        AddForces(points, forces);
        for (size_t k = 0; k < road.size(); ++k)
        {
            velocities[k] += forces[k] - velocities[k] * damping;
            const float across = Dot(points[k] + velocities[k] - road[k].origin, road[k].right);
            points[k] = road[k].origin + road[k].right * std::clamp(across, leftBorder, rightBorder);
        }
    }
    return points;
}

void Relaxation::AddForces(const std::vector<Vector3>& points, std::vector<Vector3>& forces) const
{
    for (size_t i = 0; i + 2 < points.size(); ++i)
    {
        const Vector3 back = points[i] - points[i + 1], ahead = points[i + 2] - points[i + 1];
        const float length = Length(back);
        const Vector3 bend = Cross(ahead, back) / (length * length * length);
        const Vector3 first = Cross(bend, back) * stiffness, last = Cross(ahead, bend) * stiffness;
        if (i > 0)
            forces[i] += first;
        forces[i + 1] -= i > 0 ? first + last : last;
        forces[i + 2] += last;
    }
}
}

void RacingLine::Awake()
{
    spline = Get<TrackSpline>();
    if (!spline)
        spline = object().Add<TrackSpline>();
}

void RacingLine::Generate(IBaseTrack& track)
{
    m_track = &track;
    const TrackItem &first = *track.GetFirstTrackItem(), &last = *track.GetLastTrackItem();
    const float length = last.distanceFromStart + last.length - first.distanceFromStart;
    m_interval = length / std::ceil(length / resolution);
    StartGeneration();
    CompleteGeneration();
    m_trackChanged = track.TrackChanged.Subscribe([this] { StartGeneration(); });
}

void RacingLine::StartGeneration()
{
    const TrackItem* item = m_track->GetFirstTrackItem();
    if (!item)
        return;
    CompleteGeneration();
    // The oncoming lanes are for who must pass somebody. A line that cut through them would be too straight, and whoever
    // trusted its speed would leave the road in the first hairpin.
    Relaxation line{.leftBorder = item->fwdLeftBorder->GetLocalPoint(0).x + margin,
                    .rightBorder = item->fwdRightBorder->GetLocalPoint(0).x - margin,
                    .stiffness = stiffness,
                    .damping = damping,
                    .iterations = iterations};
    TrackSpline::SampleCache cache;
    // On a grid that does not move with the road's start, or the line would tremble whenever a piece goes.
    for (int i = int(std::ceil(item->distanceFromStart / m_interval)); item; ++i)
    {
        const float distance = float(i) * m_interval;
        while (item && distance > item->distanceFromStart + item->length + 0.01f)
            item = item->next;
        if (!item)
            break;
        const RoadFrame road = item->GetBasisVectors(distance - item->distanceFromStart, cache);
        line.road.push_back({road.origin, road.right});
    }
    m_generation = RunJob([line = std::move(line)] { return line.Run(); });
    constexpr int stepsToRelax = 10;           // always the same, for the race to be the same every time
    m_stepsToComplete = stepsToRelax;
}

void RacingLine::CompleteGeneration()
{
    if (!m_generation)
        return;
    const Job<std::vector<Vector3>> generation = std::exchange<Job<std::vector<Vector3>>>(m_generation, {});
    if (generation.Result().size() >= 2)
        spline->SetWorldPoints(generation.Result());
    Generated.Raise();
}

void RacingLine::FixedUpdate()
{
    if (m_generation && --m_stepsToComplete <= 0)
        CompleteGeneration();
}

void RacingLine::OnChangeWorldOrigin(Vector3 originOffset)
{
    CompleteGeneration();                      // first, since it was made for the road before the shift
    spline->OnChangeWorldOrigin(originOffset);
}
