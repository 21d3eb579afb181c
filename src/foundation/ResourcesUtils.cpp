/*
 * Builds a picture's path from a type and an id and loads it through LoadSprite, which asks for a
 * downloaded picture, then a rendered one, then a resource. The first two come from hooks that may
 * be unset. A picture found nowhere is logged and gives null; track covers and inventory items
 * then try a default picture.
 */
#include "foundation/ResourcesUtils.h"
#include "engine/Log.h"

DESCRIBE_ENUM(CarIconType, None, Covers, Preview, Small, Big, Drawings);
DESCRIBE_ENUM(ShopItemIconType, None, Soft, Hard, Fuel, TimedEventHard);
DESCRIBE_ENUM(SpecialOfferIconType, None, Big, Small, Logo);

SpriteRef ResourcesUtils::LoadSprite(const std::string& path, bool isCDNEnabled)
{
    if (isCDNEnabled && downloadedPicture)
        if (const SpriteRef downloaded = downloadedPicture(path))
            return downloaded;
    if (const SpriteRef rendered = renderedPicture ? renderedPicture(path) : nullptr)
        return rendered;
    const SpriteRef sprite = path.empty() ? nullptr : LoadResource<Sprite>(path);
    if (!sprite)
        LogError("ResourcesUtils -> LoadSprite: Cannot load from resource: " + path);
    return sprite;
}

SpriteRef ResourcesUtils::LoadArt(const std::string& download, const std::string& path)
{
    // The download goes by a name of its own and is asked for first, without regard to
    // isCDNEnabled.
    const SpriteRef downloaded = downloadedPicture ? downloadedPicture(download) : nullptr;
    return downloaded ? downloaded : LoadSprite(path);
}

SpriteRef ResourcesUtils::GetCarIcon(CarIconType type, int carId, bool policeVisual)
{
    // Drawings share the folder of Small, so with policeVisual car 1001 is looked up as
    // UI/Cars/PoliceSmall/1001.
    const std::string folder = ToString(type == CarIconType::Drawings ? CarIconType::Small : type);
    return LoadSprite(fmt::format("UI/Cars/{}{}/{}", policeVisual ? "Police" : "", folder, carId));
}

SpriteRef ResourcesUtils::GetShopItemIcon(ShopItemIconType type, int id)
{
    return LoadSprite(fmt::format("UI/Shop/{}/{}", ToString(type), id));
}

SpriteRef ResourcesUtils::GetSpecialOfferIcon(SpecialOfferIconType type, int id)
{
    return LoadSprite(fmt::format("UI/SpecialOffers/{}/{}", ToString(type), id));
}

SpriteRef ResourcesUtils::GetMPTrackCover(int id)
{
    const SpriteRef cover = LoadSprite(fmt::format("UI/Multiplayer/TrackCovers/mp_track_{}", id));
    // LoadSprite has already logged the missing cover by now.
    return cover ? cover : LoadSprite("UI/Multiplayer/TrackCovers/mp_track_800001");
}

SpriteRef ResourcesUtils::GetTimedEvent(int contentId, TimedEventIconType type)
{
    // Indexed by the enum's value, so the order must follow the enum. The check below keeps None
    // and anything past Background away from the index.
    constexpr const char* names[] = {nullptr, "cover", "cover_small", "background"};
    if (type <= TimedEventIconType::None || type > TimedEventIconType::Background)
        return nullptr;
    return LoadSprite(fmt::format("UI/TimedEvent/event_{0}/te_event_{0}_{1}", contentId, names[int(type)]));
}

SpriteRef ResourcesUtils::GetTimedEventDayCover(int contentId, int dayId)
{
    return LoadSprite(fmt::format("UI/TimedEvent/event_{0}/te_event_{0}_day_{1}", contentId, dayId));
}

SpriteRef ResourcesUtils::GetInventoryItemIcon(const std::string& spriteId)
{
    std::string name = spriteId;
    // Only the first # is replaced, and only for the resource: "bolt_#" is asked for as download
    // ui-inventory-bolt_#, then as Art/Items/bolt_any.
    if (const size_t random = name.find('#'); random != name.npos)     // the build takes no # in a file's name
        name.replace(random, 1, "any");
    const SpriteRef icon = LoadArt("UI/Inventory/ui-inventory-" + spriteId, "Art/Items/" + name);
    return icon ? icon : LoadArt("UI/Inventory/ui-inventory-unknown", "Art/Items/ui-inventory-unknown");
}
