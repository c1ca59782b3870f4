/*
 * Turns bank movements into rows of TBLBNKHESTRA and deletes them by the key of the record behind
 * them. A save drops the records without amounts, reads the accounts of the rest together, then
 * rounds each record, checks it against its account and lays it out as a row, before one insert
 * writes them all. The single save is the same path with a span of one. Rounding and currency
 * changes are made in the caller's own records. Deleting goes by key, branch and the condition on
 * YEDEK3 that Yedek3Kosulu builds.
 */
#include "module/banking/rules/accounts/bank_movement.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/core/sql/bound_values.h"
#include "module/data/dataset/audit.h"
#include "module/data/dataset/xquery.h"
#include "platform/base/errors.h"

// Has to run before BankRowOf, because it may still change the currency fields that go into the
// row.
static void FitToAccount(TBankaHareketRecord& movement, const TBankaHesabi& account)
{
    // Missing interest terms matter for these two kinds of account alone; an account of another
    // kind passes without them.
    if (account.FaizTanimsiz && (account.HesapTipi == dtVadesiz || account.HesapTipi == dtRotatif))
        RaiseWarning(account.KorHesKodu + ' ' + Msg(-859, "is a bank account without interest terms"));
    // A lira account overrules what the record says: currency and foreign amount become 0, while
    // KUR stays as given. An account in currency 1 refuses a record in 2, and also one in lira
    // (0).
    if (account.DovizTipi == 0) {
        movement.DOVIZTIPI = 0;
        movement.DOVIZTUTAR = 0;
    } else if (account.DovizTipi != movement.DOVIZTIPI)
        RaiseWarning(account.KorHesKodu + ' ' + Msg(-860, "is a bank account in another currency"));
}

// Names and values stand in pairs, so a column added here reaches the insert without another
// change. The list must have the same columns in the same order for all records, since one list of
// names serves all rows.
static std::vector<std::pair<const char*, db::Cell>> BankRowOf(const TBankaHareketRecord& m, int branch)
{
    const auto date = [](const QDateTime& day) { return TextCell(FormatDateStr(day)); };
    // An unset QChar is the null character, which must not reach the database; it and anything up
    // to the blank go as empty text.
    const auto letter = [](QChar value) { return TextCell(value <= ' ' ? QString() : QString(value)); };
    // The user's name is cut to 12 characters, and an ONAYTIPI that is not set is stored as A.
    return {{"sube_kodu", WholeCell(branch)}, {"korheskodu", TextCell(m.KORHESKODU)}, {"hartipi", WholeCell(m.HARTIPI)},
        {"tarih", date(m.TARIH)}, {"harturu", WholeCell(m.HARTURU)}, {"vadetarih", date(m.VADETARIH)},
        {"effektiftarih", date(m.EFFEKTIFTARIH)}, {"faizoran", NumberCell(m.FAIZORAN)}, {"ba", letter(m.BA)},
        {"plasiyerkodu", TextCell(m.PLASIYERKODU)}, {"projekodu", TextCell(m.PROJEKODU.trimmed())},
        {"entegrefkey", TextCell(m.ENTEGREFKEY)}, {"tutar", NumberCell(m.TUTAR)}, {"doviztipi", WholeCell(m.DOVIZTIPI)},
        {"kur", NumberCell(m.KUR)}, {"doviztutar", NumberCell(m.DOVIZTUTAR)}, {"aciklama", TextCell(m.ACIKLAMA)},
        {"belgeno", TextCell(m.BELGENO)}, {"kayityapankul", TextCell(NeededSession().State().KorvanUserName.left(12))},
        {"kayittarihi", TextCell(QDateTime::currentDateTime().toString("yyyy-MM-dd HH:mm:ss"))},
        {"bnkkstinckeyno", WholeCell(m.BNKKSTINCKEYNO)}, {"onaytipi", letter(m.ONAYTIPI <= ' ' ? 'A' : m.ONAYTIPI)},
        {"onaynum", WholeCell(m.ONAYNUM)}, {"libororan", NumberCell(m.LIBORORAN)},
        {"spreadoran", NumberCell(m.SPREADORAN)}, {"ihracat", letter(m.IHRACAT)}, {"taksit", WholeCell(m.TAKSIT)},
        {"donem", WholeCell(m.DONEM)}, {"taksittutar", NumberCell(m.TAKSITTUTAR)},
        {"taksitdovtutar", NumberCell(m.TAKSITDOVTUTAR)}, {"kalantutar", NumberCell(m.KALANTUTAR)},
        {"kalandovtutar", NumberCell(m.KALANDOVTUTAR)}, {"hangitaksit", WholeCell(m.HANGITAKSIT)},
        {"yedek1", TextCell(m.YEDEK1)}, {"yedek3", WholeCell(m.YEDEK3)}, {"yedek6", WholeCell(m.YEDEK6)},
        {"yedek7", NumberCell(m.YEDEK7)}, {"yedek8", NumberCell(m.YEDEK8)}, {"yedek9", NumberCell(m.YEDEK9)},
        {"yedek15", TextCell(m.YEDEK15)}};
}

