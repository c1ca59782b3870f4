// Whole jobs on waiting approvals, and the questions to a path that they share. All within the session's branch.
#pragma once
#include "module/ui/approval/workflow_tra.h"
#include "module/core/sql/literals.h"
#include <QSet>

enum WfObjProcessCaller : uint8_t { wfCallDefault, wfCallRedelegate, wfCallPathChange };

struct TWaitingApproval : TWorkFlowTra {  // with the step of its user
    int THEORDER = 0;                     // 0: he is not on the path
    int DELAYTIME = 0;                    // minutes that he may take
    bool TAKVIMEBAKILSIN = false;         // that time does not end on a holiday
    bool ToManager = false;               // when it is over; else to the next step
    bool ISADMIN = false;                 // his rows are never passed on

    QDateTime Deadline(const QSet<QDate>& holidays) const;
};

struct TOverdueResult {
    int PassedOn = 0;
    QStringList Failures;  // one a row that stays waiting
};

namespace WFObjProcess {
// wfCallDefault: all that wait; wfCallRedelegate: those with a time limit; wfCallPathChange: those of a path, or of
// one approval on it.
QString GetSQLText(WfObjProcessCaller caller, const QString& PathKodu = {}, int OnayNum = 0);
std::vector<TWaitingApproval> WaitingRows(WfObjProcessCaller caller, const QString& PathKodu = {}, int OnayNum = 0);
std::vector<TWaitingApproval> WaitingRowsOf(int user);  // and of those in whose place he decides today
SqlPiece InPlaceOf(int user);                           // they and he, for "In"
// As whom he enters a record: himself where he is on the path, else somebody there whose deputy he is.
int MemberFor(const QString& path, int user);

TOperationalBehavior CreateTheOpBehavior(WfObjProcessCaller caller, const TWaitingApproval& row);
bool IsCurrentUserInTheWorkPath(const QString& path, TWFProcessType operation);
int PreviusInckeyno(int row);
int GetTheOrderOfPathCreator(int row);  // the step of who began the approval; the first one when he has none

// One decision in the name of the row's user, and its mail; who may decide is the caller's question. The row takes
// exit time and closing user. True: the record is approved.
bool ObjProcess(TWFDurum durum, TWorkFlowTra& row, const std::optional<TOperationalBehavior>& behaviour = {});
void SendHeldBack(TWorkFlowTra& row);  // mail and messages to the customer, which waited for the approval of his record

TOverdueResult PassOnOverdue(const QDateTime& now);  // each row in a transaction of its own
void DelegateExpiredWorks();                         // the same, and the user is told what failed
void DelegateBackToCreators(const QString& path);

// A waiting record is saved again, under a path that may be another one. True: the approval goes on as it is.
bool CheckAndUpdatePath(const QString& newPath, int OnayNum, const QString& currentPath, int user);
// What was approved has changed: the steps that agreed to it decide again, unless the company lets such approvals go
// on.
void BeginAnew(int OnayNum);
// Whoever saves a record has agreed to it: it goes on to those who come after him. Where nobody does, it waits for him.
// True: the record is approved.
bool AgreeBySaving(int OnayNum);
// How a record that is not approved is shown: "", "Onay bekliyor", "Reddedildi". In a list, before its description.
QString MarkOf(QChar OnayTipi, int OnayNum);
SqlPiece MarkedDescription(const char* table);  // its column ACIKLAMA
// The path on which an approval waits, and its first user. What is not found stays as it was given.
bool PrepareUserWorkPath(int OnayNum, int& firstUser, QString& currentPath);

void UpgradeSystemForObjProcess();  // fills an empty table of operators from the older columns of the paths
}
