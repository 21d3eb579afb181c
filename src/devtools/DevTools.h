#pragma once
// What the rest of the game may ask of the aids for developers.
#include "engine/Object.h"

// Players never see an object that has one of these.
class OnlyDevBuildBase : public Component
{
public:
    static inline bool isDevBuild = false;

    void Awake() final
    {
        if (isDevBuild)
            OnAwake();
        else
            object().SetActive(false);
    }

protected:
    virtual void OnAwake() {}
};
