// What a mixed parcel holds: its lines in the document, else those of the document that it comes from, else what its
// card says.
#include "module/invoice/lines/parcel_contents.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/returns/returned_goods.h"
#include "module/invoice/document/totals/special_tax.h"
#include "module/invoice/lines/at_cost.h"
#include "module/invoice/params/param_record.h"
#include "platform/base/errors.h"

// Adds the text to the document's error list where there is one, then aborts, so the code after a
// call can rely on the check.
[[noreturn]] static void Refuse(const TGnlFat& fat, const QString& text)
{
    if (fat.FHata)
        fat.FHata->Ekle(false, 0, 0, THataTip::htIkaz, text);
    Abort();
}

// While this is off no content has a discount of its own, and its line keeps the parcel's first
// discount unless it is exempt.
static const TSpecialParam componentDiscount{
    "KARMAKOLI", "ISKORAN", 43829, "Each stock in a mixed parcel takes the discount that the parcel"};

// Fills contents from the card of the parcel, or of its variant. The left join keeps a component
// that has no stock card, so that it is refused by name instead of dropping out unnoticed.
void ParcelContents::ReadCard()
{
    const bool variants = NeededSession().Company().EsnekYap;
    TXQuery q;
    q.RecSQL(TXQuery::SQLWithNoLock(
        "Select K.*,S.STOK_KODU KART,S.YAPILANDIR From STOKKOLI K Left Join STSABIT S On (S.STOK_KODU = "
        "K.BILESENSTOK_KODU)"
        " Where K.KOLISTOK_KODU = "
        + QuotedSQLStr(parcel.STra_KOD)
        + (IsOfVariants(parcel) ? " And K.KOLIYAPKOD = " + QuotedSQLStr(parcel.Yapkod) : QString())
        + " Order By K.BILESENSTOK_KODU,K.BILESENYAPKOD"));
    for (; !q.Eof(); q.Next()) {
        const auto text = [&](const char* column) { return q.FieldByName(column).AsString(); };
        const auto number = [&](const char* column) { return q.FieldByName(column).AsFloat(); };
        const auto is = [&](const char* column) { return text(column).startsWith('E'); };
        if (is("BILGIAMACLI"))  // told on the card, never delivered
            continue;
        if (text("KART").isEmpty())
            Refuse(fat, text("BILESENSTOK_KODU") + ' ' + Msg(3273, "has no stock card, though the parcel"));
        if (variants && is("YAPILANDIR") && text("BILESENYAPKOD").isEmpty())
            Refuse(fat, text("BILESENSTOK_KODU") + ": " + Msg(3253, "The variant code must be entered."));
        // By position, in the order of TContent's fields. A card has no agreed line, so agreed
        // stays empty and must not be read while from is From::Card.
        contents.push_back({text("BILESENSTOK_KODU"), variants ? text("BILESENYAPKOD") : QString(), text("PROJE_KODU"),
            number("MIKTAR"), number("MALFAZLASI"), number("ORAN"), componentDiscount.IsOn() ? number("ISKORAN") : 0,
            is("BILESENOZELFIYAT"), is("BILESENISKONTO"), is("KOLIKDV")});
    }
    if (contents.empty())
        Refuse(fat, parcel.STra_KOD + ' ' + Msg(9780, "is a parcel, but nobody has said what it"));
}

// Turns a line of a document back into a content per parcel. A project or discount that equals the
// parcel's is left open and an equal VAT rate is only marked, so that the line can follow the
// parcel's present values; what differs is kept as its own.
void ParcelContents::Add(const TGnlKalem& line, const TGnlKalem& whole)
{
    const TParcelPart part = PartOfParcel(line, whole);
    const bool ownDiscount = componentDiscount.IsOn() && line.STra_SatIsk != whole.STra_SatIsk;
    // A negative KoliPayi means not priced, and its share counts as 0.
    contents.push_back({.stock = line.STra_KOD,
        .variant = line.Yapkod,
        .project = line.ProjeKodu == whole.ProjeKodu ? QString() : QString(line.ProjeKodu),
        .quantity = part.quantity,
        .free = part.free,
        .share = std::max(line.KoliPayi, 0.0),
        .discount = ownDiscount ? line.STra_SatIsk : 0,
        .priced = line.KoliPayi >= 0,
        .exempt = line.IskontoMuaf == '1',
        .parcelVat = line.STra_KDV == whole.STra_KDV,
        .agreed = line});
}

