// The mail that tells the users of an approval path what has happened to a step.
#pragma once
#include "module/ui/approval/kinds.h"
#include <QString>
#include <functional>
#include <optional>

struct TApprovalLink {
    QString ApproveLink, RedLink;
};
using TOnlineLinks = std::function<std::optional<TApprovalLink>(int user)>;  // nothing: he gets the common mail

struct TApprovalMail {
    int Row = 0;  // INCKEYNO in WORKFLOWTRA
    TWFProcessType ProcessType = wfProNone;
    TWFMailType EmailType = wfmailNext;
    int EmailReceiver = 0;  // the step, with wfmailDefine
    bool PathFinished = false;
    bool FromDorbex = false;       // through the automation interface: the mail always has its links
    bool FromRestService = false;  // no PDF is made
    QString PdfPath{};             // a ready one; empty: it is made with the design of the path
    // With online approval: each waiting user gets a mail of his own with these buttons.
    TOnlineLinks OnlineLink{};
};
void SendWorkflowApprovalMail(const TApprovalMail& mail);               // after the commit; nothing for an unknown row
QString GetWorkflowDocumentPdf(int row, bool fromRestService = false);  // empty: the path has no design
