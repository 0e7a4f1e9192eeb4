// Menu voices and the lip movements that go with them.
#pragma once

void LipSync_Clear();
