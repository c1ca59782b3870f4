/*
 * Turns a stored transfer into bank movements, a customer movement and ledger lines.
 * HavaleHesaplaraIsle drives one TTransferPosting: its constructor reads the accounts and gathers
 * the charges, and each later step works from these. Ledger lines are first built in memory, then
 * the movements are written, and the lines are handed to the ledger provider last. That order
 * matters because WriteCustomerMovement checks the accounts named in the prepared lines before
 * they are written.
 */
#include "module/banking/engine/transfers/transfer_posting.h"
#include "module/banking/rules/accounts/bank_movement.h"
#include "module/core/accounting/account_codes.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/customer_locks.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/text_helpers.h"
#include "module/invoice/posting/accounts/customer_lists.h"
#include "module/invoice/posting/ledger/ledger_provider.h"
#include "module/invoice/posting/ledger/own_texts.h"
#include "module/invoice/posting/ledger/provider_factory.h"
#include "platform/base/errors.h"

namespace {
// Amounts here carry no side; it travels separately as 'A' or 'B'. Currency 0 means that there is
// no foreign amount to post.
struct TTransferAmount {
    double local = 0;
    int currency = 0;
    double foreign = 0;
};

// The numbers under which a company's own library may word each text anew.
enum : uint8_t {
    txtCustomerLine = 6,
    txtCustomerMovement = 9,
    txtOwnLine = 14,
    txtChargeLine = 25,
    txtTaxLine = 26,
    txtChargeMovement = 36,
    txtOwnMovement = 38,
    txtCounterMovement = 39,
    txtTaxMovement = 40,
    txtCounterLine = 41,
    txtChargeExpense = 42,
    txtTaxExpense = 43
};

struct TPaidCharge {  // a movement of its own on a bank account, and two ledger lines
    TMasrafGrubu of;
    QString movementText, bankText, expenseText;
    uint8_t movementKind = txtChargeMovement, bankKind = txtChargeLine, expenseKind = txtChargeExpense;
    QString noExpenseAccount = Msg(37, 336, "The ledger account of the charge is missing");
    // Key of the deduction that a card row belongs to, written to its bank movement; 0 for the
    // other charges.
    int deduction = 0;  // BNKKSTMAS
};

// Keeps references to the record and the correction, so both have to outlive the object.
class TTransferPosting {
public:
    TTransferPosting(const THavaleKaydi& record, const std::optional<THavaleDuzeltme>& correction);
    void MakeLedgerLines();
    void WriteBankMovements();
    int WriteCustomerMovement();
    TFisNo WriteLedgerLines();
private:
    void CollectCharges();
    void CollectChargeRows(QChar paid);
    // Such costs shrink the own account's amount instead of becoming a charge with its own
    // movement. CollectCharges, OwnAmount and AddChargeLines all ask here, so that the costs are
    // counted exactly once.
    bool Deducted() const { return r.IslemTipi == dtCariHvl && r.DigMasTutarDus && r.DigMas.Var(); }
    TTransferAmount OwnAmount() const;
    TTransferAmount CounterAmount() const;
    TCariHareketRecord CustomerMovement();
    QString Text(uint8_t kind, const QString& text);
    QString LedgerAccountOf(const QString& bankAccount) const;
    Enteg_rec CommonLine() const;
    void AddLine(const QString& account, QChar side, const TTransferAmount& amount, const QString& text);
    void AddTransferLines();
    void AddChargeLines();

