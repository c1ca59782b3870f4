/*
 * Plays the demo sales through their lives: they are saved and drafted, sent, transferred,
 * answered and booked by the buyer, and at last set back in time. Each public method puts the
 * trader's own session in force and keeps its work under named steps, so that a repeated call does
 * only what is left. Numbers are computed from the sale, the trader's letters and the year, so
 * that a buyer finds a seller's document without being handed a key. Answer looks for received
 * rows, so the documents must have been sent and transferred before it.
 */
#include "module/entry/demo_trader.h"
#include "module/core/format/calendar.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/special_params.h"
#include "module/core/settings/shared_params.h"
#include "module/edoc/engine/exchange/efatura_manager.h"
#include "module/edoc/engine/exchange/envelope_manager.h"
#include "module/edoc/engine/records/envelope_records.h"
#include "module/edoc/engine/records/rows.h"
#include "module/entry/demo_steps.h"
#include "module/invoice/document/extension_records.h"
#include "module/invoice/document/numbers/edocument_numbers.h"
#include "module/invoice/params/params.h"
#include "platform/base/errors.h"

static void RaiseAny(const QStringList& problems)
{
    if (!problems.isEmpty())
        RaiseWarning(problems.join('\n'));
}

// DMF000000000002, and DMF2027000000002 for the authority.
QString TDemoTrader::Number(const TDemoSale& sale) const
{
    return letters + sale.series + QString("%1").arg(sale.number, 12, 10, QChar('0'));
}

QString TDemoTrader::Official(const TDemoSale& sale) const
{
    // Three letters, four digits of the year and nine of the number make the sixteen characters of
    // an official number.
    return letters + sale.series + year + QString("%1").arg(sale.number, 9, 10, QChar('0'));
}

// ---- Documents, and their drafts

void TDemoTrader::Save(const TDemoSale& sale)
{
    const TAltFat kind = sale.series == 'I' ? afSIrs : afSFat;
    TDemoDocument document(kind);
    // The date is kept within the current year, as the official number carries that year. On 3
    // January a sale of nine days ago gets 1 January and not 25 December.
    document.Begin({kind, Number(sale), sale.customer},
        std::max(Today().addDays(-sale.daysAgo), LocalizationConvert::GetFirstDayDateofYear(Today())), sale.terms);
    TUstBilgiler& u = document.fat.Ust;
    u.Gib_Fatirs_No = Official(sale);
    if (kind == afSIrs) {
        u.EBelgeKont = 1;
        TEIrsEkBilgiler& carrier = document.fat.EIrsEkBilgiler;
        carrier.LICENSEPLATEID = "34KRV101";
        carrier.DPERSON1FIRSTNAME = "Hasan", carrier.DPERSON1FAMILYNAME = "Demir", carrier.DPERSON1NID = "11111111110";
        // Counted from the date of the document, which may have been moved to 1 January, so the
        // shipment is never before it.
        carrier.SEVKTAR = u.Tarih.addDays(1);
    }
    // Each line is copied, as the sales are shared by both traders and the stock may have to be
    // replaced.
    for (TDemoLine line : sale.lines) {
        // Compared through string_view, as two plain pointers would be compared by address. The
        // trader DM sells DE-BAKIM in this place, the other one OR-BAKIM.
        if (std::string_view(line.stock) == kOwnService)
            line.stock = letters == "DM" ? "DE-BAKIM" : "OR-BAKIM";
        document.AddLine(line);
        // One line in dollars is enough to mark the whole document.
        if (line.dollars)
            u.DovizTip = 1;
    }
    // An e-archive invoice is for a buyer outside the e-invoice system, so the customer's flag is
    // cleared before the document is saved.
    if (sale.series == 'A')
        u.Cari.EFaturaCari = false;
    document.Save(sale.terms);
}

