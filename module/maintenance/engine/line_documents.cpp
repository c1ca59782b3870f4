/*
 * Turns one stored stock line of a maintenance operation into a document of the invoice module
 * with a single line: a warehouse slip or a purchase request. TSatirBilgisi reads the line
 * together with its order, and TBakimBelgesi numbers and fills a header from that row and from the
 * maintenance parameters. The two makers complete the header first, because NewLine copies from
 * it, then price the line, add it and save. The document's number goes back into the caller's
 * record.
 */
#include "module/maintenance/engine/line_documents.h"
#include "module/conditions/line_terms.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/declared_params.h"
#include "module/data/cards/customer.h"
#include "module/data/cards/exchange_rates.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/numbers/number_series.h"
#include "module/invoice/document/terms.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/vat_rate.h"
#include "module/invoice/lines/who_said.h"
#include "module/invoice/params/params.h"
#include "module/invoice/posting/save/made_document.h"
#include "module/maintenance/rules/lookups.h"
#include "module/stock/cost_prices.h"
#include "platform/base/errors.h"

static constexpr double kAtCost = -1;  // a price that stands for what the stock costs, or for the supplier's condition

namespace {
struct TSatirBilgisi {  // the stored line, and the order that it belongs to
    // With reftip 6 the operation refers to its order directly; with reftip 3 the order is reached
    // through tlpinckeyno of the bkmtra row. Other values find no order. The left joins still
    // return the stock line then, with the order's columns null.
    explicit TSatirBilgisi(int line)
        : row(Database().run(
            "select s.*, e.inckeyno emir, e.sube_kodu, e.bittar, e.makinckeyno, t.bkmsbinckeyno"
            " from bkmsbisstoktra s join bkmsbis i on i.inckeyno = s.ref_islem_id"
            " left join bkmtra t on i.reftip = 3 and t.inckeyno = i.refinckeyno"
            " left join bkmtalep e on coalesce(e.maktip, 0) = 0"
            "   and e.inckeyno = case i.reftip when 6 then i.refinckeyno else t.tlpinckeyno end"
            " where s.inckeyno = $1",
            {std::to_string(line)}))
    {}
    const CachedRows row;
    QString Stock() const { return row.Text("STOKKODU"); }
    double Price() const { return row.Float("BIRIMFIYAT"); }
    QDateTime Day() const  // on which the maintenance ended
    {
        // The time of day is dropped: an end at 14:30 dates the document at 00:00 of the same day.
        // An order without an end takes today.
        const QDateTime end = row.Date("BITTAR");
        return IsZeroDate(end) ? Today() : end.date().startOfDay();
    }
};

struct TBelgeAyarlari {  // columns of BKMPRM that one kind of document has for itself
    TAltFat kind;
    const char *series, *note, *code1, *code2;
};

class TBakimBelgesi {  // a document with one line
public:
    TBakimBelgesi(const TBelgeAyarlari& settings, const TSatirBilgisi& source);
    void AddLine(TGnlKalem& line);
    QString Save(int stockLine);
    [[noreturn]] void Fail(const QString& otherwise);

    TGnlKalem NewLine(double quantity);
    // Held by reference, so the row has to outlive the document; both makers declare it first.
    const TSatirBilgisi& source;
    // Has to stand before fat, whose constructor receives its address, and header has to stay
    // after fat, because members are initialised in the order of declaration.
    THataForm errors;
    TGnlFat fat;
    TUstBilgiler& header = fat.Ust;
};
}

// The parameters are the document's own copy: nobody else finds his lines in another order.
static PARAM ParametersOf(TAltFat kind)
{
    PARAM prm = GetFatParam(kind);
    prm.SIRALAMA_TURU = 'G';
    return prm;
}

TBakimBelgesi::TBakimBelgesi(const TBelgeAyarlari& settings, const TSatirBilgisi& given)
    : source(given), fat(&errors, ParametersOf(settings.kind), settings.kind, false, nullptr)
{
    fat.Flagler += fgInckeynoAl;
    GetLastFaturaNo(fat.FQuery2, BakimParamChar(settings.series), true, header.FatIrs_No, true, settings.kind);
    header.Gib_Fatirs_No = QString(header.FatIrs_No);
    // The day comes first, because KosulTarihi here and the line's dates in NewLine are copied
    // from Tarih.
    SetDay(header, source.Day());
    header.KosulTarihi = header.Tarih;
    header.Tipi = ftAcik;
    header.Aciklama = BakimParamStr(settings.note).left(20);
    // A code that is not set leaves the header's own value in place.
    if (const QChar code = BakimParamChar(settings.code1); !code.isNull())
        header.Kod1 = code;
    if (const QChar code = BakimParamChar(settings.code2); !code.isNull())
        header.Kod2 = code;
    header.Pla_Kodu = BakimParamStr("PLASIYERKODU");
    if (NeededSession().State().ProjeUygulamasiVar == 'E')
        header.Proje_Kodu = BakimParamStr("PROJE_KODU");
}

