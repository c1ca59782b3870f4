// Both postings as tasks of the scheduler: the settings of a run as the parameters of a task, and back.
#pragma once
#include "module/logistics/engine/warehouse/slip_posting.h"
#include "module/logistics/engine/warehouse/transfer_posting.h"
#include "module/ui/schedule/task.h"

TSchedulerTask TaskOf(const TKorXAmbMuhFis& Ayar);
TSchedulerTask TaskOf(const TKorXDepTransMuh& Ayar);
