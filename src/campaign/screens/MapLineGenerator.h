#pragma once
// Beside a Line: the route across a chapter's page. The same seed always gives the same one.
#include "engine/Object.h"

struct MapLineShape
{
    int steps = 1;                                     // a smooth line has 2^steps + 1 points
    Vector2 minPoint{0, 0}, maxPoint{1, 1};            // corners of the band that it stays in
    float nextStepFactor = 1;                          // how much of its sway is left after each step
    bool centerYline = false;
    float brokenFactor = 0.5f;                         // 0 to 1: how far from the middle a broken line must swing

    std::vector<Vector2> SmoothLine(int seed) const;
    std::vector<Vector2> BrokenLine(int seed, int pointCount) const;   // a zig-zag
};

class MapLineGenerator : public Component, public MapLineShape
{
public:
    const std::vector<Vector2>& GenerateLine(int seed, int chapterPoints);     // 0 points: a smooth one
};
