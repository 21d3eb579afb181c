/*
 * Spawns the object on first becoming visible, if allowed; later calls only switch it on or off.
 */
#include "track/ObjectRandomView.h"

void ObjectRandomView::SetVisible(bool visible, bool force)
{
    if (visible == m_isVisible && !force)
        return;
    if (visible && std::exchange(m_canBeSpawn, false))
        SpawnObject();
    if (m_spawnedObj)
        m_spawnedObj->SetActive(visible);
    m_isVisible = visible;
}
