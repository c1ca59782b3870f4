// A payment in the tables. Everything that it writes carries the document's key, so that the next save, or a
// cancellation, finds it.
#include "module/banking/cash_registers.h"
#include "module/banking/rules/cards/card_object.h"
#include "module/banking/rules/cards/card_steps.h"
#include "module/banking/rules/open_items/closing_entry.h"
#include "module/banking/rules/open_items/closing_pairs.h"
#include "module/core/format/numbers.h"
#include "module/core/sql/key_list.h"
#include "module/invoice/posting/accounts/customer_lists.h"
#include "module/invoice/posting/ledger/accounts.h"
#include "module/invoice/posting/ledger/provider_factory.h"
#include "module/ui/services/after_commit.h"
#include "platform/database/joined_transaction.h"
#include "platform/ui/questions.h"

// Saves a payment's rows to the tables and takes them back. A save runs through customer, cash,
// bank and ledger in that order, inside the caller's transaction. When the document is saved
// again, customer rows of equal worth are corrected in place, cash rows are answered by opposite
// ones, and bank rows are rewritten unless the bank has already paid. cashMoves gathers the
// registers touched by writing and taking back until their limits are checked, and written carries
// the keys of new customer rows to the closing of open items. Cancelling and closing both end by
// emptying the object.
static db::Cell LetterCell(QChar value) { return value <= ' ' ? db::Cell() : TextCell(value); }

void TKKObject::KKHesaplaraIsle(bool YeniBelgeMi, bool FirmaKK, bool IadeFirmaKK)
{
    cashMoves.clear();
    CardStep(Msg(37, 2246, "The customer's movements could not be saved."), [&] { WriteCustomer(YeniBelgeMi); });
    // TakeBackCash answers every valid cash row under the key, so it must run before WriteCash, or
    // it would cancel the new rows too.
    if (!YeniBelgeMi)
        TakeBackCash();
    CardStep(Msg(37, 2245, "The cash movements could not be saved."), [&] {
        WriteCash();
        CheckCashLimits();
    });
    std::vector<int> instalments;
    if (!YeniBelgeMi)
        instalments = SettledInstalments();
    // An empty list means that no paid rows can be kept as they are. TakeBackBank then clears the
    // rows for WriteBank, and raises if one of them was paid. With keys in the list the bank rows
    // are neither deleted nor written.
    if (!YeniBelgeMi && instalments.empty())
        TakeBackBank();
    CardStep(Msg(37, 2247, "The bank movements could not be saved."), [&] {
        if (instalments.empty())
            instalments = WriteBank();
        if (FirmaKK && !IadeFirmaKK)
            WriteStatements(instalments);
    });
    Database().run(FirmaKK ? "update odeme set update_kodu=null where entegrefkey=$1"
                           : "update tahsilat set update_kodu=null where entegrefkey=$1",
        {TextCell(FInputRec.Entegrefkey)});
    CardStep(Msg(37, 2249, "The ledger lines could not be saved."), [&] { PostLedger(YeniBelgeMi); });
}

