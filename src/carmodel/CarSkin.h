#pragma once
// The picture that a car wears: the car seen from the side, from above and from both ends, and its round things. Each triangle
// takes the view that it faces most. A mark is drawn into all views that see it, so a lamp can reach around a corner.
#include "carmodel/CarFaces.h"
#include "engine/ui/text/Fonts.h"

class Mesh;

struct CarSkinPictures
{
    Picture colors;                            // a: how much of the car's own colour is added
    Picture finish;                            // half as fine. r: gloss, g: glows, b: glows when braking, a: glass
    Picture lamps;                             // as fine, of drivable cars. r: driving lights, g: stop, b: reversing, a: indicators
};

class CarSkin
{
public:
    CarSkin(const CarShape& shape, CarFaces body);                 // main thread: it sets the lettering

    // Its first uvs are of the skin, where both sides share their texels; its second of the livery, where they do not.
    // plain: the coats go into the colours of the vertices, for a material without the skin.
    std::shared_ptr<Mesh> MakeMesh(const CarFaces& faces, bool plain = false) const;
    CarFaces FacesWithLamps(bool inFront) const;
    CarSkinPictures Paint() const;                                 // too slow for a frame; on any thread

private:
    struct Area                                // of one view in the picture
    {
        Vector2 from;                          // the point of the view at its lower left
        float scale = 0;                       // texels a metre; 0: this car has no such view
        int x = 0, y = 0, width = 0, height = 0;

        Vector2 Texel(Vector2 point) const { return (point - from) * scale; }
        Vector2 Point(int column, int row) const { return from + Vector2(float(column) + 0.5f, float(row) + 0.5f) / scale; }
    };
    struct Mark : CarMark
    {
        GlyphPicture lettering;
        float letterScale = 0;                 // its pixels a metre
    };

    void LayOut(bool isFine, bool hasLeftSide);
    void AddMark(const CarMark& mark);
    Color32 ColorOf(Coat coat) const;
    CarView ViewOf(const CarFace& face) const;
    Vector2 UvOf(const CarFace& face, const CarCorner& corner) const;
    Vector2 LiveryUvOf(const CarFace& face, Vector3 point) const;
    std::vector<float> DepthsOf(CarView view) const;
    std::pair<Vector2, Vector2> TexelsOf(const Mark& mark, CarView view, float deepest, float nearest) const;
    void Draw(const Mark& mark, CarView view, const std::vector<float>& depths, CarSkinPictures& pictures) const;
    const Area& AreaOf(CarView view) const { return m_areas[size_t(view)]; }

    CarFaces m_body;
    Vector3 m_min, m_max;                      // of the body
    std::vector<Mark> m_marks;
    Area m_areas[size_t(CarView::Count)];
    int m_width = 0, m_height = 0;
    bool m_isDrivable = false;
    Color32 m_jacket;                          // of who drives it
};

// For CarTrim.glsl: the coats are the colours of the vertices, and their gloss is the alpha.
std::shared_ptr<Mesh> MakePlainMesh(const CarFaces& faces, const Color& paint = {});
