// Ranked play as the stand-in has it: a match counts once, whoever reports first is believed, and whoever leaves loses.
#pragma once

#include "tests/online/world.h"

nlohmann::json rankedStatus(OnlineWorld &world, OnlinePlayer &player, const nlohmann::json &);
nlohmann::json rankedTop(OnlineWorld &world, OnlinePlayer &player, const nlohmann::json &);
nlohmann::json rankedReport(OnlineWorld &world, OnlinePlayer &player, const nlohmann::json &report);
nlohmann::json rankedHeartbeat(OnlineWorld &world, OnlinePlayer &player, const nlohmann::json &beat);
nlohmann::json rankedForfeit(OnlineWorld &world, OnlinePlayer &player, const nlohmann::json &forfeit);
nlohmann::json rock(OnlineWorld &world, OnlinePlayer &player, const nlohmann::json &proof);
