/*
 * Turns voucher lines into stock, customer and bank movements. WriteVoucherStock writes the stock
 * lines in one insert and uses the returned keys to attach their serials. Customer and bank lines
 * go through TVoucherMovements: the constructor holds the customers, Add splits a line by its due
 * dates and only collects, and Write stores what was collected and hands the new customer keys
 * back to the lines. Until then it keeps pointers to the caller's lines, so these must not move or
 * go away before Write.
 */
#include "module/banking/rules/vouchers/voucher_movements.h"
#include "module/banking/rules/vouchers/voucher_ledger.h"
#include "module/banking/rules/vouchers/voucher_texts.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/literals.h"
#include "module/invoice/posting/accounts/customer_lists.h"
#include "module/stock/serials/serial_writer.h"

static QString VoucherProject(const TDekotraItem& row)
{
    return NeededSession().State().ProjeUygulamasiVar == 'E' ? row.PROJE_KODU : QString();
}

static QString VoucherSalesperson(const TDekotraItem& row)
{
    return NeededSession().Company().PlasiyerVar == 'E' ? row.PLASIYER : QString();
}

// ---- Stock

namespace {
struct TVoucherPrices {
    double net, gross, foreign;
};

// A line without a quantity has its whole amount as its price, and the sign says which way the value goes.
TVoucherPrices PricesOf(const TDekotraItem& row)
{
    // 100 with VAT of 20 on a quantity of 4 gives 25 net and 30 gross a unit. The test also keeps
    // zero from being the divisor.
    if (row.MIKTAR > 0)
        return {
            row.TUTAR / row.MIKTAR, (row.TUTAR + row.YEDEK3) / row.MIKTAR, (row.DOVTUT + row.KDVDOVIZ) / row.MIKTAR};
    // Only a debit with a quantity of exactly zero gets 1; a credit or a negative quantity gets
    // -1.
    const int sign = row.MIKTAR == 0 && row.IsDebit() ? 1 : -1;
    if (ValueSidesStraight.IsOn())
        return {sign * row.TUTAR, row.TUTAR + row.YEDEK3, sign * row.DOVTUT};
    // With the setting off the net price has the opposite sign and the foreign amount is left as
    // it stands: a debit of 100 gives -100 here and 100 above.
    return {-sign * row.TUTAR, row.TUTAR + row.YEDEK3, row.DOVTUT};
}

std::vector<std::pair<const char*, QString>> VoucherStockRow(const TGenelDekont& line)
{
    const auto text = [](const QString& value) { return value.isEmpty() ? QString("NULL") : SqlValue(value); };
    const TDekotraItem& row = line.DekoTra;
    const TVoucherPrices prices = PricesOf(row);
    // A line without a quantity counts as one unit, and price times quantity is then its amount;
    // with MIKTAR on, it is written with zero.
    const double quantity = row.MIKTAR > 0 ? row.MIKTAR : line.DekontPrm->IsOn("MIKTAR") ? 0 : 1;
    // WriteVoucherStock takes the column names from the first row alone, so the list must have the
    // same columns in the same order for every line. A value that does not apply becomes NULL or
    // zero, not a dropped column.
    return {{"STOK_KODU", text(row.KOD)}, {"STHAR_TARIH", SqlValue(row.TARIH)}, {"STHAR_NF", SqlValue(prices.net)},
        {"STHAR_BF", SqlValue(prices.gross)}, {"STHAR_DOVFIAT", SqlValue(prices.foreign)},
        {"STHAR_HTUR", text(IsValueOnly(line) ? "E" : "D")},
        {"STHAR_GCKOD", text(IsValueOnly(line) || row.IsDebit() ? "G" : "C")}, {"STHAR_GCMIK", SqlValue(quantity)},
        {"STHAR_ACIKLAMA", text(NumberedVoucherText(line, 35).left(35))}, {"DUZELTMETARIHI", SqlValue(Today())},
        {"SUBE_KODU", SqlValue(StockBranchOf(row))}, {"FISNO", text(row.StockDocumentNo())},
        {"STHAR_FTIRSIP", text("Z")}, {"SIRA", SqlValue(row.SIRA_NO)}, {"PROJE_KODU", text(VoucherProject(row))},
        {"PLASIYER_KODU", text(VoucherSalesperson(row))}, {"STHAR_DOVTIP", SqlValue(row.DOVTIP)},
        {"STHAR_KDV", SqlValue(row.KDV_ORAN)}, {"DEPO_KODU", SqlValue(line.Depo_Kodu)},
        {"STHAR_ODEGUN", SqlValue(row.DOVTIP > 0 ? 0 : row.VALORGUN)},
        {"S_YEDEK1", text(line.ReferansVar ? row.REFERANS : QString())}, {"CEVRIM", SqlValue(row.CEVRIM)},
        {"OLCUBR", SqlValue(row.OLCUBR)}, {"ONAYNUM", SqlValue(std::max(line.OnayNum, 0))},
        {"ONAYTIPI", SqlValue(line.OnayNum > 0 ? line.OnayTip : QChar('A'))},
        {"YAPKOD", text(NeededSession().Company().EsnekYap ? row.YAPKOD : QString())}};
}
}