// The first reason that the document's checks gave comes before what followed from it.
void TBakimBelgesi::Fail(const QString& otherwise)
{
    // Mere information and messages without text are passed over. RaiseWarning does not return, so
    // the loop ends at the first message that fits, and the caller's text is used only where none
    // does.
    for (const THataKayit& each : errors.Mesajlar())
        if (each.HataTip != THataTip::htBilgi && !each.Aciklama.isEmpty())
            RaiseWarning(each.Aciklama);
    RaiseWarning(otherwise);
}

// The header has to be complete by now: its date, project, Pla_Kodu and account code are copied,
// so a later change to them would not reach the line.
TGnlKalem TBakimBelgesi::NewLine(double quantity)
{
    TGnlKalem line;
    if (!fat.KalemBulVeGetir(source.Stock(), 1, true, line, nullptr))
        Fail(Msg(43, 206, "Stock %1 was not found").arg(source.Stock()));
    NoteAllTerms(line, SaidBy::Offer);
    line.Sira = 1;
    line.STra_GCMIK = quantity;
    line.STra_TAR = line.Stra_FiiliTar = line.STra_testar = header.Tarih;
    // A parameter that is blank or no number gives 0 here, since toInt does not raise.
    line.DEPO_KODU = int16_t(BakimParamStr("DEPO_KODU").trimmed().toInt());
    line.ProjeKodu = header.Proje_Kodu;
    line.Plasiyer_Kodu = header.Pla_Kodu;
    line.STra_ACIK = header.Cari.Kod;
    line.STra_KDV = TVatRates(fat).Of(line);
    if (fat.Prm.RefSor == 'E')
        line.ReferansKodu = BakimParamStr("STRYEDEK1");
    return line;
}

void TBakimBelgesi::AddLine(TGnlKalem& line)
{
    if (!fat.FGnlKalemler.KalemEkleDuzelt(line, nullptr, true))
        Fail(Msg(43, 208, "Stock %1 could not be added to the document").arg(source.Stock()));
}

QString TBakimBelgesi::Save(int stockLine)
{
    SaveMade(fat, {.road = Road::Maintenance});
    // With 0 the stock line is not tied to the document. Otherwise the key is read after saving,
    // from the only line there is, so AddLine must have succeeded before.
    if (stockLine)
        IslemStoguHareketIdYaz(stockLine, fat.FGnlKalemler.KlmList().front()->IncKeyNo);
    return header.FatIrs_No;
}

// ---- Warehouse slips

double StokMaliyetFiyati(const QString& stock, double quantity, const QDateTime& day)
{
    return GetStokBakiyeFiyat(
        CostingOn(GetFatParam(afAmbarC), day), {.StokKodu = stock, .Tarih = day}, quantity, 0, {}, {}, false);
}

static const TSpecialParam issuesAtCost{"MAKBKM", "STOKCIKIS_FIYATSIFIRSA_MALIYETHESAPLA", 44102,
    "Parts without a price leave for maintenance at their cost."};

// The window proposes what the parts cost. Where that stands, nobody has typed another price, and it follows the cost.
static void PriceItem(const TBakimBelgesi& slip, TGnlKalem& line)
{
    const double price = slip.source.Price(),
                 cost = StokMaliyetFiyati(line.STra_KOD, line.STra_GCMIK, slip.header.Tarih);
    // The marker -1 takes the cost whatever the setting says. A positive price counts as untouched
    // if it equals the cost to 8 decimals: 12.500000001 against a cost of 12.5 differs by
    // 0.000000001, rounds to 0 and is replaced by the cost, while 12.51 stays as typed.
    const bool atCost = price == kAtCost || (price < 0 && issuesAtCost.IsOn())
        || (price > 0 && RoundToDecimals(price - cost, 8) == 0);
    if (atCost)
        line.STra_IAF = cost;
    line.STra_BF = line.Yed_Bf = atCost ? cost : price;
}

bool StokHareketiOlustur(TBakimEmriIslemStogu& line)
{
    const TSatirBilgisi source(line.FInckeyNo);
    if (!source.row.Found())
        return false;
    // Checked before the slip is built, because its constructor already asks for a document
    // number.
    const QString costCentre = MakineMasrafKodu(source.row.Integer("MAKINCKEYNO"));
    if (costCentre.isEmpty())
        RaiseWarning(NoCostCentre());
    const CachedRows account(Database().run("select muhkod from masraf where mkod = $1", {costCentre.toStdString()}));

    TBakimBelgesi slip({afAmbarC, "AMBARFISISERINO", "AMBARFISIACIKLAMA", "AMBARFISIKOD1", "AMBARFISIKOD2"}, source);
    // The slip has a cost centre where other documents have an account. Cari is emptied so that
    // nothing but this code stands in it, and NewLine then copies the code to the line.
    slip.header.Cari = {};
    slip.header.Cari.Kod = slip.header.TempUzunKod = costCentre;
    slip.header.CikisYeri = 'M';
    slip.header.AmbHarTur = line.FHareketTipi == shtStokCikisi ? 'A' : 'C';

    TGnlKalem item = slip.NewLine(source.row.Float("MIKTAR"));
    PriceItem(slip, item);
    item.Ekalan = costCentre;
    item.MuhasebeKodu = account.Text("MUHKOD");
    slip.AddLine(item);
    line.FBelgeNo = slip.Save(line.FInckeyNo);
    line.FMasrafKodu = costCentre;
    IslemStoguBelgeNoYaz(line.FInckeyNo, line.FBelgeNo);
    return true;
}

