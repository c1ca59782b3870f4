/*
 * Writes, deletes and locks the movements on customers' accounts and finds the ledger account that
 * a customer or document is posted to. A record passes through CariHareketParametreleri, which
 * turns it into the positional parameters of one stored procedure. From there it is run at once by
 * CaharDbOpCalistir, or handed out as text, a bound statement or a pair of questions for a caller
 * who batches them. The Hold functions take row locks, so they belong inside the transaction that
 * writes afterwards. The account lookups share AccountOfType, which chooses between a customer's
 * own account and the common one in the company settings.
 */
#include "module/invoice/posting/accounts/customer_movement.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/customer_locks.h"
#include "module/core/rights/data_lock.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/bound_sql.h"
#include "module/data/writing/procedure_call.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"
#include "module/invoice/posting/accounts/customer_lists.h"
#include "platform/base/errors.h"
#include "platform/database/schema.h"

// Each value carries its type as a first character, '$' for text and '#' for a number. The
// procedure takes the values by position, so a field that is added, dropped or moved here shifts
// all that follow it.
void CariHareketParametreleri(TKSPCall& Call, const TCariHareketRecord& Hareket)
{
    const TCariHareketRecord& m = Hareket;
    const auto text = [](const QString& value) { return '$' + value; };
    // A blank, a control character or an unset QChar becomes a bare '$', which is an empty text.
    const auto letter = [](QChar value) { return '$' + (value <= ' ' ? QString() : QString(value)); };
    const auto number = [](double value) { return '#' + FloatToSQLStr(value); };
    // Counted from 0, Islem stands at 21, and CaharDbOpCalistir reads it back from there. An
    // ONAYTIPI that was never set goes out as 'A'.
    const QString values[] = {text(m.CARI_KOD), text(FormatDateStr(m.TARIH)), text(FormatDateStr(m.VADE_TARIHI)),
        text(m.BELGE_NO), text(m.ACIKLAMA), letter(m.HKA), number(m.BORC), number(m.ALACAK), number(m.DOVIZ_TURU),
        number(m.DOVIZ_TUTAR), letter(m.RAPOR_KODU), letter(m.C_YEDEK1), letter(m.HAREKET_TURU), number(m.SUBE_KODU),
        number(m.MIKTAR), number(m.F_YEDEK1), number(m.ODEME_GUNU), text(m.PLASIYER_KODU), text(m.ENT_REF_KEY),
        text(m.RAPOR_KODU2), number(m.INC_KEY_NUMBER), text(m.Islem), text(m.PROJE_KODU.trimmed()),
        text(m.ONAYTIPI <= ' ' ? QChar('A') : m.ONAYTIPI), number(m.ONAYNUM), number(m.BAGLANTI_NO)};
    Call.ProcedureName = "KSP_CAHAR_DBOP";
    // The loop follows the size of the array, 26 values at positions 0 to 25.
    for (int i = 0; i < int(std::size(values)); i++)
        Call.SetParams(i, values[i]);
}

// Needs a call that CariHareketParametreleri has filled, because the kind of operation is read
// from the parameters and not passed in.
int CaharDbOpCalistir(TKSPCall& Call)
{
    struct NewKey {  // asked for during this call alone
        TXQuery& q;
        explicit NewKey(TXQuery& query, bool wanted) : q(query)
        {
            q.GetLastRecordId = wanted, q.SequenceName = wanted ? "CAHAR_SEQ" : "";
        }
        // Runs on an exception from Run as well, so a later statement on the same query does not
        // ask for a key of CAHAR_SEQ.
        ~NewKey() { q.GetLastRecordId = false, q.SequenceName.clear(); }
    };
    // The '$' is the text mark set with the parameters. Case is ignored because only
    // CariHareketKaydet raises Islem to upper case first.
    const bool inserts = Call.GetParams(21).compare("$I", Qt::CaseInsensitive) == 0;
    const NewKey key(Call.FXQuery, inserts);
    Call.Run();
    // The key is read before the destructor of NewKey resets the query.
    return inserts ? Call.FXQuery.LastRecordId : -1;
}

