/*
 * Turns the text of KLW_PAD into a list of presses once, at the first call, and then answers for a
 * given frame which button bits are down. A set bit means pressed, the opposite of PadRecord's
 * buttons, and overlapping presses add up.
 */
#include "core/input/scripted.h"

#include "core/environment.h"
#include "core/input/pad_record.h"

#include <algorithm>
#include <cstdio>
#include <string_view>

namespace {

constexpr u32 kPressLength = 4;
constexpr i32 kMaxPresses = 256;

struct ButtonName {
    std::string_view name;
    u16 button;
};
constexpr ButtonName kNames[] = {
    {"start", kPadStart},   {"select", kPadSelect},     {"up", kPadUp},         {"down", kPadDown}, {"left", kPadLeft},
    {"right", kPadRight},   {"cross", kPadCross},       {"circle", kPadCircle}, {"l1", kPadL1},     {"r1", kPadR1},
    {"square", kPadSquare}, {"triangle", kPadTriangle}, {"l2", kPadL2},         {"r2", kPadR2},
};

struct Press {
    u32 frame;
    u32 button;
};

struct Script {
    Press presses[kMaxPresses];
    i32 count = 0;
};

Script parse(const char *text)
{
    Script script;
    char name[16];
    int length = 0;
    u32 frame = 0;
    // %n stores the length but isn't counted in the result, hence 2. The first entry that doesn't
    // match ends the list, as does a full array.
    while (text && script.count < kMaxPresses && std::sscanf(text, "%u:%15[a-z0-9]%n", &frame, name, &length) == 2) {
        const auto *known = std::ranges::find(kNames, name, &ButtonName::name);
        // An unknown name still takes a place in the list, but presses nothing.
        script.presses[script.count++] = {frame, known == std::end(kNames) ? u32{0} : known->button};
        text = text[length] == ',' ? text + length + 1 : nullptr;
    }
    return script;
}

} // namespace

u32 Scripted_Buttons(u32 frame)
{
    static const Script script = parse(Port_GetEnv("KLW_PAD"));
    u32 buttons = 0;
    for (i32 i = 0; i < script.count; i++) {
        const Press &press = script.presses[i];
        // A press listed at 100 shows in frames 100 to 103.
        if (frame >= press.frame && frame - press.frame < kPressLength)
            buttons |= press.button;
    }
    return buttons;
}
