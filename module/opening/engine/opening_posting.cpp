/*
 * Writes what an opening voucher brings into stock, customer accounts, banks, cash and ledger, and
 * takes it back again. Goods and cash are copied by SQL from the stored lines in tblacilistra, the
 * rest comes from the lines in memory, so the voucher must be checked and stored before
 * WriteOpeningMovements. RemoveOpeningMovements finds the rows again by the document's number and
 * by a key made of branch and voucher number, so neither may be formed differently later. No
 * transaction is opened here; what has to stand or fall together is up to the caller.
 */
#include "module/opening/engine/opening_posting.h"
#include "module/banking/rules/accounts/bank_movement.h"
#include "module/banking/rules/accounts/taking_back.h"
#include "module/banking/rules/vouchers/voucher_deletion.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/settings/number_settings.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/links/moved_costs.h"
#include "module/invoice/lines/stock_reads.h"
#include "module/invoice/params/param_record.h"
#include "module/invoice/posting/accounts/customer_lists.h"
#include "module/invoice/posting/ledger/ledger_provider.h"
#include "module/invoice/posting/ledger/provider_factory.h"
#include "module/invoice/posting/posting_key.h"
#include "module/invoice/posting/save/stock_locks.h"
#include "module/stock/balance.h"
#include "module/stock/serials/serial_writer.h"
#include "platform/base/errors.h"
#include <map>

QString OpeningDocumentNo(int FisNo) { return QString("ACILIS-%1").arg(FisNo); }

// All that a voucher writes carries it, but for stock movements: they have the document's number.
static QString OpeningKey(int number)
{
    // Fixed widths, padded with zeros: branch 3 and voucher 42 give the prefix, then 00003, then
    // 000000042. So no two pairs of branch and number run into the same key.
    return QString("%1%2%3")
        .arg(OpeningKeys)
        .arg(NeededSession().Branch(), 5, 10, QChar('0'))
        .arg(number, 9, 10, QChar('0'));
}

static SqlPiece OpeningStockRows(int number)
{
    return {Sql("SUBE_KODU = %1 And STHAR_FTIRSIP = 'Z' And FISNO = %2 And STHAR_HTUR = 'A'", NeededSession().Branch(),
        OpeningDocumentNo(number))};
}

static SqlPiece OpeningRowsOf(const char* column, int number)
{
    // The column is given as a piece of SQL because it is a name and not a value; the tables spell
    // it differently.
    return {Sql("%1 = %2 And SUBE_KODU = %3", SqlPiece{column}, OpeningKey(number), NeededSession().Branch())};
}

// ---- Movements

// One statement takes the totals of the stocks in the order of their keys.
static void WriteOpeningStock(const TOpeningVoucher& voucher)
{
    // The new keys come back with the number of the line, which is how the serial numbers below
    // find their movement.
    const CachedRows rows(Database().run(
        Sql("insert into tblsthar (sube_kodu, fisno, sthar_ftirsip, sthar_htur, sthar_gckod, sthar_tarih, sira,"
            " stok_kodu, depo_kodu, yapkod, sthar_gcmik, sthar_nf, sthar_bf, sthar_aciklama, olcubr, onaytipi)"
            " select sube_kodu, %1, 'Z', 'A', 'G', %2, sira, kod, depo_kodu, yapkod, miktar, maliyet, maliyet,"
            " left(coalesce(aciklama, %3), 35), 1, 'A'"
            " from tblacilistra where sube_kodu = %4 and fisno = %5 and tur = 'S' order by sira"
            " returning inckeyno, sira",
            OpeningDocumentNo(voucher.FisNo), voucher.Tarih, voucher.Aciklama, NeededSession().Branch(), voucher.FisNo)
            .toStdString()));
    QHash<int, TSeriListesi> serials;
    for (int i = 0; i < rows.RowCount(); i++) {
        // SIRA counts from 1, the vector from 0. The stored numbers therefore have to follow the
        // order of the lines in memory.
        const TOpeningLine& line = *voucher.Kalemler[okStocks][size_t(rows.Integer("SIRA", i)) - 1];
        if (!line.SeriNo.isEmpty())
            serials[rows.Integer("INCKEYNO", i)] = {{.SeriNo = line.SeriNo, .Miktar = line.Miktar, .SKT = line.SKT}};
    }
    ReplaceLineSerials(serials);
    // After the insertion, as the condition has to find the new rows.
    LetCostsFollow(OpeningStockRows(voucher.FisNo).text);
}

