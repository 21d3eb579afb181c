/*
 * Measures how a curve bends, mostly by finite differences on its x and z as functions of the
 * share of its length. Callers pass metres, which are divided by the length first.
 */
#include "track/level/CurveFunctions.h"

namespace LimitedTrack
{
float CurveMeasures::GetUnitLengthXZ() const
{
    return FiniteCurvature::UnitLengthXZ(Along(0), Along(2), 0.001f, measureStep) / m_curve.length();
}

float CurveMeasures::GetConnectionAngleXZ(float stepBack) const
{
    // The frame's third row is its forward direction. With x equal to z the angle is 45 degrees,
    // to whichever side it turns.
    const Vector4 ahead = m_curve.FrameAt({0, 0, m_curve.length() - stepBack})[2];
    return std::abs(std::atan2(ahead.x, ahead.z)) * RadToDeg;
}

float CurveMeasures::GetCurvatureXZ(float z) const
{
    return FiniteCurvature::CurvatureXZ(Along(0), Along(2), z / m_curve.length(), measureStep);
}

float CurveMeasures::GetNormalizedCurvatureXZ(float z) const
{
    float most = std::abs(GetCurvatureXZ(z));
    // The half step of slack keeps rounding in the repeated sum from losing the last sample.
    // Starting from the value at z itself keeps the result between -1 and 1.
    for (float at = 0; at < m_curve.length() + sampleStep / 2; at += sampleStep)
        most = std::max(most, std::abs(GetCurvatureXZ(at)));
    return most > 0 ? GetCurvatureXZ(z) / most : 0;
}

bool CurveMeasures::IsConstantCurvature() const
{
    for (float z = 0; z < m_curve.length() + sampleStep / 2; z += sampleStep)
        if (GetCurvature(z) < 0.95f * m_mostCurvature)         // differences of floats are no finer
            return false;
    return true;
}
}
