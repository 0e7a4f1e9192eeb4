// The keys with which players ask: for the last text again, and for the gauges in a fight.
#pragma once

void SpeechKeys_Load(); // the settings, before any event comes
