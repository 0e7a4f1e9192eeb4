// The menu of an online tag-team battle.
#pragma once

bool TagMenu_Open();
void tag_menu_draw();
