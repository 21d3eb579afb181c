#pragma once
#include "engine/render/Camera.h"

// Tells all shaders which way the camera that draws just now turns the world into its picture: "_Global_MatrixVP0" to 3 are the
// rows of that matrix, and the keyword GLOBAL_MATRIX_VP_ON says that they are there.
class CameraMatrixManager : public Component
{
public:
    static constexpr const char* PropertyName = "_Global_MatrixVP";

    void Start() override;

private:
    static void OnCameraPreRender(const Camera& camera);

    Subscription m_beforeRender;
};
