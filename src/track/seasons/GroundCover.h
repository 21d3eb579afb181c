#pragma once
// What is too small or too long to be a thing: it follows the ground, and is bent with it.
#include "track/seasons/Ground.h"

void AddGrass(Mesh& mesh, const GrassRecipe& grass, const PieceGround& ground, RandomSequence& random);
void AddStrips(Mesh& mesh, const StripRecipe& strip, const PieceGround& ground, RandomSequence& random);
std::shared_ptr<Mesh> MakeFeltStrip(const StripRecipe& strip, const PieceGround& ground, float side);     // the first of them
