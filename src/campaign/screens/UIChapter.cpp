/*
 * Builds a chapter's page when it is first activated, and tells of one of its races below the
 * line. Prepare only notes the chapter; Activate then runs InitChapterContent, where InitPoints
 * must go first, because the heading and the suggestion read the points and the m_isLocked that it
 * leaves behind. ShowStage puts a stage into words through ShowRace, which remembers the control
 * it belongs to, and OnBriefClicked passes a click on the words to that control. OnClicked selects
 * the race of a point.
 */
#include "campaign/screens/UIChapter.h"
#include "campaign/StageMetaWrapper.h"
#include "campaign/StageUtils.h"
#include "campaign/model/CampaignModel.h"
#include "data/texts/LocDB.h"
#include "engine/Hash.h"
#include "engine/Log.h"
#include "engine/Template.h"
#include "engine/ui/layout/LayoutFile.h"
#include "engine/ui/layout/LayoutGroups.h"
#include "raceui/preview/RaceCarChoice.h"

DESCRIBE(UIChapter, FIELD(fallbackFoneColor));
TEMPLATE_COMPONENT(UIChapter);
HANDLERS(UIChapter, HANDLER(OnBriefClicked));

std::vector<UIChapter::Stages> UIChapter::GetChapterPoints(const Stages& stages)
{
    std::vector<Stages> points;
    for (const StageMetaVask* stage : stages)
    {
        // Bosses 0, 0, 7, 7, 0, 7 make five points, since only the two 7s side by side join.
        // points.back() is not empty here, because each point gets a stage as soon as it is added.
        if (stage->bossId < 1 || points.empty() || points.back().back()->bossId != stage->bossId)
            points.emplace_back();
        points.back().push_back(stage);
    }
    return points;
}

std::vector<int> UIChapter::SpreadOnLine(int pointCount, int linePoints)
{
    if (linePoints < pointCount)
        LogError(fmt::format("To few points in line, need: {} but exist: {}", pointCount, linePoints));
    std::vector<int> indexes;
    float along = 0;
    // 4 points on a line of 9 step by 9 / 3 = 3 and land on 0, 3 and 6; the last is then put on
    // the end, 8. On a line of only 3 they step by 1 and share the end: 0, 1, 2, 2. A single point
    // skips the loop, and with it a division by zero, and sits at the end.
    for (int i = 0; i + 1 < pointCount; ++i)
    {
        indexes.push_back(std::min(int(along), linePoints - 1));
        along += linePoints <= pointCount ? 1 : float(linePoints) / float(pointCount - 1);
    }
    if (pointCount > 0)
        indexes.push_back(linePoints - 1);
    return indexes;
}

void UIChapter::Prepare(const RaceChainMetaVask& raceChain)
{
    // Kept by address, so the chapter's data has to live as long as the page uses it.
    m_chapterChain = &raceChain;
    m_isBuilt = false;
    // The map's samples find a page by this name.
    object().name = fmt::format("Chapter:{}", raceChain.id());
}

void UIChapter::Activate()
{
    m_body->SetActive(true);
    if (!std::exchange(m_isBuilt, true))
        InitChapterContent();
}

void UIChapter::InitChapterContent()
{
    InitPoints();
    ShowHeading();
    ShowBoss();
    m_mapFone->sprite = m_chapterChain->mapFoneName.empty() ? nullptr : ResourcesUtils::GetChapterFone(m_chapterChain->mapFoneName);
    m_mapFone->SetColor(m_mapFone->sprite ? Color() : fallbackFoneColor);
    m_story->object().SetActive(!m_points.empty());
    // Only the order of the children changes; m_points still runs along the line.
    if (const UIRacePoint* point = SuggestedPoint())
        point->object().SetSiblingIndex(0);            // the focus enters a page at its first control
    ShowSuggestedStage();
}

void UIChapter::InitPoints()
{
    const std::vector<Stages> points = GetChapterPoints(ChapterManager::GetChainStageList(chapterId()));
    // The name is the seed, so a chapter keeps its line from one visit to the next, and renaming
    // it changes the seed.
    const std::vector<Vector2>& line = m_lineGenerator->GenerateLine(int(TextHash(m_chapterChain->name)), 0);
    const std::vector<int> places = SpreadOnLine(int(points.size()), int(line.size()));
    for (; m_points.size() > points.size(); m_points.pop_back())
        DestroyNow(m_points.back()->object());
    while (m_points.size() < points.size())
        m_points.emplace_back(NewWidget("racePoint", *m_pointsRoot).Get<UIRacePoint>());

    size_t reached = 0;                                // points before the first locked one
    for (size_t i = 0; i < points.size(); ++i)
    {
        m_points[i]->Link(*this, points[i], i % 2 == 1);
        m_points[i]->SetPosition(line[size_t(places[i])]);
        // Grows only while the row is unbroken: open, open, locked, open gives 2.
        reached += reached == i && m_points[i]->state() != UIRacePoint::State::Locked;
    }
    UpdateLayouts();                                   // titles are as wide as their words
    // A pass of its own, since a point is handed both neighbours, and these must be linked and
    // laid out by then.
    for (size_t i = 0; i < m_points.size(); ++i)
        m_points[i]->MakeRoomForTitle(i > 0 ? m_points[i - 1].get() : nullptr, i + 1 < m_points.size() ? m_points[i + 1].get() : nullptr);
    m_isLocked = reached == 0;
    // With places 0, 3, 6, 8 and 2 points reached, it takes the line's points 0 to 3. The test for
    // a locked chapter keeps reached - 1 from wrapping round at zero.
    m_completeLine->SetPoints({line.begin(), line.begin() + (m_isLocked ? 0 : places[reached - 1] + 1)});
}

