#pragma once
// The line that a good driver takes: straight where it can be, near the inside of the bends. It follows a road that grows.
#include "core/FloatingOrigin.h"
#include "engine/jobs/Jobs.h"
#include "track/road/TrackSpline.h"

class IBaseTrack;

class RacingLine : public FloatingObject
{
public:
    float resolution = 30;                     // metres between its points
    float stiffness = 1;                       // how strongly it wants to be straight
    float damping = 0.1f;                      // share of its movement lost with each iteration
    float margin = 1.5f;                       // metres kept to the borders of the road
    int iterations = 500;

    Ref<TrackSpline> spline;                   // its points are those of the world
    Signal<> Generated;

    void Generate(IBaseTrack& track); // there is a line when it returns; the track must live on, or be followed by another call

    void Awake() override;
    void FixedUpdate() override;
    void OnChangeWorldOrigin(Vector3 originOffset) override;

    // Spare: spare/RacingLine.cpp
    void GenerateFromScene();                  // of the road that the scene has now, once

private:
    void StartGeneration();
    void CompleteGeneration();                 // waits if need be

    Fresh<IBaseTrack*> m_track;
    Subscription m_trackChanged;
    float m_interval = 0;                      // metres between points as it turned out
    Fresh<Job<std::vector<Vector3>>> m_generation;
    int m_stepsToComplete = 0;
};
