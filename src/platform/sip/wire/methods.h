// What this telephone understands.
#pragma once

namespace zan::sip {

constexpr char allowed_methods[] = "INVITE, ACK, BYE, CANCEL, OPTIONS, PRACK, UPDATE, INFO, NOTIFY, REFER, MESSAGE";
constexpr char supported_extensions[] = "100rel, replaces, timer";

}  // namespace zan::sip
