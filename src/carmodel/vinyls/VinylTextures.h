#pragma once
// The pictures of vinyls, for all cars. They are read in the background, and forgotten when nobody has asked for a while.
#include "engine/jobs/Jobs.h"
#include "engine/render/Texture.h"
#include <map>

enum class TextureResult { Invalid, Success, Requested };

class VinylTextures
{
public:
    // Success with a null texture: there is no such picture.
    TextureResult TryGetTexture(const std::string& path, std::shared_ptr<const Texture>& texture);
    void Update();

    // Spare
    void UnloadAllReferenceTextures() { m_textures.clear(); }

private:
    struct TextureResource
    {
        std::shared_ptr<const Texture> texture;
        double lastUsageTime = 0;              // seconds of game time
    };

    void Keep(const std::string& path, const std::optional<Picture>& picture);

    std::map<std::string, Job<std::optional<Picture>>> m_requests;     // both by path
    std::map<std::string, TextureResource> m_textures;
};
