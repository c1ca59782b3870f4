/*
 * Saves, corrects, reverses, cancels and sets the status of bank transfers, each function inside
 * one joined transaction. Those that work on a stored record lock it first, compare it with what
 * the user saw where that is given, and run the checks that raise a warning before anything is
 * written. Movements are made by HavaleHesaplaraIsle and removed by BankaIslemIptal, so a
 * correction removes the old ones by the stored record, updates the row and posts anew. Saving,
 * reversing and cancelling also register, before they commit, a question that settles a lost
 * answer.
 */
#include "module/banking/engine/transfers/transfers.h"
#include "module/banking/rules/accounts/bank_accounts.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/data_lock.h"
#include "module/core/settings/number_settings.h"
#include "module/core/sql/literals.h"
#include "module/core/text/text.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/posting/accounts/customer_lists.h"
#include "module/invoice/posting/ledger/posted.h"
#include "module/ui/approval/process.h"
#include "platform/database/joined_transaction.h"

// ---- Refusals

static void NeedTransferVerdict(const Verdict& verdict)
{
    if (!verdict)
        RaiseWarning(verdict.reason);
}

// The user's right, the record's day, and a lock that somebody has put on it.
static void NeedTransferRight(const THavaleKaydi& record, TProgramOperation operation)
{
    const TProgramNo program = TransferProgram(record.IslemTipi);
    // The closed days are looked up by this date, so a record without one is refused before the
    // lookup.
    if (IsZeroDate(record.BnkOpTarih))
        RaiseWarning(Msg(34032, "The transfer has no date"));
    NeedTransferVerdict(CheckDateLockForDate(program, operation, record.BnkOpTarih));
    // Asked by number, and so not for a new record: its number may still change in InsertTransfer,
    // which runs after this check.
    if (operation != poRecord)
        NeedTransferVerdict(MayChange(program, JoinKeyValues({record.ReferansNo}), operation));
}

static void NeedUnpaired(const THavaleKaydi& record)
{
    // Correcting and reversing ask this. Cancelling does not, because it takes both records of the
    // pair.
    if (!record.TersReferansNo.isEmpty())
        RaiseWarning(record.ReferansNo + ' ' + Msg(34033, "has a reverse record:") + ' ' + record.TersReferansNo);
}

// A transfer that is a row of an invoice's collection stays what it was taken as, until that row is deleted.
static void NeedUncollected(const THavaleKaydi& record)
{
    if (record.IslemTipi != dtCariHvl || record.BA != 'B')
        return;
    // The invoice number that the user is told is cut out of the key of the collection row: 15
    // characters from the fourth on.
    if (TXQuery q; q.RecSQL(Sql(
            "Select Substr(ENTEGREFKEY, 4, 15) From TBLTAHSILAT Where TAHTIP = 4 And SOZKODU = %1", record.ReferansNo)))
        RaiseWarning(Msg(34259, "Transfer %1 pays invoice %2.").arg(record.ReferansNo, q.Fields(0).AsString()));
}

TKarsiliksizTahsilat HavaleParasi(const THavaleKaydi& Kayit)
{
    // The customer is named only where he pays us. For an outgoing transfer or one between banks
    // CariKod stays empty.
    return {.BelgeTipi = tkHavale,
        .BelgeNo = Kayit.ReferansNo,
        .Tutar = Kayit.Tutar,
        .Tarih = Kayit.BnkOpTarih,
        .DovTip = Kayit.DovizTipi,
        .DovTutar = Kayit.DovizTutar,
        .KorHesKodu = Kayit.KorHesKodu,
        .CariKod = Kayit.IslemTipi == dtCariHvl && Kayit.BA == 'B' ? Kayit.KarsiHesKod : QString()};
}

static bool PaysTheSame(const THavaleKaydi& a, const THavaleKaydi& b)
{
    // Decides in CorrectTransfer whether the collection and the matched amounts are checked. A new
    // description passes as the same payment, 100 changed to 100.50 does not. The own account is
    // not compared here; the caller does that where it matters.
    return std::tie(a.KarsiHesKod, a.BA, a.Tutar, a.DovizTipi, a.DovizTutar)
        == std::tie(b.KarsiHesKod, b.BA, b.Tutar, b.DovizTipi, b.DovizTutar);
}

