#pragma once
// The one place that knows where the interface's pictures stand. A downloaded picture of the same path comes before the
// built-in one.
#include "engine/ui/Painter.h"

enum class CarIconType { None, Covers, Preview, Small, Big, Drawings };
enum class ShopItemIconType { None, Soft, Hard, Fuel, TimedEventHard };
enum class SpecialOfferIconType { None, Big, Small, Logo };
enum class TimedEventIconType { None, Cover, CoverSmall, Background };
enum class InputControllerType { DualShock, XBox, Unknown };

using SpriteRef = std::shared_ptr<const Sprite>;       // null when there is no such picture, which is logged

struct ResourcesUtils
{
    static SpriteRef LoadSprite(const std::string& path, bool isCDNEnabled = true);
    // What the game has drawn for several uses. Its download is named after this one.
    static SpriteRef LoadArt(const std::string& download, const std::string& path);

    // The content cache looks for a downloaded picture here; without one there are none.
    static inline SpriteRef (*downloadedPicture)(const std::string& path) = nullptr;
    // And the car studio for one that it draws.
    static inline SpriteRef (*renderedPicture)(const std::string& path) = nullptr;

    static SpriteRef GetCarIcon(CarIconType type, int carId, bool policeVisual = false);
    static SpriteRef GetShopItemIcon(ShopItemIconType type, int id);
    static SpriteRef GetSpecialOfferIcon(SpecialOfferIconType type, int id);
    static SpriteRef GetChapterFone(const std::string& name) { return LoadArt("UI/ChapterFones/" + name, "Art/Backdrops/" + name); }
    static SpriteRef GetChapterFoneBanner(const std::string& name) { return LoadArt("UI/ChapterFones/Banner/" + name, "Art/Backdrops/" + name); }
    static SpriteRef GetCharacterSprite(const std::string& avatar) { return LoadArt("UI/Characters/" + avatar, "Art/Portraits/" + avatar); }
    static SpriteRef GetDrawingsBackground() { return LoadArt("UI/Common/drawingsBackground", "Art/Items/drawing_sheet"); }
    static SpriteRef GetMpLeagueIcon(int id) { return LoadSprite("UI/Multiplayer/Leagues/" + std::to_string(id)); }
    static SpriteRef GetMpLeagueBigIcon(int id) { return LoadSprite("UI/Multiplayer/LeaguesBig/" + std::to_string(id)); }
    static SpriteRef GetMpSeasonCover(int id) { return LoadSprite("UI/Multiplayer/SeasonCovers/" + std::to_string(id)); }
    static SpriteRef GetMpSeasonBackground(int id) { return LoadSprite("UI/Multiplayer/SeasonBackgrounds/" + std::to_string(id)); }
    static SpriteRef GetLeagueBackground(int id) { return LoadSprite("UI/Multiplayer/LeaguesBackgrounds/" + std::to_string(id)); }
    static SpriteRef GetMpAvatarIcon(int id) { return LoadSprite("UI/Multiplayer/Avatars/" + std::to_string(id)); }
    static SpriteRef GetMPTrackCover(int id);
    static SpriteRef GetLanguageFlag(const std::string& languageId) { return LoadSprite("UI/Languages/Flags/" + languageId); }
    static SpriteRef GetTimedEvent(int contentId, TimedEventIconType type);
    static SpriteRef GetTimedEventDayCover(int contentId, int dayId);
    static SpriteRef GetFreeRideTrackCover(const std::string& id) { return LoadArt("UI/FreeRideCovers/" + id, "Art/Backdrops/" + id); }
    static SpriteRef GetLoaderScreen(const std::string& campaignOrStageType) { return LoadSprite("UI/LoaderScreens/" + campaignOrStageType); }
    static SpriteRef GetInventoryItemIcon(const std::string& spriteId);

    // Spare
    static SpriteRef GetSubscriptionBanner() { return LoadResource<Sprite>("UI/Common/subscriptionBanner"); }
    static SpriteRef GetManufacturerIcon(const std::string& manufacturer) { return LoadSprite("UI/Garage/CustomizationManufactirers/" + manufacturer); }
    static SpriteRef GetBodyPartTypeIcon(const std::string& bodyPartType) { return LoadSprite("UI/Garage/PartCategoriesIcons/" + bodyPartType); }
    static SpriteRef GetWheelIcon(const std::string& name, bool isCDNEnabled) { return LoadSprite("UI/Garage/Rims/RimIcons/" + name, isCDNEnabled); }
};
