#pragma once
#include "track/seasons/Recipes.h"

class Mesh;
class RandomSequence;

// The ground of one piece, on both sides of its road.
class PieceGround
{
public:
    PieceGround(const SeasonRecipe& season, const PieceRecipe& piece) : m_season(season), m_piece(piece) {}

    float HeightAt(float across, float z) const;
    bool IsSteepAt(float across, float z) const;

    std::shared_ptr<Mesh> Make() const;
    void AddRocks(Mesh& mesh, RandomSequence& random) const;   // before its cliffs
    std::shared_ptr<Mesh> MakeWater() const;

private:
    // Columns run along the road, counted from its edge outwards; `side` is 1 on the right and -1 on the left.
    int ColumnCount() const { return int(m_season.groundAt.size()); }
    float FeatureOf(int column, float side) const;
    bool IsCliff(int column, float side) const;                // between this one and the one before
    Vector3 PointAt(int column, float z, float side) const;
    Color ColorAt(int column, float z, float side) const;
    void AddBed(Mesh& mesh) const;
    void AddCliff(Mesh& mesh, int column, float side, RandomSequence& random) const;

    const SeasonRecipe& m_season;
    const PieceRecipe& m_piece;
};