static void NeedOpenAccounts(const THavaleKaydi& record)
{
    // The cards are read together and then looked at one by one. A code without a card is passed
    // over. The result of Unlocked is dropped, so it can refuse only by raising.
    const TBankaHesaplari accounts(record.BankAccounts());
    for (const QString& code : record.BankAccounts())
        if (accounts.Find(code))
            accounts.Unlocked(code);
}

// Who paid whom, when and how much; texts and status may differ.
static bool IsSameTransfer(const THavaleKaydi& one, const THavaleKaydi& other)
{
    const auto essence = [](const THavaleKaydi& r) {
        // The day counts without its time. The values are copied into the tuple, since date()
        // gives a temporary that std::tie could not refer to.
        return std::tuple(r.KorHesKodu, r.KarsiHesKod, r.BA, r.BnkOpTarih.date(), r.DekontNo, r.Tutar, r.GelGid.Tutar,
            r.Vergi.Tutar, r.DigMas.Tutar);
    };
    return essence(one) == essence(other);
}

static THavaleKaydi LockSeenTransfer(const QString& number, const THavaleKaydi* seen)
{
    // Locked first and compared after, so that nobody can change the record between the comparison
    // and the writing. Without a seen record there is nothing to compare.
    THavaleKaydi stored = LockTransfer(number);
    if (seen && !IsSameTransfer(stored, *seen))
        RaiseWarning(number + ' ' + Msg(34037, "was changed by another user meanwhile"));
    return stored;
}

// Amounts are rounded once, so that the record, its movements and its ledger lines agree to the kuruş.
static void SettleAmounts(THavaleKaydi& record)
{
    // Rounded before the test below: with two decimals an amount of 0.004 becomes 0 and is
    // refused.
    const int decimals = GetNDSVal()[ndstTutar];
    for (double* amount : {&record.Tutar, &record.GelGid.Tutar, &record.Vergi.Tutar, &record.DigMas.Tutar})
        *amount = RoundToDecimals(*amount, decimals);
    if (record.Tutar <= 0)
        RaiseWarning(Msg(34034, "The amount must be above 0"));
    // With an amount of 100, deducted charges of 100 are refused and 99.99 pass, so something is
    // left to transfer.
    if (record.DigMasTutarDus && record.DigMas.Tutar >= record.Tutar)
        RaiseWarning(Msg(34035, "Charges that are deducted must be less than the amount"));
}

// ---- Saving

// Should the answer to the commit get lost, the record itself tells whether it went through.
static void CommitNewTransfer(db::JoinedTransaction& transaction, const THavaleKaydi& record)
{
    // Must be registered before the commit, and after InsertTransfer has settled the number. The
    // contents are compared as well, because the number alone could belong to somebody else's
    // record. The lambda keeps its own copy of the record.
    Database().settleLostCommitBy([record] {
        const auto stored = ReadTransfer(record.ReferansNo);
        return stored && IsSameTransfer(*stored, record) && stored->TersReferansNo == record.TersReferansNo;
    });
    transaction.commit();
}

static void BeginTransferApproval(THavaleKaydi& record, const QString& path)
{
    const TProgramNo program = TransferProgram(record.IslemTipi);
    // Runs between inserting and posting: the row must exist for the update below, and the record
    // must carry its approval number when it is handed to HavaleHesaplaraIsle. For a customer in a
    // company with ledger integration the tables become
    // TblBnkLogTra,TblBnkHesTra,TblCahar,TblMuhagec.
    TWorkFlowTra approval{.PATHKODU = path,
        .MODULNO = program.module,
        .PROGRAMNO = program.program,
        .DURUMU = wfDBeklemede,
        .DBOPTYPE = wfOpInsert,
        .WFONTABLES = "TblBnkLogTra,TblBnkHesTra",
        .WFPROCESSTYPE = wfProInsert};
    if (record.IslemTipi == dtCariHvl)
        approval.WFONTABLES += ",TblCahar";
    if (NeededSession().Company().MhHesEnt == 'E')
        approval.WFONTABLES += ",TblMuhagec";
    approval.ILKACIKLAMA = approval.GetUpdInsValue() + '[' + Msg(37, 27, "Transfers") + "] "
        + Msg(37, 354, "Reference no") + ':' + record.ReferansNo;
    approval.ExecMainProcess(wfProNone);
    // Number and type are read after the process has run, and go both into the record in memory
    // and into the row that was already inserted.
    record.OnayNum = approval.Number();
    record.OnayTipi = approval.FDBOPTYPE();
    TXQuery().Execute(Sql("Update TBLBNKLOGTRA Set ONAYNUM = %1, ONAYTIPI = %2 Where REFERANSNO = %3", record.OnayNum,
        record.OnayTipi, record.ReferansNo));
}