// One statement, so that the totals of the stocks are locked in the order of their keys.
void WriteVoucherStock(std::span<const TGenelDekont> lines)
{
    std::vector<const TGenelDekont*> written;
    QStringList columns, rows;
    for (const TGenelDekont& line : lines) {
        if (KindOf(line.DekoTra) != TVoucherLineKind::Stock)
            continue;
        QStringList values;
        for (const auto& [column, value] : VoucherStockRow(line)) {
            if (written.empty())
                columns += column;
            values += value;
        }
        rows += values.join(',');
        written.push_back(&line);
    }
    if (written.empty())
        return;
    const CachedRows keys(Database().run(Sql("Insert Into STHAR (%1) Values (%2) Returning INCKEYNO",
        SqlPiece{columns.join(',')}, SqlPiece{rows.join("),(")})
                                             .toStdString()));
    QHash<int, TSeriListesi> serials;
    // Keys are matched to lines by position: returned row i must belong to written[i], which
    // counts the stock lines only, not the whole span.
    for (size_t i = 0; i < written.size(); i++)
        if (!written[i]->StokSeriList.empty())
            serials[keys.Integer("INCKEYNO", int(i))] = written[i]->StokSeriList;
    if (NeededSession().Company().SeriTakibi == 'E' && !serials.isEmpty())
        ReplaceLineSerials(serials);
}

// ---- Customers and bank accounts

namespace {
struct TVoucherPart {
    int days;
    double local, foreign;
};

static const TSpecialParam dueSplitInForeign{
    "DEKONT", "DOVIZLIVADEBOL", 44027, "Vouchers in a foreign currency are split by due dates"};

// The plan gives the amounts in one currency; in the other they follow by percent. The last part takes what is left.
std::vector<TVoucherPart> PartsByDueDate(const TGenelDekont& line, double foreignTotal)
{
    const TDekotraItem& row = line.DekoTra;
    const long double localTotal = (long double)row.TUTAR + row.YEDEK3;
    const bool inForeign = row.DOVTL == "D" && dueSplitInForeign.IsOn();
    const TNDSVal decimals = GetNDSVal({11, 2});
    std::vector<TVoucherPart> parts;
    long double localLeft = localTotal, foreignLeft = foreignTotal;
    // The last due date stays out of the loop, and writing i + 1 keeps an empty plan from wrapping
    // the unsigned size. A total of 100 planned as three times 33.33 gives 33.33, 33.33 and a
    // remainder of 33.34.
    for (size_t i = 0; i + 1 < line.VadelerList.size(); i++) {
        const TVoucherDueDate& due = line.VadelerList[i];
        const long double share = (long double)due.Percent / 100;
        parts.push_back({due.Days, RoundToDecimals(inForeign ? localTotal * share : due.Amount, decimals[ndstTutar]),
            RoundToDecimals(inForeign ? due.Amount : foreignTotal * share, decimals[ndstDovTutar])});
        // The rounded amounts are subtracted, not the exact shares, so the parts add up to the
        // total in both currencies.
        localLeft -= parts.back().local;
        foreignLeft -= parts.back().foreign;
    }
    // Without a plan the single part takes the whole amount and the days of the line itself.
    const int lastDays = line.VadelerList.empty() ? row.VALORGUN : line.VadelerList.back().Days;
    parts.push_back({lastDays, double(localLeft), double(foreignLeft)});
    return parts;
}

QDateTime VoucherDueDate(const TDekotraItem& row, int days)
{
    // Days count from VALORTRH, or from TARIH when that is a zero date.
    return (IsZeroDate(row.VALORTRH) ? row.TARIH : row.VALORTRH).addDays(days);
}
}

TVoucherMovements::TVoucherMovements(std::span<const TGenelDekont> lines)
{
    if (const QStringList codes = VoucherCodes(lines, TVoucherLineKind::Customer); !codes.isEmpty())
        HoldOpenCustomers(codes);
}

