// A payment in the tables. Everything that it writes carries the document's key, so that the next save, or a
// cancellation, finds it.
#include "module/banking/card_object.h"
#include "module/banking/card_terms.h"
#include "module/banking/cash_registers.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/special_params.h"
#include "module/core/sql/bound_values.h"
#include "module/core/sql/literals.h"
#include "module/data/writing/procedure_call.h"
#include "module/invoice/posting/ledger/accounts.h"
#include "module/invoice/posting/ledger/provider_factory.h"
#include "platform/base/errors.h"

using Cells = std::vector<db::Cell>;
// An unset letter or a blank is stored as null, not as a character.
static db::Cell Letter(QChar value) { return value <= ' ' ? db::Cell() : db::Cell(QString(value).toStdString()); }
static db::Cell Date(const QDateTime& value) { return TextCell(FormatDateStr(value)); }

// The latest rows of a key: those that were just written, in their order.
static std::vector<int> LastKeys(const char* table, const QString& key, const char* condition, size_t count)
{
    // Older rows may remain under the same key, for instance bank movements that TakeBack leaves,
    // so the newest are taken and then turned round. Of the keys 7, 12 and 13 a count of 2 reads
    // 13 and 12 and returns 12, 13. Table and condition become part of the statement and must be
    // fixed text; only the key is bound.
    const auto rows = Database().run(
        std::string("select inckeyno from ") + table + " where entegrefkey=$1" + condition + " order by inckeyno desc",
        {TextCell(key)});
    std::vector<int> keys;
    for (size_t i = 0; i < std::min(count, rows->rows()); i++)
        keys.push_back(std::stoi(std::string(*rows->text(i, 0))));
    std::ranges::reverse(keys);
    return keys;
}

// Expects the rows of KKKayitlariOlustur and a transaction of the caller, since a warning can be
// raised after some tables have been written.
void TKKObject::KKHesaplaraIsle(bool YeniBelgeMi, bool FirmaKK, bool IadeFirmaKK)
{
    // Must come before the first write: the new rows get the same key, and taking back afterwards
    // would hit them too.
    if (!YeniBelgeMi)
        TakeBack(false);
    WriteCash();
    // The keys are collected in the order of the customer rows, and OzelHesapKapatmaIslemleri
    // pairs the two lists by position.
    written.clear();
    for (TCariSatiri& row : customer) {
        QString locked;
        int key = 0;
        if (!CariHareketKaydet(row.Hareket, locked, key, true))
            RaiseWarning(locked + ' ' + Msg(1549, "The customer's earlier movement was not"));
        written += QString::number(key);
    }
    // Only payments with company cards wait on a statement, and not when IadeFirmaKK is set.
    WriteBank(FirmaKK && !IadeFirmaKK);
    PostLedger(YeniBelgeMi, FInputRec.EntegBulundu);
    // WriteLines stores the ways to pay with "Y" in update_kodu. Clearing it comes last, when the
    // rows of the payment have been written.
    Database().run(
        std::string("update ") + (FirmaKK ? "odeme" : "tahsilat") + " set update_kodu=null where entegrefkey=$1",
        {TextCell(FInputRec.Entegrefkey)});
}

