// The ledger's side of a save: journal, cash, and what closes a side.
#include "module/core/diagnostics/operation_log.h"
#include "module/core/diagnostics/profiler.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/links/after_save.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/links/document_links.h"
#include "module/invoice/document/paid_in_cash.h"
#include "module/invoice/params/param_record.h"
#include "module/invoice/posting/accounts/document_accounts.h"
#include "module/invoice/posting/accounts/document_cards.h"
#include "module/invoice/posting/journal/document_ledger.h"
#include "module/invoice/posting/posting_key.h"
#include "module/invoice/posting/ledger/ledger_provider.h"
#include "module/invoice/posting/save/save_steps.h"
#include "module/logistics/rules/warehouse/posting_period.h"
#include "platform/database/schema.h"

// A document on trial moves goods and the customer's account, but neither the ledger nor the cash.
bool DocumentSave::IsTrial() const { return u.Kod2 == 'X' && fat.ThreadDisinda(); }

bool DocumentSave::PostsToLedger() const
{
    if (IsInvoice() || fat.Accounts.SiparisCariyeIslenirMi() || (fat.FAltFat == afAIrs && Has(fgAlisIrsMuh)))
        return true;
    return NeededSession().Company().Ent_F.WarehouseTransferIntegration && fat.IsDepoBelgesi()
        && fat.FAltFat != afLokalDepo && (stored || fat.Save.Converts != Origin::Orders);
}

void DocumentSave::CheckLineAccounts() const
{
    const bool services = fat.Prm.ServicesHaveAccounts(), references = fat.Prm.RefSor == 'E';
    if ((!(services && IsInvoice()) && !references) || Has(fgEfatura))
        return;
    for (const TGnlKalemPtr& line : fat.FGnlKalemler.KlmList()) {
        const bool service = IsHizmetKodu(line->STra_KOD);
        const int missing = services && service && line->MuhasebeKodu.isEmpty() ? 1555
            : !service && references && line->MuhasebeKodu.isEmpty() && line->ReferansKodu.isEmpty()
            ? 1556
            : 0;
        if (missing)
            Refuse(InvoiceText(missing).replace("%s", line->STra_KOD));
    }
}

void DocumentSave::PostLedger()
{
    const TProfiled timing("GnlFat.HesaplaraIsle.MuhasebeIslemleri");
    const bool posts = PostsToLedger();
    // Both sides of a transfer are one posting, of the branch that sends. It comes last: whoever holds a shared voucher
    // waits for no stock.
    const bool transfer = fat.FAltFat == afDepo;
    if (transfer && !IsCounterpart())
        return;
    if (!posts && u.Update_Kodu != 'Y')
        StandsInPeriod(false);
    if (!posts && !former.inLedger)
        return;
    const BranchScope sender(transfer ? int(fat.Ust.Sube) : branch);
    const bool order = fat.Accounts.SiparisCariyeIslenirMi(), complete = posts && u.Update_Kodu != 'Y';
    const auto provider = createARProvider({.ExactSearchForEnRefKey = !fat.IsSiparis(),
        .LinesFollow = complete && !order && !IsTrial(),
        .Way = postingWay});
    const bool replaced = TakeBackOldVoucher(*provider);
    if (!complete)
        return;
    if (IsTrial()) {
        Note(Msg(9113, "Trial document: nothing was posted to"));
        WriteInternalLog(GetAltFatCaption(fat.FAltFat),
            fat.Ust.FatIrs_No + ' ' + Msg(9113, "Trial document: nothing was posted to"));
        return;
    }
    if (fat.IsDepoBelgesi() && posted && !replaced && StandsInPeriod(true))
        return;
    CheckLineAccounts();
    PostCards(replaced, *provider);
    if (order) {
        Require(PostOrderSubCodeTransfer(fat, *provider), 1557, 1558);
        return;
    }
    TXQuery details;
    details.TableName = "TBLSTMUHDETAY";
    details.MasterFields.SetText("SUBE_KODU\nMUH_DETAYKOD");
    details.DefaultDBValues.Add("Sube_Kodu=" + QString::number(branch));
    const bool allBranches = fat.SubeFiltresiz()
        || (NeededSession().Company().MerkezMi && u.Tipi == ftIhracat && ExportsAtHeadOffice.IsOn());
    details.SQL.SetText(
        "Select * From TBLSTMUHDETAY" + (allBranches ? QString() : " Where SUBE_KODU = " + QString::number(branch)));
    const auto post = [&](TGnlFat& document) {
        Require(document.Ledger.EntegreyeIsle(direction, details, replaced, PostingKey(fat.Ust), IsCounterpart(),
                    side == Side::Receipt, *provider),
            1557, 1558);
        provider->Finish();
    };
    if (whole && !IsCounterpart())
        return post(*whole);
    // The journal is made of the calculated lines: those of the side have the signs, prices and warehouses of the stock
    // rows.
    TKalemListesi& lines = fat.FGnlKalemler.YedKlmList();
    lines.swap(given);
    const auto rowsAgain = qScopeGuard([&] { lines.swap(given); });
    post(fat);
}

