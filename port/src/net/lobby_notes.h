// What a lobby's owner tells its members, in English, with names and numbers filled in. Older releases know these
// texts, and the hub finds the names and numbers in them again, to say them in the player's language.
#pragma once

#include "platform/types.h"

#include <optional>
#include <string_view>

inline constexpr char kNoteJoined[] = "%s joined the lobby";
inline constexpr char kNoteLeft[] = "%s left the lobby";
inline constexpr char kNoteRemoved[] = "%s was removed from the lobby";
inline constexpr char kNoteLost[] = "%s lost the connection to the lobby";

inline constexpr char kNoteMatch[] = "Match %d: %s vs %s";
inline constexpr char kNoteSilent[] = "%s does not answer";
inline constexpr char kNoteGameLeft[] = "%s's match ended (their game left it).";
inline constexpr char kNoteBack[] = "Back to the lobby: %s"; // another note, or a whole sentence

inline constexpr char kNoteTournament[] = "Tournament: %d entrants";
inline constexpr char kNoteWon[] = "%s won the match";
inline constexpr char kNoteWalkover[] = "%s won by walkover";
inline constexpr char kNoteChosen[] = "%s won the match (the owner's choice)";
inline constexpr char kNoteChampion[] = "%s is the champion!";
inline constexpr char kNoteHeld[] = "%s lost the connection: the place is held for 90 s";
inline constexpr char kNoteReturned[] = "%s is back in the tournament";
inline constexpr char kNoteTooLate[] = "%s did not come back in time";

struct LobbyNote {
    const char *format; // one of the above
    char names[2][24];
    i32 number;
};
std::optional<LobbyNote> LobbyNote_Read(std::string_view text); // nothing for any other text
