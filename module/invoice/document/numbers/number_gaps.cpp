// E-documents of a series are numbered without gaps. The check looks back some days, so that it reads few numbers.
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/numbers/edocument_numbers.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/numbers/number_series.h"

struct Check {
    int mode = 0, days = 0;
};  // mode 0: off
// Kinds and series that are not named here get mode 0, so their numbers are not checked.
static Check CheckOf(int document, TAltFat kind, const QString& series)
{
    const auto read = [](TKorModulPrm table, const char* mode, const char* days) {
        const auto prm = GetCachedParamQuery(table);
        return Check{prm->Integer(mode), prm->Integer(days)};
    };
    switch (document) {
    case ebEFatura: return kind == afSFat ? read(PRM_EFAT, "EFATBELGEKONT", "EFATBELGEKONTGUN") : Check();
    case ebEArsiv:
    case ebPortal:
        return kind == afSFat && CheckEArchiveSeries(series) ? read(PRM_EARSIV, "BELGEKONT", "BELGEKONTSURE") : Check();
    case ebEIrsaliye:
        return OneOf(kind, {afSIrs, afDepo, afLokalDepo, afAmbarC})
            ? read(PRM_EFAT, "EIRSBELGEKONT", "EIRSBELGEKONTGUN")
            : Check();
    default: return {};
    }
}

bool BelgeTarihKontrol(const TGnlFatNo& No, QString& EksikNo, int EBelgeTuru, TAltFat AltFat, const QDateTime& Tarih)
{
    // Stays empty unless a gap is found.
    EksikNo.clear();
    const QString series = No.left(3).toUpper();
    const Check check = CheckOf(EBelgeTuru, AltFat, series);
    // The first three characters are the series, so a shorter number has no counter to check.
    if (!check.mode || No.size() < 4)
        return true;
    TKorvanBaseDbConnection& database = NeededSession().Connection();
    const bool waybill = EBelgeTuru == ebEIrsaliye;
    // E-waybills of these five kinds are searched as one series; other documents only among their
    // own kind.
    const std::string kinds = waybill ? "in ('3','A','Z','8','E')" : "='" + std::string(1, AltFatKod[AltFat]) + "'";
    const auto bound = [&](QChar digit) { return db::Cell((series + QString(No.size() - 3, digit)).toStdString()); };
    // The highest number that is at least `days` days older than the document is where the check
    // starts. With 7 days and a document of the 20th, that is the last one up to the 13th. If
    // there is none, it starts at number 1 of the series.
    const auto last = database.run("select max(fatirs_no) from tblfatuirs where ftirsip " + kinds
            + " and tarih<=$1 and fatirs_no between $2 and $3",
        {FormatDateStr(Tarih.addDays(-check.days)).toStdString(), bound('0'), bound('9')});
    const std::string before(last->text(0, 0).value_or((series + "000000000001").toStdString()));
    const std::string source = EBelgeTuru == ebEArsiv || EBelgeTuru == ebPortal ? "tblearsiv where"
        : waybill                                                               ? "tblefatura where yedek4=3 and"
                  : "tblefatura where coalesce(yedek4,0)<>3 and";
    // Numbers are gathered from the e-records and from the documents, as either may lack some. The
    // union drops those that stand in both, and the order by is needed to compare neighbours
    // below.
    const auto numbers = database.run("select fatirs_no from " + source + " ftirsip='" + AltFatKod[AltFat]
            + "' and fatirs_no between $1 and $2 union select fatirs_no from tblfatuirs where ftirsip " + kinds
            + " and fatirs_no between $1 and $2 order by 1",
        {before, No.toStdString()});
    for (size_t i = 0; i < numbers->rows(); i++) {
        const QString next = IncBelgeNo15(QString::fromUtf8(*numbers->text(i, 0)));
        const QString following = i + 1 < numbers->rows() ? QString::fromUtf8(*numbers->text(i + 1, 0)) : QString();
        // With 05, 06, 08 stored and 09 to be saved, 06 is followed by 08, so 07 is reported.
        // After the last row `following` is empty, and only the test against No decides: 08 gives
        // 09, which is the new number itself and no gap.
        if (next != following && next < No) {
            EksikNo = next;
            return false;
        }
    }
    return true;
}
