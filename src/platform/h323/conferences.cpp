// What the far end of an H.323 call tells of conferences and of itself.

#include "platform/h323/listeners.h"

namespace zan::h323 {

namespace {

void on_own_label(uint32_t call, uint32_t m, uint32_t t) {
    call_control.own_label(call, static_cast<uint8_t>(m), static_cast<uint8_t>(t));
}

// ---- The right to present

PresentationRequest request_of(uint32_t m, uint32_t t) {
    return {.m = static_cast<uint8_t>(m), .t = static_cast<uint8_t>(t)};
}

void on_token_request(uint32_t call, uint32_t wanted, uint32_t m, uint32_t t) {
    const PresentationRequest request = request_of(m, t);
    wanted ? call_control.presentation_requested(call, &request) : call_control.presentation_released(call, &request);
}

void on_token_answer(uint32_t call, uint32_t refused, uint32_t m, uint32_t t) {
    call_control.presentation_answered(call, refused, static_cast<uint8_t>(m), static_cast<uint8_t>(t));
}

void on_token_owner(uint32_t call, uint32_t m, uint32_t t) {
    call_control.presentation_owner(call, static_cast<uint8_t>(m), static_cast<uint8_t>(t));
}

// ---- A conference control beside this client

std::span<const std::byte> bytes(const void* data, uint32_t size) {
    return {static_cast<const std::byte*>(data), data ? size : 0};
}

void on_file_wanted(const void* data, uint32_t size) { call_control.conference_file_wanted(bytes(data, size)); }
void on_command(const void* data, uint32_t size) { call_control.conference_command(bytes(data, size)); }

// ---- Streams that come back

void on_loop_request(uint32_t call, uint32_t channel, uint32_t direction) {
    call_control.loop_request(call, media::MediaType{channel}, media::Direction{direction});
}
void on_loop_end(uint32_t call, uint32_t channel, uint32_t direction) {
    call_control.loop_ended(call, media::MediaType{channel}, media::Direction{direction});
}
void on_loop_answer(uint32_t call, uint32_t direction, uint32_t channel, uint32_t refused) {
    call_control.loop_answered(call, media::MediaType{channel}, media::Direction{direction}, refused);
}

}  // namespace

void listen_to_conferences(StackEvents& events) {
    events.may_open_presentation = call_control.may_present_again;
    events.token_request = on_token_request;
    events.token_answer = on_token_answer;
    events.token_owner = on_token_owner;
    events.file_information_wanted = on_file_wanted;
    events.conference_command = on_command;
    events.conference_indication = call_control.conference_indication;
    events.conference_request = call_control.conference_request;
    events.conference_response = call_control.conference_response;
    events.loop_request = on_loop_request;
    events.loop_answer = on_loop_answer;
    events.loop_released = on_loop_end;
    events.own_label = on_own_label;
    events.site_calls = call_control.site_calls;
    events.joined_multipoint = call_control.joined_multipoint;
}

}  // namespace zan::h323