THavaleSonucu SaveNewTransfer(THavaleKaydi Kayit, const QString& OnayYolu)
{
    const ProgramScope program(TransferProgram(Kayit.IslemTipi));
    NeedTransferRight(Kayit, poRecord);
    SettleAmounts(Kayit);
    // Whatever the caller put here is replaced; only an approval path may change it again.
    Kayit.OnayTipi = 'A';
    db::JoinedTransaction transaction(Database());
    InsertTransfer(Kayit);
    if (!OnayYolu.trimmed().isEmpty())
        BeginTransferApproval(Kayit, OnayYolu);
    const THavaleIslendi posted = HavaleHesaplaraIsle(Kayit);
    CommitNewTransfer(transaction, Kayit);
    return {std::move(Kayit), posted};
}

static TBankaIslemi DeedOfTransfer(const THavaleKaydi& record)
{
    // An empty or non-numeric Yedek3 becomes 0, as toInt does.
    return {.EntegrefKey = record.EntegRefKey,
        .Baslik = TransferTitle(record.IslemTipi),
        .ReferansNo = record.ReferansNo,
        .TersReferansNo = record.TersReferansNo,
        .Yedek3 = record.Yedek3.toInt(),
        .CokluSatir = TransferProgram(record.IslemTipi).program == 15};
}

// Removes the movements of the earlier save, and keeps what the new ones take over.
static THavaleDuzeltme UnpostTransfer(const THavaleKaydi& stored)
{
    THavaleDuzeltme correction;
    // Read before the cancelling below, which removes the movements that these answers come from.
    // The text is that of the first movement by INCKEYNO.
    std::tie(correction.HesTraYedek15, correction.Muhasebede) = AskTogether(
        TQuestion<QString>{
            Sql("Select YEDEK15 From BNKHESTRA Where KORHESKODU = %1 And ENTEGREFKEY = %2 Order By INCKEYNO",
                stored.KorHesKodu, stored.EntegRefKey),
            [](const CachedRows& rows) { return rows.Text("YEDEK15"); }},
        PostedQuestion(stored.EntegRefKey));
    TBankaIslemi deed = DeedOfTransfer(stored);
    // Keeps the record's own row, which CorrectTransfer updates next. CancelTransfer leaves this
    // unset, and there the row goes too.
    deed.LogKoru = true;
    BankaIslemIptal(deed);
    return correction;
}

// Two corrections that swap their customers must take them in one order.
static void LockTransferCustomers(const THavaleKaydi& before, const THavaleKaydi& after)
{
    // One user changes C1 to C2 while another changes C2 to C1: holding both customers in one call
    // keeps them from waiting for each other. An unchanged customer needs no such order.
    if (before.IslemTipi == dtCariHvl && before.KarsiHesKod != after.KarsiHesKod)
        HoldCustomers({before.KarsiHesKod, after.KarsiHesKod});
}

// The number alone does not tell, for it stays on the record when reversing sets the type to 'A'.
static bool TransferWaits(const THavaleKaydi& record) { return record.OnayNum > 0 && record.OnayTipi == 'I'; }

bool IsPostedElsewhere(const THavaleKaydi& stored)
{
    const bool ofCustomer = stored.IslemTipi == dtCariHvl;
    // The other side is a customer or a bank account, depending on the kind of transfer. Both
    // lists are asked for together, the one of customers being empty where there is none.
    const auto [banks, customers] = AskTogether(TBankaHesaplari::Question(stored.BankAccounts()),
        CariHesapKodlariQuestion(ofCustomer ? QStringList{stored.KarsiHesKod} : QStringList()));
    const auto ofBank = [&](const QString& code) {
        const TBankaHesabi* account = banks.Find(code);
        return account ? account->MuhKodu : QString();
    };
    // Without ledger integration the second question is not sent at all.
    return NeededSession().Company().MhHesEnt == 'E'
        && Ask(PostedElsewhereQuestion(stored.EntegRefKey,
            {ofBank(stored.KorHesKodu),
                ofCustomer ? customers.value(stored.KarsiHesKod) : ofBank(stored.KarsiHesKod)}));
}

