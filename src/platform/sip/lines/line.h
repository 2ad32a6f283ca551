// One of the telephone's 24 lines: who it is for its servers, and where they are.
#pragma once

#include <array>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "platform/call_thread/call_thread.h"
#include "platform/sip/lines/dialog.h"

namespace zan::sip {

using call_thread::Timer;
using std::chrono::milliseconds;
using std::chrono::seconds;

using enum RegistrationState;

// Where a server sends this line's calls.
struct Binding {
    uint32_t server;  // which of the five
    Target hop;
    std::string contact;
    bool is_confirmed;  // else the answer has still to come, or nobody waits for it any more
    Login user;         // who can take it back, whoever tries to log in later
};

// One attempt to register: with one server after the other, until one takes the line.
struct RegistrationAttempt {
    SentPtr sent;                   // the last REGISTER
    std::vector<SentPtr> slow;      // to servers that may still say yes, while others are asked
    std::vector<uint32_t> untried;  // servers
    std::vector<uint32_t> asked;    // those that may still let the user in
    std::vector<Target> to_come;    // addresses of the one that is tried
    uint32_t failure = 503;         // of the last one that failed; this one: none was found
    std::string failure_text;
    seconds wanted_pause{};  // by a server that has too much to do
    ShortestTime shortest;
};

struct Registration {
    RegistrationState state = unregistered;
    DialogPtr dialog;
    RegistrationAttempt attempt;
    uint32_t server = 0;             // which of the five is tried or in use
    uint32_t registered_server = 0;  // the last one that took the line
    Target machine;                  // of that one: several may have its name
    std::vector<Target> addresses;   // of the server that is tried or in use
    uint32_t generation = 0;         // of the REGISTER: answers to older ones come too late
    bool asked_for = false;          // someone waits to hear the outcome
    bool only_refreshes = false;
    bool refresh_stopped = false;
    std::vector<Binding> bindings;   // all that the servers have been told, and not asked to forget
    bool corrects_contact = false;   // the server has just seen us at another address
    std::string contact;             // that the far ends of its calls know
    uint32_t failure = 0;            // why the line isn't registered
    bool missed_news = false;        // perhaps: for a moment nothing may have reached the telephone
    std::optional<Login> refused;    // whose password was found wrong
    uint32_t failures = 0;           // of all servers, one after the other
    uint32_t refusals = 0;           // since the line was registered
    uint32_t short_connections = 0;  // that were lost during a call, one after the other
    milliseconds refresh_due{};
    Timer no_answer, no_port, next, way_in, renewal, watch;
};

bool is_same(const SipServer& one, const SipServer& other);

// By which way help was called, and nothing has rung there since.
struct CallForHelp {
    Target hop;
    milliseconds since;
};

struct Line {
    uint32_t id = 0;
    SipAccount account;
    SipSignallingAbilities signalling;
    SipSignallingManner manner;
    SipServerChoice service;

    Registration registration;
    Target server;                           // where requests go
    std::vector<Target> stand_ins;           // its other addresses, for calls when it is silent
    std::map<std::string, Target> outside;   // as its servers see us, by their addresses, when that differs
    std::vector<std::string> service_route;  // through which the network wants our calls
    std::vector<std::string> known_senders;  // addresses of all its servers
    std::string conference_server;           // the machine behind them that has answered at their conference number
    std::string partners_conference_server;  // the one that the user's other telephone deals with
    std::vector<std::string> realms;         // in which they wanted the password for a registration

    std::array<std::vector<Target>, sip_server_count> ways;  // to each server, as they were found last
    std::vector<CallForHelp> calls_for_help;

    std::string number() const;
    std::string authentication_name() const;
    std::string domain() const { return domain_at(registration.server); }
    std::string domain_at(uint32_t server) const;
    std::string address() const;  // "Alice" <sip:alice@example.org>
    std::string uri() const { return uri_at(registration.server); }
    std::string uri_at(uint32_t server) const;
    std::string server_uri(uint32_t server) const;  // of the registrar itself

    // Which of the five there are, and where they are asked: a proxy may stand before the registrar.
    std::vector<uint32_t> servers() const;
    const SipServer& registrar(uint32_t server) const;
    const SipServer& way_to_registrar(uint32_t server) const;
    const SipServer& way_for_calls(uint32_t server) const;
    void find_ways();  // for calls that leave a silent server
    std::vector<Target> found_way(uint32_t server) const;
    // The account may have changed since these were looked up.
    bool still_leads_to(uint32_t server, const std::vector<Target>& found) const;

    uint32_t transport() const;
    std::string scheme() const;                    // of addresses on its server
    std::string appearance(uint32_t index) const;  // one of several telephones' common lines, as Call-Info names it

    // Where others reach this line; `target` says from which side. Who is called at a secure address wants one too.
    std::string contact(const Target& target, bool is_secure = false) const;
    std::string marked_contact(const Target& target) const;  // the same for a server that keeps it
    Target outside_for(const Target& target) const;
    bool has_server(const std::string& address) const;
    bool is_servers_name(const std::string& host) const;  // or one of its addresses
    DialogPtr dialog_with_itself() const;  // what the server knows of it, or hands on to the user's other telephones
    std::string allowed_methods() const;
    bool is_registered() const { return registration.state == registered; }
};

extern std::array<Line, sip_line_count> lines;

// The line that a request is for: by its Contact, and by the server that sends it when two have the same number.
Line& line_for(const Message& request);

// Somebody else's telephone was reached here before, and has died: his server doesn't know that yet.
bool is_for_lost_telephone(const Message& request);

}  // namespace zan::sip
