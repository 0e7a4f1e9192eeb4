// Textures of a stage that change all the time.
#pragma once

void StgModel_UpdateTextures();
