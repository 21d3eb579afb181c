#pragma once
#include "engine/ui/Graphic.h"

// A car on its way into the sunset, in flat shapes: sharp at every size, and nothing to load while everything else is loaded.
class RoadPoster : public Graphic
{
public:
    void ShowPlaceOf(std::string_view trackScene);     // "CanadaDusk" gives peaks and firs

    void Draw(Painter& painter) override;

private:
    size_t m_place = 0;
};
