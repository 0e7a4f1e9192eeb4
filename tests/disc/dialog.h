// Writes the part of a menu archive that the message dialog is built from.
#pragma once

#include "tests/disc/bytes.h"

#include <string_view>

Bytes writeDialogArchive(const std::vector<std::u16string_view> &titles = {});
