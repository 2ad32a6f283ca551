/* The call service by JSON texts: commands in, replies and events out.
 *
 *     ServiceStartup();
 *     RecvMsgImport(command, strlen(command));
 *     while (running) {
 *         while (SendMsgExport(&text)) { puts(text); free(text); }
 *         usleep(10000);                  nothing tells that a text has come: look again after 10 ms
 *     }
 *
 * The command {"cmd": "help"} is answered with a list of all others.
 */
#ifndef ZAN_CALL_JSON_SERVICE_H
#define ZAN_CALL_JSON_SERVICE_H

#include <stdbool.h>
#include <stdint.h>

#include "export.h"

/* 0: commands are taken from now on. It starts once in a process: after ServiceShutDown() it answers 0 as well, and
 * nothing is taken any more. */
ZAN_CALL_API int ServiceStartup(void);

/* Ends the JSON interface for good. The call service itself ends with the command 329 before it; to start that anew,
 * leave the interface as it is. */
ZAN_CALL_API void ServiceShutDown(void);

/* Takes a copy of one command. False: not started, or 1024 commands wait already. */
ZAN_CALL_API bool RecvMsgImport(const char* text, uint32_t length);

/* The next reply or event; the caller frees it with free(). False: there is none. 1024 wait at most: what comes then is
 * lost. */
ZAN_CALL_API bool SendMsgExport(char** text);

#endif