// Whose lock counts: for a change or a deletion the customer of the row that stands.
static TCariKodu LockedBy(const TCariHareketRecord& movement)
{
    // A new movement has no stored row yet, so the record itself names the customer.
    if (movement.Islem == 'I')
        return movement.CARI_KOD;
    TXQuery q;
    QString key = movement.ENT_REF_KEY;
    // The escape character is doubled first; done last, it would double the marks just put before
    // '_' and '%'. "A_1!" becomes "A!_1!!", and only the '%' added in the condition works as a
    // wildcard.
    key.replace('!', "!!").replace('_', "!_").replace('%', "!%");
    // A row number wins over the reference key. Without one, a deletion looks for keys that begin
    // with ENT_REF_KEY, and any other case leaves the condition empty, so no query runs.
    const QString condition = movement.INC_KEY_NUMBER > 0
        ? "INC_KEY_NUMBER = " + QString::number(movement.INC_KEY_NUMBER)
        : movement.Islem == 'D' && !movement.ENT_REF_KEY.isEmpty()
        ? "ENT_REF_KEY Like " + QuotedSQLStr(key + '%') + " Escape '!'"
        : QString();
    return !condition.isEmpty() && q.RecSQL("Select CARI_KOD From CAHAR Where " + condition)
        ? q.Fields(0).AsString()
        : QString();
}

// Local and foreign amounts have separate numbers of decimals in the settings. CariHareketKaydet
// and NewMovement both round here, before the parameters are made, so both ways of writing store
// equal amounts.
static void RoundAmounts(TCariHareketRecord& Hareket)
{
    const TNDSVal decimals = GetNDSVal();
    Hareket.BORC = RoundToDecimals(Hareket.BORC, decimals[ndstTutar]);
    Hareket.ALACAK = RoundToDecimals(Hareket.ALACAK, decimals[ndstTutar]);
    Hareket.DOVIZ_TUTAR = RoundToDecimals(Hareket.DOVIZ_TUTAR, decimals[ndstDovTutar]);
}

bool CariHareketKaydet(TCariHareketRecord& Hareket, QString& KilitliCariKod, int& YeniIncKey, bool LogYaz)
{
    const TBasisClass& session = NeededSession();
    KilitliCariKod.clear();
    // Has to come before LockedBy, which compares with capital 'I' and 'D'.
    Hareket.Islem = Hareket.Islem.toUpper();
    RoundAmounts(Hareket);
    // The lock is looked up for the module and program of the session, so a customer may be locked
    // in one program and open in another. Nothing has been written when this returns false.
    if (const TCariKodu customer = LockedBy(Hareket);
        !customer.isEmpty() && GetCariKilitKey(customer, {session.Module(), session.Program()})) {
        KilitliCariKod = customer;
        return false;
    }
    TKSPCall call;
    call.FXQuery.SetLog(LogYaz);
    CariHareketParametreleri(call, Hareket);
    const int key = CaharDbOpCalistir(call);
    // For a change or a deletion YeniIncKey keeps the value the caller gave it.
    if (Hareket.Islem == 'I')
        YeniIncKey = key;
    return true;
}

TQuestion<bool> HeldCustomers(const QStringList& codes)
{
    // The row locks last until the transaction ends. Sorting by code makes two transactions that
    // want the same customers take them in the same order, so that neither waits for the other in
    // a circle.
    return {Sql("Select 1 From TBLCASABIT Where CARI_KOD In %1 Order By CARI_KOD For No Key Update", codes),
        [](const CachedRows& held) { return held.Found(); }};
}

void HoldCustomers(const QStringList& Kodlar) { Ask(HeldCustomers(Kodlar)); }

void HoldOpenCustomers(const QStringList& Kodlar)
{
    const TBasisClass& session = NeededSession();
    // Both questions go out together: one takes the rows, the other reads whether a customer is
    // locked for this program. A name in the second answer ends in the warning.
    const auto [held, locked] = AskTogether(
        HeldCustomers(Kodlar), LockedCustomerQuestion(Kodlar, {session.Module(), session.Program()}));
    if (!locked.isEmpty())
        RaiseWarning(locked + ' ' + Msg(-1369, "is locked for documents of this kind"));
}

// Kosul becomes the Where clause as it stands, so it must be complete SQL with its values already
// quoted. The keys it finds go to the function as one array, in a single call.
void HoldMovements(const QString& Kosul)
{
    Database().run(
        ("Select K_HOLD_MOVEMENTS(Array(Select INC_KEY_NUMBER From TBLCAHAR Where " + Kosul + "))").toStdString());
}

// Only fills the call and runs nothing. INC_KEY_NUMBER stays 0, so the movements are named by
// customer and reference key.
static void DeleteMovements(TKSPCall& call, const QString& key, const TCariKodu& customer)
{
    TCariHareketRecord movement;
    movement.CARI_KOD = customer;
    movement.ENT_REF_KEY = key;
    movement.Islem = 'D';
    CariHareketParametreleri(call, movement);
}

