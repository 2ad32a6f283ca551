// What an H.323 stack tells and asks. It knows these functions by their order only.
//
// It calls them on the call thread, except post_to_self and random: a thread of its own posts its work to itself, and
// does it when H323C_SelfMsgHandler brings it back. `call` is the id that call control gave the call.
#pragma once

#include "platform/h323/stack_media_records.h"
#include "platform/signalling/signalling_events.h"

namespace zan::h323 {

// The stack takes it for a number: 0 for success.
static_assert(sizeof(Result) == sizeof(uint32_t) && std::is_trivially_copyable_v<Result>);

// A slot that no listener fills keeps its default. listeners() in stack.cpp fills one object once,
// and the stack gets its address; being static, the object stays in place while the stack may call
// through it.
struct StackEvents {
    // ---- Gatekeepers
    void (*registered)(uint32_t failed, uint32_t reason) = unheard;
    void (*deregistered)(uint32_t failed, uint32_t reason) = unheard;
    // `gatekeepers` points to the first of `count` addresses.
    void (*other_gatekeepers)(uint32_t count, const StackAddress* gatekeepers) = unheard;
    void (*gatekeeper_found)(const StackAddress* gatekeeper) = unheard;

    // ---- Calls
    void (*start_result)(uint32_t call, uint32_t connection, const StackAddress* local, uint32_t failed) = unheard;
    void (*cancel_result)(uint32_t call, uint32_t result) = unheard;
    void (*reject_result)(uint32_t call, uint32_t result) = unheard;
    // There is no `call` here, as call control hasn't given this one an id yet. The record has the
    // stack's `connection` instead; start_result brings both numbers.
    void (*incoming_call)(const IncomingCall* incoming) = unheard;
    void (*alerting)(uint32_t call, uint32_t without_tone) = unheard;
    void (*failed)(uint32_t call, uint32_t result, uint32_t reason) = unheard;
    void (*connected)(uint32_t call, const ConnectedCall* connected) = unheard;
    void (*channel_opened)(uint32_t call, const Channel* channel) = unheard;
    void (*data_channel_opened)(uint32_t call, uint32_t result, const StackAddress* remote) = unheard;
    // Channel, then direction; loop_answer and channel_changed have these two the other way round.
    // All are uint32_t, so the compiler accepts a listener that mixes them up.
    void (*channel_closed)(uint32_t call, uint32_t channel, uint32_t direction) = unheard;
    // `common` is the one set that a listener can write to; those of the two sides are const.
    Result (*abilities_compared)(uint32_t call, AbilitySet* common, const AbilitySet* local, const AbilitySet* remote,
                                 uint32_t rate) = unheard;  // what this side takes out of `common` isn't used
    void (*disconnected)(uint32_t call, uint32_t reason, uint32_t site_type) = unheard;

    // ---- What the far end asks for in a call
    void (*rate_request)(uint32_t call, uint32_t channel, uint32_t rate) = unheard;
    void (*rate_told)(uint32_t call, uint32_t channel, uint32_t rate) = unheard;
    void (*freeze_request)(uint32_t call, uint32_t channel) = unheard;
    // No call is named, and the type of the data is open: the listener has to know the layout of
    // these `size` bytes.
    void (*file_information_wanted)(const void* data, uint32_t size) = unheard;
    void (*conference_command)(const void* data, uint32_t size) = unheard;
    // This one, the request and the response bring three plain numbers and no call id. Their
    // signatures are the same, so a listener in the wrong slot isn't noticed when compiling.
    void (*conference_indication)(uint32_t first, uint32_t second, uint32_t third) = unheard;
    void (*conference_request)(uint32_t first, uint32_t second, uint32_t third) = unheard;
    void (*conference_response)(uint32_t first, uint32_t second, uint32_t third) = unheard;
    void (*whole_picture_request)(uint32_t call, uint32_t channel) = unheard;
    void (*loop_request)(uint32_t call, uint32_t channel, uint32_t direction) = unheard;
    // The direction comes before the channel here, though loop_request and loop_released have it
    // last.
    void (*loop_answer)(uint32_t call, uint32_t direction, uint32_t channel, uint32_t refused) = unheard;
    void (*loop_released)(uint32_t call, uint32_t channel, uint32_t direction) = unheard;
    void (*key_pressed)(uint32_t call, uint32_t character) = unheard;
    void (*token_request)(uint32_t call, uint32_t wanted, uint32_t m, uint32_t t) = unheard;
    // The second number is the refusal, where token_request has `wanted`. The types are the same,
    // so only the place tells the two apart.
    void (*token_answer)(uint32_t call, uint32_t refused, uint32_t m, uint32_t t) = unheard;
    void (*token_owner)(uint32_t call, uint32_t m, uint32_t t) = unheard;
    void (*several_pictures)(uint32_t call, uint32_t mode, uint32_t picture_mode, uint32_t pictures) = unheard;
    void (*conference_password_wanted)(uint32_t call, uint32_t first, uint32_t second) = unheard;
    void (*own_label)(uint32_t call, uint32_t m, uint32_t t) = unheard;
    // The port comes beside the address because StackAddress has no place for one.
    void (*remote_address)(uint32_t call, const StackAddress* address, uint32_t port, uint32_t rate) = unheard;
    void (*credit_left)(uint32_t call, uint32_t time_left, uint32_t money_left) = unheard;
    void (*site_calls)(uint32_t call) = unheard;
    void (*follows_refreshes)(uint32_t call, uint32_t on) = unheard;
    void (*refresh_request)(uint32_t call, uint32_t channel) = unheard;
    void (*backup_server)(uint32_t call, uint32_t backup_time) = unheard;
    void (*channel_active)(uint32_t call, uint32_t channel, uint32_t active) = unheard;
    void (*abilities_withdrawn)(uint32_t call) = unheard;
    void (*channel_changed)(uint32_t call, uint32_t direction, uint32_t channel) = unheard;
    void (*remote_product)(uint32_t call, uint32_t rate, const char* display_name, const char* product,
                           const char* version) = unheard;
    void (*remote_master_value)(uint32_t call, uint32_t value) = unheard;
    void (*joined_multipoint)(uint32_t call) = unheard;
    void (*keys_changed)(uint32_t call, uint32_t channel, uint32_t direction, uint32_t payload_type,
                         const media::CryptoRecord* key) = unheard;
    void (*dial_message)(uint32_t call, const char* message) = unheard;
    void (*redirects)(uint32_t call) = unheard;

