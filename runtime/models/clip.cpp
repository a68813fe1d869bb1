#include "models/clip.h"

#include <algorithm>
#include <cmath>

void Clip::drop_tracks(std::string_view beginning)
{
    std::erase_if(tracks, [beginning](const Track& track) { return track.bone.starts_with(beginning); });
}

void Clip::stretch(float factor)
{
    length *= factor;
    for (Track& track : tracks)
        for (float& time : track.times)
            time *= factor;
}

void ClipPlayer::play(Shared<const Clip> clip, double fade)
{
    if (clip.get() == current())
        return;
    if (!_layers.empty())
        _layers.back().speed = speed;
    Layer layer;
    layer.clip = std::move(clip);
    layer.fade = fade;
    layer.share = _layers.empty() || fade <= 0 ? 1 : 0;
    if (layer.share == 1)
        _layers.clear();
    _layers.push_back(std::move(layer));
    speed = 1;
}

void ClipPlayer::seek(double seconds)
{
    if (!_layers.empty())
        _layers.back().position = std::clamp<double>(seconds, 0, _layers.back().clip->length);
}

bool ClipPlayer::has_ended() const
{
    const Clip* clip = current();
    return clip && !clip->loops && (speed < 0 ? position() <= 0 : position() >= clip->length);
}

void ClipPlayer::advance(double seconds)
{
    if (_layers.empty())
        return;
    _layers.back().speed = speed;
    for (Layer& layer : _layers) {
        const double length = layer.clip->length;
        layer.position += seconds * layer.speed;
        if (!layer.clip->loops || length <= 0)
            layer.position = std::clamp(layer.position, 0.0, length);
        else
            layer.position -= std::floor(layer.position / length) * length;
        if (layer.share < 1)
            layer.share = std::min(layer.share + seconds / layer.fade, 1.0);
    }
    for (std::size_t i = _layers.size() - 1; i > 0; --i)
        if (_layers[i].share >= 1) {
            _layers.erase(_layers.begin(), _layers.begin() + static_cast<long>(i));
            break;
        }
}

static Quaternion sample(const Clip::Track& track, std::size_t key, float share)
{
    const std::vector<Quaternion>& keys = track.turns;
    if (!track.is_smooth)
        return mix(keys[key], keys[key + 1], share);
    // Through four neighbours, each on the nearer side of the one before.
    Quaternion k[4] = {keys[key ? key - 1 : 0], keys[key], keys[key + 1], keys[std::min(key + 2, keys.size() - 1)]};
    const float s = share, s2 = s * s, s3 = s2 * s;
    const float weights[4]
        = {(2 * s2 - s - s3) / 2, (2 - 5 * s2 + 3 * s3) / 2, (s + 4 * s2 - 3 * s3) / 2, (s3 - s2) / 2};
    float sum[4] = {};
    for (int i = 0; i < 4; ++i) {
        const float cosine = k[i].x * k[1].x + k[i].y * k[1].y + k[i].z * k[1].z + k[i].w * k[1].w;
        const float weight = cosine < 0 ? -weights[i] : weights[i];
        sum[0] += k[i].x * weight, sum[1] += k[i].y * weight, sum[2] += k[i].z * weight, sum[3] += k[i].w * weight;
    }
    const float length = std::sqrt(sum[0] * sum[0] + sum[1] * sum[1] + sum[2] * sum[2] + sum[3] * sum[3]);
    return {sum[0] / length, sum[1] / length, sum[2] / length, sum[3] / length};
}

void ClipPlayer::apply(Pose& pose) const
{
    for (const Layer& layer : _layers) {
        const std::vector<Clip::Track>& tracks = layer.clip->tracks;
        if (layer.rig != &pose.rig()) {
            layer.rig = &pose.rig();
            layer.bones.clear();
            for (const Clip::Track& track : tracks)
                layer.bones.push_back(layer.rig->find(track.bone));
        }
        const float time = static_cast<float>(layer.position);
        const float weight = static_cast<float>(layer.share);
        std::size_t key = 0;
        for (std::size_t i = 0; i < tracks.size(); ++i) {
            const Clip::Track& track = tracks[i];
            const int bone = layer.bones[i];
            if (bone < 0 || track.times.empty())
                continue;
            const std::size_t last = track.times.size() - 1;
            // Most tracks of a clip have their keys at the same times: try the last one's first.
            if (key >= last || time < track.times[key] || time >= track.times[key + 1])
                key = std::upper_bound(track.times.begin(), track.times.end(), time) - track.times.begin();
            else
                ++key;
            key = std::clamp<std::size_t>(key, 1, std::max<std::size_t>(last, 1)) - 1;
            const std::size_t next = std::min(key + 1, last);
            const float span = track.times[next] - track.times[key];
            const float share = span > 0 ? std::clamp((time - track.times[key]) / span, 0.f, 1.f) : 0;

            BonePlace place = pose.local(bone);
            if (!track.turns.empty()) {
                const Quaternion turn = next == key ? track.turns[key] : sample(track, key, share);
                place.turn = weight < 1 ? mix(place.turn, turn, weight) : turn;
            } else if (!track.places.empty()) {
                const Vector3 there = mix(track.places[key], track.places[next], share);
                place.place = mix(place.place, there, weight);
            }
            pose.set_local(bone, place);
        }
    }
}
