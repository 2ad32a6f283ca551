// What a server allows an account to use.

#include "api/request_frame.h"
#include "zan_call/accounts.h"

using namespace zan;

uint32_t zan_call_get_serviceright(uint32_t accountid, call_s_serviceright_cfg* rights) {
    if (!rights) return CALL_E_ERR_PARAM_ERROR;
    const Answer answer = request(CALL_E_MSG_GET_SERVEICE_RIGHT, {accountid});
    answer.copy_to(rights);
    return answer.call_result();
}

uint32_t zan_call_update_serviceright(uint32_t accountid, const call_s_serviceright_cfg* rights) {
    return ask(CALL_E_MSG_UPDATE_SERVEICE_RIGHT, {accountid}, rights);
}

uint32_t zan_call_reload_serviceright() { return ask(CALL_E_MSG_RELOAD_SERVEICE_RIGHT); }

uint32_t zan_call_set_service_register(uint32_t accountid, uint32_t service_type, uint32_t is_register,
                                       const char* text) {
    return ask(CALL_E_MSG_SET_SERVEICE_REGISTER, {accountid, service_type, is_register}, text_if_any(text));
}

uint32_t zan_call_sync_service_right() { return 0; }
