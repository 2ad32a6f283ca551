#include "platform/sip/wire/resolver.h"

#include <resolv.h>

#include <algorithm>
#include <array>
#include <fstream>
#include <functional>
#include <map>
#include <memory>
#include <set>
#include <span>
#include <sstream>
#include <unordered_map>

#include "common/log.h"
#include "platform/call_thread/call_thread.h"
#include "platform/sip/wire/addresses.h"
#include "platform/sip/wire/engine.h"
#include "platform/sip/wire/library.h"
#include "platform/sip/wire/settings.h"
#include "platform/sip/wire/text.h"
#include "platform/timers/timers.h"

namespace zan::sip {

using std::chrono::milliseconds;
using std::chrono::minutes;
using std::chrono::seconds;

namespace {

// Whoever owns a domain may tell of very many, and name very many domains.
constexpr size_t most_records = 20, most_remembered = 1000;

struct Record {
    std::string address;             // A, AAAA
    uint32_t order = 0, weight = 0;  // SRV, NAPTR
    uint16_t port = 0;               // SRV
    std::string target;              // SRV, NAPTR
    std::string service;             // NAPTR

    bool operator==(const Record&) const = default;
};

using Records = std::vector<Record>;
using OnRecords = std::function<void(const Records&)>;

using Question = std::pair<std::string, uint16_t>;  // a name, and the type of its records

struct Remembered {
    milliseconds until{0};
    Records records;
};

// All for the library's thread.
std::map<Question, Remembered> cache;
std::vector<sa> chosen_servers;
std::array<sa, 8> name_servers;
uint32_t name_server_count = 0;
std::vector<std::string> own_domains;  // of this machine: short names belong to them
std::set<std::string> unknown_names;   // that the log has named

// Each has a port of its own, which nobody else can tell: forged answers don't find it.
struct Query {
    Question question;
    std::vector<OnRecords> waiting;
    milliseconds began = timers::now();
    int protocol = IPPROTO_UDP;
    Ref<dnsc> client{};
};
std::unordered_map<const void*, std::unique_ptr<Query>> open_queries;

Record record_from(const dnsrr& rr) {
    Record record;
    char text[64] = "";
    sa address{};
    switch (rr.type) {
        case DNS_TYPE_A:
            sa_set_in(&address, rr.rdata.a.addr, 0);
            sa_ntop(&address, text, sizeof text);
            record.address = text;
            break;
        case DNS_TYPE_AAAA:
            sa_set_in6(&address, rr.rdata.aaaa.addr, 0);
            sa_ntop(&address, text, sizeof text);
            record.address = text;
            break;
        case DNS_TYPE_SRV:
            record.order = rr.rdata.srv.pri;
            record.weight = rr.rdata.srv.weight;
            record.port = rr.rdata.srv.port;
            record.target = rr.rdata.srv.target;
            break;
        case DNS_TYPE_NAPTR:
            record.order = rr.rdata.naptr.order * 65536u + rr.rdata.naptr.pref;
            record.service = rr.rdata.naptr.services;
            record.target = rr.rdata.naptr.replace;
            break;
    }
    return record;
}

void send(std::unique_ptr<Query> query);

void tell(const Query& query, const Records& records) {
    for (const OnRecords& then : query.waiting) then(records);
}

void remember(const Question& question, const Remembered& found) {
    const auto is_over = [](const auto& known) { return known.second.until <= timers::now(); };
    if (cache.size() >= most_remembered && std::erase_if(cache, is_over) == 0) cache.clear();
    cache[question] = found;
}

void on_answer(int error, const dnshdr* header, list* answers, list*, list*, void* context) {
    auto open = open_queries.extract(context);
    if (open.empty()) return;
    std::unique_ptr<Query> query = std::move(open.mapped());
    // The library is still in the middle of it.
    engine::post([last = std::make_shared<Ref<dnsc>>(std::move(query->client))] {});
    if (!error && header->tc && query->protocol == IPPROTO_UDP) {  // too long for a datagram
        query->protocol = IPPROTO_TCP;
        return send(std::move(query));
    }
    Remembered found;
    int64_t lifetime = 30;  // also for the news that there is nothing
    for (const le* entry = error ? nullptr : list_head(answers); entry; entry = entry->next) {
        const auto& rr = *static_cast<const dnsrr*>(entry->data);
        if (rr.type != query->question.second) continue;  // an alias on the way
        if (found.records.empty() || rr.ttl < lifetime) lifetime = rr.ttl;
        found.records.push_back(record_from(rr));
    }
    // Many name servers begin each answer with another one. Who talks to a machine goes on talking to it.
    const auto known = cache.find(query->question);
    const Records before = known == cache.end() ? Records() : known->second.records;
    const auto place = [&before](const Record& record) { return std::ranges::find(before, record) - before.begin(); };
    std::ranges::stable_sort(found.records, [&place](const Record& a, const Record& b) {
        if (a.order != b.order) return a.order < b.order;
        return a.weight != b.weight ? a.weight > b.weight : place(a) < place(b);
    });
    found.records.resize(std::min(found.records.size(), most_records));
    found.until = timers::now() + seconds(std::clamp<int64_t>(lifetime, 1, 3600));
    // A name server that has no network yet knows more in a moment.
    if (!error && header->rcode != DNS_RCODE_SRV_FAIL) remember(query->question, found);
    tell(*query, found.records);
}

void send(std::unique_ptr<Query> query) {
    const auto& [name, type] = query->question;
    if (dnsc_alloc(query->client.out(), nullptr, nullptr, 0) == 0 &&
        dnsc_query_srv(nullptr, query->client.get(), name.c_str(), type, DNS_CLASS_IN, query->protocol,
                       name_servers.data(), &name_server_count, true, on_answer, query.get()) == 0)
        open_queries[query.get()] = std::move(query);
    else
        tell(*query, {});
}

void ask(const std::string& name, uint16_t type, OnRecords then) {
    const auto known = cache.find({name, type});
    if (known != cache.end() && known->second.until > timers::now()) return then(Records(known->second.records));
    // All lines ask for their server at once. While no name server answers the sockets for that would be used up.
    constexpr seconds at_once{2};
    for (auto& [context, query] : open_queries)
        if (query->question == Question(name, type) && timers::now() - query->began < at_once)
            return query->waiting.push_back(std::move(then));
    send(std::make_unique<Query>(Query{{name, type}, {std::move(then)}}));
}

std::vector<std::string> from_hosts_file(const std::string& name) {
    std::vector<std::string> addresses;
    std::ifstream file("/etc/hosts");
    for (std::string line; std::getline(file, line);) {
        std::istringstream words(line.substr(0, line.find('#')));
        std::string address, alias;
        words >> address;
        while (words >> alias)
            if (same(alias, name)) addresses.push_back(address);
    }
    return addresses;
}

// Open questions go to them too, when they are asked again.
void ask_only(std::span<const sa> servers) {
    servers = servers.first(std::min(servers.size(), name_servers.size()));
    const auto is_same = [](const sa& one, const sa& other) { return sa_cmp(&one, &other, SA_ALL); };
    // Others may know the same name by another address.
    if (!std::ranges::equal(servers, std::span(name_servers).first(name_server_count), is_same)) cache.clear();
    std::ranges::copy(servers, name_servers.begin());
    name_server_count = static_cast<uint32_t>(servers.size());
}

bool machine_has_name_servers() {
    std::ifstream file("/etc/resolv.conf");
    for (std::string line; std::getline(file, line);)
        if (line.starts_with("nameserver")) return true;
    return false;
}

// Another network has other name servers, and they are often written down only a moment after the address is there.
void learn_name_servers() {
    // While the cable is out there may be none. It often leads to the same network again.
    if (name_server_count && chosen_servers.empty() && !machine_has_name_servers()) return;
    struct __res_state known{};
    if (res_ninit(&known) != 0) return;
    own_domains.clear();
    for (const char* const* domain = known.dnsrch; *domain; ++domain) own_domains.emplace_back(*domain);
    std::vector<sa> servers;
    for (int i = 0; i < known.nscount; ++i) {
        const sockaddr_in& ipv4 = known.nsaddr_list[i];
        const void* address = ipv4.sin_family ? static_cast<const void*>(&ipv4) : known._u._ext.nsaddrs[i];
        sa server{};
        if (address && sa_set_sa(&server, static_cast<const sockaddr*>(address)) == 0) servers.push_back(server);
    }
    res_nclose(&known);
    ask_only(chosen_servers.empty() ? servers : chosen_servers);
}

// One search; it lives as long as a question is open.
struct Search : std::enable_shared_from_this<Search> {
    std::string host;  // as it was given, and must be on a certificate
    uint16_t port = 0;
    uint32_t transport = sip_udp;
    bool by_ipv4 = true, by_ipv6 = true;  // as this telephone can talk
    OnResolved done;                      // until it has been told
    std::vector<Target> found;
    std::string name;                     // that is asked for now ...
    std::vector<std::string> more_names;  // ... and those to come when nobody knows it
    std::vector<Record> servers;          // of its service, whose addresses aren't known yet
    std::vector<Question> unanswered;     // for services
    milliseconds began = timers::now();