// A row that is worth the same is corrected where it stands: what it has closed stays closed.
void TKKObject::WriteCustomer(bool isNew)
{
    using TWorth = std::tuple<QString, double, double, int, double>;
    // Two ways to pay may be worth the same, hence a multimap. Each match is erased, so two rows
    // of 50 take over two different keys.
    std::multimap<TWorth, int> standing;
    if (!isNew) {
        HoldMovements(CustomerRows());
        const CachedRows rows(Database().run(
            ("Select * From TBLCAHAR Where " + CustomerRows() + " Order By INC_KEY_NUMBER").toStdString()));
        for (int i = 0; i < rows.RowCount(); i++)
            standing.emplace(TWorth(rows.Text("CARI_KOD", i), rows.Float("BORC", i), rows.Float("ALACAK", i),
                                 rows.Integer("DOVIZ_TURU", i), rows.Float("DOVIZ_TUTAR", i)),
                rows.Integer("INC_KEY_NUMBER", i));
    }
    written.clear();
    for (const TCariSatiri& row : customer) {
        TCariHareketRecord m = row.Hareket;
        // With 100 and 50 standing and 100 and 70 to write, 100 keeps its key, 70 is inserted and
        // 50 is deleted below. Dates and texts are no part of the worth, so a change in them is an
        // update.
        const auto same = standing.find(TWorth(m.CARI_KOD, m.BORC, m.ALACAK, m.DOVIZ_TURU, m.DOVIZ_TUTAR));
        const bool stands = same != standing.end();
        if (stands) {
            m.Islem = 'U';
            m.INC_KEY_NUMBER = same->second;
            standing.erase(same);
        }
        int key = 0;
        if (QString locked; !CariHareketKaydet(m, locked, key, true))
            RaiseWarning(locked + ' ' + Msg(-1369, "is locked"));
        // Only inserted rows go to OzelHesapKapatmaIslemleri; a corrected one may have closed
        // something already.
        if (!stands)
            written.push_back(key);
    }
    std::vector<int> gone;
    for (const auto& [worth, key] : standing)
        gone.push_back(key);
    if (!gone.empty())
        Database().run(("Delete From TBLCAHAR Where INC_KEY_NUMBER In " + KeyList(gone)).toStdString());
}

void TKKObject::WriteCash()
{
    // Matched to the cells below by position, so the two lists change together.
    static const std::string kColumns[] = {"sube_kodu", "ksmas_kod", "cari_muh", "kod", "plasiyer_kodu", "io", "tutar",
        "fisno", "tarih", "kull_id", "aciklama", "tip", "proje_kodu", "kur", "doviztut", "kaynak", "entegrefkey",
        "krtsozmasinckeyno", "taksit", "gecerli", "kredi_kart_no", "refkod"};
    std::vector<std::vector<db::Cell>> rows;
    for (const TKasaSatiri& row : cash) {
        rows.push_back({WholeCell(NeededSession().Branch()), TextCell(row.KSMAS_KOD), "C", TextCell(FInputRec.CKod),
            TextCell(row.PLASIYER_KODU), TextCell(row.IO), NumberCell(row.TUTAR), TextCell(row.FISNO.left(15)),
            DayCell(FInputRec.BelgeTarih), WholeCell(NeededSession().User()), TextCell(row.ACIKLAMA.left(100)),
            IsFatura() ? "F" : "C", TextCell(row.PROJE_KODU), NumberCell(row.KUR), NumberCell(row.DOVIZTUT),
            IsFatura() ? "2" : "1", TextCell(FInputRec.Entegrefkey), WholeCell(row.KRTSOZMASINCKEYNO),
            WholeCell(row.TAKSIT), "E", TextCell(Line(row.Satir).KartNo), TextCell(Line(row.Satir).ReferansKodu)});
        cashMoves.insert({row.KSMAS_KOD, row.IO[0], FInputRec.BelgeTarih});
    }
    if (!rows.empty())
        Database().insertMany("tblkasa", kColumns, rows);
}

// Of all that was written and taken back together. Two who use a register with limits wait for each other here, so the
// second sees what the first has put in. A register that only warns refuses an invoice all the same.
void TKKObject::CheckCashLimits()
{
    const int branch = NeededSession().Branch();
    // The exchange empties the member first, so a later call does not check the same moves again.
    // The set is sorted by register code, so two payments that share registers lock them here in
    // the same order.
    for (const TCashMove& move : std::exchange(cashMoves, {})) {
        if (!LockLimitedRegister(move.code))
            continue;
        const TKasaBakKont limit = KasaLimitKontrol(branch, move.code, move.io, move.date, 0, 0);
        if (!limit.BakSonuc)
            continue;
        if (limit.KasaKontPol == "D" || (limit.KasaKontPol == "U" && IsFatura()))
            RaiseWarning(limit.UyariStr + ' ' + Msg(-6808, "You cannot continue."));
        // Reached by receipts only, as an invoice was refused above. The text is copied because
        // limit is gone by the time of the commit.
        if (limit.KasaKontPol == "U")
            AfterCommit([warning = limit.UyariStr] { ShowMessageDialog(warning, mkNotice); });
    }
}

