// The console's memory-card library: card 1 is a folder of host files.
//
// Every call is done when it returns; the game fetches its result with the sync call. A changed file takes the place of
// the old one when it is closed, so a full disk or a kill never leaves half a save.
#pragma once

#include "platform/types.h"

inline constexpr i32 kCardWrite = 2; // open modes
inline constexpr i32 kCardCreate = 0x200;

// An online session has a card of its own. An empty folder gives the player's back. Only the game thread may ask.
void Port_CardFolderSet(const char *folder);
const char *Port_CardFolder();

i32 Port_CardInit();
i32 Port_CardInfo(i32 port, i32 slot, i32 *type, i32 *free, i32 *format);
i32 Port_CardOpen(i32 port, i32 slot, const char *path, i32 mode);
i32 Port_CardMakeFolder(i32 port, i32 slot, const char *path);
i32 Port_CardClose(i32 handle);
i32 Port_CardSeek(i32 handle, i32 offset, i32 origin);
i32 Port_CardRead(i32 handle, void *buffer, i32 length);
i32 Port_CardWrite(i32 handle, const void *buffer, i32 length);
i32 Port_CardQuery(i32 port, i32 slot, const char *path);
i32 Port_CardFormat(i32 port);

// Hands over the last call's command and result and returns 1, or returns -1 when there is none.
i32 Port_CardSync(i32 mode, i32 *command, i32 *result);
