#pragma once
// What a player notes while he plays on: what each hour has brought and cost, what he still wants, who has told him what, and
// which windows came unasked. Whatever changes in his pockets belongs to the account that is named when it is looked at.
#include "core/GlobalEventSystem.h"
#include "playtester/Wishes.h"
#include <map>
#include <nlohmann/json.hpp>

class GameNotifyEvent;

struct Pockets
{
    int64_t coins = 0, gold = 0;
    std::map<std::string, int> items;                  // by id

    static Pockets Now();
    Pockets operator-(const Pockets& before) const;
    void operator+=(const Pockets& more);
    std::string ToString() const;
};

struct ModeRecord
{
    int races = 0, wins = 0;
    float minutes = 0;
    Pockets earned;
};

class Diary
{
public:
    Diary();

    void AddRaces(const char* mode, int races, int wins, float minutes);
    void Earned(const std::string& mode);              // all that has come or gone since the last look at the pockets
    void Bought(const std::string& what);              // the same
    void EndHour();                                    // prints it
    float minutes() const { return m_minutes; }        // of racing

    bool WasPestered() const;                          // a remark came more than three times in the same words
    void PrintSummary() const;
    nlohmann::ordered_json ToPlainJson() const;

private:
    struct Hour
    {
        std::map<std::string, ModeRecord> modes;
        std::map<std::string, Pockets> purchases;
        std::vector<Wish> wishes;
        Pockets has;
    };

    Pockets Look();
    void OnShown(const GameNotifyEvent& event);
    void NoteWindow(std::string name);

    std::vector<Hour> m_hours{1};
    Pockets m_before;
    float m_minutes = 0;
    std::map<std::string, int> m_remarks;              // by their words
    std::vector<std::vector<std::string>> m_windows{1};        // that came by themselves before each race
    Subscriptions m_subscriptions;
};
