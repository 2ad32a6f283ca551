// The ways to a server: names, TLS, messages that are too long for a datagram.
#include <arpa/inet.h>
#include <fcntl.h>
#include <gtest/gtest.h>
#include <linux/filter.h>
#include <linux/seccomp.h>
#include <openssl/ssl.h>
#include <sched.h>
#include <sys/mount.h>
#include <sys/prctl.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <fstream>
#include <future>
#include <thread>

#include "common/text.h"
#include "platform/sip/wire/addresses.h"
#include "platform/sip/wire/engine.h"
#include "platform/sip/wire/resolver.h"
#include "platform/sip/wire/settings.h"
#include "sip/name_server.h"
#include "support/client.h"
#include "support/diary.h"
#include "support/sip_phone.h"
#include "support/telephone.h"
#include "support/tls_door.h"

namespace zan::test {

using namespace std::chrono_literals;

TEST(Network, FindsTheServersOfADomain) {
    // The whole chain is needed here: NAPTR leads to the SRV name, SRV to two hosts with ports,
    // and A records to their addresses. The host with the better priority, 10, listens but is
    // silent, so a REGISTER at the other one shows that the telephone went on to priority 20 and
    // used port 5080 from the record.
    NameServer names(own_address(8));
    names.add_service("example.test", "SIP+D2U", "_sip._udp.voice.example.test");
    names.add_server("_sip._udp.voice.example.test", 10, "one.example.test", 5070);
    names.add_server("_sip._udp.voice.example.test", 20, "two.example.test", 5080);
    names.add_address("one.example.test", own_address(2));
    names.add_address("two.example.test", own_address(3));
    SipPeer dead(own_address(2), 5070), good(own_address(3), 5080);
    dead.silent = true;

    Telephone phone;
    sip::use_name_servers({{own_address(8), 5353, sip_udp, ""}});
    SipAccount account = phone.account("1001", {"example.test"});
    account.servers[0].port = 0;  // so that the domain is asked for its servers
    sip::set_account(0, &account, false);
    sip::register_line(0);
    bool reached = false;  // by a REGISTER: nobody knows the user here
    // Each round lets a second pass for the telephone and then gives the second server 5 ms to
    // receive something, so giving up the silent server may take many of the telephone's seconds.
    for (int i = 0; i < 200 && !reached; ++i) {
        phone.pass(1s);
        reached = good.next(5ms).has_value();
    }
    EXPECT_TRUE(reached);
    const int questions = names.questions;
    // One question for NAPTR, one for SRV and one for the address of each of the two hosts is the
    // least that leads here.
    EXPECT_GE(questions, 4);
    sip::register_line(0);
    phone.pass(1s);
    EXPECT_EQ(names.questions, questions);  // remembered
}

TEST(Network, NeedsNoNameServerForABackupWithAnAddress) {
    // The domain comes first in the list and can't be resolved, because the name server takes
    // questions and says nothing. The backup is given as an address, so its REGISTER has to come
    // although the first question is still open or has failed.
    NameServer names(own_address(8));
    names.silent = true;
    SipPeer backup;
    Telephone phone;
    sip::use_name_servers({{own_address(8), 5353, sip_udp, ""}});
    phone.register_line(0, "1001", {"example.test", backup.host});
    phone.pass(8s);
    backup.expect("REGISTER");
}

// Each question has a socket of its own: without a network the host would have none left.
TEST(Network, AsksOnceForTheServerOfAllLines) {
    NameServer names(own_address(8));
    names.silent = true;
    Telephone phone;
    sip::use_name_servers({{own_address(8), 5353, sip_udp, ""}});
    // All lines name the same domain, so they can share one search. The upper limit below is fixed
    // and doesn't grow with sip_line_count; it leaves room for more than one record type or a
    // repetition.
    for (uint32_t line = 0; line < sip_line_count; ++line) phone.register_line(line, "1001", {"example.test"});
    phone.settle();
    std::this_thread::sleep_for(50ms);
    EXPECT_GE(names.questions, 1);
    EXPECT_LT(names.questions, 5);
}

TEST(Network, AsksNobodyAnythingWhenItStops) {
    // Stands outside the block, so that it outlives the telephone and can still count questions
    // that come while the telephone ends or afterwards.
    NameServer names(own_address(8));
    names.silent = true;
    {
        Telephone phone;
        sip::use_name_servers({{own_address(8), 5353, sip_udp, ""}});
        sip::resolve("example.test", 0, sip_udp, [](const std::vector<sip::Target>&) {});
        // Waits up to 200 ms until the first question has arrived. Without this the telephone
        // could be gone before it has asked, and the count of 1 below would fail for the wrong
        // reason.
        for (int i = 0; i < 100 && !names.questions; ++i) std::this_thread::sleep_for(2ms);
    }
    std::this_thread::sleep_for(50ms);
    EXPECT_EQ(names.questions, 1);
}

TEST(Network, FindsAServerByItsShortName) {
    // The C library's resolver takes its search list from this variable in place of the file's. It
    // is set before the telephone starts. Only pbx.example.test has a record, so the failure under
    // wrong.test mustn't end the search.
    setenv("LOCALDOMAIN", "wrong.test example.test", 1);  // as /etc/resolv.conf may say
    NameServer names(own_address(8));
    names.add_address("pbx.example.test", "192.0.2.1");
    Telephone phone;
    sip::use_name_servers({{own_address(8), 5353, sip_udp, ""}});
    // With a port only addresses are wanted; with port 0 services are looked for first, and the
    // short name has to be completed there as well. The port is captured by value, so each
    // callback reports the port that it was asked with, not that of the target.
    for (const uint16_t port : {uint16_t{5060}, uint16_t{0}})
        sip::resolve("pbx", port, sip_udp, [&, port](const std::vector<sip::Target>& targets) {
            const std::string found = targets.empty() ? "nobody" : targets.front().address;
            phone.write_down(found + " at port " + std::to_string(port));
        });
    EXPECT_TRUE(phone.hears("192.0.2.1 at port 5060"));
    EXPECT_TRUE(phone.hears("192.0.2.1 at port 0"));
}

// Leaves the first address, or "nobody", among the telephone's events, where hears() finds it.
// Port 0 makes the resolver look for services too. It doesn't wait, so a test can let time pass or
// change the name server in between.
static void look_up(Telephone& phone, uint16_t port = 5060) {
    sip::resolve("pbx.test", port, sip_udp, [&phone](const std::vector<sip::Target>& targets) {
        phone.write_down(targets.empty() ? "nobody" : targets.front().address);
    });
}

static bool finds(Telephone& phone, const std::string& address) {
    look_up(phone);
    return phone.hears(address);
}

// Writes down which name servers the machine has. The test alone sees it.
static void machine_asks(const std::string& name_servers) {
    // Runs once in the process: it creates an empty file, binds it over /etc/resolv.conf and
    // removes its name, while the mount keeps the file itself alive. The caller must have a mount
    // namespace of its own by then, or the whole machine would get this file.
    static const bool is_own = [] {
        const std::string path = testing::TempDir() + "resolv.conf." + std::to_string(getpid());
        std::ofstream(path).flush();
        return mount(path.c_str(), "/etc/resolv.conf", nullptr, MS_BIND, nullptr) == 0 && unlink(path.c_str()) == 0;
    }();
    ASSERT_TRUE(is_own);
    // Opening truncates the file and writes into the same inode, so the mount goes on showing it.
    // Replacing the file by a rename would not work here.
    std::ofstream("/etc/resolv.conf") << name_servers;
}

TEST(Network, AsksTheNameServersOfTheNetworkThatItIsIn) {
    // The new namespace alone isn't enough: where mounts are shared, the bind mount would spread
    // to the machine, hence MS_PRIVATE for the whole tree. Both come before the name servers and
    // the telephone, because threads take over the namespace of the thread that starts them.
    // Without the privilege for it the test is skipped.
    if (unshare(CLONE_NEWNS) != 0 || mount(nullptr, "/", nullptr, MS_REC | MS_PRIVATE, nullptr) != 0)
        GTEST_SKIP() << "needs files of its own";
    // Port 53, as resolv.conf names addresses without ports. Both know the same name but give
    // different addresses, so the answer tells which of them was asked.
    NameServer at_home(own_address(8), 53), in_the_office(own_address(9), 53);
    at_home.add_address("pbx.test", "192.0.2.1");
    in_the_office.add_address("pbx.test", "192.0.2.2");
    // The telephone starts with no name server at all and has to notice each later change of the
    // file by itself; use_name_servers isn't called in this test.
    machine_asks("");
    Telephone phone;
    machine_asks("nameserver " + own_address(8) + "\n");
    EXPECT_TRUE(finds(phone, "192.0.2.1"));
    // Many a router names itself a second time, for its own link.
    machine_asks("nameserver " + own_address(9) + "\nnameserver fe80::1%lo\n");
    EXPECT_TRUE(finds(phone, "192.0.2.2"));
    // An empty file must not wipe out what was known: the office's server is still asked, or its
    // answer still used.
    machine_asks("");  // the cable was out for a moment
    EXPECT_TRUE(finds(phone, "192.0.2.2"));
}

// As its kernel does after `ipv6.disable=1`
static bool machine_has_no_ipv6() {
    // The jumps count the instructions to skip. Any call but socket() skips 3 and is allowed.
    // socket(AF_INET) passes the first comparison, skips 1 at the second and is allowed too.
    // socket(AF_INET6) skips nothing and fails with EAFNOSUPPORT.
    sock_filter rules[] = {BPF_STMT(BPF_LD | BPF_W | BPF_ABS, offsetof(seccomp_data, nr)),
                           BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, SYS_socket, 0, 3),
                           BPF_STMT(BPF_LD | BPF_W | BPF_ABS, offsetof(seccomp_data, args)),
                           BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, AF_INET6, 0, 1),
                           BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ERRNO | EAFNOSUPPORT),
                           BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ALLOW)};
    const sock_fprog filter{std::size(rules), rules};
    // Without privileges the kernel takes a filter only after PR_SET_NO_NEW_PRIVS, hence this
    // order. A filter can't be removed again: it stays with the calling thread and all threads
    // that this one starts later.
    return prctl(PR_SET_NO_NEW_PRIVS, 1, 0, 0, 0) == 0 && prctl(PR_SET_SECCOMP, SECCOMP_MODE_FILTER, &filter) == 0;
}

