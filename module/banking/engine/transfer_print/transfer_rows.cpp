/*
 * Builds the conditions that pick transfers out of BNKLOGTRAEKR and reads them with their joined
 * names in one statement. A single reference number and a list with its choice both end in
 * TransferRowsWhere, so they return the same columns in the same order. The branch comes from the
 * session that is in force, so a list needs a login.
 */
#include "module/banking/engine/transfer_print/transfer_rows.h"
#include "module/core/format/dates.h"
#include "module/core/session/session.h"
#include "module/ui/reports/result/print_log.h"

// The Or stands in brackets: And binds tighter, and without them the reverse records of other
// accounts and kinds would come in.
SqlPiece TTransferList::Condition(bool withReversals) const
{
    // TERSKAYIT may be null; Coalesce keeps such a row, which a plain <> would drop.
    const QString own = Sql("Coalesce(TERSKAYIT, 'H') <> 'E' And BA = %1", BA);
    // A reverse record has the other BA: for a list of 'A' it is the 'B' row marked 'E'.
    const QString reversing = Sql(" Or TERSKAYIT = 'E' And BA <> %1", BA);
    return {Sql("SUBE_KODU = %1 And ISLEMTIPI = %2 And KORHESKODU = %3 And (%4)", NeededSession().Branch(), int(Kind),
        Account, SqlPiece{withReversals ? own + reversing : own})};
}

bool TTransferChoice::Empty() const { return DekontNo.isEmpty() && IsZeroDate(Tarih); }

static CachedRows TransferRowsWhere(const QString& condition)
{
    // The condition works inside the subselect, where SUBE_KODU and KORHESKODU are not yet
    // ambiguous with the joined tables. Left joins keep a transfer whose counterpart is not found.
    return CachedRows(Database().run(Sql(
        "Select T.*, D.ISIM DOVIZISMI, H.ACIKLAMA H_ACIKLAMA, H.HESAPTIPI H_HESAPTIPI, H.KORBANKAISMI H_BANKA,"
        " H.KORSUBEISMI H_SUBE, H.TCMBBANKAADI H_TCMBBANKA, H.TCMBSUBEADI H_TCMBSUBE, H.BANKAMUSTERINO H_MUSTERINO,"
        " H.BANKAHESNO H_HESAPNO, H.IBANNO H_IBAN, H.SWIFTCODE H_SWIFT, H.ULKEADI H_ULKE, H.SEHIRADI H_SEHIR,"
        " H.KORHESKODU H_KOD, K.SUBEKODU K_SUBEKODU, K.SWIFTCODE K_SWIFT, K.ULKEADI K_ULKE, K.SEHIRADI K_SEHIR,"
        " O.KORBANKAISMI O_BANKA, O.KORSUBEISMI O_SUBE, O.BANKAHESNO O_HESAPNO, O.IBANNO O_IBAN,"
        " C.CARI_ISIM C_ISIM, C.VERGI_DAIRESI C_VERGIDAIRESI, C.VERGI_NUMARASI C_VERGINO, E.TCKIMLIKNO C_TCKN"
        " From (Select * From BNKLOGTRAEKR Where %1) T"
        " Left Join BNKHESSABITOTRALL H On H.KORHESKODU = T.KORHESKODU And H.SUBE_KODU = T.SUBE_KODU"
        " Left Join BNKHESSABITOTRALL O On T.ISLEMTIPI In (1, 2) And O.KORHESKODU = T.KARSIHESKOD"
        " And O.SUBE_KODU = T.SUBE_KODU"
        " Left Join TCMBSUBESABITOTR K On K.BANKAKODU = T.KARSIBANKAKODU And K.SUBEKODU = T.KARSISUBEKODU"
        " Left Join TBLCASABIT C On T.ISLEMTIPI = 0 And C.CARI_KOD = T.KARSIHESKOD"
        " Left Join TBLCASABITEK E On E.CARI_KOD = C.CARI_KOD"
        " Left Join KUR D On T.DOVIZTIPI > 0 And D.SIRA = T.DOVIZTIPI Order By T.REFERANSNO",
        SqlPiece{condition})
                                         .toStdString()));
}

CachedRows ReadTransferRow(const QString& ReferansNo) { return TransferRowsWhere(Sql("REFERANSNO = %1", ReferansNo)); }

CachedRows ReadTransferRows(const TTransferList& list, const TTransferChoice& choice, bool withReversals)
{
    QString condition = list.Condition(withReversals).text;
    if (!choice.DekontNo.isEmpty())
        condition += Sql(" And DEKONTNO = %1", choice.DekontNo);
    if (!IsZeroDate(choice.Tarih))
        condition += Sql(" And BNKOPTARIH = %1", choice.Tarih);
    // An empty choice must match nothing, or the whole list would be printed.
    return TransferRowsWhere(choice.Empty() ? "1 = 2" : condition);
}

QString TransferLogKey(const QString& ReferansNo) { return PrintLogKeyTag(plNo, ReferansNo); }
