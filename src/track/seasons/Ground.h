#pragma once
#include "track/seasons/Recipes.h"

class Mesh;
class RandomSequence;

// The ground of one piece, on both sides of its road.
class PieceGround
{
public:
    PieceGround(const SeasonRecipe& season, const PieceRecipe& piece);

    // `across` counts from the middle of the road.
    float HeightAt(float across, float z) const;
    float FloatingHeightAt(float across, float z) const;       // that of the water, where there is any
    bool IsSteepAt(float across, float z) const;
    bool IsBareAt(float across, float z) const;                // steep, paved or under water: nothing grows there
    float roadEdge() const { return m_season.road.Edge(); }

    std::shared_ptr<Mesh> MakeFelt() const;                    // without its rim
    std::shared_ptr<Mesh> MakeSeen(float step) const;          // metres from row to row
    std::shared_ptr<Mesh> MakeCliffs(RandomSequence& random) const;            // they stand before the steep ground
    std::shared_ptr<Mesh> MakeWater() const;
    std::shared_ptr<Mesh> MakeFeltWater() const;               // what cars wade on: so shallow that they stay in sight

private:
    // Columns run along the road, counted from its edge outwards; `side` is 1 on the right and -1 on the left.
    int ColumnCount() const { return int(m_columns.size()); }
    int FeltColumnCount() const { return int(m_season.groundAt.size()); }
    float JoinHeight(int column, float side) const;            // where pieces meet
    float FeatureOf(int column, float side) const;
    float ShareAt(float z) const;              // of what is the piece's own: 0 where any pieces join
    bool IsCliff(int column, float side) const;                // between this one and the one before
    Vector3 PointAt(int column, float z, float side) const;
    Vector3 RimPointAt(int column, float z, float side) const;
    Vector3 PointOnEdge(int from, int to, float z, float side) const;          // of a triangle
    const FieldRecipe* FieldAt(float across, float z) const;
    Color ColorAt(Vector3 point, Vector3 normal, float bed) const;
    Color RockAt(float height, float chance) const;
    void AddFace(Mesh& mesh, Vector3 a, Vector3 b, Vector3 c, float bed) const;
    void AddCliff(Mesh& mesh, int column, float side, RandomSequence& random) const;

    const SeasonRecipe& m_season;
    const PieceRecipe& m_piece;
    std::vector<float> m_columns;              // metres from the road's edge
    float m_seed;                              // makes its rim unlike that of other pieces
};
