#pragma once
// Further things that tell of a stage or a campaign.
#include "data/records/StageRecords.h"
#include "engine/ui/layout/Binding.h"
#include "flow/widgets/Badges.h"
#include "flow/widgets/Gauges.h"

// How hard a stage is: a picture for each difficulty.
class UnifiedDifficultyImage : public SpriteArrayComponent
{
public:
    void SetImageByDifficulty(UnifiedDifficulty difficulty) { SetImageByIndex(int(difficulty)); }
    void SetImageByDifficulty(const StageDifficultyMeta& difficulty) { SetImageByDifficulty(difficulty.unifiedDifficulty); }
};

// Moves its widget aside in some kinds of races.
class UICustomizerDependingOnStageType : public Component
{
public:
    struct StageTypeOffsetMirror
    {
        StageType stageType = StageType::Race;
        Vector2 offsetPosition;                        // units
    };
    std::vector<StageTypeOffsetMirror> customizations;

    void Start() override;
};

// Its children are marks, one for each step that is done.
class CampaignProgress : public Component
{
public:
    Ref<Image> completeBadge;

    void SetProgress(int completed, int total);
    void Awake() override { SetProgress(0, 0); }
};

// The level of the part that a stage pays.
class StageCarPartRewardPreview : public Component
{
public:
    void Link(const DropItem& item);

private:
    Ref<StarsBar> m_starsBar{this, "starsBar?"};
};

// Beside a toggle: a stage's row, which can unfold its list of friends while it is chosen.
class StageItemHandler : public Component
{
public:
    void OnToggleValueChanged(bool value);
    void OnExpandButtonPressed() { m_friendList->SetActive(true); }
    void OnHideButtonPressed() { m_friendList->SetActive(false); }

    void Awake() override;

private:
    Ref<SceneObject> m_selected{this, "selected?"}, m_friendList{this, "friendList?"};
};

class RaceChainMapPositionDummy : public Component     // marks a chapter's place in a layout
{
public:
    int raceChainId = 0;
};
