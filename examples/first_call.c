/* The smallest telephone: it registers with a SIP server, calls a number and talks until the other side hangs up, or
 * until Ctrl+C.
 *
 *     cc -Iinclude examples/first_call.c -Lbuild -lzan_call_service -Wl,-rpath,"$PWD/build" -o first_call
 *     ./first_call 10.0.0.1 10.0.0.5 1001 secret 1002
 */
#define _POSIX_C_SOURCE 200809L /* sigaction, also for a compiler that is told -std=c99 */
#include <arpa/inet.h>
#include <semaphore.h>
#include <signal.h>
#include <stdio.h>
#include <string.h>
#include <zan_call/accounts.h>
#include <zan_call/calls.h>
#include <zan_call/config.h>
#include <zan_call/notifications.h>

static sem_t registration_has_ended, call_has_ended;
static CALL_S_SIPACCOUNT_INFO registration;

/* Runs on a thread of the service: it takes note, and main() acts. */
static void on_event(uint32_t event, uint32_t call, uint32_t detail, void* data) {
    (void)call;
    (void)detail;
    if (event == CALL_E_EVT_SIPACCOUNT_INFO) {
        const CALL_S_SIPACCOUNT_INFO* account = data;
        if (account->enRegState == CALL_E_REG_STATE_REGISTERING) return;
        registration = *account;
        sem_post(&registration_has_ended);
    } else if (event == CALL_E_EVT_CALL_RINGBACK) {
        puts("It rings.");
    } else if (event == CALL_E_EVT_CALL_CONNECTED) {
        puts("Connected: speak.");
    } else if (event == CALL_E_EVT_CALL_ENDED) {
        const CALL_S_CALL_INFO* ended = data;
        if (ended->stCallStateInfo.ulReasonCode) printf("No call: %u\n", ended->stCallStateInfo.ulReasonCode);
    } else if (event == CALL_E_EVT_CALL_DESTROY) {
        puts("The call has ended.");
        sem_post(&call_has_ended);
    }
}

static void on_interrupt(int signal) {
    (void)signal;
    sem_post(&registration_has_ended);
    sem_post(&call_has_ended);
}

static int register_and_call(const char* server, const char* own_address, const char* number, const char* password,
                             const char* callee) {
    struct CALL_S_CFG_SERVER registrar = {.port = 5060};
    struct CALL_S_CFG_NET_ADDRESS network = {0};
    uint32_t call, result;

    snprintf(registrar.address, sizeof registrar.address, "%s", server);
    inet_pton(AF_INET, own_address, network.address);
    if (zan_call_set_cfg(CALL_D_CFG_NET_NETADDRESS, &network) != 0) {
        fprintf(stderr, "This machine has no address %s.\n", own_address);
        return 1;
    }
    if ((result = zan_call_set_cfg(CALL_D_CFG_SERVER_REG_PRIMARY, &registrar)) != 0 ||
        (result = zan_call_register(number, number, password)) != 0) {
        fprintf(stderr, "Can't register: %s\n", zan_call_get_err_description(result));
        return 1;
    }
    sem_wait(&registration_has_ended);
    if (sem_trywait(&call_has_ended) == 0) return 1; /* Ctrl+C */
    if (registration.enRegState != CALL_E_REG_STATE_REGISTERED) {
        fprintf(stderr, "%s doesn't register %s: %u\n", server, number, registration.ulReasonCode);
        return 1;
    }
    if ((result = zan_call_start_call(&call, CALL_E_CALL_TYPE_AUDIO, callee)) != 0) {
        fprintf(stderr, "Can't call: %s\n", zan_call_get_err_description(result));
        return 1;
    }
    sem_wait(&call_has_ended);
    zan_call_end_call(call);
    return 0;
}

int main(int count, char** arguments) {
    struct sigaction interrupt = {.sa_handler = on_interrupt, .sa_flags = SA_RESTART};
    int result;
    if (count != 6) {
        fprintf(stderr, "usage: %s SERVER OWN_ADDRESS NUMBER PASSWORD CALLEE\n", arguments[0]);
        return 2;
    }
    sem_init(&registration_has_ended, 0, 0);
    sem_init(&call_has_ended, 0, 0);
    sigaction(SIGINT, &interrupt, NULL);

    zan_call_register_process_notifiy(on_event);
    if (zan_call_init() != 0) return 1;
    result = register_and_call(arguments[1], arguments[2], arguments[3], arguments[4], arguments[5]);
    zan_call_uninit();
    return result;
}
