/*
 * Saves, moves and cancels a customer's receipt, a collection or a payment, and posts refunds
 * against it. The constructor builds the key from register, date, customer and number and, unless
 * the number is a mere proposal, reads the lines kept under it into stored; an empty stored means
 * a new receipt. Save, Refund and CancelRefunds each open a transaction, call Begin for locks and
 * checks, write, and commit. Save replaces stored after the commit, so Begin can compare it with
 * the database and notice what others have changed.
 */
#include "module/banking/engine/payments/quick_receipt.h"
#include "module/banking/rules/cards/card_refunds.h"
#include "module/banking/rules/cards/card_steps.h"
#include "module/banking/rules/cards/card_terms.h"
#include "module/banking/rules/cards/payment_lines.h"
#include "module/core/format/dates.h"
#include "module/core/rights/data_lock.h"
#include "module/core/settings/number_settings.h"
#include "module/invoice/posting/accounts/customer_lists.h"
#include "module/invoice/posting/ledger/posted.h"
#include <QRegularExpression>
#include <QScopeGuard>
#include <set>

static const char* const kSettled = "belge ile ilgili tahsilat işlemi yapıldığı için değişiklik yapamazsınız.";

TQuickReceipt::TQuickReceipt(bool ofPayment, const TTahsilatFormInput& header, bool numberProposed)
    : payment(ofPayment), proposed(numberProposed), head(header)
{
    static const QRegularExpression digits("^[0-9]+$");
    // "123" becomes 000000000000123, so the short and the long form lead to the same key. Longer
    // numbers are not cut, and one with other characters stays as typed.
    SetNumber(head.BelgeNo.contains(digits) ? head.BelgeNo.rightJustified(15, '0') : head.BelgeNo);
    if (proposed)
        return;
    // Collections and payments share their keys, and one would take the other's movements back.
    const TKayitliOdeme known = KayitliOdemeVar(head.Entegrefkey);
    if (payment ? known.Tahsilat : known.Odeme)
        RaiseWarning(Msg(34254, "The customer has another receipt with number %1").arg(head.BelgeNo));
    stored = Read();
    if (stored.empty())
        return;
    const CachedRows account = ReadRows(
        "select baglanti_no, belge_no from cahar where ent_ref_key=$1", {TextCell(head.Entegrefkey)});
    // These are set directly and not through SetNumber: the key has just found the receipt and
    // must stay as it is.
    head.BagNo = account.Integer("BAGLANTI_NO");
    head.BelgeNo = account.Text("BELGE_NO");  // an older one may have a short number
}

void TQuickReceipt::SetNumber(const QString& number)
{
    // Register, date and customer enter the key too, so they have to be in place before this call.
    head.BelgeNo = number;
    head.Entegrefkey = KartEntegRefKeyOlustur(head.KsKodu + TarihYilAyGun(head.KsTarihi), head.CariKod, number);
}

std::vector<TTahsilatList> TQuickReceipt::Read() const
{
    return payment ? OdemeKayitlariOku(head.Entegrefkey) : TahsilatKayitlariOku(head.Entegrefkey);
}

bool TQuickReceipt::IsSettled() const
{
    // An instalment with a paid amount counts unless c_yedek2 is 'I'. A null there counts as well,
    // which a plain <> would miss.
    return ReadRows(payment
            ? "select 1 from kartodemetra where entegrefkey=$1 and odenentutar>0 and c_yedek2 is distinct from 'I'"
            : "select 1 from bnkhestra where entegrefkey=$1 and yedek1='E'",
        {TextCell(head.Entegrefkey)})
        .Found();
}

