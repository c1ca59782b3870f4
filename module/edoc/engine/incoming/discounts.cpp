#include "module/edoc/engine/incoming/discounts.h"
#include "module/core/format/numbers.h"
#include "module/core/settings/declared_params.h"
#include "module/invoice/document/document.h"
#include "module/invoice/document/extension_records.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/line_record.h"
#include "module/invoice/params/param_record.h"
#include <QRegularExpression>

static const TSpecialParam sendersWritePercent{
    "EFATURA", "ISKONTOORAN", 43948, "Tax numbers, with ; between them, of senders who write", TSpecialParam::Text},
    sendersOmitRate{"EFATURA", "ISKONTOTUTARDAN", 43949, "Tax numbers, with ; between them, of senders whose discount",
        TSpecialParam::Text};

TSenderHabits TSenderHabits::Of(const QString& taxNumber)
{
    const auto listed = [&](const TSpecialParam& senders) {
        return senders.Value().split(';', Qt::SkipEmptyParts).contains(taxNumber);
    };
    return {.writesPercent = listed(sendersWritePercent), .omitsRate = listed(sendersOmitRate)};
}

long double PriceOf(const UblNode& invoiceLine)
{
    const UblNode price = invoiceLine.find("Price/PriceAmount"), amount = invoiceLine.find("LineExtensionAmount");
    const long double quantity = invoiceLine.number("InvoicedQuantity"),
                      beyond = amount.number() - quantity * price.number();
    long double charged = 0;  // less what comes off
    for (const UblNode& each : invoiceLine.all("AllowanceCharge"))
        charged += each.flag("ChargeIndicator") ? each.number("Amount") : -each.number("Amount");
    const bool tellsMore = charged >= 0 && std::abs(beyond) >= 0.01L && std::abs(beyond - charged) < 0.01L * quantity
        && amount.attribute({}, "currencyID") == price.attribute({}, "currencyID");
    return tellsMore ? amount.number() / quantity : price.number();
}

// ---- Rates

static QList<double> NumbersIn(const QString& text, const QRegularExpression& number)
{
    QList<double> numbers;
    for (const QRegularExpressionMatch& match : number.globalMatch(text))
        numbers += match.captured().replace(',', '.').toDouble();
    return numbers;
}

// With "[Mal Fazlası: 2]" the reason is no list of rates: that number counts free goods.
QList<double> ParseBracketDiscounts(const QString& reason)
{
    static const QRegularExpression number(R"(\d+([,.]\d+)?)");
    const bool listsRates = reason.startsWith('[') && reason.endsWith(']') && !reason.contains("[Mal Fazlası");
    return listsRates ? NumbersIn(reason, number) : QList<double>();
}

QList<double> ParseIskDiscounts(const QString& reason)
{
    static const QRegularExpression number(R"(\d+(\.\d+)?(?=!))");
    return reason.startsWith("ISK:") ? NumbersIn(reason, number) : QList<double>();
}

// Senders write 0.5 for a half and for half a percent. The amount says which; without one the habit has to.
static double PercentOf(const UblNode& allowance, long double likelyBase, bool habitIsPercent)
{
    const long double rate = allowance.number("MultiplierFactorNumeric"), amount = allowance.number("Amount");
    const long double base = allowance.number("BaseAmount") > 0 ? allowance.number("BaseAmount") : likelyBase;
    const bool isPercent = amount > 0 && base > 0 ? amount / base < rate / 10 : habitIsPercent;
    return RoundToDecimals(isPercent ? rate : rate * 100, 8);
}

// ---- The produce market

