// A call that brings a conference into being: its INVITE lists who is to come.
#pragma once

#include <span>

#include "common/result.h"

struct CALL_S_IMS_CONF_PARAM;
struct CALL_S_IMS_CONF_MEMBER;

namespace zan {

struct Call;

using InvitedMembers = std::span<const CALL_S_IMS_CONF_MEMBER>;

Result ask_for_ims_conference(Call& call, const CALL_S_IMS_CONF_PARAM& wanted, InvitedMembers members);

}  // namespace zan
