// How the hub's texts are placed and filled in.
#pragma once

#include "menus/hub/view.h"
#include "menus/screen_texts.h"

#include <cstdio>

struct RankedView;

enum HubAlign : i32 { kAlignLeft, kAlignCentre, kAlignRight };

struct TextPlace {
    Real x, middle;
    Real size = 0.6_r;
    Real room = 0.0_r; // a longer text is squeezed; 0 for any width
    i32 style = kTextPlain;
    HubAlign align = kAlignLeft;
};

// In the player's language; names, codes and lines that were filled in as they are.
void HubText_Draw(const TextPlace &place, const char *english);
void HubText_DrawRaw(const TextPlace &place, const char *text);
void HubText_DrawTyped(const TextPlace &place, const char *typed);  // with a caret; the end of what is too long
void HubText_DrawHeading(Real x, Real middle, const char *english); // on a plate

// Texts in the rows of Qv_DrawRowsAt. The value comes in the player's language.
struct RowList {
    i32 selected;
    Real top, pitch;
};
void HubText_DrawRow(const RowList &list, i32 row, const char *label, const char *value);

struct HubLine {
    char text[160];
};

inline HubLine HubText_Fill(const char *english)
{
    HubLine line;
    std::snprintf(line.text, sizeof line.text, "%s", PortText_Line(english));
    return line;
}

template <typename... Values>
HubLine HubText_Fill(const char *english, Values... values)
{
    HubLine line;
    std::snprintf(line.text, sizeof line.text, PortText_Line(english), values...);
    return line;
}

// A text in lines that fit into a width.
struct WrappedText {
    static constexpr i32 kMost = 7;
    char lines[kMost][160];
    i32 count;
};
void HubText_Wrap(WrappedText *out, const char *text, Real size, Real width, i32 most);

const char *HubText_GetCaret(); // blinks
HubLine HubText_GetClock(const char *english, i32 frames);
void HubText_DrawOrb(i32 stars, Real x, Real y, Real height); // 0 for one without any

// The texts of each screen.
void HomeTexts_Draw();
void NewLobbyTexts_Draw();
void JoinTexts_Draw();
void SearchingTexts_Draw();
void ProfileTexts_Draw();
void NameTexts_Draw();
void QuickMatchTexts_Draw();
void WaitingTexts_Draw();
void DataCheckTexts_Draw();
void OptionTexts_Draw();
void TagRoomTexts_Draw();
void LobbyTexts_Draw();
void AddressTexts_Draw();
void TournamentTexts_Draw();
void RankedTexts_Draw();
const char *RankedTexts_WhyEmpty(const RankedView &ranked); // its leaderboard