// Inserts the cash rows in one go and then checks the limit of each register concerned.
void TKKObject::WriteCash()
{
    // The cells below follow this order by position, so a column added here needs its cell at the
    // same place.
    static const std::string kColumns[] = {"sube_kodu", "ksmas_kod", "cari_muh", "kod", "plasiyer_kodu", "io", "tutar",
        "fisno", "tarih", "kull_id", "aciklama", "tip", "proje_kodu", "kur", "doviztut", "kaynak", "entegrefkey",
        "krtsozmasinckeyno", "taksit", "gecerli"};
    std::vector<Cells> rows;
    for (const TKasaSatiri& row : cash)
        rows.push_back({WholeCell(NeededSession().Branch()), TextCell(row.KSMAS_KOD), "C", TextCell(FInputRec.CKod),
            TextCell(row.PLASIYER_KODU), TextCell(row.IO), NumberCell(row.TUTAR), TextCell(row.FISNO.left(15)),
            Date(FInputRec.BelgeTarih), WholeCell(NeededSession().User()), TextCell(row.ACIKLAMA.left(100)),
            IsFatura() ? "F" : "C", TextCell(row.PROJE_KODU), NumberCell(row.KUR), NumberCell(row.DOVIZTUT),
            IsFatura() ? "2" : "1", TextCell(FInputRec.Entegrefkey), WholeCell(row.KRTSOZMASINCKEYNO),
            WholeCell(row.TAKSIT), "E"});
    if (rows.empty())
        return;
    Database().insertMany("tblkasa", kColumns, rows);
    // Direction and register together make the key, so a register with rows both in and out is
    // checked once for each direction. The check runs after the insert, when the rows of this
    // payment are already in the table.
    QSet<QString> checked;  // all rows of a register together
    for (const TKasaSatiri& row : cash) {
        if (checked.contains(row.IO + row.KSMAS_KOD))
            continue;
        checked += row.IO + row.KSMAS_KOD;
        const TKasaBakKont limit = KasaLimitKontrol(
            NeededSession().Branch(), row.KSMAS_KOD, row.IO[0], FInputRec.BelgeTarih, 0, 0);
        // With "D" an exceeded limit stops the payment. With "U" it stops an invoice, while a
        // receipt only gets the message and goes on.
        if (limit.BakSonuc && (limit.KasaKontPol == "D" || (limit.KasaKontPol == "U" && IsFatura())))
            RaiseWarning(limit.UyariStr + ' ' + GetModuleMessageText(6808, 255));
        if (limit.BakSonuc && limit.KasaKontPol == "U")
            ShowMessageDialog(limit.UyariStr, 2);
    }
}

// Instalments stand in the account; what the bank keeps of them stands beside, unless it pays the rest alone.
void TKKObject::WriteBank(bool withStatements)
{
    static const std::string kColumns[] = {"sube_kodu", "korheskodu", "hartipi", "tarih", "effektiftarih", "vadetarih",
        "harturu", "ba", "plasiyerkodu", "projekodu", "entegrefkey", "tutar", "doviztipi", "kur", "doviztutar",
        "aciklama", "belgeno", "otoinckeyno", "bnkkstinckeyno", "yedek6", "onaytipi", "onaynum"};
    // The row also stores the key of its way to pay, which ReadLines and WriteLines fill in, so
    // the ways to pay must have their stored keys by now.
    const auto cells = [&](const TBnkHesTraRec& row) -> Cells {
        return {WholeCell(NeededSession().Branch()), TextCell(row.KORHESKODU), "0", Date(FInputRec.BelgeTarih),
            Date(FInputRec.BelgeTarih), Date(row.VADETARIH), WholeCell(row.HARTURU), Letter(row.BA),
            TextCell(row.PLASIYERKODU), TextCell(row.PROJEKODU), TextCell(FInputRec.Entegrefkey), NumberCell(row.TUTAR),
            WholeCell(row.DOVIZTIPI), NumberCell(row.KUR), NumberCell(row.DOVIZTUTAR), TextCell(row.ACIKLAMA.left(50)),
            TextCell(row.BELGENO), "E", WholeCell(row.BNKKSTINCKEYNO),
            WholeCell(FInputList[size_t(row.Satir)].IncKeyNo), Letter(FInputRec.OnayTipi),
            WholeCell(FInputRec.OnayNum)};
    };
    std::vector<Cells> rows, details;
    size_t instalments = 0;
    // Deductions without Mahsup are left for the detail table. Only instalments are counted,
    // because the keys fetched below are theirs alone.
    for (const TBnkHesTraRec& row : bank)
        if (row.Yaz && (row.HARTURU == 4 || row.Mahsup)) {
            rows.push_back(cells(row));
            instalments += row.HARTURU == 4;
        }
    // Details hang on an instalment and statements on a movement, so without main rows there is
    // nothing more to write.
    if (rows.empty())
        return;
    Database().insertMany("tblbnkhestra", kColumns, rows);
    // The filter must match what was counted above, or the keys would shift against the
    // instalments.
    const std::vector<int> keys = LastKeys("bnkhestra", FInputRec.Entegrefkey, " and harturu=4", instalments);
    size_t at = 0;
    for (const TBnkHesTraRec& row : bank) {
        if (!row.Yaz)
            continue;
        // Counts the instalments passed so far, so at - 1 is the one that the deduction follows.
        // With instalments 12 and 13, each followed by one deduction, the details get 12 and 13.
        // This needs the row order that AddDeductions makes.
        at += row.HARTURU == 4;
        if (row.HARTURU == 4 || row.Mahsup)
            continue;
        details.push_back({WholeCell(NeededSession().Branch()), WholeCell(keys.at(at - 1)),
            WholeCell(row.BNKKSTINCKEYNO), WholeCell(FInputList[size_t(row.Satir)].IncKeyNo), TextCell(row.KORHESKODU),
            Date(FInputRec.BelgeTarih), Date(row.VADETARIH), Date(FInputRec.BelgeTarih), "6", Letter(row.BA),
            TextCell(row.PLASIYERKODU), TextCell(row.PROJEKODU), TextCell(FInputRec.Entegrefkey), NumberCell(row.TUTAR),
            WholeCell(row.DOVIZTIPI), NumberCell(row.DOVIZTUTAR), TextCell(row.ACIKLAMA.left(50)),
            TextCell(row.BELGENO)});
    }
    static const std::string kDetails[] = {"sube_kodu", "bnkhestrainckeyno", "bnkkstinckeyno", "tahsilatinckeyno",
        "korheskodu", "tarih", "vadetarih", "effektiftarih", "harturu", "ba", "plasiyerkodu", "projekodu",
        "entegrefkey", "tutar", "doviztipi", "doviztutar", "aciklama", "belgeno"};
    if (!details.empty())
        Database().insertMany("tblbnkheskstdetay", kDetails, details);
    if (withStatements)
        WriteStatements();
}

