#include "module/banking/rules/cheques/slip_parameters.h"
#include "module/banking/rules/cheques/papers.h"
#include "module/core/format/dates.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"

// The usual words are made anew, and the parts of a slip keep their own.
TIslenmisBordro IslenmisBordro(int mdl, const QString& BordroNo)
{
    const QString usual = IslemTipiAciklama(SenetMi(mdl) ? 1 : 5);
    TIslenmisBordro credited;
    TXQuery q;
    for (q.RecSQL(Sql("Select BELGE_NO, ACIKLAMA, BAGLANTI_NO, C_YEDEK1 = '0' And Not Exists (Select 1 From TBL%1 p"
                      " Where p.SUBE_KODU = h.SUBE_KODU And p.A_V = 'A' And p.BORDRO_NO = %2"
                      " And p.CARI_ACIKLAMA Is Not Distinct From h.ACIKLAMA) From TBLCAHAR h Where %3",
             SqlPiece{ParcalamaTabloAdi(mdl)}, BordroNo, BordroHareketKosulu(mdl, BordroNo)));
         !q.Eof(); q.Next()) {
        const QString text = q.Fields(1).AsString();
        if (q.Fields(3).AsBoolean() && !text.startsWith(usual))
            credited.HarAcikList[q.Fields(0).AsString()] = text;
        credited.BagNo = std::max(credited.BagNo, q.Fields(2).AsInteger());
    }
    return credited;
}

TBordroParametreleri BordroVarsayilanlari(int mdl, const QString& BordroNo)
{
    const auto parameters = GetCachedParamQuery(mdl == mdMusteriSenet ? PRM_MSEN : PRM_MCEK);
    TXQuery slip;
    slip.RecSQL(Sql("Select Count(*), Max(Case When DOVTUT > 0 Then 1 Else 0 End), Min(SC_GIRTRH),"
                    " Min(Case SC_YERI When 'P' Then SC_GIRTRH Else Coalesce(SC_CIKTRH, SC_GIRTRH) End)"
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
    if (params.carid == 'E')
        params.HarAcikList = IslenmisBordro(mdl, BordroNo).HarAcikList;
    return params;
}
