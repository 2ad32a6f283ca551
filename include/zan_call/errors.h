/* Result codes of the call service; 0 is success. zan_call_get_err_description() gives their texts. */
#ifndef ZAN_CALL_ERRORS_H
#define ZAN_CALL_ERRORS_H

enum CALL_E_ERR {
    CALL_E_ERR_SUCCESS = 0,
#define ZAN_CALL_ERROR(code, name, description) name = code,
#include "detail/errors.def"
#undef ZAN_CALL_ERROR
};

/* Results of the messaging platform that a request can hand through. */
enum ZAN_MSG_ERR {
    ZAN_MSG_ERR_NO_RECEIVER = (int)0x80168004,
    ZAN_MSG_ERR_TIMEOUT = (int)0x80168005,
    ZAN_MSG_ERR_NO_MESSAGE = (int)0x80168023,
    ZAN_MSG_ERR_ALREADY_RUNNING = (int)0x8016803C
};

#endif