    void begin() {
        learn_name_servers();
        for (const std::string& listed : from_hosts_file(host)) add(listed, port);
        if (host.find('.') == host.npos)
            for (const std::string& domain : own_domains) more_names.push_back(host + '.' + domain);
        more_names.push_back(host);
        ask_for_next_name();
    }

    void ask_for_next_name() {
        if (!done || !found.empty() || more_names.empty()) return finish();
        name = more_names.front();
        more_names.erase(more_names.begin());
        if (!port) return find_service();
        find_addresses(name, port, [self = shared_from_this()] { self->ask_for_next_name(); });
    }

    void finish() {
        if (!found.empty()) remember_silence();
        if (!done) return;
        if (by_ipv4 || by_ipv6) log_once();
        call_thread::post([tell = std::exchange(done, nullptr), found = found] { tell(found); });
    }

    // The telephone tries again and again.
    void log_once() const {
        constexpr size_t most = 1000;  // others may name servers, too
        if (unknown_names.size() == most) unknown_names.clear();
        if (!found.empty())
            unknown_names.erase(host);
        else if (unknown_names.insert(host).second)
            LOG_WARNING("nobody knows %s", host.c_str());
    }

    // Whoever knows the address and says nothing of services won't the next time either. A late answer counts.
    void remember_silence() const {
        for (const Question& question : unanswered)
            if (const auto known = cache.find(question); known == cache.end() || known->second.until <= timers::now())
                remember(question, {timers::now() + minutes(10), {}});
    }

