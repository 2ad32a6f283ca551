// A SIP server switches Alice's features: the client hears of it, and the next call is treated accordingly.

#include <json/reader.h>

#include <sstream>

#include "calls/exchange_test.h"
#include "common/text.h"
#include "json/cmd/json_commands.h"
#include "zan_call/config.h"
#include "zan_call/event_records.h"
#include "zan_call/service_rights.h"

namespace zan::test {
namespace {

// Changes Alice's rights by notifications, by SIP messages with XML and by the client's own
// updates, then compares the events she gets with what can be read back. Bob plays the server. A
// typical test switches a subscription on, picks it up with subscribed, notifies on it, waits for
// the news and only then reads the rights or places a call. The two kinds are what p2 of a
// new-configuration event is compared with: a single feature, or the whole set of rights.
enum Kind : uint32_t { feature = 2, all_rights = 3 };

class ServerRights : public Exchange {
protected:
    // The 200 says that the message has arrived, not that it was understood: a text that is cut
    // off is expected to get it too. Its effect has to be awaited with next_news.
    void writes(const std::string& xml) {
        bob.send(bob.request("MESSAGE", alice_uri()).with_body("application/xml", xml), alice.address);
        bob.expect("200");
    }

    // Drops events of the other kind on its way. The limit is handed to each wait anew, so
    // unrelated news can make the whole take longer.
    std::optional<Event> next_news(uint32_t kind, std::chrono::milliseconds limit = 5s) {
        while (const auto event = alice.next(CALL_E_EVT_NEW_CONFIG, limit))
            if (event->p2 == kind) return event;
        return {};
    }

