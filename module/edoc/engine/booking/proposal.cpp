#include "module/edoc/engine/booking/proposal.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/core/settings/param_rows.h"
#include "module/edoc/engine/incoming/matching.h"
#include "module/edoc/engine/records/rows.h"
#include "module/edoc/rules/codes/special_tax.h"
#include "module/invoice/posting/ledger/accounts.h"

namespace {
class TProposedLines {  // the steps share the document's currency and rate
public:
    TProposedLines(const CachedRows& header, const QString& number);
    void EFaturaBaslikSatiri(const CachedRows& header, int dueDays);
    void KdvSatirlari();
    void DigerVergiSatirlari();
    void DengeSatiri();
    std::vector<TFaturaDekoTraItem> Lines;
private:
    struct TTax {
        QString code;
        double base, amount, percent;
        bool withheld;
        bool IsVat() const { return code.toInt() == 15; }
    };
    std::vector<double> BasesOfVat() const;
    TFaturaDekoTraItem& AddLine(const char* kind, const char* side);
    TFaturaDekoTraItem& AddLedgerLine(long double amount, const QString& account = {});
    void SetAmount(TFaturaDekoTraItem& line, long double amount) const;
    static QString VatAccount(double percent);
    static QString AccommodationTaxAccount();

    const QString number;
    const int currency;
    const double rate;
    const TNDSVal decimals = GetNDSVal({11, 2});
    std::vector<TTax> taxes;
};

QString AccountName(const QString& account)
{
    return account.isEmpty() ? QString()
                             : edoc::Read("select hs_adi from muplan where hesap_kodu = $1", {account}).Text("hs_adi");
}

TProposedLines::TProposedLines(const CachedRows& header, const QString& officialNumber)
    : number(officialNumber), currency(header.Integer("doviztip")),
      rate(header.Float("f_yedek2") == 0 ? 1 : header.Float("f_yedek2"))
{
    const CachedRows rows = edoc::Read(
        "select taxtypecode, taxableamount, taxamount, taxpercent, exists (select 1 from tblefatozelkod"
        " where tip = 4 and cast(kod as varchar(10)) = taxtypecode) tevkifat"
        " from tblefatmastax where efatmasinc = $1 order by inckeyno",
        {header.Integer("inckeyno")});
    for (int row = 0; row < rows.RowCount(); row++)
        taxes.push_back({rows.Text("taxtypecode", row), rows.Float("taxableamount", row), rows.Float("taxamount", row),
            rows.Float("taxpercent", row), rows.Text("tevkifat", row) == "t"});
}

TFaturaDekoTraItem& TProposedLines::AddLine(const char* kind, const char* side)
{
    TFaturaDekoTraItem& line = Lines.emplace_back();
    line.FISNO = number;
    line.C_M = kind;
    line.B_A = side;
    return line;
}

void TProposedLines::SetAmount(TFaturaDekoTraItem& line, long double amount) const
{
    line.DOVTL = currency ? "D" : "T";
    const bool foreign = currency > 0 && rate > 0;
    if (foreign)
        line.DOVTUT = RoundToDecimals(amount, decimals[ndstDovTutar]);
    line.TUTAR = RoundToDecimals(foreign ? amount * rate : amount, decimals[ndstTutar]);
}

TFaturaDekoTraItem& TProposedLines::AddLedgerLine(long double amount, const QString& account)
{
    TFaturaDekoTraItem& line = AddLine("M", "B");
    SetAmount(line, amount);
    line.KOD = account;
    line.HesapAdi = AccountName(account);
    return line;
}

void TProposedLines::EFaturaBaslikSatiri(const CachedRows& header, int dueDays)
{
    TFaturaDekoTraItem& line = AddLine("C", "A");
    SetAmount(line, header.Float("geneltoplam"));
    if (currency)
        line.DOVTUT = header.Float("doviztutar");
    QString taxNumber = header.Text("cari_verginumarasi");
    if (taxNumber.isEmpty())
        taxNumber = header.Text("cari_tckimlikno");
    line.KOD = taxNumber.isEmpty() ? QString() : FindCustomerByTaxNumber(taxNumber);
    const CachedRows card = edoc::Read(
        "select cari_isim, plasiyer_kodu, vade_gunu from casabit where cari_kod = $1", {line.KOD});
    line.HesapAdi = card.Text("cari_isim");
    line.VALORGUN = dueDays ? dueDays : card.Integer("vade_gunu");
    if (NeededSession().Company().PlasiyerVar == 'E')
        line.PLASIYER = card.Text("plasiyer_kodu");
}

// The special consumption tax stands in the bases of VAT. Each rate gives up its share, the last one what is left.
std::vector<double> TProposedLines::BasesOfVat() const
{
    long double consumptionTax = 0, allBases = 0;
    std::vector<double> bases;
    for (const TTax& tax : taxes) {
        if (SpecialTaxCodes.contains(tax.code))
            consumptionTax += tax.amount;
        if (tax.IsVat()) {
            allBases += tax.base;
            bases.push_back(tax.base);
        }
    }
    long double left = consumptionTax;
    for (size_t i = 0; i < bases.size() && consumptionTax != 0; i++) {
        const bool last = i + 1 == bases.size();
        const double share = last ? double(left)
            : allBases == 0       ? 0
                                  : RoundToDecimals(consumptionTax * bases[i] / allBases, decimals[ndstTutar]);
        bases[i] -= share;
        left -= share;
    }
    return bases;
}

// Of several equal rates of the company the last one counts.
QString TProposedLines::VatAccount(double percent)
{
    const TFatura_entegre& company = NeededSession().Company().Ent_F;
    for (int place = 7; place > 0; place--)
        if (int(percent) == company.VATRatio[place])
            return company.DiscountedVATAccCode[place].trimmed();
    return {};
}

void TProposedLines::KdvSatirlari()
{
    const std::vector<double> bases = BasesOfVat();
    auto base = bases.begin();
    for (const TTax& tax : taxes) {
        if (!tax.IsVat())
            continue;
        TFaturaDekoTraItem& expense = AddLedgerLine(*base++);
        expense.INDKDV = expense.YEDEK1 = "E";
        AddLedgerLine(tax.amount, VatAccount(tax.percent)).INDKDV = "E";
    }
}

QString TProposedLines::AccommodationTaxAccount()
{
    static constexpr int kinds[] = {0, 3, 4, 140};  // which additional cost of a purchase it is booked as
    const int choice = GetCachedParamQuery(PRM_AFATURA)->Integer("KONAKLAMA");
    QString account;
    if (choice >= 1 && choice <= 3)
        GetMaliyetKodu(kinds[choice], 'G', true, account);
    return account;
}

void TProposedLines::DigerVergiSatirlari()
{
    for (const TTax& tax : taxes)
        if (!tax.IsVat())
            AddLedgerLine(
                tax.withheld ? -tax.amount : tax.amount, tax.code == "0059" ? AccommodationTaxAccount() : QString())
                .YEDEK1 = "E";
}

// Only where debit exceeds credit: otherwise something is missing that the user must find.
void TProposedLines::DengeSatiri()
{
    long double debit = 0, credit = 0, foreignDebit = 0, foreignCredit = 0;
    for (const TFaturaDekoTraItem& line : Lines) {
        (line.IsDebit() ? debit : credit) += line.TUTAR;
        (line.IsDebit() ? foreignDebit : foreignCredit) += line.DOVTUT;
    }
    if (std::abs(debit) - std::abs(credit) < 0.0001)
        return;
    const bool toCredit = debit > credit;
    TFaturaDekoTraItem& line = AddLine("M", toCredit ? "A" : "B");
    SetAmount(line, 0);
    const int sign = toCredit ? 1 : -1;
    line.TUTAR = RoundToDecimals(sign * (debit - credit), decimals[ndstTutar]);
    if (currency > 0)
        line.DOVTUT = RoundToDecimals(sign * (foreignDebit - foreignCredit), decimals[ndstDovTutar]);
    line.YEDEK1 = "E";
}
}

TVoucherProposal EFaturadanSatirlariOlustur(int headerKey, int dueDays)
{
    const CachedRows header = edoc::Read(
        "select m.*, e.gib_fatirs_no gibno from tblefatmas m left join tblefatura e on e.inckeyno = m.efatinckeyno"
        " where m.inckeyno = $1",
        {headerKey});
    if (!header.Found())
        return {};
    TProposedLines proposed(header, header.Text("gibno"));
    proposed.EFaturaBaslikSatiri(header, dueDays);
    proposed.KdvSatirlari();
    proposed.DigerVergiSatirlari();
    proposed.DengeSatiri();
    return {header.Integer("efatinckeyno"), header.Text("gibno"), header.Date("tarih"), header.Integer("doviztip"),
        std::move(proposed.Lines)};
}