    const THavaleKaydi& r;
    const std::optional<THavaleDuzeltme>& correction;
    // Stays empty for transfers between own accounts, which is how WriteCustomerMovement knows
    // that there is no movement to write.
    QStringList customers;  // the one whom it concerns, if any
    TBankaHesaplari accounts;
    QHash<QString, QString> customerAccounts;
    QString cashRegister;
    std::vector<TPaidCharge> charges;
    TXQuery storedRow;  // for the company's library
    Enteg_rec line;     // the next one: reference code and project stay until they are set anew
    std::vector<Enteg_rec> lines;
};

TTransferAmount AmountOfCharge(const TMasrafGrubu& charge)
{
    return {charge.Tutar, charge.DovizTipi, charge.DovizTutar};
}

TTransferPosting::TTransferPosting(const THavaleKaydi& record, const std::optional<THavaleDuzeltme>& correction)
    : r(record), correction(correction),
      customers(record.IslemTipi == dtCariHvl ? QStringList{record.KarsiHesKod} : QStringList())
{
    // The three answers are fetched together and kept, so later steps look accounts up in memory.
    std::tie(accounts, customerAccounts, cashRegister) = AskTogether(TBankaHesaplari::Question(r.BankAccounts()),
        CariHesapKodlariQuestion(customers), DefaultCashRegisterQuestion());
    // The whole row is read only where the texts may be worded by a library; otherwise storedRow
    // stays unopened.
    if (HasOwnTexts())
        storedRow.RecSQL(Sql("Select * From BNKLOGTRA Where REFERANSNO = %1", r.ReferansNo));
    CollectCharges();
}

QString TTransferPosting::Text(uint8_t kind, const QString& text)
{
    // The prefix is added before the call, so the text handed over already shows that the record
    // is a reversal.
    return GetCariMuhAciklama(kind, storedRow, r.TersKayit ? "TERS/" + text : text);
}

// ---- Amounts

void TTransferPosting::CollectCharges()
{
    // For the other costs and the card rows only; charge and tax keep the side stored in the
    // record.
    const QChar paid = r.TersKayit ? 'B' : 'A';
    if (r.GelGid.Var()) {
        const QString text = r.DekontNo + " İŞLEM MASRAFI";
        charges.push_back({r.GelGid, text, text, text});
    }
    // Tax without a charge isn't posted, which matches how CompleteCharges empties the two.
    if (r.GelGid.Var() && r.Vergi.Var()) {
        const QString text = r.DekontNo + " BSMV";
        charges.push_back({r.Vergi, text, text, text, txtTaxMovement, txtTaxLine, txtTaxExpense,
            Msg(37, 337, "The ledger account of the tax is missing")});
    }
    // Not deducted, costs of 10 on a transfer of 1000 leave the own account with a movement of
    // 1000 and another of 10. Deducted, there is a single one of 990.
    if (r.IslemTipi == dtCariHvl && r.DigMas.Var() && !Deducted()) {
        const QString text = r.DekontNo + " DİĞER MASRAFLAR";
        charges.push_back({.of = r.DigMas,
            .movementText = text,
            .bankText = text,
            .expenseText = text,
            .expenseKind = txtChargeLine});
        charges.back().of.BA = paid;  // its stored side is that of the transfer, and counts only for a deduction
    }
    if (!r.Masraflar.empty())
        CollectChargeRows(paid);
}

// What a bank keeps of card payments. Where the sale has booked it as an expense already, it clears the accrual.
void TTransferPosting::CollectChargeRows(QChar paid)
{
    // Decides which of the two account columns read below is used: the accrual account when the
    // setting is on, else the expense account.
    const bool accrued = GetCachedParamQuery(PRM_BANKA_SUBE)->IsOn("KRTMSRFENT");
    QHash<int, QString> accountOf;
    TXQuery q;
    for (q.RecSQL(Sql("Select k.INCKEYNO, k.MASRAFMUHKODU, k.TAHAKKUKMUHKODU From BNKKSTMAS k"
                      " Join BNKMSRF m On m.BNKKSTINCKEYNO = k.INCKEYNO Where m.REFERANSNO = %1",
             r.ReferansNo));
         !q.Eof(); q.Next())
        accountOf[q.Fields(0).AsInteger()] = q.Fields(accrued ? 2 : 1).AsString();
    // The row's own account is a fallback for a key that the query didn't return. A key found with
    // an empty account keeps it empty, and AddChargeLines then refuses it. The braces fill the
    // group by position, so they depend on the order of its members.
    for (const TMasrafSatiri& row : r.Masraflar)
        charges.push_back({.of = {r.KorHesKodu, paid, accountOf.value(row.BnkKstIncKeyNo, row.MuhKodu), row.MuhRefKod,
                               row.ProjeKodu, row.Tutar, row.DovizTipi, row.DovizTutari},
            .movementText = "KREDİ KARTI VİRMANI",
            .bankText = "KREDİ KARTI MASRAFI",
            .expenseText = Msg(37, 2087, "CARD DEDUCTION"),
            .deduction = row.BnkKstIncKeyNo});
}

TTransferAmount TTransferPosting::OwnAmount() const
{
    TTransferAmount amount{r.Tutar, r.DovizTipi, r.DovizTutar};
    if (Deducted()) {
        amount.local -= r.DigMas.Tutar;
        // The foreign part shrinks only if the costs are in the transfer's currency; otherwise
        // just the local amount does.
        amount.foreign -= r.DigMas.DovizTipi == r.DovizTipi ? r.DigMas.DovizTutar : 0;
    }
    return amount;
}

static const TSpecialParam transferCarriesForeign{"BANKA", "DOVIZ_DEGERLERI_HAREKETLERE_TASI", 44018,
    "A transfer from a foreign account to a customer in lira carries"};

// A customer in lira may be shown what the bank account moved in its currency.
TTransferAmount TTransferPosting::CounterAmount() const
{
    // With 100 of a foreign currency worth 3000, the customer's row then shows 3000 and the 100
    // beside it. Without the setting it shows 3000 alone.
    if (r.KarsiDovizTipi == 0 && r.IslemTipi == dtCariHvl && r.DovizTipi != 0 && r.DovizTutar > 0
        && transferCarriesForeign.IsOn())
        return {r.Tutar, r.DovizTipi, r.DovizTutar};
    return {r.Tutar, r.KarsiDovizTipi, r.KarsiDovizTipi ? r.KarsiDovizTutar : 0};
}

// ---- Movements

void TTransferPosting::WriteBankMovements()
{
    // One row serves as the template for all movements: what is set here stays in each copy unless
    // changed later.
    TBankaHareketRecord row;
    row.TARIH = row.VADETARIH = r.BnkOpTarih;
    row.EFFEKTIFTARIH = r.EffektifTarih;
    // The kind is used as a number here: up to dtVirman it is shifted by 2, any higher one becomes
    // 0.
    row.HARTURU = r.IslemTipi <= dtVirman ? 2 + r.IslemTipi : 0;
    row.PLASIYERKODU = r.PlasiyerKodu;
    row.PROJEKODU = r.ProjeKodu;
    row.ENTEGREFKEY = r.EntegRefKey;
    row.KUR = r.Kur;
    row.BELGENO = r.DekontNo;
    row.ONAYTIPI = r.OnayTipi;
    row.ONAYNUM = r.OnayNum;
    // The earlier movement is already gone when a correction is posted, so its value has to come
    // from the caller.
    row.YEDEK15 = correction ? correction->HesTraYedek15 : QString();

    std::vector<TBankaHareketRecord> rows;
    // Overwrites account, side, amounts and text, then stores a copy. Other fields have to be set
    // before the call.
    const auto add = [&](const QString& account, QChar side, const TTransferAmount& amount, const QString& text) {
        row.KORHESKODU = account;
        row.BA = side;
        row.TUTAR = amount.local;
        row.DOVIZTIPI = amount.currency;
        row.DOVIZTUTAR = amount.foreign;
        row.ACIKLAMA = text;
        rows.push_back(row);
    };
    add(r.KorHesKodu, r.BA, OwnAmount(), Text(txtOwnMovement, r.Aciklama));
    // A customer isn't a bank account; that side is written by WriteCustomerMovement.
    if (r.IslemTipi != dtCariHvl)
        add(r.KarsiHesKod, OtherSide(r.BA), CounterAmount(), Text(txtCounterMovement, r.KarsiAciklama));
    // Must follow the transfer's own rows, since kind, project and deduction key change in the
    // shared template from here on.
    row.HARTURU = 6;
    for (const TPaidCharge& charge : charges) {
        row.PROJEKODU = charge.of.ProjeKodu;
        row.BNKKSTINCKEYNO = charge.deduction;
        add(charge.of.KorHesKodu, charge.of.BA, AmountOfCharge(charge.of),
            Text(charge.movementKind, charge.movementText));
    }
    BankaHareketleriKaydet(rows, {}, &accounts);
}

TCariHareketRecord TTransferPosting::CustomerMovement()
{
    // The customer stands opposite the own account: if the transfer came in ('B'), the amount goes
    // to ALACAK, otherwise to BORC.
    const TTransferAmount amount = CounterAmount();
    TCariHareketRecord row;
    row.CARI_KOD = r.KarsiHesKod;
    row.TARIH = row.VADE_TARIHI = r.BnkOpTarih;
    row.BELGE_NO = r.DekontNo;
    row.ACIKLAMA = Text(txtCustomerMovement, r.KarsiAciklama);
    (r.BA == 'B' ? row.ALACAK : row.BORC) = amount.local;
    row.DOVIZ_TURU = amount.currency;
    row.DOVIZ_TUTAR = amount.foreign;
    row.HAREKET_TURU = 'K';
    row.SUBE_KODU = NeededSession().Branch();
    row.PLASIYER_KODU = r.PlasiyerKodu;
    row.PROJE_KODU = r.ProjeKodu;
    row.ENT_REF_KEY = r.EntegRefKey;
    row.RAPOR_KODU2 = r.Yedek1;
    row.ONAYTIPI = r.OnayTipi;
    row.ONAYNUM = r.OnayNum;
    return row;
}

// Nothing is read while others wait for the customer: what has to be known is asked just before, in the same trip. A
// refusal takes the movement back with the transfer.
int TTransferPosting::WriteCustomerMovement()
{
    // Empty when the company posts no ledger, since MakeLedgerLines wasn't called then.
    QStringList used;
    for (const Enteg_rec& each : lines)
        used += each.Kod;
    const TBasisClass& session = NeededSession();
    const auto noAccounts = MissingAccountsQuestion(used);
    const auto lockedOne = LockedCustomerQuestion(customers, {session.Module(), session.Program()});
    QStringList missing;
    QString locked;
    // Stays -1 without a customer, the value that the result uses for no movement.
    int key = -1;
    if (customers.isEmpty())
        std::tie(missing, locked) = AskTogether(noAccounts, lockedOne);
    else {
        const auto [movement, itsKey] = NewMovement(CustomerMovement());
        // The two checks are asked ahead of the insert. Their answers are only looked at
        // afterwards, so the movement may already be in the transaction when a warning is raised.
        std::tie(missing, locked, std::ignore, key) = AskTogether(noAccounts, lockedOne, movement, itsKey);
    }
    if (!missing.isEmpty())
        RaiseWarning(missing.join(", ") + ' ' + Msg(1498, "is missing in the chart of accounts or"));
    if (!locked.isEmpty())
        RaiseWarning(locked + ' ' + Msg(-1369, "is locked for documents of this kind"));
    return key;
}

// ---- Ledger lines

QString TTransferPosting::LedgerAccountOf(const QString& bankAccount) const
{
    const QString account = accounts.Unlocked(bankAccount).MuhKodu;
    // Stops while the lines are still in memory, before any movement is written.
    if (account.isEmpty())
        RaiseWarning(bankAccount + ' ' + Msg(37, 334, "is a bank account without a ledger account"));
    return account;
}

Enteg_rec TTransferPosting::CommonLine() const
{
    Enteg_rec common;
    InitPostingRecord(common, cashRegister);
    common.MGecDK = "DD";
    common.KayitTipi = ktYeni;
    common.Tarih = common.Belge_Tarih = r.BnkOpTarih;
    SetPostingRecordEntered(common);
    common.EntegrefKey = r.EntegRefKey;
    common.modulchoice = TransferTitle(r.IslemTipi);
    // A transfer without a receipt number is filed under its reference number, so the document
    // number isn't left blank for lack of a receipt.
    common.Belge_No = r.DekontNo.isEmpty() ? r.ReferansNo : r.DekontNo;
    common.Belge_Tipi = "Dekont";
    common.Odeme_Turu = "Banka";
    common.KaynakDovKurBilgisi = GetDovizKurTipi(afAIrs);  // what is no invoice has one source of rates
    common.yedek1 = r.ReferansNo;
    common.OnayNum = r.OnayNum;
    // A missing approval letter counts as 'A' in the ledger, while the movements carry the stored
    // value unchanged.
    common.OnayTipi = r.OnayTipi.isNull() ? QChar('A') : r.OnayTipi;
    return common;
}

void TTransferPosting::AddLine(const QString& account, QChar side, const TTransferAmount& amount, const QString& text)
{
    line.Kod = account;
    // The sign carries the side: 'B' is positive, 'A' negative. An outgoing 1000 gives -1000 on
    // the bank's account and +1000 on the counterpart's, which sum to zero.
    line.Tutar = side == 'B' ? amount.local : -amount.local;
    line.Doviz_Tipi = uint8_t(amount.currency);
    line.DovTut = amount.currency ? amount.foreign : 0;
    line.Aciklama = text;
    lines.push_back(line);
}

void TTransferPosting::AddTransferLines()
{
    // The reference code is kept only if the own bank account asks for one. The counterpart's line
    // below uses the same code, as nothing resets it in between.
    line.MuhRefKod = accounts.Unlocked(r.KorHesKodu).RefGerekli ? r.MuhRefKod : QString();
    line.proje_kodu = r.ProjeKodu;
    AddLine(LedgerAccountOf(r.KorHesKodu), r.BA, OwnAmount(), Text(txtOwnLine, r.YevAciklama));

    const bool customer = r.IslemTipi == dtCariHvl;
    // A customer's account comes from the list read in the constructor, a bank account's from its
    // own record; an unknown customer yields an empty one.
    const QString account = customer ? customerAccounts.value(r.KarsiHesKod) : accounts.Unlocked(r.KarsiHesKod).MuhKodu;
    if (account.isEmpty())
        RaiseWarning(r.KarsiHesKod + ' ' + Msg(37, 335, "has no ledger account"));
    AddLine(
        account, OtherSide(r.BA), CounterAmount(), Text(customer ? txtCustomerLine : txtCounterLine, r.YevAciklama));
}

void TTransferPosting::AddChargeLines()
{
    // Changes the shared line, so it has to run before the AddLine calls of the same charge.
    const auto takeCodesOf = [&](const TMasrafGrubu& charge, const QString& noAccount) {
        if (charge.MuhKodu.isEmpty())
            RaiseWarning(noAccount);
        line.MuhRefKod = charge.MuhRefKod;
        line.proje_kodu = charge.ProjeKodu;
    };
    // Each charge gives two lines of equal amount on opposite sides, so it balances by itself.
    for (const TPaidCharge& charge : charges) {
        const TTransferAmount amount = AmountOfCharge(charge.of);
        takeCodesOf(charge.of, charge.noExpenseAccount);
        AddLine(LedgerAccountOf(charge.of.KorHesKodu), charge.of.BA, amount, Text(charge.bankKind, charge.bankText));
        AddLine(charge.of.MuhKodu, OtherSide(charge.of.BA), amount, Text(charge.expenseKind, charge.expenseText));
    }
    // For an incoming 1000 with 10 deducted, the lines are +990 on the bank, -1000 on the customer
    // and +10 here, together zero.
    if (Deducted()) {  // it makes up what the own account moved less
        takeCodesOf(r.DigMas, Msg(37, 336, "The ledger account of the charge is missing"));
        AddLine(r.DigMas.MuhKodu, r.BA, AmountOfCharge(r.DigMas), Text(txtChargeLine, r.DekontNo + " DİĞER MASRAFLAR"));
    }
}

void TTransferPosting::MakeLedgerLines()
{
    // Resets the shared line first; transfer lines come before the charges, which replace its
    // reference code and project.
    line = CommonLine();
    AddTransferLines();
    AddChargeLines();
}

TFisNo TTransferPosting::WriteLedgerLines()
{
    // On a correction the old record has to be processed first, since GetOldRecFound decides how
    // each new line is marked.
    const auto provider = createARProvider();
    if (correction)
        provider->ProcessOldRecord(r.EntegRefKey);
    for (Enteg_rec& each : lines) {
        if (correction)
            each.KayitTipi = provider->GetOldRecFound() ? ktDegisen : ktIslenmis;
        provider->AddToAccList(each);
    }
    provider->ProcessNewRecord(QString::number(NeededSession().Branch()));
    // The voucher's number is read only after the new record has been processed.
    return {provider->FPrintYilKodu, provider->FPrintAyKodu, provider->GetFisNo()};
}
}

THavaleIslendi HavaleHesaplaraIsle(const THavaleKaydi& Kayit, const std::optional<THavaleDuzeltme>& Duzeltme)
{
    TTransferPosting posting(Kayit, Duzeltme);
    THavaleIslendi done;
    const bool ledger = NeededSession().Company().MhHesEnt == 'E';
    // Has to precede the movements: the customer step checks the accounts of these lines, and a
    // missing ledger account is refused before anything is written.
    if (ledger)
        posting.MakeLedgerLines();
    posting.WriteBankMovements();
    // Runs for every kind of transfer, because the check of the ledger accounts happens in there
    // as well.
    done.CariIncKeyNo = posting.WriteCustomerMovement();
    // A correction goes through even if the company posts no ledger now. No lines were made in
    // that case, so only the old record's entries are dealt with.
    if (ledger || (Duzeltme && Duzeltme->Muhasebede))
        done.Fis = posting.WriteLedgerLines();
    return done;
}
