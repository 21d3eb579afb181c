#pragma once
// What the car of a recorded run wears, and its stored form: a stream of objects in the format [MS-NRBF].
// Vinyl layers cannot be stored in it, so a ghost has either its car's usual ones or none.
#include <string>
#include <string_view>
#include <vector>

struct GhostLook
{
    struct Part
    {
        int place = 0;                                 // a BodyPartType or a WheelAxles
        int id = 0;

        bool operator==(const Part&) const = default;
    };

    int bodyKitId = 0;
    std::vector<Part> bodyParts, wheelTires;
    bool hasUsualVinyls = true;
    int frontRimPartId = 1;

    bool operator==(const GhostLook&) const = default;
};

std::string ObjectToByteArray(const GhostLook& look);

// Knows the few classes of a look and throws DamagedBytes for all else, since the bytes may come from another player.
GhostLook ByteArrayToObject(std::string_view bytes);
