/*
 * Splits the price, VAT and special tax of limited expense lines into what may be deducted and
 * what may not. A line gets its entry from IsGetAddKdvReflist and its VAT from AddNormalKDV; only
 * then can AddAndCheckKalem split it, by one of four rules that StokMevzuat selects. The VAT lost
 * this way is taken off the document by LowerVat, and the destructor puts it back. The getters
 * read the entries singly or summed, and the account codes come from one cached read of TBLPARAM.
 */
#include "module/invoice/posting/journal/nondeductible.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"

// What customers give back we had sold.
static bool IsPurchase(const TGnlFat& document)
{
    return document.FAltFat == afAFat && !IsReturn(document.Ust.Tipi) && document.Prm.ServicesHaveAccounts();
}

TExpenseLimits ExpenseLimitsOf(const TGnlFat& document, const TGnlKalem& line)
{
    const QDateTime& billed = line.KalemDetay.IadeFaturaTarihi;
    // A return is measured by the date of the invoice it refers to; without such a date, by its
    // own.
    const QDateTime& day = IsReturn(document.Ust.Tipi) && !IsZeroDate(billed) ? billed : document.Ust.Tarih;
    const auto of = [&day](const PARAM& prm) {
        return TExpenseLimits{LimitOfYear(prm, day, prm.KKEGKIRASINIR, prm.KKEGKIRASINIR_ONCEKI),
            LimitOfYear(prm, day, prm.KKEGKDVOTVSINIR, prm.KKEGKDVOTVSINIR_ONCEKI), prm.KKEGMASRAFORAN};
    };
    // The limits are kept with the purchase parameters, so a document of another kind has to fetch
    // those instead of using its own.
    return document.FAltFat == afAFat ? of(document.Prm) : of(GetFatParam(afAFat));
}

bool IsLimitedExpense(const TGnlFat& document, const TGnlKalem& line)
{
    // The range matches the four rules in AddAndCheckKalem; a new kind needs a case there and in
    // DeductibleVat.
    return IsHizmetKodu(line.STra_KOD) && line.StokMevzuat >= 1 && line.StokMevzuat <= 4
        && (IsPurchase(document)
            || (document.FAltFat == afSFat && IsReturn(document.Ust.Tipi)
                && GetFatParam(afAFat).ServicesHaveAccounts()));
}

double DeductibleVat(const TExpenseLimits& limits, const TGnlKalem& line, double vat, double quantity)
{
    switch (line.StokMevzuat) {
    // With a limit of 5000 and a rate of 20, one unit allows at most 1000: of 1200 VAT on a rent
    // of 6000, 200 is lost.
    case 3: return std::min(vat, line.STra_KDV * quantity * limits.rent / 100);  // rent counts up to a limit
    case 4: return vat - vat * limits.share / 100;                               // a fixed share never counts
    default: return 0;  // that of a car is an expense, that of a cost item is part of its cost
    }
}

TKKEGManager::~TKKEGManager()
{
    // Runs over a copy, because LowerVat writes to the same map. A negative amount raises the VAT
    // again, so the document must still exist at this point.
    for (const auto& [rate, amount] : std::map(lowered))
        LowerVat(rate, -amount);
}

bool TKKEGManager::IsMaliyetKalemFaturasi()
{
    const TKalemListesi& all = fat.FGnlKalemler.KlmList();
    // A purchase that has no lines yet counts as one too.
    return IsPurchase(fat) && (all.empty() || std::any_of(all.begin(), all.end(), [](const TGnlKalemPtr& line) {
        return line->StokMevzuat == 2 && IsHizmetKodu(line->STra_KOD);
    }));
}

bool TKKEGManager::IsGetAddKdvReflist(int index)
{
    const TGnlKalem* line = fat.FGnlKalemler.GetYedekKalem(index);
    const bool qualifies = line && IsLimitedExpense(fat, *line);
    if (qualifies)
        lines.try_emplace(index);
    return qualifies;
}

// Makes the entry if there is none, unlike SetKKEGNormalKdv. The VAT has to be set before
// AddAndCheckKalem, which does not compute a line again when it changes later.
void TKKEGManager::AddNormalKDV(int index, double KDVTutar) { lines[index].NormalKDV = KDVTutar; }
void TKKEGManager::SetKKEGNormalKdv(int index, double value)
{
    if (const auto line = lines.find(index); line != lines.end())
        line->second.NormalKDV = value;
}

