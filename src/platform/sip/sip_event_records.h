// What the SIP stack tells about calls and accounts in records that travel unread up to those who want to know.
#pragma once

#include <cstdint>

namespace zan {

struct PA_S_RINGBACK_INFO {
    uint32_t ulReserved = 0;
    uint32_t bFlag180WithSDP = 0;  // the far end sends the ringing tone itself
    uint32_t bFlag180WithPEM = 0;  // and has said so with P-Early-Media
    uint32_t enRingbackKind = 0;   // 0 rings, 1 queued, 2 session progress, 3 forwarded
    uint32_t ulStatusCode = 0;     // of the SIP answer
};

struct PA_S_MODIFY_REQUEST {
    uint32_t bIsFocus = 0;  // the far end is a conference server
};

// Who forwarded the call before it came here, the newest first.
struct PA_S_FORWARD_HISTORY {
    static constexpr uint32_t most = 10;
    uint32_t ulCount = 0;
    char aacNumber[most][128] = {};
};

struct PA_S_REMOTE_INFO {
    char acNumber[256] = {};
    char acDisplayName[256] = {};
    char acTelNumber[256] = {};
    char acTelDisplayName[256] = {};
    char acProduct[257] = {};
};

struct PA_S_CONTENT_TYPE {
    char acType[64] = {};
    char acSubtype[64] = {};
};

// One watched user or several.
struct PA_S_PRESENCE_ENTRY {
    char acNumber[256] = {};
    uint8_t ucState = 0;  // 0 offline, 1 online, 2 busy, 3 away, 4 do not disturb
    uint8_t aucReserved[2] = {};
};

struct PA_S_PRESENCE_LIST {
    uint32_t ulError = 0;
    uint32_t bIsLast = 0;
    uint16_t usCount = 0;
    const PA_S_PRESENCE_ENTRY* pstEntries = nullptr;
};

// Messages that wait in a mailbox.
struct PA_S_MSG_SUMMARY {
    uint32_t enKind = 0;  // 0 voice, 1 fax, 2 pager, 3 multimedia, 4 text, 5 none, 6 video
    uint32_t ulNew = 0, ulOld = 0, ulUrgentNew = 0, ulUrgentOld = 0;
    char acMailboxUri[256] = {};
    char acSubscriberUri[256] = {};
};

// The server has taken the account's registration away.
struct PA_S_FORCE_UNREG_INFO {
    uint32_t bKickedOff = 0;  // by a login elsewhere
    uint8_t ucIpType = 0;     // 0 IPv4, 1 IPv6: of that device
    uint8_t aucAddress[16] = {};
    uint8_t aucReserved[3] = {};
};

// One appearance of a shared line, as the other telephones see it.
struct PA_S_SHARED_LINE_STATE {
    uint32_t ulAccount = 0;
    uint32_t enState = 0;
    uint32_t ulAppearanceIndex = 0;  // all ones: the state holds for all of them
    uint32_t ulReserved = 0;
    uint32_t enOriginateType = 0;
    char acUri[256] = {};
    char acDisplayName[256] = {};
    char acDisplayNum[256] = {};
};
static_assert(sizeof(PA_S_SHARED_LINE_STATE) == 788);

struct PA_S_RECORD_INFO {
    uint32_t ulStatus = 0;
    uint32_t ulRight = 0;
};

// An answer to the question for a conference's facts.
struct PA_S_UE_CTRL_RESPONSE {
    uint32_t ulResult = 0;
    char aacText[5][256] = {};
};

// What a conference server tells about a conference with a shared document.
struct PA_S_STAVO_CONF_INFO {
    uint32_t bIsAdded = 0;  // to a call that had none
    uint32_t bHasData = 0;
    char acDataConfID[256] = {};
    char acPassCode[256] = {};
    char aacText[4][256] = {};
    uint32_t aulWord[2] = {};
};

// These belong to directories, conferences and paired devices; the stack only passes them on.
struct PA_S_NET_ADDRESS;
struct PA_S_ACCESS_NUMBER;
struct PA_S_VMR_INFO;
struct PA_S_CONF_LIST;
struct PA_S_CONF_MEMBER;
struct PA_S_CONF_NOTICE;
struct PA_S_JOINT_COMMAND;
struct PA_S_JOINT_ANSWER;

}  // namespace zan