std::string DeleteMovementsStatement(const QString& EntegrefKey, const TCariKodu& CariKod)
{
    TKSPCall call;
    DeleteMovements(call, EntegrefKey, CariKod);
    return call.Text(Database().kind()).toStdString();
}

// The same deletion as DeleteMovementsStatement, but as a bound statement instead of finished
// text.
db::Bound MovementsGone(const QString& key, const TCariKodu& customer)
{
    TKSPCall call;
    DeleteMovements(call, key, customer);
    return call.Call(Database().kind());
}

// The record is taken by value, so the rounding does not reach the caller's copy. The second
// question reads currval, which belongs to the database session: it must run on the same
// connection, after the insert and before another row draws from the sequence.
std::pair<TQuestion<bool>, TQuestion<int>> NewMovement(TCariHareketRecord movement)
{
    RoundAmounts(movement);
    TKSPCall call;
    CariHareketParametreleri(call, movement);
    return {{call.Call(Database().kind()), [](const CachedRows&) { return true; }},
        {QString("select currval('cahar_seq') as yeni"), [](const CachedRows& rows) { return rows.Integer("YENI"); }}};
}

QList<int> CariHareketleriEkle(std::vector<TCariHareketRecord> Hareketler)
{
    std::vector<db::Bound> statements;
    for (TCariHareketRecord& movement : Hareketler) {
        // Each movement adds two statements, the insert and then the question for its key.
        const auto [written, key] = NewMovement(std::move(movement));
        statements.push_back(written.Statement);
        statements.push_back(key.Statement);
    }
    QList<int> keys;
    if (statements.empty())
        return keys;
    auto results = Database().runMany(statements);
    // Keys sit at the odd positions: two movements give four results, and 1 and 3 hold the keys.
    // The list returned is in the order of the movements.
    for (size_t i = 1; i < results.size(); i += 2)
        keys += CachedRows(std::move(results[i])).Integer("YENI");
    return keys;
}

// With a price of 100, a special tax of 5 a piece, a quantity of 2 and VAT of 42, Toplam gives
// (100 + 5) * 2 + 42 = 252 and Kdv gives 42. Net gives 210, or 200 when Otv_Ayrilsin is 'E'. If
// IsIhracKayitli holds, Toplam leaves out both taxes and gives 200.
long double KalemCariTutari(const TGnlFat& Fat, const TGnlKalem& Kalem, TCariPay Pay)
{
    if (Kalem.KoliStok && IsGeneralParamOn())  // its contents have lines of their own
        return 0;
    if (Pay == TCariPay::Kdv)
        return Kalem.SatirKdvTutari;
    const bool whole = Pay == TCariPay::Toplam, deferred = IsIhracKayitli(Fat),
               taxed = !deferred && (whole || Fat.Prm.Otv_Ayrilsin != 'E');
    // For STra_HTUR 'E' the price already stands for the whole line, so it is not multiplied.
    const long double quantity = Kalem.STra_HTUR == 'E' ? 1 : Fat.FGnlKalemler.HesMik(Kalem);
    return (Kalem.STra_NF + (taxed ? (long double)Kalem.SpecialTaxOfPiece : 0)) * quantity
        + (whole && !deferred ? Kalem.SatirKdvTutari : 0);
}

// Customers have accounts of their own or share one; so do suppliers. A contract may have accounts, too.
QString BelgeCariHesabi(TGnlFat& Fat)
{
    const TCari_entegre& ent = NeededSession().Company().Ent_C;
    const TUstBilgiler& u = Fat.Ust;
    const QChar kind = u.Cari.Tip;
    const bool supplier = kind == 'M' || kind == 'S';
    // Kind 'I' can be on either side, so one of the two detail settings is enough for it to have
    // its own account. If the setting is off, the shared account is returned and the contract is
    // not read.
    if (!(supplier            ? ent.SupplierAccDetail
                : kind == 'I' ? ent.CustomerAccDetail || ent.SupplierAccDetail
                              : ent.CustomerAccDetail))
        return supplier ? ent.SupplierAccCode : ent.CustomerAccCode;
    QString contract;
    if (u.BaglantiNo > 0
        && Fat.FQuery.RecSQL(
            QString("select alishesapkodu, borchesapkodu from baglanti where status='A' and baglantino=%1")
                .arg(u.BaglantiNo)))
        contract = Fat.FQuery.Fields(Fat.IsSatisTarafi() ? 1 : 0).AsString();
    return contract.isEmpty() ? QString(u.Cari.M_KOD) : contract;
}