THavaleSonucu CorrectTransfer(THavaleKaydi Kayit, const THavaleKaydi* Gorulen)
{
    const ProgramScope program(TransferProgram(Kayit.IslemTipi));
    // The rights are checked twice, here for the new day and below for the stored one. A transfer
    // can thus be moved neither into a closed day nor out of one.
    NeedTransferRight(Kayit, poChange);
    SettleAmounts(Kayit);
    db::JoinedTransaction transaction(Database());
    const THavaleKaydi stored = LockSeenTransfer(Kayit.ReferansNo, Gorulen);
    NeedUnpaired(stored);
    if (!IsPostedByThisProgram(stored, Kayit.IslemTipi))
        RaiseWarning(stored.ReferansNo + ' ' + Msg(34036, "cannot be corrected here"));
    NeedTransferRight(stored, poChange);
    // Changes of texts, dates or charges alone skip both checks, so a collected transfer can still
    // get another description.
    if (!PaysTheSame(stored, Kayit)) {
        NeedUncollected(stored);
        EslesmisTutarKontrol(HavaleParasi(stored), HavaleParasi(Kayit));
    }
    NeedOpenAccounts(stored);
    LockTransferCustomers(stored, Kayit);

    // An approval may have been given since the record was shown.
    Kayit.OnayTipi = stored.OnayTipi;
    Kayit.OnayNum = stored.OnayNum;
    // The key stays, so the new movements are found under the same one as those removed. The
    // several charges are also taken from the stored record, whatever the caller passed.
    Kayit.EntegRefKey = stored.EntegRefKey;
    Kayit.Masraflar = stored.Masraflar;
    Kayit.TersReferansNo.clear();
    const THavaleDuzeltme correction = UnpostTransfer(stored);
    UpdateTransfer(Kayit);
    const bool sameAccounts = stored.KorHesKodu == Kayit.KorHesKodu && stored.KarsiIBANNo == Kayit.KarsiIBANNo;
    // Another own account or another IBAN counts as another payment too, even if customer and
    // amount are the same.
    if (TransferWaits(stored) && !(sameAccounts && PaysTheSame(stored, Kayit)))
        WFObjProcess::BeginAnew(stored.OnayNum);  // whoever agreed to the other payment decides again
    const THavaleIslendi posted = HavaleHesaplaraIsle(Kayit, correction);
    transaction.commit();
    return {std::move(Kayit), posted};
}

// ---- Reversing

// A record that is reversed leaves nothing to approve: both count, and together they are nothing.
static void EndTransferApproval(const THavaleKaydi& record)
{
    // Held before they are updated. The record's own table is not in the list below, since
    // ReverseTransfer writes the type of that row itself.
    HoldMovements(Sql("ONAYNUM = %1", record.OnayNum));
    for (const char* table : {"TBLBNKHESTRA", "TBLCAHAR", "TBLMUHAGEC"})
        TXQuery().Execute(
            Sql("Update %1 Set ONAYTIPI = 'A' Where ONAYNUM = %2 And ONAYTIPI = 'I'", SqlPiece{table}, record.OnayNum));
    TWorkFlowTra::DeleteCondition(record.OnayNum);
}

static THavaleKaydi ReverseRecordOf(const THavaleKaydi& source, const QDateTime& day)
{
    THavaleKaydi reverse = source;
    reverse.TersKayit = true;
    reverse.TersReferansNo = source.ReferansNo;
    // Only a proposal: InsertTransfer takes another where this one is taken.
    reverse.ReferansNo = SonrakiBankaLogRefNo(source.ReferansNo);
    reverse.BnkOpTarih = day;
    reverse.BA = OtherSide(source.BA);
    reverse.OnayTipi = 'A';
    // A charge without an amount keeps its side as it is, because OtherSide would turn even an
    // empty one into 'B'. An incoming transfer with a charge on 'A' becomes an outgoing one with
    // the charge on 'B'.
    for (TMasrafGrubu* charge : {&reverse.GelGid, &reverse.Vergi, &reverse.DigMas})
        if (charge->Tutar > 0)
            charge->BA = OtherSide(charge->BA);
    return reverse;
}

