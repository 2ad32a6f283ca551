/* The rights that a server grants to an account: one record each, kept per account. */
#ifndef ZAN_CALL_SERVICE_RIGHTS_H
#define ZAN_CALL_SERVICE_RIGHTS_H

enum CALL_E_SERVICE_RIGHT_TYPE {
#define ZAN_SERVICE_RIGHT(name) CALL_E_SERVICE_RIGHT_TYPE_##name,
#include "detail/service_rights.def"
#undef ZAN_SERVICE_RIGHT
    CALL_E_SERVICE_RIGHT_TYPE_BUTT
};

#endif
