/*
 * Wipes the profile, writes the few records that a new one starts with, and ends the program.
 * ResetAllAndQuit takes what must survive from the loaded records, then works on the store alone
 * through SetSaveData. The order is fixed: read, delete, write, flush, seal, and then tell the
 * others and the player. IsRestartWithTutorial reads the flag that a reset with tutorial leaves
 * behind.
 */
#include "account/Account.h"
#include "account/LastPlayedSaveData.h"
#include "core/Service.h"
#include "economy/cars/PlayerCarsSaveData.h"
#include "economy/money/MoneySaveData.h"
#include "engine/device/Window.h"
#include "engine/stores/Preferences.h"
#include "flow/UIModalWindowContext.h"
#include "foundation/RecordJson.h"
#include "persistence/GuidanceSaveData.h"
#include "persistence/LanguageSaveData.h"
#include "persistence/Persistence.h"
#include "persistence/PersistenceEvents.h"
#include "services/StatisticsSaveData.h"

constexpr int carAfterReset = CarSelectionSaveData::STARTER_CAR_ID;

// Straight into the store: the records that are loaded know nothing of it.
template<class T, class Fill>
static void SetSaveData(Fill fill)
{
    // Starts from the defaults of T, so whatever fill doesn't set is as in a new profile.
    T record;
    fill(record);
    ProfileStore().SetText(TypeOf<T>()->name, JSON::Serialize(record));
}

void ResetAllController::ResetAllAndQuit(bool withTutorial)
{
    // Taken before DeleteAll and kept as a copy, since the store will no longer have it.
    const std::string language = Record<LanguageSaveData>().GetLanguage();
    const LastPlayedSaveData& before = Record<LastPlayedSaveData>();
    ProfileStore().DeleteAll();
    SetSaveData<LastPlayedSaveData>([&before](auto& times) { times.BeginAnewAfter(before); });
    SetSaveData<LanguageSaveData>([&](auto& record) { record.SetLanguage(language); });    // he goes on reading it
    // With the tutorial one flag is enough. Without it the profile needs a car to go on with, so
    // the same car is written as purchased, unlocked and selected, next to an amount of 0 soft
    // money.
    if (withTutorial)
        SetSaveData<RestartWithTutorialSaveData>([](auto& record) { record.SetShouldRestartWithTutorial(true); });
    else
    {
        SetSaveData<PlayerCarsSaveData>([](auto& cars)
        {
            PlayerCarPrefs prefs{.isPurchased = true};
            prefs.Init(carAfterReset);
            cars.SetCarPrefs(carAfterReset, prefs);
        });
        SetSaveData<StatisticsSaveData>([](auto& statistics) { statistics.SetCarUnlocked(carAfterReset); });
        SetSaveData<MoneySaveData>([](auto& wallet) { wallet.SetSoft(0); });
        SetSaveData<CarSelectionSaveData>([](auto& selection) { selection.SetLastCarSelected(carAfterReset); });
    }
    const bool isWritten = ProfileStore().FlushAndWait();              // in one go, so a kill leaves the old profile or the new
    // Comes after the flush, as the new records have to be in the store before it is closed to
    // writing.
    ProfileStore().Seal();                             // services still save, and would fill it again
    GlobalEventSystem<ResetAllEvent>::Raise({});
    const char *title = isWritten ? "#reset_done_title" : "#profile_not_saving_title", *message = isWritten ? "#reset_done_message" : "#profile_not_saving_message";
    // Without a dialog there is nothing to press, so the program quits at once.
    if (UIModalWindowContext* dialog = UIModalWindowContext::Show(title, message, "#ui_quit", {}, QuitApplication))
        dialog->SetCancelableByButtonOnly(true);
    else
        QuitApplication();
}

bool ResetAllController::IsRestartWithTutorial()
{
    return Record<RestartWithTutorialSaveData>().shouldRestartWithTutorial;
}

void ResetAllController::QuitApplication()
{
    RequestQuit();
}
