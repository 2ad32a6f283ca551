// What the far end does to a call, or a server says about it: the signalling reports it here.
#pragma once

#include <cstdint>

#include "common/result.h"

namespace zan {

enum class CallChange : uint32_t;
enum class CallRecording : uint32_t;
struct Call;
struct ConnectionInfo;
struct RingbackInfo;
struct CallEndInfo;
struct ConferenceFocus;
struct TransferInfo;
struct ForwardHistory;
struct RemoteInfo;
struct ContentType;
struct DataConferenceNotice;
struct ConferenceInformation;

// Its call id is written: that of the new call, or of the one that has waited for this caller.
Result on_incoming_call(ConnectionInfo& info);

void on_ringback(Call& call, const RingbackInfo& info, const char* message);
void on_connected(Call& call, const ConnectionInfo& info);
void on_ended_by_stack(uint32_t call_id, const CallEndInfo& info);
void on_ended(Call& call, const CallEndInfo& info);

Result on_modify_request(Call& call, CallChange asked, const ConferenceFocus* from);
// Own request: 1 this side asked, 0 the far end did.
void on_modify_result(Call& call, uint32_t result, bool own_request);
void on_may_ask_again(Call& call);  // for what has crossed a wish of the far end's
void on_modify_cancelled(Call& call);

void on_data_conference(Call& call, const DataConferenceNotice& notice);
void on_conference_information(uint32_t call_id, const ConferenceInformation& information);

Result on_transfer_request(Call& call, const TransferInfo& request);
void on_transfer_result(Call& call, uint32_t result);
void on_transfer_accepted(Call& call);
void on_replaced_by_other(Call& call);
void on_forwarded(uint32_t account, uint32_t call_id, const ForwardHistory& history);
void on_remote_info(Call& call, const RemoteInfo& info);
void on_picked_up_party(Call& call, const char* number, const char* name);
void on_remote_product(Call& call, uint32_t bandwidth, const char* display_name, const char* product,
                       const char* version);
void on_answered_elsewhere(Call& call);  // another telephone has answered
void on_record_result(Call& call, uint32_t result);
void on_recorded(Call& call, CallRecording state);  // by somebody else
void on_busy_there(Call& call);
void on_portrait(Call& call, const char* address);
Result on_dialog_info(Call& call, const ContentType& type, const char* body);
void on_check_sync(uint32_t account, bool need_reboot);
void on_conference_label(Call& call, uint8_t m, uint8_t t);
void on_site_call(uint32_t call_id);
void on_empty_capabilities(uint32_t call_id);

}  // namespace zan