void TDemoTrader::MakeDraft(const TDemoSale& sale)
{
    TEfaturaManager manager;
    manager.Irsaliye = sale.series == 'I';
    manager.IsEArsiv = sale.series == 'A';
    manager.AltFat = manager.Irsaliye ? afSIrs : afSFat;
    // Judged by the first line alone: a sale needs at least one line, and dollars must stand in
    // the first to be shown.
    manager.DovizliDegerBasilsin = sale.lines[0].dollars != 0;
    const TDocumentConverter::TPrepared prepared = manager.Prepare(Number(sale));
    // Changed between Prepare, which gives the document, and Build, which makes the draft from it.
    // Any later the draft would already be a commercial invoice.
    if (sale.fate == TDemoFate::TypedByBuyer)
        prepared.GnlFat->Ust.Cari.EFatTicariMi = false;
    manager.Build(prepared, manager.Store());
}

void TDemoTrader::Enter()
{
    const SessionScope inForce(&session);
    const AdministratorScope anyUser;
    const MailScope noMail(false);
    const NoDialogScope noQuestions;
    // Cards, setting, documents and drafts share one transaction: where the last draft fails,
    // nothing of the others stays, and the next start begins anew.
    DoWhole("entered", [&] {
        MakeCardsOfDemoSales();
        // Only an empty setting is filled; a value that the company has already stays.
        if (SalesWithholding.Value().isEmpty())
            WriteSetting("FATURA", "SATISTEVKIFAT", "K");  // the ledger gets the half that is collected
        // The setting may just have been written, so what was read before is dropped and the
        // parameters are read anew before the first document is saved.
        ForgetParamQueries();
        RefreshFatParams();
        for (const TDemoSale& sale : DemoSales())
            Save(sale);
        for (const TDemoSale& sale : DemoSales())
            if (sale.fate != TDemoFate::None)
                MakeDraft(sale);
    });
}

// ---- On their way

void TDemoTrader::SendDraft(const TDemoSale& sale)
{
    const bool isWaybill = sale.series == 'I', arrives = sale.fate != TDemoFate::ToClosedBox;
    // An earlier start may have packed the document and ended before it was sent. An envelope that
    // is found is sent as it is, and no second one is made.
    const CachedRows packed = edoc::Read(
        "select z.inckeyno from efatura e join tblefatzarf z on z.zarfid = e.zarfid and z.tip = 1 where "
        "e.fatirs_no = $1 and e.ftirsip = $2",
        {Number(sale), isWaybill ? "3" : "1"});
    if (packed.Found()) {
        TEFaturaFacade(isWaybill ? esWaybills : esInvoices).Send(packed.Integer("inckeyno"));
        return;
    }
    TEnvelopeManager envelopes;
    envelopes.Irsaliye = isWaybill;
    // Set before the envelopes are prepared, so that this one is addressed to the mailbox that
    // refuses it.
    if (!arrives)
        envelopes.Alias = "urn:mail:eskipk@kapali.example";
    envelopes.PrepareEnvelopes({Number(sale)});
    envelopes.SendDocumentToplu();
    // For ToClosedBox the failure is what is wanted, so its errors are passed over.
    if (arrives)
        RaiseAny(envelopes.Errors);
}

int TDemoTrader::ArchiveKey(const TDemoSale& sale) const
{
    // In earsiv the invoice has tip 0 and its cancellation tip 1, both under the same number.
    // Without the condition the cancellation could be found in its place.
    return edoc::Read("select inckeyno from earsiv where fatirs_no = $1 and tip = '0'", {Number(sale)})
        .Integer("inckeyno");
}

void TDemoTrader::Report(const TDemoSale& sale)
{
    const int key = ArchiveKey(sale);
    // As long as earsivid is empty the invoice has not been reported, and is sent. With an id it
    // is only asked after, so that a repeated step does not report it twice.
    if (edoc::Read("select 1 from earsiv where inckeyno = $1 and earsivid is null", {key}).Found())
        GetEArsivFacade().SendEArchive(key);
    else
        GetEArsivFacade().QueryEArchive(key);
    // The cancellation is made after the report, and only where none is there from an earlier
    // start.
    if (sale.fate == TDemoFate::Cancelled
        && !edoc::Read("select 1 from earsiv where fatirs_no = $1 and tip = '1'", {Number(sale)}).Found())
        CreateEArchiveCancellation(key);
}

