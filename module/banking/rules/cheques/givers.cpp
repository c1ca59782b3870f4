#include "module/banking/rules/cheques/givers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/data_lock.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "platform/ui/questions.h"

std::optional<TVeren> VerenBul(const QString& CariKod)
{
    TXQuery q;
    if (CariKod.isEmpty()
        || !q.RecSQL(Sql("Select CARI_KOD, CARI_ISIM, PLASIYER_KODU, M_KOD, DOVIZ_TIPI, CM_BORCT, CM_ALACT, DOVIZLIMI"
                         " From CASABIT Where CARI_KOD = %1",
            CariKod)))
        return {};
    const auto text = [&](int column) { return q.Fields(column).AsString(); };
    return TVeren{.Kod = text(0),
        .Isim = text(1),
        .PlasiyerKodu = text(2),
        .MuhKodu = text(3),
        .DovizTipi = q.Fields(4).AsInteger(),
        .Bakiye = q.Fields(5).AsFloat() - q.Fields(6).AsFloat(),
        .Dovizli = text(7) == "E"};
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
    QStringList either;
    if (!TCKimlikNo.isEmpty())
        either += Sql("TCKIMLIKNO = %1", TCKimlikNo);
    if (!VergiNo.isEmpty())
        either += Sql("VERGI_NUMARASI = %1", VergiNo);
    return !either.isEmpty()
        && TXQuery().RecSQL(Sql("Select ISIM From KARALISTE Where %1 Limit 1", SqlPiece{either.join(" Or ")}));
}
