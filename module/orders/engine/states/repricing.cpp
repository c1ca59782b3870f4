#include "module/orders/engine/states/repricing.h"
#include "module/invoice/document/totals/document_totals.h"
#include "module/invoice/lines/source_documents.h"
#include "module/conditions/customer_terms.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/scope.h"
#include "module/core/sql/text_range.h"
#include "module/data/cards/exchange_rates.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/conversion/completion.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/links/billed_differences.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/lines/customer_prices.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/open_quantities.h"
#include "module/invoice/lines/parcels.h"
#include "module/invoice/lines/who_said.h"
#include "module/invoice/params/param_record.h"
#include "module/invoice/posting/save/made_document.h"
#include "platform/base/errors.h"

namespace {
class TDocumentRepricing {
public:
    TDocumentRepricing(TGnlFat& document, const TRepricingRun& wanted, QStringList& problems);
    bool ChangePrices();  // false: all stay as they are

private:
    void ReadDelivered();
    bool Concerns(const TGnlKalem& line) const;
    std::optional<TListPrice> PriceOf(TGnlKalem line);
    double RateOf(int currency);
    bool Give(TGnlKalem& line, TListPrice fresh);
    void Note(const TGnlKalem& line, const QString& why) const;

    TGnlFat& fat;
    const TRepricingRun& wanted;
    QStringList& problems;
    const TG_VClass& company = NeededSession().Company();
    const bool sales;  // a return takes the prices of the other side
    const int list;    // 0: none
    const int ofDocument = list ? TTermsNow(fat).List() : 0;
    const QDateTime day;
    TListPrices prices;
    QSet<int> delivered;  // keys of lines
    QHash<int, double> rates;
    std::vector<TGnlKalem*> priced;
};
}

static const TSpecialParam deliveredKeepPrice{
    "FATURA", "TESLIMKONTROL", 43651, "Lines with deliveries keep their price when orders are priced"};

TDocumentRepricing::TDocumentRepricing(TGnlFat& document, const TRepricingRun& wanted, QStringList& problems)
    : fat(document), wanted(wanted), problems(problems),
      sales((wanted.kind == afSIrs || wanted.kind == afSSip) != (!document.IsSiparis() && document.Ust.Tipi == ftIade)),
      list(wanted.priceKind >= pkList1            ? wanted.priceKind - pkList1 + 1
              : wanted.priceKind < pkLineCurrency ? wanted.priceKind + 1
                                                  : 0),
      day(IsZeroDate(document.Ust.FiyatTarihi) ? document.Ust.Tarih : document.Ust.FiyatTarihi),
      prices(document.Prm, sales ? 'S' : 'A', document.Ust.Cari, StocksOf(document.FGnlKalemler))
{
    if (deliveredKeepPrice.IsOn())
        ReadDelivered();
}

void TDocumentRepricing::ReadDelivered()
{
    TSipKalanSorgu question;
    question.GnlSipNo = fat.Ust.FatIrs_No;
    question.CariKod = fat.Ust.Cari.Kod;
    question.SipAltFat = wanted.kind;
    question.HTurControl = question.PlanKontrol = false;
    for (const TSipKalanKalem& line : fat.Sources.SipTesKalMikGetir(question))
        if (line.KalanMiktar != 0)
            delivered += line.IncKeyNo;
}

// Goods that came for nothing have been given their price, unless just those without one are wanted.
bool TDocumentRepricing::Concerns(const TGnlKalem& line) const
{
    const bool inParcel = company.KarmaKoli == 'E' && SharesPriceOfParcel(line);
    const bool cameFree = wanted.kind == afAIrs && line.STra_BF == 0 && WhoSaidPrice(line) == SaidBy::User;
    return IsWithin(line.STOK_GRKOD, wanted.stockGroup) && IsWithin(line.STOK_KOD1, wanted.stockCode1)
        && IsWithin(line.STOK_KOD2, wanted.stockCode2) && (wanted.onlyWithoutPrice ? line.STra_BF == 0 : !cameFree)
        && !delivered.contains(line.IncKeyNo) && !inParcel;
}

std::optional<TListPrice> TDocumentRepricing::PriceOf(TGnlKalem line)
{
    line.Listeno.clear();  // the run names another one
    TListPrice price;
    if (wanted.priceKind >= pkList1)
        price = prices.InLists(line, list, day, line.STra_DOVTIP);
    else if (fat.Totals.DovizliKalem(line) != (wanted.priceKind >= pkLineCurrency))
        return std::nullopt;
    else if (wanted.priceKind == pkLineCurrency)
        price = {line.STra_DOVFIAT, line.STra_DOVTIP};
    else if (wanted.priceKind == pkCardCurrency) {
        price = prices.ForeignOnCard(line, day);
        price.currency = price.currency ? price.currency : line.STra_DOVTIP;
    } else
        price = prices.LocalOnCard(line, list, day);
    if (price)
        return price;
    Note(line,
        wanted.priceKind >= pkList1 ? Msg(32060, "no price list has a price")
                                    : Msg(32828, "the card has no such price"));
    return std::nullopt;
}

double TDocumentRepricing::RateOf(int currency)
{
    if (!rates.contains(currency) && wanted.rateDate.isValid())
        rates[currency] = RateOn({.currency = currency, .day = wanted.rateDate, .kind = fat.Prm.DOVIZ_TAKIP_HANGISI});
    return rates.value(currency);
}

void TDocumentRepricing::Note(const TGnlKalem& line, const QString& why) const
{
    problems += QString("%1, %2: %3").arg(QString(fat.Ust.FatIrs_No), QString(line.STra_KOD), why);
}

