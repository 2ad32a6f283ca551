// What the telephone system tells beside the calls, handed on to the client.
#pragma once

#include <cstdint>

#include "common/result.h"

namespace zan {

struct Call;
struct MessageSummary;
struct RecordInfo;

namespace services {

void on_messages_waiting(uint32_t account, uint32_t count, const MessageSummary* summaries);
void on_unified_message(uint32_t account, const char* sender, const char* body);
void on_server_link(uint32_t value);
void on_busy_by_183(uint32_t call_id, uint32_t value);
void on_turned_call(uint32_t account, const char* number, bool indicate);
void on_record_info(uint32_t account, uint32_t id, const RecordInfo* record);
void on_head_image(uint32_t id, const char* text);

void on_call_back_request(uint32_t account, const char* number);
void on_call_back_timeout(uint32_t account, const char* number);
void on_parked(Call& call);
void on_park_refused(uint32_t id);

}  // namespace services

}  // namespace zan
