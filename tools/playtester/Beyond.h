#pragma once
// What a player does once the story is over: an hour each evening he drives the side modes by turns, opens his containers and
// buys whatever he can. He goes by what the screens offer him, and takes no real money.
#include "engine/Random.h"
#include "playtester/Career.h"
#include "playtester/Diary.h"

class Beyond
{
public:
    Beyond(Driver& game, Career& player, int seed) : m_game(game), m_player(player), m_random(seed) {}

    void Play(int hours);                              // of racing. Throws when he is stuck
    void TakeTurn(size_t turn);                        // at one of the modes, after some shopping
    const Diary& diary() const { return m_diary; }

private:
    // Each drives one race, and answers false when there is none for him now.
    bool RaceSpecially();
    bool RaceFreely();
    bool RideFreely();
    bool RaceInLeague();
    bool RaceInEvent();

    bool FindSpecialRace();
    void ChooseCarForLeague();
    bool GoToEvent();
    bool PrepareEventCar(int rating);
    void Drive(const char* mode);                      // to the end, and back to the map

    // Shopping
    void Shop();
    bool BuyCar();                                     // false: there is none that he can have
    void BuyParts();                                   // for one car; of the rest, too, no more than one thing each time
    void BuyRoad();
    void BuyKit();
    void BuyPaint();

    Driver& m_game;
    Career& m_player;
    Diary m_diary;
    RandomSequence m_random;
};
