#include "game/maps/dungeon/dungeon_enemy_plan.h"

#include "base/random.h"
#include "files/content.h"
#include "files/ini.h"
#include "game/looks/figures/char_look.h"
#include "game/maps/dungeon/dungeon_layout.h"
#include "game/maps/dungeon/dungeon_path.h"
#include "math/scalar.h"

namespace {

constexpr double POST_CHANCE = 0.6, EXTRA_POST_CHANCE = 0.45;
constexpr int THROW_EVERY = 11, SHOCK_EVERY = 10;
constexpr double FIRST_ARC = 90;
enum Hold { RIFLE = 1, PISTOL = 3 };

class Plan {
public:
    Plan(const DungeonPath& path, const std::vector<std::string>& looks, int seed)
        : _path(path)
        , _looks(looks)
        , _random(static_cast<std::uint64_t>(DungeonLayout::generator_seed(seed) + 7))
    {
    }

    void add_posts(const std::vector<DungeonCoverPoint>& covers)
    {
        for (const DungeonCoverPoint& cover : covers) {
            if (cover.arc < FIRST_ARC || cover.arc > _limit() || _random.share() > POST_CHANCE)
                continue;
            // Behind the wall, for who comes from the start.
            DungeonEnemy post = _guard("posten", "Wachposten", cover.arc);
            post.pos = cover.pos + _path.tangent_at(cover.arc) * 1.1f;
            _dress(post, RIFLE);
            enemies.push_back(post);
            if (_random.share() >= EXTRA_POST_CHANCE)
                continue;
            Vector3 side = _path.side_at(cover.arc);
            float off_middle = dot(post.pos - _path.arc_point(cover.arc), side);
            bool stands_aside = off_middle > 1 || off_middle < -1;
            float way = stands_aside ? (off_middle > 0 ? -1.0f : 1.0f) : _random.share() < 0.5 ? 1.0f : -1.0f;
            post.pos += side * (1.4f * way);
            _dress(post, RIFLE);
            enemies.push_back(post);
        }
    }

    void add_patrols()
    {
        int number = 0;
        for (const ArcSpan& zone : DungeonLayout::cover_zones()) {
            ++number;
            if (zone.from < FIRST_ARC || zone.to > _limit())
                continue;
            for (int member = 0, count = _random.whole(2, 4); member < count; ++member) {
                DungeonEnemy patrol = _guard("streife", "Streife", zone.from - 12 + 3 * member);
                patrol.from = zone.from - 12;
                patrol.to = zone.to + 12;
                patrol.lateral = static_cast<float>(_random.whole(0, 2) - 1) * 2.5f;
                patrol.pos = _path.beside(patrol.arc, patrol.lateral);
                _dress(patrol, RIFLE);
                enemies.push_back(patrol);
            }
            if (number % 2 != 0)
                continue;
            DungeonEnemy medic = _guard("sanitaeter", "Sanitäter-Wache", (zone.from + zone.to) / 2);
            medic.pos = _path.beside(medic.arc, static_cast<float>(_random.real(-3, 3)));
            _dress(medic, PISTOL);
            enemies.push_back(medic);
        }
    }

    void arm_specials()
    {
        int number = 0;
        for (DungeonEnemy& enemy : enemies) {
            if (enemy.role == "sanitaeter")
                continue;
            ++number;
            if (number % THROW_EVERY == 0) {
                enemy.is_thrower = true;
                enemy.name += " (Werfer)";
            }
            if (number % SHOCK_EVERY == 0) {
                enemy.has_shock_rifle = true;
                enemy.name += " (Shock)";
            }
        }
    }

    std::vector<DungeonEnemy> enemies;

private:
    double _limit() const { return _path.length() - 60; }

    DungeonEnemy _guard(const char* role, const char* name, double arc) const
    {
        DungeonEnemy guard;
        guard.role = role;
        guard.name = name;
        guard.yaw = yaw_facing(-_path.tangent_at(arc)); // towards the start room
        guard.arc = guard.from = guard.to = arc;
        return guard;
    }
    void _dress(DungeonEnemy& enemy, Hold hold)
    {
        enemy.look = _random.one_of(_looks);
        enemy.hold = hold;
        enemy.size = nearest(_random.real(0.82, 1.18) * 100) / 100;
    }

    const DungeonPath& _path;
    const std::vector<std::string>& _looks;
    Random _random;
};

} // namespace

std::vector<DungeonEnemy> plan_dungeon_enemies(const DungeonPath& path, const DungeonLayout& layout, int layout_seed,
    const std::vector<std::string>& looks, Vector3 boss_place)
{
    Plan plan(path, looks, layout_seed);
    plan.add_posts(layout.cover_points);
    plan.add_patrols();
    plan.arm_specials();
    DungeonEnemy boss;
    boss.role = "boss";
    boss.name = "ENDBOSS";
    boss.pos = boss_place;
    boss.yaw = static_cast<float>(PI);
    boss.arc = boss.from = boss.to = path.length();
    boss.size = 2.4;
    plan.enemies.push_back(boss);
    return plan.enemies;
}

static std::vector<std::string> read_npc_looks()
{
    std::vector<std::string> looks;
    for (const char* folder : {"maps/Wendelmoor/npc", "maps/Dungeon/npc"})
        for (const std::string& file : content_files(folder, ".cfg")) {
            IniFile settings = read_ini(content_path(std::string(folder) + "/" + file));
            std::string text = settings.sections.record("npc").text("aussehen");
            Record look = CharLook::decode(text);
            if (text.empty() || look.whole("robe", -1) >= 0 || look.whole("outfit", -1) >= 0 || look.whole("size") != 0)
                continue;
            for (const char* slot : {"boots", "pants", "shirt"})
                if (look.whole(slot, -1) < 0)
                    look.set(slot, 0);
            looks.push_back(CharLook::encode(look));
        }
    if (looks.empty())
        looks.push_back(CharLook::encode(CharLook::default_look()));
    return looks;
}

const std::vector<std::string>& dungeon_npc_looks()
{
    static const std::vector<std::string> LOOKS = read_npc_looks();
    return LOOKS;
}
