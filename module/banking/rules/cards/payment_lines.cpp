/*
 * Reads the ways to pay that are stored under a posting key, adapts them to a document whose day,
 * project or salesman has changed, and writes them back. Collections (tahsilat) and payments
 * (odeme) share one reader and one writer, told apart by the name of the view. Before collections
 * are written, the cheques, notes and transfers among them are locked and checked, and so are the
 * amounts matched with protested papers; these locks need the caller's transaction to last until
 * the rows are written. The rest builds the keys of receipts, takes the register out of them again
 * and finds the next number.
 */
#include "module/banking/rules/cards/payment_lines.h"
#include "module/banking/rules/accounts/daily_rate.h"
#include "module/banking/rules/cards/card_steps.h"
#include "module/banking/rules/cards/card_terms.h"
#include "module/banking/rules/cheques/papers.h"
#include "module/banking/rules/cheques/protested_payments.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/settings/number_settings.h"
#include "module/core/sql/key_list.h"
#include "module/data/cards/exchange_rates.h"

// Both counts come in a single row, so a key that has nothing stored still gets an answer: false
// for both.
TQuestion<TKayitliOdeme> StoredPaymentQuestion(const QString& Entegrefkey)
{
    return {db::Bound{"select (select count(*) from tahsilat where entegrefkey=$1) tahsilat,"
                      " (select count(*) from odeme where entegrefkey=$1) odeme",
                {TextCell(Entegrefkey)}},
        [](const CachedRows& found) {
            return TKayitliOdeme{found.Integer("TAHSILAT") > 0, found.Integer("ODEME") > 0};
        }};
}

TKayitliOdeme KayitliOdemeVar(const QString& Entegrefkey) { return Ask(StoredPaymentQuestion(Entegrefkey)); }

// ValuesOfWay puts 'Y' into update_kodu, so a row that is saved again does not count as posted
// until that column is null once more.
bool IsPaymentPosted(const QString& Entegrefkey)
{
    return ReadRows("select 1 from tahsilat where entegrefkey=$1 and update_kodu is null union all"
                    " select 1 from odeme where entegrefkey=$1 and update_kodu is null",
        {TextCell(Entegrefkey)})
        .Found();
}

// ---- Reading and writing

static std::vector<TTahsilatList> ReadWaysToPay(const std::string& view, const QString& key)
{
    // The name goes into the statement as it is, so it has to be one of the two fixed ones. An
    // odeme row keeps some values in other columns: KRTKODU for SOZKODU, I_YEDEK1 for TAHTIP,
    // C_YEDEK1 for the points. It has no contract keys, which are 0 here. ValuesOfWay writes by
    // the same pairs, so a change belongs in both.
    const bool payment = view == "odeme";
    const CachedRows rows = ReadRows(
        "select * from " + view + " where entegrefkey=$1 order by inckeyno", {TextCell(key)});
    std::vector<TTahsilatList> lines;
    // The names have to follow the order in which TTahsilatList declares its members, or this does
    // not compile.
    for (int i = 0; i < rows.RowCount(); i++)
        lines.push_back({.IncKeyNo = rows.Integer("INCKEYNO", i),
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
            .CariKur = rows.Float("CARIKUR", i),
            .Aciklama = rows.Text("ACIKLAMA", i),
            .KasaKod = rows.Text("KASA_KOD", i),
            .TahTipi = TTahsilatTipi(rows.Integer(payment ? "I_YEDEK1" : "TAHTIP", i)),
            .PuanKullan = payment && rows.IsOn("C_YEDEK1", i)});
    return lines;
}

std::vector<TTahsilatList> TahsilatKayitlariOku(const QString& Entegrefkey)
{
    return ReadWaysToPay("tahsilat", Entegrefkey);
}
std::vector<TTahsilatList> OdemeKayitlariOku(const QString& Entegrefkey) { return ReadWaysToPay("odeme", Entegrefkey); }

