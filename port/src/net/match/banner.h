// Who the rival is, over the whole picture while a session from the menus starts.
#pragma once

void session_banner();
bool Banner_OffersToLeave(); // while nobody comes; the player has had time to read it
void Banner_Forget();        // the last one, with each session
