// The shape of the table behind TScheduleTaskSettings::SetDefaultParams.
#pragma once
#include "module/ui/schedule/task.h"
#include <map>

namespace predefined {
enum class TRule : uint8_t {  // when the user may change a value
    Always,
    Never,
    OtherFactories,
    Variants,
    Projects,
    HeadOffice,
    TopWorkOrders,
    DeliveryAccounts,
    AverageCosts,  // neither first in, first out nor last in, first out
    HasBranches
};

using TChoices = std::vector<std::pair<int, int>>;  // value and caption
extern const TChoices InvoiceKinds;                 // the last one only for companies that export

struct TPicker {
    const char* table;
    std::vector<std::pair<const char*, int>> columns;  // field and caption
    const char* restriction = "";
    bool ownBranch = false;
};

struct TParam {
    const char* name;
    TScheduleTaskParamValueType type;
    const char* value = "";  // "@today" and the like are worked out when it is asked for
    int caption = 0;
    const char* text = "";  // in the place of a caption
    TRule rule = TRule::Always;
    const TChoices* choices = nullptr;
    const TPicker* picker = nullptr;
    const char *control = "", *property = "";         // on the screen from which a user schedules the job
    const char *filter = nullptr, *filterField = "";  // another parameter narrows the picker by this field
};
using TGroup = std::vector<TParam>;

struct TJob {
    const char* prefix;  // of its keys
    std::vector<const TGroup*> groups;
};
extern const std::map<int, TJob> kJobs;  // by code
}
