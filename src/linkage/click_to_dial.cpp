#include "linkage/click_to_dial.h"

#include <algorithm>

#include "calls/call_timers.h"
#include "calls/ending/hang_up.h"
#include "calls/find_call.h"
#include "calls/stage_rows.h"
#include "common/text.h"
#include "conferences/conferences.h"
#include "config/config_readers.h"
#include "events/paired_phone.h"
#include "linkage/phone_calls.h"
#include "linkage/stage_tables.h"
#include "platform/sip/sip_api.h"

namespace zan::linkage {

namespace {

using conferences::ControlLines;
using conferences::ControlRequest;

enum class Notice : uint32_t {
    own_numbers = 105,
    begun = 109,
    connected = 112,
    refused = 113,
    over = 114,
    failed = 115,
};

JointInfo& dialling() { return config::joint_info()[0]; }

Result ask_server(uint32_t account, const ControlRequest& request, sip::OnConferenceAnswer on_answer) {
    const auto text = request.text();
    if (!text) return CALL_E_ERR_PARAM_ERROR;
    return sip::ask_conference_server(account, conferences::server_number(account), *text, std::move(on_answer));
}

void ignore_answer(uint32_t refusal, const std::string&) {
    if (refusal) LOG_WARNING("the server refuses to dial for its user: %u", refusal);
}

bool is_dialled_by_server(const Call& call) {
    return call.aim == CallAim::click_to_dial && call.feature == Feature::none &&
           !config::is_desk_phone(call.account) && !is_phones(call);
}

Result dial(Call& call, const StageArgument&) {
    // One at a time.
    if (const uint32_t last = dialling().local_ctd_call; find_call(last)) hang_up_later(last);
    dialling().local_ctd_call = call.id;
    dialling().far_ctd_call = 0;
    const auto request = ControlRequest()
                             .add("request", "dial")
                             .add("caller-number", text_of(dialling().ctd_number))
                             .add("callee-number", call.remote.number);
    return ask_server(call.account, request, [call_id = call.id](uint32_t refusal, const std::string& text) {
        ignore_answer(refusal, text);
        if (refusal) hang_up_later(call_id);
    });
}

Result hang_up(Call& call, const StageArgument&) {
    if (dialling().local_ctd_call != call.id) return 0;
    const uint32_t far_call = std::exchange(dialling().far_ctd_call, 0);
    dialling().local_ctd_call = 0;
    if (far_call)
        logged(ask_server(call.account, ControlRequest().add("request", "hang-up").add("call-id", far_call),
                          ignore_answer));
    return 0;
}

using namespace stage_rows;

constexpr StageRow rows[] = {
    {CallStage::start, is_dialled_by_server, dial, stop},
    {CallStage::end, is_dialled_by_server, hang_up, stop},
};

CALL_S_CTD_BINDNO_LIST record_of(const ControlLines& notice) {
    CALL_S_CTD_BINDNO_LIST record{};
    record.ulServiceType = notice.number("service-type");
    record.ulCommandType = notice.number("cmd-type");
    record.ulCtdCallID = notice.number("call-id");
    copy_text(record.acCallerNum, notice["caller-number"]);
    copy_text(record.acCalleeNum, notice["callee-number"]);
    for (std::string_view rest = notice["ta-regnumber"]; !rest.empty();) {
        const size_t end = std::min(rest.find('#'), rest.size());
        if (record.ulBindNoCount == std::size(record.acBindNo)) break;
        copy_text(record.acBindNo[record.ulBindNoCount++], rest.substr(0, end));
        rest.remove_prefix(std::min(end + 1, rest.size()));
    }
    return record;
}

void follow(Call& call, Notice notice) {
    const bool has_begun = call.state == CallState::incoming || call.state == CallState::outgoing;
    switch (notice) {
        case Notice::connected:
            if (!has_begun) return;
            clear_deadline(call);
            call.state = CallState::live;
            break;
        case Notice::refused:
        case Notice::over:
        case Notice::failed:
            clear_deadline(call);
            call.state = CallState::ended;
            break;
        default:
            break;
    }
}

}  // namespace

constinit const StageTable click_to_dial_stages = rows;

void ask_for_own_numbers() { logged(ask_server(0, ControlRequest().add("request", "own-numbers"), ignore_answer)); }

bool on_dialling_notice(const ControlLines& lines) {
    constexpr Notice known[] = {Notice::own_numbers, Notice::begun, Notice::connected,
                                Notice::refused,     Notice::over,  Notice::failed};
    const auto notice = static_cast<Notice>(lines.number("cmd-type"));
    if (std::ranges::find(known, notice) == std::end(known)) return false;

    CALL_S_CTD_BINDNO_LIST record = record_of(lines);
    if (notice == Notice::begun) dialling().far_ctd_call = record.ulCtdCallID;
    if (notice == Notice::over) dialling().far_ctd_call = 0;
    const uint32_t call_id = dialling().local_ctd_call;
    if (Call* call = find_call(call_id)) {
        record.ulSipAccountID = call->account;
        follow(*call, notice);
    }
    if (!config::is_desk_phone(record.ulSipAccountID))
        tell(events::click_to_dial, call_id, record.ulServiceType, record);
    return true;
}

}  // namespace zan::linkage
