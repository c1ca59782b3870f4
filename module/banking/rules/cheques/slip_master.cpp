/*
 * Writes, completes and deletes the header row of a slip in TBLBORDROMAS, and builds the lock that
 * makes users of one slip wait for each other. A header is found by branch, module, type and
 * number, and the branch comes from the session. Saving and deleting first test that the record
 * names a slip and silently do nothing if not. Neither takes the lock, so the caller does, inside
 * his transaction.
 */
#include "module/banking/rules/cheques/slip_master.h"
#include "module/banking/rules/cheques/papers.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"

static bool NamesSlip(const TBordroMasKayit& record)
{
    return (record.BordroTip == 2 || record.BordroTip == 3) && !record.BordroNo.isEmpty() && record.ModulNo >= 1;
}

// Advisory locks hold for the whole database, so the schema is part of the key. Slip A1 of module
// 9 in branch 0 gives "9/0/A1". The lock ends with the transaction; there is nothing to release.
QString BordroKilidi(int ModulNo, const QString& BordroNo)
{
    const QString slip = QString("%1/%2/%3").arg(ModulNo).arg(NeededSession().Branch()).arg(BordroNo);
    return Sql("Select Pg_Advisory_Xact_Lock(Hashtextextended(Current_Schema || 'bordro' || %1, 0))", slip);
}

void BordroKilitle(int ModulNo, const QString& BordroNo)
{
    Database().run(BordroKilidi(ModulNo, BordroNo).toStdString());
}

// One statement, so that two who save the same new slip make one header.
void BordroMasKaydet(const TBordroMasKayit& Kayit)
{
    if (!NamesSlip(Kayit))
        return;
    const auto orNull = [](const QString& text) {
        return SqlPiece{text.trimmed().isEmpty() ? "NULL" : QuotedSQLStr(text)};
    };
    // Without projects the code is NULL, and a header that stands already takes that NULL over as
    // well.
    const bool projects = NeededSession().State().ProjeUygulamasiVar == 'E';
    QStringList taken{"PROJE_KODU"};
    if (Kayit.AciklamalariYaz)
        taken += {"ACIKLAMA1", "ACIKLAMA2", "ACIKLAMA3"};
    if (Kayit.TamamlandiYaz)
        taken += "BORDROTAMAMLANDI";
    // Excluded is the row that the insert proposed: PROJE_KODU becomes "PROJE_KODU =
    // Excluded.PROJE_KODU".
    for (QString& column : taken)
        column += " = Excluded." + column;
    TXQuery().Execute(
        Sql("Insert Into TBLBORDROMAS (SUBE_KODU, MODULNO, BORDROTIP, BORDRONO, ACIKLAMA1, ACIKLAMA2, ACIKLAMA3,"
            " PROJE_KODU, BORDROTAMAMLANDI) Values (%1, %2, %3, %4, %5, %6, %7, %8, %9)"
            " On Conflict (SUBE_KODU, MODULNO, BORDROTIP, BORDRONO) Do Update Set %10",
            NeededSession().Branch(), Kayit.ModulNo, Kayit.BordroTip, QString(Kayit.BordroNo), orNull(Kayit.Aciklama1),
            orNull(Kayit.Aciklama2), orNull(Kayit.Aciklama3), orNull(projects ? QString(Kayit.ProjeKodu) : QString()),
            Kayit.BordroTamamlandi == 'E' ? 'E' : 'H', SqlPiece{taken.join(", ")}));
}

void BordroMasSil(const TBordroMasKayit& Kayit, bool SubeKisitli)
{
    if (NamesSlip(Kayit))
        TXQuery().Execute(Sql("Delete From TBLBORDROMAS Where BORDROTIP = %1 And BORDRONO = %2 And MODULNO = %3%4",
            Kayit.BordroTip, QString(Kayit.BordroNo), Kayit.ModulNo,
            SqlPiece{SubeKisitli ? Sql(" And SUBE_KODU = %1", NeededSession().Branch()) : QString()}));
}

// False needs all three: a customer's note, exactly "X" in Yedek5, and the parameter switched on.
bool BordroMasYazilsinMi(int ModulNo, const QString& Yedek5)
{
    return ModulNo != mdMusteriSenet || Yedek5 != "X" || !GetCachedParamQuery(PRM_MSENTAK)->IsOn("TAHCARIKAYIT");
}

void BordroMasTamamlandiYaz(int ModulNo, const QString& BordroNo, bool Tamamlandi)
{
    TBordroMasKayit record;
    record.BordroNo = BordroNo;
    record.ModulNo = ModulNo;
    record.BordroTamamlandi = Tamamlandi ? 'E' : 'H';
    record.TamamlandiYaz = true;
    BordroMasKaydet(record);
}
