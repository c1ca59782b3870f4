// Approval paths of the session's branch.
#pragma once
#include "module/core/plugins/services.h"
#include "module/ui/approval/behaviour.h"
#include <vector>

struct TPathStep {  // one user of a step
    int Step = 1, User = 0;
    int Minutes = 0;  // that he may take; 0: no limit
    bool SkipsHolidays = false;
    bool ToManager = false;  // when they are over; else to the next step
    bool NeverPassedOn = false;
    TOperationalBehavior OnApproval{.Email = true, .EmailType = wfmailNext};
    TOperationalBehavior OnRefusal{.Email = true, .EmailType = wfmailNext};
};

struct TApprovalPath {
    QString Code{}, Description{};
    int Design = 0;         // of the PDF that approvers get
    bool RiskOnly = false;  // only for documents beyond their customer's risk limit
    std::vector<TProgramNo> Programs{};
    std::vector<TPathStep> Steps{};
};

TApprovalPath LoadApprovalPath(const QString& code);  // an unknown one has only its code
// When its steps or their users have changed, what waits on it goes back to its starter. EKorvanWarning says what is
// wrong with it.
void SaveApprovalPath(const TApprovalPath& path);
void DeleteApprovalPath(const QString& code);  // refused while something waits on it

// Among the paths of the program on which the user stands. A record beyond the risk limit takes those made for it,
// where there are some.
QString ChooseApprovalPath(TProgramNo program, TPathWish wish);

struct TApprovalSwitches {
    bool On = false, Online = false;
    QString OnlineUrl{};

    static TApprovalSwitches Load();
    void Save() const;  // in force at once here, and for others from their next login
    bool operator==(const TApprovalSwitches&) const = default;
};