namespace {
struct TMarketCharge {
    const char* reason;  // with "KDV" after it: its VAT
    double TGnlFatHalEk::*rate, TGnlFatHalEk::*amount, TGnlFatHalEk::*vatRate, TGnlFatHalEk::*vat;
};
using H = TGnlFatHalEk;
// clang-format off
constexpr TMarketCharge MarketCharges[] = {
    {"HKSKOMISYON", &H::HKSKOMISYONORAN, &H::HKSKOMISYONTUTAR, &H::HKSKOMISYONKDVORAN, &H::HKSKOMISYONKDVTUTAR},
    {"HKSNAVLUN", &H::HKSNAVLUNORAN, &H::HKSNAVLUNTUTAR, &H::HKSNAVLUNKDVORAN, &H::HKSNAVLUNKDVTUTAR},
    {"HKSHAMMALIYE", &H::HKSHAMMALIYEORAN, &H::HKSHAMMALIYETUTAR, &H::HKSHAMMALIYEKDVORAN, &H::HKSHAMMALIYEKDVTUTAR},
    {"HKSGELIRVERGISITEVKIFAT", &H::HKSGELIRVERGORAN, &H::HKSGELIRVERTUTAR, &H::HKSGELIRVERKDVORAN, &H::HKSGELIRVERKDVTUTAR},
    {"HKSBAGKURTEVKIFAT", &H::HKSBAGTEVGORAN, &H::HKSBAGTEVTUTAR, &H::HKSBAGTEVKDVORAN, &H::HKSBAGTEVKDVTUTAR},
    {"HKSHALRUSUMU", &H::HKSRUSUMORAN, &H::HKSRUSUMTUTAR, &H::HKSRUSUMKDVORAN, &H::HKSRUSUMKDVTUTAR},
    {"HKSTICARETBORSASI", &H::HKSTICBORSASI, &H::HKSTICBORSASITUTAR, &H::HKSTICBORSASIKDVORAN, &H::HKSTICBORSASIKDVTUTAR},
    {"HKSMILLISAVUNMAFONU", &H::HKSMILLISAVUNMAFON, &H::HKSMILLISAVUNMAFONTUTAR, &H::HKSMILLISAVUNMAFONKDVORAN, &H::HKSMILLISAVUNMAFONKDVTUTAR},
    {"HKSDIGERMASRAF", &H::HKSDIGERFON, &H::HKSDIGERTUTAR, &H::HKSDIGERKDVORAN, &H::HKSDIGERKDVTUTAR},
};
// clang-format on
}

static const TMarketCharge* MarketChargeOf(const QString& reason)
{
    const QString plain = reason.endsWith("KDV") ? reason.chopped(3) : reason;
    const auto found = std::ranges::find(MarketCharges, plain, [](const auto& each) { return QString(each.reason); });
    return found == std::end(MarketCharges) ? nullptr : found;
}

bool TIncomingDiscounts::IsMarketInvoice() const
{
    return purchase.Prm.HALFATURASI && invoice.text("ProfileID") == "HKS";
}

void TIncomingDiscounts::TakeMarketCharge(const UblNode& allowance) const
{
    const QString reason = allowance.text("AllowanceChargeReason");
    const TMarketCharge& charge = *MarketChargeOf(reason);
    const bool isVat = reason.endsWith("KDV");
    const double amount = allowance.number("Amount");
    purchase.FatHalEkBilgiler.*(isVat ? charge.vatRate : charge.rate) = allowance.number("MultiplierFactorNumeric");
    purchase.FatHalEkBilgiler.*(isVat ? charge.vat : charge.amount) = amount;
    purchase.Ust.Fat_AltM[3] = RoundToDecimals((long double)purchase.Ust.Fat_AltM[3] - amount, 8);
}

static double MarketFeeIn(const std::vector<UblNode>& subtotals)
{
    long double fee = 0;
    for (const UblNode& subtotal : subtotals)
        if (subtotal.text("TaxCategory/TaxScheme/TaxTypeCode") == "9944")
            fee += subtotal.number("TaxAmount");
    return RoundToDecimals(fee, 8);
}

static const TSpecialParam marketFeeCost{"EFATURA", "HALFATURASI_RUSUM_EKMALIYETKULLANILSIN", 43950,
    "The fee of a received market invoice goes into this extra cost", TSpecialParam::Whole};