static void WriteOpeningCustomers(const TOpeningVoucher& voucher)
{
    std::vector<TCariHareketRecord> movements;
    QStringList codes;
    for (const auto& line : voucher.Kalemler[okCustomers]) {
        TCariHareketRecord movement;
        movement.CARI_KOD = line->Kod;
        movement.TARIH = voucher.Tarih;
        // Without a due date the day of the voucher counts. A due date before that day is kept,
        // but its number of days becomes 0 and not negative.
        movement.VADE_TARIHI = IsZeroDate(line->Vade) ? voucher.Tarih : line->Vade;
        movement.ODEME_GUNU = std::max(int(voucher.Tarih.daysTo(movement.VADE_TARIHI)), 0);
        movement.BELGE_NO = line->BelgeNo.isEmpty() ? OpeningDocumentNo(voucher.FisNo) : line->BelgeNo;
        movement.ACIKLAMA = line->Aciklama.isEmpty() ? voucher.Aciklama : line->Aciklama;
        movement.HAREKET_TURU = 'A';
        movement.SUBE_KODU = NeededSession().Branch();
        movement.ENT_REF_KEY = OpeningKey(voucher.FisNo);
        (line->Tutar > 0 ? movement.BORC : movement.ALACAK) = std::abs(line->Tutar);
        movement.DOVIZ_TURU = line->DovizTipi;
        // One of the two amounts is 0 in a checked line, so the sum is the one that was entered,
        // without a sign.
        movement.DOVIZ_TUTAR = line->DovizTipi ? line->Borc + line->Alacak : 0;
        movements.push_back(movement);
        codes += line->Kod;
    }
    // A page without customers has nobody to hold and nothing to write.
    if (codes.isEmpty())
        return;
    codes.removeDuplicates();
    HoldOpenCustomers(codes);
    CariHareketleriEkle(std::move(movements));
}

static void WriteOpeningBanks(const TOpeningVoucher& voucher)
{
    std::vector<TBankaHareketRecord> movements;
    for (const auto& line : voucher.Kalemler[okBanks]) {
        TBankaHareketRecord movement;
        movement.KORHESKODU = line->Kod;
        movement.TARIH = movement.EFFEKTIFTARIH = movement.VADETARIH = voucher.Tarih;
        // The sign of Tutar picks the side, debit or credit; the amounts themselves are written
        // without a sign.
        movement.BA = line->Tutar > 0 ? 'B' : 'A';
        movement.ENTEGREFKEY = OpeningKey(voucher.FisNo);
        movement.TUTAR = std::abs(line->Tutar);
        movement.DOVIZTIPI = line->DovizTipi;
        movement.KUR = line->Kur;
        movement.DOVIZTUTAR = line->DovizTipi ? line->Borc + line->Alacak : 0;
        movement.ACIKLAMA = line->Aciklama.isEmpty() ? voucher.Aciklama : line->Aciklama;
        movement.BELGENO = OpeningDocumentNo(voucher.FisNo);
        movements.push_back(movement);
    }
    BankaHareketleriKaydet(movements);
}

