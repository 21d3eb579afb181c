#pragma once
// How the player sees his nitro.
#include "driving/nitro/CarNitro.h"

class CanvasGroup;
class Image;

// The button on the screen: fills up, takes the colour of its band and glows when the band does.
class NitroButtonFiller : public Component
{
public:
    void Start() override;
    void Update() override;

private:
    void Glow();

    Ref<CanvasGroup> m_activeGlow{this, "activeGlow"};
    Ref<Image> m_fillImage{this, "fill"};
    Ref<CarNitro> m_playerCarNitro;
    Fresh<bool> m_isBlinking;
};

// The gauge: how much there is, and whether it is enough.
class NitroFiller : public Component
{
public:
    float maxFillValue = 1;
    float noAnimDeactivateAlpha = 0.5f;                // of the icon while there is too little

    void Update() override;

private:
    Ref<Image> m_fillImage{this, "fill"}, m_nitroReadyIcon{this, "ready"};
    Ref<CarNitro> m_playerCarNitro;
};
