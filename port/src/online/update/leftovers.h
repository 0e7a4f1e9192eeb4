// Files that an update has replaced and that are still to be removed. An update that is cut off leaves them to the next
// start.
#pragma once

#include <string>
#include <vector>

void Leftovers_Add(const std::vector<std::string> &names); // below the program's folder
void Leftovers_Remove();
