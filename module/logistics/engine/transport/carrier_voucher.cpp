// The cost is owed to the carrier: a general voucher with VAT and what is withheld of it, his credit, and ledger lines.
#include "module/banking/rules/vouchers/voucher_line.h"
#include "module/banking/rules/vouchers/voucher_numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/totals/withholding_codes.h"
#include "module/invoice/posting/accounts/customer_lists.h"
#include "module/invoice/posting/ledger/ledger_provider.h"
#include "module/logistics/engine/transport/freight_posting.h"
#include "platform/base/errors.h"

// Posts a freight cost as a debt to the carrier. PrepareData works out all amounts, takes the
// voucher number and raises what can be refused early; DoEntegrasyon then writes the voucher, the
// stock costs, the carrier's movement and, where the company keeps a ledger, the ledger lines. The
// writing steps share the amounts from Calculate and one reference key, so they must run after
// PrepareData and must not round anything again.
static const QString FreightSeries = "FT";

void TDekontEntegrasyon::PrepareData()
{
    TNakliyeBaseEntegrasyon::PrepareData();
    // Comes before the number is taken, so a missing account or a bad withholding code is reported
    // without using up a voucher number.
    Calculate();
    DekontNo = DekontNoArttir(FreightSeries);
    if (DekontNo <= 0)
        RaiseWarning(Msg(11, 277, "The voucher number could not be taken"));
    HoldOpenCustomers({CariKod});
}

void TDekontEntegrasyon::DoEntegrasyon()
{
    // Built before anything is written, because the voucher lines, the carrier's movement and the
    // ledger lines all carry it. It is cut to 50 characters.
    EntegRefKey = (VoucherKey(FreightSeries, DekontNo) + "00051C" + CariKod.trimmed()).left(50);
    WriteVoucher();
    WriteStockCosts();
    PostToCarrier();
    // Calculate leaves the account empty when the company has no ledger integration, so this also
    // decides whether there is a ledger posting.
    if (!carrierAccount.isEmpty())
        PostToLedger();
}

QString TDekontEntegrasyon::GetKalemAciklama(const gider_kalemi& line) const
{
    return Msg(3330, "Freight") + " ( " + CariKod.trimmed() + ' ' + line.BelgeNo + " ) ";
}

// Every amount is rounded by itself, and what the carrier gets follows from them: the voucher is always even.
void TDekontEntegrasyon::Calculate()
{
    const long double rate = KDVOran / 100.0L;
    // With a cost of 1000 and a rate of 20, the VAT is 200 and the carrier starts at 1200. A cost
    // line of 1000 with a 5/10 code withholds 100, which leaves him 1100; debits of 1000 + 200
    // then equal credits of 1100 + 100.
    vat = {RoundAmount(Tutar * rate), RoundForeign(DovizTutar * rate)};
    if (vat.local != 0 && Hesapkodu.trimmed().isEmpty())
        RaiseWarning(Msg(37100, "Enter the ledger account of the VAT"));
    carrier = {RoundAmount((long double)Tutar + vat.local), RoundForeign((long double)DovizTutar + vat.foreign)};
    // Starts afresh, so a repeated calculation does not withhold twice.
    withheld.clear();
    TTevkifatManager codes;
    for (const TNakliyeMaliyeti& cost : Maliyetler) {
        const QString code = cost.TevKod.trimmed();
        if (cost.Tutar <= 0 || code.isEmpty())
            continue;
        // Added before the code is looked up: a code that is not found still leaves an entry, and
        // WriteVoucher makes a line of it.
        TWithheld& part = withheld.emplace_back();
        // The code is looked up for the branch and the voucher's date, not today's.
        if (!codes.FindKey(NeededSession().Branch(), code, Tarih))
            continue;
        const TTevkifatKod& found = codes.FAktifTevKod;
        if (found.FPayda == 0)
            RaiseWarning(Msg(37101, "The withholding code has no denominator:") + ' ' + code);
        // The part withheld is a fraction of the VAT, expressed as a share of the cost: 0.20 * 5 /
        // 10 = 0.10.
        const long double share = rate * found.FPay / found.FPayda;
        part = {found.FAlisHesapKodu.trimmed(), {RoundAmount(cost.Tutar * share), RoundForeign(cost.DovTutar * share)}};
        // An account is required only when there is a local amount to book on it.
        if (part.amount.local != 0 && part.account.isEmpty())
            RaiseWarning(Msg(37102, "The withholding code has no purchase account:") + ' ' + code);
        // Subtracts the rounded amount, the same one that is booked, and not the exact share.
        // Otherwise the two sides could differ by a cent.
        carrier.local = RoundAmount((long double)carrier.local - part.amount.local);
        carrier.foreign = RoundForeign((long double)carrier.foreign - part.amount.foreign);
    }
    carrierAccount.clear();
    if (NeededSession().Company().MhHesEnt != 'E')
        return;
    GetCariHesapKodlari(CariKod, 0, carrierAccount);
    // From here on an empty account can only mean that there is no ledger integration, which
    // DoEntegrasyon relies on.
    if (carrierAccount.trimmed().isEmpty())
        RaiseWarning(Msg(252, "The carrier has no ledger account:") + ' ' + CariKod);
}

