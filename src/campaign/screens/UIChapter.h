#pragma once
// One page of the chapter map: a backdrop, a line with the chapter's stages, and its boss.
#include "campaign/screens/MapLineGenerator.h"
#include "campaign/screens/UIRacePoint.h"
#include "engine/ui/Line.h"
#include "flow/kit/Kit.h"
#include "garage/screens/CarWidgets.h"

class UIChapter : public Component
{
public:
    using Stages = UIRacePoint::Stages;

    Color fallbackFoneColor;                           // of a chapter without a picture

    // Each stage is a point, but stages in a row against the same boss are one.
    static std::vector<Stages> GetChapterPoints(const Stages& stages);
    static std::vector<int> SpreadOnLine(int pointCount, int linePoints);      // the point of the line under each

    int chapterId() const { return m_chapterChain->id(); }

    void Prepare(const RaceChainMetaVask& raceChain);
    void Activate();                                   // builds it, the first time after Prepare
    void Deactivate() { m_body->SetActive(false); }    // the empty page keeps its place in the row

    void OnClicked(const UIRacePoint& racePoint);
    void ShowStage(const UIRacePoint& racePoint);      // in words, below the line
    void OnBriefClicked();                             // the words are as good as the point or card that they tell of

    // Spare
    bool isLockedChapter() const { return m_isLocked; }

protected:
    virtual void InitChapterContent();
    const std::vector<Vector2>& line() const { return m_lineGenerator->Get<Line>()->points(); }
    void ShowRace(SceneObject& control, const StageMetaWrapper& race, const std::string& kind, const std::string& note);
    void ShowSuggestedStage();
    RaceType shownRaceType() const { return m_shownRaceType; }

private:
    void InitPoints();
    UIRacePoint* SuggestedPoint() const;               // the way forward; null without stages
    void ShowHeading();
    void ShowBoss();

    Ref<SceneObject> m_body{this, "pageBody"}, m_pointsRoot{this, "points"}, m_boss{this, "boss"};
    Ref<Image> m_mapFone{this, "mapFone"};
    Ref<ScreenHeading> m_heading{this, "chapterHeading"};
    Ref<TextBadge> m_chapterCarClass{this, "chapterCarClass"}, m_chapterLock{this, "chapterLock"};
    Ref<CarsPanel> m_carsPanel{this, "chapterCars"};
    Ref<MapLineGenerator> m_lineGenerator{this, "mainLine"};
    Ref<Line> m_completeLine{this, "completeLine"};

    Ref<BossAvatarImage> m_bossPortrait{this, "bossPortrait"};
    Ref<Text> m_bossName{this, "bossName"}, m_racesWon{this, "racesWon"};
    Ref<ProgressBar> m_progress{this, "chapterProgress"};

    Ref<Text> m_stageKind{this, "stageKind"}, m_stageName{this, "stageName"}, m_note{this, "storyText"};
    Ref<StageTypeImage> m_stageEmblem{this, "stageEmblem"};
    Ref<GameStoryPreviewPanel> m_story{this, "stageBrief"};
    Ref<SceneObject> m_shownControl;                   // on the line
    Ref<CarAndStageRatingComparisionView> m_rating{this, "stageRating"};

    RaceType m_shownRaceType = RaceType::Race;
    const RaceChainMetaVask* m_chapterChain = nullptr;
    std::vector<Ref<UIRacePoint>> m_points;            // along the line
    bool m_isBuilt = false, m_isLocked = false;
};
