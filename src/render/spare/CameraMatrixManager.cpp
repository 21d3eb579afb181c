/*
 * Before each camera draws, hands the rows of its projection times view matrix to all shaders.
 */
#include "render/spare/CameraMatrixManager.h"

void CameraMatrixManager::Start()
{
    SetGlobalKeyword("GLOBAL_MATRIX_VP_ON", true);
    m_beforeRender = Camera::beforeRender.Subscribe([](Camera& camera) { OnCameraPreRender(camera); });
}

void CameraMatrixManager::OnCameraPreRender(const Camera& camera)
{
    // glm indexes a matrix by column, so it is transposed to make rows[row] a row.
    const Matrix4 rows = glm::transpose(camera.ProjectionMatrix() * camera.ViewMatrix());
    for (int row = 0; row < 4; ++row)
        ShaderGlobals().SetVector(PropertyName + std::to_string(row), rows[row]);
}