void FollowDay(TTahsilatList& line, const QDateTime& from, const QDateTime& to)
{
    // A row without a foreign currency gets the rate 0, fails the test below and stays as it is.
    const auto rateOn = [&](const QDateTime& day) { return line.DovTip ? GetKurFromQuery(line.DovTip, {}, day) : 0; };
    // A rate equal to that of the old day counts as looked up. 100 at 30 becomes 3150 when the
    // rates of the two days are 30 and 31.5, while a row at 30.2 is left alone. So is one whose
    // new day has no rate.
    if (const double now = rateOn(to); now > 0 && line.Kur == rateOn(from)) {  // else it was typed
        line.Kur = now;
        line.Tutar = RoundToDecimals((long double)line.DovTutar * now, GetNDSVal()[ndstTutar]);
    }
}

// The document has another day. A cheque has one of its own.
static void TakeDay(TTahsilatList& line, const TTahsilatFormInput& document, bool inLira)
{
    // NeedFreeReceipts compares such a row with the amount on its own record, so an amount worked
    // out anew would be refused.
    if (KendiKaydiVar(line.TahTipi))
        return;
    const auto rateOn = [&](const QDateTime& day) {
        return GunlukKurOku(line.CariDovTip, day, CevrimSecilsin, document.CariKod).Kur;
    };
    const auto worth = [&](double rate) {
        return rate > 0 ? RoundToDecimals((long double)line.Tutar / rate, GetNDSVal()[ndstDovTutar]) : 0;
    };
    // The amount on the customer's account is worked out only where it is kept in another currency
    // than the row itself.
    const bool exchanged = line.CariDovizTutar != 0 && line.CariDovTip != line.DovTip;
    // This has to be settled before FollowDay, which may change line.Tutar: the comparison needs
    // the old lira amount with the old day's rate.
    const bool typed = exchanged && line.CariDovizTutar != worth(rateOn(document.EskiTarih));
    if (inLira)
        FollowDay(line, document.EskiTarih, document.KsTarihi);
    // A typed rate stays, but the foreign amount is divided anew in case the lira amount has
    // moved. Otherwise the new day's rate counts: 3000 at 30 was 100, and at 32 it is 93.75.
    // Without a rate both fields keep their values.
    if (const double rate = !exchanged ? 0 : typed ? line.CariKur : rateOn(document.KsTarihi); rate > 0) {
        line.CariKur = rate;
        line.CariDovizTutar = worth(rate);
    }
}

static std::vector<TTahsilatList> GoOnWith(const TTahsilatFormInput& document, std::vector<TTahsilatList> lines)
{
    // Project and salesman are taken over even if the day is the same, so this comes before the
    // early return.
    for (TTahsilatList& line : lines) {
        if (document.YeniProje)
            line.ProjeKodu = document.ProjeKodu;
        if (document.YeniPlasiyer)
            line.PlasiyerKodu = document.PlasiyerKodu;
    }
    if (!document.EskiTarih.isValid() || document.EskiTarih == document.KsTarihi)
        return lines;
    // What pays a closed one adds up to its total. Where its goods have followed the rates, the money does.
    std::vector<TTahsilatList> moved = lines;
    // The trial runs on a copy. One row of 100 at 30 becomes 3150 on a day with rate 31.5. If the
    // document's total is 3150 too, the copy is the answer; if it is still 3000, the lira amounts
    // stay.
    long double left = document.TopTutar;
    for (TTahsilatList& line : moved) {
        TakeDay(line, document, true);
        left -= line.Tutar;
    }
    if (document.AcikFaturaTah || RoundToDecimals(left, GetNDSVal()[ndstTutar]) == 0)
        return moved;
    // `lines` still has the old lira amounts here, so just the amounts in the customer's currency
    // follow the new day.
    for (TTahsilatList& line : lines)
        TakeDay(line, document, false);
    return lines;
}
std::vector<TTahsilatList> TahsilatKayitlariOku(const TTahsilatFormInput& Belge)
{
    return GoOnWith(Belge, TahsilatKayitlariOku(Belge.Entegrefkey));
}
std::vector<TTahsilatList> OdemeKayitlariOku(const TTahsilatFormInput& Belge)
{
    return GoOnWith(Belge, OdemeKayitlariOku(Belge.Entegrefkey));
}