bool DocumentSave::TakeBackOldVoucher(TBaseARProvider& provider)
{
    const TUstBilgiler& old = fat.EskiUst;
    if (!former.inLedger || (IsCounterpart() && !fat.IsDepoBelgesi()))
        return false;
    if (IsOrder(old.FtIrSip))
        provider.ProcessOldRecord(OrderTransferKey(old));
    provider.ProcessOldRecord(PostingKey(old));
    return provider.GetOldRecFound();
}

// Slips and transfers may be posted with their period (1/21, 1/54): then they are in the books as they were that day,
// and the user hears that the period wants to be posted again: it cannot be once its ledger was handed in. One that
// moves to another period may post itself there.
bool DocumentSave::StandsInPeriod(bool mayPostItself) const
{
    std::vector<const TUstBilgiler*> versions;
    if (posted)
        versions.push_back(&fat.EskiUst);
    if (!mayPostItself)
        versions.push_back(&fat.Ust);
    const std::vector<TPostingPeriod> periods = PostedPeriods(versions);
    const QDateTime day = fat.Ust.Tarih;
    for (const TPostingPeriod& period : periods) {
        NeedOpenPeriod(period.Son);
        if (fat.FHata)
            fat.FHata->Ekle(false, 21919, 0, THataTip::htBilgi, PostAgain(period));
    }
    return std::ranges::any_of(
        periods, [&](const TPostingPeriod& period) { return period.Ilk <= day && day <= period.Son; });
}

void DocumentSave::PostCash()
{
    if (former.cashStays || IsTrial() || u.Update_Kodu == 'Y' || !IsInvoice() || !IsPaidInCash(u))
        return;
    Require(fat.Accounts.KasaHareketiIsle(u.KasaKodu, QChar(AltFatKod[fat.FAltFat]), u.FatIrs_No, u.GenelToplam, false),
        1559, 1560);
}

static const TSpecialParam serialsWaitForApproval{
    "FATURA", "SERIUPDATE", 44416, "Serial numbers of a document that waits for its approval wait"};

void DocumentSave::CloseDocument()
{
    const TBasisClass& session = NeededSession();
    const bool activity = !posted && session.Module() != 42
        && ((fat.FAltFat == afSSip && fat.Prm.SIPSATAKTOLUS == 'E')
            || (fat.FAltFat == afSatTeklif && fat.Prm.TEKSATAKTOLUS == 'E'));
    if (QString reason; activity && !fat.Links.WriteCrmSalesActivity(reason))
        Refuse(reason);
    if (session.Company().SeriTakibi == 'E' && fat.FAltFat < afASip && session.State().DeskhubVarmi
        && serialsWaitForApproval.IsOn() && u.OnayNum && !fat.Links.SeriOnayGuncelle())
        Refuse(Msg(1548, "The header was not saved."));
}
