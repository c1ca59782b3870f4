/*
 * Checks the lines of an opening voucher and fills in what their cards, the settings and the rates
 * of the day give. For each page CheckOpeningLines makes one TOpeningCheck, whose constructor
 * reads the cards of all codes at once; Refusal then takes the lines in order and returns the
 * first reason against each, or an empty text. The lines are changed on the way, even where the
 * voucher is const, since it only points to them. Later posting uses the accounts, rates and
 * amounts set here.
 */
#include "module/banking/engine/open_items/open_rows.h"
#include "module/banking/rules/accounts/bank_accounts.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/settings/number_settings.h"
#include "module/core/sql/literals.h"
#include "module/core/text/code_spellings.h"
#include "module/data/cards/exchange_rates.h"
#include "module/invoice/posting/accounts/customer_lists.h"
#include "module/opening/engine/opening_voucher.h"
#include "module/ui/controls/variant_search.h"
#include <map>
#include <set>

namespace {
// What the checks need of a card, in one shape for customers, stocks, banks and cash registers.
// Currency 0 is lira; the warehouse and the three flags are filled for stocks only.
struct TOpeningCard {
    QString name{};
    int currency = 0, warehouse = 0;
    QString account{};  // in the ledger
    bool byVariant = false, bySerial = false, parcel = false;
};

// Serves one pass over one page. It remembers the accounts that already have a balance, so giving
// it the same bank or cash line twice would refuse the second time.
class TOpeningCheck {
public:
    TOpeningCheck(TOpeningKind kind, const std::vector<TOpeningLine*>& lines, const QDateTime& day);
    QString Refusal(TOpeningLine& line);
private:
    void ReadCustomers(const QStringList& codes);
    void ReadStocks(const QStringList& codes);
    void ReadBanks(const QStringList& codes);
    void ReadCash(const QStringList& codes);
    QString StockRefusal(TOpeningLine& line, const TOpeningCard& card) const;
    QString MoneyRefusal(TOpeningLine& line, const TOpeningCard& card);
    const TOpeningKind kind;
    const QDateTime day;
    const TNDSVal decimals = GetNDSVal();
    // Only a company that posts to the ledger needs an account on each card.
    const bool posts = NeededSession().Company().MhHesEnt == 'E';
    QHash<QString, TOpeningCard> cards;
    std::set<int> warehouses;
    QHash<QString, QString> variants;  // each with its stock; none: it is one for all
    QHash<QString, int> currencies;
    // Filled when a currency first needs a rate. What RateOn gave is kept even if it is 0, so each
    // currency is asked for once.
    QHash<int, double> rates;
    std::set<QString> opened;  // bank accounts and cash registers: one balance each
};
}

static CachedRows ReadForOpening(const QString& statement)
{
    return CachedRows(Database().run(statement.toStdString()));
}

TOpeningCheck::TOpeningCheck(TOpeningKind kind, const std::vector<TOpeningLine*>& lines, const QDateTime& day)
    : kind(kind), day(day)
{
    QStringList codes;
    // The code is trimmed in the line itself. All its spellings are looked up, and Refusal later
    // puts the spelling of the card that was found into the line.
    for (TOpeningLine* line : lines)
        codes += CodeSpellings(line->Kod = line->Kod.trimmed());
    codes.removeDuplicates();
    using TReader = void (TOpeningCheck::*)(const QStringList&);
    // Indexed by the kind, so the order has to be that of TOpeningKind.
    constexpr TReader readers[] = {
        &TOpeningCheck::ReadCustomers, &TOpeningCheck::ReadStocks, &TOpeningCheck::ReadBanks, &TOpeningCheck::ReadCash};
    (this->*readers[kind])(codes);
    // Three names for lira, all with number 0. The stored currencies are added in upper case, as
    // MoneyRefusal looks them up.
    currencies = {{"TL", 0}, {"TRY", 0}, {"TRL", 0}};
    const auto known = GetCachedParamQueryBySQL("KUR");
    for (int i = 0; i < known->RowCount(); i++)
        currencies[UpperCaseForDB(known->Text("ISIM", i).trimmed())] = known->Integer("SIRA", i);
}

