#include "engine/Log.h"
#include "engine/ui/Icons.h"
#include "engine/ui/Painter.h"

namespace
{
std::shared_ptr<const Sprite> LoadPicture(std::string_view path)
{
    const auto file = ReadResource(path, {".png", ".jpg"});
    const auto picture = file ? DecodePicture(*file) : std::nullopt;
    if (file && !picture)
        LogError(fmt::format("The picture {} is damaged", path));
    if (!picture)
        return nullptr;
    const TextureOptions options{.filter = TextureFilter::Trilinear, .mipmaps = true};   // most are shown smaller than they are
    return std::make_shared<const Sprite>(Sprite{
        .name = std::string(path),
        .texture = std::make_shared<Texture>(picture->width, picture->height, options, std::as_bytes(std::span(picture->pixels))),
        .part = Rect(0, 0, picture->width, picture->height),
    });
}

std::map<std::string, std::shared_ptr<const Sprite>, std::less<>>& TextSprites()
{
    static auto& sprites = *new std::map<std::string, std::shared_ptr<const Sprite>, std::less<>>;
    return sprites;
}
}

template<>
std::shared_ptr<const Sprite> LoadResource<Sprite>(std::string_view path)
{
    if (path.starts_with("Icons/"))
        return LoadIcon(path);
    const auto picture = LoadOnce<Sprite>(path, LoadPicture);
    return picture ? picture : LoadIcon(path);             // any picture may be given as lines
}

void RegisterTextSprite(Sprite sprite)
{
    std::string name = sprite.name;
    TextSprites()[std::move(name)] = std::make_shared<const Sprite>(std::move(sprite));
}

std::shared_ptr<const Sprite> FindTextSprite(std::string_view name)
{
    if (const auto found = TextSprites().find(name); found != TextSprites().end())
        return found->second;
    auto icon = LoadIcon("Icons/" + std::string(name));
    if (!icon)
        LogOnce(LogLevel::Warning, fmt::format("A text shows the sprite '{0:.40}', which does not exist: add content/Icons/{0:.40}.json", name));
    return icon;
}