static void WriteOpeningCash(const TOpeningVoucher& voucher)
{
    // All rows are receipts, and the foreign amount is taken from borc alone: the check refuses a
    // cash register with a credit. Rate and foreign amount stay null in lira, and an empty counter
    // account becomes null as well.
    Database().run(
        Sql("insert into tblkasa (sube_kodu, ksmas_kod, tarih, fisno, io, tip, cari_muh, kod, aciklama, tutar, kur,"
            " doviztut, kull_id, kaynak, entegrefkey, gecerli, onaytipi, kayityapankul, kayittarihi)"
            " select sube_kodu, kod, %1, %2, 'G', 'M', 'M', nullif(%3, ''), coalesce(aciklama, %4), tutar,"
            " case when doviztipi > 0 then kur end, case when doviztipi > 0 then borc end, %5, 0, %6, 'E', 'A', %7,"
            " localtimestamp from tblacilistra where sube_kodu = %8 and fisno = %9 and tur = 'K' order by sira",
            voucher.Tarih, OpeningDocumentNo(voucher.FisNo), voucher.KarsiHesap, voucher.Aciklama,
            NeededSession().User(), OpeningKey(voucher.FisNo), NeededSession().State().KorvanUserName.left(12),
            NeededSession().Branch(), voucher.FisNo)
            .toStdString());
}

// ---- Ledger

namespace {
// Totals of one ledger line. They are added up in long double and turned into double only when the
// line is handed over.
struct TOpeningSum {
    long double local = 0, foreign = 0, quantity = 0;
};
}

// One line for each account, side and currency, each side with its own counter line: so every currency adds up to
// nothing, and no line in lira takes a share of a foreign amount.
static void WriteOpeningLedger(const TOpeningVoucher& voucher)
{
    if (NeededSession().Company().MhHesEnt != 'E')
        return;
    std::map<std::tuple<int, bool, bool, QString>, TOpeningSum> sums;  // currency, counter line, credit, account
    for (const TOpeningLines& lines : voucher.Kalemler)
        for (const auto& line : lines)
            for (const bool counter : {false, true}) {
                // The counter line takes the opposite side. A debit of 300 adds 300 to the debit
                // of its account and -300 to the credit of the counter account, under the same
                // currency.
                TOpeningSum& sum = sums[{line->DovizTipi, counter, (line->Tutar < 0) != counter,
                    counter ? voucher.KarsiHesap : line->Hesap}];
                sum.local += counter ? -line->Tutar : line->Tutar;
                // Added without a sign on both sides; the side shows in the sign of local.
                sum.foreign += line->DovizTipi ? line->Borc + line->Alacak : 0;
                // The quantity belongs to the line's own account, not to the counter line.
                sum.quantity += counter ? 0 : line->Miktar;
            }
    const auto ledger = createARProvider();
    Enteg_rec record;
    InitPostingRecord(record);
    record.KayitTipi = ktYeni;
    record.MGecDK = "DD";
    record.Tarih = record.EvrakTarihi = voucher.Tarih;
    record.Aciklama = voucher.Aciklama + ' ' + OpeningDocumentNo(voucher.FisNo);
    record.EntegrefKey = OpeningKey(voucher.FisNo);
    // Only these fields change from line to line; day, text and key were set once above and hold
    // for the whole posting.
    for (const auto& [key, sum] : sums) {
        record.Doviz_Tipi = uint8_t(std::get<0>(key));
        record.Kod = std::get<3>(key);
        record.Tutar = double(sum.local);
        record.DovTut = double(sum.foreign);
        record.Miktar = double(sum.quantity);
        ledger->AddToAccList(record);
    }
    // Once, after all lines were added, so that they are processed together as one posting.
    ledger->ProcessNewRecord(QString::number(NeededSession().Branch()));
}

// Needs lines that passed the check, since the sign of Tutar decides the side everywhere. Pages
// without lines simply add nothing.
void WriteOpeningMovements(const TOpeningVoucher& voucher)
{
    WriteOpeningStock(voucher);
    WriteOpeningCustomers(voucher);
    WriteOpeningBanks(voucher);
    WriteOpeningCash(voucher);
    WriteOpeningLedger(voucher);
}

// ---- Taking back