void TDekontEntegrasyon::WriteVoucher() const
{
    const QString text = OwnText(129, Msg(3330, "Freight"));
    const int costs = int(FGiderKalemleri.size());
    std::vector<TDekotraItem> lines;
    // Side 'B' is the debit and 'A' the credit. The reference returned points into the vector and
    // is good only until the next add, which may move the lines.
    const auto add = [&](int place, const char* kind, const QString& code, char side, const TAmount& amount, char mark,
                         const QString& description) -> TDekotraItem& {
        TDekotraItem& line = lines.emplace_back();
        line.SERI_NO = FreightSeries;
        line.DEKONT_NO = DekontNo;
        line.SIRA_NO = place;
        line.C_M = kind;
        line.KOD = code;
        line.B_A = QChar(side);
        line.TUTAR = amount.local;
        line.DOVTIP = DovizTipi;
        line.DOVTUT = amount.foreign;
        line.TARIH = line.VALORTRH = Tarih;
        line.FISNO = FisNo;
        line.ENTEGREFKEY = EntegRefKey;
        line.GENEL_KDV = QChar(mark);
        line.ACIKLAMA1 = line.ACIKLAMA2 = line.ACIKLAMA3 = line.ACIKLAMA4 = description.left(100);
        line.PLASIYER = PlasiyerKodu;
        line.PROJE_KODU = ProjeKodu;
        return line;
    };
    // Cost lines are numbered from 1. They carry no salesman, and their project and reference are
    // those of the cost, not of the voucher.
    for (int place = 1; const gider_kalemi& cost : FGiderKalemleri) {
        TDekotraItem& line = add(
            place++, "M", cost.kod, 'B', {cost.Tutar, cost.dovtut}, 'G', OwnText(131, GetKalemAciklama(cost)));
        line.PLASIYER.clear();
        line.PROJE_KODU = cost.proje_kodu;
        line.REFERANS = cost.referans;
    }
    // With 3 costs the VAT stands at 101, the carrier at 102 and the withheld parts from 103 on;
    // with 120 costs the VAT stands at 121.
    int place = std::max(costs, 100);  // the others stand after the costs
    add(++place, "M", Hesapkodu, 'B', vat, 'K', text);
    add(++place, "C", CariKod, 'A', carrier, 'C', Msg(3330, "Freight"));
    for (const TWithheld& part : withheld)
        add(++place, "M", part.account, 'A', part.amount, 'F', text);
    Database().run(Sql("Insert Into DEKOMAS (SUBE_KODU, SERI_NO, DEKONT_NO, MUH) Values (%1, %2, %3, 1)",
        NeededSession().Branch(), FreightSeries, DekontNo)
                       .toStdString());
    InsertVoucherLines(lines);
}