void BankaHareketleriKaydet(
    std::span<TBankaHareketRecord> Hareketler, const TBankaHareketYeri& Yer, const TBankaHesaplari* Hesaplar)
{
    // Pointers into the caller's span, not copies: this is how the rounded amounts get back to the
    // caller.
    std::vector<TBankaHareketRecord*> movements;
    QStringList codes;
    for (TBankaHareketRecord& movement : Hareketler)
        if (movement.TUTAR != 0 || movement.DOVIZTUTAR != 0) {
            movements.push_back(&movement);
            codes += movement.KORHESKODU;
        }
    // Without a movement left, no account is read and no connection is switched.
    if (movements.empty())
        return;

    TXQuery place;
    if (!Yer.Veritabani.isEmpty())
        place.SwitchMultiLogin(Yer.Veritabani);
    place.SetLog(Yer.LogYaz);
    TKorvanBaseDbConnection& connection = place.DataBase();
    // Accounts are read over the connection that gets the rows, so with Veritabani they are those
    // of the other company. A caller who passes Hesaplar must have read them there too.
    const TBankaHesaplari accounts = Hesaplar ? *Hesaplar : TBankaHesaplari(codes, &connection);
    const TNDSVal decimals = GetNDSVal({37, 9});
    std::vector<std::string> columns;
    std::vector<std::vector<db::Cell>> rows;
    for (TBankaHareketRecord* movement : movements) {
        movement->TUTAR = RoundToDecimals(movement->TUTAR, decimals[ndstTutar]);
        movement->DOVIZTUTAR = RoundToDecimals(movement->DOVIZTUTAR, decimals[ndstDovTutar]);
        // A refused record raises here, before the insert, so none of the batch is written; those
        // before it are already rounded in the caller's memory.
        FitToAccount(*movement, accounts.Unlocked(movement->KORHESKODU));
        // Without this, two records would leave the names in the list twice, and it would no
        // longer fit the length of a row.
        columns.clear();
        rows.emplace_back();
        for (auto& [column, value] : BankRowOf(*movement, Yer.Sube == -1 ? NeededSession().Branch() : Yer.Sube)) {
            columns.push_back(column);
            rows.back().push_back(std::move(value));
        }
    }
    // The rows go over the connection and not through the query that holds the log setting, hence
    // this call before the insert.
    SendLogInformation(place, connection);
    connection.insertMany("tblbnkhestra", columns, rows);
}

void BankaHareketKaydet(TBankaHareketRecord& Hareket, const TBankaHareketYeri& Yer)
{
    BankaHareketleriKaydet({&Hareket, 1}, Yer);
}

void BankaHareketSil(const TBankaHareketRecord& Hareket)
{
    // Called just for its check: it raises when the account is missing or locked. A record without
    // KORHESKODU is deleted without that check.
    if (!Hareket.KORHESKODU.isEmpty())
        TBankaHesaplari({Hareket.KORHESKODU}).Unlocked(Hareket.KORHESKODU);
    // An empty key names no record and could match unrelated rows that were stored without one.
    if (Hareket.ENTEGREFKEY.isEmpty())
        return;
    TXQuery q;
    q.SetLog(true);
    // YEDEK3 is 0 in a fresh record, so by default the rows with 1 stay. The branch is the
    // session's, whatever branch a save was given.
    q.Execute(Sql("Delete From TBLBNKHESTRA Where ENTEGREFKEY = %1 And SUBE_KODU = %2%3", QString(Hareket.ENTEGREFKEY),
        NeededSession().Branch(), SqlPiece{Yedek3Kosulu(true, Hareket.YEDEK3)}));
}

// COALESCE counts a null as 0. Without it a null would fit neither = 1 nor <> 1, and such rows
// would be left out of both.
QString Yedek3Kosulu(bool AndIle, int Yedek3)
{
    if (Yedek3 == 2)
        return {};
    return QString(AndIle ? " AND " : "") + (Yedek3 == 1 ? "COALESCE(YEDEK3, 0) = 1" : "COALESCE(YEDEK3, 0) <> 1");
}