// True if the stored parcel is still the same by stock, variant and source, and the document has
// lines that point to it. The quantity may differ, since contents are per parcel.
bool ParcelContents::ReadStored(const TGnlKalem& stored)
{
    const auto source = [](const TGnlKalem& line) {
        const bool ordered = !line.STra_SIPNUM.isEmpty();
        // Without an order number the position counts as 0, so a leftover 3 against a 0 does not
        // make two sources differ.
        return std::tuple(
            QString(line.STra_SIPNUM), ordered * line.STra_SIPKONT, QString(line.KalemDetay.IadeFaturaNo));
    };
    if (stored.STra_KOD != parcel.STra_KOD || stored.Yapkod != parcel.Yapkod || source(stored) != source(parcel)
        || stored.STra_GCMIK2 + stored.KKMalF == 0)
        return false;
    from = From::Itself;
    asBefore = CostsAs(stored);
    // Both counts are compared: 10 and 2 free are as many parcels as 12 and none free, but not on
    // the same terms.
    asAgreed = SamePrice(stored) && stored.STra_GCMIK2 == parcel.STra_GCMIK2 && stored.KKMalF == parcel.KKMalF;
    for (const TGnlKalemPtr& line : fat.FGnlKalemler.KlmList())
        if (line->Koli_Inc == stored.IncKeyNo)
            Add(*line, stored);
    return !contents.empty();
}

// A given corrected goes before anew: the price of the pieces is then not kept, whichever anew
// says. ReadStored has to come first, as it sets the asAgreed that is narrowed below.
bool ParcelContents::ReadHeld(const TGnlKalem& before, bool anew, std::optional<bool> corrected)
{
    if (!ReadStored(before))
        return false;
    if (corrected)
        isCorrected = *corrected;
    else if (!anew)
        KeepPriceOfPieces(before);
    asAgreed = asAgreed && !anew && CostsAsHeld(fat, before);
    if (anew && !Reads().CardShares(parcel))
        ShareAnew();
    return true;
}

// The order that it is delivered for, the waybill that it bills, or the invoice whose goods come back.
std::optional<TAgreedParcel> ParcelContents::Source(const TGnlKalem* stored)
{
    const bool returned = !parcel.KalemDetay.IadeFaturaNo.isEmpty(), ordered = !parcel.STra_SIPNUM.isEmpty(),
               delivered = BillsWaybill();
    if (!returned && !ordered && !delivered)
        return {};
    int key = 0, branch = NeededSession().Branch();
    TXQuery q;
    // A line can name several sources. The waybill then goes first, the returned invoice second
    // and the order last, and the key below is looked up in the same order.
    const TAltFat waybill = fat.IsSatisTarafi() ? afSIrs : afAIrs,
                  kind = delivered ? waybill
        : returned                 ? KindOfReturnedInvoice(fat.FAltFat)
                                   : orders;
    if (delivered)
        key = parcel.Irs_Inckeyno;
    else if (returned) {
        if (const auto billed = FindReturnableLine(fat, parcel.KalemDetay.IadeFaturaNo, parcel, stored)) {
            key = billed->key;
            branch = billed->branch;
        }
    } else if (q.RecSQL(Sql("Select INCKEYNO From SIPATRA Where FISNO = %1 And STHAR_FTIRSIP = %2 And STRA_SIPKONT = %3"
                            " And STOK_KODU = %4 And L_YEDEK9 = -1",
                   QString(parcel.STra_SIPNUM), AltFatKod[orders], parcel.STra_SIPKONT, QString(parcel.STra_KOD))))
        key = q.Fields(0).AsInteger();
    if (!key)
        return {};
    // A returned invoice may be of another branch, so this has to stand before the parcel is read.
    const BranchScope there(branch);
    TAgreedParcel agreed = AgreedParcel(fat, kind, key);
    // The first line is the parcel itself, so one line alone says nothing of its contents and
    // counts as no source.
    return agreed.lines.size() > 1 ? std::optional(std::move(agreed)) : std::nullopt;
}

