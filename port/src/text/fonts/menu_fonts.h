// The fonts in use, and what else the menu text renderer remembers as a whole.
//
// sLock guards all of the renderer. Functions whose names begin with MenuText_ take it; all others expect that their
// caller has it.
#pragma once

#include "text/fonts/font_list.h"

#include <atomic>
#include <mutex>

extern std::mutex sLock;

// What a role, such as the lettering of the menus, is drawn with.
struct MenuFontUse {
    std::atomic<i32> choice; // also read without the lock
    MenuFace face;           // that of the choice
    i32 wantedId;            // asked for while it could not be had yet; 0 for none
};

struct MenuTextState {
    bool fontsLoaded;
    MenuFontList list;
    std::string labelFolder; // empty: the game's lettering stays
    MenuFontUse uses[kFontRoles];

    std::atomic<bool> awaitsLanguage; // the player has yet to choose it, and labels depend on it
    bool labelsThere;                 // a list of labels that can be used
    bool labelsOld;                   // one from an older version
};

// Never destroyed: other threads may still draw when the program ends.
extern MenuTextState &sText;

// Finds the folders and what is in them, and loads the translations.
void menu_text_dirs();

// Everybody who needs the fonts or folders calls this first. The first call may take a while.
void menu_text_fonts();

// Null for "Original".
MenuFontEntry *MenuFonts_Of(i32 choice);
i32 MenuFonts_Choice(i32 id);
bool font_available(i32 choice, u32 role);
void set_font(u32 role, i32 choice);

// Whether a font takes the place of the lettering in textures.
bool MenuFonts_DrawLabels();