// Movements of the same amount stand in the order of their rows: a correction keeps them so.
size_t TQuickReceipt::RowOf(int movement) const
{
    // Finds the receipt's movements of the same amount up to and including the one asked for;
    // their number is its place among equals. If movements 10, 11 and 12 are of 50, 80 and 50,
    // movement 12 gives 2 and leads to the second line of 50.
    const CachedRows alike = ReadRows(
        "select o.alacak-o.borc tutar from cahar o, cahar m"
        " where m.inc_key_number=$1 and m.ent_ref_key=$2 and o.ent_ref_key=$2"
        " and o.alacak-o.borc=m.alacak-m.borc and o.inc_key_number<=$1",
        {WholeCell(movement), TextCell(head.Entegrefkey)});
    const double amount = payment ? -alike.Float("TUTAR") : alike.Float("TUTAR");
    int before = alike.RowCount();
    const auto row = std::ranges::find_if(stored, [&](const TTahsilatList& line) {
        // The countdown stands last, so that it moves for matching lines alone. If it never
        // reaches zero the result is 0, the same as for the first line.
        return !KendiKaydiVar(line.TahTipi) && line.Tutar == amount && --before == 0;
    });
    return row == stored.end() ? 0 : size_t(row - stored.begin());
}

std::optional<TTahsilatFormInput> TQuickReceipt::StandsElsewhere() const
{
    if (proposed || !stored.empty())
        return {};
    // A payment is looked for under its own customer, a collection under any. The same customer
    // comes first, then the nearest date, then the same register, whose code, filled up with
    // zeros, is the first eight characters of kasa_gun.
    const CachedRows same = ReadRows(std::string("select cari_kod, belge_no, tarih, kasa_gun from ")
            + (payment ? "hizliodeme where cari_kod=$1 and" : "hizlitahsilat where")
            + " belge_no=$2 order by cari_kod=$1 desc, abs(tarih::date-$3::date), left(kasa_gun,8)=lpad($4,8,'0') desc"
              " limit 1",
        {TextCell(head.CariKod), TextCell(head.BelgeNo), TextCell(FormatDateStr(head.KsTarihi)),
            TextCell(head.KsKodu)});
    if (!same.Found())
        return {};
    // The copied key still belongs to the old place; the constructor called in MoveFrom builds it
    // anew from the values set here.
    TTahsilatFormInput place = head;
    place.CariKod = same.Text("CARI_KOD");
    place.KsTarihi = same.Date("TARIH");
    place.KsKodu = RegisterOfReceipt(same.Text("KASA_GUN"), head.KsKodu);
    return place;
}

std::vector<TTahsilatList> TQuickReceipt::MoveFrom(const TTahsilatFormInput& place)
{
    // Nothing is written yet: the misplaced receipt waits in wrong until Save cancels it. The
    // checks come before the assignment, so a refusal leaves wrong as it was.
    auto there = std::make_unique<TQuickReceipt>(payment, place);
    if (there->IsSettled() || there->Refunded() != 0)
        RaiseWarning(kSettled);
    wrong = std::move(there);
    // A copy, because wrong->stored must stay as read: its own Begin compares it with the
    // database.
    std::vector<TTahsilatList> rows = wrong->stored;
    for (TTahsilatList& row : rows) {
        // The lines become new records at the right place. Those of the old register follow to the
        // new one; lines with another register keep it.
        row.IncKeyNo = 0;
        if (row.KasaKod == wrong->head.KsKodu)
            row.KasaKod = head.KsKodu;
    }
    return rows;
}

TKrediObjInputRec TQuickReceipt::Source() const
{
    return {.KaynakMdl = kmKasa,
        .KsKodu = head.KsKodu,
        .CKod = head.CariKod,
        .BelgeNo = head.BelgeNo,
        .BelgeTarih = head.KsTarihi,
        .Entegrefkey = head.Entegrefkey,
        .FNDSVal = GetNDSVal(),
        .BaglantiNo = head.BagNo,
        .GirisCikis = payment ? gcCikis : gcGiris};
}