TEST(Network, FindsNamesOnAMachineWithoutIPv6) {
    // Has to come before the telephone is made, since threads that already run wouldn't get the
    // filter. The name server isn't disturbed by it, as it uses AF_INET alone.
    if (!machine_has_no_ipv6()) GTEST_SKIP() << "nobody can take it away here";
    NameServer names(own_address(8));
    names.add_address("pbx.test", "192.0.2.1");
    Telephone phone;
    sip::use_name_servers({{own_address(8), 5353, sip_udp, ""}});
    EXPECT_TRUE(finds(phone, "192.0.2.1"));
}

TEST(Network, FindsAServerBehindARouterThatKnowsNoServices) {
    NameServer router(own_address(8));
    // The router answers for A and AAAA and drops all other questions without a word, so the
    // telephone can't tell a missing service from a lost datagram and has to stop waiting at some
    // point.
    router.knows_only_addresses = true;
    router.add_address("pbx.test", "192.0.2.1");
    Telephone phone;
    sip::use_name_servers({{own_address(8), 5353, sip_udp, ""}});
    look_up(phone, 0);
    // The sleep is real time, in which the name server's thread can receive and answer; pass()
    // then moves the telephone on by a second. Seven such rounds must be enough for it to give up
    // on services and take the plain address.
    for (int seconds = 0; seconds < 7; ++seconds) {
        std::this_thread::sleep_for(50ms);
        phone.pass(1s);
    }
    EXPECT_TRUE(phone.hears("192.0.2.1", 1s));
    phone.pass(300s);
    // This time no rounds are given: the address must come within a second, 300 seconds after the
    // first search. So the telephone has to remember that this name server is silent about
    // services.
    look_up(phone, 0);
    EXPECT_TRUE(phone.hears("192.0.2.1", 1s)) << "it waits in vain each time";
}

TEST(Network, WaitsForTheServersOfADomainThatIsAlsoAWebSite) {
    NameServer slow(own_address(8));
    slow.knows_only_addresses = true;
    slow.add_address("pbx.test", "192.0.2.1");
    slow.add_server("_sip._udp.pbx.test", 10, "one.pbx.test", 5070);
    slow.add_address("one.pbx.test", "192.0.2.2");
    Telephone phone;
    sip::use_name_servers({{own_address(8), 5353, sip_udp, ""}});
    look_up(phone, 0);
    for (int seconds = 0; seconds < 6; ++seconds) {
        std::this_thread::sleep_for(50ms);
        phone.pass(1s);
    }
    // From here on the SRV question is answered, provided that the telephone repeats it: what came
    // before was dropped, not kept.
    slow.knows_only_addresses = false;
    EXPECT_TRUE(phone.hears("192.0.2.2"));
}

