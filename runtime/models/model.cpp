#include "models/model.h"

const Model::Part* Model::find(std::string_view name) const
{
    for (const Part& part : parts)
        if (part.name == name)
            return &part;
    return nullptr;
}

Transform Model::place_of(const Part& part) const
{
    return part.parent < 0 ? part.local : place_of(parts[static_cast<std::size_t>(part.parent)]) * part.local;
}

void Model::_measure()
{
    for (const Part& part : parts)
        if (part.mesh)
            _bounds.add(place_of(part) * part.mesh->bounds());
}

Shared<const Clip> Model::clip(std::string_view name) const
{
    for (const Shared<const Clip>& clip : clips)
        if (clip->name == name)
            return clip;
    return nullptr;
}
