/*
 * Writes build type, version and content landscape into the label, then leaves the object
 * inactive.
 */
#include "data/VersionInfo.h"
#include "data/GameVersion.h"
#include "data/updates/ContentUpdate.h"
#include "engine/Template.h"
#include "engine/ui/text/Text.h"

DESCRIBE(VersionInfo, BASE(Component));
TEMPLATE_COMPONENT(VersionInfo);

void VersionInfo::OnAwake()
{
    Text* label = object().Get<Text>();
    // Without a Text the object is left as it is, still active.
    if (!label)
        return;
    object().SetActive(false);
    label->SetText(fmt::format("{} build {}/{}", GetCurrentBuildType(), GameVersion::versionAsString(),
                               int(CDNController::currentLandscape)));
}
