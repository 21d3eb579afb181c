#pragma once
#include "engine/Object.h"
#include <cstdint>
#include <optional>
#include <span>

struct Color32   // as it stands in vertices and pictures
{
    uint8_t r = 255, g = 255, b = 255, a = 255;

    Color32() = default;
    constexpr Color32(uint8_t red, uint8_t green, uint8_t blue, uint8_t alpha = 255) : r(red), g(green), b(blue), a(alpha) {}
    Color32(const Color& color);
    bool operator==(const Color32&) const = default;
};

enum class TextureFormat : uint8_t { Rgba8, R8, Rgb565, Rgba16F, R11G11B10F, Rgb8, Rg8 };
enum class TextureFilter : uint8_t { Point, Bilinear, Trilinear };
enum class TextureWrap : uint8_t { Repeat, Clamp, Mirror };

struct TextureOptions
{
    TextureFormat format = TextureFormat::Rgba8;
    TextureFilter filter = TextureFilter::Bilinear;
    TextureWrap wrap = TextureWrap::Clamp;
    bool mipmaps = false;
};

// A picture on the graphics card. Rows come from the bottom up. Without a back end it is only its size.
class Texture : public Object
{
public:
    Texture(int width, int height, const TextureOptions& options = {}, std::span<const std::byte> pixels = {});
    Texture(const Texture&) = delete;
    ~Texture() override;

    int width() const { return m_width; }
    int height() const { return m_height; }
    const TextureOptions& options() const { return m_options; }
    void Replace(std::span<const std::byte> pixels);   // all of them; whatever still draws the old ones is not waited for
    unsigned handle() const;                       // for the back end; 0 when the picture is not on the card

protected:
    void SwapPixels(Texture& other);               // with one of the same size

    int m_width, m_height;
    TextureOptions m_options;
    unsigned m_handle = 0;
    unsigned m_session = 0;                        // of the graphics it was made in
};

template<class T> std::shared_ptr<const T> LoadResource(std::string_view path);                       // engine/Resources.h
template<> std::shared_ptr<const Texture> LoadResource<Texture>(std::string_view path);               // engine/render/Assets.h

// A picture that cameras draw into.
class RenderTexture : public Texture
{
public:
    RenderTexture(int width, int height, const TextureOptions& options = {}, int depthBits = 24, int samples = 1);
    ~RenderTexture() override;

    void Clear(const Color& color = {0, 0, 0, 0}); // depth too; new ones are clear
    void Discard();                                // what it shows is not needed any more, which spares some cards a copy
    void Settle();                                 // it will be shown for long without being drawn into again
    std::vector<Color32> Read() const;             // from the bottom row up; waits for the picture, so never in a frame

    // Temporary ones come from a pool, for effects that need one during a frame.
    static std::shared_ptr<RenderTexture> Temporary(int width, int height, const TextureOptions& options = {}, int depthBits = 0);

private:
    friend struct Graphics;
    friend class ScreenImage;
    bool m_finishesLate = false;                   // its samples become the texture's pixels only when somebody asks
    unsigned m_frame = 0, m_depth = 0;             // what cameras draw into
    unsigned m_samplesFrame = 0, m_samplesColor = 0;   // with several samples they draw into these first
    int m_samples;
};

// Stands in for the screen: smaller than it, with several samples a pixel, or to be shown many times.
class ScreenImage : public RenderTexture
{
public:
    ScreenImage(int width, int height, int depthBits, int samples);

    void Show();                                   // over the whole screen
    void CopyScreen(const Rect& part);             // the other way, in whole pixels; for one of the screen's size
    void Resolve();                                // before it is used as a texture; showing it may go without

private:
    bool TryShowSamples();
    std::optional<bool> m_fitsScreen;              // unknown until it was tried
};

// Pictures on the CPU, from the bottom row up.
struct Picture
{
    int width = 0, height = 0;
    std::vector<Color32> pixels;
};
std::optional<Picture> DecodePicture(std::string_view file, int largestSide = 4096);   // PNG or JPEG; empty when damaged or too large
std::string EncodePng(const Picture& picture);
std::string EncodeJpeg(const Picture& picture);