// What the bank has on a statement stays as it is, so the payment must be the same.
bool TKKObject::KeepStatements(const std::vector<int>& movements)
{
    // ISLENDI is 1 as soon as one of the three marks is 'E'. The stored rows are read in the order
    // of their keys, and the instalments are compared with them one by one in that order.
    const CachedRows known(Database().run(
        "select inckeyno, kartkodu, hesozettarih, tutar, case when 'E' in (hesapozetalindi,odendi,c_yedek1) then 1 "
        "else 0 end islendi from kartodemetra where entegrefkey=$1 order by inckeyno",
        {TextCell(FInputRec.Entegrefkey)}));
    bool processed = false, same = true;
    int row = 0;
    std::vector<std::vector<db::Cell>> links;
    for (size_t i = 0; i < movements.size(); i++) {
        // Finds the bank row of the movement by counting instalments, as movements holds only
        // their keys.
        const auto instalment = std::ranges::find_if(
            bank, [&, at = size_t(0)](const TBnkHesTraRec& r) mutable { return r.HARTURU == 4 && at++ == i; });
        const TTahsilatList& line = FInputList[size_t(instalment->Satir)];
        // Points never get a row on a statement, so they don't move the position in the stored
        // rows either.
        if (line.PuanKullan)
            continue;
        const TFirmaKarti& card = companyCards.at(instalment->Satir);
        // Card, amount and day of the statement must agree. The range is tested first, so a
        // payment with more instalments than before counts as changed and doesn't read past the
        // end.
        same &= row < known.RowCount() && known.Text("KARTKODU", row) == card.Kod
            && known.Float("TUTAR", row) == instalment->TUTAR
            && known.Date("HESOZETTARIH", row).date()
                == KartOzetTarihi(FInputRec.BelgeTarih, card.KesimGunu, instalment->Taksit).date();
        if (same)
            links.push_back(
                {WholeCell(movements[i]), WholeCell(line.IncKeyNo), WholeCell(known.Integer("INCKEYNO", row))});
        row++;
    }
    for (int i = 0; i < known.RowCount(); i++)
        processed |= known.Integer("ISLENDI", i) == 1;
    // As long as the bank has processed none of the rows, a change is allowed and the caller
    // writes them anew.
    if (!processed)
        return false;
    // The number is compared too: if three rows are stored and the payment now has two, both may
    // agree and it is still another payment.
    if (!same || row != known.RowCount())
        RaiseWarning(Msg(9119, "The card payment is on a statement of"));
    // TakeBack deleted the old bank movements and WriteBank made new ones, so the kept statement
    // rows are pointed to the new keys.
    for (const auto& link : links)
        Database().run("update tblkartodemetra set i_yedek1=$1, i_yedek2=$2 where inckeyno=$3", link);
    return true;
}

