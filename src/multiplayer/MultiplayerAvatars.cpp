#include "multiplayer/MultiplayerAvatars.h"
#include "core/Service.h"
#include "engine/Hash.h"
#include "engine/Resources.h"
#include "foundation/CryptUtils.h"
#include "multiplayer/MultiplayerManager.h"
#include "persistence/Protocol.h"

using PictureFile = std::optional<std::filesystem::path>;

static std::string JpegOf(const PictureFile& file)
{
    const std::optional<Picture> picture = file ? DecodePicture(ReadFile(*file).value_or("")) : std::nullopt;
    return picture ? EncodeJpeg(*picture) : "";
}

// The game's own

static PictureFile FindAvatar(int id)
{
    return FindResource(fmt::format("UI/Multiplayer/Avatars/{}", id), {".png", ".jpg"});
}

std::string MultiplayerAvatars::GetAvatarBytes(int id)
{
    return JpegOf(FindAvatar(id));
}

SpriteRef MultiplayerAvatars::GetFakeAvatarSprite(std::string_view playerId)
{
    const uint32_t count = uint32_t(std::max(MultiplayerManager::maxAvatarsCount(), 1));
    return GetAvatarSprite(playerId.empty() ? 0 : int(TextHash(playerId) % count));
}

int MultiplayerAvatars::GetAvatarId(const std::string& iconUrl)
{
    const std::map<std::string, int>& known = Service<MultiplayerAvatars>().m_avatarIds;
    const auto found = known.find(iconUrl);
    return found == known.end() ? -1 : found->second;
}

SpriteRef MultiplayerAvatars::GetCachedAvatarSpriteOrNull(const std::string& iconUrl)
{
    const int id = GetAvatarId(iconUrl);
    return id >= 0 ? GetAvatarSprite(id) : nullptr;
}

void MultiplayerAvatars::TryInit()
{
    if (m_avatarsCrc32Ids)
        return;
    std::vector<PictureFile> files;
    for (int id = 0; id < MultiplayerManager::maxAvatarsCount(); ++id)
        files.push_back(FindAvatar(id));
    m_avatarsCrc32Ids = RunJob([files = std::move(files)]
    {
        std::map<uint32_t, int> ids;
        for (int id = 0; const PictureFile& file : files)
        {
            if (const std::string jpeg = JpegOf(file); !jpeg.empty())
                ids[CryptUtils::CalcCRC32(jpeg)] = id;
            ++id;
        }
        return ids;
    });
}

Task MultiplayerAvatars::Recognise(std::string iconUrl, SpriteRef sprite, OnAvatar onLoaded)
{
    const std::map<uint32_t, int> ids = co_await m_avatarsCrc32Ids;
    if (const auto own = ids.find(CryptUtils::CalcCRC32(GetAvatarSpriteBytes(sprite))); own != ids.end())
        m_avatarIds[iconUrl] = own->second;
    onLoaded(std::move(sprite));
}

// Those of the server

void MultiplayerAvatars::LoadAvatarWithCaching(const std::string& iconUrl, OnAvatar onLoaded)
{
    if (const SpriteRef known = GetCachedAvatarSpriteOrNull(iconUrl))
        return onLoaded(known);
    Service<MultiplayerAvatars>().TryInit();
    LoadAvatar(iconUrl, [iconUrl, onLoaded](SpriteRef sprite)
    {
        if (!sprite)
            return onLoaded(nullptr);
        Service<MultiplayerAvatars>().Recognise(iconUrl, std::move(sprite), onLoaded);
    });
}

void MultiplayerAvatars::LoadAvatar(const std::string& iconUrl, OnAvatar onLoaded)
{
    Protocol::GetProtocol().MP_LoadAvatar(iconUrl, [onLoaded](const WebAnswer& file) { onLoaded(CreateAvatarSprite(file.body)); },
                                          [onLoaded](const WebAnswer&) { onLoaded(nullptr); });
}

// Files and sprites

SpriteRef SpriteOfPicture(const std::optional<Picture>& picture)
{
    if (!picture)
        return nullptr;
    const TextureOptions options{.filter = TextureFilter::Trilinear, .mipmaps = true};
    return std::make_shared<const Sprite>(Sprite{
        .texture = std::make_shared<Texture>(picture->width, picture->height, options, std::as_bytes(std::span(picture->pixels))),
        .part = Rect(0, 0, picture->width, picture->height)});
}

SpriteRef MultiplayerAvatars::CreateAvatarSprite(std::string_view bytes)
{
    const std::optional<Picture> picture = DecodePicture(bytes, largestSide);
    const SpriteRef sprite = SpriteOfPicture(picture);
    if (!sprite)
        return nullptr;

    // A JPEG stays as it is: encoded anew it would lose a little, and be recognised no more.
    std::vector<Decoded>& decoded = Service<MultiplayerAvatars>().m_decoded;
    std::erase_if(decoded, [](const Decoded& old) { return old.sprite.expired(); });
    decoded.push_back({sprite, bytes.starts_with("\xff\xd8") ? std::string(bytes) : EncodeJpeg(*picture)});
    return sprite;
}

std::string MultiplayerAvatars::GetAvatarSpriteBytes(const SpriteRef& sprite)
{
    if (!sprite)
        return {};
    for (const Decoded& decoded : Service<MultiplayerAvatars>().m_decoded)
        if (decoded.sprite.lock() == sprite)
            return decoded.jpeg;
    return JpegOf(FindResource(sprite->name, {".png", ".jpg"}));
}