void TOpeningCheck::ReadCustomers(const QStringList& codes)
{
    const QHash<QString, QString> accounts = CariHesapKodlari(codes);
    // The currency is read only where the card is marked as kept in one.
    const CachedRows rows = ReadForOpening(
        Sql("select cari_kod, cari_isim, case dovizlimi when 'E' then doviz_tipi end doviz_tipi from casabit"
            " where cari_kod in %1",
            codes));
    for (int i = 0; i < rows.RowCount(); i++) {
        const QString code = rows.Text("CARI_KOD", i);
        cards[code] = {.name = rows.Text("CARI_ISIM", i),
            .currency = rows.Integer("DOVIZ_TIPI", i),
            .account = accounts.value(code)};
    }
}

void TOpeningCheck::ReadStocks(const QStringList& codes)
{
    const TG_VClass& company = NeededSession().Company();
    const int branch = NeededSession().Branch();
    // Three statements go out together, and their results are taken in the same order below:
    // stocks, warehouses of the branch, variants.
    auto read = Database().runMany(std::vector{
        Sql("select s.stok_kodu, s.stok_adi, s.depo_kodu, s.yapilandir, s.giris_seri, s.b_yedek7, d.alis_hesabi from "
            "stsabit s"
            " left join tblstmuhdetay d on d.sube_kodu = %1 and d.muh_detaykod = s.muh_detaykodu"
            " where s.stok_kodu in %2",
            branch, codes)
            .toStdString(),
        Sql("select depo_kodu from tblstokdp where sube_kodu = %1", branch).toStdString(),
        Sql("select yapkod, yplndrstokkod from esnyapmas where yplndrstokkod in %1 or yplndrstokkod is null", codes)
            .toStdString()});
    const CachedRows stocks(std::move(read[0])), places(std::move(read[1])), codesOfVariants(std::move(read[2]));
    // Variants, serial numbers and parcels each count only if the company uses them and the card
    // says so too.
    for (int i = 0; i < stocks.RowCount(); i++)
        cards[stocks.Text("STOK_KODU", i)] = {.name = stocks.Text("STOK_ADI", i),
            .warehouse = stocks.Integer("DEPO_KODU", i),
            .account = stocks.Text("ALIS_HESABI", i),
            .byVariant = company.EsnekYap && stocks.IsOn("YAPILANDIR", i),
            .bySerial = company.SeriTakibi == 'E' && stocks.IsOn("GIRIS_SERI", i),
            .parcel = company.KarmaKoli == 'E' && stocks.Integer("B_YEDEK7", i) == 1};
    for (int i = 0; i < places.RowCount(); i++)
        warehouses.insert(places.Integer("DEPO_KODU", i));
    for (int i = 0; i < codesOfVariants.RowCount(); i++)
        variants[codesOfVariants.Text("YAPKOD", i)] = codesOfVariants.Text("YPLNDRSTOKKOD", i);
}

void TOpeningCheck::ReadBanks(const QStringList& codes)
{
    const TBankaHesaplari accounts(codes);
    // An account of another branch gets no card and is then refused as not defined.
    for (const QString& code : codes)
        if (const TBankaHesabi* account = accounts.Find(code); account && account->Sube == NeededSession().Branch())
            cards[code] = {.name = account->Aciklama, .currency = account->DovizTipi, .account = account->MuhKodu};
}

void TOpeningCheck::ReadCash(const QStringList& codes)
{
    const CachedRows rows = ReadForOpening(
        Sql("select ksmas_kod, ksmas_name, muh_kod, case dovizli when 'E' then doviztipi end doviztipi"
            " from tblkasamas where sube_kodu = %1 and ksmas_kod in %2",
            NeededSession().Branch(), codes));
    for (int i = 0; i < rows.RowCount(); i++)
        cards[rows.Text("KSMAS_KOD", i)] = {.name = rows.Text("KSMAS_NAME", i),
            .currency = rows.Integer("DOVIZTIPI", i),
            .account = rows.Text("MUH_KOD", i)};
}

