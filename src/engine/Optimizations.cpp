/*
 * Reads the six view planes out of the projection-times-view matrix and scales each normal to
 * length 1.
 */
#include "engine/Optimizations.h"
#include "engine/render/Camera.h"

void Optimizations::CalculateFrustumPlanes(FrustumPlanes& planes, const Camera& camera)
{
    CalculateFrustumPlanes(planes, camera.ProjectionMatrix() * camera.ViewMatrix());
}

void Optimizations::CalculateFrustumPlanes(FrustumPlanes& planes, const Matrix4& viewProjection)
{
    // GLM indexes columns, so the transpose is what makes rows[i] a row.
    const Matrix4 rows = glm::transpose(viewProjection);
    for (size_t i = 0; i < planes.size(); ++i)
    {
        const Vector4 sum = i % 2 ? rows[3] - rows[int(i / 2)] : rows[3] + rows[int(i / 2)];
        planes[i] = {Vector3(sum), sum.w};
        NormalizePlane(planes[i]);
    }
}
