#pragma once
// What all cars of a kind share. It is made when the first of them is, and kept until MakeRoom.
#include "engine/jobs/Jobs.h"
#include <memory>
#include <set>
#include <string>

class CarFaces;
class CarSkin;
class Material;
class Mesh;
struct CarShape;

struct CarResources
{
    std::shared_ptr<const Mesh> body, farBody, tinyBody, wheel, lampGlow, shadow;
    std::shared_ptr<const CarSkin> skin;
    std::shared_ptr<const Material> material;  // wears the skin; one for body and wheels

    // For cars of parts
    std::shared_ptr<const CarFaces> faces;     // of the stock body, each with its slot
    std::shared_ptr<const Material> partsMaterial, lampMaterial;
};

struct CarResourceProvider
{
    static const CarResources& Get(const std::string& name, const CarShape& shape);

    // Begins to paint the skin in the background. When the job is done, or there is none, Get does not wait.
    static AnyJob Prepare(const std::string& name, const CarShape& shape);
    static bool IsReady(const std::string& name);      // Get has nothing left to do

    // Before a race and after a visit to the garage: forgets the others, unless they are few. A skin takes up to 20 MB;
    // cars that still wear one keep it.
    static void MakeRoom(const std::set<std::string>& needed);
};
