/*
 * Makes the debit and credit sides of a voucher equal before it is written. AddBalancingLine
 * measures the difference and looks at the source of the first line: for cash postings the whole
 * difference becomes the line of the cash register, whatever its size. For others it counts as
 * rounding, and BalanceVoucher adds it to an existing line or to a line of its own, up to the
 * limit in the company's rule. A larger difference is raised as a warning.
 */
#include "module/invoice/posting/ledger/voucher_balance.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/core/settings/param_rows.h"
#include "module/invoice/posting/ledger/accounts.h"
#include "platform/base/errors.h"
#include <QRegularExpression>

TDengeKurali ReadBalanceRule()
{
    const auto ledger = GetCachedParamQuery(PRM_MUHASEBE);
    TDengeKurali rule{ledger->Text("YUVHESAPKODU"), ledger->Text("AYUVHESAPKODU"), ledger->Float("MAXYUVTUT"),
        ledger->Integer("YUVYONTEM") != 0, {}};
    // Blank masks are skipped and the rest keep their order, which is the order of preference in
    // LineFor.
    for (int n = 1; n <= 10; n++)
        if (const QString mask = ledger->Text("YUVHESMASKE" + QString::number(n)).trimmed(); !mask.isEmpty())
            rule.Maskeler += mask;
    return rule;
}

double VoucherDifference(const std::vector<TFisSatiri>& Satirlar, int Ondalik, double* Doviz)
{
    // Rounded once, after the sum, so that small errors of the lines do not add up. Debit counts
    // as plus: debit 100 against credits of 60 and 39.99 gives 0.01.
    long double local = 0, foreign = 0;
    for (const TFisSatiri& line : Satirlar) {
        local += line.Borc ? line.Kayit.Tutar : -line.Kayit.Tutar;
        foreign += line.Borc ? line.Kayit.DovTut : -line.Kayit.DovTut;
    }
    if (Doviz)
        *Doviz = RoundToDecimals(foreign, Ondalik);
    return RoundToDecimals(local, Ondalik);
}

static bool Fits(const QString& mask, const QString& account)
{
    // Here _ stands for one character and % for any number of them. Escaping comes first, so that
    // a dot in the mask stays a dot: 689_01% becomes 689.01.* and fits 689-01-005.
    QString pattern = QRegularExpression::escape(mask);
    pattern.replace("_", ".").replace("\\%", ".*").replace("%", ".*");
    return QRegularExpression(QRegularExpression::anchoredPattern(pattern)).match(account).hasMatch();
}

static TFisSatiri* LineFor(std::vector<TFisSatiri>& lines, const QStringList& masks, bool debit)
{
    const auto find = [&](const auto& wanted) {
        const auto found = std::ranges::find_if(
            lines, [&](const TFisSatiri& line) { return line.Borc == debit && wanted(line.Kayit.Kod); });
        return found == lines.end() ? nullptr : &*found;
    };
    // The order of the masks decides before that of the lines. If none fits, the first line of the
    // side is taken; null means the side has no line. The pointer holds until the vector grows.
    for (const QString& mask : masks)
        if (TFisSatiri* line = find([&](const QString& account) { return Fits(mask, account); }))
            return line;
    return find([](const QString&) { return true; });
}

