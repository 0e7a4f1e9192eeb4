// The display of tag-team battles.
#pragma once

void TagBattle_DrawRoster(); // nothing in other battles