static std::vector<std::pair<const char*, QString>> ValuesOfWay(const TTahsilatList& line, bool payment)
{
    // Empty texts are written as null, which also clears what an updated row had in that column.
    const auto text = [](const QString& value) { return value.isEmpty() ? QString("null") : SqlValue(value); };
    std::vector<std::pair<const char*, QString>> values{{payment ? "i_yedek1" : "tahtip", SqlValue(int(line.TahTipi))},
        {payment ? "krtkodu" : "sozkodu", text(line.SozKodu)}, {"taksitsay", SqlValue(line.TaksitSay)},
        {"dovtip", SqlValue(line.DovTip)}, {"dovtutar", SqlValue(line.DovTutar)}, {"kur", SqlValue(line.Kur)},
        {"tutar", SqlValue(line.Tutar)}, {"kartno", text(line.KartNo)}, {"crapkod1", text(line.CRapKod1)},
        {"crapkod2", text(line.CRapKod2)}, {"proje_kodu", text(line.ProjeKodu)},
        {"plasiyer_kodu", text(line.PlasiyerKodu)}, {"referans_kodu", text(line.ReferansKodu)},
        {"caridovtutar", SqlValue(line.CariDovizTutar)}, {"caridovtip", SqlValue(line.CariDovTip)},
        {"carikur", SqlValue(line.CariKur)}, {"aciklama", text(line.Aciklama)}, {"kasa_kod", text(line.KasaKod)},
        {"update_kodu", SqlValue('Y')}};
    if (payment)
        values.emplace_back("c_yedek1", SqlValue(line.PuanKullan ? 'E' : 'H'));
    else {
        values.emplace_back("krtsozmasinckeyno", SqlValue(line.KrtSozMasIncKeyNo));
        values.emplace_back("krtsoztrainckeyno", SqlValue(line.KrtSozTraIncKeyNo));
    }
    return values;
}

static void WriteWaysToPay(const char* view, const QString& key, std::vector<TTahsilatList>& lines)
{
    // The rows are read from the view and written to the table of the same name with tbl before
    // it.
    const SqlPiece rows{view};
    const CachedRows stored(
        Database().run(Sql("select inckeyno from %1 where entegrefkey=%2", rows, key).toStdString()));
    std::set<int> gone;
    for (int i = 0; i < stored.RowCount(); i++)
        gone.insert(stored.Integer("INCKEYNO", i));
    std::vector<std::string> statements;
    for (TTahsilatList& line : lines) {
        // The caller's own lines are changed: afterwards they hold the card number as it was
        // written, the cash code and the key of their row.
        line.KartNo = KartNoKodla(line.KartNo);
        if (line.TahTipi == ttNakit)
            line.SozKodu = kCashCode;
        QStringList names, values;
        for (const auto& [name, value] : ValuesOfWay(line, rows.text == "odeme")) {
            names += name;
            values += value;
        }
        const SqlPiece columns{names.join(',')}, given{values.join(',')};
        // erase gives 1 just once for a key, so a second line with the same key is inserted as a
        // new row. The branch and the posting key are set on insertion and left alone by an
        // update.
        const QString write = gone.erase(line.IncKeyNo)
            ? Sql("update tbl%1 set (%2)=(%3) where inckeyno=%4", rows, columns, given, line.IncKeyNo)
            : Sql("insert into tbl%1 (%2,entegrefkey,sube_kodu) values (%3,%4,%5)", rows, columns, given, key,
                NeededSession().Branch());
        statements.push_back((write + " returning inckeyno").toStdString());
    }
    // The deletion has to stay last: the results are matched with the lines by position below.
    statements.push_back(Sql("delete from tbl%1 where inckeyno in %2", rows, SqlPiece{KeyList(gone)}).toStdString());
    const auto keys = Database().runMany(statements);
    for (size_t i = 0; i < lines.size(); i++)
        lines[i].IncKeyNo = std::stoi(std::string(*keys[i]->text(0, 0)));
}