// The fee of the market hall stands in the header or on the lines, and goes into the extra cost that a setting names.
void TIncomingDiscounts::TakeMarketFee() const
{
    if (!marketFeeCost.IsOn() || !IsMarketInvoice() || invoice.text("InvoiceTypeCode") != "SATIS")
        return;
    const double ofHeader = MarketFeeIn(invoice.find("TaxTotal").all("TaxSubtotal"));
    const QString cost = marketFeeCost.Value();
    purchase.Ust.Fat_AltM[cost == "1" || cost == "2" ? cost.toInt() : 3] =
        ofHeader > 0 ? ofHeader : MarketFeeIn(invoice.all("InvoiceLine/TaxTotal/TaxSubtotal"));
}

// ---- The header

TIncomingDiscounts::TIncomingDiscounts(const UblNode& received, TGnlFat& document, TSenderHabits ofSender)
    : invoice(received), purchase(document), habits(ofSender)
{}

// A named general discount takes its own place, a nameless one the place after the last.
void TIncomingDiscounts::TakeHeader()
{
    static const QStringList general{"GENEL ISK.1", "GENEL ISK.2", "GENEL ISK.3"},
        noPlace{"SATIR ISK.", "MAL FAZ. ISK.", "EK MALIYET1", "EK MALIYET2"};
    const QChar inUse[] = {purchase.Prm.ISKONTO3, purchase.Prm.ISKONTO4, purchase.Prm.ISKONTO5};
    const double gross = invoice.number("LegalMonetaryTotal/LineExtensionAmount");
    long double left = 0;  // by the lines: in the total many senders leave out what comes off these
    for (const UblNode& invoiceLine : invoice.all("InvoiceLine"))
        left += invoiceLine.number("LineExtensionAmount");
    if (left <= 0)
        left = gross;
    int last = 0;
    byRates = byAmounts = purchase.Ust.Gen_Isk;
    for (const UblNode& allowance : invoice.all("AllowanceCharge")) {
        const QString reason = allowance.text("AllowanceChargeReason");
        const double rate = allowance.number("MultiplierFactorNumeric"), amount = allowance.number("Amount");
        if ((rate <= 0 && (amount <= 0 || amount > left || MarketChargeOf(reason))) || noPlace.contains(reason))
            continue;
        if (MarketChargeOf(reason)) {
            if (IsMarketInvoice())
                TakeMarketCharge(allowance);
            continue;
        }
        const int place = general.contains(reason) ? int(general.indexOf(reason)) + 1 : last + 1;
        if (allowance.flag("ChargeIndicator") || place > 3)
            continue;
        if (inUse[place - 1] == 'E') {
            const double ofAmount = amount > 0 && amount <= left ? RoundToDecimals(amount * 100 / left, 8) : 0;
            byRates[place].Oran = rate > 0 ? PercentOf(allowance, gross, rate >= 1) : ofAmount;
            byAmounts[place].Oran = ofAmount > 0 ? ofAmount : byRates[place].Oran;
        }
        left -= amount;  // the next one is taken off the rest
        last = place;
    }
    purchase.Ust.Gen_Isk = byRates;
}

// ---- A line

static constexpr std::array kLineRates{&TGnlKalem::STra_SatIsk, &TGnlKalem::STra_SatIsk2, &TGnlKalem::STra_SatIsk3,
    &TGnlKalem::STra_SatIsk4, &TGnlKalem::STra_SatIsk5, &TGnlKalem::STra_SatIsk6};

static void SetLineDiscount(TGnlKalem& line, size_t place, double percent)  // counted from 0
{
    if (place < kLineRates.size())
        line.*kLineRates[place] = percent;
}

// Senders repeat the general discounts in each line's list: each of them is passed over once.
void TIncomingDiscounts::TakeListedRates(const QList<double>& rates, TGnlKalem& line) const
{
    QList<double> general;
    for (int i = 1; i <= 3; i++)
        if (const double rate = purchase.Ust.Gen_Isk[i].Oran; rate > 0)
            general += rate;
    size_t place = 0;
    for (const double rate : rates)
        if (!general.removeOne(rate))
            SetLineDiscount(line, place++, rate);
}

