// The room to talk in, as the services tell of it.
#pragma once

#include "platform/types.h"

#include <nlohmann/json_fwd.hpp>

// How a room calls its wire that is only there for the voices of a duel.
inline constexpr char kVoiceDirectWire[] = "klx-voice-direct-1";

// Asks the services. The answer comes with all that they have to say of voices.
void VoiceSession_Ask(const char *command, const nlohmann::json &arguments);

// The player has got into this one. It comes too late when there were other changes than these since he asked for it.
void VoiceSession_Enter(const nlohmann::json &room, u32 changes);