THavaleSonucu ReverseTransfer(const QString& ReferansNo, const QDateTime& Tarih, const THavaleKaydi* Gorulen)
{
    db::JoinedTransaction transaction(Database());
    // Read before the program scope is set, since only the record tells which program it belongs
    // to.
    THavaleKaydi source = LockSeenTransfer(ReferansNo, Gorulen);
    const ProgramScope program(TransferProgram(source.IslemTipi));
    NeedUnpaired(source);
    NeedUncollected(source);
    THavaleKaydi reverse = ReverseRecordOf(source, Tarih);
    // Checked as a new record on the day of the reversal. The day of the source is not asked,
    // because its movements stay.
    NeedTransferRight(reverse, poRecord);
    InsertTransfer(reverse);
    // Must come before OnayTipi is set below, which ends the waiting that is tested here.
    if (TransferWaits(source))
        EndTransferApproval(source);
    // Written after the insert, when the number of the reverse record is final.
    source.TersReferansNo = reverse.ReferansNo;
    source.OnayTipi = 'A';
    UpdateTransfer(source);
    if (DeedOfTransfer(source).CokluSatir && !source.EntegRefKey.isEmpty())
        ReleaseMatchedMovements(source.EntegRefKey);
    const THavaleIslendi posted = HavaleHesaplaraIsle(reverse);
    CommitNewTransfer(transaction, reverse);
    return {std::move(reverse), posted};
}

// ---- Cancelling, and the status

void CheckTransferMayGo(const THavaleKaydi& Kayit)
{
    NeedTransferRight(Kayit, poDelete);
    NeedUncollected(Kayit);

    // A payment into a time deposit stays once interest was run on it.
    if (Kayit.IslemTipi == dtVadeliParaYatirma
        && TXQuery().RecSQL(Sql("Select 1 From BNKLOGTRA t Join BNKHESSABIT h On h.KORHESKODU = t.KORHESKODU"
                                " Where h.HESAPTIPI = %1 And t.ISLEMTIPI = %2 And t.KORHESKODU = %3"
                                " And t.VADETARIH >= %4 And Coalesce(t.YEDEK15, '') = %5",
            int(dtVadeli), int(dtFaizIsletme), Kayit.KorHesKodu, Kayit.EffektifTarih, Kayit.Yedek15)))
        RaiseWarning(Msg(37, 2951, "Interest was run on this time deposit"));
}

QString CancelTransfer(const QString& ReferansNo, const THavaleKaydi* Gorulen)
{
    db::JoinedTransaction transaction(Database());
    const THavaleKaydi record = LockSeenTransfer(ReferansNo, Gorulen);
    const ProgramScope program(TransferProgram(record.IslemTipi));
    CheckTransferMayGo(record);
    // Both of a pair go together, so a closed day or a lock of either one refuses the whole. The
    // accounts are checked once, as the reverse record is a copy with the same ones.
    if (const auto other = record.TersReferansNo.isEmpty() ? std::nullopt : ReadTransfer(record.TersReferansNo))
        CheckTransferMayGo(*other);
    NeedOpenAccounts(record);
    if (TransferWaits(record))
        TWorkFlowTra::DeleteCondition(record.OnayNum);
    for (const QString& number : {record.ReferansNo, record.TersReferansNo})  // the numbers are free for others now
        if (!number.isEmpty())
            DeleteLockedData(TransferProgram(record.IslemTipi), JoinKeyValues({number}));
    const QString told = BankaIslemIptal(DeedOfTransfer(record));
    // Here success means that the record is gone. Registered before the commit, like that of a new
    // transfer.
    Database().settleLostCommitBy([ReferansNo] { return !ReadTransfer(ReferansNo); });
    transaction.commit();
    return told;
}

void SetTransferStatus(const QString& ReferansNo, int Durum)
{
    db::JoinedTransaction transaction(Database());
    // UpdateTransfer takes the whole record, so it is read afresh under the lock; an older copy
    // could undo what others changed.
    THavaleKaydi record = LockTransfer(ReferansNo);
    NeedTransferRight(record, poChange);
    record.Durum = Durum;
    UpdateTransfer(record);
    transaction.commit();
}