// First tidies the line and fills in what is missing, then looks for reasons to refuse it. The
// order matters: the warehouse is chosen before it is checked, and the quantity is rounded before
// it is compared with 0.
QString TOpeningCheck::StockRefusal(TOpeningLine& line, const TOpeningCard& card) const
{
    if (card.parcel)
        return Msg(34829, "It is a parcel: enter what is in it.");
    line.YapKod = SpellingAmong(variants, line.YapKod.trimmed());
    // A function and not a value, because the code of the variant may be replaced between the two
    // times it is asked. A variant without a stock fits any stock.
    const auto hasVariant = [&] {
        const auto known = variants.constFind(line.YapKod);
        return known != variants.constEnd() && (known->isEmpty() || *known == line.Kod);
    };
    if (card.byVariant && !hasVariant())  // another stock may have it as its code
        if (const QString code = VariantCodeOf(line.YapKod, {"YPLNDRSTOKKOD = $1", {line.Kod}}); !code.isEmpty())
            line.YapKod = code;
    line.SeriNo = UpperCaseForDB(line.SeriNo.trimmed());
    line.Miktar = RoundToDecimals(line.Miktar, decimals[ndstMiktar]);
    // The card's warehouse if it belongs to this branch, otherwise the lowest number the branch
    // has: with warehouses 1 and 3, a card that names 7 gives 1. A branch without warehouses
    // leaves 0, which is refused next.
    if (!line.Depo && !warehouses.empty())
        line.Depo = warehouses.contains(card.warehouse) ? card.warehouse : *warehouses.begin();
    if (!warehouses.contains(line.Depo))
        return Msg(34801, "There is no warehouse %1.").arg(line.Depo);
    // Compared after rounding, so with two decimals a quantity of 0.004 counts as 0 and is
    // refused.
    if (line.Miktar <= 0)
        return Msg(34802, "The quantity must be above 0.");
    if (line.Maliyet < 0)
        return Msg(34803, "The cost must not be below 0.");
    // Works both ways: a stock with variants needs a known one, and a stock without them must not
    // name any.
    if (card.byVariant ? !hasVariant() : !line.YapKod.isEmpty())
        return Msg(34804, "The stock has no variant \"%1\".").arg(line.YapKod);
    // A stock with serial numbers needs one in the line. For any other stock neither a serial
    // number nor a date in SKT may be given.
    if (card.bySerial ? line.SeriNo.isEmpty() : !line.SeriNo.isEmpty() || !IsZeroDate(line.SKT))
        return card.bySerial ? Msg(34805, "The stock is kept by serial numbers: each needs a line.")
                             : Msg(34806, "The stock has no serial numbers.");
    line.Tutar = RoundToDecimals((long double)line.Miktar * line.Maliyet, decimals[ndstTutar]);
    return {};
}

// Settles currency, side, rate and amount for customers, banks and cash, in that order, since each
// step uses the one before.
QString TOpeningCheck::MoneyRefusal(TOpeningLine& line, const TOpeningCard& card)
{
    const QString currency = UpperCaseForDB(line.Doviz.trimmed());
    if (!currency.isEmpty() && !currencies.contains(currency))
        return Msg(34807, "There is no currency \"%1\".").arg(line.Doviz);
    // A line that names no currency takes that of the card. Only customers may have a line in
    // another currency than their card's.
    line.DovizTipi = currency.isEmpty() ? card.currency : currencies.value(currency);
    line.KartDovizi = card.currency;
    line.Doviz = CurrencyNameOf(line.DovizTipi);
    if (kind != okCustomers && line.DovizTipi != card.currency)
        return Msg(34808, "This account is kept in %1.").arg(CurrencyNameOf(card.currency));
    const int places = decimals[line.DovizTipi ? ndstDovTutar : ndstTutar];
    // A balance of -250 in the debit column, with no credit, becomes a credit of 250. This has to
    // come before the check for negative amounts.
    if (line.Borc < 0 && !line.Alacak)  // a workbook may have one column of balances
        line.Alacak = -std::exchange(line.Borc, 0);
    line.Borc = RoundToDecimals(line.Borc, places);
    line.Alacak = RoundToDecimals(line.Alacak, places);
    // The last comparison holds if both amounts are 0 or both are filled, so exactly one of them
    // has to be above 0.
    if (line.Borc < 0 || line.Alacak < 0 || (line.Borc == 0) == (line.Alacak == 0))
        return Msg(34809, "Enter one amount above 0, as a debit or as a credit.");
    if (kind == okCash && line.Alacak > 0)
        return Msg(34810, "A cash register cannot hold less than nothing.");
    // Lira has no rate. In a foreign currency a rate already in the line is kept, and 0 asks for
    // that of the day, which MoveOpening makes use of.
    if (!line.DovizTipi)
        line.Kur = 0;
    else if (line.Kur <= 0) {
        if (!rates.contains(line.DovizTipi))
            rates[line.DovizTipi] = RateOn({.currency = line.DovizTipi, .day = day});
        line.Kur = rates[line.DovizTipi];
        if (line.Kur <= 0)
            return Msg(34811, "There is no rate of %1 for this day: enter it.").arg(line.Doviz);
    }
    // In lira and with a sign: a credit of 100 at a rate of 30 gives -3000. The posting tells
    // debit from credit by this sign.
    line.Tutar = RoundToDecimals(
        ((long double)line.Borc - line.Alacak) * (line.DovizTipi ? line.Kur : 1), decimals[ndstTutar]);
    return {};
}

