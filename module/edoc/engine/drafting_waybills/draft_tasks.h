// Bulk drafts that the scheduler makes: of e-archive invoices (task 29), e-invoices (31) and e-waybills (33). A task
// holds what its criteria screen was asked for, under the names of the fields: "eInvPrm.BasTarihi".
#pragma once
#include "module/edoc/engine/drafting/batch_params.h"
#include "module/ui/schedule/task.h"

TSchedulerTask DraftTask(const TBatchEDocParams& params);
TBatchEDocParams ParamsOfDraftTask(const TSchedulerTask& task);

TEArsivBelgeTip EArchiveWay();                      // of the session's branch
void TakeEArchiveSeries(TBatchEDocParams& params);  // those that fit what it asks for
