#include "game/people/npc/bone_log.h"

#include "base/calendar.h"
#include "base/text.h"
#include "files/file.h"
#include "game/core/developer_mode.h"
#include "game/looks/figures/look_figure.h"
#include "game/people/npc/quest_npc.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double INTERVAL = 2, ALARM_PAUSE = 10;

// Of all bones; those that are no numbers are left out.
struct Extremes {
    double height = 0, place = 0, size = 0;
    bool is_finite = true;
};

Extremes extremes_of(const Pose& pose)
{
    Extremes most;
    for (int bone = 0; bone < pose.rig().size(); ++bone) {
        const BonePlace &local = pose.local(bone), &whole = pose[bone];
        if (!std::isfinite(local.place.length() + whole.place.length() + local.size)) {
            most.is_finite = false;
            continue;
        }
        most.height = std::max<double>(most.height, std::abs(whole.place.y));
        most.place = std::max<double>(most.place, local.place.length());
        // Children's heads are larger, and a skirt shrinks when somebody sits down.
        if (const std::string& name = pose.rig()[bone].name; name != "Head" && name != "fest_rock")
            most.size = std::max<double>(most.size, std::abs(local.size - 1));
    }
    return most;
}

// The first of a run empties the file.
struct LogFile {
    bool is_new = true;
    void add(const std::string& text)
    {
        const std::string path = simulation_folder() + "/npc_debug.log";
        if (is_new)
            is_new = !write_file(path, text);
        else
            append_file(path, text);
    }
};

std::string text(Vector3 v) { return format("(%.3f, %.3f, %.3f)", v.x, v.y, v.z); }
const char* yes(bool is_so) { return is_so ? "true" : "false"; }

} // namespace

void BoneLog::update(LookFigure& person, double seconds, bool lies, double lying, double speed)
{
    _until_alarm -= seconds;
    if ((_until_line -= seconds) > 0)
        return;
    _until_line = INTERVAL;
    const Skeleton& skeleton = person.skeleton();
    const Pose& pose = skeleton.pose;
    const Extremes most = extremes_of(pose);
    const int top = pose.rig().find("root"), root = top < 0 ? pose.rig().find("pelvis") : top;
    const double root_height = root < 0 ? 0 : pose.local(root).place.y, shift = person.animator().ground_shift();
    const Clip* clip = skeleton.clips.current();
    const Moment now = local_moment(unix_time());
    const Vector3 at = _npc.position;
    LogFile& file = _npc.tree().keep<LogFile>();
    file.add(format("%02d:%02d:%02d %s sitzt=%s liegt=%s lying_t=%.2f speed=%.2f anim=%s root_y=%.3f shift=%.3f "
                    "skel_y_max=%.2f max_pos=%.2f max_scale_abw=%.3f finite=%s amount=%.2f time_scale=%.1f delta=%.4f "
                    "pos=(%.1f, %.1f, %.1f)\n",
        now.hour, now.minute, now.second, _npc.definition.id, yes(_npc.definition.sits()), yes(lies), lying, speed,
        clip ? clip->name : "-", root_height, shift, most.height, most.place, most.size, yes(most.is_finite),
        person.lying().amount, 1.0, seconds, at.x, at.y, at.z));

    const bool is_torn = !most.is_finite || std::abs(shift) > 1 || most.size > 0.05 || std::abs(root_height) > 1
        || most.height > 4 || most.place > 3;
    if (!is_torn || _until_alarm > 0)
        return;
    _until_alarm = ALARM_PAUSE;
    std::string bones
        = format("ALARM %s: Knochen (lokal Position / Skalierung, global Position):\n", _npc.definition.id);
    for (int bone = 0; bone < pose.rig().size(); ++bone)
        bones += format("   %s  pos=%s scale=%.3f global=%s\n", pose.rig()[bone].name, text(pose.local(bone).place),
            pose.local(bone).size, text(pose[bone].place));
    file.add(bones);
}
