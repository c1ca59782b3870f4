// What the line editor asks about its stock: warnings, list prices, balances.
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/document_lines.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/checks/admission.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/form/editor/currency.h"
#include "module/invoice/form/editor/edited_price.h"
#include "module/invoice/form/editor/price.h"
#include "module/invoice/form/extras/line_extras.h"
#include "module/invoice/lines/list_prices.h"
#include "module/invoice/form/lines/edited_row.h"
#include "module/invoice/form/lines/line_editor.h"
#include "module/invoice/lines/line_serials.h"
#include "module/stock/balance.h"
#include "module/stock/dialogs/stock_pickers.h"
#include "module/stock/risky_material.h"
#include "module/ui/links/link_actions.h"
#include "platform/base/errors.h"

// The button is looked up by name among the components of the form, so this has to run after it
// was created.
void TLineExtras::ConnectStockFields()
{
    static_cast<TControl*>(form.FindComponent("OTVFiyatRehBtn"))->OnClick = Method(
        this, &TLineExtras::OTVFiyatRehBtnClick);
}

// Invoices and orders fall under None, as does each kind that is not listed.
static TRiskliBelge RiskyKindOf(TAltFat kind)
{
    switch (kind) {
    case afAIrs: return TRiskliBelge::PurchaseWaybill;
    case afSIrs: return TRiskliBelge::SalesWaybill;
    case afLokalDepo: return TRiskliBelge::LocalTransfer;
    case afAmbarG: return TRiskliBelge::ReceiptSlip;
    case afAmbarC: return TRiskliBelge::IssueSlip;
    default: return TRiskliBelge::None;
    }
}

void TLineExtras::StockEntered(bool changed)
{
    TGnlKalem& line = form.FGnlKalem;
    TakeNotes();  // they stay with the line when its stock changes
    // A stock with serials starts with an empty list of its own, any other with none.
    if (changed)  // the stored serials are those of another stock
        line.Seriler = form.FEskiKalem.SeriTakibi == 'E' ? std::make_shared<TSeriListesi>() : nullptr;
    // The warning only informs: the stock stays in the line whatever it says.
    if (const auto risky = GetRiskliMalzInfo(line.STra_KOD, RiskyKindOf(AltFat)); risky && !risky->Uyari.isEmpty())
        ShowMessageDialog(risky->Uyari, mkNotice);
}

void TLineExtras::ChooseListPrice()
{
    const TEditedRow row{*form.KalemQ};
    const TUstBilgiler& header = GnlFat->Ust;
    // A return turns the side around: on the sales side it reads the prices of kind 'A', on the
    // other side those of kind 'S'.
    const bool sale = GnlFat->IsSatisTarafi() != (header.Tipi == ftIade);
    const auto chosen = ShowFiyatRehberi(
        {form.FGnlKalem.STra_KOD, sale ? 'S' : 'A', header.Tarih, header.Cari.FIYATGRUBU},
        form.DovFiyat && (row.Integer("STHAR_DOVTIP") || (form.DovTip && form.DovTip->Enabled())));
    // Ends when nothing was chosen. Purchase invoices, purchase waybills and orders of both sides
    // take a listed price even where the price may not be typed.
    if (!chosen || !(form.PriceEntryAllowed() || OneOf(AltFat, {afAFat, afAIrs, afASip, afSSip})))
        return;
    form.EditedPrice->GoByList(chosen->FiyatNo);
    form.PriceFields->OfferKind();
    const TGrupFiyati& listed = chosen->Satir;
    // Price numbers count from 1, so number 3 stands at index 2. The price is then brought to the
    // first unit, which is the one the line is priced in.
    const double ofUnit = listed.Fiyatlar[size_t(chosen->FiyatNo - 1)], ofPiece = OfFirstUnit(form.FGnlKalem, ofUnit);
    // Works on a copy of the line, so that asking for another variant leaves the one in the editor
    // alone.
    const auto inSize = [&](const QString& variant) {
        TGnlKalem line = form.FGnlKalem;
        line.Yapkod = variant;
        const TFiyatSorgusu asked = form.PriceNow->Question(line, chosen->FiyatNo, listed.FiyatGrubu);
        return WithFeatures({ofPiece, listed.DovTip, listed.Varyantin}, line, asked).price;
    };
    double price = inSize(row.Text("YAPKOD"));
    // Variants chosen together each get the listed price with their own features. OwnPrice marks
    // it as offered for the variant; without it, TVariantPrices would take it as typed by the
    // user.
    if (form.dbyapkod)
        for (TKombinasyonKalemRec& each : form.dbyapkod->KombKalemler) {
            each.Fiyat = inSize(each.YapKod);
            each.OwnPrice = true;
            each.DovTip = listed.DovTip;
        }
    if (listed.DovTip) {
        row.Set("STHAR_DOVTIP", listed.DovTip);
        row.Set("STHAR_DOVFIAT", price);
        // The other prices follow when the field is left. If it has the focus, that is still to
        // come; otherwise the handler is called here, or they would keep their old values.
        if (form.ActiveControl() != form.DovFiyat)
            form.Currency->DovFiyatExit(form.DovFiyat);
    } else {
        row.Set("STHAR_BF", price);
        // As above: the handler runs by hand only when leaving the field will not call it.
        if (form.ActiveControl() != form.Fiyat)
            form.PriceFields->FiyatExit(form.Fiyat);
    }
}

