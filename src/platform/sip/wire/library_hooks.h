// For local_address.cpp.
#pragma once

#include "platform/sip/wire/datagram_sockets.h"
