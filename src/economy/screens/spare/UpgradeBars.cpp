/*
 * Shows an upgrade's kind as a tinted picture and its level as a row of segments, and plays a
 * group's clip twice.
 */
#include "economy/screens/spare/UpgradeBars.h"
#include "engine/Template.h"
#include "engine/ui/ClipPlayer.h"

DESCRIBE(UpgradeTypeSpriteArray, FIELD(activeColor), FIELD(inactiveColor));
TEMPLATE_COMPONENT(UpgradeTypeSpriteArray);
DESCRIBE(UpgradeLevelBar, FIELD(inactiveUpgradeLevel), FIELD(activeUpgradeLevel), FIELD(segments));
TEMPLATE_COMPONENT(UpgradeLevelBar);
DESCRIBE(UpgradeProgressBar, BASE(DiscreteProgressBar));
TEMPLATE_COMPONENT(UpgradeProgressBar);
DESCRIBE(HorizontalUpgradeGroupTemplate, STORED_AS("HorizontalUpgradeGroupTemplate"));
TEMPLATE_COMPONENT(HorizontalUpgradeGroupTemplate);

void UpgradeTypeSpriteArray::SetUpgradeTypeImage(UpgradeName kind, bool active)
{
    // Without a picture the colour is left alone too, so the old picture and its tint stay
    // matched.
    if (SpriteRef picture = UpgradeImage::PictureOf(kind))
    {
        SetImage(std::move(picture));
        SetActiveState(active);
    }
}

void UpgradeLevelBar::Init(int count, int active)
{
    if (count < 1 || active < 0 || active > count || count > int(segments.size()))
        return;
    for (int i = 0; i < int(segments.size()); ++i)
    {
        Image& segment = *segments[size_t(i)];
        segment.object().SetActive(i < count);
        // With five segments, Init(4, 2) lights the first two, shows the next two as inactive and
        // hides the fifth.
        segment.sprite = i < active ? activeUpgradeLevel : inactiveUpgradeLevel;
    }
}

void HorizontalUpgradeGroupTemplate::InitWithAnimation(float delay)
{
    // Stops an earlier run that is still waiting. Its second play would otherwise cut into the new
    // one.
    StopTasks();
    ActivateTwice(delay);
}

Task HorizontalUpgradeGroupTemplate::ActivateTwice(float delay)
{
    const Ref<ClipPlayer> clips = Get<ClipPlayer>();
    clips->Play("Activate");
    co_await Seconds(delay);
    clips->Play("Activate");
}
