// The texts of the dialogues around the memory card, by their numbers. Number 0 is the title.
#pragma once

#include <string_view>
#include <vector>

std::vector<std::u16string_view> cardMessages();