static bool IsSentLater(TDemoFate fate)  // or never
{
    return fate == TDemoFate::None || fate == TDemoFate::Draft || fate == TDemoFate::SentLate;
}

void TDemoTrader::Send()
{
    const SessionScope inForce(&session);
    DoInPieces("sent", [&] {
        for (const TDemoSale& sale : DemoSales())
            if (!IsSentLater(sale.fate))
                sale.series == 'A' ? Report(sale) : SendDraft(sale);
    });
}

void TDemoTrader::SendLate()
{
    const SessionScope inForce(&session);
    DoInPieces("sent late", [&] {
        for (const TDemoSale& sale : DemoSales())
            if (sale.fate == TDemoFate::SentLate)
                SendDraft(sale);
        // Send has sent this one with the others. Only now is the status of its envelope
        // overwritten, which makes it the lost one.
        const QString lost = Official(DemoSaleOf(TDemoFate::MayBeSentAgain));
        SetEnvelopeStatus(
            edoc::Read("select zarfid from efatura where gib_fatirs_no = $1", {lost}).Text("zarfid"), 1190);
    });
}

void TDemoTrader::Transfer(const char* step) const
{
    const SessionScope inForce(&session);
    // The caller names the step, so that one company can have several transfers, each under its
    // own name. Problems are raised before the step is noted, which leaves it open for the next
    // start.
    DoInPieces(step, [] { RaiseAny(RunEDocumentDataTransfer().Problems); });
}

// ---- Received

static CachedRows Received(const QString& official)
{
    // The values 2 and 4 are the received counterparts of the 1 and 3 that SendDraft looks for.
    return edoc::Read(
        "select uuid, zarfid, inckeyno from efatura where gib_fatirs_no = $1 and ftirsip in ('2', '4')", {official});
}

// What is packed already goes out with the next transfer.
void TDemoTrader::AnswerOnce(const QString& uuid, const std::function<void()>& prepare)
{
    // There are three cases: without a row the answer is prepared and packed, with an empty yedek3
    // it is only packed, and with a filled one nothing is left to do. The column refzarfid is
    // matched with the uuid of the document, not with its envelope.
    const CachedRows answer = edoc::Read("select yedek3 from tblefatyanit where refzarfid = $1", {uuid});
    if (!answer.Found())
        prepare();
    else if (!answer.Text("yedek3").isEmpty())
        return;
    TEnvelopeManager envelopes;
    envelopes.PrepareAppResponseEnvelopes({{.FAppUUID = uuid}});
    envelopes.SendDocumentToplu();
    RaiseAny(envelopes.Errors);
}

void TDemoTrader::AnswerInvoice(const QString& official, TYanitFlag answer, const QString& reason)
{
    const CachedRows invoice = Received(official);
    AnswerOnce(invoice.Text("uuid"), [&] {
        TApplicationResponseManager().PrepareAppResponse(invoice.Text("zarfid"), invoice.Text("uuid"), answer, reason);
    });
}

// One of its chairs has arrived broken.
void TDemoTrader::AnswerWaybill(const QString& official)
{
    const CachedRows waybill = Received(official);
    AnswerOnce(waybill.Text("uuid"), [&] {
        TEIrsaliyeYanitObj answer(waybill.Text("uuid"), fgParcali, waybill.Text("zarfid"));
        // Fills the list of lines, so it must come before they are changed.
        answer.ObjeDoldur();
        // One piece goes from received to rejected and the sum stays: 6 and 0 become 5 and 1.
        // Index 1 is the second line, so the waybill must have at least two.
        answer.FKalemList.at(1).FReceivedQuantity -= 1;
        answer.FKalemList.at(1).FRejectedQuantity += 1;
        TApplicationResponseManager().PrepareDespatchResponse(answer);
    });
}