// Each instalment of a company card waits on the statement that it will come with.
void TKKObject::WriteStatements()
{
    const db::Cell key = TextCell(FInputRec.Entegrefkey);
    // Company cards have no deductions, so the bank rows are instalments only. The loop below
    // therefore takes one movement for each row.
    const size_t count = size_t(std::ranges::count(bank, 4, &TBnkHesTraRec::HARTURU));
    const std::vector<int> movements = LastKeys("bnkhestra", FInputRec.Entegrefkey, " and harturu=4", count);
    if (KeepStatements(movements))
        return;
    // Also keeps the limit right: the old rows of this document must not count as open debt next
    // to the new ones.
    Database().run("delete from kartodemetra where entegrefkey=$1", {key});
    static const std::string kColumns[] = {"sube_kodu", "hesozettarih", "sonodetarih", "hestratarih", "hestravadetarih",
        "kartkodu", "korheskodu", "tutar", "doviztipi", "doviztutari", "kur", "odenentutar", "hesapozetalindi",
        "odendi", "verilenpersonel", "entegrefkey", "proje_kodu", "i_yedek1", "i_yedek2", "c_yedek1"};
    std::vector<Cells> rows;
    QSet<QString> told;
    std::map<QString, double> added;
    size_t at = 0;
    for (const TBnkHesTraRec& row : bank) {
        const TTahsilatList& line = FInputList[size_t(row.Satir)];
        // Moves on before points are skipped, otherwise the later rows would get the movement of
        // another instalment.
        const int movement = movements.at(at++);
        if (line.PuanKullan)
            continue;
        const TFirmaKarti& card = companyCards.at(row.Satir);
        const QDateTime statement = KartOzetTarihi(FInputRec.BelgeTarih, card.KesimGunu, row.Taksit);
        // The new rows are inserted only after the loop, so the sum in the table doesn't have them
        // and added counts them by card. With a limit of 1000 and 700 open, a first instalment of
        // 200 makes 900 and passes, a second makes 1100 and doesn't.
        if (card.LimitKontrol && !told.contains(card.Kod)) {
            const auto open = Database().run(
                "select coalesce(sum(tutar),0) from kartodemetra where kartkodu=$1 and odendi<>'E'",
                {TextCell(card.Kod)});
            if (QString::fromUtf8(*open->text(0, 0)).toDouble() + (added[card.Kod] += row.TUTAR) > card.Limit) {
                // The setting decides between stopping the payment and a message, which is shown
                // once for a card and not for each instalment.
                if (GetCachedParamQuery(PRM_BANKA_SUBE)->Integer("YEDEK6") == 1)
                    RaiseWarning("Kart Limiti Aşıldı.");
                ShowMessageDialog("Kart limiti aşıldı.", 2);
                told.insert(card.Kod);
            }
        }
        // A new row starts with nothing paid and its marks at "H", which is what KeepStatements
        // reads as not processed.
        rows.push_back({WholeCell(NeededSession().Branch()), Date(statement), Date(row.VADETARIH),
            Date(FInputRec.BelgeTarih), Date(row.VADETARIH), TextCell(card.Kod), TextCell(row.KORHESKODU),
            NumberCell(row.TUTAR), WholeCell(row.DOVIZTIPI), NumberCell(row.DOVIZTUTAR), NumberCell(row.KUR), "0", "H",
            "H", TextCell(card.Personel), key, TextCell(row.PROJEKODU), WholeCell(movement), WholeCell(line.IncKeyNo),
            "H"});
    }
    if (!rows.empty())
        Database().insertMany("tblkartodemetra", kColumns, rows);
}