    void find_service() {
        const std::string_view wanted = transport == sip_tls   ? "SIPS+D2T"
                                        : transport == sip_tcp ? "SIP+D2T"
                                                               : "SIP+D2U";
        ask_for_service(name, DNS_TYPE_NAPTR, [self = shared_from_this(), wanted](const Records& services) {
            const char* prefix = self->transport == sip_tls   ? "_sips._tcp."
                                 : self->transport == sip_tcp ? "_sip._tcp."
                                                              : "_sip._udp.";
            std::string service_name = prefix + self->name;
            for (const Record& service : services)
                if (same(service.service, wanted)) {
                    service_name = service.target;
                    break;
                }
            self->ask_for_service(service_name, DNS_TYPE_SRV, [self](const Records& servers) {
                self->servers = servers;
                self->find_server();
            });
        });
    }

    // Some routers never answer such questions: then the address of the name itself must do. A slow answer is waited
    // for almost as long as the search may last: at that address there may be nothing but the company's web pages.
    void ask_for_service(const std::string& service_name, uint16_t type, OnRecords then) {
        const seconds limit(type == DNS_TYPE_SRV ? 7 : 3);
        const auto waiting = std::make_shared<OnRecords>(std::move(then));
        const auto go_on = [waiting](const Records& records) {
            if (*waiting) std::exchange(*waiting, nullptr)(records);
        };
        ask(service_name, type, go_on);
        if (!*waiting) return;
        call_thread::after(std::max(began + limit - timers::now(), milliseconds(0)),
                           [self = shared_from_this(), question = std::pair(service_name, type), waiting, go_on] {
                               engine::post([=] {
                                   if (*waiting) self->unanswered.push_back(question);
                                   go_on({});
                               });
                           });
    }

