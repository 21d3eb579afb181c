#pragma once
// The templates that cars of parts are made of. They are built from the car's shape when first asked for:
//
//     Prefabs/Cars/<car>/<car>                    its bare model: skeleton, and the points for the suspension
//     Prefabs/Cars/<car>/<slot>/<kit>             a piece of the body: "stock", "empty", or a file of content/Cars/Kits
//     Prefabs/Cars/<car>/Rim/<rim>                "stock", or a file of content/Cars/Rims
//     Prefabs/Cars/Shared/<type>/<name>           rims, tyres, brakes, the suspension, the shade
//     Prefabs/Police/FlashingLights_Sirens
//
// A template file at such a path is taken instead.
#include "engine/Object.h"
#include "engine/jobs/Jobs.h"

struct CarTemplates
{
    static AnyJob Prepare(const std::string& path);    // when the job is done, or there is none, Load does not wait
    static std::shared_ptr<const SceneObject> Load(const std::string& path);   // null when there is no such thing
};
