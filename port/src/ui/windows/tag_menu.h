// The menu of an online tag-team battle.
#pragma once

bool tag_menu_open();
void tag_menu_draw();
