// An account's rights, codes and numbers are read and written as one record.
#pragma once

#include <cstdint>
#include <functional>
#include <utility>

#include "common/result.h"
#include "config/protected_secret.h"
#include "zan_call/config_records.h"

namespace zan {

// Writes what differs from the stored record. 0, or the first failure: the rest is written all the same.
Result save_rights(uint32_t account, const call_s_serviceright_cfg& rights);

// Reads the record, changes it and saves it. The PIN in it is the enciphered one.
Result change_rights(uint32_t account, const std::function<void(call_s_serviceright_cfg&)>& change);

// What changes while it lives is the user's, and goes with him: forget_rights_of_user().
class RightsComeWithUser {
public:
    explicit RightsComeWithUser(uint32_t account);
    ~RightsComeWithUser();
    RightsComeWithUser(const RightsComeWithUser&) = delete;

private:
    uint32_t account_;
    std::pair<call_s_serviceright_cfg, SecretKey> before_;
};

// The client gets the record as it is stored.
void tell_stored_rights(uint32_t account);

// A client brings the rights that it has from elsewhere. What is switched on stays as it is.
Result update_rights(uint32_t account, const call_s_serviceright_cfg* rights);

// While it lives the client doesn't hear of every single right that is written: it is told once, at the end.
class WritingRights {
public:
    explicit WritingRights(uint32_t account);
    ~WritingRights();
    WritingRights(const WritingRights&) = delete;

private:
    uint32_t account_;
};

}  // namespace zan