// The lines of an invoice go with its own, a receipt of the cash register has a posting of its own.
void TKKObject::PostLedger(bool isNew, bool replaced)
{
    QStringList accounts;
    // Lines of 0 would have no effect in the ledger, and their accounts needn't exist, so they go
    // before the accounts are checked.
    std::erase_if(ledger, [](const Enteg_rec& line) { return line.Tutar == 0; });
    for (Enteg_rec& line : ledger) {
        accounts += line.Kod;
        line.KayitTipi = isNew ? 1 : replaced ? 2 : 4;
    }
    if (ledger.empty())
        return;
    // Checked before a provider gets the first line, and the missing accounts are named together
    // in one message.
    if (const QStringList missing = MissingAccounts(accounts); !missing.isEmpty())
        RaiseWarning(missing.join(", ") + ' ' + Msg(1498, "is missing in the chart of accounts or"));
    // With InputARP the lines are only handed over and the caller's provider does the processing.
    // Without it this method makes its own provider, takes the old posting out when the document
    // isn't new, and posts at the end.
    const auto own = FInputRec.InputARP ? nullptr : createARProvider();
    TBaseARProvider& provider = own ? *own : *FInputRec.InputARP;
    if (own && !isNew)
        own->ProcessOldRecord(FInputRec.Entegrefkey);
    for (const Enteg_rec& line : ledger)
        provider.AddToAccList(line);
    if (own)
        own->ProcessNewRecord(QString::number(NeededSession().Branch()));
}

// ---- Taking back

// Cash rows are answered by opposite ones, and both no longer count; the rest goes.
void TKKObject::TakeBack(bool cancel)
{
    const db::Cell key = TextCell(FInputRec.Entegrefkey);
    // The insert has to come before the update, because it picks the rows by gecerli='E'. An entry
    // "G" of 100 is answered by "C" of 100, written with 'H' at once, so a second call doesn't
    // answer it again.
    Database().run(
        "insert into tblkasa "
        "(sube_kodu,ksmas_kod,cari_muh,kod,plasiyer_kodu,io,tutar,fisno,tarih,kull_id,aciklama,tip,proje_kodu,kur,"
        "doviztut,kaynak,entegrefkey,krtsozmasinckeyno,taksit,gecerli)"
        " select sube_kodu,ksmas_kod,cari_muh,kod,plasiyer_kodu,case io when 'G' then 'C' else 'G' "
        "end,tutar,fisno,tarih,kull_id,left('DÜZELTME '||aciklama,100),tip,proje_kodu,kur,doviztut,kaynak,entegrefkey,"
        "krtsozmasinckeyno,taksit,'H' from kasa where entegrefkey=$1 and gecerli='E'",
        {key});
    Database().run("update kasa set gecerli='H' where entegrefkey=$1 and gecerli='E'", {key});
    Database().run("delete from cahar where ent_ref_key=$1 and hareket_turu='D'", {key});
    // The details go before the movements whose keys they hold.
    Database().run("delete from bnkheskstdetay where entegrefkey=$1", {key});
    // Movements with yedek3 = 1 stay; a null there counts as 0 and is deleted. Statement rows
    // aren't touched here, as KeepStatements still has to compare them and KKIptal deletes them
    // itself.
    Database().run("delete from bnkhestra where entegrefkey=$1 and coalesce(yedek3,0)<>1", {key});
    // Only when a receipt is cancelled. When it is changed, PostLedger takes the old posting out,
    // and the lines of an invoice belong to the invoice's posting.
    if (!IsFatura() && cancel) {
        const auto provider = createARProvider();
        provider->ProcessOldRecord(FInputRec.Entegrefkey);
        provider->ProcessNewRecord(QString::number(NeededSession().Branch()));
    }
}

TKayitliOdeme KayitliOdemeVar(const QString& Entegrefkey)
{
    // The cast turns the two answers into "1" or "0", which the return line compares as text.
    const auto found = Database().run("select exists(select 1 from tahsilat where entegrefkey=$1)::int, exists(select "
                                      "1 from odeme where entegrefkey=$1)::int",
        {TextCell(Entegrefkey)});
    return {found->text(0, 0) == "1", found->text(0, 1) == "1"};
}

// Taking back works on the stored rows, so an object that knows nothing but the key is enough and
// no payment has to be read first.
void KartHareketleriniGeriAl(const QString& Entegrefkey)
{
    TKKObject payment;
    payment.FInputRec.Entegrefkey = Entegrefkey;
    payment.TakeBack(true);
}

