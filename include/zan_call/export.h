/* What the library shows of itself. */
#ifndef ZAN_CALL_EXPORT_H
#define ZAN_CALL_EXPORT_H

#if defined(__cplusplus)
#define ZAN_CALL_API extern "C" __attribute__((visibility("default")))
#else
#define ZAN_CALL_API extern
#endif

#endif
