/*
 * Turns chosen lines of requests or offers into new offers or orders. The lines are sorted and
 * split into groups; a group loads its source documents once and then makes one document for each
 * customer. For this it builds the header, copies the lines, completes the totals and saves, each
 * step working on what the one before left in the new document. The loaded sources serve all
 * customers of the group. A failure travels as an exception to ConvertOfferLines, which notes it
 * and stops.
 */
#include "module/orders/engine/offers/offer_conversion.h"
#include "module/conditions/line_relations.h"
#include "module/core/messages/catalogue.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/conversion/completion.h"
#include "module/invoice/document/conversion/conversion.h"
#include "module/invoice/document/conversion/request_to_order.h"
#include "module/invoice/document/conversion/source_parts.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/extension_records.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/numbers/number.h"
#include "module/invoice/document/numbers/number_series.h"
#include "module/invoice/document/storage/stored_state.h"
#include "module/invoice/lines/customer_prices.h"
#include "module/invoice/lines/line_query.h"
#include "module/invoice/lines/parcels.h"
#include "module/invoice/params/param_record.h"
#include "module/orders/engine/offers/offer_closing.h"
#include "module/orders/engine/offers/order_terms.h"
#include "platform/base/errors.h"

// The lines of several requests meet in an offer wherever they stand; in an order only where their documents follow
// each other.
std::vector<TChosenOfferLines> GroupOfferLines(const TOfferRun& run, TChosenOfferLines lines)
{
    const bool orders = IsOrder(OfferWays[run.way].target);
    // Lines with equal keys may share a document. The project counts only if the run asks for it
    // and names none itself, and then without regard to case; otherwise it is empty for each line
    // and separates nothing.
    const auto group = [&](const TBilgiGosterData& line) {
        const QString project = run.byProject && run.project.isEmpty() ? line.ProjeKodu.toUpper() : QString();
        return std::tuple(line.CariKodu, line.TesCariKod, project, line.PlasiyerKodu, line.Terms);
    };
    // Customers A, B, A in requests 1, 2, 3 give two groups for offers, where the customer leads
    // the sorting, but three for orders, where the document number does.
    std::ranges::stable_sort(lines, {}, [&](const TBilgiGosterData& line) {
        return std::tuple(orders ? line.BelgeNo : QString(), group(line), line.Sira);
    });
    std::vector<TChosenOfferLines> groups;
    for (const TBilgiGosterData& line : lines) {
        // Comparing with the last group is enough, since the sorting has put side by side whatever
        // may meet.
        if (groups.empty() || group(groups.back().front()) != group(line))
            groups.emplace_back();
        groups.back().push_back(line);
    }
    return groups;
}

