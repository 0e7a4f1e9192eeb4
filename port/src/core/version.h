// What this program is called in reports, by services and by the updater.
#pragma once

#define KLEXANE_VERSION "0.1.39.6-R3"

inline constexpr char kOwnVersion[] = KLEXANE_VERSION;
inline constexpr char kBuildName[] = "KLX-v" KLEXANE_VERSION "|KLX-W93-Rev2|54540009";
