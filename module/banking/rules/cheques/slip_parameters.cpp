#include "module/banking/rules/cheques/slip_parameters.h"
#include "module/banking/rules/cheques/papers.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include <cmath>
#include <limits>

namespace {
struct TConverted {  // a credit in lira that counts in another currency, too
    double lira, foreign;
};
}

// The roundest one that gives the same foreign amounts again. Each of them leaves it a little room.
static double RateOf(const std::vector<TConverted>& credits)
{
    const int decimals = GetNDSVal()[ndstDovTutar];
    const long double half = std::pow(10.0L, -decimals) / 2;
    long double least = 0, most = std::numeric_limits<long double>::max();
    for (const auto& [lira, foreign] : credits) {
        least = std::max(least, lira / (foreign + half));
        most = std::min(most, lira / (foreign - half));
    }
    for (int digits = 0; !credits.empty() && digits <= 10; digits++) {
        const double rate = RoundToDecimals((least + most) / 2, digits);
        if (rate > 0 && std::ranges::all_of(credits, [&](const TConverted& credit) {
                return RoundToDecimals((long double)credit.lira / rate, decimals) == credit.foreign;
            }))
            return rate;
    }
    return 0;
}

// The usual words are made anew, and the parts of a slip keep their own.
TIslenmisBordro IslenmisBordro(int mdl, const QString& BordroNo)
{
    const QString usual = IslemTipiAciklama(SenetMi(mdl) ? 1 : 5);
    const SqlPiece papers{CekSenetTabloAdi(mdl)};
    TIslenmisBordro credited;
    std::vector<TConverted> converted;
    TXQuery q;
    // Only lira have a rate: what a credit holds beside the papers in its currency. On an account that is kept in the
    // currency it is known without these, too. Elsewhere a cheque may have been one in it, before it was corrected.
    for (q.RecSQL(Sql("Select BELGE_NO, ACIKLAMA, BAGLANTI_NO, C_YEDEK1 = '0' And Not Exists (Select 1 From TBL%1 p"
                      " Where p.SUBE_KODU = h.SUBE_KODU And p.A_V = 'A' And p.BORDRO_NO = %2"
                      " And p.CARI_ACIKLAMA Is Not Distinct From h.ACIKLAMA), C_YEDEK1 = '6', RAPOR_KODU, RAPOR_KODU2,"
                      " Case When LIRA > 0 And (ALACAK - IN_IT = LIRA Or IN_IT = 0 And Exists (Select 1 From"
                      " TBLCASABIT c Where c.CARI_KOD = h.CARI_KOD And c.DOVIZ_TIPI = h.DOVIZ_TURU)) Then DOVIZ_TURU"
                      " End, ALACAK - IN_IT, DOVIZ_TUTAR - FOREIGN_IN_IT From TBLCAHAR h, Lateral (Select"
                      " Coalesce(Sum(TUTAR) Filter (Where DOVTIP = h.DOVIZ_TURU), 0) IN_IT,"
                      " Coalesce(Sum(DOVTUT) Filter (Where DOVTIP = h.DOVIZ_TURU), 0) FOREIGN_IN_IT,"
                      " Sum(TUTAR) Filter (Where Coalesce(DOVTIP, 0) = 0) LIRA From %3 p Where SC_ALB_NO = %2"
                      " And (SC_NO = h.BELGE_NO Or h.BELGE_NO = %2 And (Coalesce(h.PROJE_KODU, '') = ''"
                      " Or p.PROJE_KODU = h.PROJE_KODU))) papers Where %4 Order By INC_KEY_NUMBER",
             SqlPiece{ParcalamaTabloAdi(mdl)}, BordroNo, papers, BordroHareketKosulu(mdl, BordroNo)));
         !q.Eof(); q.Next()) {
        const QString text = q.Fields(1).AsString();
        if (q.Fields(3).AsBoolean() && !text.startsWith(usual))
            credited.HarAcikList[q.Fields(0).AsString()] = text;
        credited.BagNo = std::max(credited.BagNo, q.Fields(2).AsInteger());
        if (q.Fields(4).AsBoolean()) {
            credited.RaporKodu = q.Fields(5).AsString().trimmed();
            credited.RapKod = q.Fields(6).AsString();
        }
        if (const int currency = q.Fields(7).AsInteger(); currency > 0 && q.Fields(9).AsFloat() > 0) {
            credited.dovtip = currency;
            converted.push_back({q.Fields(8).AsFloat(), q.Fields(9).AsFloat()});
        }
    }
    credited.DovKur = RateOf(converted);
    return credited;
}

