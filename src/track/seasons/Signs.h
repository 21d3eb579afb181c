#pragma once
#include "engine/render/Texture.h"
#include "track/seasons/Recipes.h"

// Clear where nothing is painted. Throws when a path is not understood.
Picture PaintSign(const SignRecipe& recipe);
