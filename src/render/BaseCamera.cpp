/*
 * Gives a view its camera and its car, and lends that camera the view's own field of view and near
 * plane. SetCamera notes the camera's values before they are overridden, so that ResetCamera can
 * put them back.
 */
#include "render/BaseCamera.h"
#include "engine/Time.h"

void BaseCamera::SetCamera(Camera* camera)
{
    m_camera = camera;
    if (!camera)
        return;
    m_initialFieldOfView = camera->fieldOfView;
    m_initialNearClipPlane = camera->nearPlane;
    // A view that was enabled before it got a camera catches up on its overrides here.
    if (isActiveAndEnabled())
        OverrideCamera();
}

void BaseCamera::SetTarget(Car* target)
{
    m_target = target;
    m_anchor = target && !anchorTag.empty() ? target->object().FindInChildrenByTag(anchorTag) : nullptr;
    // A car without the tagged part is followed by its own object.
    if (target && !m_anchor)
        m_anchor = target->object();
}

void BaseCamera::LateUpdate()
{
    if (m_target && m_anchor)
        Follow(Time::Delta());
}

void BaseCamera::OverrideCamera()
{
    if (m_camera && fieldOfViewOverride != 0)
        m_camera->fieldOfView = fieldOfViewOverride;
    if (m_camera && nearClipPlaneOverride != 0)
        m_camera->nearPlane = nearClipPlaneOverride;
}

void BaseCamera::ResetCamera()
{
    if (!m_camera)
        return;
    m_camera->fieldOfView = m_initialFieldOfView;
    m_camera->nearPlane = m_initialNearClipPlane;
}