bool TDocumentRepricing::Give(TGnlKalem& line, TListPrice fresh)
{
    const bool inLira = !fresh.currency;
    const auto rateOf = [&](int currency) {  // what is asked in lira may also go at the rate of the line
        const double ofDay = currency ? RateOf(currency) : 1;
        const bool agreed = ofDay == 0 && inLira && currency == line.STra_DOVTIP && line.STra_DOVFIAT != 0;
        return agreed ? line.STra_BF / line.STra_DOVFIAT : ofDay;
    };
    fresh = AskedOfCustomer(fat, line, fresh, rateOf);
    const double rate = rateOf(fresh.currency);
    if (rate == 0) {
        Note(line, Msg(32061, "there is no exchange rate"));
        return false;
    }
    const auto terms = [&] { return std::tuple(line.STra_BF, line.STra_DOVFIAT, line.STra_DOVTIP, line.STra_KDV); };
    const auto before = terms();
    if (wanted.priceKind != pkLineCurrency)  // that one holds its VAT
        TakeVatRateBack(fat, line);
    fresh.price = RoundToDecimals(fresh.price, 8);
    line.FiyatEsasi = PriceBasis::Foreign;  // a rate of its own is given up
    GivePrice(line, fresh, rate, inLira || fat.Prm.DOVIZ_TAKIP == 'E' || wanted.priceKind < pkList1);
    line.STra_BF = line.Yed_Bf = RoundToDecimals(line.STra_BF, 8);
    priced.push_back(&line);
    if (list)
        ChooseList(line, list, ofDocument);
    if (wanted.rateDate.date() != RateDayOf(fat.Ust).date())  // it was chosen, and is the line's own
        line.FiyatEsasi = {};
    if (line.STra_DOVTIP)
        line.KalemDetay.Sthar_Kur = rate;
    return before != terms();
}

bool TDocumentRepricing::ChangePrices()
{
    bool changed = false;
    std::vector<std::pair<const TGnlKalem*, TGnlKalem>> before;
    for (const TGnlKalemPtr& line : fat.FGnlKalemler.KlmList())
        if (!line->IsLoose())
            before.emplace_back(line.get(), *line);
    for (const TGnlKalemPtr& line : fat.FGnlKalemler.KlmList()) {
        const std::optional<TListPrice> fresh = Concerns(*line) ? PriceOf(*line) : std::nullopt;
        changed = (fresh && Give(*line, *fresh)) || changed;
    }
    if (changed)
        NoteCardPrices(fat, priced);
    FitAllContents(fat, before);
    return changed;
}

// False: it needs no new price. What keeps it from being saved is raised.
static bool RepriceDocument(
    const TRepricingRun& wanted, const QString& number, const QString& customer, QStringList& problems)
{
    THataForm errors;
    TGnlFat document(&errors, GetFatParam(wanted.kind), wanted.kind, false, nullptr);
    if (!document.BulVeGetir(wanted.kind, number, customer, true, false, false))
        return false;  // deleted meanwhile
    if (HasPriceDifference(document.Ust))
        RaiseWarning(Msg(3550, "A price-difference invoice refers to the document"));
    if (!document.KalemleriGetir(false))
        RaiseWarning(errors.HataMesajiGetir());
    const TUstBilgiler before = document.Ust;
    std::optional<TCustomerTerms> terms;
    if (IsUnderCondition(before) && OriginOf(document) == Origin::ByHand)
        terms.emplace(document, before);
    if (!TDocumentRepricing(document, wanted, problems).ChangePrices())
        return false;
    if (terms) {
        terms->FollowPrices();
        terms->FollowDiscounts();
    }
    RenewTotals(document, before);
    if (!TrySaveMade(document, {.road = Road::NewPrices, .hasTotals = true, .mayAsk = true}))
        RaiseWarning(errors.HataMesajiGetir());
    return true;
}

// Not the closed ones, nor those that somebody is still typing.
static SqlPiece DocumentsToReprice(const TRepricingRun& wanted)
{
    TFilterConditions where, groups;
    where.Add(WhereXValue());
    where.Add(Sql("FTIRSIP = %1 And TIPI <> 1 And Coalesce(UPDATE_KODU, ' ') <> 'Y' And"
                  " Coalesce(YEDEK, ' ') <> 'M'",
        QChar(AltFatKod[wanted.kind])));
    where.Within("FATIRS_NO", wanted.number);
    where.Within("CARI_KODU", wanted.customer);
    where.Within("TARIH", wanted.dates);
    groups.Within("GRUP_KODU", wanted.customerGroup);
    where.Add(Sql("CARI_KODU In (Select CARI_KOD From TBLCASABIT Where %1)", groups.Text()));
    return where.Text();
}

TRepriced Reprice(const TRepricingRun& wanted)
{
    const ProgramScope entryProgram(KindProgram(wanted.kind));
    TRepriced result;
    TXQuery list;
    list.RecSQL(Sql("Select FATIRS_NO, CARI_KODU From %1 Where %2 Order By FATIRS_NO",
        SqlPiece{AltFatUstTablo[wanted.kind]}, DocumentsToReprice(wanted)));
    for (; !list.Eof(); list.Next()) {
        const QString number = list.Fields(0).AsString();
        try {
            result.documents += RepriceDocument(wanted, number, list.Fields(1).AsString(), result.problems);
        } catch (const EKorvanWarning& refusal) {
            result.problems += number + ": " + refusal.what();
        }
    }
    return result;
}