void TVoucherMovements::Add(TGenelDekont& line)
{
    if (KindOf(line.DekoTra) == TVoucherLineKind::Customer)
        AddCustomer(line);
    else if (KindOf(line.DekoTra) == TVoucherLineKind::Bank)
        AddBank(line);
}

void TVoucherMovements::AddCustomer(TGenelDekont& line)
{
    const TDekotraItem& row = line.DekoTra;
    TCariHareketRecord movement;
    movement.CARI_KOD = row.KOD;
    movement.TARIH = row.TARIH;
    movement.BELGE_NO = row.DocumentNo();
    movement.ACIKLAMA = VoucherMovementText(line, TVoucherText::CustomerMovement);
    movement.HAREKET_TURU = 'K';
    movement.SUBE_KODU = BranchOf(row);
    movement.MIKTAR = row.MIKTAR;
    movement.PLASIYER_KODU = VoucherSalesperson(row);
    movement.PROJE_KODU = VoucherProject(row);
    movement.ENT_REF_KEY = line.enrefkey;
    if (NeededSession().Company().Crapkod == 'E') {
        movement.RAPOR_KODU = row.CRAPKOD.isEmpty() ? QChar(' ') : row.CRAPKOD[0];
        movement.RAPOR_KODU2 = row.RAPOR_KODU2;
    }
    if (line.OnayNum > 0) {
        movement.ONAYTIPI = line.OnayTip;
        movement.ONAYNUM = line.OnayNum;
    }
    // A line without a currency of its own takes the one in ydtip, if there is a rate above zero
    // to divide by. 1000 with VAT of 200 at a rate of 40 gives 30.
    const bool converted = row.DOVTIP == 0 && line.ydtip > 0 && line.ydkur > 0;
    movement.DOVIZ_TURU = converted ? line.ydtip : row.DOVTIP;
    const double foreign = converted
        ? RoundToDecimals(((long double)row.TUTAR + row.YEDEK3) / line.ydkur, GetNDSVal({11, 2})[ndstDovTutar])
        : row.DOVTUT + row.KDVDOVIZ;
    // One record is reused for all parts; only amounts, days and due date change. The side is the
    // same each time, so the other side keeps its initial value.
    for (const TVoucherPart& part : PartsByDueDate(line, foreign)) {
        (row.IsDebit() ? movement.BORC : movement.ALACAK) = part.local;
        movement.DOVIZ_TUTAR = part.foreign;
        movement.ODEME_GUNU = part.days;
        movement.VADE_TARIHI = VoucherDueDate(row, part.days);
        customers.push_back(movement);
        // Pushed once for each movement, so that owners and customers stay equally long; Write
        // needs this to give each key to its line.
        owners.push_back(&line);
    }
}

void TVoucherMovements::AddBank(const TGenelDekont& line)
{
    const TDekotraItem& row = line.DekoTra;
    TBankaHareketRecord movement;
    movement.KORHESKODU = row.KOD;
    movement.HARTURU = 4;
    movement.TARIH = movement.EFFEKTIFTARIH = row.TARIH;
    movement.BA = row.IsDebit() ? 'B' : 'A';
    movement.PLASIYERKODU = VoucherSalesperson(row);
    movement.PROJEKODU = VoucherProject(row);
    movement.ENTEGREFKEY = line.enrefkey;
    movement.DOVIZTIPI = row.DOVTIP;
    movement.ACIKLAMA = VoucherMovementText(line, TVoucherText::BankMovement);
    movement.BELGENO = row.DocumentNo();
    movement.YEDEK15 = line.BnkYedek15;
    if (line.OnayNum > 0) {
        movement.ONAYTIPI = line.OnayTip;
        movement.ONAYNUM = line.OnayNum;
    }
    for (const TVoucherPart& part : PartsByDueDate(line, row.DOVTUT + row.KDVDOVIZ)) {
        movement.TUTAR = part.local;
        movement.DOVIZTUTAR = part.foreign;
        movement.VADETARIH = VoucherDueDate(row, part.days);
        // Grouped by branch because the call that stores them takes one branch for all its
        // movements.
        banks[BranchOf(row)].push_back(movement);
    }
}

void TVoucherMovements::Write()
{
    // The exchange empties the members, so a second Write does not store the same movements again.
    // Keys must come back in the order of the movements: a line with three due dates takes three
    // of them in turn.
    const QList<int> keys = CariHareketleriEkle(std::exchange(customers, {}));
    for (qsizetype i = 0; TGenelDekont * line : std::exchange(owners, {}))
        line->IncKeynoList += keys[i++];
    for (auto& [branch, movements] : std::exchange(banks, {}))
        BankaHareketleriKaydet(movements, {.Sube = branch});
}
