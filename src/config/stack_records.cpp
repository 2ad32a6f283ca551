/*
 * Reads a text as an IPv4 address, then as IPv6, and notes in family which one fitted.
 */
#include "config/stack_records.h"

#include <arpa/inet.h>

namespace zan {

bool read_address(const char* text, IpAddress& address) {
    IpAddress read;
    if (inet_pton(AF_INET, text, read.address) == 1)
        read.family = 0;
    else if (inet_pton(AF_INET6, text, read.address) == 1)
        read.family = 1;
    else
        return false;
    address = read;
    return true;
}

}  // namespace zan