void TDemoTrader::BookPurchase(const QString& official)
{
    const CachedRows accepted = Received(official);
    TEfaturaManager purchases;
    purchases.Unattended = true;
    // A failure is raised inside the transaction of the step, so neither half a purchase nor the
    // note of it remains.
    if (!purchases.EfaturaToFatura(accepted.Text("zarfid"), accepted.Integer("inckeyno")))
        RaiseWarning(purchases.GetHataForm().HataMesajiGetir());
}

void TDemoTrader::TypePurchase(const QString& official, const TDemoSale& sale)
{
    static constexpr const char* kTraderAsSupplier = "320100";
    TDemoDocument purchase(afAFat);
    // The purchase gets a number derived from the official one, and keeps the official one in its
    // header as well.
    purchase.Begin({afAFat, PurchaseNumberFromEInvoiceId(official), kTraderAsSupplier}, Today());
    purchase.fat.Ust.Gib_Fatirs_No = official;
    for (const TDemoLine& line : sale.lines)
        purchase.AddLine(line);
    purchase.Save();
}

void TDemoTrader::Answer(const TDemoTrader& seller)
{
    const auto official = [&](TDemoFate fate) { return seller.Official(DemoSaleOf(fate)); };
    QByteArray archived;
    {
        // The archived document is read as the seller and kept in memory. This scope has to end
        // before the buyer's own session is put in force.
        const SessionScope there(&seller.session);
        archived = GetEArchiveDocument(seller.ArchiveKey(DemoSaleOf(TDemoFate::FetchedByBuyer)))->XMLVERI;
    }
    const SessionScope inForce(&session);
    const AdministratorScope anyUser;
    const MailScope noMail(false);
    const NoDialogScope noQuestions;
    DoInPieces("answered", [&] {
        AnswerInvoice(official(TDemoFate::Booked), fgKabul);
        AnswerInvoice(official(TDemoFate::Refused), fgRed, "Fiyat, siparişte anlaştığımızdan yüksek.");
        AnswerWaybill(official(TDemoFate::TakenInPart));
    });
    // Unlike the answers, the two purchases do not look whether they are there already. Only the
    // common commit with their note keeps them from being entered twice.
    DoWhole("booked", [&] { BookPurchase(official(TDemoFate::Booked)); });
    DoWhole("typed", [&] { TypePurchase(official(TDemoFate::TypedByBuyer), DemoSaleOf(TDemoFate::TypedByBuyer)); });
    DoInPieces("archived", [&] {
        GetEArsivFacade().SaveIncomingEArchive(archived);
        GetEArsivFacade().FetchIVDIncomingEArchives(Today().addDays(-30), Today());
    });
}

void TDemoTrader::SetBack(std::span<const TDemoTrader> sellers) const
{
    const SessionScope inForce(&session);
    // The shift is relative, so a second run would move the dates again: it has to be done whole
    // and once. For a sale of nine days ago the document and its envelope both go back nine days.
    // The first update hands the zarfid to the second, and a sale without an e-document changes
    // nothing.
    DoWhole("set back", [&] {
        for (const TDemoTrader& seller : sellers)
            for (const TDemoSale& sale : DemoSales())
                if (sale.daysAgo > 0 && sale.series != 'A')
                    edoc::Run(
                        "with document as (update tblefatura set kayittarihi = kayittarihi - make_interval(days => $2) "
                        "where gib_fatirs_no = $1 returning zarfid) update tblefatzarf z set tarih = tarih - "
                        "make_interval(days => $2), kayittarihi = kayittarihi - make_interval(days => $2) from "
                        "document d where z.zarfid = d.zarfid",
                        {seller.Official(sale), sale.daysAgo});
    });
}