void TKKEGManager::AddAndCheckKalem(const QString&, double fiyat, int kalemIndex, const TNDSVal& aNdsVal)
{
    const TGnlKalem* const copy = fat.FGnlKalemler.GetYedekKalem(kalemIndex);
    // The index is marked as computed last, so a line turned away by an earlier test can still be
    // computed by a later call. The mark also keeps its VAT from being taken off the document
    // twice.
    if (!copy || !lines.contains(kalemIndex) || !IsGetAddKdvReflist(kalemIndex) || !computed.insert(kalemIndex).second)
        return;
    TKKEGDetails& line = lines[kalemIndex];
    const double quantity = fat.FGnlKalemler.HesMik(*copy);
    line.NormalOTV = quantity * copy->SpecialTaxOfPiece;
    // Stored in the member because the rules below read it; it is replaced for each line, as
    // returned lines may refer to invoices of different dates.
    limits = ExpenseLimitsOf(fat, *copy);
    // Comes before the switch, since Rent and ExpenseShare derive the lost VAT from KKEGKDV.
    line.KKEGKDV = DeductibleVat(limits, *copy, line.NormalKDV, quantity);
    switch (copy->StokMevzuat) {
    case 1: TaxLimit(line, quantity, fiyat); break;
    case 2: CostItem(line, quantity, fiyat); break;
    case 3: Rent(line, quantity, fiyat); break;
    case 4: ExpenseShare(line, quantity, fiyat); break;
    }
    line.KKEGNazimToplam = NazimHesapKullan() && copy->StokMevzuat >= 3 ? line.KKEGKDVsizToplam + line.KKEGFarkKDV : 0;
    line.ProjeKodu = copy->ProjeKodu;
    line.ReferansKodu = copy->ReferansKodu;
    // For kinds 1 and 2 this is the whole VAT, as DeductibleVat gives 0 for them.
    LowerVat(copy->STra_KDV, RoundToDecimals(line.NormalKDV - line.KKEGKDV, aNdsVal[ndstTutar]));
    if (MuhStokBaz())
        AddToAccounts(line, copy->STMUHDKOD);
}

// VAT and special tax of a car are expenses up to a limit a unit. None of the VAT is deducted.
void TKKEGManager::TaxLimit(TKKEGDetails& line, double quantity, double price) const
{
    const double taxes = line.NormalKDV + line.NormalOTV, limit = quantity * limits.carTaxes;
    line.KKEGOTV = -line.NormalOTV;
    // With taxes of 70 and a limit of 50, 20 is not deductible; below the limit it stays 0 and
    // does not turn negative.
    line.KKEGToplam = std::max(taxes - limit, 0.0);
    line.KKEGKDVsizToplam = quantity * price - std::min(taxes, limit);
    line.KKEGGiderToplam = quantity * price;
}

// The taxes of a cost item are part of its cost.
void TKKEGManager::CostItem(TKKEGDetails& line, double quantity, double price) const
{
    line.KKEGOTV = -line.NormalOTV;
    line.KKEGKDVsizToplam = quantity * price;
    line.KKEGGiderToplam = quantity * price + line.NormalOTV + line.NormalKDV;
}

// Rent counts up to a limit a unit.
void TKKEGManager::Rent(TKKEGDetails& line, double quantity, double price) const
{
    const double limit = limits.rent;
    // Below the limit the amounts keep their zeros, and DeductibleVat has left the VAT whole.
    if (price < limit)
        return;
    // Only the excess is lost: a rent of 6000 against 5000 gives 1000 here, and with 200 of lost
    // VAT a total of 1200.
    line.KKEGKDVsizToplam = line.KKEGKDVIndKdvsizToplam = quantity * (price - limit);
    line.KKEGFarkKDV = line.NormalKDV - line.KKEGKDV;
    line.KKEGToplam = line.KKEGKDVsizToplam + line.KKEGFarkKDV;
}

// A fixed share of some expenses never counts.
void TKKEGManager::ExpenseShare(TKKEGDetails& line, double quantity, double price) const
{
    // Two units at 500 with a share of 30 give 300; of 200 VAT, 60 is lost, which makes 360 in
    // total.
    line.KKEGKDVsizToplam = line.KKEGKDVIndKdvsizToplam = quantity * price * limits.share / 100;
    line.KKEGFarkKDV = line.NormalKDV - line.KKEGKDV;
    line.KKEGToplam = line.KKEGKDVsizToplam + line.KKEGFarkKDV;
}

void TKKEGManager::LowerVat(double rate, double amount)
{
    const int decimals = fat.NDSVal[ndstTutar];
    // The row of the rate and the document's total move together, so they keep agreeing. Only what
    // was really taken off is noted in lowered; when no row has the rate, or the rate is 0,
    // nothing changes and nothing is restored later.
    for (TKdvDetay& vat : fat.Ust.KDVDetay.items)
        if (vat.Oran == rate && rate != 0) {
            vat.Tutar = RoundToDecimals(vat.Tutar - amount, decimals);
            fat.Ust.KDV = RoundToDecimals(fat.Ust.KDV - amount, decimals);
            lowered[rate] += amount;
            return;
        }
}

