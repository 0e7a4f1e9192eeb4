// The effects that belong to a stage: weather, smoke, water.
#pragma once

// Around an exchange of the stage.
void EftStage_ResetAll();
void EftStage_Recreate();