// The cable was out for a moment: a switch may let nothing through yet, and the servers are where they were.
TEST(Network, RegistersAtTheSameAddressWithoutANameServer) {
    NameServer names(own_address(8));
    SipPeer server;
    server.add_user("1001", "secret");
    names.add_address("pbx.test", server.host);
    Client alice;
    sip::use_name_servers({{own_address(8), 5353, sip_udp, ""}});
    // This first login needs the name server and leaves the telephone with an address for
    // pbx.test. It must be complete before the name server falls silent.
    ASSERT_TRUE(alice.registers_at("pbx.test", "1001"));
    names.silent = true;
    // The address is the same as before, so to the telephone only the event is new. It has to log
    // in again within 5 seconds with the address that it had found earlier, as no question is
    // answered any more.
    alice.change_network(alice.address);
    EXPECT_TRUE(alice.registers(0, 5s));
}

TEST(Network, TakesNoRefusalForAnAnswer) {
    NameServer refuses(own_address(8)), fails(own_address(9));
    // 5 is REFUSED and 2 is SERVFAIL. answer_to leaves the records out as long as a refusal is
    // set, so pbx.test can't be found at first although the second server has it.
    refuses.refusal = 5;
    fails.refusal = 2;
    fails.add_address("pbx.test", "192.0.2.1");
    Telephone phone;
    sip::use_name_servers({{own_address(8), 5353, sip_udp, ""}, {own_address(9), 5353, sip_udp, ""}});
    EXPECT_TRUE(finds(phone, "nobody"));
    // The second search must ask again. Had the telephone kept the refusals as "there is no such
    // name", it would go on finding nobody.
    fails.refusal = 0;  // its own network is there
    EXPECT_TRUE(finds(phone, "192.0.2.1"));
}

TEST(Network, SaysOnceWhichServerNobodyKnows) {
    NameServer names(own_address(8));
    Telephone phone;
    // Made before the first search, so that it sees the line which that search writes. Each of the
    // three searches fails and tells its caller so, but the diary gets one line and not three.
    const test::Diary diary;
    sip::use_name_servers({{own_address(8), 5353, sip_udp, ""}});
    for (int tries = 0; tries < 3; ++tries) EXPECT_TRUE(finds(phone, "nobody"));
    EXPECT_EQ(diary.lines_with("nobody knows pbx.test").size(), 1U);
}

TEST(Network, TakesLongAnswersByTcp) {
    NameServer names(own_address(8));
    // The reply by UDP now has no records and the TC bit set. So "found 1" can come about only
    // when the question is asked again by TCP.
    names.has_long_answers = true;
    names.add_address("long.test", "192.0.2.1");
    Telephone phone;
    sip::use_name_servers({{own_address(8), 5353, sip_udp, ""}});
    sip::resolve("long.test", 5060, sip_udp, [&](const std::vector<sip::Target>& targets) {
        phone.write_down("found " + std::to_string(targets.size()));
    });
    EXPECT_TRUE(phone.hears("found 1"));
}

TEST(Network, BelievesOnlyTheNameServerThatItHasAsked) {
    NameServer names(own_address(8));
    names.is_forestalled = true;
    names.add_address("pbx.test", "192.0.2.1");
    Telephone phone;
    sip::use_name_servers({{own_address(8), 5353, sip_udp, ""}});
    sip::resolve("pbx.test", 5060, sip_udp,
                 [&](const std::vector<sip::Target>& targets) { phone.write_down("found " + targets.at(0).address); });
    EXPECT_TRUE(phone.hears("found 192.0.2.1"));
}

// Whoever talks with the user may send him on to a domain like that.
TEST(Network, IsntHeldUpByADomainWithThousandsOfServers) {
    NameServer names(own_address(8));
    names.has_long_answers = true;
    names.add_address("a.test", "192.0.2.1");
    // All of them fit into one TCP reply: a record has 12 bytes of head, 6 of numbers and 8 for
    // "a.test", so 2400 x 26 = 62400, and 38 for header and question. The length before the reply
    // has 16 bits and ends at 65535. Many more records would make it wrap.
    for (uint16_t port = 1; port <= 2400; ++port) names.add_server("_sip._udp.large.test", 1, "a.test", port);
    Telephone phone;
    sip::use_name_servers({{own_address(8), 5353, sip_udp, ""}});
    const auto begin = std::chrono::steady_clock::now();
    sip::resolve("large.test", 0, sip_udp, [&](const std::vector<sip::Target>& targets) {
        phone.write_down("found " + std::to_string(targets.size()));
    });
    // The list is cut to 20 targets. All 2400 records have the same priority and lead to the same
    // host, so they differ in their ports alone. The limit of 2 s is real time and covers reading
    // them all.
    EXPECT_TRUE(phone.hears("found 20"));
    EXPECT_LT(std::chrono::steady_clock::now() - begin, 2s);
}

TEST(Network, FindsAddressesThatItCanTalkTo) {
    NameServer names(own_address(8));
    names.add_address("both.test", "192.0.2.1");
    names.add_address("both.test", "2001:db8::1");
    const struct {
        bool has_ipv4, has_ipv6;
        // Each expected text ends with a space because the callback puts one after every address.
        // The third case also fixes the order: IPv4 before IPv6.
        std::string addresses;
    } telephones[] = {
        {true, false, "192.0.2.1 "}, {false, true, "2001:db8::1 "}, {true, true, "192.0.2.1 2001:db8::1 "}};
    for (const auto& [has_ipv4, has_ipv6, addresses] : telephones) {
        Telephone phone(own_address(1), [&](SipStartSettings& config) {
            config.local_address.has_ipv4 = has_ipv4;
            config.local_address.has_ipv6 = has_ipv6;
            config.local_address.ipv6[15] = 1;
            config.local_address.port_adaptive = true;
        });
        sip::use_name_servers({{own_address(8), 5353, sip_udp, ""}});
        std::string found;
        // The callback fills found before it writes down "resolved", and the test reads found only
        // after it has heard that. Both have to stay in this order.
        sip::resolve("both.test", 5060, sip_udp, [&](const std::vector<sip::Target>& targets) {
            for (const sip::Target& target : targets) found += target.address + ' ';
            phone.write_down("resolved");
        });
        EXPECT_TRUE(phone.hears("resolved"));
        EXPECT_EQ(found, addresses);
    }
}