    // ---- Ways of the streams
    void (*multiplexing_agreed)(uint32_t call) = unheard;
    void (*keep_alive_agreed)(uint32_t call, uint32_t channel, uint32_t direction, uint32_t time, uint32_t payload_type,
                              const StackAddress* address) = unheard;
    void (*receive_multiplexing_agreed)(uint32_t call, uint32_t channel, uint32_t on, uint32_t id) = unheard;
    // A question rather than a message: the listener writes both ports through the pointers before
    // it returns, and its Result tells the stack whether that worked.
    Result (*receive_ports)(uint32_t call, uint32_t channel, uint32_t direction, uint32_t converged, uint32_t version,
                            uint16_t* rtp_port, uint16_t* rtcp_port) = unheard;
    // Has a place for the RTCP port alone, while receive_ports asks for both.
    Result (*send_port)(uint32_t call, uint32_t channel, uint32_t direction, uint32_t converged, uint32_t version,
                        uint16_t* rtcp_port) = unheard;
    // No size comes with `address`, here or in set_snp_address, so both sides have to agree on the
    // layout beforehand. This one writes through the pointer, the other reads.
    Result (*get_snp_address)(uint32_t call, uint32_t type, void* address, uint32_t is_main) = unheard;
    Result (*set_snp_address)(uint32_t call, uint32_t type, const void* address, uint32_t is_main) = unheard;
    void (*sender_inactive)(uint32_t call, uint32_t channel) = unheard;
    void (*may_open_channels)(uint32_t call) = unheard;
    void (*must_close_channels)(uint32_t call) = unheard;
    void (*may_open_presentation)(uint32_t call) = unheard;
    void (*loss_protection_agreed)(uint32_t call, uint32_t stream, uint32_t direction, uint32_t method) = unheard;

    // ---- Conferences and servers
    void (*encoded)(uint32_t result) = unheard;
    void (*decoded)(uint32_t result) = unheard;
    // The type is open here: a listener has to cast the list to the layout that the stack uses.
    void (*conference_list)(const void* list) = unheard;
    void (*site_online)(uint32_t length, const char* text) = unheard;
    void (*file_servers)(const FileServers* servers) = unheard;
    // This isn't FileServers with more places: `count` is four bytes wide instead of one, so what
    // follows it is shifted too.
    void (*directory_servers)(const DirectoryServers* servers) = unheard;
    void (*user_names)(const void* names) = unheard;
    void (*firewall_traversal_agreed)(uint32_t type) = unheard;
    // Both ports are 32 bits wide here, whereas receive_ports has 16.
    void (*receive_ports_set)(uint32_t sound_port, uint32_t picture_port) = unheard;
    // The bytes go into the stack's `buffer`, and `length` is a pointer so that their number can
    // go back as well.
    Result (*password)(uint32_t account, uint8_t* buffer, uint32_t* length) = unheard;
    void (*convening_unsupported)(const uint32_t* flag) = unheard;

    // ---- Services
    Result (*digest_ha1)(const char* algorithm, const char* user, const char* realm, const char* password,
                         const char* nonce, const char* cnonce, char* session_key) = unheard;
    // `ha1` is what digest_ha1 gives through its `session_key`, so that one comes first. No size
    // is passed for `response`.
    Result (*digest_response)(const char* ha1, const char* nonce, const char* nonce_count, const char* cnonce,
                              const char* qop, const char* method, const char* uri, const char* body_hash,
                              char* response) = unheard;
    // Success means that the message waits for the call thread, not that it is done. post_to_self
    // in services.cpp copies it, and refuses null, an empty message and more than 61440 bytes.
    Result (*post_to_self)(const void* message, uint32_t size) = unheard;
    // Both answer a length, or all ones when the text has no place.
    uint32_t (*to_utf8)(const char16_t* text, uint32_t length, char* out, uint32_t size) = unheard;
    // `size` counts char16_t, not bytes, and has to leave room for the NUL. The source comes
    // without a length, unlike that of to_utf8, and so must end with NUL.
    uint32_t (*to_utf16)(const char* text, char16_t* out, uint32_t size) = unheard;
    // Threads of the stack may call this too, so what stands here must bear calls at the same
    // time.
    uint32_t (*random)() = unheard;
    Result (*set_system_time)(uint32_t time) = unheard;
    void (*site_online_result)(uint32_t handle, uint32_t result) = unheard;
    void (*debug_text)(const char* text) = unheard;
    void (*change_result)(uint32_t call, uint32_t result) = unheard;
};
// 83 pointers are 664 bytes on a 64-bit host. This catches a slot that was added or lost, but not
// two that changed places: the size stays the same, and the stack would call one for the other.
static_assert(sizeof(StackEvents) == 83 * sizeof(void*));

}  // namespace zan::h323
