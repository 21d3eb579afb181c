/*
 * Stores a new material or mesh for the sky and calls Show after either change.
 */
#include "track/scenery/Sky.h"

void Sky::SetSkyMaterial(std::shared_ptr<const Material> material)
{
    m_skyMaterial = std::move(material);
    Show();
}

void Sky::SetSkyMesh(std::shared_ptr<const Mesh> mesh)
{
    m_skyMesh = std::move(mesh);
    Show();
}
