// How host and joiner find out about each other: hello, answer, config. The host decides what is played.
#pragma once

#include "net/packets.h"

void Handshake_Greet(NetAddress host); // the joiner
void take_hello(const Datagram &datagram);
void take_answer(const Datagram &datagram);

void Handshake_SendConfig(); // the host, when he has chosen delay and rollback
void take_config(const Datagram &datagram);
void take_config_taken(const Datagram &datagram);
