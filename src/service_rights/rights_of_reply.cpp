#include "service_rights/rights_of_reply.h"

#include "common/service_right.h"
#include "common/text.h"
#include "service_rights/right_lists.h"
#include "service_rights/right_store.h"

namespace zan {

Result save_rights_of_reply(uint32_t account, const RightsOfReply& reply) {
    return change_rights(account, [&](call_s_serviceright_cfg& rights) {
        grant_by_list(reply.granted, account, rights);
        switch_by_list(reply.switched_on, rights);
        for (const AccessCodes& codes : reply.codes) {
            call_s_service_info& entry = entry_of(codes.right, rights);
            copy_text(entry.activeaccesscode, codes.activate);
            copy_text(entry.deactiveaccesscode, codes.deactivate);
        }
        call_s_service_param& to = rights.param;
        copy_text(to.callforwardunconditionnum, reply.forward_always);
        copy_text(to.callforwardonbusynum, reply.forward_busy);
        copy_text(to.callforwardnoreplynum, reply.forward_no_reply);
        copy_text(to.callforwardofflinenum, reply.forward_offline);
        copy_text(to.voicemailgetnum, reply.voicemail_access);
        copy_text(to.voicemailnumber, reply.mailbox_number);
        copy_text(to.voicemailspin, reply.mailbox_pin);
        copy_text(to.turnphonenum, reply.turn_to_phone);
        copy_text(to.turnmobilenum, reply.turn_to_mobile);
        copy_text(to.abbrdial, reply.abbreviated_dial);
        copy_text(to.calllimitcode, reply.call_limit_code);
        to.calllimittype = reply.call_limit_type;
        to.eaddrsearchtype = reply.address_search;
        to.ischangecfunum = reply.may_change_forwarding;
    });
}

}  // namespace zan