namespace {
constexpr int kProspect = -2;  // in the place of a business unit: somebody who had offers only

struct TOfferSource {
    std::unique_ptr<TGnlFat> document;
    QHash<int, std::vector<const TGnlKalem*>> lines;  // by key: the line, and after a parcel what it holds
    QStringList taken;                                // keys
};

class TOfferGroup {  // whatever fails raises; after EAbort the error list has the reason
public:
    TOfferGroup(const TOfferRun& run, const TChosenOfferLines& chosen, THataForm& errors);
    // "closing": it is the last document of these lines. "spared" are no rivals.
    TOlusanBelge Make(const TGnlFatNo& number, const QString& customer, bool closing, const QStringList& spared);
private:
    // Asking for an unknown source creates an empty entry; the constructor sees from its null
    // document that it must still be loaded.
    TOfferSource& SourceOf(const TBilgiGosterData& line) { return sources[{line.BelgeNo, line.CariKodu}]; }
    void Load(const TBilgiGosterData& line);
    void TakeHeader(TGnlFat& made, const TGnlFatNo& number, const QString& customer);
    void TakeLines(TGnlFat& made, TSourceParts& parts);
    void TakeLine(
        TGnlFat& made, const TVatRates& vat, TGnlKalem line, const TUstBilgiler& from, TSourceParts& parts) const;
    void Complete(TGnlFat& made);
    void Save(TGnlFat& made, bool closing, const QStringList& spared, const TSourceParts& parts);
    const TOfferRun& run;
    const TOfferWay way;
    const TChosenOfferLines& chosen;
    THataForm& errors;
    std::map<std::pair<QString, QString>, TOfferSource> sources;
};

TOfferGroup::TOfferGroup(const TOfferRun& run, const TChosenOfferLines& chosen, THataForm& errors)
    : run(run), way(OfferWays[run.way]), chosen(chosen), errors(errors)
{
    for (const TBilgiGosterData& line : chosen)
        if (!SourceOf(line).document)
            Load(line);
}

void TOfferGroup::Load(const TBilgiGosterData& line)
{
    auto document = std::make_unique<TGnlFat>(&errors, GetFatParam(way.source), way.source, true, nullptr);
    if (!document->BulVeGetir(way.source, line.BelgeNo, line.CariKodu, false, false, true)
        || !document->KalemleriGetir(false) || document->SiparisKapali())
        RefuseDelivery(line.BelgeNo, line.StokKodu);
    if (!MayConvert(*document, way.source))
        Abort();
    TOfferSource& source = SourceOf(line);
    for (const TGnlKalemPtr& each : document->FGnlKalemler.KlmList())
        source.lines[each->IsInParcel() ? each->Koli_Inc : each->IncKeyNo].push_back(each.get());
    source.document = std::move(document);
}

// The last source gives its header.
void TOfferGroup::TakeHeader(TGnlFat& made, const TGnlFatNo& number, const QString& customer)
{
    const TGnlFat& source = *SourceOf(chosen.back()).document;
    TUstBilgiler& u = made.Ust = HeaderFor(source, way.target, number, run.date);
    if (std::ranges::any_of(sources, [](const auto& each) { return IsForBranches(each.second.document->Ust); }))
        u.SipIrsFatFlag = 'P';
    if (customer != u.Cari.Kod) {
        if (!CariBilgiGetir(customer, u.Cari, made.FQuery2, {.singleTable = true}))
            RaiseWarning(customer + ' ' + Msg(3235, "is not the code of a customer."));
        u.BaglantiNo = 0;  // a contract of the other customer
    }
    if (IsCariKilitli(made.FQuery2, customer, 1, way.target, 0))
        RaiseWarning(customer + ' ' + Msg(-1369, "is locked for documents of this kind."));
    made.Flagler = {};
    made.Ek = source.Ek;
    u.Update_Kodu = QChar();
    u.KulTanimSahaJson.clear();  // each kind has its own fields
    u.Siparis_Tar = run.date;
    u.FiiliTarih = source.Ust.FiiliTarih;
    u.Proje_Kodu = run.project.isEmpty() ? chosen.front().ProjeKodu : run.project;
    if (!run.paymentPlan.isEmpty())
        u.OdeKod = run.paymentPlan;

    // An order takes its delivery date from the run even if that is empty. An offer keeps the one
    // of its request, and a date of the run goes into FiiliTarih instead.
    if (IsOrder(way.target)) {
        u.Siparis_Test = run.delivery;
        return;
    }
    u.Siparis_Test = source.Ust.Siparis_Test;
    if (run.delivery.isValid())
        u.FiiliTarih = run.delivery;
    // TakeLine moves the header discounts of the request into the lines, so the new header starts
    // with the customer's own rate in the first place and 0 in the others; only the types stay.
    for (int i = 1; i <= 3; i++)
        u.Gen_Isk[i] = {.Oran = i == 1 ? u.Cari.ISKONTO_ORANI : 0, .Tip = u.Gen_Isk[i].Tip};
}

// Where each line has a factor of its own, the second quantity says what the typed one comes to in the first unit.
void TakeMeasuredQuantity(TGnlKalem& line)
{
    // Units 2 to 5 have their factors at places 1 to 4 of BrCevrim. The second quantity becomes
    // the divisor below and must be above zero.
    if (line.KoliStok || line.Olcubr < 2 || line.Olcubr > 5 || line.STra_GCMIK2 <= 0)
        return;
    // With quantities 10 and 250 the factor becomes 10 / 250 = 0.04; the line then has the
    // quantity 250, and its second quantity is 0.
    line.BrCevrim[line.Olcubr - 1] = line.CEVRIM = line.STra_GCMIK / line.STra_GCMIK2;
    line.STra_GCMIK = std::exchange(line.STra_GCMIK2, 0);
}

void TOfferGroup::TakeLine(
    TGnlFat& made, const TVatRates& vat, TGnlKalem line, const TUstBilgiler& from, TSourceParts& parts) const
{
    // Only the rest goes on: of 100 with 40 delivered, 60. The line is a copy, so the next
    // customer of the group starts from the same source quantities.
    TakePieces(line, Goods(line) - line.TesMik, FreeGoods(line) - line.TesMFMik);
    const bool nothing = Goods(line) + FreeGoods(line) <= 0;
    // Used-up contents of a parcel are left out in silence, whereas a used-up line outside a
    // parcel stops the run.
    if (nothing && line.IsInParcel())
        return;
    if (nothing || line.STra_HTUR == 'K')
        RefuseDelivery(from.FatIrs_No, line.STra_KOD);
    line.ForgetDeliveries();
    line.KulTanimSahaJson.clear();
    line.BaglantiNo = made.Ust.BaglantiNo;
    if (!run.project.isEmpty())
        line.ProjeKodu = run.project;
    if (IsOrder(way.target))
        KeepDiscountRates(line, from);
    else  // what the request asks for goes before the discount on the card
        for (int i = 1; i <= 3; i++)
            line.KalemGenIskOran[i] = from.Gen_Isk[i].Oran;
    RenewVat(vat, line);
    parts.TakeLine(line, line.IncKeyNo);
    if (IsOrder(way.target) && made.Prm.OlcuBirimiTablodan == 'D')
        TakeMeasuredQuantity(line);
    LinkToSource(line, from);
    made.FGnlKalemler.KlmList().push_back(std::make_unique<TGnlKalem>(line));
}

void TOfferGroup::TakeLines(TGnlFat& made, TSourceParts& parts)
{
    std::vector<int> rows;
    bool shares = false;
    for (auto& [key, source] : sources) {
        // Make runs once for each customer; without this the keys of the former document would be
        // listed again.
        source.taken.clear();
        const TKalemListesi& lines = source.document->FGnlKalemler.KlmList();
        rows.push_back(lines[0]->IncKeyNo);
        shares |= HasCosts(source.document->Ust) || HasShares(lines);
    }
    if (shares)
        parts.Read(rows);
    const TVatRates vat(made);
    for (const TBilgiGosterData& each : chosen) {
        TOfferSource& source = SourceOf(each);
        // Checked first because operator[] would add an empty list, and the line would be missing
        // from the document without a word. A line chosen from inside a parcel is refused here
        // too.
        if (!source.lines.contains(each.Inckeyno))
            RefuseDelivery(each.BelgeNo, each.StokKodu);
        for (const TGnlKalem* line : source.lines[each.Inckeyno]) {
            TakeLine(made, vat, *line, source.document->Ust, parts);
            // Noted also for contents that TakeLine left out, so that they are closed together
            // with their parcel.
            source.taken += QString::number(line->IncKeyNo);
        }
    }
    KeepFreeGoodsLinked(SourceOf(chosen.back()).document->Ust, made);  // all are of one kind
    for (int place = 0; const TGnlKalemPtr& line : made.FGnlKalemler.KlmList())
        PlaceAsNewLine(*line, made.Ust, ++place);
}

// The first source gives its instalments.
void TOfferGroup::Complete(TGnlFat& made)
{
    const TRateOf rates = RatesOn(made, made.Ust.Tarih);
    for (const TGnlKalemPtr& line : made.FGnlKalemler.KlmList())  // asked for in lira, perhaps of somebody else
        if (!line->KoliStok && !line->IsInParcel())
            TakeCustomersCurrency(made, *line, rates);
    TCompletion completion(made, {.withholding = tctCalcWithOrderValue, .ofOffers = true});
    completion.AddOnlySource(SourceOf(chosen.front()).document->Ust);
    if (!IsOrder(way.target))
        return completion.Calculate();
    // The terms go in before the totals are calculated, and the check follows on the finished
    // document. For prospects it leaves out the credit limit.
    GiveOrderTerms(made, run);
    completion.Calculate();
    if (!made.HesapOncesiKontroller({.creditLimit = made.Ust.Cari.Isletme_Kodu != kProspect}))
        Abort();
}

void TOfferGroup::Save(TGnlFat& made, bool closing, const QStringList& spared, const TSourceParts& parts)
{
    TSourceDocuments headers;
    QStringList taken;
    for (const auto& [key, source] : sources) {
        headers.push_back(source.document->Ust);
        taken += source.taken;
    }
    // The spared keys are those chosen in the whole run, so a line waiting in a later group is not
    // closed as a rival.
    const TOfferClosing closer(way.source, taken, run.rivals, spared);
    // The map is sorted by number and customer, so runs that share sources lock them in the same
    // order and wait for each other instead of ending in a deadlock.
    const auto lock = [&] {
        closer.LockHeaders();
        for (const auto& [key, source] : sources)
            LockStoredDocument(*source.document, source.document->Ust);
    };
    const auto beside = [&] {
        if (IsOrder(way.target)) {
            for (const auto& [key, source] : sources)
                CheckOrderedLines(source.document->Ust, source.taken, OffersTakeConditions());
            // An order turns a prospect from -2 into -1. The old value in the condition leaves
            // alone a record that has changed since it was read.
            if (made.Ust.Cari.Isletme_Kodu == kProspect)
                made.FQuery2.Execute(Sql("Update TBLCASABIT Set ISLETME_KODU = -1 Where CARI_KOD = %1 And "
                                         "ISLETME_KODU = %2",
                    QString(made.Ust.Cari.Kod), kProspect));
            closer.CloseRivals();
        }
        // Of customers A, B and C only the document for C closes the sources. Rivals go with the
        // first order already, and later calls no longer find them open.
        if (closing && run.closeSources)
            closer.CloseTaken();
    };
    TFaturaDocNumber number(&errors);
    if (!SaveConverted({.source = made,
            .made = made,
            .number = &number,
            .sources = headers,
            .before = lock,
            .beside = beside,
            .parts = &parts}))
        Abort();
}

TOlusanBelge TOfferGroup::Make(
    const TGnlFatNo& number, const QString& customer, bool closing, const QStringList& spared)
{
    const ProgramScope program(KindProgram(way.target));
    TGnlFat made(&errors, GetFatParam(way.target), way.target, false, nullptr);
    TakeHeader(made, number, customer);
    TSourceParts parts(made, way.source);
    TakeLines(made, parts);
    parts.GiveCosts(made.Ust);
    Complete(made);
    Save(made, closing, spared, parts);
    return {made.Ust.FatIrs_No, made.Ust.Cari.Kod, made.Ust.Cari.Isim, made.Ust.Tarih};
}
}

