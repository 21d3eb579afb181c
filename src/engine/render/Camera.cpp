/*
 * Derives the view and projection of a camera from its lens and its object's place, and keeps the
 * list of enabled cameras. The pixel size of its part gives the aspect, which shapes the
 * projection; both point conversions use that projection, so an explicit one affects them too.
 */
#include "engine/render/Camera.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "engine/render/DrawList.h"

DESCRIBE_ENUM(ClearMode, Sky, Color, Depth, Nothing);
DESCRIBE(Camera, FIELD(fieldOfView), FIELD(nearPlane), FIELD(farPlane), FIELD(orthographicSize), FIELD(depth), FIELD(clearMode),
         FIELD(clearColor));
TEMPLATE_COMPONENT(Camera);

Signal<Camera&> Camera::beforeCull, Camera::beforeRender, Camera::afterRender;

Vector2 Camera::PartSize() const
{
    // At least one pixel each way, so Aspect has no zero to divide by.
    return glm::max(Graphics::SizeOf(target.get()) * Vector2(part.width, part.height), Vector2(1, 1));
}

float Camera::Aspect() const
{
    const Vector2 size = PartSize();
    return m_aspect > 0 ? m_aspect : size.x / size.y;
}

Matrix4 Camera::ViewMatrix() const
{
    Matrix4 flip;                                  // the one place where left-handed axes end
    flip[2][2] = -1;
    // Only position and rotation count, not scale. A point 5 m ahead gets z = -5.
    return flip * InverseOf(Pose(transform().position(), transform().rotation()));
}

Matrix4 Camera::ProjectionMatrix() const
{
    if (projection)
        return *projection;
    Matrix4 m(0);
    const float depth = farPlane - nearPlane;
    if (orthographicSize > 0)
    {
        // With a size of 5 and an aspect of 2, x = 10 lands on the edge at 1.
        m[0][0] = 1 / (orthographicSize * Aspect());
        m[1][1] = 1 / orthographicSize;
        m[2][2] = -2 / depth;
        m[3][2] = -(farPlane + nearPlane) / depth;
        m[3][3] = 1;
        return m;
    }
    m[1][1] = 1 / std::tan(fieldOfView * DegToRad / 2);
    m[0][0] = m[1][1] / Aspect();
    m[2][2] = -(farPlane + nearPlane) / depth;
    // Makes clip.w the distance along the view, so dividing by it shrinks what is far.
    m[2][3] = -1;
    m[3][2] = -2 * farPlane * nearPlane / depth;
    return m;
}

Vector3 Camera::WorldToViewport(Vector3 world) const
{
    const Vector4 seen = ViewMatrix() * Vector4(world, 1);
    const Vector4 clip = ProjectionMatrix() * seen;
    // Avoids dividing by zero for points level with the camera. Behind it w is negative in
    // perspective, which mirrors x and y; a negative z in the result tells.
    const float w = std::abs(clip.w) < 1e-6f ? 1e-6f : clip.w;
    return {clip.x / w * 0.5f + 0.5f, clip.y / w * 0.5f + 0.5f, -seen.z};
}

Vector3 Camera::ViewportToWorld(Vector3 viewport) const
{
    const Matrix4 lens = ProjectionMatrix();
    // Undoes the division by w; an orthographic view has none.
    const float w = orthographicSize > 0 ? 1 : viewport.z;
    const Vector3 local((viewport.x * 2 - 1) * w / lens[0][0], (viewport.y * 2 - 1) * w / lens[1][1], viewport.z);
    return transform().position() + transform().rotation() * local;
}

void Camera::SetReplacementShader(std::string shader, std::string tag)
{
    m_replacementShader = std::move(shader);
    m_replacementTag = std::move(tag);
}

void Camera::OnEnable()
{
    // The first measurement then only notes the position, so a move made while disabled does not
    // count as speed.
    m_wasMeasured = false;
    LiveCameras().push_back(this);
}

void Camera::OnDisable()
{
    std::erase(LiveCameras(), this);
}

Camera* Camera::Main()
{
    for (Camera* camera : LiveCameras())
        if (!camera->target && camera->part == Rect{0, 0, 1, 1})
            return camera;
    return nullptr;
}

void Camera::MeasureVelocity()
{
    const Vector3 position = transform().position();
    const float time = Time::Delta();
    if (m_wasMeasured && time > 0)
        m_velocity = (position - m_lastPosition) / time;
    m_lastPosition = position;
    m_wasMeasured = true;
}
