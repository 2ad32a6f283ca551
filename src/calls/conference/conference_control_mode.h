// A conference control beside this client may place and move calls. The client doesn't hear of those.
#pragma once

#include "calls/call_record.h"

namespace zan {

struct DataConferenceNotice;

void set_conference_control(bool on);
bool conference_control_is_on();
// It also hears of the conference of this call, in the client's place.
bool is_steered_elsewhere(const Call& call);
void remember_call_to_conference(uint32_t call_id);
void forget_call_to_conference();
void keep_call_out_of_conference(Call& call);  // the client hears of it again
bool is_call_to_conference(uint32_t call_id);
void remember_conference_access_call(uint32_t call_id);
void forget_conference_access_call();
bool is_conference_access_call(uint32_t call_id);

void tell_conference_control_connected(const Call& call);
void tell_conference_control_of_data(const Call& call, const DataConferenceNotice& notice);

}  // namespace zan
