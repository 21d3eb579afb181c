#pragma once
#include "engine/render/Texture.h"
#include "track/seasons/Recipes.h"

// The road from edge to edge and from one end of a piece to the other, with its markings and its wear. Its pixels are much
// longer than wide, as the driver sees it: so lines stay sharp near him and calm far away.
Picture PaintAsphalt(const RoadRecipe& road, const Color& dust);
