/*
 * Fills a call with who is calling whom. For outgoing calls remember_callee checks and stores the
 * dialled number; for incoming ones save_caller_and_line copies the far end's details out of the
 * connection record, and remember_answer later keeps the user's choice of line and picture. The
 * two remember functions check the call's state before they write, so a refused request leaves the
 * call as it was.
 */
#include "calls/call_party_info.h"

#include "calls/call_refusals.h"
#include "calls/conference/call_conference_data.h"
#include "calls/incoming/answer_call.h"
#include "calls/incoming/incoming_admission.h"
#include "calls/outgoing/start_call.h"
#include "common/log.h"
#include "common/quotes.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "config/telephone_system.h"
#include "platform/signalling/signalling_records.h"
#include "zan_call/errors.h"

namespace zan {
namespace {

// A number beyond 127 characters is cut in dialled_number but kept whole in number. Beyond 255 an
// outgoing one is refused.
constexpr size_t longest_dialled_number = 127, longest_number = 255;

// With code 12 and number 5551 the result is 12***5551. The number stays bare if the code is null
// or empty, for click-to-dial, for a telephone system without the prefix, and for desk phones.
std::string with_outgoing_code(uint32_t account, CallAim aim, std::string_view number) {
    const char* code = config::outgoing_code(account);
    const bool needs_code = code && *code && aim != CallAim::click_to_dial &&
                            config::telephone_system(account).has_outgoing_prefix && !config::is_desk_phone(account);
    return needs_code ? std::string(code) + "***" + std::string(number) : std::string(number);
}

void save_shared_line(Call& call, const ConnectionInfo& info) {
    const SharedLineState& line = info.shared_line;
    // Both 0 and no_id mean that the caller named no shared line. A secretary's line is tried
    // instead, and its failure is logged without stopping the call.
    if (line.appearance_index == 0 || line.appearance_index == no_id) {
        if (take_secretary_line(info.account, call)) LOG_ERROR("callbasicSetIncomeCallSCA4OVEX1 fail !");
        return;
    }
    call.line.is_shared = true;
    call.line.id = line.appearance_index;
    call.line.boss_number = text_of(line.display_number);
}

void save_caller(RemoteParty& caller, const ConnectionInfo& info) {
    caller.number = text_of(info.number);
    caller.dialled_number = caller.number.substr(0, longest_dialled_number);
    caller.name = without_quotes(text_of(info.display_name));
    caller.tel_number = text_of(info.tel_number);
    caller.tel_name = without_quotes(text_of(info.tel_display_name));
    caller.domain = text_of(info.domain);
    caller.addressed_by_domain = info.addressed_by_domain;
    caller.address = info.remote_address;
    caller.display_name = text_of(info.remote_alias);
    caller.product = text_of(info.remote_product);
    caller.version = text_of(info.remote_version);
}

}  // namespace

Result remember_callee(Call& call, CallType type, CallAim aim, const char* number) {
    if (call.state != CallState::idle) return CALL_E_ERR_CALL_STATE_ERROR;
    if (type == CallType::unknown) return CALL_E_ERR_PARAM_ERROR;
    std::string dialled = with_outgoing_code(call.account, aim, text_or_empty(number));
    // Measured with the code in front: 3 characters of code, 3 stars and 250 digits make 256 and
    // are refused.
    if (dialled.size() > longest_number) {
        LOG_ERROR("the number is too long: %zu", dialled.size());
        return 1;
    }
    call.type = type;
    call.aim = aim;
    call.transport = config::transport_mode(call.account);
    call.remote.dialled_number = dialled.substr(0, longest_dialled_number);
    // Must stay last, because the move empties the text that the cut copy is taken from.
    call.remote.number = std::move(dialled);
    return 0;
}

Result remember_answer(Call& call, uint32_t line, bool accept_video) {
    if (call.state != CallState::incoming) return refuse_in_state(call);
    // A second answer succeeds but changes nothing: the line and the picture choice of the first
    // one stand.
    if (call.answered) return 0;
    call.line.use_own(line);
    call.accepts_video = accept_video;
    return 0;
}

uint32_t client_transport(uint32_t transport) {
    constexpr uint32_t unknown = 5;
    constexpr uint32_t client_value[] = {0, 2, unknown, 1};
    // The position is the signalling's value: 0 gives 0, 1 gives 2, 3 gives 1. Both 2 and anything
    // from 4 up give 5, unknown; the size test keeps large values from reading past the table.
    return transport < std::size(client_value) ? client_value[transport] : unknown;
}

void save_caller_and_line(Call& call, const ConnectionInfo& info) {
    call.is_incoming = true;
    call.account = info.account;
    call.connection = info.connection;
    call.type = call_type(info.is_video);
    call.transport = client_transport(info.transport);
    call.bandwidth = info.bandwidth;
    save_caller(call.remote, info);

    call.uri_type = info.uri_type;
    call.alert_kind = info.alert_type;
    call.alert_text = text_of(info.other_alert);
    // Reads the uri_type stored just above, so that line has to come first.
    call.paging = info.is_paging || call.uri_type == UriType::paging;
    call.remote_control = info.remote_control;
    call.auto_answer = info.auto_answer;
    call.auto_answer_time = info.auto_answer_time;
    call.have_sdp = !info.without_offer;
    call.is_replacing = info.is_replacing;
    call.replaced_call = info.replaced_call;
    call.media.encrypted = info.uses_h235;

    // Fills the conference data that the next test reads, and must follow the first setting of the
    // type, which would otherwise overwrite the change to video.
    remember_conference(call, info.focus);
    // The server offers the picture later.
    if (call.conference.topology == topology_in_words && (call.conference.media & conference_picture))
        call.type = CallType::video;

    // Set before save_shared_line, which replaces it when the caller named a shared line.
    call.line.id = no_id;
    save_shared_line(call, info);
    // Without forwarding, call.forwarded keeps what it had; with it, the whole record is replaced.
    if (info.is_forwarded)
        call.forwarded = {.is_forwarded = true,
                          .kind = info.forwarder.reason,
                          .forbidden = info.forwarder.was_last,
                          .number = std::string(text_of(info.forwarder.from_number)),
                          .name = without_quotes(text_of(info.forwarder.from_name))};
}

}  // namespace zan