    void find_server() {
        if (!servers.empty() && found.size() < most_records) {
            const Record next = servers.front();
            servers.erase(servers.begin());
            return find_addresses(next.target, next.port, [self = shared_from_this()] { self->find_server(); });
        }
        if (!found.empty()) return finish();
        find_addresses(name, 0, [self = shared_from_this()] { self->ask_for_next_name(); });
    }

    void find_addresses(const std::string& name, uint16_t at_port, std::function<void()> then) {
        const auto add_all = [self = shared_from_this(), at_port](const Records& records) {
            for (const Record& record : records) self->add(record.address, at_port);
        };
        const auto ask_for_ipv6 = [self = shared_from_this(), name, add_all, then = std::move(then)] {
            if (!self->by_ipv6) return then();
            ask(name, DNS_TYPE_AAAA, [add_all, then](const Records& v6) {
                add_all(v6);
                then();
            });
        };
        if (!by_ipv4) return ask_for_ipv6();
        ask(name, DNS_TYPE_A, [add_all, ask_for_ipv6](const Records& v4) {
            add_all(v4);
            ask_for_ipv6();
        });
    }

    void add(const std::string& address, uint16_t at_port) {
        if (found.size() < most_records && (is_ipv6(address) ? by_ipv6 : by_ipv4))
            found.push_back({address, at_port ? at_port : usual_port(transport), transport, host});
    }
};

}  // namespace

uint16_t usual_port(uint32_t transport) { return transport == sip_tls ? 5061 : 5060; }

void resolve(const std::string& host, uint16_t port, uint32_t transport, OnResolved on_resolved) {
    if (is_numeric(host)) {
        const Target target{usual_form(host), port ? port : usual_port(transport), transport, host};
        return call_thread::post([target, on_resolved = std::move(on_resolved)] { on_resolved({target}); });
    }
    const auto search = std::make_shared<Search>();
    search->host = host;
    search->port = port;
    search->transport = transport;
    search->by_ipv4 = std::ranges::any_of(listening.addresses, std::not_fn(is_ipv6));
    search->by_ipv6 = std::ranges::any_of(listening.addresses, is_ipv6);
    search->done = std::move(on_resolved);
    engine::post([search] { search->begin(); });
    // Name servers may be silent: then what is known so far must do, or another registrar.
    constexpr seconds patience{8};
    call_thread::after(patience, [search] { engine::post([search] { search->finish(); }); });
}

void forget_resolved_names() {
    engine::post([] { cache.clear(); });
}

void use_name_servers(std::vector<Target> servers) {
    engine::post([servers = std::move(servers)] {
        chosen_servers.resize(servers.size());
        for (size_t i = 0; i < servers.size(); ++i)
            sa_set_str(&chosen_servers[i], servers[i].address.c_str(), servers[i].port);
        cache.clear();
    });
}

int engine::hear_only_name_servers(udp_sock* socket) {
    const auto is_forged = [](sa* sender, mbuf*, void*) {
        return std::ranges::none_of(std::span(name_servers).first(name_server_count), [&](const sa& server) {
            return sa_cmp(&server, sender, sa_is_any(&server) ? SA_PORT : SA_ALL);  // 0.0.0.0: this machine
        });
    };
    return udp_register_helper(nullptr, socket, 0, nullptr, is_forged, nullptr);
}

void engine::stop_resolver() {
    const auto unanswered = std::exchange(open_queries, {});
    cache.clear();
}

}  // namespace zan::sip
