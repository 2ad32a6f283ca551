/*
 * Keeps the list of SIP calls and translates between SIP messages and the records that call
 * control reads. A message finds its call by the dialog's Call-ID and tags, while call control
 * uses the connection number given out by new_call. From a message, the code works out who the
 * other party is and what the call looks like, and trusts headers according to who sent them. A
 * call ends in steps: report_end informs whoever asked for a transfer, let_go stops timers and
 * answers open questions, and forget removes the entry, often seconds later. So the list also
 * holds calls that are over, and each search has to decide whether it wants those.
 */
#include "platform/sip/calls/call.h"

#include <algorithm>
#include <utility>

#include "common/text.h"
#include "platform/signalling/signalling_events.h"
#include "platform/sip/calls/conference_focus.h"
#include "platform/sip/calls/floor.h"
#include "platform/sip/calls/forwarding.h"
#include "platform/sip/calls/sender.h"
#include "platform/sip/calls/transfer.h"
#include "platform/sip/sdp/channels.h"
#include "platform/sip/sdp/picture_parameters.h"
#include "platform/sip/wire/addresses.h"
#include "platform/sip/wire/settings.h"
#include "platform/sip/wire/text.h"

namespace zan::sip {

namespace {

std::vector<CallPtr> calls;
uint32_t last_connection = 0xFFFF;  // those of an H.323 stack have 16 bits: no number stands for two calls

// In a call everybody but the server itself counts as its far end, also who doesn't come through the server.
bool came_through_server(const Call& call, const Message& request) {
    return sender_of(*call.line, request) != Sender::stranger;
}

// Who the network says it is. Anybody can write that: it counts as the server's word, and as that of the networks
// before it when the line is set to rely on them. Who answers a pickup was chosen by the server.
std::vector<std::string_view> asserted_parties(const Call& call, const Message& message) {
    // With the setting on, a request from anybody but a stranger is believed. With it off, only
    // one that the server sends for itself is. A party that asked for privacy isn't named in
    // either case.
    const bool relies_on_networks = call.line->manner.asserted_identity_first;
    const bool is_servers_word =
        message.is_request
            ? message.sender == Sender::server || (relies_on_networks && came_through_server(call, message))
            : call.start.aim == CallAim::pickup || call.dialog->ends_at_server() ||
                  (relies_on_networks && call.dialog->is_through_server());
    if (!is_servers_word || hides_party(message)) return {};
    return message.all("P-Asserted-Identity");
}

// Only the first entry counts here, whereas describe_tel_form looks through all of them. Without a
// believable entry the result is an empty address.
NameAddress asserted_party(const Call& call, const Message& message) {
    const auto asserted = asserted_parties(call, message);
    return asserted.empty() ? NameAddress() : NameAddress::parse(asserted.front());
}

// Who calls, or has answered: what the network vouches for, when the line is set to prefer that.
NameAddress other_party(const Call& call, const Message& message) {
    NameAddress known = asserted_party(call, message);
    // An anonymous sender is replaced by the asserted identity even when the line doesn't prefer
    // it.
    if (!known.uri_text.empty() && (call.line->manner.asserted_identity_first || message.from.uri.user == "anonymous"))
        return known;
    // A request comes from the far end, so From names it. An answer keeps the From of the request
    // it belongs to, so the far end is in To.
    NameAddress party = message.is_request ? message.from : message.to;
    // Many telephones don't say the name, but their server does.
    if (party.name.empty() && party.uri.user == known.uri.user) party.name = known.name;
    return party;
}

void describe_party(const NameAddress& party, ConnectionInfo& info) {
    // An address without a user part is shown by its host, so that the number isn't empty.
    copy_text(info.number, party.uri.user.empty() ? party.uri.host : party.uri.user);
    copy_text(info.display_name, party.name);
    copy_text(info.domain, party.uri.host);
    info.addressed_by_domain = !party.uri.host.empty() && !is_numeric(party.uri.host);
}

// Serves ConnectionInfo and RemoteInfo alike, which name these two fields the same. If several
// entries are tel URIs, the last one stays.
void describe_tel_form(const Call& call, const Message& message, auto& info) {
    for (const std::string_view entry : asserted_parties(call, message)) {
        const NameAddress party = NameAddress::parse(entry);
        if (party.uri.scheme != "tel") continue;
        copy_text(info.tel_number, party.uri.user);
        copy_text(info.tel_display_name, party.name);
    }
}

// Intercoms and desks of a call centre ask a telephone to answer by itself. Only its server may. An intercom is heard,
// and hears nobody until the user wants it.
void describe_auto_answer(const Message& message, ConnectionInfo& info) {
    std::string_view mode = message.header("Answer-Mode");  // Auto;require
    info.auto_answer = same(trimmed(cut(mode, ';')), "Auto");
    for (const std::string_view entry : message.all("Call-Info")) {
        bool asked = false;
        // The presence of the parameter decides, not its value: "answer-after=0" asks for an
        // answer too, with a time of 0.
        const std::string after = parameter(entry, "answer-after", ';', &asked);
        if (!asked) continue;
        info.auto_answer = true;
        info.auto_answer_time = number(after);
    }
    const auto is_intercom = [](std::string_view alert) { return same(parameter(alert, "info"), "intercom"); };
    // The intercom alert alone changes nothing: without a wish for automatic answer the call stays
    // one from a person.
    if (info.auto_answer && std::ranges::any_of(message.all("Alert-Info"), is_intercom))
        info.uri_type = UriType::intercom;
}

// On which of the lines that several telephones have in common it rings, and whose they are.
void describe_shared_line(const Message& message, ConnectionInfo& info) {
    for (const std::string_view entry : message.all("Call-Info")) {
        // Index 0 counts as none. With "appearance-index=2" the call rings on appearance 2; a
        // later entry with an index overwrites an earlier one.
        const uint32_t index = number(parameter(NameAddress::parse(entry).params, "appearance-index"));
        if (index == 0) continue;
        info.shared_line.account = info.account;
        info.shared_line.appearance_index = index;
        copy_text(info.shared_line.display_number, message.to.uri.user);
    }
}

// Each telephone that rings for a call of ours has its own.
bool has_dialog(const Call& call, std::string_view id, std::string_view ours, std::string_view theirs) {
    // All three parts have to match. Forks of one call can share the Call-ID and our tag, and then
    // only the far end's tag tells them apart.
    const auto is_it = [&](const DialogPtr& dialog) {
        return dialog && dialog->call_id == id && dialog->local_tag == ours && dialog->remote_tag == theirs;
    };
    return is_it(call.dialog) || std::ranges::any_of(call.forks, is_it, &Fork::dialog);
}

}  // namespace

// One matching wish in any of the headers is enough: "critical;id" hides the party, "none"
// doesn't.
bool hides_party(const Message& message) {
    const auto hides = [](std::string_view wish) {
        return same(wish, "id") || same(wish, "user") || same(wish, "header");
    };
    for (std::string_view wishes : message.all("Privacy"))
        while (!wishes.empty())
            if (hides(trimmed(cut(wishes, ';')))) return true;
    return false;
}

// The call is in the list from the start, but has no dialog yet. It only points to its line, so
// the line must outlive it. The first call gets number 65536, since the counter is raised before
// use.
CallPtr new_call(Line& line) {
    auto call = std::make_shared<Call>();
    call->id = ++last_connection;
    call->line = &line;
    call->media.line = line.id;
    calls.push_back(call);
    return call;
}

CallPtr find_call(uint32_t connection) {
    // A call that is over is still listed, yet isn't given out: for call control its connection no
    // longer exists.
    for (const CallPtr& call : calls)
        if (call->id == connection) return call->is_over() ? nullptr : call;
    return nullptr;
}

// Unlike the search by number, this also finds calls that are over, so a late message still meets
// its call. Our own tag is in To when the far end sends a request, and in From when it answers
// ours.
CallPtr find_call(const Message& message) {
    const std::string& ours = message.is_request ? message.to_tag : message.from_tag;
    const std::string& theirs = message.is_request ? message.from_tag : message.to_tag;
    for (const CallPtr& call : calls)
        if (has_dialog(*call, message.call_id, ours, theirs)) return call;
    return nullptr;
}

// Compares only the far end's tag, so the call must already be the right one for this request. If
// no fork matches, the call's own dialog is taken.
DialogPtr dialog_of(const Call& call, const Message& request) {
    for (const Fork& fork : call.forks)
        if (fork.dialog->remote_tag == request.from_tag) return fork.dialog;
    return call.dialog;
}

CallPtr call_replaced_by(std::string_view replaces) {
    // From "abc;to-tag=1;from-tag=2" comes the Call-ID "abc", our tag 1 and the far end's tag 2:
    // the header is written from the view of the telephone that receives it.
    const std::string call_id(trimmed(replaces.substr(0, replaces.find(';'))));
    const std::string ours = parameter(replaces, "to-tag"), theirs = parameter(replaces, "from-tag");
    // A call that rings here has to be answered by its user: else whoever calls twice could listen into the room.
    for (const CallPtr& call : calls)
        if (!call->is_over() && call->state != CallState::offered && has_dialog(*call, call_id, ours, theirs))
            return call;
    return nullptr;
}

// This is the live list, not a copy. Whoever does something in a loop over it that may add or
// forget calls has to copy it first, as close_channels does.
const std::vector<CallPtr>& all_calls() { return calls; }

size_t live_calls() {
    return static_cast<size_t>(std::ranges::count_if(calls, [](const CallPtr& call) { return !call->is_over(); }));
}

void forget_all_calls() { calls.clear(); }

// Each question is taken out of the call before it is settled, so nothing that runs meanwhile can
// settle it twice. A change of the far end that was already accepted is only released, as it has
// had its answer; one still open gets 487.
void drop_questions(Call& call) {
    if (const SentPtr change = std::exchange(call.own_change, nullptr)) change->abandon();
    if (const auto change = std::exchange(call.peer_change, std::nullopt))
        change->was_accepted ? release_request(change->request)
                             : answer_request(change->request, 487, "Request Terminated");
    if (const uint64_t transfer = std::exchange(call.transfer.asked, 0))
        answer_request(transfer, 487, "Request Terminated");
}

// Takes the call down without a word to call control, which is the task of report_end.
void let_go(Call& call) {
    drop_questions(call);
    leave_floor(call);
    call.media.is_over = true;
    call.timer.next.stop();
    // Whoever gave up because he heard nothing calls again: then a dead server must have been left.
    if (call.state != CallState::calling || call.way.was_heard || !call.invite) call.way.no_answer.stop();
    call.transfer.last_word.stop();
    call.transfer.again.stop();
    call.transfer.news.stop();
    if (call.state == CallState::accepted && !call.owes_bye) release_request(call.request);
    // Set only here, because the tests above on the no-answer timer and on the accepted request
    // need the state that the call had before.
    call.state = CallState::over;
    call.media.local.reset();
    if (call.owes_bye) return;  // our answer is repeated until then
    // Other telephones that rang for the same call may still answer.
    call.repeat.start(seconds(call.incoming ? 5 : 32), [&call] { forget(call); });
}

// The list may have held the last pointer, so the call must not be touched afterwards unless the
// caller keeps a CallPtr of its own.
void forget(const Call& call) {
    std::erase_if(calls, [&](const CallPtr& other) { return other.get() == &call; });
}

void report_end(Call& call, uint32_t status, uint32_t cause) {
    if (call.is_over()) return;
    // Keeps the call alive to the last line, even if something called on the way forgets it.
    const CallPtr keep = call.shared_from_this();
    report_end_to_referrer(call, status);
    end_untold_transfer(call);
    // Asked again, since the two steps above may have ended the call themselves. Without this,
    // call control could hear of the same end twice.
    if (call.is_over()) return;
    let_go(call);
    call_control.ended(call.app(), {status, 0, cause});
}

// Needs a call that has its dialog. It also writes to the call: the conference, and for an
// incoming call the party, its asserted name and its place.
ConnectionInfo connection_info(Call& call, const Message& message) {
    ConnectionInfo info;
    info.account = call.line->id;
    info.connection = call.id;
    const NameAddress party = other_party(call, message);
    if (call.incoming) {
        // Remembered so that tell_new_party can later see whether the party has changed.
        call.party = party.uri_text;
        call.asserted_name = asserted_party(call, message).name;
    }
    describe_party(party, info);
    describe_tel_form(call, message, info);
    info.remote_address = record_of(message.source.address);
    info.transport = message.source.transport;
    info.through_server = call.dialog->is_through_server();
    info.by_server = call.dialog->entrance == Sender::server;
    info.may_be_conference = may_be_conference(call);
    // Empty unless learn_product has read a message of this call before.
    copy_text(info.remote_product, call.product);
    copy_text(info.remote_version, call.version);
    info.focus = focus_of(call, message);
    call.conference = info.focus.conference_id;
    if (const std::string_view alert = message.header("Alert-Info"); !alert.empty()) {
        constexpr uint32_t other_alert = 7;
        info.alert_type = other_alert;
        copy_text(info.other_alert, alert);
    }
    if (call.incoming) {
        describe_forwarding(*call.line, message, info);
        // Automatic answer takes the server's own word, while the appearance may also come in a
        // call that the server only passes on.
        if (info.by_server) describe_auto_answer(message, info);
        if (info.through_server) describe_shared_line(message, info);
        if (const uint32_t place = info.shared_line.appearance_index) call.place = place;
    }
    if (const auto description = description_in(message)) {
        info.bandwidth = description->bandwidth;
        info.is_video = description->has_picture();
    } else {
        // Only an incoming call can lack an offer; for one placed here the flag stays false.
        info.without_offer = call.incoming;
    }
    // Once it is known, what both sides agreed on counts.
    if (call.media.agreed.peer) info.is_video = call.media.agreed.has(media::main_video);
    return info;
}

void tell_new_party(Call& call, const Message& message) {
    const NameAddress party = asserted_party(call, message);
    // Some servers find the name only during the call.
    const bool has_new_name = !party.name.empty() && party.name != call.asserted_name;
    if (!party.uri.valid() || (party.uri_text == call.party && !has_new_name)) return;
    call.party = party.uri_text;
    call.asserted_name = party.name;
    RemoteInfo info;
    copy_text(info.number, party.uri.user);
    copy_text(info.display_name, party.name);
    describe_tel_form(call, message, info);
    copy_text(info.product, call.product);
    call_control.other_party(call.app(), info);
}

void learn_product(Call& call, const Message& message) {
    std::string_view name = message.header(message.is_request ? "User-Agent" : "Server");
    if (name.empty()) name = message.header("User-Agent");
    if (name.empty()) return;
    // "Phone/2.1 beta" gives the product "Phone" and the version "2.1 beta". Without a separator
    // the whole text is the product and the version is empty.
    const size_t end = name.find_first_of("/ ");
    call.product = name.substr(0, end);
    call.version = end == name.npos ? std::string_view() : name.substr(end + 1);
}

Headers abilities(const Call& call) {
    std::string extensions = "replaces, record-aware";
    if (call.line->signalling.supports_100rel) extensions += ", 100rel";
    if (settings.session_timer.is_on) extensions += ", timer";
    return {{"Allow", call.line->allowed_methods()}, {"Supported", extensions}};
}

Headers place_of(const Call& call) {
    // Place 0 means that the call has no appearance on a shared line, and then there is no header.
    if (!call.place) return {};
    const std::string state = call.is_held_privately ? ";appearance-state=held-private" : "";
    return {{"Call-Info", call.line->appearance(call.place) + state}};
}

// Gives a place to a call that has none yet, by comparing numbers. If appearance 2 is reported
// with number 2001, the first live call on the line whose far end is 2001 gets place 2. Nothing
// happens if a live call there already has place 2.
void learn_place(const Line& line, const SharedLineState& state) {
    const auto is_on_line = [&](const CallPtr& call) { return call->line == &line && !call->is_over(); };
    const auto has_it = [&](const CallPtr& call) { return is_on_line(call) && call->place == state.appearance_index; };
    const auto may_have_it = [&](const CallPtr& call) {
        return is_on_line(call) && !call->place && call->dialog &&
               NameAddress::parse(call->dialog->remote).uri.user == text_of(state.display_number);
    };
    constexpr uint32_t every_place = 0xFFFFFFFF;
    const bool is_one_in_use = state.appearance_index != every_place && !text_of(state.display_number).empty();
    if (!is_one_in_use || std::ranges::any_of(calls, has_it)) return;
    if (const auto found = std::ranges::find_if(calls, may_have_it); found != calls.end())
        (*found)->place = state.appearance_index;
}

std::optional<Description> description_in(const Message& message) {
    // The first SDP part decides; later ones aren't looked at.
    for (const Body& part : message.parts())
        if (part.type == "application/sdp") return Description::parse(part.text);
    return std::nullopt;
}

Body sdp_body(const Description& description) { return {"application/sdp", description.text()}; }

Result set_call_of_connection(uint32_t connection, uint32_t call_id) {
    const CallPtr call = find_call(connection);
    if (!call) return no_connection;
    // Ties the two numberings together: the connection is counted here, the call id is that of
    // call control.
    call->media.call = call_id;
    return done;
}

bool connection_exists(uint32_t connection) { return find_call(connection) != nullptr; }

Result get_local_address_of_connection(uint32_t connection, char* text, uint32_t size) {
    const CallPtr call = find_call(connection);
    if (!text || !size) return no_record;
    // For an unknown connection the buffer still gets an empty text, so the caller never reads old
    // contents.
    copy_text(text, size, call ? std::string_view(call->media.address) : std::string_view());
    return call ? done : no_connection;
}

Result get_video_orientation(uint32_t connection, uint32_t* orientation) {
    const CallPtr call = find_call(connection);
    if (!orientation) return no_record;
    if (!call) return no_connection;
    *orientation = 0;
    // If there are several main video streams the last one counts; without one the orientation is
    // 0.
    for (const StreamOffer& stream : call->media.local->streams)
        if (stream.kind == media::main_video) *orientation = stream.orientation;
    return done;
}

Result get_repairs(uint32_t connection, NonStandardCapabilities* capabilities) {
    const CallPtr call = find_call(connection);
    if (!call) return no_connection;
    auto& words = capabilities->words;
    for (const Stream& stream : call->media.agreed.streams) {
        // Streams that weren't agreed on leave their words as the caller passed them, so the
        // record should come in with zeros.
        if (!stream.agreed) continue;
        using enum NonStandardCapabilities::Word;
        const bool is_sound = stream.kind == media::audio, is_main = stream.kind == media::main_video;
        if (is_sound) {
            words[sound_corrected] = makes_up_for_loss(stream);
        } else {
            // Lost packets are sent again if "nack" is among the common feedback, and can be
            // corrected if a payload type was set for that. Whatever is neither sound nor main
            // video counts as slides.
            words[is_main ? picture_resent : slides_resent] = !common_feedback(stream.ours.feedback, "nack").empty();
            words[is_main ? picture_corrected : slides_corrected] = stream.our_corrections.payload_type != 0;
        }
    }
    return done;
}

void follow_agreement(Call& call) {
    if (call.state == CallState::talking) follow_floor(call);
    // Tested after the floor was handled, so that a call which ended there reports no channels.
    if (!call.is_over()) report_channels(call.media);
}

Result open_channels(uint32_t connection) {
    const CallPtr call = find_call(connection);
    if (!call) return no_connection;
    // Sound is the least that must be agreed on before channels are reported.
    if (!call->media.agreed.has(media::audio)) return wrong_state;
    follow_agreement(*call);
    return done;
}

// Also for a call that has just ended: call control closes its media last.
void close_channels(uint32_t connection) {
    // Walks the list itself, as find_call hides calls that are over. The copy keeps the loop
    // valid, and the call alive, if closing the media changes the list.
    for (const CallPtr& call : std::vector(all_calls()))
        if (call->id == connection) return close_channels(call->media);
}

}  // namespace zan::sip