struct Tls : testing::Test {
    SipPeer server;
    Telephone phone;

    void register_by_tls(const std::string& authority, uint32_t plain_addresses = 0, const std::string& name = "",
                         uint32_t line = 0) {
        const std::string number = "100" + std::to_string(line + 1);
        server.add_user(number, "secret");
        sip::set_tls_root_certificate(authority.c_str());
        SipServerChoice service;
        service.transport = sip_tls;
        service.tls_with_sip_uri = plain_addresses;
        sip::set_server_choice(line, &service);
        SipAccount account = phone.account(number, {name.empty() ? server.host : name});
        account.servers[0].port = 5061;
        sip::set_account(line, &account, false);
        sip::register_line(line);
    }
};

TEST_F(Tls, RegistersWithAServerThatShowsItsName) {
    const Certificates certificates(server.host);
    TlsDoor door(server.host, certificates.server);
    // By default the telephone gives a "sips:" address as its contact. The second login below asks
    // for plain ones, and then the transport has to stand in a parameter, as "sip:" alone doesn't
    // say that TLS is wanted.
    register_by_tls(certificates.authority);
    EXPECT_TRUE(phone.hears("registered 0 0"));
    EXPECT_EQ(door.opened, 1);
    EXPECT_TRUE(server.binding("1001").contact.starts_with("sips:1001@"));

    // Some servers don't know such addresses.
    register_by_tls(certificates.authority, 1);
    EXPECT_TRUE(phone.hears("registered 0 0"));
    const std::string contact = server.binding("1001").contact;
    EXPECT_TRUE(contact.starts_with("sip:1001@") && contact.ends_with(";transport=tls;line-of=1001")) << contact;
}

TEST_F(Tls, AnOwnCertificateThatCantBeUsedIsToldAndLeavesTheLineAlone) {
    const Certificates certificates(server.host);
    TlsDoor door(server.host, certificates.server);
    EXPECT_EQ(sip::set_tls_server_certificate("/no/such/file"), sip::bad_certificate);
    EXPECT_EQ(sip::set_tls_server_certificate(certificates.authority.c_str()), 0U);  // its key may still come
    EXPECT_EQ(sip::set_tls_server_key_password("secret"), 0U);
    // This key doesn't belong to the certificate that was set two steps before. With the password
    // there too, nothing more can come that would explain it, so the error is told here and not
    // earlier. The login below shows that a line as a client does without this certificate.
    EXPECT_EQ(sip::set_tls_server_key(certificates.locked_key.c_str()), sip::bad_certificate);
    register_by_tls(certificates.authority);
    EXPECT_TRUE(phone.hears("registered 0 0"));
}

TEST_F(Tls, TakesCertificateKeyAndPasswordInAnyOrderAndTellsWhenTheLastOneDoesntFit) {
    const Certificates first("phone.example"), second("other.example");
    // 'c' sets the certificate, 'k' the key and anything else the password. The key file is
    // locked, so certificate and key are of use only together with the password.
    const auto set = [](const Certificates& files, char part, const char* password = "secret") -> uint32_t {
        if (part == 'c') return sip::set_tls_server_certificate(files.server_alone.c_str());
        if (part == 'k') return sip::set_tls_server_key(files.locked_key.c_str());
        return sip::set_tls_server_key_password(password);
    };
    const Certificates* next = &first;
    // Two sets take turns, so from the second round on a new certificate stands for a while beside
    // the old set's key, or the other way round. This must return 0 each time, and the parts must
    // fit when the third is in.
    for (const std::string order : {"cpk", "ckp", "pck", "kcp", "kpc", "cpk"}) {
        for (const char part : order) EXPECT_EQ(set(*next, part), 0U) << order << ' ' << part;
        EXPECT_TRUE(sip::fits_together(sip::settings.tls)) << order;
        EXPECT_EQ(set(*next, 'p', "wrong"), sip::bad_certificate) << order;
        // Puts the right password back, so the next round begins with a set that is complete and
        // fits.
        EXPECT_EQ(set(*next, 'p'), 0U) << order;
        next = next == &first ? &second : &first;
    }
}

TEST_F(Tls, TrustsNoOtherServer) {
    // Two things are wrong, one after the other. First the authority is known but the certificate
    // names somebody.example and not the address that was called; then the authority is a
    // different one. Either must end with 503 before any REGISTER is sent.
    const Certificates certificates("somebody.example"), others("another.example");
    TlsDoor door(server.host, certificates.server);
    register_by_tls(certificates.authority);  // the authority is right, the name isn't
    EXPECT_TRUE(phone.hears("registered 0 503"));
    sip::set_tls_root_certificate(others.authority.c_str());
    sip::register_line(0);
    EXPECT_TRUE(phone.hears("registered 0 503"));
    // Has to be looked at before the checks are turned off below, because the login that succeeds
    // then adds to these counts.
    EXPECT_EQ(server.binding("1001").asked, 0);
    EXPECT_EQ(door.opened, 0);

    // Without checks the same door with the same certificate will do, which shows that nothing but
    // the certificate was in the way before.
    sip::set_tls_anonymous(true);
    sip::register_line(0);
    EXPECT_TRUE(phone.hears("registered 0 0"));
}

// Whoever cuts the connection while it rings, and takes the next one himself, isn't talked to. The server is.
TEST_F(Tls, EndsARingingCallAtItsServerAlone) {
    // "pbx.test.example" begins with the server's name but is another name, so a comparison of the
    // beginning alone would be caught. Both certificates are otherwise valid, each with its own
    // authority.
    const Certificates certificates("pbx.test"), others("pbx.test.example");
    NameServer names(own_address(8));
    names.add_address("pbx.test", server.host);
    sip::use_name_servers({{own_address(8), 5353, sip_udp, ""}});
    for (const std::string& next : {others.server, certificates.server}) {
        auto door = std::make_unique<TlsDoor>(server.host, certificates.server);
        register_by_tls(certificates.authority, 0, "pbx.test");
        ASSERT_TRUE(phone.hears("registered 0 0"));
        phone.call("1002");
        server.reply(server.expect("INVITE"), 180, "Ringing");
        ASSERT_TRUE(phone.hears("ringing " + std::to_string(phone.last_call) + " 180"));
        // The old door has to go first: assigning a new one directly would construct it while the
        // old one still holds the same place. Closing it also cuts the connection by which the
        // call is ringing.
        door.reset();
        door = std::make_unique<TlsDoor>(server.host, next);
        // The call isn't answered yet, so hanging up means a CANCEL, and this needs a new
        // connection. In the first round a stranger takes it and must receive nothing; in the
        // second the server is back and must get it.
        sip::hang_up(phone.connection);
        if (next == certificates.server)
            server.expect("CANCEL");
        else
            EXPECT_TRUE(server.hears_nothing_of("CANCEL", 1s));
    }
}

