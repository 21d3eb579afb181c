#pragma once
// The players' pictures. The server keeps each as a file; one that turns out to be among the game's own is not fetched again.
#include "engine/jobs/Jobs.h"
#include "multiplayer/Multiplayer.h"
#include <map>

struct Picture;

SpriteRef SpriteOfPicture(const std::optional<Picture>& picture);      // null for none

class MultiplayerAvatars : public Component
{
public:
    static constexpr int largestSide = 256;            // pixels, as the game's own are. The server decodes each, and so does whoever meets the player

    static SpriteRef GetAvatarSprite(int id) { return ResourcesUtils::GetMpAvatarIcon(id); }
    static SpriteRef GetFakeAvatarSprite(std::string_view playerId);   // always the same for one player
    static int GetAvatarId(const std::string& iconUrl);                // -1: not loaded yet, or none of the game's own
    static SpriteRef GetCachedAvatarSpriteOrNull(const std::string& iconUrl);

    // Null for a picture that is missing, damaged or too large.
    static void LoadAvatarWithCaching(const std::string& iconUrl, OnAvatar onLoaded);  // at once for a known one
    static void LoadAvatar(const std::string& iconUrl, OnAvatar onLoaded);
    static SpriteRef CreateAvatarSprite(std::string_view bytes);       // of a PNG or a JPEG

    static std::string GetAvatarSpriteBytes(const SpriteRef& sprite);  // a JPEG of one from here; empty for null
    static std::string GetAvatarBytes(int id);

    // Spare: spare/Multiplayer.cpp
    static SpriteRef CreateAvatarSpriteFromBase64(std::string_view text);

private:
    struct Decoded                                     // a texture cannot be read back, so its file is kept beside it
    {
        std::weak_ptr<const Sprite> sprite;
        std::string jpeg;
    };

    void TryInit();
    Task Recognise(std::string iconUrl, SpriteRef sprite, OnAvatar onLoaded);

    Job<std::map<uint32_t, int>> m_avatarsCrc32Ids;    // of the game's own, once a picture has been asked for
    std::map<std::string, int> m_avatarIds;            // by address
    std::vector<Decoded> m_decoded;
};
