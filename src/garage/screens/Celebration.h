#pragma once
// Light and paper for the moment in which a car becomes the player's. Both fill their rectangle and run on in a pause.
#include "engine/ui/Graphic.h"

// Beams that turn slowly about a glow, and fade towards the rim.
class LightRays : public Graphic
{
public:
    int rays = 14;                                     // 0: only the glow

    void Draw(Painter& painter) override;

protected:
    bool HasChanged() override { return rays > 0; }
};

// Shot from both lower corners when it is shown; it has fallen out of sight after four seconds.
class Confetti : public Graphic
{
public:
    void OnEnable() override;
    void Draw(Painter& painter) override;

protected:
    bool HasChanged() override { return true; }

private:
    double m_start = 0;                                // unscaled time
};