// The price on which the special consumption tax rests is that of an earlier purchase.
void TLineExtras::OTVFiyatRehBtnClick(TComponent*)
{
    // Asked before the picker opens, for the same kind '2' to which its rows are restricted.
    if (const Verdict may = MayReadDocuments("2"); !may)
        RaiseWarning(may.reason);
    const auto purchase = ShowTablePicker({.table = "STHARTAMAM",
        .columns = {{"FISNO", "#1758"}, {"STHAR_ACIKLAMA", "#1121"}, {"STHAR_TARIH", "#503"},
            {"STHAR_BF", "#933", true}},
        .restriction = {"STOK_KODU = $1 AND STHAR_FTIRSIP = '2'", {form.FGnlKalem.STra_KOD}},
        .returnColumns = {"INCKEYNO"},
        .caption = Msg(3312, "Purchase prices")});
    TXQuery& q = *form.Query2;
    const TEditedRow found{q};
    // The picker gives back only the key of the line, so its price and VAT are read here. A
    // cancelled picker or a failed read leaves OTVFIYAT as it was.
    if (purchase
        && q.RecSQL(Sql("Select L.STHAR_BF, L.STHAR_KDV, %3 VAT From STHAR L Left Join TBLFATUIRS H On %1"
                        " Left Join TBLKALEMDETAY D On D.REFINCKEYNO = L.INCKEYNO And D.TABLOTIPI = 1 Where "
                        "L.INCKEYNO = %2",
            LinesOfHeader("L", "H"), (*purchase)["INCKEYNO"].toInt(), VatInPriceOf()))) {
        // A rate other than 0 means that the price contains VAT at that rate. With 18 the price is
        // converted as one including 18 percent; with 0 it is taken as net, and the rate of the
        // purchase line applies.
        const double held = found.Number("VAT");
        TEditedRow{*form.KalemQ}.Set("OTVFIYAT",
            AmountInTermsOf(
                *GnlFat, found.Number("STHAR_BF"), held != 0, held != 0 ? held : found.Number("STHAR_KDV")));
    }
}

void TLineExtras::ShowQuickStockSearch(std::function<void(const QString& stock)> add)
{
    // The window is made once and keeps the function it was made with; later calls only bring it
    // up again. Each chosen stock runs as an event of the form.
    if (!FfrmHizliStokGet)
        FfrmHizliStokGet = OpenHizliStokGet(
            &form, [this, add](const QString& stock, const QString&) { form.Event([&] { add(stock); }); });
    FfrmHizliStokGet->Show();
}