// His own, unless all buyers or all sellers share one.
static QString AccountOfType(const QString& type, const QString& own)
{
    const TCari_entegre& posting = NeededSession().Company().Ent_C;
    if (type.isEmpty() || QString("ADKTV").contains(type))
        return posting.CustomerAccDetail ? own : posting.CustomerAccCode;
    if (type == "M" || type == "S")
        return posting.SupplierAccDetail ? own : posting.SupplierAccCode;
    return type == "I" ? own : QString();
}

void GetCariHesapKodlari(const TCariKodu& CariKod, int BaglantiNo, QString& Hesap)
{
    Hesap.clear();
    const TBasisClass& session = NeededSession();
    TXQuery q;
    if (session.Company().MhHesEnt == 'H')
        return;
    QString lent, owed;  // accounts of the contract
    if (BaglantiNo > 0 && db::CatalogueOf("BAGLANTI")
        && q.RecSQL("Select ALISHESAPKODU, BORCHESAPKODU From BAGLANTI Where BAGLANTINO = "
            + QString::number(BaglantiNo) + " And STATUS = 'A'")) {
        lent = q.Fields(0).AsString();
        owed = q.Fields(1).AsString();
    }
    if (!q.RecSQL("Select M_KOD, CARI_TIP From CASABIT Where CARI_KOD = " + QuotedSQLStr(CariKod)))
        return;
    QString own = q.Fields(0).AsString();
    const QString type = q.Fields(1).AsString();
    // The contract counts only when both its accounts are filled. Outside the four modules the own
    // code is emptied, and a shared account, where the settings have one, still replaces whatever
    // is chosen here.
    if (!lent.isEmpty() && !owed.isEmpty() && type != "I") {
        const int module = session.Module();  // cheques and notes: of customers, own ones
        own = module == 7 || module == 9 ? lent : module == 8 || module == 10 ? owed : QString();
    }
    Hesap = AccountOfType(type, own);
}

// Reads many customers at once and leaves contracts aside. A code without a card has no entry in
// the hash.
TQuestion<QHash<QString, QString>> CariHesapKodlariQuestion(const QStringList& Kodlar)
{
    return {Bind("Select CARI_KOD, M_KOD, CARI_TIP From CASABIT Where CARI_KOD In (%1)", Kodlar),
        [](const CachedRows& cards) {
            QHash<QString, QString> accounts;
            for (int i = 0; i < cards.RowCount(); i++)
                accounts[cards.Text("CARI_KOD", i)] = AccountOfType(cards.Text("CARI_TIP", i), cards.Text("M_KOD", i));
            return accounts;
        }};
}

QHash<QString, QString> CariHesapKodlari(const QStringList& Kodlar)
{
    if (Kodlar.isEmpty() || NeededSession().Company().MhHesEnt == 'H')
        return {};
    return Ask(CariHesapKodlariQuestion(Kodlar));
}

bool GetCariTipDovizTipi(QChar& CariTip, int& DovizTipi, const TCariKodu& CariKod)
{
    // Here the outputs stay untouched. A code that is not found sets them to a blank and 0 and
    // also returns false.
    if (CariKod.isEmpty())
        return false;
    TXQuery q;
    const bool found = q.RecSQL("Select CARI_TIP, DOVIZ_TIPI From CASABIT Where CARI_KOD = " + QuotedSQLStr(CariKod));
    const QString type = found ? q.Fields(0).AsString().left(1) : " ";
    CariTip = type.isEmpty()         ? QChar('D')
        : type == "K" || type == "T" ? QChar('A')
        : type == "M"                ? QChar('S')
                                     : type[0];
    DovizTipi = found ? q.Fields(1).AsInteger() : 0;
    return found;
}

bool GetCariDovizBilgi(const TCariKodu& CariKod, QString& DovizliMi, int& DovizTipi)
{
    TXQuery q;
    if (CariKod.isEmpty()
        || !q.RecSQL("Select DOVIZLIMI, DOVIZ_TIPI From CASABIT Where CARI_KOD = " + QuotedSQLStr(CariKod)))
        return false;
    // An empty flag is read as "H". On false neither output has been changed.
    DovizliMi = q.Fields(0).AsString().isEmpty() ? QString("H") : q.Fields(0).AsString().left(1);
    DovizTipi = q.Fields(1).AsInteger();
    return true;
}

void AyliHesapKodu(const QString& Kod, QString& Sonuc, const QDateTime& Tarih)
{
    // "120.01.00" with a date in March becomes "120.01.03". A code shorter than two characters has
    // nothing to replace and is returned as it is.
    Sonuc = Kod.size() < 2 ? Kod : Kod.chopped(2) + QString("%1").arg(MonthOfDate(Tarih), 2, 10, QChar('0'));
}