// Whoever works on a receipt holds its customer, and finds it as he has read it.
void TQuickReceipt::Begin(TProgramOperation operation)
{
    if (const Verdict right = CheckDateLockForDate(Program(), operation, head.KsTarihi); !right)
        RaiseWarning(right.reason);
    // This lock lasts until the transaction ends, so Begin must run inside one. It makes new
    // receipts of a branch wait for each other; otherwise two could find the same number free.
    if (stored.empty())
        Database().run("select pg_advisory_xact_lock(hashtextextended(current_schema||'makbuz'||$1,0))",
            {WholeCell(NeededSession().Branch())});
    HoldCustomers({head.CariKod, wrong ? wrong->head.CariKod : head.CariKod});
    if (GetCariKilitKey(head.CariKod, Program()))
        RaiseWarning(head.CariKod + ' ' + Msg(-1369, "is locked"));
    // The set drops a register named twice and yields the codes in sorted order, so that two users
    // who need the same pair ask for them in the same order.
    if (payment)  // each refund is posted by itself: the voucher of the first must not come before the register
        for (const QString& code : std::set{head.KsKodu, wrong ? wrong->head.KsKodu : head.KsKodu})
            LockLimitedRegister(code);
    // This follows the locks, as a number found free or rows found unchanged before them could be
    // overtaken by another user.
    if (stored.empty())
        TakeFreeNumber();
    else if (Read() != stored)
        RaiseWarning(Msg(34252, "Another user has changed the receipt"));
}

void TQuickReceipt::TakeFreeNumber()
{
    // The proposed number may have been taken since it was shown, so another is drawn under the
    // lock.
    if (proposed)
        SetNumber(YeniKasaFisNo());
    // A key used by a collection or a payment is taken. The loop ends with a free number, or with
    // the warning if the number cannot go on or would pass 15 characters.
    for (TKayitliOdeme known; known = KayitliOdemeVar(head.Entegrefkey), known.Tahsilat || known.Odeme;) {
        const QString next = FollowingReceiptNumber(head.BelgeNo);
        if (next == head.BelgeNo || next.size() > 15)
            RaiseWarning(Msg(34254, "The customer has another receipt with number %1").arg(head.BelgeNo));
        SetNumber(next);
    }
}

void TQuickReceipt::Post(std::vector<TTahsilatList>& rows)
{
    if (payment) {
        OdemeKayitlariYaz(head.Entegrefkey, rows);
        // The new lines have to be written before the refunds are measured against them.
        NeedRefundsWithinPayment(head.Entegrefkey);
    } else
        TahsilatKayitlariYaz(head.Entegrefkey, head.CariKod, rows);
    posting.Yenile();
    posting.FInputRec = Source();
    posting.FInputList = rows;
    posting.KKKayitlariOlustur(payment);
    // stored still shows the state before this save, so its being empty marks a new receipt.
    posting.KKHesaplaraIsle(stored.empty(), payment, false);
}

void TQuickReceipt::Cancel()
{
    posting.Yenile();
    posting.FInputRec = Source();
    posting.KKIptal(payment, false);  // refuses once a refund has paid an instalment
    TKKIadeObject refunds;
    refunds.FInputRec = Source();
    if (payment)
        refunds.IadeIptal();
}

// Lets an unchanged receipt be posted again if the user agrees. The question gets the account
// codes that the customer and the registers have now.
bool TQuickReceipt::IsPostedElsewhere()
{
    if (stored.empty() || NeededSession().Company().MhHesEnt != 'E')
        return false;
    posting.FInputRec = Source();
    QStringList today{posting.CariMuhasebeKodu()};
    const CachedRows registers = ReadRows("select b.muh_kod from kasa k join kasamas b on b.ksmas_kod=k.ksmas_kod"
                                          " where k.entegrefkey=$1",
        {TextCell(head.Entegrefkey)});
    for (int i = 0; i < registers.RowCount(); i++)
        today += registers.Text("MUH_KOD", i);
    return Ask(PostedElsewhereQuestion(head.Entegrefkey, today));
}