// Instalments and netted deductions stand in the account; other deductions beside the instalment that they belong to.
static bool IsMovement(const TBnkHesTraRec& row) { return row.Yaz && (row.HARTURU == 4 || row.Mahsup); }

std::vector<int> TKKObject::WriteBank()
{
    // Both bank tables share these columns. A table's own come first, and cells builds its values
    // in that same order, so a new column needs its value at the same place.
    const auto columns = [](std::vector<std::string> own) {
        own.insert(own.end(),
            {"sube_kodu", "korheskodu", "tarih", "effektiftarih", "vadetarih", "harturu", "ba", "plasiyerkodu",
                "projekodu", "entegrefkey", "tutar", "doviztipi", "doviztutar", "aciklama", "belgeno", "bnkkstinckeyno",
                "onaytipi", "onaynum"});
        return own;
    };
    const auto cells = [&](const TBnkHesTraRec& row, std::vector<db::Cell> own) {
        const db::Cell day = DayCell(FInputRec.BelgeTarih);
        own.insert(own.end(),
            {WholeCell(NeededSession().Branch()), TextCell(row.KORHESKODU), day, day, DayCell(row.VADETARIH),
                WholeCell(row.HARTURU), LetterCell(row.BA), TextCell(row.PLASIYERKODU), TextCell(row.PROJEKODU),
                TextCell(FInputRec.Entegrefkey), NumberCell(row.TUTAR), WholeCell(row.DOVIZTIPI),
                NumberCell(row.DOVIZTUTAR), TextCell(row.ACIKLAMA.left(50)), TextCell(row.BELGENO),
                WholeCell(row.BNKKSTINCKEYNO), LetterCell(FInputRec.OnayTipi > ' ' ? FInputRec.OnayTipi : 'A'),
                WholeCell(FInputRec.OnayNum)});
        return own;
    };
    std::vector<std::vector<db::Cell>> movements, details;
    for (const TBnkHesTraRec& row : bank)
        if (IsMovement(row))
            movements.push_back(cells(row, {"0", "0", NumberCell(row.KUR), "E", WholeCell(Line(row.Satir).IncKeyNo)}));
    if (movements.empty())
        return {};
    // yedek6 takes the key of the way to pay, by which KeepAsBooked and SettledInstalments match
    // the rows on a later save.
    Database().insertMany("tblbnkhestra", columns({"hartipi", "faizoran", "kur", "otoinckeyno", "yedek6"}), movements);

    // Rows with yedek3 = 1 survive TakeBackBank under the same key, so just as many of the newest
    // keys are taken as there are instalments now.
    const std::vector<int> keys = NewestKeys("bnkhestra where entegrefkey=$1 and harturu=4", FInputRec.Entegrefkey,
        size_t(std::ranges::count(bank, 4, &TBnkHesTraRec::HARTURU)));
    // Counts the instalments passed so far, and a deduction belongs to the last of them.
    // Instalment, deduction, deduction, instalment, deduction gives the deductions keys 0, 0 and
    // 1. The rows of bank must keep this order: with a deduction first, instalments - 1 wraps
    // round and at() throws.
    size_t instalments = 0;
    for (const TBnkHesTraRec& row : bank)
        if (row.HARTURU == 4)
            instalments++;
        else if (!row.Mahsup)
            details.push_back(cells(row, {WholeCell(keys.at(instalments - 1)), WholeCell(Line(row.Satir).IncKeyNo)}));
    if (!details.empty())
        Database().insertMany("tblbnkheskstdetay", columns({"bnkhestrainckeyno", "tahsilatinckeyno"}), details);
    return keys;
}

