// Approving by a link in the mail. The suite's online approval service keeps the links and answers them.
#pragma once
#include "platform/system/json.h"
#include <optional>

enum class TApprovalType : uint8_t { KVKK_approval, Commincation_Approval, WorkFlow_Approval };
enum class TApprovalStatus : uint8_t { Waiting, Red, Approve };

struct TErpFilter {  // where the service writes the id of its record
    QString TableName{}, ColumnName{}, WhereStr{};
};

struct TOnlineApproval {
    TOnlineApproval();  // of the session's company and branch
    int ID = -1;
    QString COMPANY;
    int BRANCHCODE = 0;
    TApprovalType ISLEM_TIPI = TApprovalType::WorkFlow_Approval;
    TApprovalStatus DURUM = TApprovalStatus::Waiting;
    QDateTime KAYITTARIHI, CEVAPTARIHI;
    QString CEVAP_IP;
    int PARENT_ID = 0;
    QString HostUri, RedLink, ApproveLink;
    TErpFilter ERPFilter;
    int USERID = -1;

    static bool isEnabled();
    // The service's version of the record. EKorvanWarning says why there is none.
    TOnlineApproval GenerateLink() const;
    TOnlineApproval UpdateLink() const;  // with the links of USERID
    static std::vector<TOnlineApproval> GetAll();

    TJsonObject ToJson() const;
    QString Serialize() const { return ToJson().Text(); }
    static TOnlineApproval Deserialize(const QJsonValue& json);  // always Waiting
};

struct TOnlineApprovalGlobalSettings {
    bool Acitve = false;
    QString PublicUrl;                                // empty: beside the notification service
    static TOnlineApprovalGlobalSettings Instance();  // read once, as all parameters are
};

// A link record for an approval, noted in its waiting rows. Nothing while online approval is off.
std::optional<TOnlineApproval> DoOnlineApprovalSystemOperations(int approval);