    // Reads the rights of account 0 into a zeroed record.
    static call_s_serviceright_cfg rights() {
        call_s_serviceright_cfg rights{};
        EXPECT_EQ(zan_call_get_serviceright(0, &rights), 0u);
        return rights;
    }
    static call_s_service_info right(uint32_t type) { return rights().rights[type]; }
};

TEST_F(ServerRights, AChangedForwardingReachesTheClientAndTheNextBusyCall) {
    alice.set(CALL_D_CFG_CALL_LOCAL_FORWARD_ENABLE, 1u);
    alice.set(CALL_D_CFG_SIP_SUB_SERVICE_RIGHT, 1u);
    const SipText subscription = subscribed("service-right");

    // One notification with two features gives two events, in the order of the text, so the first
    // is taken off before the forwarding is looked at.
    notifies(subscription,
             "<FeatureEvent>"
             "<CallWaitEvent><CallWaitStatus>true</CallWaitStatus></CallWaitEvent>"
             "<ForwardingEvent><forwardingType>forwardBusy</forwardingType>"
             "<forwardStatus>true</forwardStatus><forwardTo>2009</forwardTo></ForwardingEvent>"
             "</FeatureEvent>");
    ASSERT_TRUE(next_news(feature));  // call waiting
    const auto told = next_news(feature);
    ASSERT_TRUE(told);
    const auto forwarding = told->as<CALL_S_FEATURE_EVT_ATTR>();
    // The type tells which field of the data is meant: a forwarding has its number there, do not
    // disturb a plain value.
    EXPECT_EQ(forwarding.enType, uint32_t{CALL_E_FEATURE_EVT_FORWARD_ONBUSY});
    EXPECT_STREQ(forwarding.data.stForward.acNumber, "2009");
    ASSERT_TRUE(alice.next(CALL_E_EVT_NEW_SERVICE_RIGHT));

    SipLeg talk;
    // This call makes Alice busy, so that the forwarding on busy applies to the next one.
    alice_reaches(talk);
    bob.begins_call(alice_uri(), alice.address);
    // The second call is turned away with a redirection whose Contact names the number from the
    // notification.
    EXPECT_NE(bob.expect("302").header("Contact").find("2009"), std::string::npos);
}

TEST_F(ServerRights, GoWithTheUserAndWhatTheClientHasSetStays) {
    // Park is granted by the client and forwarding on busy by the server, so the change of user
    // must treat the two differently.
    constexpr uint32_t park = CALL_E_SERVICE_RIGHT_TYPE_CALLPARK,
                       busy = CALL_E_SERVICE_RIGHT_TYPE_CALLFORWARDING_ONBUSY;
    alice.set(CALL_D_CFG_SERVRIGHT_TYPE(park), call_s_service_info{1, 0, "", ""});
    alice.set(CALL_D_CFG_SIP_SUB_SERVICE_RIGHT, 1u);
    notifies(subscribed("service-right"),
             "<FeatureEvent><ForwardingEvent><forwardingType>forwardBusy</forwardingType>"
             "<forwardStatus>true</forwardStatus><forwardTo>2009</forwardTo></ForwardingEvent></FeatureEvent>");
    ASSERT_TRUE(next_news(feature));
    // Makes sure that the forwarding was there, or its absence after the change of user would
    // prove nothing.
    ASSERT_EQ(right(busy).registered, 1u);

    CALL_S_CFG_ACCOUNT_AUTH next_user{"1009", "zoe", "pw"};
    alice.set(CALL_D_CFG_ACCOUNT_AUTH_SIP, next_user);
    call_s_serviceright_cfg now{};
    for (const uint32_t kind : {park, busy})
        zan_call_get_cfg(CALL_D_CFG_SERVRIGHT_TYPE(kind), &now.rights[kind], sizeof now.rights[kind]);
    EXPECT_EQ(now.rights[busy].registered, 0u);
    EXPECT_EQ(now.rights[park].right, 1u);
}

TEST_F(ServerRights, AProfileSaysWhatTheAccountHasAndTakesTheRestAway) {
    const call_s_service_info granted{1, 0, "", ""};
    // Granted beforehand and left out of the profile below, so that the profile has something to
    // take away.
    alice.set(CALL_D_CFG_SERVRIGHT_TYPE(CALL_E_SERVICE_RIGHT_TYPE_CALLPARK), granted);
    alice.set(CALL_D_CFG_SIP_SUB_UAPROFILE, 1u);
    const SipText subscription = subscribed("ua-profile");

    // The first cfb registers forwarding to 8000, and the second, which registers nothing, must
    // not undo it. An active value of "perhaps" doesn't count as switched on. Of an address such
    // as sip:700@x only the user part, 700, is kept.
    notifies(subscription,
             "<simservs>"
             R"(<cfb active="true"><register>true</register><registerd-number>sip:8000@x</registerd-number></cfb>)"
             R"(<cfb active="false"/>)"
             R"(<dnd active="perhaps"><register>true</register></dnd>)"
             R"(<agent-user active="true"/><ccnr active="true"/>)"
             R"(<message-waiting-indicator active="true"><reach-number>sip:700@x</reach-number>)"
             "<mwi-type>visual-voicemail</mwi-type></message-waiting-indicator>"
             R"(<hot-line-service active="true"><addr>sip:911@x</addr><timeout>5</timeout></hot-line-service>)"
             "</simservs>");
    const auto told = next_news(all_rights);
    ASSERT_TRUE(told);
    const auto has = told->as<call_s_serviceright_cfg>();
    EXPECT_EQ(has.rights[CALL_E_SERVICE_RIGHT_TYPE_CALLFORWARDING_ONBUSY].right, 1u);
    EXPECT_EQ(has.rights[CALL_E_SERVICE_RIGHT_TYPE_CALLFORWARDING_ONBUSY].registered, 1u);
    EXPECT_STREQ(has.param.callforwardonbusynum, "8000");
    EXPECT_EQ(has.rights[CALL_E_SERVICE_RIGHT_TYPE_DONOTDISTURB].registered, 0u);
    EXPECT_EQ(has.rights[CALL_E_SERVICE_RIGHT_TYPE_CALLPARK].right, 0u);
    EXPECT_EQ(has.rights[CALL_E_SERVICE_RIGHT_TYPE_ACB].right, 1u);
    EXPECT_EQ(has.rights[CALL_E_SERVICE_RIGHT_TYPE_VIRTUALVM].right, 1u);
    EXPECT_EQ(has.param.voicemailsupporttype, 1u);
    EXPECT_STREQ(has.param.voicemailgetnum, "700");
    EXPECT_STREQ(has.param.hotlinenumber, "911");
    EXPECT_EQ(has.param.hotlinedelaytime, 5u);
}

TEST_F(ServerRights, AMessageBringsListsOfRightsAndNumbers) {
    // Each position in the text stands for one right. Two of the 120 are set here, and the second
    // list sets its eleventh; together they must give forwarding on busy as granted and
    // registered, and TURNPHONE as granted.
    std::string granted(120, '0');
    granted[38] = granted[99] = '1';
    writes("<inf><MEMFUNCFLAG>" + granted + "</MEMFUNCFLAG><MEMFEATUREFLAG>00000000001</MEMFEATUREFLAG>" +
           "<CFBNUM>2010</CFBNUM><CONTROLCFU>1</CONTROLCFU></inf>");
    ASSERT_TRUE(next_news(all_rights));
    // Reads the rights back through the interface instead of using the event's record, so this
    // also shows that they were stored.
    const call_s_serviceright_cfg has = rights();
    EXPECT_EQ(has.rights[CALL_E_SERVICE_RIGHT_TYPE_CALLFORWARDING_ONBUSY].right, 1u);
    EXPECT_EQ(has.rights[CALL_E_SERVICE_RIGHT_TYPE_CALLFORWARDING_ONBUSY].registered, 1u);
    EXPECT_EQ(has.rights[CALL_E_SERVICE_RIGHT_TYPE_TURNPHONE].right, 1u);
    EXPECT_STREQ(has.param.callforwardonbusynum, "2010");
    EXPECT_EQ(has.param.ischangecfunum, 1u);
}

TEST_F(ServerRights, TheMailboxPinOutlivesEveryChangeAndIsNeverTold) {
    call_s_service_param numbers{};
    copy_text(numbers.voicemailspin, "pin-4711");
    alice.set(CALL_D_CFG_SERVPARAM, numbers);
    writes("<inf><CFUNUM>2010</CFUNUM></inf>");
    const auto told = next_news(all_rights);
    ASSERT_TRUE(told);
    // The event carries all the numbers, and the PIN must not be among them.
    EXPECT_STRNE(told->as<call_s_serviceright_cfg>().param.voicemailspin, "pin-4711");

    // A client brings back what it has read.
    call_s_serviceright_cfg read = rights();
    read.rights[CALL_E_SERVICE_RIGHT_TYPE_MCID].right = 1;
    // The record goes back as it was read but for one right. The stored PIN and the number from
    // the server must both survive that.
    EXPECT_EQ(zan_call_update_serviceright(0, &read), 0u);
    EXPECT_EQ(right(CALL_E_SERVICE_RIGHT_TYPE_MCID).right, 1u);
    // This configuration item does hand out the PIN, so the test can see here what has been
    // stored.
    ASSERT_EQ(zan_call_get_cfg(CALL_D_CFG_SERVPARAM, &numbers, sizeof(numbers)), 0u);
    EXPECT_STREQ(numbers.voicemailspin, "pin-4711");
    EXPECT_STREQ(numbers.callforwardunconditionnum, "2010");

    // And a new PIN, which nobody else hears of.
    copy_text(read.param.voicemailspin, "pin-0815");
    EXPECT_EQ(zan_call_update_serviceright(0, &read), 0u);
    for (const Event& event : alice.all_until(CALL_E_EVT_BEGIN, 500ms)) {
        // Searches the raw bytes of each event for the beginning that both PINs share, so that
        // either of them is found in whatever field it might stand.
        const std::string_view data(reinterpret_cast<const char*>(event.data.data()), event.data.size());
        EXPECT_EQ(data.find("pin-"), data.npos) << event.id;
    }
}

TEST_F(ServerRights, ATextCommandChangesWhatItNamesAndNothingElse) {
    call_s_service_param numbers{};
    copy_text(numbers.voicemailspin, "pin-4711");
    alice.set(CALL_D_CFG_SERVPARAM, numbers);
    const call_s_service_info granted{1, 1, "*56#", "#56#"};
    alice.set(CALL_D_CFG_SERVRIGHT_TYPE(CALL_E_SERVICE_RIGHT_TYPE_DONOTDISTURB), granted);

    const auto service = std::make_shared<JsonCommands>();
    // Hands a command over as text and parses the reply. Without a reply the answer stays null,
    // which fails the comparison with 0.
    const auto ask = [&service](const Json::Value& request) {
        service->handle_message(request.toStyledString().c_str());
        Json::Value answer;
        if (const OwnedText text = service->next_text()) std::istringstream(text.get()) >> answer;
        return answer;
    };
    Json::Value read;
    // Command 160 reads the rights and numbers of an account, and 158 below writes them.
    read["cmd"] = 160;
    read["param"]["accountid"] = 0;
    Json::Value known = ask(read)["param"];
    EXPECT_EQ(known["call_s_service_param"]["voicemailspin"], "");

    Json::Value update;
    update["cmd"] = 158;
    update["param"]["accountid"] = 0;
    update["param"]["call_s_service_info"] = known["call_s_service_info"];
    // The numbers go back as they were read, with a single one changed. The stored PIN has to
    // outlast this.
    known["call_s_service_param"]["callforwardunconditionnum"] = "2010";
    update["param"]["call_s_serviceright_cfg"]["serviceparam"] = known["call_s_service_param"];
    update["param"]["call_s_serviceright_cfg"]["intercomnum"] = "";
    EXPECT_EQ(ask(update)["result"], 0);

    EXPECT_STREQ(right(CALL_E_SERVICE_RIGHT_TYPE_DONOTDISTURB).activeaccesscode, "*56#");
    ASSERT_EQ(zan_call_get_cfg(CALL_D_CFG_SERVPARAM, &numbers, sizeof(numbers)), 0u);
    EXPECT_STREQ(numbers.voicemailspin, "pin-4711");
    EXPECT_STREQ(numbers.callforwardunconditionnum, "2010");

    // Without this part the command names one right by its type and nothing else, so the number
    // stored before must still be there at the end.
    update["param"].removeMember("call_s_serviceright_cfg");
    update["param"]["type"] = CALL_E_SERVICE_RIGHT_TYPE_ABSENT;
    update["param"]["call_s_service_info"]["right"] = 1;
    EXPECT_EQ(ask(update)["result"], 0) << "a right alone";
    EXPECT_EQ(right(CALL_E_SERVICE_RIGHT_TYPE_ABSENT).right, 1u);
    EXPECT_STREQ(rights().param.callforwardunconditionnum, "2010");
}

TEST_F(ServerRights, NewsOfAnotherAccountWaitUntilTheMainOneIsLoggedIn) {
    // The main account has to be logged out first, since news of the other one is held back only
    // during that time. Both states are taken off here, so that later waits don't meet them.
    zan_call_deregister_for_account(0);
    ASSERT_EQ(alice.next_registration().state, 2u);
    ASSERT_EQ(alice.next_registration().state, 0u);
    bob.add_user("1002", "secret");
    alice.set_up_account(1, "1002", "secret", bob.host);
    // The account number is added to the configuration item, so this switches the subscription on
    // for account 1.
    alice.set(CALL_D_CFG_SIP_SUB_SERVICE_RIGHT + 1, 1u);
    ASSERT_EQ(zan_call_register_for_account(1), 0u);
    const SipText subscription = subscribed("service-right");
    // On, off and on again while the main account is away: three changes, of which one event may
    // remain.
    for (const char* on : {"true", "false", "true"})
        notifies(subscription,
                 std::string("<DoNotDisturbEvent><doNotDisturbOn>") + on + "</doNotDisturbOn></DoNotDisturbEvent>");
    EXPECT_FALSE(next_news(feature, 300ms));

    zan_call_register_for_account(0);
    const auto told = next_news(feature);
    ASSERT_TRUE(told);
    // The news still names the account it belongs to, not the one whose login released it.
    EXPECT_EQ(told->p1, 1u);
    EXPECT_EQ(told->as<CALL_S_FEATURE_EVT_ATTR>().data.ulValue, 1u);
    EXPECT_FALSE(next_news(feature, 300ms)) << "only the newest counts";
}

TEST_F(ServerRights, BadNewsChangeNothing) {
    alice.set(CALL_D_CFG_SIP_SUB_SERVICE_RIGHT, 1u);
    const SipText subscription = subscribed("service-right");
    const call_s_serviceright_cfg before = rights();
    // Entity a has ten letters, and each of b to j repeats the one before it four times. Expanded,
    // j would have 4^9 * 10 = 2621440 letters, and it stands where a forwarding number belongs.
    std::string bomb = "<!DOCTYPE a [<!ENTITY a \"aaaaaaaaaa\">";
    for (char name = 'b'; name < 'k'; ++name) {
        // For b this is "&a;", with a closing zero because it is appended as a C string.
        const char former[] = {'&', static_cast<char>(name - 1), ';', '\0'};
        bomb.append("<!ENTITY ").append(1, name).append(" \"");
        for (int time = 0; time < 4; ++time) bomb += former;
        bomb += "\">";
    }
    bomb += "]><ForwardingEvent><forwardTo>&j;</forwardTo></ForwardingEvent>";
    // In turn: an element left open, an unknown one, plain text, the nested entities, and a
    // forwarding of an unknown type.
    for (const std::string& text :
         {std::string("<FeatureEvent>"), std::string("<Unknown/>"), std::string("no xml"), bomb,
          std::string("<ForwardingEvent><forwardingType>sideways</forwardingType></ForwardingEvent>")})
        notifies(subscription, text);
    std::string endless = "<FeatureEvent>";
    // Two hundred well-formed events, none of which says whether do not disturb is on.
    for (int i = 0; i < 200; ++i) endless += "<DoNotDisturbEvent/>";
    notifies(subscription, endless + "</FeatureEvent>");
    const call_s_serviceright_cfg after = rights();
    // Compares the records byte for byte, so a change in a field that no test names is noticed
    // too.
    EXPECT_EQ(std::memcmp(&before, &after, sizeof(before)), 0);
}

// What it leaves out would be taken away.
TEST_F(ServerRights, HalfAMessageTakesNothingAway) {
    alice.set(CALL_D_CFG_SIP_SUB_UAPROFILE, 1u);
    const SipText subscription = subscribed("ua-profile");
    // Both halves of the state are set up by complete texts first: the park right by a profile,
    // the number by a message.
    notifies(subscription, R"(<simservs><call-park active="true"/></simservs>)");
    ASSERT_TRUE(next_news(all_rights));
    writes("<inf><CFBNUM>2010</CFBNUM></inf>");
    ASSERT_TRUE(next_news(all_rights));

    // The closing tag is missing. Read as a complete profile it would take the park right away,
    // because it doesn't mention it.
    notifies(subscription, R"(<simservs><dnd active="false"/>)");
    writes("<inf><CONTROLCFU>0");
    EXPECT_FALSE(next_news(all_rights, 200ms));
    EXPECT_EQ(right(CALL_E_SERVICE_RIGHT_TYPE_CALLPARK).right, 1u);
    EXPECT_STREQ(rights().param.callforwardonbusynum, "2010");
}

}  // namespace
}  // namespace zan::test