void UIChapter::ShowHeading()
{
    const RaceChainMetaVask& chapter = *m_chapterChain;
    const CampaignModel* campaign = ChapterManager::GetCampaign(chapter.campaignId);
    m_heading->Set(FormatText(LocDB::Get("#map_chapter_of"), CampaignsIds::ChapterIdToOrderInCampaign(chapter.id()),
                              campaign ? campaign->chaptersCount() : 1), LocDB::Get(chapter.name));
    m_chapterCarClass->Set(FormatText(LocDB::Get("#map_up_to_class"), int(chapter.maxCarClass)));
    // A list of allowed cars takes the place of the class.
    m_chapterCarClass->SetActive(chapter.onlyCarIds.empty() && chapter.maxCarClass != CarClass::None);
    m_carsPanel->Link(chapter.onlyCarIds);

    const std::string awaited = GetLockedReasonLocId(chapter.unlock, GetChapterCurrentLockType(chapter));
    m_chapterLock->Set(awaited.empty() ? "" : FormatText(LocDB::Get("#map_opens_after"), LocDB::Get(awaited)));
    m_chapterLock->SetActive(m_isLocked && !awaited.empty());
}

void UIChapter::ShowBoss()
{
    const int bossId = m_chapterChain->bossId;
    const CampaignModel* campaign = ChapterManager::GetCampaign(m_chapterChain->campaignId);
    m_boss->SetActive(bossId >= 1 && campaign);
    // Past this test the campaign is not null, as the boss is only shown with one.
    if (!m_boss->activeSelf())
        return;
    m_bossPortrait->SetAvatar(bossId);
    m_bossName->SetText(LocDB::Get(BossAvatarImage::GetBossNameLocId(bossId)));
    const auto [completed, total] = campaign->GetChapterProgress(chapterId());
    m_racesWon->SetText(fmt::format("{} / {}", completed, total));
    // 3 of 8 gives 0.375. A total of 0 is divided as 1, so the bar gets 0.
    m_progress->Set(float(completed) / float(std::max(total, 1)));
}

UIRacePoint* UIChapter::SuggestedPoint() const
{
    if (m_points.empty())
        return nullptr;
    // The first point that is not completed, even if it is locked; when all are completed, the
    // last one.
    const auto open = std::ranges::find_if(m_points, [](const auto& point) { return point->state() != UIRacePoint::State::Completed; });
    return (open == m_points.end() ? m_points.back() : *open).get();
}

void UIChapter::ShowSuggestedStage()
{
    if (const UIRacePoint* point = SuggestedPoint())
        ShowStage(*point);
}

void UIChapter::ShowStage(const UIRacePoint& racePoint)
{
    const StageMetaWrapper race(racePoint.stage());
    const char* lock = racePoint.state() == UIRacePoint::State::Locked ? "<sprite name=\"lock\"> " : "";
    ShowRace(racePoint.object(), race,
             lock + FormatText(LocDB::Get("#map_stage_kind"), race.orderInView, StageUtils::GetStageCaption(race.stageType())), {});
    // m_note and the story panel both bind the name storyText, so this comes after ShowRace, whose
    // empty note would otherwise wipe out the story.
    m_story->Link(race);
}

void UIChapter::ShowRace(SceneObject& control, const StageMetaWrapper& race, const std::string& kind, const std::string& note)
{
    m_shownControl = control;
    m_shownRaceType = race.raceType();
    m_stageKind->SetText(kind);
    m_stageName->SetText(LocDB::Get(race.GetMeta().name));
    m_stageEmblem->Set(race.stageType());
    m_note->SetText(note);
    // A car that the race prescribes goes before the chosen one. If there is neither, -1 hides the
    // rating.
    const int carId = race.hardcodedCarId() != -1 ? race.hardcodedCarId() : ChooseRaceCar(race, race.campaignId()).carId;
    if (carId == -1)
        m_rating->SetView(RatingComparasionViewType::None);
    else
        m_rating->Link(carId, race.requiredRating(), race.ratingComparasionViewType());
}

void UIChapter::OnBriefClicked()
{
    if (!m_shownControl)
        return;
    m_shownControl->Get<Button>()->Click();
    // The control may be something other than a point on the line; then the focus stays where it
    // is.
    const UIRacePoint* point = m_shownControl->Get<UIRacePoint>();
    if (point && point->state() == UIRacePoint::State::Locked)         // the mouse crossed it on its way here
        Focus::Set(&SuggestedPoint()->object());
}

void UIChapter::OnClicked(const UIRacePoint& racePoint)
{
    // Shared, unlike the one in ShowStage that is only read, because StartRace calls
    // shared_from_this.
    std::make_shared<StageMetaWrapper>(racePoint.stage())->Select();
}
