#include "models/material.h"

#include "models/texture.h"

#include <cmath>

static float linear(float c) { return c <= 0.04045f ? c / 12.92f : std::pow((c + 0.055f) / 1.055f, 2.4f); }

void Material::set(std::string_view name, Color color)
{
    set(name, linear(color.r), linear(color.g), linear(color.b), color.a);
}

void Material::set(std::string_view name, float x, float y, float z, float w)
{
    set(name, std::vector<float>{x, y, z, w});
}

void Material::set(std::string_view name, std::vector<float> numbers)
{
    for (Value& value : values)
        if (value.name == name) {
            value.numbers = std::move(numbers);
            return;
        }
    values.push_back({std::string(name), std::move(numbers)});
}

void Material::set(std::string_view name, Shared<Texture> texture)
{
    for (Picture& picture : pictures)
        if (picture.name == name) {
            picture.texture = std::move(texture);
            return;
        }
    pictures.push_back({std::string(name), std::move(texture)});
}
