/*
 * Loads the shape of a car by its name and returns it when its outlines are complete enough to
 * build a body from. The lists of DESCRIBE name the fields and values of the shape's types. A file
 * that has `like` is merged with the car it names before the check, so it needs no outlines of its
 * own.
 */
#include "carmodel/CarShape.h"
#include "engine/Resources.h"

DESCRIBE_ENUM(Coat, Paint, Shade, Seam, Black, Plastic, Grey, Rubber, Steel, Chrome, White, Yellow, Blue, Leather, Glass,
              ClearGlass, Seat, Jacket, Face, Hair, Lens, Lamp, Amber, RedLens, StopLamp, RedLamp, BlueLamp);
DESCRIBE_ENUM(CarView, Side, Top, Nose, Tail);
DESCRIBE(CarMark, FIELD(on), FIELD(is), FIELD(outline), FIELD(line), FIELD(box), FIELD(text), FIELD(round), FIELD(width),
         FIELD(frame), FIELD(reach), FIELD(skip), FIELD(count), FIELD(step), FIELD(color), FIELD(onlyLit));
DESCRIBE(CarExtra, FIELD(is), FIELD(at), FIELD(size), FIELD(outline), FIELD(turn), FIELD(single), FIELD(marked), FIELD(far));
DESCRIBE(CarEnd, FIELD(sweep), FIELD(corner), FIELD(profile), FIELD(edge), FIELD(lip), FIELD(lipIs), FIELD(lamp), FIELD(plate));
DESCRIBE(CarCabin, FIELD(rearGlass), FIELD(roofRear), FIELD(roofFront), FIELD(windscreen), FIELD(roofWidth), FIELD(rearWidth),
         FIELD(arc), FIELD(sweep), FIELD(sideGlass), FIELD(glassMargin), FIELD(rearWindow), FIELD(pillars), FIELD(seats));
DESCRIBE(CarRim, FIELD(spokes), FIELD(spokeWidth), FIELD(fork), FIELD(size), FIELD(color), FIELD(hubFork), FIELD(twist), FIELD(hub),
         FIELD(lip), FIELD(dish), FIELD(concave), FIELD(lipColor));
DESCRIBE(CarShape, FIELD(like), FIELD(words), FIELD(vinylLayers),
         FIELD(wheelbase), FIELD(frontOverhang), FIELD(rearOverhang), FIELD(width), FIELD(clearance), FIELD(roof),
         FIELD(wheelRadius), FIELD(wheelWidth), FIELD(top), FIELD(plan), FIELD(shoulder), FIELD(tuck), FIELD(hollow),
         FIELD(flare), FIELD(bulge), FIELD(nose), FIELD(tail), FIELD(cabin), FIELD(rim), FIELD(doors), FIELD(mirror),
         FIELD(exhausts), FIELD(plate), FIELD(revCounter), FIELD(speedometer), FIELD(marks), FIELD(extras),
         FIELD(drivable), FIELD(police));

// Starts from a copy of the original and takes over vinyls, plate and words; anything else in
// `local` is dropped. An empty plate leaves the original's.
static std::shared_ptr<const CarShape> Reworded(const CarShape& original, const CarShape& local)
{
    const auto shape = std::make_shared<CarShape>(original);
    shape->like = local.like;
    shape->vinylLayers = local.vinylLayers;
    if (!local.plate.empty())
        shape->plate = local.plate;
    // A mark's whole text must equal the key: "POLICE" is replaced, "POLICE 7" is not.
    for (CarMark& mark : shape->marks)
        if (const auto word = local.words.find(mark.text); word != local.words.end())
            mark.text = word->second;
    return shape;
}

std::shared_ptr<const CarShape> LoadCarShape(std::string_view name)
{
    const std::string path = "Cars/" + std::string(name);
    std::shared_ptr<const CarShape> shape = LoadResource<CarShape>(path);
    // The original is read as it stands, so a `like` of its own is not followed. If it can't be
    // loaded, the file is judged by its own outlines below.
    if (shape && !shape->like.empty())
        if (const auto original = LoadResource<CarShape>("Cars/" + shape->like))
            shape = LoadOnce<CarShape>(path + "/reworded", [&](std::string_view) { return Reworded(*original, *shape); });
    // Two points are the least that make a line, and an end's profile has exactly five.
    const bool isWhole = shape && shape->top.size() >= 2 && shape->plan.size() >= 2 && shape->nose.profile.size() == 5 &&
                         shape->tail.profile.size() == 5;
    return isWhole ? shape : nullptr;
}
