// Pieces of the snapshots that both of them have.
#pragma once

#include "ui/panels.h"

struct BtlChar;

// The file with a fighter's portrait, looked for only when the character or the costume changes.
class PanelPortrait {
public:
    const char *find(i32 character, i32 costume);
    void forget() { key_ = 0; }

private:
    i32 key_ = 0;
    char path_[kPanelPath] = {};
};

bool Panels_HasMember(const BtlChar *fighter); // a sensible one fights
void Panels_FillMember(PortPanelsMember *out, const BtlChar *fighter, i32 member, PanelPortrait *portrait);
void Panels_FillGauges(PortPanelsGauges *out, const BtlChar *fighter);
void Panels_FillSkills(PortPanelsSkill *out, const BtlChar *fighter);

void PanelsTag_Fill(PortPanelsTagState *state); // of the running tag-team battle
void PanelsTag_ForgetPortraits();
