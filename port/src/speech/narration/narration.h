// Tells players who don't see the screen what happens on it. Once per vertical blank, every screen's narrator looks at
// its screen's record and speaks what has changed since it spoke last. It changes nothing in the game.
//
//     void narrateUltimateMenu()
//     {
//         static i32 said = kNone;
//         if (!gUbMenu)
//             said = kNone;
//         else if (hasTurn(gUbMenu->screen.player) && std::exchange(said, gUbMenu->cursor) != gUbMenu->cursor)
//             say_item(word(kEntries, said), said, 4);
//     }
#pragma once

#include "menus/screen.h"
#include "platform/types.h"
#include "speech/speech.h"

#include <string>

struct FlashPlayer;
struct TextTable;

struct NarrationState {
    bool isStarted; // speech has been on
    i32 blank;      // ticks so far
    bool isInBattle;
    i32 voiceBlank = -1000;                  // when a voice last began; it may read out what the screen shows
    i32 menuVoices = 100, fightVoices = 100; // their loudness in percent
    bool isAfterHeading;                     // the next item waits for it
};
extern NarrationState gNarration;

// A heading is the name of a screen, and is heard at once. An item is what the cursor is on: it cuts the previous one
// short, and says its position in a list of two or more.
void Narration_SayHeading(const std::string &text);
void say_item(const std::string &text, i32 position = -1, i32 count = 0);
void add_position(std::string *text, i32 position, i32 count);

// For screens whose line says all: speaks it as an item when it isn't what was said last.
void Narration_SayChanged(std::string *said, const std::string &line);

// A text in the player's language, with what it has to be filled with. The sense tells apart what English has one word
// for.
[[gnu::format(printf, 1, 2)]] std::string phrase(const char *english, ...);
[[gnu::format(printf, 2, 3)]] std::string phraseOf(const char *sense, const char *english, ...);

// The word for a value; empty for one that has none.
template <std::size_t count>
std::string word(const char *const (&words)[count], i32 value)
{
    return 0 <= value && value < static_cast<i32>(count) ? PortA11y_Tr(words[value]) : "";
}

// The same with its place among all of them.
template <std::size_t count>
std::string listed(const char *const (&words)[count], i32 value)
{
    std::string text = word(words, value);
    add_position(&text, value, count);
    return text;
}

// Whether the player can do something: the screen's animation lets him, and the screen isn't being left.
bool hasTurn(const FlashPlayer &player, bool isLeaving = false);

// The same of a menu screen's record, or of what that begins with.
template <class Screen>
bool hasTurn(const Screen &screen)
{
    return hasTurn(screen.player, screen.flags & (kScreenChosen | kScreenLeaving));
}

// Texts of the game. Those that aren't there are empty.
std::string spoken(const char16_t *text);
std::string text_line(const TextTable *table, i32 entry);
i32 countLines(const TextTable *table); // 0 without one
std::string chara_name(const TextTable *names, const TextTable *secondLines, i32 index);
std::string song_name(i32 song);
std::string Narration_StageName(i32 stage);
