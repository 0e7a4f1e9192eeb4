// Who the rival is, over the whole picture while a session from the menus starts.
#pragma once

void session_banner();
void Banner_Forget(); // the last one, with each session