// Somebody on the way has a good certificate for a name of his own, and the telephone calls him there. Its next login
// would go by the same connection.
TEST_F(Tls, LogsInToItsServerAloneWhereSomebodyElseHasAnswered) {
    const Certificates certificates("pbx.test"), others("somebody.test");
    // Joins both authorities in one file, so that either certificate passes as such and the names
    // alone decide. Done before the path is handed over below.
    std::ofstream(certificates.authority, std::ios::app) << std::ifstream(others.authority).rdbuf();
    NameServer names(own_address(8));
    names.add_address("pbx.test", server.host);
    names.add_address("somebody.test", server.host);
    sip::use_name_servers({{own_address(8), 5353, sip_udp, ""}});
    auto door = std::make_unique<TlsDoor>(server.host, others.server);
    sip::set_tls_root_certificate(certificates.authority.c_str());
    phone.call("sips:bob@somebody.test", CallAim::normal, 1);
    server.expect("INVITE");
    register_by_tls(certificates.authority, 0, "pbx.test");
    EXPECT_TRUE(phone.hears("registered 0 503"));
    EXPECT_EQ(server.binding("1001").asked, 0);

    // Where its server is wanted nobody else is called any more.
    phone.call("sips:bob@somebody.test", CallAim::normal, 1);
    EXPECT_TRUE(server.hears_nothing_of("INVITE", 1s));
    door.reset();
    door = std::make_unique<TlsDoor>(server.host, certificates.server);
    sip::register_line(0);
    EXPECT_TRUE(phone.hears("registered 0 0"));
}

constexpr const char* ping = "\r\n\r\n";  // which the telephone answers

// Its next login would go to him.
TEST_F(Tls, TakesNobodyForItsServerWhoOnlyComesFromItsPort) {
    const Certificates certificates(server.host), own("phone.example");
    // With a certificate of its own the telephone accepts TLS connections, which the callers below
    // need.
    ASSERT_EQ(sip::set_tls_server_certificate(own.server.c_str()), 0u);
    sip::set_tls_root_certificate(certificates.authority.c_str());
    phone.settle();
    // Comes from the server's address and port before any line is registered there, when nothing
    // speaks against it, and so gets its answer. The login after it must still succeed although
    // this connection stands.
    auto early = std::make_unique<TlsCaller>(server.host, 5061, phone.address);
    EXPECT_NE(early->answer_to(ping), "");
    auto door = std::make_unique<TlsDoor>(server.host, certificates.server);
    register_by_tls(certificates.authority);
    ASSERT_TRUE(phone.hears("registered 0 0"));
    // Both have to let go of port 5061 before the last caller can come from it. The caller from
    // 5071 shows that the telephone still answers strangers; the one from the server's port gets
    // nothing, since a connection from there could pass for the one to the server.
    early.reset();
    door.reset();
    EXPECT_NE(TlsCaller(server.host, 5071, phone.address).answer_to(ping), "");
    EXPECT_EQ(TlsCaller(server.host, 5061, phone.address).answer_to(ping), "");
}

// Some servers call by connections of their own. Whoever is on the way can use their address, too.
TEST_F(Tls, ObeysWhoShowsTheCertificateOfItsServer) {
    const Certificates certificates(server.host), own("phone.example");
    ASSERT_EQ(sip::set_tls_server_certificate(own.server.c_str()), 0u);
    const TlsDoor door(server.host, certificates.server);
    register_by_tls(certificates.authority);
    ASSERT_TRUE(phone.hears("registered 0 0"));
    // Sends a NOTIFY over a new connection from the server's address, with port 0 for any free
    // one, and returns the status, or 0 when nothing came back.
    const auto answer_to_order = [&](const std::string& certificate) {
        const SipText order = server.request("NOTIFY", "sips:1001@" + phone.address).set("Event", "nothing");
        const std::string answer = TlsCaller(server.host, 0, phone.address, certificate).answer_to(order.text());
        return answer.empty() ? 0 : SipText::parse(answer).status();
    };
    // The address is the same in all three cases. No certificate and one with another name give
    // 403; the one that names the server of the line gives 200.
    EXPECT_EQ(answer_to_order(""), 403);
    EXPECT_EQ(answer_to_order(own.server), 403);
    EXPECT_EQ(answer_to_order(certificates.server), 200);
}

// Registrar and proxy may be one machine, with a certificate that names it once.
TEST_F(Tls, CallsByTheProxyOfTheSameLine) {
    const Certificates certificates(server.host);
    const TlsDoor door(server.host, certificates.server);
    NameServer names(own_address(8));
    names.add_address("proxy.test", server.host);
    sip::use_name_servers({{own_address(8), 5353, sip_udp, ""}});
    register_by_tls(certificates.authority);
    ASSERT_TRUE(phone.hears("registered 0 0"));
    SipAccount account = phone.account("1001", {server.host});
    // The account now has a proxy beside its registrar, both at port 5061 of the same machine. The
    // certificate names the registrar's address only, so "proxy.test" isn't on it. The INVITE has
    // to go out all the same, since the connection is already proven for this line's registrar.
    account.servers[0].port = account.proxies[0].port = 5061;
    copy_text(account.proxies[0].address, "proxy.test");
    sip::set_account(0, &account, false);
    sip::register_line(0);
    ASSERT_TRUE(phone.hears("registered 0 0"));
    phone.settle();
    phone.call("1002");
    server.expect("INVITE");
}

struct TlsOfTwoCompanies : Tls {
    NameServer names{own_address(8)};

