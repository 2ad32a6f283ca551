// What the far end does to a call, or a server says about it: the signalling reports it here.
#pragma once

#include <cstdint>

#include "common/result.h"

namespace zan {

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

uint32_t on_incoming_call(ConnectionInfo* info);  // writes the new call's id into the record
Result admit_incoming_call(const ConnectionInfo* info, Call& call);

uint32_t on_ringback(Call& call, const RingbackInfo* info, const char* message);
uint32_t on_connected(Call& call, const ConnectionInfo* info);
uint32_t on_ended_by_stack(uint32_t call_id, uint32_t site_type, const CallEndInfo* info);
Result on_ended(Call& call, uint32_t site_type, const CallEndInfo* info);

uint32_t on_modify_request(Call& call, uint32_t aim, uint32_t hold_type, const ConferenceFocus* from);
// Own request: 1 this side asked, 0 the far end did.
uint32_t on_modify_result(Call& call, uint32_t result, uint32_t own_request, const uint32_t* joined_ims_conference);
uint32_t on_modify_cancelled(Call& call);
Result on_reinvite(Call& call);

uint32_t on_moved_to_conference(Call& call, const ConferenceFocus* conference);
uint32_t on_data_conference(Call& call, const DataConferenceNotice* notice);
uint32_t on_conference_information(uint32_t call_id, const ConferenceInformation* information);

uint32_t on_transfer_request(Call& call, const TransferInfo* request);
uint32_t on_transfer_result(Call& call, uint32_t unused, uint32_t result);
uint32_t on_transfer_accepted(Call& call);
uint32_t on_replaced_by_other(Call& call);
uint32_t on_replaced(Call& call);
uint32_t on_redirected(Call& call, const void* redirect);
uint32_t on_forwarded(uint32_t account, uint32_t call_id, const ForwardHistory* history);
uint32_t on_remote_info(Call& call, const RemoteInfo* info);
namespace services {

uint32_t on_picked_up_party(Call& call, const char* number, const char* name);

}  // namespace services
uint32_t on_remote_product(Call& call, uint32_t bandwidth, const char* display_name, const char* product,
                           const char* version);
uint32_t on_pin_code_call(uint32_t call_id, uint32_t valid);
uint32_t on_pin_code_result(uint32_t call_id, uint32_t result);
uint32_t on_answered_elsewhere(Call& call);  // another telephone has answered
uint32_t on_remote_control(Call& call, uint32_t remote_control);
uint32_t on_record_result(Call& call, uint32_t result);
uint32_t on_call_back_request(uint32_t account, const char* number);
uint32_t on_call_back_timeout(uint32_t account, const char* number);
uint32_t on_park_refused(uint32_t call_id);
uint32_t on_turned_call(uint32_t account, const char* number, uint32_t indicate);
uint32_t on_ims_result(Call& call, uint32_t result, uint32_t cause);
uint32_t on_dialog_info(Call& call, const ContentType* type, const char* body);
uint32_t on_check_sync(uint32_t account, uint32_t need_reboot);
uint32_t on_conference_label(Call& call, uint8_t m, uint8_t t);
uint32_t on_site_call(uint32_t call_id);
uint32_t on_empty_capabilities(uint32_t call_id);

// Only logged.
uint32_t on_dtmf(uint32_t call_id, uint8_t character);
uint32_t on_h263_multi_picture(uint32_t call_id, uint32_t mode, uint32_t picture_mode, uint32_t pictures);
uint32_t on_conference_password_wanted(uint32_t call_id);
uint32_t on_remote_address(uint32_t call_id, const void* address, uint32_t port, uint32_t bandwidth);
uint32_t on_prepaid_account(uint32_t call_id, uint16_t time_left, uint16_t money_left);
uint32_t on_follow_refresh(uint32_t call_id, uint32_t on);
uint32_t on_follow_refresh_request(uint32_t call_id, uint32_t channel);
uint32_t on_backup_time(uint32_t call_id, uint16_t backup_time);
uint32_t on_master_slave_status(uint32_t call_id, uint32_t value);

}  // namespace zan
