// What a server allows an account to use.

#include "common/service_right.h"
#include "config/config_readers.h"
#include "portal/portal.h"
#include "service/client_work.h"
#include "service_rights/right_store.h"
#include "service_rights/service_rights.h"
#include "zan_call/accounts.h"

using namespace zan;

uint32_t zan_call_get_serviceright(uint32_t accountid, call_s_serviceright_cfg* rights) {
    // The result passes through with_call_codes on its way to the client; the update below hands
    // back what run gives, as it is.
    return with_call_codes(run<config::get_service_rights>(accountid, rights));
}

uint32_t zan_call_update_serviceright(uint32_t accountid, const call_s_serviceright_cfg* rights) {
    return run<update_rights>(accountid, rights);
}

uint32_t zan_call_reload_serviceright() { return run<portal::load_rights>(); }

uint32_t zan_call_set_service_register(uint32_t accountid, uint32_t service_type, uint32_t is_register,
                                       const char* text) {
    // Checked first, so that a ServiceRight is made only from a number is_service_right accepts.
    if (!is_service_right(service_type)) return CALL_E_ERR_PARAM_ERROR;
    // A null text becomes an empty one: remember_feature_state gets no null for it.
    return run<remember_feature_state>(accountid, ServiceRight{service_type}, is_register, text ? text : "");
}

// Does nothing and reports success.
uint32_t zan_call_sync_service_right() { return 0; }
