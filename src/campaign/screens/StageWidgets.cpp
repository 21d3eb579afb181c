/*
 * Turns the facts of a stage, a chapter or a finish into texts, sprites and colours on the widgets
 * that a layout has. Callers hand in plain values or a wrapper and the widgets do not hold on to
 * them, so a change shows only after another Link or Set. The rating view works in two steps: Link
 * fills in the numbers and the difficulty, then SetView decides which parts are seen.
 */
#include "campaign/screens/StageWidgets.h"
#include "campaign/StageMetaWrapper.h"
#include "campaign/StageUtils.h"
#include "core/Service.h"
#include "data/rules/StageRules.h"
#include "data/texts/LocDB.h"
#include "economy/upgrades/UpgradeService.h"
#include "engine/Template.h"
#include "flow/UIUtils.h"
#include "race/Race.h"

DESCRIBE(StageTypeImage, STORED_AS("StageTypeImage"));
TEMPLATE_COMPONENT(StageTypeImage);
DESCRIBE(StageDetails, FIELD(type));
TEMPLATE_COMPONENT(StageDetails);
DESCRIBE(CarAndStageRatingComparisionView, BASE(Component));
TEMPLATE_COMPONENT(CarAndStageRatingComparisionView);
DESCRIBE(RaceTargetPreviewPanel, BASE(Component));
TEMPLATE_COMPONENT(RaceTargetPreviewPanel);
DESCRIBE(GameStoryPreviewPanel, BASE(Component));
TEMPLATE_COMPONENT(GameStoryPreviewPanel);
DESCRIBE(UIProgressStateImage, FIELD(completedSprite), FIELD(currentSprite), FIELD(lockedSprite));
TEMPLATE_COMPONENT(UIProgressStateImage);
DESCRIBE(RaceChainCupBadgeImage, FIELD(goldCup), FIELD(silverCup), FIELD(bronzeCup));
TEMPLATE_COMPONENT(RaceChainCupBadgeImage);

void StageTypeImage::Set(StageType stageType)
{
    // The text of the enum value is also the name of the sprite, so an emblem has to be called the
    // same; None clears the image.
    SetImage(stageType == StageType::None ? nullptr : ResourcesUtils::LoadSprite("Art/Emblems/" + ToString(stageType)));
}

void StageDetails::Set(StageType stageType)
{
    if (Text* text = m_detailsText ? m_detailsText.get() : object().GetInChildren<Text>(true))
        UIUtils::SetTextLocTag(*text, StageUtils::GetStageTypeInfoTag(stageType, type));
    if (m_cover)
        m_cover->Set(stageType);
}

void StageDetails::Set(std::string_view headerText, StageType stageType)
{
    if (m_headerBadge)
        m_headerBadge->Set(headerText);
    Set(stageType);
}

void CarAndStageRatingComparisionView::Link(int carId, int stageRating, RatingComparasionViewType viewType)
{
    Link(carId, stageRating, Service<UpgradeService>(), viewType);
}

void CarAndStageRatingComparisionView::Link(int carId, int stageRating, UpgradeService& upgradeService,
                                            RatingComparasionViewType viewType)
{
    const int carRating = upgradeService.GetOveralCarRating(carId);
    m_ratingValue->SetText(std::to_string(carRating));
    m_ratingValue2->SetText(std::to_string(carRating));
    m_stageRatingValue->SetText(std::to_string(stageRating));
    // View types below Full double as the difficulty to show, by their number. From Full on, -1 is
    // passed, as none is fixed.
    const int fixedDifficulty = viewType < RatingComparasionViewType::Full ? int(viewType) : -1;
    // Without a difficulty the badge and the colour keep what they had.
    if (const StageDifficultyMeta* difficulty = GetDifficulty(carRating, stageRating, fixedDifficulty))
    {
        if (m_difficultyBadge)
            m_difficultyBadge->Set(difficulty->GetLocDifficulty());
        m_difficultyBackround->SetColor(difficulty->color);
    }
    SetView(viewType);
}

void CarAndStageRatingComparisionView::SetView(RatingComparasionViewType viewType)
{
    using View = RatingComparasionViewType;
    // None hides the whole widget. A later Link can bring it back, since it ends in SetView.
    object().SetActive(viewType != View::None);
    m_comparasionDetails->SetActive(viewType == View::Full);
    if (m_difficultyBadge)
        m_difficultyBadge->SetActive(viewType != View::None && viewType != View::OnlyRating);
}

void RaceTargetPreviewPanel::Link(const StageMetaVask& stage)
{
    if (Text* text = object().GetInChildren<Text>(true))
        text->SetText(StageUtils::GetStageTarget(stage.stageType));
}

void GameStoryPreviewPanel::Link(const StageMetaWrapper& race)
{
    // Chapter 5002 and order 3 give #common_stage_description_CH5002_3.
    m_storyText->SetText(LocDB::Get(fmt::format("#common_stage_description_CH{}_{}", race.raceChainId(), race.orderInView)));
    const RaceChainMetaVask* chapter = BaseModel::GetById<RaceChainMetaVask>(race.raceChainId());
    // The story's text is set by now; only the caption and the picture stay as they were.
    if (!chapter)
        return;
    m_captionText->SetText(LocDB::Get(chapter->name));
    if (m_backImage)
        m_backImage->sprite = chapter->mapFoneName.empty() ? nullptr : ResourcesUtils::GetChapterFoneBanner(chapter->mapFoneName);
}

void UIProgressStateImage::Link(int index, int playerIndex)
{
    using State = ImageProgressState;
    // With the player at 2, steps 0 and 1 are completed, 2 is current and 3 is locked.
    SetState(index < playerIndex ? State::Completed : index == playerIndex ? State::Current : State::Locked);
}

void UIProgressStateImage::SetState(ImageProgressState state)
{
    // The sprites stand in the order of the enum, whose value is the index. A new state needs a
    // sprite at its place, or at() throws.
    if (Image* image = Get<Image>())
        image->sprite = std::array{completedSprite, currentSprite, lockedSprite}.at(size_t(state));
}

void RaceChainCupBadgeImage::SetCupBadgeBasedOnStoredData(int finishRank)
{
    Image& image = *Get<Image>();
    // A rank outside 1 to 3 has no cup, and the image is then switched off rather than left on
    // without a sprite. The component needs an Image beside it.
    image.sprite = finishRank == 1 ? goldCup : finishRank == 2 ? silverCup : finishRank == 3 ? bronzeCup : nullptr;
    image.SetEnabled(image.sprite != nullptr);
}
