// What was set for the stack as a whole.
#pragma once

#include <set>
#include <string>
#include <vector>

#include "platform/sip/sip_records.h"
#include "platform/sip/wire/transports.h"

namespace zan::sip {

struct Settings {
    SessionTimerSettings session_timer;
    uint32_t dscp = 0;
    LocalAddress local_address;
    TlsSettings tls;
    uint32_t new_own_parts = 0;  // of the telephone's certificate: set since its parts last fitted together
    std::string user_agent;
    std::vector<std::string> trusted;  // addresses that may send what only servers may
    bool opens_channels_early = true;
    bool far_end_orders_codecs = true;
    bool lenient_session_timer = false;
    bool lenient_numbers = false;     // some servers don't count their requests upwards
    bool never_says_queued = false;   // some callers hear nothing while 182 takes the place of 180
    bool drops_unused_lines = false;  // from offers: some far ends can't read media lines that are switched off

    uint32_t srtp = 0;  // 0 none, 1 required, 2 optional
    std::set<uint32_t> srtp_suites;
    bool srtp_key_index = false;
    bool srtp_only_over_tls = false;

    uint32_t floor_dscp = 0;  // where the right to present is passed
    TlsSettings floor_tls;
};

extern Settings settings;
extern Listening listening;  // where the stack is reached now; no address: nowhere

bool is_running();

}  // namespace zan::sip
