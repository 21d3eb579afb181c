#pragma once
#include "core/OnlyDevBuildBase.h"

// Writes "Prod build 1.66.1/4" into the Text beside it, and hides until a developer's screen shows it.
class VersionInfo : public OnlyDevBuildBase
{
public:
    static const char* GetCurrentBuildType() { return "Prod"; }

private:
    void OnAwake() override;
};
