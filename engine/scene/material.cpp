#include "engine/scene/material.h"
#include <utility>

Texture::Texture(Image i)
    : image(std::move(i))
{
}

Texture::Texture(FloatImage f)
    : floats(std::move(f))
    , color(false)
    , mipmaps(false)
{
}