// The lines of an invoice go with its own, a receipt of the cash register has a posting of its own.
void TKKObject::PostLedger(bool isNew)
{
    // Done before the accounts are looked up, so a line worth nothing cannot fail for want of an
    // account.
    std::erase_if(ledger, [](const Enteg_rec& line) { return line.Tutar == 0; });
    QStringList accounts;
    for (const Enteg_rec& line : ledger)
        accounts += line.Kod;
    if (const QStringList missing = ledger.empty() ? QStringList() : MissingAccounts(accounts); !missing.isEmpty())
        RaiseWarning(Msg(37, 2248, "Account %s is missing").replace("%s", missing.join(", ")));
    // With a provider from the caller the lines are only added to it, and processing them is left
    // to the caller. Otherwise own is set and does both, the old record first.
    const auto own = FInputRec.InputARP ? nullptr : createARProvider();
    TBaseARProvider& provider = own ? *own : *FInputRec.InputARP;
    if (own && !isNew)
        own->ProcessOldRecord(FInputRec.Entegrefkey);
    const bool replaced = own ? own->GetOldRecFound() : FInputRec.EntegBulundu;
    for (Enteg_rec& line : ledger) {
        // A first save gives 1. A later one gives 2 if an earlier posting was found and 4 if there
        // was none.
        line.KayitTipi = isNew ? 1 : replaced ? 2 : 4;
        provider.AddToAccList(line);
    }
    if (!own)
        return;
    own->ProcessNewRecord(QString::number(NeededSession().Branch()));
    voucher = {.Yil = own->FPrintYilKodu, .Ay = own->FPrintAyKodu, .No = own->GetFisNo()};
}

// ---- Taking back

// Cash rows are answered by opposite ones, and both no longer count; the rest goes. The ledger comes last, elsewhere.
void TKKObject::TakeBack()
{
    CardStep(Msg(37, 2242, "The customer's earlier movements"), [&] {
        HoldMovements(CustomerRows());
        Database().run(("Delete From TBLCAHAR Where " + CustomerRows()).toStdString());
    });
    TakeBackCash();
    TakeBackBank();
}

QString TKKObject::CustomerRows() const
{
    // Matches the branch, key and HAREKET_TURU that MakeCustomer sets. WriteCustomer and TakeBack
    // choose by it what to delete, so widening it would remove other movements under the key.
    return Sql(
        "SUBE_KODU = %1 And ENT_REF_KEY = %2 And HAREKET_TURU = 'D'", NeededSession().Branch(), FInputRec.Entegrefkey);
}

void TKKObject::TakeBackCash()
{
    const db::Cell key = TextCell(FInputRec.Entegrefkey);
    CardStep(Msg(37, 2241, "The earlier cash movements"), [&] {
        const std::string same =
            "sube_kodu,ksmas_kod,cari_muh,kod,plasiyer_kodu,tutar,fisno,tarih,kull_id,tip,"
            "proje_kodu,kur,doviztut,kaynak,entegrefkey,krtsozmasinckeyno,taksit,kredi_kart_no,refkod";
        // A "G" of 100 is answered by a "C" of 100 on the same day. The answers are born with 'H',
        // so neither the update below nor a later taking back touches them. The insert has to come
        // first, since it finds the originals by their 'E'.
        const CachedRows answers = ReadRows("insert into tblkasa (" + same + ",io,aciklama,gecerli) select " + same
                + ",case io when 'G' then 'C' else 'G' end,left('DÜZELTME '||aciklama,100),'H' from kasa"
                  " where entegrefkey=$1 and gecerli='E' order by sira returning ksmas_kod, io, tarih",
            {key});
        for (int i = 0; i < answers.RowCount(); i++)
            cashMoves.insert({answers.Text("KSMAS_KOD", i), answers.Flag("IO", 'G', i), answers.Date("TARIH", i)});
        Database().run("update kasa set gecerli='H' where entegrefkey=$1 and gecerli='E'", {key});
    });
}

