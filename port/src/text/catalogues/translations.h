// The menu language of a run and its translations: of the lettering in the game's menus, by label, and of the texts of
// the port's own screens, by their English line.
//
// A label's id is "group/texture/row": where the lettering stands in the group's pictures. Texts that are returned live
// until the process ends; null means that there is none, and the caller shows what it has. Any thread may ask.
#pragma once

#include "platform/types.h"

struct MenuLanguageOption {
    char locale[16];
    char name[64];
    i32 order;
};

// Both fill a sorted list and return its length. A folder holds the catalogues, below translations/.
i32 MenuTranslation_Available(MenuLanguageOption *options, i32 capacity);
i32 MenuTranslation_List(const char *folder, MenuLanguageOption *options, i32 capacity);

// Whether the player has yet to choose a language at the start.
i32 MenuTranslation_ShouldPrompt(const MenuLanguageOption *options, i32 count);
i32 MenuTranslation_BootPending();
void MenuTranslation_SaveChoice(const char *locale);

// One language is loaded in a run, the first that can be. Returns 0, with a message when that isn't null, if none can.
i32 MenuTranslation_Load(const char *folder, char *message, i32 size);
i32 MenuTranslation_Ensure(); // from the usual folder
const char *MenuTranslation_Locale();

// A label's text in the menu language, and what the game's own lettering shows.
const char *MenuTranslation_Text(const char *id);
const char *MenuTranslation_Original(const char *id);

// What the lettering of a group's first texture shows, row by row, joined by '|'.
const char *MenuTranslation_Group(const char *name);

// Lettering of the stage and song names, row by row through all textures.
inline constexpr i32 kStageLabels = 36;
inline constexpr i32 kSongLabels = 24;
const char *const *MenuTranslation_StageNames();
const char *const *MenuTranslation_SongNames();

// The entries of the main menu that the disc letters, joined by '|', and the one that the port adds.
const char *MenuTranslation_Main();
const char *MenuTranslation_MainOriginal();
const char *MenuTranslation_Item();
const char *MenuTranslation_ItemOriginal();

// A text of the port by its key, such as "quit/confirm".
const char *MenuTranslation_PortText(const char *key);

// A text of the port by its English line. Only a line with directives of printf may serve as a format: in others, a
// percent sign is just that.
const char *MenuTranslation_Line(const char *line);

// Copies the translation of an English line; 0, and nothing is written, when there is none.
i32 Port_TrLine(const char *line, char *out, i32 size);

// The list of the labels that the Portuguese data has in place of the disc's. Returns 0 when it isn't in use.
i32 MenuTranslation_NativeLabelsPath(char *path, i32 size);