void TQuickReceipt::Save(std::vector<TTahsilatList> rows)
{
    if (rows == stored && !IsPostedElsewhere())
        return;
    const ProgramScope program(Program());
    // TakeFreeNumber may change number and key. If something throws before the commit, the guard
    // puts the earlier number back and rebuilds the key from it.
    auto asTyped = qScopeGuard([this, number = head.BelgeNo] { SetNumber(number); });
    db::Transaction transaction(Database());
    Begin(stored.empty() ? poRecord : rows.empty() ? poDelete : poChange);
    if (!stored.empty() && IsSettled())
        RaiseWarning(kSettled);
    // The misplaced receipt is cancelled in the transaction that posts the new one, so the two
    // succeed or fail together. The checks of MoveFrom are repeated, as it may have been settled
    // or refunded since.
    if (wrong) {
        wrong->Begin(poDelete);
        if (wrong->IsSettled() || wrong->Refunded() != 0)
            RaiseWarning(kSettled);
        wrong->Cancel();
    }
    if (rows.empty())
        Cancel();
    else
        Post(rows);
    // Read inside the transaction: this is what the database must show if the commit went through
    // but its answer was lost.
    std::vector<TTahsilatList> written = Read();
    Database().settleLostCommitBy([&] { return Read() == written; });  // else the next try would make a second receipt
    transaction.commit();
    // From here on the number stays. With wrong cleared, a second Save does not try to cancel the
    // misplaced receipt again.
    asTyped.dismiss();
    stored = std::move(written);
    wrong.reset();
}

// ---- Refunds

std::map<QString, double> TQuickReceipt::RefundedByCard() const
{
    const CachedRows sums = ReadRows(
        "select r.iadeturu, sum(r.iadetutari) tutar from firmakkiade r join fatiadeesleme e"
        " on e.inckeyno=r.iadeeslemeinckey where e.entegrefkey=$1 group by r.iadeturu",
        {TextCell(head.Entegrefkey)});
    std::map<QString, double> refunded;
    for (int i = 0; i < sums.RowCount(); i++)
        refunded[sums.Text("IADETURU", i)] = sums.Float("TUTAR", i);
    return refunded;
}

double TQuickReceipt::Refunded() const
{
    double sum = 0;
    for (const auto& [way, amount] : RefundedByCard())
        sum += amount;
    return sum;
}

void TQuickReceipt::CommitRefunds(db::Transaction& transaction) const
{
    // The sums are taken before the commit, with the change already in them, and kept by value for
    // the comparison.
    Database().settleLostCommitBy([this, sums = RefundedByCard()] { return RefundedByCard() == sums; });
    transaction.commit();
}

void TQuickReceipt::Refund(const std::vector<TTahsilatList>& refunds)
{
    if (stored.empty() || refunds.empty())
        return;
    const ProgramScope program(Program());
    db::Transaction transaction(Database());
    // stored is not empty here, so Begin draws no number but checks that the receipt is still as
    // it was read.
    Begin(poRecord);
    TKKIadeObject refund;
    refund.FInputRec = Source();
    refund.FCariyeYaz = true;
    refund.IadeList = {{.Sira = 1,
        .IadeFaturaNo = head.BelgeNo,
        .IadeFaturaSira = 1,
        .Entegrefkey = head.Entegrefkey,
        .Satirlar = refunds}};
    refund.IadeHesaplaraIsle();
    CommitRefunds(transaction);
}

void TQuickReceipt::CancelRefunds(const std::vector<int>& keys)
{
    if (stored.empty() || keys.empty())
        return;
    const ProgramScope program(Program());
    db::Transaction transaction(Database());
    Begin(poDelete);
    TKKIadeObject refund;
    refund.FInputRec = Source();
    // Passes the chosen keys, where Cancel calls the same method without any.
    refund.IadeIptal(keys);
    CommitRefunds(transaction);
}
