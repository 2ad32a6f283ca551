// A server may send rights and forward numbers in a message of their own, whenever it likes.

#include <pugixml.hpp>

#include "common/log.h"
#include "common/protocol.h"
#include "common/text.h"
#include "service_rights/right_lists.h"
#include "service_rights/right_store.h"
#include "service_rights/server_notices.h"
#include "service_rights/service_rights.h"

namespace zan {

namespace {

constexpr struct {
    const char* element;
    char (call_s_service_param::*number)[256];
} numbers[] = {
    {"CFUNUM", &call_s_service_param::callforwardunconditionnum},
    {"CFNANUM", &call_s_service_param::callforwardnoreplynum},
    {"CFBNUM", &call_s_service_param::callforwardonbusynum},
    {"CFONUM", &call_s_service_param::callforwardofflinenum},
    {"SNRNUM", &call_s_service_param::turnmobilenum},
};

// A number that the message leaves out is taken away; a list that it leaves out changes nothing.
void apply(pugi::xml_node message, uint32_t account, call_s_serviceright_cfg& rights) {
    grant_by_list(message.child_value("MEMFUNCFLAG"), account, rights);
    switch_by_list(message.child_value("MEMFEATUREFLAG"), rights);
    for (const auto& row : numbers) copy_text(rights.param.*row.number, message.child_value(row.element));
    rights.param.ischangecfunum = std::string_view(message.child_value("CONTROLCFU")) == "1";
    rights.param.calllimittype = message.child("CALLLIMITTYPE").text().as_uint();
}

}  // namespace

void on_rights_message(uint32_t account, const char* xml) {
    if (account >= account_count || !xml) return;
    pugi::xml_document document;
    const bool is_whole = document.load_string(xml);
    const pugi::xml_node message = document.document_element();
    if (!is_whole || std::string_view(message.name()) != "inf") {
        LOG_ERROR("account %u gets a message about rights that can't be read", account);
        return;
    }
    {
        const WritingRights quiet(account);
        const uint32_t result =
            change_rights(account, [&](call_s_serviceright_cfg& rights) { apply(message, account, rights); });
        if (result != 0) return;
        tell_stored_rights(account);
    }
    tell_service_rights(account);
}

}  // namespace zan
