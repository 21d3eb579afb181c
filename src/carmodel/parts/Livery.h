#pragma once
// The vinyls of one car, baked into pictures that its paint wears. No vinyls are baked yet: it has no picture, and is never
// out of date.
#include "data/records/TypeID.h"
#include <memory>
#include <vector>

class RenderTexture;

class Livery
{
public:
    // The first is for the body, laid out as CarSkin::LiveryUvOf says, with colours multiplied by alpha. Others are for glass.
    std::vector<std::shared_ptr<RenderTexture>> textureArray;
    bool onlyRequestsMode = false;             // parts are still coming: baking now would be in vain

    void Invalidate(TypeID) {}                 // that part has a new shape
    bool IsValidByModificationTime() const { return true; }        // baked since the last change; new parts wait for it
    bool IsBaked() const { return true; }      // and no picture is lost
};