static const std::string kBankRowsOfKey = "bnkhestra where entegrefkey=$1 and coalesce(yedek3,0)<>1";

// What the bank has paid is matched with its statement, and stays.
void TKKObject::TakeBackBank()
{
    const db::Cell key = TextCell(FInputRec.Entegrefkey);
    CardStep(Msg(37, 2243, "The earlier bank movements"), [&] {
        Database().run("delete from bnkheskstdetay where entegrefkey=$1", {key});
        // Deleted and tested in one statement: the rows are gone when the warning is raised, and
        // only the rollback of the caller's transaction brings them back.
        const std::string remove = "with gone as (delete from " + kBankRowsOfKey + " returning yedek1)";
        if (ReadRows(remove + " select 1 from gone where yedek1='E'", {key}).Found())
            RaiseWarning(Msg(9119, "The card payment is on a statement of"));
    });
}

// What the bank keeps of a payment, and when it pays, are the terms of its day. Later ones change nothing in a payment
// that is saved again as it was. The card or contract and the number of instalments stand in the description alone.
void TKKObject::KeepAsBooked(const TTahsilatList& line, std::span<TBnkHesTraRec> rows) const
{
    if (!line.IncKeyNo)
        return;
    const db::Cell key = TextCell(FInputRec.Entegrefkey), way = WholeCell(line.IncKeyNo);
    // Only rows of the same date are looked up, so a payment moved to another day does not keep
    // the terms booked before.
    const CachedRows movements = ReadRows("select * from " + kBankRowsOfKey
            + " and yedek6=$2 and tarih=$3"
              " order by inckeyno",
        {key, way, DayCell(FInputRec.BelgeTarih)});
    if (!movements.Found())
        return;
    const CachedRows details = ReadRows(
        "select * from bnkheskstdetay where entegrefkey=$1 and tahsilatinckeyno=$2 order by inckeyno", {key, way});
    // The blanks on both sides keep " A1 3 " from matching "A1 36".
    const QString terms = QString(" %1 %2 ").arg(line.SozKodu).arg(line.TaksitSay);
    std::vector<TBnkHesTraRec> booked(rows.begin(), rows.end());
    int movement = 0, detail = 0;
    long double more = 0, moreForeign = 0;  // than was booked
    for (TBnkHesTraRec& row : booked) {
        // Movements and details stand in two tables, so each has a counter of its own; inckeyno
        // gives them back in the order in which WriteBank put them in.
        const CachedRows& known = IsMovement(row) ? movements : details;
        const int i = IsMovement(row) ? movement++ : detail++;
        if (i >= known.RowCount() || known.Integer("BNKKSTINCKEYNO", i) != row.BNKKSTINCKEYNO
            || known.Text("KORHESKODU", i) != row.KORHESKODU || known.Flag("BA", ' ', i) != row.BA
            || !(known.Text("ACIKLAMA", i) + ' ').contains(terms))
            return;
        if (IsMovement(row)) {
            more += row.TUTAR - known.Float("TUTAR", i);
            moreForeign += row.DOVIZTUTAR - known.Float("DOVIZTUTAR", i);
        }
        row.TUTAR = known.Float("TUTAR", i);
        row.DOVIZTUTAR = known.Float("DOVIZTUTAR", i);
        row.VADETARIH = known.Date("VADETARIH", i);
    }
    // Instalments of 33.34, 33.33 and 33.33 against booked ones of 33.33, 33.33 and 33.34 differ
    // by 0 in sum, so the booked amounts and dates win. A total of 120 instead of 100 leaves the
    // new rows, and so does a booked row without a counterpart.
    if (movement == movements.RowCount() && detail == details.RowCount() && std::fabs(more) < 0.001L
        && std::fabs(moreForeign) < 0.001L)
        std::ranges::copy(booked, rows.begin());
}

