// What the battle's display tells the panels while it draws.
#pragma once

#include "ui/panels.h"

struct PanelFeeds {
    PortPanelsTimer timer;
    PortPanelsShown sides[2];
};

struct PanelAllies {
    i32 count;
    i32 viewer; // whose view showed them
    PortPanelsAlly places[kPanelAllies];
};

extern PanelFeeds gPanelFeeds;
extern PanelAllies gPanelAllies[2];

void PanelFeeds_Reset(); // without a battle
