#pragma once
#include "engine/scene/material.h"
#include "engine/ui/control.h"
#include <filesystem>

// What one sees in a mission, on its card: fills its place, whatever that measures.
struct MissionPhoto : Control {
    explicit MissionPhoto(TexturePtr p)
        : photo(std::move(p))
    {
        hand = Hand::ignore;
    }
    void draw(Canvas&) override;

    // Read once and kept; null for a mission without a photo.
    static TexturePtr of(const std::filesystem::path& data, const std::string& mission);
    static void forget();  // all that no card shows

private:
    TexturePtr photo;
};
