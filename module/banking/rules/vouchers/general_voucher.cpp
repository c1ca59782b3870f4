/*
 * Carries voucher lines to their customer, bank and stock movements and to their ledger records.
 * SaveVoucherLines does this for many lines and leaves the records in the caller's provider;
 * Cari_Entegre_Kaydet without tekfis does it for one line, first removing what the earlier key had
 * written, and processes the ledger itself. Both check the parameters first and run
 * WriteVoucherLines inside WithVoucherFailure. The second half builds the conditions that find the
 * movements of a posting key.
 */
#include "module/banking/rules/vouchers/general_voucher.h"
#include "module/banking/rules/vouchers/voucher_deletion.h"
#include "module/banking/rules/vouchers/voucher_ledger.h"
#include "module/banking/rules/vouchers/voucher_movements.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/literals.h"
#include "module/invoice/posting/ledger/ledger_provider.h"
#include "module/invoice/posting/ledger/posted.h"
#include "platform/base/errors.h"
#include "platform/ui/questions.h"

static const TSpecialParam vouchersWithhold{"DEKONT", "TEVKIFAT", 44023, "Vouchers may withhold VAT."};

bool DekontTevkifatVar() { return vouchersWithhold.IsOn(); }

// The company's setting, the voucher's parameters and an amount must all agree; the ledger lines
// ask this before they book withheld VAT apart.
bool DekontTevkifatUygulanir(const CachedRows& DekontPrm, double withheld)
{
    return DekontTevkifatVar() && DekontPrm.IsOn("KDVTEVDETAY") && withheld != 0;
}

// Later steps use both parameter rows without asking again, so all lines are checked before the
// first one writes. Old failure texts are cleared on the way.
static void NeedVoucherParameters(std::span<TGenelDekont> lines)
{
    for (TGenelDekont& line : lines) {
        line.UyariNo.clear();
        if (!line.DekontPrm || !line.MuhaPrm) {
            ShowMessageDialog(Msg(11, 1376, "The voucher's parameters are missing"), mkError);
            Abort();
        }
    }
}

// All lines get the same text, since they succeed or fail together. A warning keeps its own words,
// while another error gets a heading in front. The provider is emptied so that records of a failed
// run cannot be posted later, and the same exception goes on to the caller.
static void WithVoucherFailure(std::span<TGenelDekont> lines, TBaseARProvider& ledger, const auto& work)
{
    try {
        work();
    } catch (const std::exception& error) {
        QString text = QString::fromUtf8(error.what());
        if (!dynamic_cast<const EKorvanWarning*>(&error))
            text.prepend(Msg(11, 913, "The voucher line could not be posted") + "\r\n");
        for (TGenelDekont& line : lines)
            line.UyariNo = text;
        ledger.ClearAccList();
        throw;
    }
}

static void WriteVoucherLines(std::span<TGenelDekont> lines, TBaseARProvider& ledger, bool ledgerOnly)
{
    const TVoucherCards cards(lines);
    WriteVoucherStock(lines);  // stock totals are locked before customers
    // With ledgerOnly it gets no lines and Add is not called. Stock above is written in either
    // case.
    TVoucherMovements movements(ledgerOnly ? lines.first(0) : lines);
    for (TGenelDekont& line : lines) {
        if (!ledgerOnly)
            movements.Add(line);
        // A company without ledger integration gets the movements only.
        if (NeededSession().Company().MhHesEnt != 'E')
            continue;
        if (NamesOrder(line.DekoTra))  // its advance depends on what the lines before it have paid
            movements.Write();
        // GetOldRecFound tells of the provider's last search, so an earlier posting must have been
        // withdrawn before this point.
        const uint8_t kind = line.YeniKayitTipi ? ktYeni : ledger.GetOldRecFound() ? ktDegisen : ktIslenmis;
        for (const Enteg_rec& record : VoucherLedgerLines(line, cards, kind))
            ledger.AddToAccList(record);
    }
    movements.Write();
}

// The caller still has to call ProcessNewRecord on the provider; here the records are only
// collected.
void SaveVoucherLines(std::span<TGenelDekont> lines, TBaseARProvider& ledger, bool ledgerOnly)
{
    NeedVoucherParameters(lines);
    WithVoucherFailure(lines, ledger, [&] { WriteVoucherLines(lines, ledger, ledgerOnly); });
}

