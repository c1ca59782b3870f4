/*
 * Reads the customer who gave a cheque or note and checks him against locks, sub-account codes and
 * the black list. VerenBul asks what VerenQuestion builds, and other callers can ask that question
 * themselves. VerenBul and both forms of KaraListedeMi answer empty input without a query. Only
 * CariKilitKontrol shows a message; the others leave that to the caller.
 */
#include "module/banking/rules/cheques/givers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/data_lock.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "platform/ui/questions.h"

TQuestion<std::optional<TVeren>> VerenQuestion(const QString& CariKod)
{
    return {Sql("Select CARI_KOD, CARI_ISIM, PLASIYER_KODU, M_KOD, DOVIZ_TIPI, CM_BORCT, CM_ALACT, DOVIZLIMI"
                " From CASABIT Where CARI_KOD = %1",
                CariKod),
        [](const CachedRows& rows) -> std::optional<TVeren> {
            if (!rows.Found())
                return {};
            // Bakiye is debit less credit: 500 against 200 gives 300, and a negative value means
            // that he is in credit.
            return TVeren{.Kod = rows.Text("CARI_KOD"),
                .Isim = rows.Text("CARI_ISIM"),
                .PlasiyerKodu = rows.Text("PLASIYER_KODU"),
                .MuhKodu = rows.Text("M_KOD"),
                .DovizTipi = rows.Integer("DOVIZ_TIPI"),
                .Bakiye = rows.Float("CM_BORCT") - rows.Float("CM_ALACT"),
                .Dovizli = rows.Text("DOVIZLIMI") == "E"};
        }};
}

std::optional<TVeren> VerenBul(const QString& CariKod)
{
    return CariKod.isEmpty() ? std::nullopt : Ask(VerenQuestion(CariKod));
}

bool CariKilitKontrol(const QString& CariKod)
{
    const TBasisClass& session = NeededSession();
    if (!GetCariKilitKey(CariKod, {session.Module(), session.Program()}))
        return false;
    ShowMessageDialog(CariKod + "\r\n" + Msg(-1369, "is locked for documents of this kind"), mkError);
    return true;
}

bool AltCariMi(const QString& CariKod)
{
    return TXQuery().RecSQL(Sql("Select CARI_KOD From CARIALTKOD Where CALTKOD = %1 And TIP In (1, 3)", CariKod));
}

bool KaraListedeMi(const QString& Isim)
{
    return !Isim.isEmpty() && TXQuery().RecSQL(Sql("Select ISIM From KARALISTE Where ISIM = %1 Limit 1", Isim));
}

bool KaraListedeMi(const QString& TCKimlikNo, const QString& VergiNo)
{
    // One matching number is enough. An empty one is left out of the condition, or it would match
    // entries that have none.
    QStringList either;
    if (!TCKimlikNo.isEmpty())
        either += Sql("TCKIMLIKNO = %1", TCKimlikNo);
    if (!VergiNo.isEmpty())
        either += Sql("VERGI_NUMARASI = %1", VergiNo);
    // The condition is SQL already, so SqlPiece keeps it from being inserted as a text value.
    return !either.isEmpty()
        && TXQuery().RecSQL(Sql("Select ISIM From KARALISTE Where %1 Limit 1", SqlPiece{either.join(" Or ")}));
}