// The stock's ledger detail has eight accounts; the company's parameters say which of them serves for what.
void TKKEGManager::AddToAccounts(const TKKEGDetails& line, int stockDetail)
{
    TSDetay accounts;
    TXQuery q;
    fat.FGnlKalemler.StokDetayOku(q, accounts, stockDetail, fat.Ust.Sube, 0);
    const auto sum = [&](std::map<QString, TKKEGDetails>& byAccount, const char* column) -> TKKEGDetails& {
        const int number = Code(column).toInt();
        // The parameter counts from 0 and the accounts from 1, so 3 selects Sat_Hes_Kod[4]. A
        // number out of range leaves the account empty, and the amount is still summed, under that
        // empty key.
        const QString account = number >= 0 && number <= 7 ? QString(accounts.Sat_Hes_Kod[number + 1]) : QString();
        byAccount[account].StokDetHes = account;
        return byAccount[account];
    };
    // The lost VAT is left out here because it goes to an account of its own in the next sum.
    sum(DictKDVHes, "KKEGKDV").KKEGStokIndToplam += line.KKEGToplam - line.KKEGFarkKDV;
    sum(DictKDVDetHes, "KKEGDETAYKDV").KKEGFarkKDV += line.KKEGFarkKDV;
    sum(DictGiderHes, "KKEGGIDER").KKEGGiderToplam += line.KKEGGiderToplam;
    if (NazimHesapKullan()) {
        sum(DictNazimBorcHes, "KKEGNAZIMBORC").KKEGNazimToplam += line.KKEGNazimToplam;
        sum(DictNazimAlacakHes, "KKEGNAZIMALACAK").KKEGNazimToplam += line.KKEGNazimToplam;
    }
}

const TKKEGDetails& TKKEGManager::Of(int index) const
{
    // Lines without an entry read as zeros, so callers can apply the getters to any line without
    // asking first whether it is limited.
    static const TKKEGDetails none;
    const auto line = lines.find(index);
    return line == lines.end() ? none : line->second;
}

double TKKEGManager::Sum(double TKKEGDetails::*amount) const
{
    double total = 0;
    for (const auto& [index, line] : lines)
        total += line.*amount;
    return total;
}

double TKKEGManager::Sum(double TKKEGDetails::*amount, const QString& project, const QString& reference) const
{
    double total = 0;
    // Codes are compared without surrounding blanks, so padded values still match.
    for (const auto& [index, line] : lines)
        if (line.ProjeKodu.trimmed() == project.trimmed() && line.ReferansKodu.trimmed() == reference.trimmed())
            total += line.*amount;
    return total;
}

QString TKKEGManager::GetNazimMuhKod(QChar Taraf) const
{
    // Empty for any other letter, and also where the accounts come from the stocks.
    return Taraf == 'B' ? OfCompany("KKEGNAZIMBORC") : Taraf == 'A' ? OfCompany("KKEGNAZIMALACAK") : QString();
}

// What the document has of it: its stocks may have lost their mark since.
double TKKEGManager::GetGekapTutar() const { return fat.Ust.GekapTutar - GetGekapAmbTutar(); }

double TKKEGManager::GetGekapAmbTutar() const
{
    double total = 0;
    for (const TGnlKalemPtr& line : fat.FGnlKalemler.YedKlmList())
        total += fat.FGnlKalemler.GetKalemGEKAPAmbTutar(*line);
    return total;
}

QString TKKEGManager::Code(const char* column) const
{
    if (codes.empty()) {
        // This entry keeps the map from being empty, so a missing session or row does not cause a
        // new query on every call. Later changes to the parameters are not seen by this object.
        codes[""];  // read once, also when there is nothing
        TXQuery q;
        if (CurrentSession() && !CurrentSession()->Login().database.empty()
            && q.RecSQL(
                TXQuery::SQLWithNoLock("SELECT * FROM TBLPARAM WHERE SUBE_KODU = " + QString::number(fat.Ust.Sube))))
            for (const char* name : {"KKEGSTOKBAZINDA", "KKEGNAZIMKULLAN", "KKEGKDV", "KKEGGIDER", "KKEGDETAYKDV",
                     "KKEGNAZIMBORC", "KKEGNAZIMALACAK", "GEKAPALISHES", "GEKAPALISAMBALAJHES", "GEKAPALISIADEHES",
                     "GEKAPALISIADEAMBALAJHES", "GEKAPSATISHES", "GEKAPSATISAMBALAJHES", "GEKAPSATISIADEHES",
                     "GEKAPSATISIADEAMBALAJHES"})
                codes[name] = q.FieldByName(name).AsString();
    }
    const auto code = codes.find(column);
    // A column absent from the list above reads as empty, so a new parameter has to be added there
    // as well.
    return code == codes.end() ? QString() : code->second;
}
