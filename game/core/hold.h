#pragma once

enum class ItemKind;

// What the hands do. The numbers travel between machines and stand in looks.
enum Hold {
    HOLD_NONE,
    HOLD_RIFLE, // carried low
    HOLD_RIFLE_AIM,
    HOLD_PISTOL,
    HOLD_PISTOL_AIM,
    HOLD_ITEM,   // small things; thrown from there
    HOLD_TOOL,   // lamp, laser pointer
    HOLD_DEVICE, // with both hands
};

constexpr bool is_rifle(int hold) { return hold == HOLD_RIFLE || hold == HOLD_RIFLE_AIM; }
constexpr bool is_pistol(int hold) { return hold == HOLD_PISTOL || hold == HOLD_PISTOL_AIM; }
constexpr bool is_aimed(int hold) { return hold == HOLD_RIFLE_AIM || hold == HOLD_PISTOL_AIM; }
constexpr int aimed(int hold)
{
    return hold == HOLD_RIFLE ? HOLD_RIFLE_AIM : hold == HOLD_PISTOL ? HOLD_PISTOL_AIM : hold;
}
constexpr int lowered(int hold)
{
    return hold == HOLD_RIFLE_AIM ? HOLD_RIFLE : hold == HOLD_PISTOL_AIM ? HOLD_PISTOL : hold;
}