    // Both names get the same address, so only the certificate can tell the two servers apart. The
    // second login starts without waiting for the first, and each line must come to its own
    // result.
    void register_at(const std::string& first, const std::string& second, const std::string& authority) {
        for (const std::string& name : {first, second}) names.add_address(name, server.host);
        sip::use_name_servers({{own_address(8), 5353, sip_udp, ""}});
        register_by_tls(authority, 0, first, 0);
        register_by_tls(authority, 0, second, 1);
    }
};

// In the network of one of them the name of the other leads to its own server.
TEST_F(TlsOfTwoCompanies, EachLineLogsInToItsOwn) {
    const Certificates certificates("second.test");
    const Diary diary;
    const TlsDoor door(server.host, certificates.server);
    register_at("first.test", "second.test", certificates.authority);
    EXPECT_TRUE(phone.hears("registered 0 503"));
    EXPECT_TRUE(phone.hears("registered 1 0"));
    for (int tries = 0; tries < 3; ++tries) {
        sip::register_line(0);
        EXPECT_TRUE(phone.hears("registered 0 503"));
    }
    EXPECT_EQ(server.binding("1001").asked, 0);
    EXPECT_EQ(diary.lines_with("first.test isn't asked").size(), 1U);
}

TEST_F(TlsOfTwoCompanies, BothLogInWhereTheCertificateIsForBoth) {
    const Certificates certificates("*.host.test");
    const TlsDoor door(server.host, certificates.server);
    register_at("first.host.test", "second.host.test", certificates.authority);
    EXPECT_TRUE(phone.hears("registered 0 0"));
    EXPECT_TRUE(phone.hears("registered 1 0"));
    // The wildcard covers both names, so both lines share one connection. A second one would count
    // as 2 here.
    EXPECT_EQ(door.opened, 1);
}

// It may have forgotten that connection, and serve all others.
TEST_F(Tls, TriesAnotherConnectionWhenTheServerNeverBegins) {
    // An ordinary TCP listener that takes the connection and never says a word of TLS. It doesn't
    // block, so the loop below can try accept() and let the telephone work by turns, for up to 5
    // seconds (500 x 10 ms).
    const int listener = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0), on = 1;
    setsockopt(listener, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
    sockaddr_in place{AF_INET, htons(5061), {}, {}};
    inet_pton(AF_INET, server.host.c_str(), &place.sin_addr);
    ASSERT_EQ(bind(listener, reinterpret_cast<const sockaddr*>(&place), sizeof place), 0);
    listen(listener, 1);
    const Certificates certificates(server.host);
    register_by_tls(certificates.authority);
    int forgotten = -1;
    for (int i = 0; i < 500 && forgotten < 0; ++i) {
        phone.work(), server.next(10ms);
        forgotten = accept(listener, nullptr, nullptr);
    }
    ASSERT_GE(forgotten, 0);
    // Frees the port for a proper door. The accepted connection stays open on purpose until the
    // end: closing it would tell the telephone that it is dead, while the test wants it to find
    // out by waiting, which ends with 408.
    close(listener);
    const TlsDoor door(server.host, certificates.server);
    ASSERT_TRUE(phone.hears("registered 0 408", 60s));
    server.next(200ms);
    phone.pass(10s);  // the telephone tries again by itself
    EXPECT_TRUE(phone.hears("registered 0 0"));
    close(forgotten);
}

TEST_F(Tls, LeavesAtOnceWhoEndsTheConnectionWithoutAnAnswer) {
    const Certificates certificates(server.host);
    TlsDoor door(server.host, certificates.server);
    // The server takes the REGISTER but doesn't answer. Its connections are dropped again and
    // again until the telephone reports something, so it doesn't matter when exactly the REGISTER
    // arrives. The result must be 503 for a lost connection, not a timeout.
    server.silent = true;
    register_by_tls(certificates.authority);
    for (int i = 0; i < 500 && phone.events.empty(); ++i) server.drop_connections(), server.next(10ms);
    EXPECT_TRUE(phone.hears("registered 0 503"));
}

TEST_F(Tls, ShowsACertificateOfItsOwn) {
    const Certificates certificates("phone.example");
    // Before a certificate is set no name can be read at the TLS port. Afterwards the test tries
    // for up to 3 seconds (300 x 10 ms), as the new certificate needn't be in use at once.
    EXPECT_EQ(name_on_certificate_at(phone.address, sip::listening.tls_port), "");
    ASSERT_EQ(sip::set_tls_server_certificate(certificates.server.c_str()), 0u);
    std::string name;
    for (int i = 0; i < 300 && name.empty(); ++i) {
        server.next(10ms);
        name = name_on_certificate_at(phone.address, sip::listening.tls_port);
    }
    EXPECT_EQ(name, "phone.example");
}

// Nobody can open a TLS connection to a phone without a certificate: it is called over the one that it has opened.
TEST_F(Tls, NamesTheConnectionOverWhichItIsCalled) {
    const Certificates certificates(server.host);
    TlsDoor door(server.host, certificates.server);
    register_by_tls(certificates.authority);
    ASSERT_TRUE(phone.hears("registered 0 0"));
    phone.call("1002");
    // from_host and from_port are the telephone's end of the connection that it opened itself. The
    // Contact must name exactly these, and not a port where it listens, or the server would have
    // nowhere to send its requests.
    const SipText invite = server.expect("INVITE");
    EXPECT_EQ(uri_in(invite.header("Contact")),
              "sips:1001@" + invite.from_host + ':' + std::to_string(invite.from_port));
}

// The host, and the service's own web requests, check certificates as they like.
TEST_F(Tls, LeavesOthersConnectionsAlone) {
    // A telephone from the fixture runs in the same process and uses the same library. A context
    // that is made here must still hand its own verify mode on to its connections.
    SSL_CTX* context = SSL_CTX_new(TLS_client_method());
    SSL_CTX_set_verify(context, SSL_VERIFY_PEER, nullptr);
    SSL* connection = SSL_new(context);
    EXPECT_EQ(SSL_get_verify_mode(connection), SSL_VERIFY_PEER);
    SSL_free(connection);
    SSL_CTX_free(context);
}

TEST_F(Tls, RefusesCertificatesThatCantBeUsed) {
    EXPECT_EQ(sip::set_tls_root_certificate("/nowhere.pem"), sip::bad_certificate);
}

