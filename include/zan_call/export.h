/* What the library shows of itself. */
#ifndef ZAN_CALL_EXPORT_H
#define ZAN_CALL_EXPORT_H

#if defined(__cplusplus)
#define ZAN_CALL_API extern "C" __attribute__((visibility("default")))
#else
#define ZAN_CALL_API extern
#endif

/* Nothing serves this function: it always answers an error. */
#define ZAN_CALL_API_REFUSED ZAN_CALL_API

#endif