TDenge BalanceVoucher(std::vector<TFisSatiri>& Satirlar, const TDengeKurali& Kural, int Ondalik)
{
    const double difference = VoucherDifference(Satirlar, Ondalik), amount = std::fabs(difference);
    if (difference == 0)
        return TDenge::Denk;
    // A difference equal to the limit is still balanced. Above it the lines stay untouched, and
    // the caller decides what to do.
    if (amount > RoundToDecimals(Kural.EnCok, Ondalik))
        return TDenge::FarkBuyuk;
    // Debit 100 against credit 99.99 leaves 0.01, so the credit side gets the cent.
    const bool debit = difference < 0;  // the side that lacks it
    if (Kural.SatiraEkle) {
        TFisSatiri* line = LineFor(Satirlar, Kural.Maskeler, debit);
        if (!line)
            RaiseWarning(GetModuleMessageText(1869, 12));
        line->Kayit.Tutar = RoundToDecimals((long double)line->Kayit.Tutar + amount, Ondalik);
        return TDenge::Denklesti;
    }
    const QString account = debit ? Kural.BorcHesabi : Kural.AlacakHesabi;
    if (account.isEmpty())
        RaiseWarning(GetModuleMessageText(1868, 12));
    // Copied from the first line for its date, key and other details. Amounts and currency are
    // then cleared, as rounding concerns the local amount alone.
    TFisSatiri line = Satirlar.front();
    line.Borc = debit;
    line.Yuvarlama = true;
    line.Kayit.Kod = account;
    GetAccountName(line.Kayit.Kod, line.HesapIsmi);
    line.Kayit.Aciklama = line.HesapIsmi;
    line.Kayit.Tutar = amount;
    line.Kayit.Miktar = line.Kayit.DovTut = line.FirmaDovTut = 0;
    line.Kayit.Doviz_Tipi = 0;
    line.FirmaDovTip = 0;
    line.Kayit.yedek1.clear();
    Satirlar.push_back(std::move(line));
    return TDenge::Denklesti;
}

static const TSpecialParam cashNamesParts{
    "ENTEGRE", "KASAACIKLAMADETAY", 43749, "Cash postings name the VAT, exchange difference and withheld"};

// What the cash was paid for besides, where the company wants to read it.
static QString PartsOfCash(const std::vector<TFisSatiri>& lines)
{
    // Starts with a space because it is appended to a text: " KDVSI, STOPAJ".
    QString parts;
    if (cashNamesParts.IsOn())
        for (const char* part : {"KDVSI", "KUR FARKI", "STOPAJ", "SSDF"})
            if (std::ranges::any_of(lines, [&](const TFisSatiri& line) { return line.Kayit.Aciklama.contains(part); }))
                parts += QString(parts.isEmpty() ? " " : ", ") + part;
    return parts;
}

static void AddCashRegister(
    std::vector<TFisSatiri>& lines, double difference, double foreign, TKorvanBaseDbConnection& ledger)
{
    // A reference into the vector: it must not be used after the push_back below, which may move
    // the lines.
    const Enteg_rec& first = lines.front().Kayit;
    const QString branch =
        first.Sube_Kodu.isEmpty() ? QString::number(NeededSession().Branch()) : QString(first.Sube_Kodu);
    const CachedRows cash(ledger.run("select muh_kod, doviztipi from tblkasamas where ksmas_kod=$1 and sube_kodu=$2",
        {first.Ks_Kod.toStdString(), branch.toStdString()}));
    // Covers both a register that is not found in this branch and one without an account.
    if (cash.Text("MUH_KOD").isEmpty())
        RaiseWarning(GetModuleMessageText(-6315).replace("%s", first.Ks_Kod));
    TFisSatiri line = lines.front();
    line.Kayit.Kod = cash.Text("MUH_KOD");
    line.Kayit.Aciklama = GetModuleMessageText(first.MGecDK == "KB" ? 1201 : 1202, 13) + PartsOfCash(lines);
    // Borc carries the side, so the amounts go in without a sign.
    line.Kayit.Tutar = std::fabs(difference);
    line.Kayit.Miktar = 0;
    // A register without a currency of its own keeps that of the first line.
    if (const int own = cash.Integer("DOVIZTIPI"))
        line.Kayit.Doviz_Tipi = uint8_t(own);
    line.Kayit.DovTut = std::fabs(foreign);
    line.Borc = difference < 0;
    lines.push_back(std::move(line));
}

void AddBalancingLine(std::vector<TFisSatiri>& lines, TKorvanBaseDbConnection& ledger)
{
    const int decimals = GetNDSVal()[ndstTutar];
    double foreign = 0;
    const double difference = VoucherDifference(lines, decimals, &foreign);
    // An empty voucher also ends here, which is why front() can be used below.
    if (difference == 0)
        return;
    if (lines.front().Kayit.MGecDK.startsWith('K'))
        AddCashRegister(lines, difference, foreign, ledger);
    else if (BalanceVoucher(lines, ReadBalanceRule(), decimals) == TDenge::FarkBuyuk)
        RaiseWarning(GetModuleMessageText(-6316).replace(
            "%s", FormatAmount(std::fabs(difference), {.decimals = decimals, .fixed = true})));
}