// Calls bob by his address, without a registrar, and puts text into an extra body so that the
// INVITE grows past what should go in a datagram. It counts last_call up, so that tests can listen
// for events of this call. The ASSERT leaves this function alone; the calling test goes on.
static void call_with_long_text(Telephone& alice, const SipPhone& bob, const std::string& text) {
    const SipExtraBody body{"text", "plain", nullptr, text.c_str()};
    sip::create_connection(++alice.last_call, 0, &alice.connection);
    sip::set_offered_capabilities(alice.connection, alice.offer, false);
    sip::set_extra_body(alice.connection, &body);
    CallDestination start;
    start.aim = CallAim::ip_address;
    std::snprintf(start.number, sizeof start.number, "%s", bob.host.c_str());
    ASSERT_EQ(sip::start_connection(alice.connection, &start), 0u);
}

// The far end's requests would go where nobody listens.
TEST(Network, NamesNoPortOfAConnectionForDatagrams) {
    SipPhone server;
    Telephone phone;
    ASSERT_TRUE(phone.registers_at(server));
    // With 1500 bytes of text the INVITE goes by TCP. The 407 makes the telephone send a second
    // one with a login, when the TCP connection already stands. The Contact must be the same in
    // both and not take over that connection's port.
    call_with_long_text(phone, server, std::string(1500, 'x'));
    const SipText invite = server.expect("INVITE");
    ASSERT_TRUE(invite.header("Via").starts_with("SIP/2.0/TCP")) << invite.header("Via");
    SipText question = server.answer_to(invite, 407);
    server.send_back(invite, question.add("Proxy-Authenticate", "Digest realm=\"x\", nonce=\"1\""));
    server.expect("ACK");
    EXPECT_EQ(server.expect("INVITE").header("Contact"), invite.header("Contact"));
}

// Datagrams of this size get lost on many ways: the phone uses TCP, when the far end takes it.
TEST(Network, SendsLongRequestsByTcp) {
    Telephone alice;
    const std::string long_text(1500, 'x');
    // Each round has a bob at another address, so what the telephone learned about the first can't
    // influence the second. Where connections are swallowed, the same INVITE must arrive by UDP,
    // with its text complete.
    for (const auto& [swallowed, way] : {std::pair{false, "SIP/2.0/TCP"}, {true, "SIP/2.0/UDP"}}) {
        SipPhone bob(own_address(swallowed ? 4 : 3));
        if (swallowed) bob.swallow_connections();
        call_with_long_text(alice, bob, long_text);
        const SipText invite = bob.expect("INVITE");
        EXPECT_TRUE(invite.header("Via").starts_with(way)) << invite.header("Via");
        EXPECT_NE(invite.body.find(long_text), std::string::npos);
        bob.send_back(invite, bob.answer_to(invite, 200).with_body("application/sdp", bob.description()));
        EXPECT_TRUE(alice.hears("connected " + std::to_string(alice.last_call)));
    }
}

TEST(Network, SendsTheNextLongCallInDatagramsWhenNobodyAnsweredByTcp) {
    Telephone alice;
    SipPhone bob;
    // Bob answers neither call. After the first, by TCP, has brought nothing, the next one to the
    // same address must choose UDP. Hence one bob for both rounds, unlike in the test above.
    for (const std::string way : {"SIP/2.0/TCP", "SIP/2.0/UDP"}) {
        call_with_long_text(alice, bob, std::string(1500, 'x'));
        const SipText invite = bob.expect("INVITE");
        EXPECT_TRUE(invite.header("Via").starts_with(way)) << invite.header("Via");
        bob.next(5s);
        sip::hang_up(alice.connection);
    }
}

TEST(Network, RepeatsWhatIsntAnsweredAsOftenAsItIsTold) {
    Telephone alice;
    sip::set_repetition({.first = 100, .longest = 200});
    SipPhone bob;
    SipText last;
    // Returns how long it takes until this many copies have arrived. The last copy stays in last,
    // from which bob's side of the call is made below.
    const auto time_until = [&](int copies, const std::string& method) {
        const auto begin = std::chrono::steady_clock::now();
        for (int i = 0; i < copies; ++i) last = bob.expect(method);
        return std::chrono::steady_clock::now() - begin;
    };
    const uint32_t connection = alice.call(bob.host, CallAim::ip_address);
    // The pause doubles without a limit for INVITE: 100 + 200 + 400 + 800 ms puts the fifth copy
    // at 1.5 s. Beginning with 500 ms it would be 7.5 s, so 6 s tells the two apart.
    EXPECT_LT(time_until(5, "INVITE"), 6s) << "after 1.5 s, and else after 7.5 s";
    SipLeg call = bob.called_by(last);
    bob.answers(call);
    ASSERT_TRUE(alice.hears("connected 7001"));
    sip::hang_up(connection, 486);
    // For BYE the pause stops growing at the longest: 100 + 5 x 200 ms puts the seventh copy at
    // 1.1 s. With 500 ms and a longest pause of 4 s it would be 15.5 s.
    EXPECT_LT(time_until(7, "BYE"), 10s) << "after 1.1 s, and else after 15.5 s";
}

TEST(Network, TriesNoOtherWayForACallThatIsOver) {
    Telephone alice;
    SipPhone bob(own_address(4));
    // The telephone's connection leads nowhere, so the INVITE would later be sent by UDP instead.
    // The call is hung up before that, and bob must see no datagram within 5 seconds.
    bob.swallow_connections();
    call_with_long_text(alice, bob, std::string(1500, 'x'));
    EXPECT_EQ(sip::hang_up(alice.connection, {}), 0u);
    EXPECT_FALSE(bob.next(5s)) << "it rings for nobody";
}

// Who was registered when the client ended is called at the same place as soon as it starts again.
TEST(Network, IsOpenForConnectionsWhileItReadsItsCertificates) {
    const std::string certificates = testing::TempDir() + "certificates." + std::to_string(getpid());
    // Opening a pipe like this for writing waits until somebody opens it for reading, and the
    // reader then waits for data or the end. So the test can hold the telephone in the middle of
    // reading its certificates and look at the port meanwhile. SSL_CERT_FILE is where OpenSSL
    // looks for its default ones.
    ASSERT_EQ(mkfifo(certificates.c_str(), 0600), 0);
    setenv("SSL_CERT_FILE", certificates.c_str(), 1);
    auto is_open = std::async(std::launch::async, [&] {
        const int end = open(certificates.c_str(), O_WRONLY);  // once somebody reads them
        const bool is_taken = !sip::is_port_free(own_address(1), 5060, true);
        // The name goes before the pipe is closed: whoever opened it again later would wait for a
        // writer that never comes.
        unlink(certificates.c_str());
        close(end);
        return is_taken;
    });
    Telephone phone(own_address(1), [](SipStartSettings& config) { config.local_address.tcp_listen = true; });
    EXPECT_TRUE(is_open.get());
}

