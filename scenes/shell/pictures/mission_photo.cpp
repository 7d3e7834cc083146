#include "scenes/shell/pictures/mission_photo.h"
#include "engine/scene/texture_file.h"
#include <map>

void MissionPhoto::draw(Canvas& c)
{
    const dvec2 whole(photo->image.width, photo->image.height);
    const dvec2 part = size() * std::min(whole.x / size().x, whole.y / size().y), from = (whole - part) / 2.;
    c.image(photo, {0, 0, size().x, size().y}, {from.x, from.y, part.x, part.y});
}

static std::map<std::string, TexturePtr> photos;

void MissionPhoto::forget()
{
    photos.clear();
}

TexturePtr MissionPhoto::of(const std::filesystem::path& data, const std::string& mission)
{
    const auto [at, is_new] = photos.try_emplace(mission);
    const auto file = data / "missions" / (mission + ".jpg");
    std::error_code none;
    if (is_new && std::filesystem::exists(file, none)) {
        at->second = load_texture(file, false);
        if (at->second) at->second->repeat = false;
    }
    return at->second;
}