// Warehouses that stop an invoice before it takes more than there is do so here.
static void NeedGoodsLeft(const TOpeningVoucher& voucher)
{
    const PARAM sales = GetFatParam(afSFat);
    // The balance is checked only if all three settings ask for it; otherwise goods may be taken
    // back even if they are used up.
    if (sales.EKSI_BAKIYE_GOSTERIM != 'E' || sales.EKSIDE_CIKMA != 'E' || NeededSession().Company().LocalDepo == 'H')
        return;
    const int branch = NeededSession().Branch();
    TXQuery q;
    // The setting of a warehouse is read once, however many lines name it.
    std::map<int, bool> stops;
    // Lines of the same stock, variant and warehouse are added up, because they all leave
    // together: two lines of 5 need a balance of 10.
    std::map<std::tuple<QString, QString, int>, long double> leaving;
    for (const auto& line : voucher.Kalemler[okStocks]) {
        const auto [warehouse, isNew] = stops.try_emplace(line->Depo);
        if (isNew)
            warehouse->second = IsDepoEksiBakiyeE(line->Depo, q, branch);
        if (warehouse->second)
            leaving[{line->Kod, line->YapKod, line->Depo}] += line->Miktar;
    }
    std::vector<TBakiyeSorgusu> questions;
    for (const auto& [item, quantity] : leaving)
        questions.push_back({.StokKod = std::get<0>(item),
            .YapKod = std::get<1>(item),
            .SubeKod = branch,
            .DepoKod = std::get<2>(item),
            .StokAyirma = true});
    // The balances are matched to leaving by position. This works because the questions were made
    // in the order of the map, which has not changed since.
    const std::vector<double> balances = StokBakiyeleriGetir(q, questions);
    QStringList missing;
    // A balance of 7 with 10 leaving gives -3 and is refused. Rounding keeps a tiny remainder of
    // the subtraction from counting as a shortage.
    for (size_t i = 0; const auto& [item, quantity] : leaving)
        if (RoundToDecimals(balances[i++] - quantity, GetNDSVal()[ndstMiktar]) < 0)
            missing += std::get<0>(item);
    // Names at most ten stocks, and dots if there are more. The warning leaves
    // RemoveOpeningMovements before it has deleted anything.
    if (!missing.isEmpty())
        RaiseWarning(Msg(34820, "Later documents have used these goods;") + ' '
            + missing.first(std::min(missing.size(), qsizetype(10))).join(", ") + (missing.size() > 10 ? " ..." : ""));
}

// Undoes WriteOpeningMovements. The order matters for goods: lock, check the balance, pass on the
// costs, and only then delete the rows.
void RemoveOpeningMovements(const TOpeningVoucher& voucher)
{
    // Taken before the balances are read, so that the answer still holds when the rows are
    // deleted.
    StockLocks locks;
    locks.AddStored(OpeningStockRows(voucher.FisNo).text);
    for (const QString& statement : locks.Statements())
        Database().run(statement.toStdString());
    NeedGoodsLeft(voucher);
    // Before the deletion, while the condition still finds the movements.
    LetCostsFollow(OpeningStockRows(voucher.FisNo).text);
    RemoveStockMovements(OpeningStockRows(voucher.FisNo));
    RemoveCustomerMovements(OpeningRowsOf("ENT_REF_KEY", voucher.FisNo));
    RemoveBankMovements(OpeningRowsOf("ENTEGREFKEY", voucher.FisNo));
    Database().run(Sql("delete from tblkasa where sube_kodu = %1 and entegrefkey = %2", NeededSession().Branch(),
        OpeningKey(voucher.FisNo))
                       .toStdString());
    // The ledger posting is found by the key it was written with; the note names the document that
    // was taken back.
    WithdrawLedgerPosting(OpeningKey(voucher.FisNo),
        LedgerNote(voucher.Tarih, OpeningDocumentNo(voucher.FisNo) + ' ' + Msg(34821, "was taken back")));
}