// Its own sockets don't keep it from its port.
TEST(Network, KeepsItsPortWhenSettingsChange) {
    LocalAddress address;
    // The telephone may move to another port when its own is taken, so a mistake would show as a
    // new port rather than an error. The settings are copied while the telephone starts, so the
    // changes below differ from them in tcp_listen alone.
    Telephone phone(own_address(1), [&](SipStartSettings& config) {
        config.local_address.port_adaptive = true;
        address = config.local_address;
    });
    for (const uint32_t tcp : {0u, 1u}) {
        address.tcp_listen = tcp;
        ASSERT_EQ(sip::set_local_address(&address, 0), 0u);
        EXPECT_EQ(sip::listening.port, 5060);
        phone.settle();
    }
    phone.work();
    EXPECT_FALSE(phone.heard("port_changed 0"));
    SipPeer stranger;
    stranger.send(stranger.request("OPTIONS", "sip:" + phone.address), phone.address);
    stranger.expect("200");
}

// Else a browser that the user opens from his client keeps the ports when the client ends.
TEST(Network, IsntHandedOnToOtherPrograms) {
    // Counts the open descriptors that a program started by exec would inherit. It sees the whole
    // process, the peer's sockets included, so the number before and after is compared instead of
    // asking for zero.
    const auto handed_on = [] {
        int count = 0;
        for (int descriptor = 0; descriptor < 1024; ++descriptor)
            if (const int flags = fcntl(descriptor, F_GETFD); flags >= 0 && !(flags & FD_CLOEXEC)) ++count;
        return count;
    };
    const int before = handed_on();
    SipPeer server;
    server.add_user("1001", "secret");
    Telephone phone;
    SipServerChoice service;
    service.transport = sip_tcp;
    sip::set_server_choice(0, &service);
    phone.register_line(0, "1001", {server.host});
    ASSERT_TRUE(phone.hears("registered 0 0"));
    // Comes by TCP, so the telephone has to accept a connection. Accepted sockets don't take over
    // the flag from the listener and need it for themselves.
    server.send(server.request("OPTIONS", "sip:" + phone.address), phone.address, 5060, true);
    server.expect("200");
    EXPECT_EQ(handed_on(), before);
}

TEST(Network, IsReachedAtAllAddressesOfTheMachine) {
    constexpr uint16_t port = 5980;  // other tests are at the usual one
    Telephone phone(own_address(1), [](SipStartSettings& config) {
        config.local_address.all_zero_address = config.local_address.tcp_listen = true;
        config.local_address.has_ipv6 = true;
        config.local_address.ipv6[15] = 1;
        config.local_address.port = port;
    });
    SipPeer server;
    ASSERT_TRUE(phone.registers_at(server));
    // The wildcard is good for listening, but nobody could call it. The contact has to name a real
    // address although the settings have none.
    EXPECT_EQ(server.binding("1001").contact.find("0.0.0.0"), std::string::npos);
    for (const std::string& address : {own_address(1), own_address(9)})
        for (const bool by_tcp : {false, true}) {
            server.send(server.request("OPTIONS", "sip:1001@" + address), address, port, by_tcp);
            server.expect("200");
        }
    // The port must be taken for IPv6 as well, by UDP and by TCP.
    EXPECT_FALSE(sip::is_port_free("::1", port, false));
    EXPECT_FALSE(sip::is_port_free("::1", port, true));
}

// Some servers refuse a place without an address, also when it is only to be forgotten.
TEST(Network, IsNamedByAnAddressAlsoWhereNoWayLeads) {
    Telephone phone(own_address(1), [](SipStartSettings& config) {
        config.local_address.all_zero_address = true;
        config.local_address.port = 5981;
    });
    SipPeer server;
    // The first server is the broadcast address of the loopback network, where no ordinary
    // connection leads, so the telephone can't learn its own address on the way there. The backup
    // receives the REGISTER. "@:" in a contact would mean an empty host before the port, as in
    // "sip:1001@:5981".
    phone.register_line(0, "1001", {"127.255.255.255", server.host});
    for (const std::string& contact : server.expect("REGISTER").all("Contact"))
        EXPECT_EQ(contact.find("@:"), std::string::npos) << contact;
}

TEST(Network, GivesUpItsPortToNobody) {
    // Must be made before the telephone, which then finds its port taken, moves to another and
    // tells so with port_changed.
    SipPeer other(own_address(1));  // has the port already
    Telephone adaptive(own_address(1), [](SipStartSettings& config) { config.local_address.port_adaptive = true; });
    EXPECT_TRUE(adaptive.hears("port_changed 0"));
    LocalAddress none;
    EXPECT_EQ(sip::set_local_address(&none, 1), 0u);
    EXPECT_EQ(adaptive.call(own_address(3), CallAim::ip_address), 0u);  // listens nowhere: no calls
}

// Many telephones start on a machine at the same moment, and each finds the same port free.
TEST(Network, IsWaitedForWhenSomebodyElseWasQuickerToTakeThePort) {
    SipPeer server;
    server.add_user("1001", "secret");
    Telephone phone;
    std::promise<void> taken;
    // Holds up the engine's own work until taken is set. The new address is checked and accepted
    // while the port is still free, but the engine can't open its sockets yet. In this gap the
    // other peer takes port 5070.
    sip::engine::post([&] { taken.get_future().wait(); });
    LocalAddress address = sip::settings.local_address;
    address.port = 5070;
    address.port_adaptive = true;
    ASSERT_EQ(sip::set_local_address(&address, false), 0U);
    SipPeer quicker(phone.address, 5070);
    taken.set_value();
    phone.register_line(0, "1001", {server.host});
    // For three rounds the telephone has no socket at the wanted port. The login has to wait and
    // not fail with 503, because setting the address again is about to help: it may then move to a
    // free port.
    for (int answers = 0; answers < 3; ++answers) {
        phone.settle();
        phone.work();
    }
    EXPECT_FALSE(phone.heard("registered 0 503"));
    ASSERT_EQ(sip::set_local_address(&address, false), 0U);  // as call control does a moment later
    EXPECT_TRUE(phone.hears("registered 0 0"));
}

}  // namespace zan::test