void TIncomingDiscounts::TakeLine(const UblNode& invoiceLine, TGnlKalem& line) const
{
    if (purchase.Prm.MAL_BAZI_ISKONTOSU != 'E')
        return;
    const long double gross = (long double)invoiceLine.number("InvoicedQuantity")
        * invoiceLine.number("Price/PriceAmount");
    const std::vector<UblNode> allowances = invoiceLine.all("AllowanceCharge");
    for (size_t place = 0; place < allowances.size(); place++) {
        const UblNode& allowance = allowances[place];
        if (allowance.flag("ChargeIndicator"))
            continue;
        const QString reason = allowance.text("AllowanceChargeReason");
        if (allowance.number("MultiplierFactorNumeric") > 0) {
            if (const QList<double> listed = ParseBracketDiscounts(reason); !listed.isEmpty())
                TakeListedRates(listed, line);
            else
                SetLineDiscount(line, place, PercentOf(allowance, gross, habits.writesPercent));
        } else if (!habits.omitsRate) {
            TakeListedRates(ParseIskDiscounts(reason), line);
        } else if (allowance.find("Amount") && allowance.find("BaseAmount")) {
            const long double base = allowance.number("BaseAmount");
            line.STra_SatIsk = base == 0 ? 0 : RoundToDecimals(allowance.number("Amount") * 100.0L / base, 8);
        }
    }
}

// ---- By amounts

void TIncomingDiscounts::NoteAmount(const UblNode& invoiceLine)
{
    const long double gross = invoiceLine.number("InvoicedQuantity") * PriceOf(invoiceLine);
    const UblNode amount = invoiceLine.find("LineExtensionAmount");
    const long double off = amount ? gross - amount.number() : -1;
    const long double percent = std::abs(off) < 0.01 || gross == 0 ? 0 : off * 100 / gross;
    grossOfLines.push_back(gross);
    otherOfLines.push_back({RoundToDecimals(percent, 8)});
}

bool TIncomingDiscounts::CanGoByAmounts() const
{
    const auto isDiscount = [](const auto& rates) { return rates[0] >= 0 && rates[0] <= 100; };
    return purchase.Prm.MAL_BAZI_ISKONTOSU == 'E' && std::ranges::all_of(otherOfLines, isDiscount);
}

bool TIncomingDiscounts::LeavesLinesAsStated() const
{
    if (linesGoByAmounts)
        return true;
    long double whole = 1;
    for (int i = 1; i <= 3; i++)
        whole *= 1 - purchase.Ust.Gen_Isk[i].Oran / 100.0L;
    return LeavesLinesAsStated(1) || LeavesLinesAsStated(whole);
}

bool TIncomingDiscounts::LeavesLinesAsStated(long double whole) const
{
    for (size_t i = 0; i < otherOfLines.size(); i++) {
        long double left = whole;
        for (double TGnlKalem::*rate : kLineRates)
            left *= 1 - purchase.FGnlKalemler.GetKalem(int(i))->*rate / 100.0L;
        const long double stated = 1 - otherOfLines[i][0] / 100.0L;
        if (std::abs(left - stated) * grossOfLines[i] > 0.05L)  // each discount was rounded
            return false;
    }
    return true;
}

void TIncomingDiscounts::TakeNextReading()
{
    const std::pair<bool, Numbered<TGenIsk, 3>> readings[kReadings] = {
        {false, byRates}, {false, byAmounts}, {true, byAmounts}, {true, {}}};  // whether lines go by their amounts
    reading = (reading + 1) % kReadings;
    purchase.Ust.Gen_Isk = readings[reading].second;
    const bool before = std::exchange(linesGoByAmounts, readings[reading].first);
    if (linesGoByAmounts == before)
        return;
    for (size_t i = 0; i < otherOfLines.size(); i++)
        for (size_t place = 0; place < kLineRates.size(); place++)
            std::swap(purchase.FGnlKalemler.GetKalem(int(i))->*kLineRates[place], otherOfLines[i][place]);
}