std::vector<TOlusanBelge> ConvertOfferLines(const TOfferRun& run, TChosenOfferLines lines, THataForm& errors)
{
    QStringList chosenKeys;
    for (const TBilgiGosterData& line : lines)
        chosenKeys += QString::number(line.Inckeyno);
    std::vector<TOlusanBelge> made;
    TGnlFatNo number = run.number;
    try {
        for (const TChosenOfferLines& lineGroup : GroupOfferLines(run, std::move(lines))) {
            TOfferGroup group(run, lineGroup, errors);
            const QStringList customers =
                run.customers.isEmpty() ? QStringList{lineGroup.front().CariKodu} : run.customers;
            for (qsizetype i = 0; i < customers.size(); i++) {
                made.push_back(group.Make(number, customers[i], i + 1 == customers.size(), chosenKeys));
                // Counts on from the number the document was saved under, across groups as well.
                // It moves only after a success, so after a failure in Make the message below
                // names the document that was not made.
                number = IncBelgeNo15(made.back().No);
            }
        }
    } catch (const std::exception& error) {
        if (!dynamic_cast<const EAbort*>(&error))
            errors.Ekle(false, 0, 0, THataTip::htIkaz, QString::fromUtf8(error.what()));
        const bool order = IsOrder(OfferWays[run.way].target);
        errors.Ekle(false, 0, 0, THataTip::htIkaz,
            number + (order ? " sipariş oluşturulamadı !.." : " teklif oluşturulamadı !.."));
    }
    return made;
}