void TDekontEntegrasyon::PostToCarrier() const
{
    TCariHareketRecord movement;
    movement.CARI_KOD = CariKod;
    movement.TARIH = Tarih;
    movement.VADE_TARIHI = VadeTarihi;
    movement.BELGE_NO = FisNo;
    movement.ACIKLAMA = OwnText(132, Msg(3330, "Freight"));
    movement.HKA = 'A';
    // The amount left after withholding, the same as on the voucher's carrier line.
    movement.ALACAK = carrier.local;
    movement.DOVIZ_TURU = DovizTipi;
    movement.DOVIZ_TUTAR = carrier.foreign;
    movement.HAREKET_TURU = 'K';
    movement.SUBE_KODU = NeededSession().Branch();
    movement.PLASIYER_KODU = PlasiyerKodu;
    if (NeededSession().State().ProjeUygulamasiVar == 'E')
        movement.PROJE_KODU = ProjeKodu;
    movement.ENT_REF_KEY = EntegRefKey;
    QString locked;
    int key = -1;
    // A refusal stops the posting. If the call filled in what is locked, the message names it.
    if (!CariHareketKaydet(movement, locked, key, true))
        RaiseWarning(locked.isEmpty() ? Msg(250, "The carrier's account was not changed")
                                      : locked + ' ' + Msg(-1369, "is locked for documents of this kind"));
}

void TDekontEntegrasyon::PostToLedger() const
{
    const bool projects = NeededSession().State().ProjeUygulamasiVar == 'E';
    // Holds what all ledger lines have in common; each line is a copy with its own account and
    // amount.
    Enteg_rec common;
    InitPostingRecord(common);
    common.MGecDK = "DD";
    common.KayitTipi = ktYeni;
    common.Tarih = common.EvrakTarihi = common.Belge_Tarih = Tarih;
    common.modulchoice = Caption;
    common.EntegrefKey = EntegRefKey;
    common.Doviz_Tipi = uint8_t(DovizTipi);
    common.yedek1 = FreightSeries + QString::number(DekontNo);
    common.Belge_No = FisNo;
    common.Belge_Tipi = "Fatura";
    if (projects)
        common.proje_kodu = ProjeKodu;
    common.Aciklama = OwnText(131, Msg(3330, "Freight"));

    const auto ledger = createARProvider();
    // The line is taken by value, so the caller's record stays unchanged for the next one.
    const auto add = [&](Enteg_rec line, const QString& account, const TAmount& amount, int side) {
        line.Kod = account;
        // Only the local amount carries the sign; the foreign amount is passed on as it is.
        line.Tutar = side * amount.local;  // a debit is positive
        line.DovTut = amount.foreign;
        // A line is dropped only when both amounts are zero, for example the VAT at a rate of 0.
        if (amount.local != 0 || amount.foreign != 0)
            ledger->AddToAccList(line);
    };
    add(common, carrierAccount, carrier, -1);
    for (const gider_kalemi& cost : FGiderKalemleri) {
        Enteg_rec line = common;
        line.MuhRefKod = cost.referans;
        line.Miktar = cost.miktar;
        if (projects)
            line.proje_kodu = cost.proje_kodu;
        line.Aciklama = OwnText(131, GetKalemAciklama(cost));
        add(line, cost.kod, {cost.Tutar, cost.dovtut}, 1);
    }
    add(common, Hesapkodu, vat, 1);
    for (const TWithheld& part : withheld)
        add(common, part.account, part.amount, -1);
    // Whatever the provider throws becomes a warning that says which step failed and keeps the
    // original text.
    try {
        ledger->ProcessNewRecord(QString::number(NeededSession().Branch()));
    } catch (const std::exception& error) {
        RaiseWarning(Msg(251, "The voucher was not posted to the ledger") + "\r\n" + QString::fromUtf8(error.what()));
    }
}