// A transfer that this very key has taken counts as free, so a collection can be saved again. With
// "is distinct from", a row without a posting key still blocks the transfer, and a transfer with a
// null ONAYTIPI passes.
QString FreeTransfers(const QString& CariKod, const QString& Entegrefkey)
{
    return Sql("ISLEMTIPI = 0 and BA = 'B' and KARSIHESKOD = %1 and ONAYTIPI is distinct from 'I'"
               " and coalesce(TERSKAYIT,'H') <> 'E' and TERSREFERANSNO is null and not exists (select 1 from TAHSILAT"
               " where TAHTIP = 4 and SOZKODU = REFERANSNO and ENTEGREFKEY is distinct from %2)",
        CariKod, Entegrefkey);
}

// Pending, and no other collection has it. One that this collection has already may have been cashed since, or bounced.
static SqlPiece PendingPaper(TTahsilatTipi kind, const QString& number, const QString& key)
{
    // Gives the table, its alias p and the whole condition, so that FreePaper can add a further
    // "and" while WhyNotFree uses it alone.
    return {Sql("%1 p where p.sc_no=%2 and (p.sc_sondur='B' or exists (select 1 from tahsilat where tahtip=%3 and"
                " sozkodu=%2 and entegrefkey=%4)) and not exists (select 1 from tahsilat where tahtip=%3"
                " and sozkodu=%2 and entegrefkey is distinct from %4)",
        SqlPiece{CekSenetTabloAdi(ModuleOf(kind))}, number, int(kind), key)};
}

static std::optional<TTahsilatList> FreePaper(
    TTahsilatTipi kind, const QString& number, const QString& customer, const QString& key)
{
    const CachedRows found(Database().run(
        Sql("select p.* from %1 and %2", PendingPaper(kind, number, key), AlacakYazmisKosulu(ModuleOf(kind), customer))
            .toStdString()));
    if (!found.Found())
        return {};
    return TTahsilatList{.SozKodu = number,
        .DovTip = found.Integer("DOVTIP"),
        .DovTutar = found.Float("DOVTUT"),
        .Tutar = found.Float("TUTAR"),
        .ProjeKodu = found.Text("PROJE_KODU"),
        .PlasiyerKodu = found.Text("PLASIYER_KODU"),
        .TahTipi = kind};
}

static std::optional<TTahsilatList> FreeTransfer(
    const QString& reference, const QString& CariKod, const QString& Entegrefkey)
{
    const SqlPiece free{FreeTransfers(CariKod, Entegrefkey)};
    const CachedRows found(
        Database().run(Sql("select * from bnklogtra where referansno=%1 and %2", reference, free).toStdString()));
    if (!found.Found())
        return {};
    return TTahsilatList{.SozKodu = reference,
        .DovTip = found.Integer("DOVIZTIPI"),
        .DovTutar = found.Float("DOVIZTUTAR"),
        .Tutar = found.Float("TUTAR"),
        .ProjeKodu = found.Text("PROJEKODU"),
        .PlasiyerKodu = found.Text("PLASIYERKODU"),
        .TahTipi = ttHavale};
}

// Whatever is not a transfer is looked up as a cheque or note, so the caller must not ask for cash
// or cards.
std::optional<TTahsilatList> FreeReceipt(
    TTahsilatTipi kind, const QString& number, const QString& CariKod, const QString& Entegrefkey)
{
    return kind == ttHavale ? FreeTransfer(number, CariKod, Entegrefkey)
                            : FreePaper(kind, number, CariKod, Entegrefkey);
}

