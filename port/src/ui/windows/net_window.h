// The online window, in place of the settings.
#pragma once

void build_net();
