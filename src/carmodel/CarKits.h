#pragma once
// Body kits. A kit is a recipe, content/Cars/Kits/<name>.json, that fits every car: the car's own panels stay as they are, and
// what the kit adds grows out of them, so any part of one kit meets any part of another. Metres.
#include "carmodel/CarFaces.h"

struct CarKit
{
    // Hangs from the lower edge of the nose, the tail or the sills.
    struct Apron
    {
        float height = 0.05f;                  // where it leaves the panel, above that edge
        float drop = 0.04f, reach = 0.04f;     // down and out
        float blade = 0.02f;                   // a black plate that stands out below it
        Coat is = Coat::Paint;
        int fins = 0;                          // on each side: flicks on the nose, a diffuser below the tail, blades on the sills
    };

    // Rises out of the bonnet or the roof and ends in an opening: a scoop, a louvre, or a fin when it is thin.
    struct Scoop
    {
        float from = 0, to = 1;                // where it begins and where it opens: 0 is the panel's rear edge, 1 its front
        float x = 0;                           // of its middle; one off the car's middle is there twice
        float width = 0.3f, height = 0.05f;
        Coat is = Coat::Paint;
        int count = 1;
        float step = 0;                        // to the next, as `from`
    };

    // On the boot, or on the end of the roof where there is no boot.
    struct Wing
    {
        Vector2 ducktail;                      // how far it stands back and up; nothing: none
        float rise = 0;                        // of a wing on stays; 0: none
        float chord = 0.3f, span = 0.95f;      // the span is a share of the car's width
        Coat is = Coat::Black, platesAre = Coat::Paint;
    };

    struct Pipes
    {
        int count = 1;                         // on each side
        float radius = 0.055f, standsOut = 0.03f;
        Coat is = Coat::Steel;
    };

    float arches = 0;                          // how much wider the wheel arches are, on each side
    Apron nose, tail, sills;
    std::vector<Scoop> bonnet, roof;
    Wing wing;
    Pipes pipes;
    Vector2 mirrorScale{1, 1};
    Coat mirrorsAre = Coat::Paint;
};

std::shared_ptr<const CarKit> LoadCarKit(const std::string& name);         // null for "stock" and "empty"

// The faces of one slot. body: all of the stock car. Without a kit they are the stock ones.
CarFaces BuildCarPart(const CarShape& shape, const CarFaces& body, BodyPartType slot, const CarKit* kit);

std::vector<Vector3> PipeEndsOf(const CarShape& shape, const CarKit* kit); // of the exhausts on the right side
Vector3 PartPointOf(const CarShape& shape, BodyPartType slot);     // where to point at it, on the right side
