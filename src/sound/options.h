// The sound options of the save.
#pragma once

void SndOpt_Apply();