QString WhyNotFree(TTahsilatTipi kind, const QString& number, const QString& Entegrefkey)
{
    if (kind != ttHavale) {
        // FreePaper asks for this same condition and for the credit to the customer. If the paper
        // meets this one, the credit is what is missing.
        const bool pending =
            Database().run(Sql("select 1 from %1", PendingPaper(kind, number, Entegrefkey)).toStdString())->rows() > 0;
        return (pending ? Msg(35421, "%1 has not credited this customer")
                        : Msg(35419, "%1 is not pending, or another collection has it."))
            .arg(number);
    }
    return ReadRows("select 1 from bnklogtra where referansno=$1 and onaytipi='I'", {TextCell(number)}).Found()
        ? Msg(34267, "Transfer %1 still waits for approval.").arg(number)
        : Msg(34250, "Transfer %1 is not this customer's").arg(number);
}

// Two who take the same cheque, note or transfer wait for each other at its record. Cheques come first, by number.
static void NeedFreeReceipts(const QString& key, const QString& customer, const std::vector<TTahsilatList>& lines)
{
    // The map sorts by kind and number, so two transactions lock shared records in the same order
    // and cannot each hold what the other waits for. As a multimap it keeps both entries when two
    // lines name the same receipt, which count() finds below.
    std::multimap<std::pair<TTahsilatTipi, QString>, double> receipts;
    for (const TTahsilatList& line : lines)
        if (KendiKaydiVar(line.TahTipi))
            receipts.emplace(std::pair(line.TahTipi, line.SozKodu), line.Tutar);
    for (const auto& [receipt, amount] : receipts) {
        const auto& [kind, number] = receipt;
        const std::string rows = kind == ttHavale
            ? "bnklogtra where referansno"
            : CekSenetTabloAdi(ModuleOf(kind)).toStdString() + " where sc_no";
        // The lock comes before the check. Whoever had to wait then asks with a new statement,
        // which under read committed sees what the other has stored.
        Database().run("select 1 from " + rows + "=$1 for no key update", {TextCell(number)});
        const auto free = FreeReceipt(kind, number, customer, key);
        if (!free || free->Tutar != amount || receipts.count(receipt) > 1)
            RaiseWarning(WhyNotFree(kind, number, key));
    }
}

static TKarsiliksizTahsilat MoneyOf(int key, double lira, int currency, double foreign, const QString& customer = {})
{
    return {
        .SiraNo = key, .Tutar = lira, .Tarih = Today(), .DovTip = currency, .DovTutar = foreign, .CariKod = customer};
}

// What protested cheques were paid with stays collected. Whoever pays one meanwhile is waited for.
static void NeedMatchedAmounts(const std::vector<TTahsilatList>& lines)
{
    std::set<int> keys;
    for (const TTahsilatList& line : lines)
        keys.insert(line.IncKeyNo);
    // Rows that are not stored yet find nothing here and need no check. The order by key makes
    // parallel transactions lock alike.
    const CachedRows stored(Database().run(Sql("select inckeyno, tutar, dovtip, dovtutar from tbltahsilat"
                                               " where inckeyno in %1 order by inckeyno for no key update",
        SqlPiece{KeyList(keys)})
                                               .toStdString()));
    for (int i = 0; i < stored.RowCount(); i++) {
        const int key = stored.Integer("INCKEYNO", i);
        // The query asked for keys out of `lines` alone, so there is a line for each row found.
        const TTahsilatList& line = *std::ranges::find(lines, key, &TTahsilatList::IncKeyNo);
        EslesmisTutarKontrol(
            MoneyOf(key, stored.Float("TUTAR", i), stored.Integer("DOVTIP", i), stored.Float("DOVTUTAR", i)),
            MoneyOf(key, line.Tutar, line.DovTip, line.DovTutar));
    }
}