// ---- Purchase requests

static QString SupplierOfMachine(const TSatirBilgisi& source)
{
    // The contract must be active and not have ended before today, whatever day the document
    // carries. If several fit, the lowest key wins, so the choice is repeatable.
    const QString supplier = CachedRows(
        Database().run("select carikod from bkmsozmas where inckeyno in (select sozinckeyno from makbkm"
                       "   where makinckeyno = $1::int and maktip = 0 and bkmsbinckeyno = $2::int)"
                       " and aktif = 'E' and bittar >= current_date order by inckeyno limit 1",
            {std::to_string(source.row.Integer("MAKINCKEYNO")), std::to_string(source.row.Integer("BKMSBINCKEYNO"))}))
                                 .Text("CARIKOD");
    // Fifteen zeros are the account code for nobody. It is looked up like a real supplier, so an
    // account with this code has to exist, or the request fails.
    return supplier.isEmpty() ? QString(15, '0') : supplier;
}

static void TakeConditionPrice(TBakimBelgesi& request, TGnlKalem& line)
{
    TKosul conditions(request.fat);
    const QString code = request.header.KosulKodu;
    // Cleared first, so that a price NewLine brought along cannot pass for one from the condition.
    // The header's KosulKodu has to be set before this call.
    line.STra_BF = line.Yed_Bf = 0;
    conditions.Hazirla(code, request.fat);
    const TKosulDetay detail = TermsOf(conditions, request.header, line);
    // The condition may give the price and the discounts 1 to 6; the index starts at 1. Currencies
    // are converted at the rate of the document's day, not today's.
    TLineTerms terms{.Price = true,
        .Rate = [&](int currency) { return RateOn({.currency = currency, .day = request.header.Tarih}); }};
    for (int i = 1; i <= 6; i++)
        terms.Discounts[i] = true;
    ApplyConditionToLine(conditions, detail, request.fat, terms, line);
}

// Adds just the first character of the usual note, or nothing if that is empty. The result has at
// most 18 characters and so keeps within the 20 to which the constructor cuts a note.
static QString NoteOfReplenishment(const QString& usual) { return "MAKBKM SATIN ALMA" + usual.left(1); }

bool SatinAlmaTalebiAc(TBakimEmriIslemStogu& line, double pReplenishmentAmount)
{
    const TSatirBilgisi source(line.FInckeyNo);
    if (!source.row.Found())
        return false;
    // Zero or a negative amount means an ordinary request for the stored quantity.
    const bool replenishes = pReplenishmentAmount > 0;
    TBakimBelgesi request({afAlTalep, "TALEPSERINO", "TALEPACIKLAMA", "TALEPKOD1", "TALEPKOD2"}, source);
    TUstBilgiler& header = request.header;
    if (replenishes)
        header.Aciklama = NoteOfReplenishment(header.Aciklama);
    // The supplier has to be known before the condition code is taken from him and before NewLine
    // copies his code.
    if (!CariBilgiGetir(SupplierOfMachine(source), header.Cari, request.fat.FQuery2))
        request.Fail(Msg(43, 207, "The supplier of request %1 was not found").arg(header.FatIrs_No));
    header.KosulKodu = header.Cari.KosulKodu;
    // The newest version of the condition that had begun by the document's day decides: with
    // versions from 1 January and 1 March, a request of 15 February takes the one from January.
    header.OdeKod = CachedRows(
        Database().run("select odekod from kosgenel where kosul_kod = $1 and baslangictar <= $2::date"
                       " order by baslangictar desc limit 1",
            {header.KosulKodu.toStdString(), FormatDateStr(header.Tarih).toStdString()}))
                        .Text("ODEKOD");

    TGnlKalem item = request.NewLine(replenishes ? pReplenishmentAmount : source.row.Float("MIKTAR"));
    item.STra_SIPKONT = 1;
    // Only the marker -1 asks for the supplier's condition; another stored price is taken as it
    // stands.
    if (source.Price() == kAtCost)
        TakeConditionPrice(request, item);
    else
        item.STra_BF = item.Yed_Bf = source.Price();
    request.AddLine(item);
    line.FBelgeNo = request.Save(replenishes ? 0 : line.FInckeyNo);
    if (!replenishes)
        IslemStoguBelgeNoYaz(line.FInckeyNo, line.FBelgeNo);
    return true;
}
