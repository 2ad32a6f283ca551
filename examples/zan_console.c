/* The smallest host of the call service: one JSON command a line from standard input, every reply and event to
 * standard output. It ends with its input, and then the call service ends too. */
#define _POSIX_C_SOURCE 200809L

#include <poll.h>
#include <stdbool.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>
#include <time.h>
#include <unistd.h>
#include <zan_call/frame_queue.h>
#include <zan_call/json_service.h>

static const char usage[] =
    "zan_console reads one JSON command a line and prints every reply and event. It ends with its input.\n"
    "With --picture FILE the last picture that was seen of the far end is then in FILE: planes Y, U and V.\n"
    "\n"
    "    {\"cmd\": 1, \"param\": {\"network\": {\"local_ipv4\": \"127.0.0.2\"}}}\n"
    "    {\"cmd\": 4, \"param\": {\"call_type\": 0, \"callee_num\": \"127.0.0.3\"}}\n"
    "\n"
    "Command 1 comes first: it starts the service. docs/handbook.md shows how a call goes on from there, and lists "
    "what\n"
    "each command answers, all events and all settings. The commands, with the members of \"param\":\n"
    "\n";

static void send_command(const char* text) { RecvMsgImport(text, (uint32_t)strlen(text)); }

static void wait_a_little(void) { nanosleep(&(struct timespec){0, 10 * 1000 * 1000}, NULL); }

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

/* Takes everything out of one ring of a queue, in its order; the last item is left to the caller. */
static void* take_newest(MsgRing* ring, void (*drop)(void*), void* newest) {
    while (ring->read_count != __atomic_load_n(&ring->write_count, __ATOMIC_ACQUIRE)) {
        if (newest) drop(newest);
        newest = ring->slots[ring->read_count & (ring->capacity - 1)];
        __atomic_store_n(&ring->read_count, ring->read_count + 1, __ATOMIC_RELEASE);
    }
    return newest;
}

static void drop_picture(void* picture) {
    free(((FrameNode*)picture)->buffer);
    free(picture);
}

/* Pictures of the far end come through a queue of their own, and so does what is to be known of their size. */
static FrameNode* look_at_far_end(FrameNode* last) {
    MsgQueuePair* queue = GetVideoFrameStore(2);
    char* size = take_newest(&queue->rings[1], free, NULL);
    if (size) fputs(size, stdout);
    free(size);
    return take_newest(&queue->rings[0], drop_picture, last);
}

static bool save_picture(const FrameNode* picture, const char* path) {
    FILE* file = fopen(path, "wb");
    if (!file) return false;
    const bool whole = fwrite(picture->buffer + 16, 1, picture->length, file) == picture->length;
    return fclose(file) == 0 && whole;
}

/* The service knows its commands: each stands on a line of the reply, in quotes. */
static void print_help(void) {
    char *reply, *line, *rest;
    fputs(usage, stdout);
    send_command("{\"cmd\": \"help\"}");
    while (!SendMsgExport(&reply)) wait_a_little();
    for (line = strtok_r(reply, "\n", &rest); line; line = strtok_r(NULL, "\n", &rest)) {
        const char* entry = strchr(line, '"');
        if (entry && entry[1] >= '0' && entry[1] <= '9') printf("    %.*s\n", (int)strcspn(entry + 1, "\""), entry + 1);
    }
    free(reply);
}

/* Whether a whole line, or the end of the input, can be read without waiting. */
static bool input_is_ready(void) {
    struct pollfd input = {STDIN_FILENO, POLLIN, 0};
    return poll(&input, 1, 20) > 0;
}

int main(int count, char** arguments) {
    char* line = NULL;
    size_t size = 0;
    const char* picture_file = count == 3 && strcmp(arguments[1], "--picture") == 0 ? arguments[2] : NULL;
    FrameNode* picture = NULL;

    const int error = ServiceStartup();
    if (error != 0) {
        fprintf(stderr, "zan_console: the service can't start: %s\n", strerror(error));
        return 1;
    }
    if (picture_file) {
        ActiveFrameQueue(2, true, 1);
    } else if (count > 1) {
        print_help();
        return strcmp(arguments[1], "--help") != 0;
    }
    setvbuf(stdin, NULL, _IONBF, 0);
    for (;;) {
        print_answers();
        if (picture_file) picture = look_at_far_end(picture);
        if (!input_is_ready()) continue;
        const ssize_t length = getline(&line, &size, stdin);
        if (length < 0) break;
        while (!RecvMsgImport(line, (uint32_t)length)) print_answers();
    }
    free(line);

    send_command("{\"cmd\": 329}");
    for (int rounds = 0; rounds < 1000 && !print_answers(); ++rounds) wait_a_little();
    ServiceShutDown();
    if (!picture) return 0;
    const bool is_saved = save_picture(picture, picture_file);
    drop_picture(picture);
    return is_saved ? 0 : 1;
}
