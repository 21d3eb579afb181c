/*
 * Swaps a wheel's spokes for a blurred cap as it spins faster. UpdateHandler turns the wheel's
 * angular speed into degrees per frame of 0.033 s, shows spokes, cap or both by it, and passes
 * BlurAt's answer to the cap's material. The material setter lives from enabling to disabling, and
 * a wheel without a cap keeps its plain spokes.
 */
#include "carmodel/effects/WheelSpinEffect.h"

namespace
{
constexpr float capAppears = 10, spokesVanish = 25;    // degrees in a frame
constexpr float quarterReached[] = {spokesVanish, 35, 80, 150};
constexpr Vector4 blurQuarters[] = {{0.5f, 0.5f, 0, 0.5f}, {0.5f, 0.5f, 0.5f, 0.5f}, {0.5f, 0.5f, 0, 0}, {0.5f, 0.5f, 0.5f, 0}};
}

WheelSpinEffect::Blur WheelSpinEffect::BlurAt(float degreesInAFrame)
{
    // At 57.5 degrees quarter is 1, for 35 to 80, and factor 0.5, half way to the next picture. It
    // stops at 2 because quarter + 1 is looked up too.
    const int quarter = degreesInAFrame < quarterReached[1] ? 0 : degreesInAFrame < quarterReached[2] ? 1 : 2;
    return {quarter, InverseLerp(quarterReached[quarter], quarterReached[quarter + 1], degreesInAFrame),
            InverseLerp(capAppears, spokesVanish, degreesInAFrame)};
}

bool WheelSpinEffect::OnEnableHandler()
{
    const SceneObject *spokes = object().FindInChildren("DiskSpokes"), *cap = object().FindInChildren("DiskCap");
    m_diskSpokes = spokes ? spokes->Get<MeshRenderer>() : nullptr;
    m_diskCap = cap ? cap->Get<MeshRenderer>() : nullptr;
    ShowDisks(true, false);
    if (!m_diskCap || !REZOWheelScript::OnEnableHandler())
        return false;
    // UpdateHandler sets these by their place in the list, 0 to 3, so the order must match.
    m_materialSetter.emplace(m_diskCap->object(), std::vector<std::string>{"_WheelST1", "_WheelST2", "_WheelFactor", "_CapAlpha"}, false);
    return true;
}

void WheelSpinEffect::OnDisableHandler()
{
    REZOWheelScript::OnDisableHandler();
    m_materialSetter.reset();
    ShowDisks(true, false);
}

// By their objects: their renderers belong to whoever hides the whole car.
void WheelSpinEffect::ShowDisks(bool spokes, bool cap)
{
    if (m_diskSpokes)
        m_diskSpokes->object().SetActive(spokes);
    if (m_diskCap)
        m_diskCap->object().SetActive(cap);
}

void WheelSpinEffect::UpdateHandler(float)
{
    const float degrees = std::abs(wheel().w()) * 0.033f * RadToDeg;
    ShowDisks(degrees < spokesVanish, degrees > capAppears);
    if (degrees < capAppears)
        return;
    const Blur blur = BlurAt(degrees);
    m_materialSetter->SetVector(0, blurQuarters[blur.quarter]);
    m_materialSetter->SetVector(1, blurQuarters[blur.quarter + 1]);
    m_materialSetter->SetFloat(2, blur.factor);
    m_materialSetter->SetFloat(3, blur.capAlpha);
}
