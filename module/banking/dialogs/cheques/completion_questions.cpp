/*
 * Collects the answers that completing a slip needs and writes them into its parameters, then
 * makes the follow-up offers. BordroSorulari asks in a fixed order: the parts if wanted, the
 * currency and rate, and last the approval path, which an unposted slip is asked for alone. The
 * answers travel in Params to the completion, and BordroTamamlandi later reads the parts from it
 * again.
 */
#include "module/banking/dialogs/cheques/completion_questions.h"
#include "module/banking/dialogs/accounts/rate_dialog.h"
#include "module/banking/dialogs/cheques/split_entry.h"
#include "module/banking/dialogs/cheques/split_print.h"
#include "module/banking/engine/cheques/approval.h"
#include "module/banking/rules/cheques/papers.h"
#include "module/banking/rules/open_items/closing_entry.h"
#include "module/core/plugins/services.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/invoice/posting/accounts/customer_movement.h"
#include "module/ui/services/after_commit.h"

static void OpenSlip(TXQuery& slip, const TBordroParametreleri& params)
{
    // The name is kept on the query because BordroYoluSor passes it on with the rows.
    slip.TableName = CekSenetTabloAdi(params.mdl);
    slip.RecSQL(Sql("Select * From %1 Where SC_ALB_NO = %2 Order By SC_NO", SqlPiece{slip.TableName}, params.belgeno));
}

// Who closes the window without OK leaves the slip whole; so does one of several currencies.
static void AskForParts(TBordroParametreleri& params)
{
    // Cleared first, so that a slip which cannot be shared out leaves by the early return as a
    // whole one.
    params.ParcalamaOK = false;
    const auto slip = ParcalanacakBordro(params.mdl, params.belgeno);
    if (!slip)
        return;
    // Parts stored earlier are loaded first, so the user carries on from them.
    params.ParcalamaList = ParcalamaYukle(params.mdl, params.belgeno);
    params.ParcalamaOK = ParcalamaGir(*slip, params.ParcalamaList, params.ParBasim);
}

// A slip in lira of a customer whose account is kept in another currency needs its rate.
static void AskForRate(TBordroParametreleri& params, const QString& giver, bool another)
{
    QString foreign;
    int currency = 0;
    GetCariDovizBilgi(giver, foreign, currency);
    // The earlier answer is saved before it is overwritten; it may be offered again below. If
    // rates are not asked for at all, the customer's currency stays with rate 0.
    const TDovizKur before{params.dovtip, params.DovKur};
    params.dovtip = std::max(currency, 0);
    params.DovKur = 0;
    if (NeededSession().Company().DovizTakibi != 'E' || NeededSession().State().KorvanUrunNumarasi == 3)
        return;
    const bool mayChoose = !GetCachedParamQuery(PRM_CARI)->IsOn("DOVCARI_BELGEDE") || foreign.startsWith('E');
    // An earlier rate is offered again only for the same giver and a fitting currency. With
    // currency 2 at 30.5 before, a customer in currency 2 is offered 30.5 again, while one in
    // currency 3 starts from rate 0.
    const bool again = !another && before.Known() && (params.dovtip == 0 || params.dovtip == before.DovTip);
    const TDovizKur rate = DovizKuruSor(again ? before : TDovizKur{params.dovtip, 0},
        {.DovizDegisir = mayChoose,
            .Tarih = params.EntegreTarihi,
            .ModulNo = params.mdl,
            .CariKodu = giver,
            .EskiKurKalir = again});
    params.dovtip = rate.DovTip;
    params.DovKur = rate.Kur;
}

void BordroSorulari(TBordroParametreleri& Params, bool Parcala, const QString& YeniVeren)
{
    if (Parcala)
        AskForParts(Params);
    TXQuery slip;
    OpenSlip(slip, Params);
    // The rows still name the old giver at this point, so a new one has to be passed in for his
    // currency and rates to count.
    AskForRate(
        Params, YeniVeren.isEmpty() ? slip.FieldByName("SC_VERENK").AsString() : YeniVeren, !YeniVeren.isEmpty());
    BordroYoluSor(Params);
}

void BordroYoluSor(TBordroParametreleri& Params)
{
    // Emptied before the early return, so a path from an earlier attempt cannot stay behind.
    Params.FRetPath.clear();
    const TBordroOnayi approval = BordroOnayDurumu(Params.mdl, Params.belgeno);
    if (!approval.YolSorulsunMu)
        return;
    TXQuery slip;
    OpenSlip(slip, Params);
    Params.FRetPath = ShowWorkflowPath(
        {Params.mdl, NeededSession().Program()}, slip.TableName, slip, approval.YeniMi());
}

void BordroTamamlandi(const TBordroParametreleri& Params, const TBordroSonucu& Sonuc)
{
    // Each customer gets an action of his own, with the key of his new movement.
    for (const TBordroAcikKalem& customer : Sonuc.OzelHesList)
        AfterSaved([&] { OzelHesapKapat(customer.CariKod, false, -1, customer.IncKeyNo); });
    if (Params.ParcalamaOK && Params.ParBasim)
        AfterSaved([&] { ParcalamaBas(Params.mdl, Params.belgeno, Params.ParcalamaList); });
}
