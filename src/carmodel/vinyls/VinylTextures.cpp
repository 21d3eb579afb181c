/*
 * Loads pictures in jobs and keeps the finished textures by path. A path goes from m_requests to
 * m_textures once its job is done, either when TryGetTexture asks for it or in Update, which also
 * drops what has not been used lately.
 */
#include "carmodel/vinyls/VinylTextures.h"
#include "carmodel/vinyls/VinylSystemConfig.h"
#include "engine/Resources.h"
#include "engine/Time.h"

TextureResult VinylTextures::TryGetTexture(const std::string& path, std::shared_ptr<const Texture>& texture)
{
    texture = nullptr;
    if (path.empty())
        return TextureResult::Invalid;
    if (!m_textures.contains(path))
    {
        const VinylSystemConfig& config = VinylSystemConfig::config();
        // Asking again while the job runs must not start a second one.
        if (!m_requests.contains(path))
            m_requests[path] = RunJob([file = FindResource(config.texturesLocation + path, {".png", ".jpg"})]
            {
                const std::optional<std::string> bytes = file ? ReadFile(*file) : std::nullopt;
                return bytes ? DecodePicture(*bytes) : std::nullopt;
            });
        // With synchronous loading an unfinished job is not reported as Requested: its result is
        // taken right here.
        if (config.IsAsyncLoadingActive() && !m_requests[path].IsDone())
            return TextureResult::Requested;
        Keep(path, m_requests[path].Result());
        m_requests.erase(path);
    }
    m_textures[path].lastUsageTime = Time::Now();
    texture = m_textures[path].texture;
    return TextureResult::Success;
}

void VinylTextures::Keep(const std::string& path, const std::optional<Picture>& picture)
{
    constexpr TextureOptions options{.filter = TextureFilter::Trilinear, .mipmaps = true};
    TextureResource& kept = m_textures[path] = {.lastUsageTime = Time::Now()};
    // A picture that could not be read leaves an entry with a null texture, so the file is not
    // tried again until that entry ages out.
    if (picture)
        kept.texture = std::make_shared<Texture>(picture->width, picture->height, options, std::as_bytes(std::span(picture->pixels)));
}

void VinylTextures::Update()
{
    std::erase_if(m_requests, [this](const auto& request)
    {
        const bool isDone = request.second.IsDone();
        if (isDone)
            Keep(request.first, request.second.Result());
        return isDone;
    });
    // With a timeout of 10 at time 100, an entry last used at 89 goes and one used at 90 stays.
    const double oldest = Time::Now() - VinylSystemConfig::config().workerUnloadReferencesTimeout;
    std::erase_if(m_textures, [=](const auto& kept) { return kept.second.lastUsageTime < oldest; });
}