// The day on which the ledger has the slip. Lines that were taken back by others do not count.
static QDateTime PostedOn(int mdl, const QString& slip)
{
    TXQuery q;
    q.RecSQL(Sql("Select Max(TARIH) From (Select TARIH From MUHAGEC Where ENTEGREFKEY %1 And KAYITTIPI Not In (3, 5)"
                 " Union All (Select TARIH From MUHFIS Where ENTEGREFKEY %1 Group By TARIH, HES_KOD"
                 " Having Sum(Case BA When '1' Then TUTAR Else -TUTAR End) <> 0)) P",
        BordroAnahtariGibi(mdl, slip)));
    return q.Fields(0).AsDateTime();
}

TBordroParametreleri BordroVarsayilanlari(int mdl, const QString& BordroNo)
{
    const auto parameters = GetCachedParamQuery(mdl == mdMusteriSenet ? PRM_MSEN : PRM_MCEK);
    TXQuery slip;
    slip.RecSQL(Sql("Select Count(*), Max(Case When DOVTUT > 0 Then 1 Else 0 End), Min(SC_GIRTRH),"
                    " Min(Case SC_YERI When 'P' Then SC_GIRTRH Else Coalesce(SC_CIKTRH, SC_GIRTRH) End), Max(YEDEK10)"
                    " From %1 Where SC_ALB_NO = %2",
        SqlPiece{CekSenetTabloAdi(mdl)}, BordroNo));
    const int papers = slip.Fields(0).AsInteger();
    const bool foreign = slip.Fields(1).AsInteger() > 0;

    const bool smallHost = NeededSession().State().KorvanUrunNumarasi == 3;  // keeps to lira and to a line for the slip

    TBordroParametreleri params;
    params.mdl = mdl;
    params.belgeno = BordroNo;
    params.carid = parameters->Flag("SC_CARIDETAY");
    // A line for each project needs a line for each cheque.
    const bool projects = NeededSession().State().ProjeUygulamasiVar == 'E' && papers > 1;
    params.muhd = projects ? QChar('E') : smallHost ? QChar('H') : parameters->Flag("SC_MUHDETAY");
    params.sade_TL = foreign && !smallHost && !parameters->IsOn("SADECE_TL") ? 'H' : 'E';
    params.kayitTar = parameters->Flag("KAYIT_TAR");
    params.FCekSeriYaz = parameters->IsOn("YEDEK2");
    params.EntegreTarihi = slip.Fields(2).AsDateTime();
    params.AdatTarihi = slip.Fields(3).AsDateTime();
    if (!slip.Fields(4).IsNull()) {  // else never completed, or of another day since
        params.AdatTarihi = slip.Fields(4).AsDateTime();
        if (const QDateTime posted = PostedOn(mdl, BordroNo); !IsZeroDate(posted))
            params.EntegreTarihi = posted;
    }
    const TIslenmisBordro credited = IslenmisBordro(mdl, BordroNo);
    if (params.carid == 'E')
        params.HarAcikList = credited.HarAcikList;
    params.BagNo = credited.BagNo;
    params.RaporKodu = credited.RaporKodu;
    params.RapKod = credited.RapKod;
    params.dovtip = credited.dovtip;
    params.DovKur = credited.DovKur;
    return params;
}