// Adds the contents as the source has them. Without a source nothing is changed, and Read goes on
// to the card.
bool ParcelContents::ReadSource()
{
    const std::optional<TAgreedParcel> agreed = Source(nullptr);
    if (!agreed)
        return false;
    for (size_t i = 1; i < agreed->lines.size(); i++)
        Add(agreed->lines[i], agreed->lines[0]);
    if (!BillsWaybill()) {  // a waybill may not have the price of what it holds
        KeepPriceOfPieces(agreed->lines[0]);
        asBefore = CostsAs(agreed->lines[0]);
    }
    asAgreed = CostsAsIn(*agreed);
    from = BillsWaybill() ? From::Waybill : parcel.KalemDetay.IadeFaturaNo.isEmpty() ? From::Order : From::Returned;
    return true;
}

// Stored lines go before source and card, so a card that has changed since does not alter a parcel
// that is still the same.
bool ParcelContents::Read(const TGnlKalem* stored)
{
    if (stored && ReadStored(*stored)) {
        KeepPriceOfPieces(*stored);
        // With another quantity the stored line no longer settles this, so the source is asked
        // whether the parcel costs what it did there.
        if (!asAgreed && SamePrice(*stored))  // of another quantity
            if (const std::optional<TAgreedParcel> agreed = Source(stored))
                asAgreed = CostsAsIn(*agreed);
        return false;
    }
    // ReadStored may have set flags before it found no lines, so they start again here.
    contents.clear();
    asAgreed = asBefore = isCorrected = false;
    if (!ReadSource()) {
        from = From::Card;
        ReadCard();
    }
    return true;
}

// ---- Its lines

void ParcelContents::TakeAttributes(TGnlKalem& line, const TContent& content)
{
    const auto take = [&](auto... fields) { ((line.*fields = parcel.*fields), ...); };
    using K = TGnlKalem;
    if (!IsOrder(fat.FAltFat))  // there it names the line of the offer, and each has its own
        line.Gir_Depo_Kodu = parcel.Gir_Depo_Kodu;
    take(&K::DEPO_KODU, &K::STra_SatIsk, &K::STra_SatIsk2, &K::STra_SatIsk3, &K::STra_SatIsk4, &K::STra_SatIsk5,
        &K::STra_SatIsk6, &K::Sat_IskTipleri, &K::Isk_Flag, &K::Ekalan, &K::Ekalan1, &K::MuhasebeKodu, &K::ProjeKodu,
        &K::Plasiyer_Kodu, &K::Stra_KosulK, &K::ReferansKodu, &K::Stra_KosTar, &K::Stra_FiyatTar, &K::C_Yedek6,
        &K::STra_testar, &K::Stra_SubeKodu, &K::STra_ODEGUN, &K::Stra_FiiliTar, &K::STra_TAR, &K::Vadetar,
        &K::STra_SIP_TURU);
    const TUstBilgiler& u = fat.Ust;
    // Other documents and saved lines may have the same rate by chance.
    if (content.parcelVat && (from == From::Card || Reads().vat.IsTaxedAsParcel(parcel, content.stock)))
        line.STra_KDV = parcel.STra_KDV;
    // Comes last, so that 0 replaces the rate of the parcel and of the source alike.
    if ((u.Tipi == ftIhracat || u.Tipi == ftYurtDisi) && u.Exporttype != ftIhrKayit && u.Exporttype != ftIhrKurFarki
        && !fat.UkraynaIhracatFaturasiMi())
        line.STra_KDV = 0;
}

// Where the parcel comes from, so does what it holds: at the VAT and the general discounts of its source, and taxed as
// the invoice was that it gives back.
void ParcelContents::TakeSource(TGnlKalem& line, const TGnlKalem& agreed) const
{
    line.STra_KDV = agreed.STra_KDV;
    line.KalemGenIskOran = line.KalemDetay.GenIskOran = parcel.KalemGenIskOran;
    if (from == From::Order) {
        line.STra_SIPNUM = parcel.STra_SIPNUM;
        line.STra_SIPKONT = agreed.STra_SIPKONT;
        return;
    }
    if (from == From::Waybill) {
        line.STra_SIPNUM = agreed.STra_SIPNUM;
        line.STra_SIPKONT = agreed.STra_SIPKONT;
        line.Irs_Inckeyno = agreed.IncKeyNo;
        line.Irsaliyeno = agreed.STra_FATIRSNO;
        line.Irsaliyetar = agreed.STra_TAR;
        line.Stra_IrsKont = agreed.Stra_IrsKont;
        return;
    }
    KeepSpecialTax(line, agreed);
    line.KalemDetay.Withheld = parcel.KalemDetay.Withheld;
    line.KalemDetay.IadeFaturaNo = parcel.KalemDetay.IadeFaturaNo;
    line.KalemDetay.IadeFaturaTarihi = parcel.KalemDetay.IadeFaturaTarihi;
    line.KalemDetay.IadeSiraNo = agreed.Sira;
}

