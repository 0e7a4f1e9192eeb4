// Objects of a stage that move all the time: wheels, flags, animals.
#pragma once

void StgModel_BindAnims();
void StgModel_ClearAnims();
void StgModel_ResetAnims(); // each begins somewhere else
void StgModel_UpdateAnims();
void StgModel_DrawAnims();