// Old and new differ in nothing but the customer, so the check judges that change alone.
void TahsilatCariKontrol(const QString& Entegrefkey, const QString& EskiCari, const QString& YeniCari)
{
    for (const TTahsilatList& line : TahsilatKayitlariOku(Entegrefkey)) {
        const auto moneyOf = [&](const QString& customer) {
            return MoneyOf(line.IncKeyNo, line.Tutar, line.DovTip, line.DovTutar, customer);
        };
        EslesmisTutarKontrol(moneyOf(EskiCari), moneyOf(YeniCari));
    }
}

// Both checks come before the writing: the second one compares the new amounts with those still
// stored, and would find no difference afterwards.
void TahsilatKayitlariYaz(const QString& Entegrefkey, const QString& CariKod, std::vector<TTahsilatList>& Satirlar)
{
    NeedFreeReceipts(Entegrefkey, CariKod, Satirlar);
    NeedMatchedAmounts(Satirlar);
    WriteWaysToPay("tahsilat", Entegrefkey, Satirlar);
}

void OdemeKayitlariYaz(const QString& Entegrefkey, std::vector<TTahsilatList>& Satirlar)
{
    WriteWaysToPay("odeme", Entegrefkey, Satirlar);
}

// ---- Receipts

QString KartEntegRefKeyOlustur(const QString& KasaVeGun, const QString& CariKod, const QString& BelgeNo)
{
    // The customer begins at the 36th character. Register K1 on 5 March 2024 comes as K120240305
    // and is filled up to 000000K120240305. A longer part is not cut but moves everything after
    // it.
    return "0615" + KasaVeGun.rightJustified(16, '0') + BelgeNo.rightJustified(15, '0') + CariKod;
}

// Expects the 16 characters as they stand in the key, with the register in the first 8. Codes 1
// and 01 both fill up to 00000001; the order puts `likely` first if it is among them.
QString RegisterOfReceipt(const QString& KasaVeGun, const QString& likely)
{
    return ReadRows("select ksmas_kod from kasamas where lpad(ksmas_kod,8,'0')=$1 order by ksmas_kod=$2 desc",
        {TextCell(KasaVeGun.left(8)), TextCell(likely)})
        .Text("KSMAS_KOD");
}

QString TarihYilAyGun(const QDateTime& Tarih) { return Tarih.date().toString("yyyyMMdd"); }

// A collection by card alone has no row in the cash register, but one on the account. So has one below zero, which is a
// debit there, as refunds are; those have no numbers of their own. Numbers that fill their column are the highest as
// texts, too; among shorter ones 10 comes after 9. Words that somebody has typed have no next one.
QString YeniKasaFisNo()
{
    QString last;
    CardStep("Belge No Oluşturulamadı!...", [&] {
        // 0615 is the beginning that KartEntegRefKeyOlustur gives. Both conditions want a digit at
        // the end, because FollowingReceiptNumber can raise nothing else.
        const SqlPiece cash{"from kasa where kaynak=1 and gecerli='E' and io='G' and coalesce(entegrefkey,'') not like"
                            " '0617%' and fisno ~ '[0-9]$'"},
            account{"from cahar where ent_ref_key like '0615%' and (alacak>0 or exists (select from tahsilat where"
                    " entegrefkey=ent_ref_key and tutar<0)) and belge_no ~ '[0-9]$'"};
        // The highest text is enough if it has all 15 characters. Otherwise length counts first:
        // of 9 and 10 the text order would pick 9, but this picks 10, and 11 follows.
        last = CachedRows(
            Database().run(Sql("select case when length(son)=15 then son else (select no from (select"
                               " fisno no %1 union all select belge_no %2) every order by length(no)"
                               " desc, no desc limit 1) end son from (select greatest((select max(fisno)"
                               " %1), (select max(belge_no) %2)) son) highest",
                cash, account)
                               .toStdString()))
                   .Text("SON");
    });
    // Without an earlier receipt the count starts from 15 zeros, so the first number is
    // 000000000000001.
    return FollowingReceiptNumber(last.isEmpty() ? QString(15, '0') : last);
}
