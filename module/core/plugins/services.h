// What neighbours of the module do for it. Without the neighbour the answer says that it is not installed, never that
// the work is done.
#pragma once
#include "module/core/rights/program_rights.h"
class TDataSet;

Verdict FisBasim(const QString& voucher, int month, int year);  // prints a ledger voucher
Verdict RunFreeReport(int draft, const QString& json = {});     // a saved report
Verdict RunSuitePackage(const QString& code);
// opens a program of another module; link values as JSON
Verdict ExecuteKorvanForm(TProgramNo program, const QString& linkValues);
Verdict ProtectPdfFile(const QString& file, const QString& password, const QString& result);

struct TPathWish {
    bool risk = false;    // the customer's risk limit is exceeded
    bool silent = false;  // nobody may be asked
    QString chosen{};     // what he answered before the transaction began
};
// The approval path of a record, chosen by the user where there are several; EAbort when he chooses none. Empty:
// nothing has to be approved.
QString ShowWorkflowPath(TProgramNo program, const QString& table, TDataSet& row, bool isNew, TPathWish wish = {});
QString GetWorkflowUserName(int user);  // empty for an unknown number
