/*
 * Runs the SIP stack in a test and turns what it reports into lines of text that the test can wait
 * for. The constructor installs a table of handlers and starts the stack. Reports wait in the call
 * queue until work() runs them on the test's thread; the handlers then write events down, and
 * answer the stack's questions from the public fields of the current Telephone. hears() drives
 * that queue and looks for a line, while pass() moves the timers. Since the handlers find their
 * object through one static pointer, there can be one Telephone at a time.
 */
#include "support/telephone.h"

#include <arpa/inet.h>

#include <future>
#include <thread>

#include "common/text.h"
#include "platform/call_thread/call_queue.h"
#include "platform/signalling/signalling_events.h"
#include "platform/sip/wire/engine.h"
#include "platform/timers/timers.h"
#include "support/sip_peer.h"

namespace zan::test {

// The handlers capture nothing and reach the test's object through this. They don't check it for
// null, so it has to be set as long as the stack can report something.
Telephone* Telephone::current = nullptr;

namespace {

// Appends each value after a space, so "ended", 7001 and 16 become "ended 7001 16". A bool is
// written as 0 or 1. Tests compare the whole line, so another argument in a handler changes what
// they have to wait for.
template <typename... More>
std::string line_of(std::string text, More... more) {
    ((text += ' ' + std::to_string(more)), ...);
    return text;
}
template <typename... Values>
void told(const char* event, Values... values) {
    Telephone::current->write_down(line_of(event, values...));
}

// Two kinds of handlers stand here: those that merely report, and those whose result decides how
// the stack goes on. For the latter, 0 means yes and another number refuses, where the type is
// Result.
SignallingEvents listener() {
    SignallingEvents table;
    table.password = [](uint32_t, Protocol) -> std::function<std::string()> {
        // The function that is handed out keeps a copy of the password as it is now. A test that
        // changes the field reaches later questions, but not a function that was given out before.
        return [password = Telephone::current->password] { return password; };
    };
    table.registered = [](uint32_t line, Protocol, uint32_t status, uint32_t) { told("registered", line, status); };
    table.deregistered = [](uint32_t line, Protocol, uint32_t result, uint32_t) { told("deregistered", line, result); };
    table.server_changed = [](uint32_t line) { told("server_changed", line); };

    table.receive_ports = [](uint32_t, media::MediaType type, IpAddress* place, uint16_t* rtp,
                             uint16_t* rtcp) -> Result {
        if (place->family != 0)
            place->address[15] = 1;  // ::1
        else
            inet_pton(AF_INET, Telephone::current->address.c_str(), place->address);
        // Without ports the stream is refused. Otherwise each media type has its own pair, RTP on
        // the even port and RTCP on the one above: type 0 gets 10500 and 10501, type 1 gets 10502
        // and 10503.
        if (!Telephone::current->has_ports) return 1;
        *rtp = static_cast<uint16_t>(10500 + 2 * type);
        *rtcp = static_cast<uint16_t>(*rtp + 1);
        return 0;
    };
    table.incoming_call = [](ConnectionInfo& info) -> Result {
        Telephone& phone = *Telephone::current;
        // Caller, connection and call number are in place before the event is told, so that
        // `while_told` can already act on this call. The count goes up even if the call is then
        // refused.
        phone.caller = info;
        phone.connection = info.connection;
        sip::set_call_of_connection(info.connection, ++phone.last_call);
        told("incoming_call", phone.last_call);
        // As call control does, the capabilities go to the stack while the call is still being
        // reported. An error there takes the place of `answer_to_calls` and becomes the result.
        if (phone.pre_compares)
            if (const uint32_t error = sip::set_offered_capabilities(info.connection, phone.offer, false)) return error;
        return phone.answer_to_calls;
    };
    table.ringing = [](uint32_t call, const RingbackInfo& ring, const char*) {
        told("ringing", call, ring.status_code);
    };
    table.connected = [](uint32_t call, const ConnectionInfo&) { told("connected", call); };
    table.ended = [](uint32_t call, const CallEndInfo& end) { told("ended", call, end.reason); };
    table.change_result = [](uint32_t call, uint32_t result, bool own) { told("change_result", call, result, own); };
    table.may_ask_again = [](uint32_t call) { told("may_ask_again", call); };
    table.change_withdrawn = [](uint32_t call) { told("change_withdrawn", call); };
    table.transfer_result = [](uint32_t call, uint32_t result) { told("transfer_result", call, result); };
    table.transfer_accepted = [](uint32_t call) { told("transfer_accepted", call); };
    table.forwarded_before = [](uint32_t, uint32_t call, const ForwardHistory& history) {
        Telephone::current->write_down("forwarded " + std::to_string(call) + ' ' + history.numbers[0] + " from " +
                                       history.numbers[1]);
    };
    table.replaced = [](uint32_t call) { told("replaced", call); };
    table.may_be_sent_to = [](uint32_t, std::string_view) { return true; };
    table.transfer_request = [](uint32_t call, const TransferInfo& transfer) -> Result {
        Telephone& phone = *Telephone::current;
        told("transfer_request", call, as_number(transfer.type));
        // Refused unless the test has set `on_transfer`. That function gets the latest connection,
        // which isn't looked up from `call`.
        return phone.on_transfer ? phone.on_transfer(phone.connection) : 1;
    };
    table.change_request = [](uint32_t call, CallChange change, const ConferenceFocus*) -> Result {
        Telephone& phone = *Telephone::current;
        told("change_request", call, as_number(change));
        // A test that sets `on_change` takes over the whole decision, including the call that
        // accepts. Without it, the change is accepted at once, from inside the report.
        if (phone.on_change) return phone.on_change(phone.connection);
        return sip::accept_modification(phone.connection);
    };
    table.presence = [](uint32_t line, const PresenceList* list) {
        // Writes down the first entry of the list and no others.
        Telephone::current->write_down("presence " + std::to_string(line) + ' ' + list->entries->number + ' ' +
                                       std::to_string(list->entries->state));
    };
    table.service_rights_message = [](uint32_t line, const char*) { told("service_rights_message", line); };
    table.settings_changed = [](uint32_t line, bool reboot) { told("settings_changed", line, reboot); };
    table.logged_out = [](uint32_t line) { told("logged_out", line); };
    table.must_register_again = [](uint32_t line) { told("must_register_again", line); };
    table.group_rings = [](uint32_t line, const char* caller, const char* ringing, uint32_t type) {
        Telephone::current->write_down("group_rings " + std::to_string(line) + ' ' + caller + ' ' + ringing + ' ' +
                                       std::to_string(type));
    };
    table.messages_waiting = [](uint32_t line, uint32_t, const MessageSummary* entries) {
        told("messages_waiting", line, entries->new_messages, entries->old_messages);
    };
    table.service_rights = [](uint32_t line, const char*) { told("service_rights", line); };
    table.server_answers = [](uint32_t server) { told("server_answers", server); };
    table.may_open_channels = [](uint32_t call) {
        told("may_open_channels", call);
        // Opened right away and on the latest connection, whatever call was named. The event is
        // told first, so `while_told` runs before the channels are opened.
        logged(sip::open_channels(Telephone::current->connection));
    };
    table.messages_subscribed = [](uint32_t line, uint32_t result) { told("messages_subscribed", line, result); };
    table.text_message = [](uint32_t line, const char* sender, const char*) {
        Telephone::current->write_down("text_message " + std::to_string(line) + ' ' + sender);
        return true;
    };
    table.answered_elsewhere = [](uint32_t call) { told("answered_elsewhere", call); };
    table.other_party = [](uint32_t call, const RemoteInfo& info) {
        Telephone::current->write_down("other_party " + std::to_string(call) + ' ' + info.number);
    };
    table.disconnects_after_deregistration = [](uint32_t) { return false; };
    table.port_changed = [](uint32_t line, uint32_t) { told("port_changed", line); };
    table.channel_opened = [](uint32_t, const media::ChannelRecord* channel) {
        // The record is copied, and put in the list before the event is told: whoever hears of it
        // finds it as the last of `channels`. A change adds another record and leaves the earlier
        // one as it was.
        Telephone::current->channels.push_back(*channel);
        told("channel_opened", channel->media_type, channel->direction);
    };
    table.channel_closed = [](uint32_t, media::MediaType type, media::Direction direction, bool) {
        told("channel_closed", type, direction);
    };
    table.channel_changed = [](uint32_t, const media::ChannelRecord* channel) {
        Telephone::current->channels.push_back(*channel);
        told("channel_changed", channel->media_type, channel->direction);
    };
    table.keys_changed = [](uint32_t, media::MediaType type, media::Direction direction, uint32_t,
                            const media::CryptoRecord*) { told("keys_changed", type, direction); };
    table.capabilities_agreed = [](uint32_t call, MediaComparison*) { told("capabilities_agreed", call); };
    table.whole_picture_request = [](uint32_t call, uint32_t type) { told("whole_picture_request", call, type); };
    table.presentation_requested = [](uint32_t call, const PresentationRequest* request) {
        told("presentation_requested", call, request->has_priority);
        logged(sip::answer_presentation_request(Telephone::current->connection, Telephone::current->lets_present));
    };
    table.presentation_released = [](uint32_t call, const PresentationRequest* release) {
        told("presentation_released", call, release->is_own);
    };
    table.presentation_answered = [](uint32_t call, uint32_t refusal, uint8_t, uint8_t) {
        told("presentation_answered", call, refusal);
    };
    return table;
}

MediaOffer usual_offer() {
    StreamOffer sound;
    for (const Codec* codec : {&codec_named("G711A"), &codec_named("G711U"), &codec_named("G722_64K")})
        sound.formats.push_back({codec, codec->payload_type});
    // 97 for the digits, while sdp() and SipPhone use 101: the two sides number the same format
    // differently, and each has to be sent what it asked for.
    sound.formats.push_back(digit_events(97));
    return {.streams = {sound}};
}

}  // namespace

Telephone::Telephone(std::string own_address, std::function<void(SipStartSettings&)> change)
    : address(std::move(own_address)), offer(usual_offer()) {
    // Both have to be there before sip::start, as a report may come as soon as the stack runs.
    current = this;
    call_control = listener();
    auto config = std::make_unique<SipStartSettings>();
    config->local_address.has_ipv4 = true;
    inet_pton(AF_INET, address.c_str(), &config->local_address.ipv4);
    config->local_address.port = 5060;
    config->local_address.tcp_listen = true;
    config->opens_channels_early = true;
    for (SipSignallingAbilities& signalling : config->abilities) {
        signalling.supports_100rel = signalling.allows_prack = signalling.allows_update = true;
        signalling.allows_info = signalling.allows_refer = signalling.allows_notify = signalling.allows_message = true;
    }
    // Last before the start, so that a test can override what was set above, the address and the
    // abilities included.
    if (change) change(*config);
    // A failure doesn't throw: it becomes an event, such as "doesn't start: 5", and the object
    // exists without a running stack.
    if (const uint32_t error = sip::start(config.get()))
        write_down("doesn't start: " + std::to_string(error));
    else
        settle();
    while_waiting = [this] { work(); };
}

Telephone::~Telephone() {
    // The hook goes first, as it holds `this`. The stack is stopped before the queue is cleared,
    // so that it can't fill it again, and `current` goes last, since handlers use it unchecked.
    while_waiting = nullptr;
    sip::stop();
    call_queue::clear();
    current = nullptr;
}

SipAccount Telephone::account(const std::string& number, const std::vector<std::string>& servers) const {
    SipAccount account;
    copy_text(account.number, number);
    for (size_t i = 0; i < servers.size(); ++i) {
        copy_text(account.servers[i].address, servers[i]);
        account.servers[i].port = servers[i].empty() ? 0 : 5060;
    }
    account.times = {300, 150, 300};
    return account;
}

uint32_t Telephone::register_line(uint32_t line, const std::string& number, const std::vector<std::string>& servers) {
    const SipAccount record = account(number, servers);
    sip::set_account(line, &record, false);
    return sip::register_line(line);
}

bool Telephone::registers_at(SipPeer& server) {
    server.add_user("1001", password);
    register_line(0, "1001", {server.host});
    return hears("registered 0 0");
}

uint32_t Telephone::call(const std::string& target, CallAim aim, uint32_t line) {
    // Calls in both directions share `last_call`, so a test that mixes them counts on from 7001 in
    // the order in which they began. A call that can't be started uses up its number too.
    sip::create_connection(++last_call, line, &connection);
    sip::set_offered_capabilities(connection, offer, false);
    CallDestination start;
    start.aim = aim;
    start.is_for_help = calls_for_help;
    copy_text(start.number, target);
    // On failure the result is 0, but `connection` still holds the one that was created.
    if (const uint32_t error = sip::start_connection(connection, &start)) {
        write_down("isn't started: " + std::to_string(error));
        return 0;
    }
    return connection;
}

void Telephone::settle() {
    std::promise<void> done;
    // Waits until the engine has run this. The promise may be captured by reference because the
    // method doesn't return earlier. The wait has no limit, so the constructor calls it only after
    // a start without error.
    sip::engine::post([&] { done.set_value(); });
    done.get_future().wait();
}

void Telephone::write_down(std::string event) {
    // A copy is stored and the local one handed on, so the text stays valid even if `while_told`
    // calls hears(), which erases from `events`.
    events.push_back(event);
    if (while_told) while_told(event);
}

void Telephone::work() {
    // Doesn't wait for new work, but goes on until the queue is empty, so what a report itself
    // adds is run as well.
    while (call_queue::run_next(std::chrono::milliseconds(0))) {
    }
}

bool Telephone::hears(const std::string& event, std::chrono::milliseconds limit) {
    const auto end = std::chrono::steady_clock::now() + limit;
    while (true) {
        // Work and search come before the look at the clock, so even a limit of 0 gets one full
        // try.
        work();
        if (const auto found = std::ranges::find(events, event); found != events.end()) {
            // What came earlier goes too: with a, b and c written down, hears("b") leaves c, and a
            // later hears("a") needs a new one. So events have to be awaited in their order;
            // heard() takes nothing away.
            events.erase(events.begin(), found + 1);
            return true;
        }
        if (std::chrono::steady_clock::now() > end) {
            // On a timeout the events stay in the list; they are printed to show what came
            // instead.
            std::string text = "heard instead:";
            for (const std::string& other : events) text += " [" + other + "]";
            std::fprintf(stderr, "no [%s]; %s\n", event.c_str(), text.c_str());
            return false;
        }
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
}

void Telephone::pass(std::chrono::milliseconds time) {
    // The timers move first, so that what they queue as they expire is run before this returns.
    // The limit in hears() is real time and isn't touched by it.
    timers::advance(time);
    work();
}

std::string sdp(const std::string& address, int port, const std::string& more, const std::string& formats) {
    // `more` comes last: its attributes belong to the sound stream until it brings an m= line of
    // its own. Its lines have to carry their own line ends.
    return "v=0\r\no=far 1 1 IN IP4 " + address + "\r\ns=-\r\nc=IN IP4 " + address + "\r\nt=0 0\r\nm=audio " +
           std::to_string(port) + " RTP/AVP " + formats + "\r\na=rtpmap:101 telephone-event/8000\r\n" + more;
}

}  // namespace zan::test
