// What an account does when one of its calls has ended.
#include "accounts/accounts.h"
#include "calls/stage_rows.h"

namespace zan {
namespace {

using namespace stage_rows;

constexpr StageRow rows[] = {{CallStage::ended, always, in_stage<CallAccountOnEndCall>, nothing, next}};

}  // namespace

constinit const std::span<const StageRow> account_stages(rows);

}  // namespace zan
