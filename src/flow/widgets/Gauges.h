#pragma once
// Stars that are won one by one.
#include "engine/ui/Image.h"

class StarsBar : public Component
{
public:
    std::vector<Ref<SceneObject>> stars;               // left to right

    void Set(int count);
    void AnimateNext();                                // one more star drops into its place
};