namespace {
struct TMovedSide {  // of a document: what leaves, or what comes in
    bool in = false, transfer = false;
    QDateTime date{};
};
}

// Of a correction only what falls counts: goods that leave beyond before, or a receipt that shrinks below what has
// left.
static bool SideSuffices(TGnlFatFrm& form, const TMovedSide& side)
{
    const TGnlFat& document = *form.GnlFat;
    // The receiving side of a transfer has its own depot and its own movement key in the line, and
    // its depot may belong to another branch: hence all branches below.
    const bool receives = side.in && side.transfer;
    TItemBalance balances({.Branch = receives ? TItemBalance::AllBranches : int(document.FSube_Kodu),
        .StokAyirma = !side.in,
        .Date = side.date,
        .Told = !side.in && form.GnlPrm->EKSIDE_CIKMA != 'E'});
    const QChar now = side.in ? 'G' : 'C';
    // Starts with the deleted lines: their movements are still in the stored balances and have to
    // be taken out, though no line stands for them now.
    QList<int> stored = document.FGnlKalemler.SilinenSatirlar.values();
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList()) {
        if (!MovesStock(document, *line))
            continue;
        // Free goods move as well: 10 sold and 2 free make 12 that leave.
        balances.AddItem(line->STra_KOD, line->Yapkod, receives ? line->Gir_Depo_Kodu : line->DEPO_KODU,
            line->STra_GCMIK + line->STra_MALFISK, now);
        stored += receives ? line->IncKeyNo2 : line->IncKeyNo;
    }
    // What was stored is set off against what the document holds now: a line that went from 10 to
    // 12 weighs on the balance with 2.
    balances.AddMovements(stored, now, true);  // they are in the balances already
    // In an approved document a line that went from 12 to 10 issued makes no balance fall, so its
    // item needs no check.
    if (document.Onaylandimi())
        balances.DropItemsThatDoNotFall();
    // Nothing left to check: the balances are not even read.
    if (balances.Empty())
        return true;
    balances.GetBalances(true);
    QString shortfalls;
    const bool allowed = balances.CheckBalances(form.Visible(), shortfalls, document.Ust.FatIrs_No);
    // Shown even when the document may pass, since a shortfall can be no more than a warning.
    if (!shortfalls.isEmpty())
        form.HataForm->Ekle(false, 0, 0, THataTip::htAcik, shortfalls);
    // Only with 'E' in EKSIDE_CIKMA does a shortfall stop the document.
    return allowed || form.GnlPrm->EKSIDE_CIKMA != 'E';
}

// Checks up to two sides: first what leaves, then what came in. A transfer has both, and a refusal
// on the first side ends the check.
bool TLineExtras::ConfirmBalances()
{
    if (GnlPrm->EKSI_BAKIYE_GOSTERIM != 'E')
        return true;
    const bool transfer = IsTransfer(AltFat);
    // Without TarihselBakiye the date stays empty, and the date of the document plays no part in
    // the balances.
    const QDateTime date = GnlPrm->TarihselBakiye == 'E' ? GnlFat->Ust.Tarih : QDateTime();
    if ((transfer || OneOf(AltFat, {afSFat, afSIrs, afAmbarC}))
        && !SideSuffices(form, {.transfer = transfer, .date = date}))
        return false;
    // The incoming side counts only once the document is approved and the stock parameter asks for
    // it. In any other case the outgoing side alone decides.
    const bool shrinks = GnlFat->Onaylandimi() && (transfer || OneOf(AltFat, {afAFat, afAIrs, afAmbarG}))
        && GetCachedParamQuery(PRM_STOK)->IsOn("GIR_IPT_EKSIBAKIYEKONTROL") && DepoTransferOnayli(*GnlFat);
    return !shrinks || SideSuffices(form, {.in = true, .transfer = transfer, .date = date});
}
