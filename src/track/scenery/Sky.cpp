/*
 * Lends the shared light settings the mesh and material of the one sky shown, and clears both when
 * that sky is disabled.
 */
#include "track/scenery/Sky.h"
#include "engine/Log.h"
#include "engine/Template.h"
#include "engine/render/Graphics.h"

DESCRIBE(Sky, FIELD(m_skyMesh), FIELD(m_skyMaterial));
TEMPLATE_COMPONENT(Sky);

static const Sky* shownSky = nullptr;

void Sky::Show() const
{
    if (shownSky != this)
        return;
    Light().skyMesh = m_skyMesh;
    Light().skyMaterial = m_skyMaterial;
}

void Sky::OnEnable()
{
    if (shownSky)
        return LogError(object().name + ": Scene could have only one Sky-component!");
    shownSky = this;
    Show();
}

void Sky::OnDisable()
{
    // A second sky, turned away in OnEnable, must not clear what the first one shows.
    if (shownSky != this)
        return;
    shownSky = nullptr;
    Light().skyMesh = nullptr;
    Light().skyMaterial = nullptr;
}
