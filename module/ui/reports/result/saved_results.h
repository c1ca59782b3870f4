// Results that a user kept: a file in the shared folder and a row of RAPORSONUC each.
#pragma once
#include <QDateTime>
class IRaporBook;

struct TRaporSonuc {
    int INCKEYNO = 0;
    QDateTime RAPOR_TARIHI;
    QString RAPOR_ACIKLAMA, RAPOR_GUID;
    int RAPOR_TIPI = 0;  // 0 classic book, 1 spreadsheet book
    int TASLAKID = 0;
};

class TRaporSonucEng {  // those of the session's user and program, for one draft
public:
    TRaporSonucEng(IRaporBook* book, int draft);
    std::vector<TRaporSonuc> RaporList;               // the oldest first
    QString FileOf(const TRaporSonuc& result) const;  // for IRaporBook::LoadFromFile
    // Both answer false after a failure, whose reason stands in Error. Beyond the limit the oldest result goes.
    bool SaveRapor(const QString& description);
    bool RemoveRapor(const QString& guid);
    QString Error;
private:
    IRaporBook* const book;
    const int draft;
    int limit = 0;
    QString folder;
};

void ShowReportSaveOptions();  // the folders that users save reports in