// The keys of the instalments, if the bank has paid one of them and the payment is still the same: its rows stay.
std::vector<int> TKKObject::SettledInstalments() const
{
    const CachedRows known = ReadRows(
        "select * from " + kBankRowsOfKey + " order by inckeyno", {TextCell(FInputRec.Entegrefkey)});
    std::vector<int> instalments;
    bool paid = false;
    int i = 0;
    for (const TBnkHesTraRec& row : bank) {
        if (!IsMovement(row))
            continue;
        if (i == known.RowCount() || known.Text("KORHESKODU", i) != row.KORHESKODU || known.Flag("BA", ' ', i) != row.BA
            || known.Float("TUTAR", i) != row.TUTAR || known.Date("VADETARIH", i).date() != row.VADETARIH.date()
            || known.Integer("YEDEK6", i) != Line(row.Satir).IncKeyNo)
            return {};
        if (row.HARTURU == 4)
            instalments.push_back(known.Integer("INCKEYNO", i));
        paid |= known.IsOn("YEDEK1", i++);
    }
    // Rows that match but are unpaid give an empty list too, and are written anew.
    return paid && i == known.RowCount() ? instalments : std::vector<int>();
}

void KartHareketleriniGeriAl(const QString& Entegrefkey)
{
    TKKObject payment;
    payment.FInputRec.Entegrefkey = Entegrefkey;
    payment.TakeBack();
}

void TKKObject::KKIptal(bool FirmaKK, bool IadeFirmaKK)
{
    const db::Cell key = TextCell(FInputRec.Entegrefkey);
    const bool payment = FirmaKK && !IadeFirmaKK;
    const char* const onStatement =
        "select 1 from kartodemetra where entegrefkey=$1 and 'E' in (hesapozetalindi,odendi,c_yedek1)";
    if (payment && ReadRows(onStatement, {key}).Found())
        RaiseWarning(Msg(9119, "The card payment is on a statement of"));
    TakeBack();
    // Taking back a collection lowers the register, so a cancellation can break a limit as well.
    CardStep(Msg(37, 2241, "The earlier cash movements"), [&] { CheckCashLimits(); });
    if (payment) {
        Database().run("delete from odeme where entegrefkey=$1", {key});
        Database().run("delete from kartodemetra where entegrefkey=$1", {key});
    } else if (!FirmaKK)
        Database().run("delete from tahsilat where entegrefkey=$1", {key});
    if (!IsFatura())
        CardStep(Msg(37, 2244, "The earlier ledger lines"), [&] {
            // No line is added between the two calls, so nothing takes the place of the earlier
            // posting.
            const auto provider = createARProvider();
            provider->ProcessOldRecord(FInputRec.Entegrefkey);
            provider->ProcessNewRecord(QString::number(NeededSession().Branch()));
        });
    Yenile();
}

// ---- Open items

void TKKObject::OzelHesapKapatmaIslemleri()
{
    CardStep(Msg(37, 2240, "The open items could not be closed."), [&] {
        // Finds a customer whose hesaptutmasekli is not 'K', null included; such a one gets
        // nothing closed for an invoice.
        const char* const byBalance = "select 1 from casabit where cari_kod=$1 and coalesce(hesaptutmasekli,' ')<>'K'";
        // Leaves only the lambda, so Yenile below still runs.
        if (written.empty())
            return;
        QStringList keys;
        for (const int key : written)
            keys += QString::number(key);
        if (!IsFatura())
            OzelHesapKapat(FInputRec.CKod, company, -1, keys);
        else if (FInputRec.CariIncKeyNoList.size() == 1 && !ReadRows(byBalance, {TextCell(FInputRec.CKod)}).Found())
            CloseByPayments({{FInputRec.CariIncKeyNoList[0].toInt(), written}});
    });
    Yenile();
}
