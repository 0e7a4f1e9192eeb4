// The first run after a start: logos, memory card, language.
#pragma once

void FirstRun_Main();
