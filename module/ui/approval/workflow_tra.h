// One row of an approval, and the engine that begins an approval and moves it along its path.
//
// Whoever saves a record asks ShowWorkflowPath for its path. With one, inside his transaction:
//     TWorkFlowTra approval{.PATHKODU = path, .ONAYNUMARASI = the record's, or 0, .MODULNO = 37, .PROGRAMNO = 5,
//         .DURUMU = wfDBeklemede, .DBOPTYPE = wfOpInsert, .WFONTABLES = "TblBnkHesTra,TblCahar",
//         .WFPROCESSTYPE = wfProInsert};
//     approval.ILKACIKLAMA = approval.GetUpdInsValue() + what approvers read;
//     approval.ExecMainProcess(wfProNone);
// The record then takes ONAYNUM = approval.Number() and ONAYTIPI = approval.FDBOPTYPE(). Its tables want an index on
// ONAYNUM; the one that savers lock first is named first. Whoever cancels it calls DeleteCondition.
#pragma once
#include "module/core/session/session.h"
#include "module/ui/approval/behaviour.h"
#include "platform/base/errors.h"
#include <QList>
#include <optional>

struct EApprovalDecided : EKorvanWarning {  // somebody else was faster: the row waits no longer
    using EKorvanWarning::EKorvanWarning;
};

struct TWorkFlowTra {
    QString PATHKODU{};
    int ONAYNUMARASI = 0;  // shared by all rows of an approval; 0: the key of this row becomes it
    int MODULNO = 0, PROGRAMNO = 0;
    int INCKEYNO = 0;
    TWFDurum DURUMU = wfDNone;
    QDateTime GIRISZAMANI = QDateTime::currentDateTime();
    QDateTime CIKISZAMANI{};                   // of a decision; none: now
    QString ACIKLAMA{};                        // the note of a decision
    int KULLANICINO = NeededSession().User();  // for whom it waits
    int KAPKULLANICINO = 0;                    // who closed it; 0 in a decision: he himself
    TWFDBOpType DBOPTYPE = wfOpNone;
    QString ILKACIKLAMA{};   // describes the record
    int ONCEKIINCKEYNO = 0;  // the row whose closing opened this one
    QString WFONTABLES{};    // the tables that carry the approval, parted by commas
    TWFProcessType WFPROCESSTYPE = wfProNone;
    QString S_YEDEK1{}, S_YEDEK2{};
    bool RISKONAY = false;                             // a risk check asked for it
    std::optional<TOperationalBehavior> OpBehavior{};  // none: as the path says
    bool FromDorbex = false;                           // the call comes from the automation interface
    bool FromKorvanRestService64 = false;

    // Does what WFPROCESSTYPE says, in the open transaction or in one of its own; mail follows the commit.
    // wfProInsert writes the row, and with a mail event other than wfProNone tells the path of it. A decision closes
    // the step of row INCKEYNO and opens the next one; true: there is none, the record is approved. It raises, and
    // changes nothing, unless that row still waits for KULLANICINO and the approval has somewhere to go.
    bool ExecMainProcess(TWFProcessType mailEvent);
    void DorbexMailGonderimi() const { MailAfterCommit(WFPROCESSTYPE, false); }
    void MailAfterCommit(TWFProcessType event, bool pathFinished) const;  // where the behaviour asks for mail
    void MailOwnModuleAfterCommit() const;  // what an approved document held back when it was saved

    int Number() const { return ONAYNUMARASI > 0 ? ONAYNUMARASI : INCKEYNO; }
    QChar FDURUMU() const { return QChar(WFDurumLetter(DURUMU)); }
    QChar FDBOPTYPE() const { return QChar(WFDBOpTypeLetter(DBOPTYPE)); }
    QString GetUpdInsValue() const;  // "[Kayıt] " or "[Düzelt] "

    // On the waiting rows of an approval, or of those in the list when it has some.
    static void DeleteCondition(int OnayNum, const QList<int>& numbers = {});  // nobody has to decide any more
    static void UpdateCondition(int OnayNum, const QString& assignments, const QList<int>& numbers = {});
    static std::string DeleteStatement(int OnayNum, const QList<int>& numbers = {});  // for a caller's own batch
};
