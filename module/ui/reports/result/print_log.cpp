#include "module/ui/reports/result/print_log.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/core/text/text.h"
#include "module/data/dataset/xquery.h"
#include <QCoreApplication>

void WriteDznBasimLog(const TPrintLogEntry& entry)
{
    const TBasisClass& session = NeededSession();
    const TSessionState& state = session.State();
    TXQuery().Execute(
        Sql("INSERT INTO DZNBASIMLOG (SUBE_KODU, MODULNO, PROGRAMNO, KULLANICINO, ISTEMCIADI, YAZICIADI, UYGULAMAADI, "
            "DIZAYNTIPI, DIZAYNNO, ANAHTAR, KAYITYAPANKUL, KAYITTARIHI, HATA, SAYFA_SAYISI, NUSHA_SAYISI) "
            "Values (%1, %2, %3, %4, %5, %6, %7, %8, %9, %10, %11, %12, %13, %14, %15)",
            session.Branch(), session.Module(), session.Program(), session.User(), state.ComputerName, entry.printer,
            QCoreApplication::applicationName(), entry.designType, entry.designNo, entry.key, state.KorvanUserName,
            SqlPiece{DateTimeToLocalStr(QDateTime::currentDateTime())}, entry.error, entry.pages, entry.copies));
}

QString PrintLogKeyTag(TPrintLogTag tag, const QString& value)
{
    static constexpr const char* names[] = {"YERKODU", "NO", "TIP", "STOK", "CARI", "AY", "KASAKODU", "KESIDE",
        "CEKSENET", "SERINO", "YIL", "KAMYONPLAKA", "GELIRGIDER", "EFATURA"};
    return QString("<%1>%2</%1>").arg(QLatin1StringView(names[tag]), UpperCaseForDB(value).trimmed());
}
