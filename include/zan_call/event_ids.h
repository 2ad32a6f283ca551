/* Numbers of the events that a client's callback receives and of the requests behind zan_call_*(). */
#ifndef ZAN_CALL_EVENT_IDS_H
#define ZAN_CALL_EVENT_IDS_H

#define ZAN_MESSAGE(id, name) name = id,

enum CALL_E_EVT {
#include "detail/events.def"
};

enum CALL_E_MSG {
#include "detail/requests.def"
};

#undef ZAN_MESSAGE

#endif
