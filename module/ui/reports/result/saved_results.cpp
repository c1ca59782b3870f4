/*
 * Keeps finished reports as pairs of a file and a database row, joined by a GUID that is both the
 * file's name and a column of the row. The constructor reads the user's rows and the settings for
 * limit and folder; SaveRapor and RemoveRapor then change file, row and RaporList together. Saving
 * writes the file before the row and removing deletes the row before the file, so a failed
 * statement leaves no row without its file.
 */
#include "module/ui/reports/result/saved_results.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/switches.h"
#include "module/core/sql/literals.h"
#include "module/core/text/text.h"
#include "module/data/dataset/xquery.h"
#include "module/ui/reports/book/report_book.h"
#include "platform/system/paths.h"
#include <QDir>

static std::vector<TRaporSonuc> ReadResults(int draft)
{
    constexpr int reportModule = 14;  // its results are those of all its programs
    const TBasisClass& session = NeededSession();
    TXQuery query;
    // INCKEYNO settles the order of rows with equal dates, so the front of the list is the one
    // that SaveRapor drops first.
    query.RecSQL(Sql("SELECT * FROM RAPORSONUC WHERE MODUL_NO=%1 AND KULNO=%2 AND PARENT_TASLAK_ID=%3",
                     session.Module(), session.User(), draft)
        + (session.Module() == reportModule ? QString() : Sql(" AND PROGRAM_NO=%1", session.Program()))
        + (IsWebStyleDesktop() ? " AND RAPOR_TIPI=1" : "") + " ORDER BY RAPOR_TARIHI, INCKEYNO");
    std::vector<TRaporSonuc> results;
    for (; !query.Eof(); query.Next())
        results.push_back({query.FieldByName("INCKEYNO").AsInteger(), query.FieldByName("RAPOR_TARIHI").AsDateTime(),
            query.FieldByName("RAPOR_ACIKLAMA").AsString(), query.FieldByName("RAPOR_GUID").AsString(),
            query.FieldByName("RAPOR_TIPI").AsInteger(), draft});
    return results;
}

// The book may be null for a caller that only lists or removes results; SaveRapor then does
// nothing and reports success.
TRaporSonucEng::TRaporSonucEng(IRaporBook* book, int draft) : RaporList(ReadResults(draft)), book(book), draft(draft)
{
    const auto parameters = GetCachedParamQuery(PRM_GENEL);
    limit = parameters->Integer("RAPORSAYISI");
    folder = parameters->Text("RAPORKAYITYOLU");
    if (folder.isEmpty())
        folder = AddTrailingBackslash(DataFolder()) + "raporlar";
}

// The row stores no path: the name is built from the GUID and the folder setting read by the
// constructor.
QString TRaporSonucEng::FileOf(const TRaporSonuc& result) const
{
    return AddTrailingBackslash(folder) + ReplaceFileNameChars(result.RAPOR_GUID) + ".vts";
}

bool TRaporSonucEng::SaveRapor(const QString& description)
{
    if (!book)
        return true;
    // Made outside the try block, so that the handler can name the file it has to remove.
    const TRaporSonuc result{.RAPOR_GUID = NewGuidText()};
    const TBasisClass& session = NeededSession();
    try {
        QDir().mkpath(folder);
        book->SaveToFile(FileOf(result));
        TXQuery().Execute(Sql("INSERT INTO TBLRAPORSONUC (MODUL_NO, PROGRAM_NO, KULNO, RAPOR_TARIHI, RAPOR_ACIKLAMA, "
                              "RAPOR_GUID, RAPOR_TIPI, PARENT_TASLAK_ID) VALUES (%1, %2, %3, %4, %5, %6, %7, %8)",
            session.Module(), session.Program(), session.User(),
            SqlPiece{DateTimeToLocalStr(QDateTime::currentDateTime())}, description, result.RAPOR_GUID,
            book->IsClassic() ? 0 : 1, draft));
    } catch (const std::exception& error) {
        QFile::remove(FileOf(result));
        Error = QString::fromUtf8(error.what());
        return false;
    }
    // Read again because the insert leaves INCKEYNO to the database, and RemoveRapor deletes by
    // that key.
    RaporList = ReadResults(draft);
    // With a limit of 2, the third save makes three entries and the front one goes. At most one
    // goes per save, and a limit of 0 or less keeps them all.
    if (limit > 0 && int(RaporList.size()) > limit)
        RemoveRapor(RaporList.front().RAPOR_GUID);
    return true;
}

// A GUID that is not in the list counts as removed. SaveRapor passes a reference into RaporList
// itself, so guid must not be read after the erase.
bool TRaporSonucEng::RemoveRapor(const QString& guid)
{
    const auto result = std::ranges::find(RaporList, guid, &TRaporSonuc::RAPOR_GUID);
    if (result == RaporList.end())
        return true;
    try {
        TXQuery().Execute(Sql("DELETE FROM TBLRAPORSONUC WHERE INCKEYNO=%1", result->INCKEYNO));
    } catch (const std::exception& error) {
        Error = QString::fromUtf8(error.what());
        return false;
    }
    QFile::remove(FileOf(*result));
    RaporList.erase(result);
    return true;
}