// Takes the rows back and deletes the ways to pay, too. With IadeFirmaKK the typed ways and the
// statement rows stay. The object is empty afterwards.
void TKKObject::KKIptal(bool FirmaKK, bool IadeFirmaKK)
{
    const db::Cell key = TextCell(FInputRec.Entegrefkey);
    // Asked before anything is changed. One row with one of the marks at 'E' is enough to refuse
    // the cancellation.
    if (FirmaKK && !IadeFirmaKK
        && Database()
               .run("select 1 from kartodemetra where entegrefkey=$1 and (hesapozetalindi='E' or odendi='E' or "
                    "c_yedek1='E')",
                   {key})
               ->rows())
        RaiseWarning(Msg(5604, "A document whose card payment is matched"));  // the bank has it on a statement
    TakeBack(true);
    if (!IadeFirmaKK)
        for (const QString& table : FirmaKK ? QStringList{"odeme", "kartodemetra"} : QStringList{"tahsilat"})
            Database().run("delete from " + table.toStdString() + " where entegrefkey=$1", {key});
    Yenile();
}

// Has to run after KKHesaplaraIsle, which fills written, and before the object is emptied. It
// empties the object itself at the end, even if nothing was closed.
void TKKObject::OzelHesapKapatmaIslemleri()
{
    // The query looks for a customer who isn't kept with 'K', and a null counts as such. No row
    // found means that the movements are closed one against the other.
    const bool byClosing = !Database()
                                .run("select 1 from casabit where cari_kod=$1 and coalesce(hesaptutmasekli,' ')<>'K'",
                                    {TextCell(FInputRec.CKod)})
                                ->rows();
    // With more than one movement of the invoice it would be open which of them a payment closes,
    // so only a single one is handled.
    if (IsFatura() && FInputRec.CariIncKeyNoList.size() == 1 && byClosing) {
        static const std::string kColumns[] = {"borcno", "alacakno", "tutar", "tutar_alacak"};
        std::vector<Cells> rows;
        for (size_t i = 0; i < customer.size(); i++) {
            const TCariHareketRecord& m = customer[i].Hareket;
            // Closes in the customer's currency if the movement has one, otherwise by the credit
            // in local money. Both sides get the same amount.
            const db::Cell amount = NumberCell(m.DOVIZ_TURU && m.DOVIZ_TUTAR > 0 ? m.DOVIZ_TUTAR : m.ALACAK);
            rows.push_back({WholeCell(FInputRec.CariIncKeyNoList[0].toInt()), TextCell(written.value(qsizetype(i))),
                amount, amount});
        }
        if (!rows.empty())
            Database().insertMany("tblozelhesap", kColumns, rows);
    }
    Yenile();
}

// ---- The ways to pay, as they were typed

static std::vector<TTahsilatList> ReadLines(const char* table, const QString& key, bool payment)
{
    // The order by key gives the lines back in the order in which WriteLines stored them.
    const CachedRows rows(Database().run(
        std::string("select * from ") + table + " where entegrefkey=$1 order by inckeyno", {TextCell(key)}));
    std::vector<TTahsilatList> lines;
    for (int i = 0; i < rows.RowCount(); i++) {
        TTahsilatList& line = lines.emplace_back();
        // The tables differ in a few columns: odeme has the card's code, its kind in I_YEDEK1 and
        // the mark for points, tahsilat has the contract and its detail. What a table lacks
        // becomes 0 or false.
        line = {.IncKeyNo = rows.Integer("INCKEYNO", i),
            .SozKodu = rows.Text(payment ? "KRTKODU" : "SOZKODU", i),
            .TaksitSay = rows.Integer("TAKSITSAY", i),
            .DovTip = rows.Integer("DOVTIP", i),
            .DovTutar = rows.Float("DOVTUTAR", i),
            .Kur = rows.Float("KUR", i),
            .Tutar = rows.Float("TUTAR", i),
            .KartNo = rows.Text("KARTNO", i),
            .KrtSozMasIncKeyNo = payment ? 0 : rows.Integer("KRTSOZMASINCKEYNO", i),
            .KrtSozTraIncKeyNo = payment ? 0 : rows.Integer("KRTSOZTRAINCKEYNO", i),
            .CRapKod1 = rows.Text("CRAPKOD1", i),
            .CRapKod2 = rows.Text("CRAPKOD2", i),
            .ProjeKodu = rows.Text("PROJE_KODU", i),
            .PlasiyerKodu = rows.Text("PLASIYER_KODU", i),
            .ReferansKodu = rows.Text("REFERANS_KODU", i),
            .CariDovizTutar = rows.Float("CARIDOVTUTAR", i),
            .CariDovTip = rows.Integer("CARIDOVTIP", i),
            .Aciklama = rows.Text("ACIKLAMA", i),
            .KasaKod = rows.Text("KASA_KOD", i),
            .TahTipi = TTahsilatTipi(rows.Integer(payment ? "I_YEDEK1" : "TAHTIP", i)),
            .PuanKullan = payment && rows.IsOn("C_YEDEK1", i)};
    }
    return lines;
}

