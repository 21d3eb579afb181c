/*
 * Reads the publisher's settings from a JSON file and opens the store page if they hold a link.
 * StoreLink reads the file anew on each call.
 */
#include "services/Constants.h"
#include "data/records/EconomyRecords.h"
#include "engine/Log.h"
#include "engine/PlainJson.h"
#include "engine/Resources.h"
#include <fmt/format.h>

DESCRIBE(PublisherSettings, FIELD(storeLink), FIELD(analyticsKey));

const GameStoreType Constants::StoreType = GameStoreType::GooglePlay;

PublisherSettings PublisherSettings::Read()
{
    const char* named = std::getenv("RACING_PUBLISHER_FILE");
    const char* file = named ? named : "/etc/racing/publisher.json";
    PublisherSettings settings;
    // A file that cannot be read gives empty settings without a warning; only text that does not
    // parse gets as far as the log.
    if (const std::optional<std::string> text = ReadFile(file, 1 << 16); !text || FromPlainJson(*text, settings))
        return settings;
    LogOnce(LogLevel::Warning, fmt::format("{} is no JSON: the game runs without its publisher's settings", file));
    // Not `settings`, which a failed parse may have filled in part.
    return {};
}

void Constants::OpenStorePage()
{
    if (HasStorePage())
        OpenLink(StoreLink());
}
