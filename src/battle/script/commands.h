// What the battle's scripts can do. The disc numbers the commands; their order in the table is fixed.
#pragma once

#include "sys/tasks/script.h"

constexpr i32 kBtlScriptCommands = 46;
extern GscCommand gBtlScriptCommands[kBtlScriptCommands + 1];

void BtlScript_BindCommands();

// A handler is also called when its command ends.
constexpr bool BtlScript_Begins(i32 mode)
{
    return mode == kGscBegin || mode == kGscAbort;
}

// Those that set up the battle and change fighters.
void BtlScriptCmd_SetTriggers();
void BtlScriptCmd_SetRule();
void BtlScriptCmd_SetSide();
void BtlScriptCmd_SetMember();
void BtlScriptCmd_SetStatus0();
void BtlScriptCmd_SetStatus1();
void BtlScriptCmd_SetSpeakers();
void BtlScriptCmd_SetRewards();
void BtlScriptCmd_Battle();
GscHandler BtlScriptCmd_SetResult;

// Scenes: fighters and camera.
void BtlScriptCmd_EndEvent();
GscHandler BtlScriptCmd_BeginScene;
void BtlScriptCmd_EndScene();
void BtlScriptCmd_PlaceChar();
void BtlScriptCmd_SetCharPos();
void BtlScriptCmd_SetCharDir();
void BtlScriptCmd_ShowChar();
void BtlScriptCmd_HideChar();
void BtlScriptCmd_SetAuraOn();
void BtlScriptCmd_SetAuraOff();
GscHandler BtlScriptCmd_SetChargeFx;
void BtlScriptCmd_ClearChargeFx();
void BtlScriptCmd_BurstChargeFx();
GscHandler BtlScriptCmd_MoveChar;
void BtlScriptCmd_StopCharMoves();
void BtlScriptCmd_SetCamera();
GscHandler BtlScriptCmd_MoveCamera;
void BtlScriptCmd_ClearCamera();
GscHandler BtlScriptCmd_ShakeCamera;
void BtlScriptCmd_StopShake();

// Texts, fades and sound.
void BtlScriptCmd_LoadText();
void BtlScriptCmd_LoadLips();
void BtlScriptCmd_SetWindow();
GscHandler BtlScriptCmd_FadeIn, BtlScriptCmd_FadeOut;
void BtlScriptCmd_ResetFades();
void BtlScriptCmd_PlayBgm();
GscHandler BtlScriptCmd_StopBgm, BtlScriptCmd_PlaySe, BtlScriptCmd_PlayVoice, BtlScriptCmd_Talk;
GscHandler BtlScriptCmd_WaitButton;
