// What happens when one of a call's clocks has run out; on the call thread.
#pragma once

namespace zan {

struct Call;

void on_call_deadline(Call& call);
void on_remote_control_deadline(Call& call);
void on_silence_check(Call& call);
void on_qos_report_due(Call& call);

}  // namespace zan