static QString TooLong(const TOpeningLine& line)
{
    const std::tuple<const QString&, int, int> texts[] = {{line.BelgeNo, 30329, OpeningDocumentNoLength},
        {line.Aciklama, 34847, OpeningNoteLength}, {line.SeriNo, 34841, OpeningSerialLength}};
    for (const auto& [text, title, most] : texts)
        if (text.trimmed().size() > most)
            return InvoiceText(title) + ": " + Msg(33755, "At most %1 characters").arg(most);
    return {};
}

// Returns the first reason to refuse the line, or an empty text. Name and amount are cleared
// first, so that a refused line does not keep those of an earlier check.
QString TOpeningCheck::Refusal(TOpeningLine& line)
{
    line.Isim.clear();
    line.Tutar = 0;
    line.Kod = SpellingAmong(cards, line.Kod);
    line.DovizTipi = currencies.value(UpperCaseForDB(line.Doviz.trimmed()));  // stands also where the card is missing
    // Looked up after the spelling was settled, because the cards are kept under their stored
    // codes.
    const auto card = cards.constFind(line.Kod);
    if (line.Kod.isEmpty())
        return Msg(34800, "The code is missing.");
    if (card == cards.constEnd())
        return Msg(30170, "%1 is not defined.").arg(line.Kod);
    line.Isim = card->name;
    line.Hesap = card->account;
    if (const QString reason = kind == okStocks ? StockRefusal(line, *card) : MoneyRefusal(line, *card);
        !reason.isEmpty())
        return reason;
    if (const QString reason = TooLong(line); !reason.isEmpty())
        return reason;
    // Comes after the other checks, so a line refused above does not take up the place of a
    // correct one further down. The insertion fails if the account is in the set already.
    if ((kind == okBanks || kind == okCash) && !opened.insert(line.Kod).second)
        return Msg(34824, "Has a balance in a line above already.");
    return posts && line.Hesap.isEmpty() ? Msg(34812, "Its card names no ledger account.") : QString();
}

// Returns how many lines are refused; the reasons are in their Hata. An empty line gets no reason
// and does not count.
int CheckOpeningLines(TOpeningKind kind, const std::vector<TOpeningLine*>& lines, const QDateTime& day)
{
    // Without lines no cards are read either.
    if (lines.empty())
        return 0;
    TOpeningCheck check(kind, lines, day);
    for (TOpeningLine* line : lines)
        line->Hata = line->IsEmpty() ? QString() : check.Refusal(*line);
    return int(std::ranges::count_if(lines, [](const TOpeningLine* line) { return !line->Hata.isEmpty(); }));
}

// Moves the voucher to another day and checks it again. Rates that came from the old day are
// replaced and others stay: if the rate goes from 30 to 32, a line with 30 gets 32, but one with
// 31 keeps it.
void MoveOpening(TOpeningVoucher& voucher, const QDateTime& day)
{
    std::map<int, double> former;
    for (TOpeningLines& lines : voucher.Kalemler)
        for (const auto& line : lines) {
            if (!line->DovizTipi || line->Kur <= 0)
                continue;
            // The rate of the old day is read once for each currency, at the first line that has
            // it.
            const auto [rate, isNew] = former.try_emplace(line->DovizTipi);
            if (isNew)
                rate->second = RateOn({.currency = line->DovizTipi, .day = voucher.Tarih});
            // 0 makes the check below fill in the rate of the new day. The exact comparison works
            // because such a rate was copied into the line unrounded.
            if (line->Kur == rate->second)
                line->Kur = 0;
        }
    // Only now, as the loop above still needs the old day.
    voucher.Tarih = day;
    CheckOpening(voucher);
}

int CheckOpeningPage(const TOpeningVoucher& voucher, TOpeningKind kind)
{
    std::vector<TOpeningLine*> lines;
    for (const auto& line : voucher.Kalemler[kind])
        lines.push_back(line.get());
    return CheckOpeningLines(kind, lines, voucher.Tarih);
}

// Checks all pages and returns the number of refused lines in the whole voucher, so 0 means that
// none was refused.
int CheckOpening(const TOpeningVoucher& voucher)
{
    int refused = 0;
    for (int kind = 0; kind < OpeningKinds; kind++)
        refused += CheckOpeningPage(voucher, TOpeningKind(kind));
    return refused;
}
