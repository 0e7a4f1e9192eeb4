// How host and joiner find out about each other: hello, answer, config. The host decides what is played.
#pragma once

#include "net/packets.h"

void Handshake_Greet(NetAddress host); // the joiner
void Match_TakeHello(const Datagram &datagram);
void Match_TakeAnswer(const Datagram &datagram);

void Handshake_SendConfig(); // the host, when he has chosen delay and rollback
void Match_TakeConfig(const Datagram &datagram);
void Match_TakeConfigTaken(const Datagram &datagram);
