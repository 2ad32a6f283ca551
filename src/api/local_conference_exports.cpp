// The conference of three that this machine mixes itself.

#include "calls/conference/local_conference.h"
#include "calls/find_call.h"
#include "calls/media/mutes.h"
#include "service/client_work.h"
#include "zan_call/conferences.h"

using namespace zan;

uint32_t zan_call_localconf_create(uint32_t callid) { return run<for_call<create_local_conference>>(callid); }
uint32_t zan_call_localconf_join(uint32_t callid) { return run<for_call<join_local_conference>>(callid); }
uint32_t zan_call_localconf_drop_conferee(uint32_t callid) { return run<for_call<drop_local_conferee>>(callid); }
uint32_t zan_call_localconf_mute_conferee(uint32_t callid) { return run<for_call<mute_local_conferee>>(callid); }
uint32_t zan_call_localconf_unmute_conferee(uint32_t callid) { return run<for_call<unmute_local_conferee>>(callid); }
uint32_t zan_call_localconf_mute_self(uint32_t callid) { return run<for_call<mute_self_in_local_conference>>(callid); }
uint32_t zan_call_localconf_unmute_self(uint32_t callid) {
    return run<for_call<unmute_self_in_local_conference>>(callid);
}
uint32_t zan_call_localconf_hold() { return run<hold_local_conference>(); }
uint32_t zan_call_localconf_unhold() { return run<resume_local_conference>(); }
uint32_t zan_call_localconf_end() { return run<end_local_conference>(); }

uint32_t zan_call_localconf_get_conferstate(call_s_confer_local_info* info) {
    return run<get_local_conference_info>(info);
}
