// The battle objects by their ids.
#pragma once

void BtlObj_RebuildTable();
