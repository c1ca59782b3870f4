#include "module/banking/rules/cheques/slip_parameters.h"
#include "module/banking/rules/cheques/papers.h"
#include "module/core/format/dates.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"

// What was typed as descriptions stands in the movements of the last completion alone. The usual words are made anew,
// and the parts of a slip keep their own.
static QHash<QString, QString> StoredMovementNotes(int mdl, const QString& slip)
{
    QStringList ofParts;
    for (const TParcalama& part : ParcalamaYukle(mdl, slip))
        ofParts += part.Cari_Acik;
    const QString usual = IslemTipiAciklama(SenetMi(mdl) ? 1 : 5);
    QHash<QString, QString> notes;
    TXQuery q;
    for (q.RecSQL(Sql(
             "Select BELGE_NO, ACIKLAMA From TBLCAHAR Where C_YEDEK1 = '0' And %1", BordroHareketKosulu(mdl, slip)));
         !q.Eof(); q.Next())
        if (const QString text = q.Fields(1).AsString(); !text.startsWith(usual) && !ofParts.contains(text))
            notes[q.Fields(0).AsString()] = text;
    return notes;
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
        params.HarAcikList = StoredMovementNotes(mdl, BordroNo);
    return params;
}
