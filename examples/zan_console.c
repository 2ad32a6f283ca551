/* The smallest host of the call service: one JSON command a line from standard input, every reply and event to
 * standard output. It ends with its input, and then the call service ends too.
 *
 *     {"cmd": 1, "param": {"network": {"local_ipv4": "127.0.0.2"}}}
 *     {"cmd": 4, "param": {"call_type": 0, "callee_num": "127.0.0.3"}}
 */
#define _POSIX_C_SOURCE 200809L

#include <poll.h>
#include <stdbool.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>
#include <time.h>
#include <unistd.h>
#include <zan_call/json_service.h>

/* Prints what has come. True when the last command, the one that stops the service, has its reply. */
static bool print_answers(void) {
    char* text;
    bool stopped = false;
    while (SendMsgExport(&text)) {
        fputs(text, stdout);
        fflush(stdout);
        stopped = stopped || strstr(text, "\"zan_call_uninit\"");
        free(text);
    }
    return stopped;
}

/* Whether a whole line, or the end of the input, can be read without waiting. */
static bool input_is_ready(void) {
    struct pollfd input = {STDIN_FILENO, POLLIN, 0};
    return poll(&input, 1, 20) > 0;
}

int main(void) {
    static const char stop[] = "{\"cmd\": 329}";
    char* line = NULL;
    size_t size = 0;

    if (ServiceStartup() != 0) return 1;
    setvbuf(stdin, NULL, _IONBF, 0);
    for (;;) {
        print_answers();
        if (!input_is_ready()) continue;
        const ssize_t length = getline(&line, &size, stdin);
        if (length < 0) break;
        while (!RecvMsgImport(line, (uint32_t)length)) print_answers();
    }
    free(line);

    RecvMsgImport(stop, sizeof stop - 1);
    for (int rounds = 0; rounds < 1000 && !print_answers(); ++rounds)
        nanosleep(&(struct timespec){0, 10 * 1000 * 1000}, NULL);
    ServiceShutDown();
    return 0;
}
