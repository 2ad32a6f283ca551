// Operations that take several steps: what each one is about and which calls it still waits for.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>

#include "calls/call_record.h"
#include "calls/steps/call_id_list.h"
#include "common/calls_of_account.h"
#include "common/result.h"
#include "platform/timers/timers.h"

namespace zan {

// What an operation is about.
struct ServiceTarget {
    uint32_t main_call = no_id;
    uint32_t second_call = no_id;  // the transfer's target, or the call that replaces the main one
    std::string number{};
    HoldType hold_type = HoldType::resume;
    bool holds_nobody = false;  // the step comes at once, whoever talks
    bool replaces_conferee = false;
    uint32_t conference = 0;  // on a server, where the main call goes
};

struct CodeSeries;
struct ServiceKind;

struct CallService : ServiceTarget {
    bool in_use = false;
    uint32_t id = 0;
    const ServiceKind* kind = nullptr;
    timers::milliseconds created{};
    CallIdList holding;    // asked to hold or to come back
    CallIdList modifying;  // asked for another codec
    std::shared_ptr<CodeSeries> series;
};

Result start_services();
void stop_services();

Result create_service(const ServiceKind& kind, CallService** service);
void destroy_service(CallService* service);

std::span<CallService> all_services();  // with the free places

// By its id, after anything that may have ended it. Null: it has.
CallService* find_service(uint32_t service_id);

// 1 with the service that keeps others from starting.
bool service_is_running(CallService** running);

}  // namespace zan