void TGenelDekont::Cari_Entegre_Kaydet(bool tekfis, TBaseARProvider* ARPTekFis, bool CariBankaSadeceMuhasebeKaydet)
{
    // With tekfis the provider is dereferenced, so ARPTekFis must not be null then.
    const std::span line(this, 1);
    if (tekfis)
        return SaveVoucherLines(line, *ARPTekFis, CariBankaSadeceMuhasebeKaydet);
    NeedVoucherParameters(line);
    const auto ledger = createARProvider();
    WithVoucherFailure(line, ARPTekFis ? *ARPTekFis : *ledger, [&] {
        // A changed line is removed under the key it had before. A new line, or one without an old
        // key, clears whatever stands under its present key.
        const QString earlier = islem != dsInsert && !eski_Enref.isEmpty() ? eski_Enref : enrefkey;
        // Stock goes before customers here too, the order of locks that WriteVoucherLines keeps.
        StokHarSil(earlier);
        CariHarSil(earlier);
        BankaHarSil(earlier);
        if (!YeniKayitTipi && MustTakeBack(earlier))
            WithdrawVoucherKey(*ledger, earlier, BranchOf(DekoTra));
        WriteVoucherLines(line, *ledger, CariBankaSadeceMuhasebeKaydet);
        ledger->ProcessNewRecord(QString::number(NeededSession().Branch()));
    });
}

// ---- What a key has written

// A voucher's own key names its branch, and the line may have moved to another since.
static SqlPiece MovementsOfKey(const char* column, const QString& key, const TDekotraItem& line)
{
    QString pattern = key.trimmed();
    // The escape sign is doubled first; done later, it would also double the signs just put before
    // _ and %. A key A_1! becomes A!_1!!, and the % added below stays a wildcard.
    pattern.replace('!', "!!").replace('_', "!_").replace('%', "!%");
    const QString begins = Sql("%1 Like %2 Escape '!'", SqlPiece{column}, pattern + '%');
    return {key.contains('$') ? begins : begins + Sql(" And SUBE_KODU = %1", BranchOf(line))};
}

void TGenelDekont::CariHarSil(const QString& EntKey) const
{
    // An empty key would become the pattern % and take every movement of the branch.
    if (!EntKey.trimmed().isEmpty())
        RemoveCustomerMovements(MovementsOfKey("ENT_REF_KEY", EntKey, DekoTra));
}

void TGenelDekont::BankaHarSil(const QString& EntKey) const
{
    if (!EntKey.trimmed().isEmpty())
        RemoveBankMovements(MovementsOfKey("ENTEGREFKEY", EntKey, DekoTra));
}

// A key without a line number stands for all lines of its voucher.
static SqlPiece StockMovementsOfKey(const QString& key, const TDekotraItem& line)
{
    // Series and line number are cut from the key by position, while the voucher's number comes
    // from the line. A key that ends before its line number gives 0, and the condition then lets
    // all lines through. Series AB with number 17 is looked up as AB/17.
    const QString series = key.mid(8, 2).trimmed();
    const int place = key.mid(VoucherKey(series, line.DEKONT_NO).size(), 5).toInt();
    return {Sql("SUBE_KODU = %1 And STHAR_FTIRSIP = 'Z' And FISNO = %2 And (%3 <= 0 Or SIRA = %3)", StockBranchOf(line),
        series + '/' + QString::number(line.DEKONT_NO), place)};
}

void TGenelDekont::StokHarSil(const QString& EntKey) const
{
    // Only a key with $ has the fixed places that StockMovementsOfKey cuts from.
    if (EntKey.contains('$'))
        RemoveStockMovements(StockMovementsOfKey(EntKey, DekoTra));
}

int TGenelDekont::StokHarIncKeyNoBul() const
{
    if (!DekoTra.ENTEGREFKEY.contains('$'))
        return 0;
    const SqlPiece movements = StockMovementsOfKey(DekoTra.ENTEGREFKEY, DekoTra);
    return CachedRows(Database().run(Sql("Select INCKEYNO From TBLSTHAR Where %1", movements).toStdString()))
        .Integer("INCKEYNO");
}
