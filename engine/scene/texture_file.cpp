#include "engine/scene/texture_file.h"
#include "base/file.h"
#include "base/log.h"

TexturePtr load_texture(const std::filesystem::path& file, bool color)
{
    auto bytes = read_file(file);
    auto image = !bytes ? std::nullopt : file.extension() == ".jpg" ? read_jpeg(*bytes) : read_png(*bytes);
    if (!image) return log_warning("{} can't be read", file.string()), nullptr;
    auto texture = std::make_shared<Texture>(std::move(*image));
    texture->color = color;
    return texture;
}
