// The header of the new document, and what is open of the lines of its orders.
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/settings/number_settings.h"
#include "module/core/settings/shared_params.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/conversion/gathered_header.h"
#include "module/invoice/document/conversion/order_lines.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/terms.h"
#include "module/invoice/document/totals/document_totals.h"
#include "module/invoice/params/param_record.h"
#include "module/invoice/posting/accounts/document_cards.h"
#include "module/orders/engine/conversion/group_conversion.h"

namespace bulk_conversion {

TGroupConversion::TGroupConversion(
    TSipToIrsFat& engine, TOrderGroup group, TNewDocOptions& options, const TSipToIrsFatFilter& filter, bool last)
    : engine(engine), group(group), options(options), filter(filter), prm(engine.prm), kind(options.DestinationDocType),
      fat(&errors, prm, kind, false, nullptr),
      completion(fat,
          {.merged = options.MergeOrders,
              .lastDueDate = !options.MergeOrders || last,
              .withholding = options.TevkifatCalculationType,
              .keepsWithheld = options.KeepsWithheld})
{
    fat.Flagler = {fgTopluFat};
    fat.Save.Converts = Origin::Orders;
    if (options.NotAskDesignCode)
        fat.Flagler += fgIgnoreEPosta;
}

bool TGroupConversion::Refuse(const QString& why)
{
    errors.Ekle(false, 0, 0, THataTip::htIkaz, why);
    return false;
}

// ---- Header

bool TGroupConversion::BeginHeader()
{
    TUstBilgiler& u = fat.Ust;
    const TOrder& first = group[0];
    u.Tipi = first.OrderType == ftIhracat ? ftIhracat : options.DocType;
    u.SipIrsFatFlag = first.SipIrsFat;
    u.Tarih = u.FiiliTarih = u.DovBazTar = options.DocDate;
    u.Entegre_Trh = u.Siparis_Test = options.DocIntegrationDate;
    u.FatIrs_No = options.DocNo.rightJustified(15, '0');
    u.Sabitlensin = GetDovDegisenSaha();
    u.BForm = options.BForm ? "E" : "H";
    if (IsInvoice(kind) && u.Tipi == ftKapali)
        u.KasaKodu = options.InvoiceSafeCode;
    if (IsInvoice(kind) && fat.Cards.KrediKartiVar())
        return Refuse(Msg(5597, "Invoices that are paid by card"));
    if (engine.ReportCurrentProcess)
        engine.ReportCurrentProcess(options.DocNo);
    u.Cari.Kod = first.CustomerCode;
    if (kind == afSFat)
        u.YatirimTesvik = options.YatirimTesvik;
    else if (kind == afSIrs) {
        u.EBelgeKont = options.EDispatch;
        u.Faturalasmayacak = options.NotInvoicable ? 'E' : 'H';
        if (options.EDispatch)
            fat.EIrsEkBilgiler = options.EDispatchAdditionalInfo;
    }
    return kind != afAIrs || !options.TransitDispatch || PrepareTransitDispatch();
}

// The save writes the sales waybill beside this one.
bool TGroupConversion::PrepareTransitDispatch()
{
    TUstBilgiler& u = fat.Ust;
    TXQuery& q = fat.FQuery2;
    const TCariKodu receiver = options.DeliveryCustomerCode;
    if (!CariBilgiGetir(receiver, u.TesCari, q))
        return Refuse(Msg(5595, "The delivery customer was not found."));
    if (!LockedMayReceive.IsOn() && IsCariKilitli(q, receiver, 1, kind, 0))
        return Refuse(receiver + ' ' + Msg(-1369, "is locked for documents of this kind."));
    if (GetCariKilit(q, receiver, u.Tarih))
        return Refuse(Msg(2348, "The delivery customer is locked."));
    if (IsSalesWaybillOption(prm, kind) && receiver == u.Cari.Kod)
        return Refuse(Msg(5596, "The delivery customer cannot be"));
    fat.Flagler += fgTransIrs;
    u.Cari_Kod2 = receiver;
    u.TesCari.NAKLIYE_KATSAYISI = options.TransitRaiseRate;
    const TGnlFatNo sale = fat.KarsiUst().FatIrs_No;
    return !CheckDocumentExists(q, afSIrs, sale, false, {})
        || Refuse(sale + ' ' + Msg(3258, "is the number of a sales waybill already."));
}

void TGroupConversion::TakeHeader(const TGnlFat& order)
{
    TakeSourceHeader(fat, order);
    TUstBilgiler& u = fat.Ust;
    const TUstBilgiler& o = order.Ust;
    u.EHODBS = kind == afSFat && options.EHODBS && u.Cari.EHODBSCarisi;
    u.Siparis_Numarasi = o.FatIrs_No;
    if (u.Tipi == ftIhracat) {
        u.Exporttype = o.Exporttype;
        u.Exportrefno = o.Exportrefno;
    }
    if (!fat.Flagler.contains(fgTransIrs)) {
        u.Aciklama = options.DocDescription.trimmed().isEmpty() ? QString(o.Aciklama) : options.DocDescription;
        u.Cari_Kod2 = o.Cari_Kod2;
        u.TesCari = o.TesCari;
    }
    if (group.size() == 1)
        u.BrMaliyet = o.BrMaliyet;
}

// ---- Lines

void TGroupConversion::TakeLines(TGnlFat& order)
{
    const QDateTime& day = fat.Ust.Tarih;
    if (!rates)
        rates = RatesOn(fat, day, options.FXUpdateType);
    TUstBilgiler& o = order.Ust;
    const bool keepsDueDate = o.OdemeGunu > 0 && RunsKeepDueDate(prm);
    if (keepsDueDate)
        o.OdemeGunu = int16_t(day.daysTo(o.OdemeTarihi));
    ordersRead.push_back(o);
    for (const TGnlKalemPtr& line : order.FGnlKalemler.KlmList()) {
        KeepDiscountRates(*line, o);
        if (keepsDueDate)
            KeepDueDay(*line, fat.Prm, day, o.OdemeTarihi);
        line->Vadetar = day.addDays(line->STra_ODEGUN);
        if (options.FXUpdateType != futDontUpdate && line->STra_DOVTIP) {
            RenewRate(fat, *line, rates);
            line->Yed_Bf = line->STra_BF = RoundToDecimals(line->STra_BF, fat.NDSVal[ndstFiyat]);
        }
        fat.FGnlKalemler.KalemEkleDuzelt(*line, nullptr, true);
    }
}

bool TGroupConversion::TakeOpenParts()
{
    TGnlKalemler& all = fat.FGnlKalemler;
    OrderLines open(fat, fat.Ust);
    for (int i = 0; i < all.KalemAdedi(); i++)
        open.Prepare(i);
    if (open.RemoveMarked().empty())
        return false;
    parts.Read(all.KlmList(), std::ranges::any_of(ordersRead, HasCosts));
    const TVatRates vat(fat);
    for (int place = 0; const TGnlKalemPtr& line : all.KlmList()) {
        open.TakeOpenPart(*line);
        const int row = line->IncKeyNo;
        BeginDeliveryLine(*line, vat);
        parts.TakeLine(*line, row);
        line->Ambarkabulno.clear();  // of an order it names its request
        line->Stra_FiiliTar = fat.Ust.FiiliTarih;
        line->Stra_IrsKont = ++place;
    }
    return true;
}

// An order of which nothing goes out now adds nothing, not its extra costs either.
void TGroupConversion::AddSources()
{
    QSet<QString> taken;
    for (const TGnlKalemPtr& line : fat.FGnlKalemler.KlmList())
        taken += line->STra_SIPNUM;
    for (TUstBilgiler& header : ordersRead) {
        if (!taken.contains(header.FatIrs_No))
            continue;
        parts.LeaveShare(header);
        completion.AddSource(header);
    }
}

bool TGroupConversion::IsEArchiveDocument() const
{
    return kind == afSFat && prm.EARSIVUYGULANSIN == 'E' && !filter.OnlyEDocCustomers
        && CheckEArchiveSeries(fat.Ust.FatIrs_No.left(3));
}

bool TGroupConversion::Build()
{
    THataForm readErrors;
    TGnlFat order(&readErrors, prm, filter.SourceDocType, false, nullptr);
    bool any = false;
    for (const TOrder& each : group) {
        if (!claims.Read(order, each.OrderNo, each.CustomerCode, kind)) {
            engine.results.push_back({.OrderNo = each.OrderNo,
                .CustomerCode = each.CustomerCode,
                .CustomerName = each.CustomerName,
                .ErrorMsg = readErrors.HataMesajiGetir().trimmed()});
            continue;
        }
        if (const int why = ordersRead.empty() ? 0 : WhyApart(ordersRead[0], order.Ust)) {  // changed by now
            engine.results.push_back({.OrderNo = each.OrderNo,
                .CustomerCode = each.CustomerCode,
                .CustomerName = each.CustomerName,
                .ErrorMsg = InvoiceText(why)});
            continue;
        }
        if (!std::exchange(any, true))
            named = &each;
        TakeHeader(order);
        if (options.VatOfCards)
            TakeVatOfCards(order);
        TakeLines(order);
    }
    if (!any) {
        named = nullptr;  // each has its result
        return false;
    }
    if (kind == afSFat && !IsOzelKodIstisna(options.ExceptionCode, fat.Ust.Exporttype, 0))
        return Refuse(Msg(5602, "The exemption code does not fit this invoice."));
    if (!TakeOpenParts())
        return false;
    AddSources();
    const bool eArchive = IsEArchiveDocument();
    const bool eDocument = eArchive || (filter.SourceDocType == afSSip && filter.OnlyEDocCustomers);
    if (eDocument && !completion.GiveExemptionCode(options.ExceptionCode.toInt()))
        options.ApproveDocs = true;
    if (eArchive)
        fat.Totals.SetExemptionCodeForPayerMarketPlace();
    return completion.TakeTerms();
}
}
