#pragma once

void EftSprAnim_InitPool();
void EftSprAnim_TermPool();
