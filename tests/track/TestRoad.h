/*
 * Builds a road in the scene out of equally long pieces set down along z, and offers it through
 * IBaseTrack as the current track while it exists. A function given to the constructor makes a
 * piece, Grow places and links it, and the lookups use the list that Grow fills. Have one such
 * road at a time: a later one takes over the current track, and either destructor clears it.
 */
#pragma once
#include "engine/Scene.h"
#include "track/PositionOnTrack.h"
#include "track/Track.h"

// A straight road of simple pieces, 2 + 2 lanes of 3.4 m, for everything that only needs some road.
class TestRoad : public IBaseTrack
{
public:
    explicit TestRoad(int pieces = 5, float pieceLength = 100, TrackItem& (*makePiece)(float length) = MakePiece)
        : m_pieceLength(pieceLength), m_makePiece(makePiece)
    {
        for (int i = 0; i < pieces; ++i)
            Grow();
        SetCurrentTrack(this);
    }
    ~TestRoad() override { SetCurrentTrack(nullptr); }

    void Grow()                                // by one piece
    {
        TrackItem& item = m_makePiece(m_pieceLength);
        item.distanceFromStart = float(m_items.size()) * m_pieceLength;
        // Pieces are set down along z whatever their shape, so a shape that turns away, like
        // MakeBend, fits a road of one piece.
        item.transform().SetPosition({0, 0, item.distanceFromStart});
        item.OnUpdateTransform();
        item.OnAfterSpawned();
        if (!m_items.empty())
            m_items.back()->LinkNext(item);
        m_items.push_back(&item);
        // Raised last, so that a listener finds the new piece linked and in the list.
        TrackChanged.Raise();
    }

    static TrackItem& MakePiece(float pieceLength)
    {
        return MakePiece(pieceLength, [](float x, float along) { return Vector3(x, 0, along); });
    }

    // Of any shape: `place` says where a point is that lies `x` to the right of the middle.
    static TrackItem& MakePiece(float pieceLength, Vector3 (*place)(float x, float along))
    {
        SceneObject& piece = NewObject("piece");
        const auto line = [&](const char* name, float x, bool backwards = false) -> SceneObject&
        {
            SceneObject& object = NewObject(name, &piece);
            std::vector<Vector3> points;
            // A point about every 5 m: a piece of 100 m gets 20 steps and 21 points. A piece must
            // be at least 5 m long, or there would be no steps to divide by.
            const int steps = int(pieceLength / 5);
            for (int i = 0; i <= steps; ++i)
                points.push_back(place(x, pieceLength * float(backwards ? steps - i : i) / float(steps)));
            object.Add<TrackSpline>().SetLocalPoints(points);
            return object;
        };
        line("trackspline", 0);
        line("fwd_left_border", 0.2f);
        line("fwd_right_border", 7);
        line("inv_left_border", -7);
        line("inv_right_border", -0.2f);
        for (int k = 1; k <= 2; ++k)
        {
            // The middle of a lane, 1.9 or 5.3 m out; the oncoming lanes mirror it and have their
            // points in reverse order.
            const float x = 0.2f + 3.4f * (float(k) - 0.5f);
            line(k == 1 ? "lane_f_1" : "lane_f_2", x).Add<TrackLane>();
            line(k == 1 ? "lane_r_1" : "lane_r_2", -x, true).Add<TrackLane>();
        }
        NewObject("connect_point", &piece).transform().SetLocalPosition({0, 0, pieceLength});
        piece.Add<TrackItemGenParams>();
        TrackItem& item = piece.Add<TrackItem>();
        item.CreateFromGenParams();
        return item;
    }

    std::optional<float> length() const override { return m_items.back()->distanceFromStart + m_items.back()->length; }
    bool Init(const StageMetaVask&, const TrackCustomData*) override { return true; }
    void Cleanup() override {}
    TrackItem* GetFirstTrackItem() const override { return m_items.front(); }
    TrackItem* GetLastTrackItem() const override { return m_items.back(); }
    // Among the pieces that have the point beside them, takes the one whose line is nearest; the
    // earlier wins a tie. `across` doubles as the best so far and is read once there is a nearest.
    // `along` counts from the start of that piece, not of the road. If no piece fits, the result
    // is null and both are left as they were.
    TrackItem* GetNearestTrackItem(Vector3 point, float& along, float& across) const override
    {
        TrackItem* nearest = nullptr;
        for (TrackItem* item : m_items)
        {
            const TrackSpline::ProjectedPoint p = item->trackSpline->ProjectPoint(point);
            if (p.projection != TrackSpline::Projection::Inside || (nearest && std::abs(p.across) >= std::abs(across)))
                continue;
            nearest = item;
            along = p.along;
            across = p.across;
        }
        return nearest;
    }
    bool CanSpawnObject(const TrackItem&, LevelObjectCategoryType, Vector3) const override { return true; }
    bool IsSupportSpeedMap() const override { return true; }

private:
    float m_pieceLength;
    TrackItem& (*m_makePiece)(float length);
    std::vector<TrackItem*> m_items;
};