// A stored line is copied whole, so that fields which nothing here sets are kept. Any other starts
// from the stock card, and Lines fills in the rest.
TGnlKalem ParcelContents::Line(const TContent& content)
{
    if (from == From::Itself)
        return *content.agreed;
    TGnlKalem line;
    if (!fat.KalemBulVeGetir(content.stock, fat.Ust.Cari.LISTE_FIATI, true, line, nullptr))
        Refuse(fat, content.stock + ' ' + Msg(3273, "has no stock card, though the parcel"));
    line.Yapkod = content.variant;
    return line;
}

// Each line is first built alone; then come the steps that take all lines together and so need the
// loop to be finished. Inside the loop later steps overwrite earlier ones, so their order decides.
std::vector<TGnlKalem> ParcelContents::Lines(int key, bool renewsPrices)
{
    std::vector<TGnlKalem> lines;
    for (const TContent& content : contents) {
        TGnlKalem& line = lines.emplace_back(Line(content));
        line.KoliStok = false;
        line.Koli_Inc = key;
        // With 2 pieces per parcel, 10 parcels and 2 free ones, 20 pieces are charged and 4 are
        // free. If the content has 1 free piece of its own, 1 * 12 = 12 are free instead.
        line.STra_MALFISK = content.free ? content.free * count : content.quantity * parcel.KKMalF;
        line.STra_GCMIK = content.quantity * parcel.STra_GCMIK2;
        line.Olcubr = 1;  // the units of the parcel are not theirs
        if (from != From::Card && from != From::Itself)
            TakeSource(line, *content.agreed);
        TakeAttributes(line, content);
        Price(line, content, renewsPrices);
        Condition(line);
        if (!content.project.isEmpty())
            line.ProjeKodu = content.project;
        line.IskontoMuaf = content.exempt ? '1' : '0';
        // Clears the discounts copied from the parcel; a discount of the content's own is still
        // set after it.
        if (content.exempt)
            line.STra_SatIsk = line.STra_SatIsk2 = line.STra_SatIsk3 = line.STra_SatIsk4 = line.STra_SatIsk5 =
                line.STra_SatIsk6 = 0;
        if (content.discount)
            line.STra_SatIsk = content.discount;
    }
    ShareByWorth(lines);
    Even(lines);
    ShareDiscount(lines);
    ShareCost(lines, &TGnlKalem::STra_IAF);
    // Stored lines that are still as agreed skip this and keep the currency and prices that they
    // have.
    if (GoesByCost(fat) && !IsRequestOrOffer(fat.FAltFat) && !(asAgreed && from == From::Itself)) {
        for (TGnlKalem& line : lines)
            line.STra_DOVTIP = parcel.STra_DOVTIP;
        ShareCost(lines, &TGnlKalem::STra_DOVFIAT);
        ShareCost(lines, &TGnlKalem::STra_BF);
    }
    const bool atCost = parcel.STra_IAF == parcel.KalemDetay.IadeMaliyeti;
    for (TGnlKalem& line : lines) {
        // Copied after all the sharing, so that it is the final price.
        line.Yed_Bf = line.STra_BF;
        line.KalemDetay.IadeMaliyeti = atCost ? line.STra_IAF : 0;
        // The whole quantity moves: 20 become 20 here and 0 in STra_GCMIK. It is done last, so
        // that the steps above still find the quantity in its usual field.
        if (line.Stra_Exportmik != 0)  // customs hold them
            line.Stra_Exportmik = std::exchange(line.STra_GCMIK, 0);
    }
    return lines;
}
