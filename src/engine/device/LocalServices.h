#pragma once
// Services that need nobody else: purchases cost nothing, an ad plays for a second, notifications are kept with their times.
// Everything is kept in one file of the folder and told in its services.log.
#include "engine/device/Services.h"
#include <filesystem>

// What the player and the networks will answer. Change it at any time.
struct LocalAnswers
{
    // Hears of each purchase and calls `answer` once, at once or after a dialog. Without it the player buys.
    std::function<void(const StoreProduct& product, std::function<void(std::optional<PurchaseFailure>)> answer)> purchase;
    AdResult ad = AdResult::Shown;
    bool adsLoad = true;
    bool signsIn = true;
    bool ratingShows = true;
    bool consentNeeded = true;
};

Services MakeLocalServices(const std::filesystem::path& folder, std::shared_ptr<const LocalAnswers> answers);
