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

Transform from_quaternion(FourFloats q, Vector3 place, Vector3 scale)
{
    Vector3 x{1 - 2 * (q.y * q.y + q.z * q.z), 2 * (q.x * q.y + q.z * q.w), 2 * (q.x * q.z - q.y * q.w)};
    Vector3 y{2 * (q.x * q.y - q.z * q.w), 1 - 2 * (q.x * q.x + q.z * q.z), 2 * (q.y * q.z + q.x * q.w)};
    Vector3 z{2 * (q.x * q.z + q.y * q.w), 2 * (q.y * q.z - q.x * q.w), 1 - 2 * (q.x * q.x + q.y * q.y)};
    return Transform::from_axes(x * scale.x, y * scale.y, z * scale.z, place);
}