static void WriteLines(const char* table, const QString& key, std::vector<TTahsilatList>& lines, bool payment)
{
    // The old rows are deleted rather than updated, so with an empty list nothing remains under
    // the key.
    Database().run(std::string("delete from ") + table + " where entegrefkey=$1", {TextCell(key)});
    // The last columns depend on the table, and the cells are appended below by the same test.
    // Both places must keep the same order.
    std::vector<std::string> columns = {"sube_kodu", "entegrefkey", "taksitsay", "dovtip", "dovtutar", "kur", "tutar",
        "kartno", "crapkod1", "crapkod2", "proje_kodu", "plasiyer_kodu", "referans_kodu", "caridovtutar", "caridovtip",
        "aciklama", "kasa_kod", "update_kodu", payment ? "i_yedek1" : "tahtip", payment ? "krtkodu" : "sozkodu"};
    if (payment)
        columns.insert(columns.end(), {"c_yedek1"});
    else
        columns.insert(columns.end(), {"krtsozmasinckeyno", "krtsoztrainckeyno"});
    std::vector<Cells> rows;
    for (TTahsilatList& line : lines) {
        // The coded number also goes back into the caller's list, so memory and table hold the
        // same.
        line.KartNo = KartNoKodla(line.KartNo);
        Cells row = {WholeCell(NeededSession().Branch()), TextCell(key), WholeCell(line.TaksitSay),
            WholeCell(line.DovTip), NumberCell(line.DovTutar), NumberCell(line.Kur), NumberCell(line.Tutar),
            TextCell(line.KartNo), TextCell(line.CRapKod1), TextCell(line.CRapKod2), TextCell(line.ProjeKodu),
            TextCell(line.PlasiyerKodu), TextCell(line.ReferansKodu), NumberCell(line.CariDovizTutar),
            WholeCell(line.CariDovTip), TextCell(line.Aciklama), TextCell(line.KasaKod), "Y", WholeCell(line.TahTipi),
            TextCell(line.SozKodu)};
        if (payment)
            row.push_back(line.PuanKullan ? "E" : "H");
        else
            row.insert(row.end(), {WholeCell(line.KrtSozMasIncKeyNo), WholeCell(line.KrtSozTraIncKeyNo)});
        rows.push_back(std::move(row));
    }
    if (rows.empty())
        return;
    Database().insertMany(std::string("tbl") + table, columns, rows);
    // The rows have new keys after the insert. They are put back into the lines in order, because
    // WriteBank and WriteStatements store them as the link to the way to pay.
    const std::vector<int> keys = LastKeys(table, key, "", lines.size());
    for (size_t i = 0; i < lines.size(); i++)
        lines[i].IncKeyNo = keys.at(i);
}

std::vector<TTahsilatList> TahsilatKayitlariOku(const QString& Entegrefkey)
{
    // The last argument must fit the table, as it decides which columns are read; the three
    // functions below follow the same pairing.
    return ReadLines("tahsilat", Entegrefkey, false);
}
std::vector<TTahsilatList> OdemeKayitlariOku(const QString& Entegrefkey)
{
    return ReadLines("odeme", Entegrefkey, true);
}
void TahsilatKayitlariYaz(const QString& Entegrefkey, std::vector<TTahsilatList>& Satirlar)
{
    WriteLines("tahsilat", Entegrefkey, Satirlar, false);
}
void OdemeKayitlariYaz(const QString& Entegrefkey, std::vector<TTahsilatList>& Satirlar)
{
    WriteLines("odeme", Entegrefkey, Satirlar, true);
}
