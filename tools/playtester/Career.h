#pragma once
// A sensible player who spends no real money: he races the story, claims what he wins, buys parts and cars, and waits only
// when he must. He reads what the screens would tell him from the rules, but acts through the driver alone.
#include "playtester/Driver.h"
#include <set>

struct StageMetaVask;
enum class RaceType : int;

struct CareerReport
{
    int chapters = 0, chaptersDone = 0;
    int races = 0, wins = 0;
    float raceMinutes = 0, waitMinutes = 0;
    int mostTriesAtOneStage = 0;
    int carsOwned = 0;
    std::set<std::string> screensSeen;
    int errors = 0;
};

class Career
{
public:
    Career(Driver& game, int seed);

    MenuDevice device = MenuDevice::Mouse;
    std::function<void()> onHisWay;                    // wherever he looks for the way on; it may restart the game
    int stagesWonBefore = 0;                           // the story's first ones, with their rewards

    void Play(int chapters);                           // 0: all. Throws when he is stuck, or a stage cannot be won
    CareerReport report();

    // Finding the way, past whatever comes up on it
    void Pass(float seconds);
    void Press(std::string_view widget);
    void GoOnUntil(const std::function<bool()>& isThere);
    void GoToMap();
    void GoToChapter();
    void GoToGarage();
    void GoToCarInGarage(int carId);

    // Between races
    void OpenContainers();
    static bool CanBuyCar(int carId);                  // in the garage
    void GetCar(int carId);
    void BuyParts(int carId, int ratingWanted);
    void Wait(double seconds, std::string_view reason);

    // `choose` leads to the screen that has the button "start".
    void Start(RaceType type, std::string_view screen, const std::function<void()>& choose);

private:
    void Prepare(const StageMetaVask& stage, int losses);
    bool Race(const StageMetaVask& stage);             // whether he has won
    void Drive();

    Driver& m_game;
    CareerReport m_report;
};
