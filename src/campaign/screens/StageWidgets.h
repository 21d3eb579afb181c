#pragma once
// What tells of a stage or a campaign, on any screen. Each binds the widgets that its layout has and does without the others.
// Their styles are in Layouts/campaign/Styles.json.
#include "data/records/StageRecords.h"
#include "engine/ui/layout/Binding.h"
#include "flow/widgets/Badges.h"

class StageMetaWrapper;
class UpgradeService;

class StageTypeImage : public SpriteArrayComponent     // style "stageEmblem"
{
public:
    void Set(StageType stageType);
};

// A kind of stage, by its name or by what it is about.
class StageDetails : public Component
{
public:
    StageTypeInfo type = StageTypeInfo::Caption;

    void Set(StageType stageType);
    void Set(std::string_view headerText, StageType stageType);
    void SetActive(bool value) { object().SetActive(value); }

private:
    Ref<TextBadge> m_headerBadge{this, "headerBadge?"};
    Ref<Text> m_detailsText{this, "detailsText?"};     // without it, the first text
    Ref<StageTypeImage> m_cover{this, "cover?"};
};

// The car's rating against the stage's, and how hard that makes it. Style "ratingComparison".
class CarAndStageRatingComparisionView : public Component
{
public:
    void Link(int carId, int stageRating, RatingComparasionViewType viewType);
    void Link(int carId, int stageRating, UpgradeService& upgradeService, RatingComparasionViewType viewType);
    void SetView(RatingComparasionViewType viewType);

private:
    Ref<SceneObject> m_comparasionDetails{this, "comparasionDetails?"};
    Ref<Text> m_ratingValue{this, "ratingValue?"}, m_ratingValue2{this, "ratingValue2?"};
    Ref<Text> m_stageRatingValue{this, "stageRatingValue?"};
    Ref<TextBadge> m_difficultyBadge{this, "difficultyBadge?"};
    Ref<Image> m_difficultyBackround{this, "difficultyBackround?"};
};

// Beside a text: what it takes to win.
class RaceTargetPreviewPanel : public Component
{
public:
    void Link(const StageMetaVask& stage);
};

// What the story says about a stage, and in which chapter.
class GameStoryPreviewPanel : public Component
{
public:
    void Link(const StageMetaWrapper& race);

private:
    Ref<Image> m_backImage{this, "backImage?"};
    Ref<Text> m_captionText{this, "captionText?"}, m_storyText{this, "storyText?"};
};

// Beside an image: one step of a row, before the player, at him or behind him.
class UIProgressStateImage : public Component
{
public:
    enum class ImageProgressState : int { Completed, Current, Locked };
    SpriteRef completedSprite, currentSprite, lockedSprite;

    void Link(int index, int playerIndex);
    void SetState(ImageProgressState state);
};

// Beside an image: the cup for a place. Style "finishCup".
class RaceChainCupBadgeImage : public Component
{
public:
    SpriteRef goldCup, silverCup, bronzeCup;

    void SetCupBadgeBasedOnStoredData(int finishRank);
};
