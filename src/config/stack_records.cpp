#include "config/stack_records.h"

#include <arpa/inet.h>

namespace zan {

bool read_address(const char* text, PA_S_IP_ADDR& address) {
    PA_S_IP_ADDR read;
    if (inet_pton(AF_INET, text, read.aucAddr) == 1)
        read.enFamily = 0;
    else if (inet_pton(AF_INET6, text, read.aucAddr) == 1)
        read.enFamily = 1;
    else
        return false;
    address = read;
    return true;
}

}  // namespace zan
