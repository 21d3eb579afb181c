/*
 * Describes the shared records under their stored names and tells a container's item class from
 * its first entry, or BaseMeta if that is absent or null.
 */
#include "data/shared/BaseMeta.h"
#include "engine/Describe.h"

DESCRIBE(BaseMeta, STORED_AS("SharedConfigs.BaseMeta"), FIELD(id));
DESCRIBE(SharedMetaContainer, STORED_AS("SharedConfigs.SharedMetaContainer"), BASE(BaseMeta), FIELD(m_list));

const std::type_info& SharedMetaContainer::getItemType() const
{
    const BaseMeta* first = m_list.empty() ? nullptr : m_list.front().get();
    return first ? typeid(*first) : typeid(BaseMeta);
}
