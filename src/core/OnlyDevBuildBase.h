#pragma once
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
