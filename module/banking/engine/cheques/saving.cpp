/*
 * Adds, changes and deletes single rows of a received slip, each in a joined transaction that
 * first locks the slip with BordroKilitle. Under that lock the data is read again, and a stored
 * row is also locked itself and must still be in the portfolio. Values travel as a hash by column
 * name, which SatirDegerleri fills from a dataset. Each of the three operations marks the slip as
 * unfinished before it commits, so that the change and the mark stand or fall together.
 */
#include "module/banking/engine/cheques/saving.h"
#include "module/banking/rules/cheques/numbers.h"
#include "module/banking/rules/cheques/papers.h"
#include "module/banking/rules/cheques/slip_master.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "platform/base/errors.h"
#include "platform/database/joined_transaction.h"

// Table and condition in one piece, to stand after From. A caller can add only what may follow a
// Where, as TakeSlipAsItIs does with its Order By.
static SqlPiece RowsOfSlip(int mdl, const QString& slip)
{
    return {Sql("TBL%1 Where SUBE_KODU = %2 And SC_ALB_NO = %3", SqlPiece{CekSenetTabloAdi(mdl)},
        NeededSession().Branch(), slip)};
}

// Keys are in upper case, so that lookups such as Satir["SC_NO"] work however the database spells
// its columns. A null becomes an invalid QVariant, which CekSenetEkle passes over. The columns in
// kept are left out, so a row that is read here and written back does not touch them.
TSatirDegerleri SatirDegerleri(TDataSet& Satir)
{
    static const QStringList kept{"SUBE_KODU", "KAYITTARIHI", "KAYITYAPANKUL", "DUZELTMETARIHI", "DUZELTMEYAPANKUL"};
    TSatirDegerleri row;
    for (int i = 0; i < Satir.FieldCount(); i++)
        if (const QString column = Satir.Fields(i).FieldName().toUpper(); !kept.contains(column))
            row[column] = Satir.Fields(i).IsNull() ? QVariant() : Satir.Fields(i).Value();
    return row;
}

// The row's own state is worked out now and captured; only the search in TAHSILAT is left to the
// database. A protested row passes, since its SC_SONDUR is 'P' and not 'O': NeedUnprotested is the
// separate test for that.
TQuestion<bool> CekSenetDegisebilirMiQuestion(int mdl, const TSatirDegerleri& Satir)
{
    const int collection = SenetMi(mdl) ? 3 : 2;
    const bool open = Satir["SC_YERI"].toString() == "P" && Satir["SC_SONDUR"].toString() != "O";
    return {
        Sql("Select 1 From TAHSILAT Where SOZKODU = %1 And TAHTIP = %2 Limit 1", Satir["SC_NO"].toString(), collection),
        [open](const CachedRows& taken) { return open && !taken.Found(); }};
}

// ---- Under the slip's lock

static int CountRows(int mdl, const QString& slip)
{
    TXQuery q;
    q.RecSQL(Sql("Select Count(*) From %1", RowsOfSlip(mdl, slip)));
    return q.Fields(0).AsInteger();
}

// The condition goes into the SQL as it stands, so its values must be literals already. The
// condition "1 = 2" opens an empty set, which is all that an insert needs.
static void OpenRow(TXQuery& q, int mdl, const QString& condition)
{
    const QString table = CekSenetTabloAdi(mdl);
    q.TableName = table;
    q.MasterFields.Add("SC_NO");
    q.LockDateFields = "SC_GIRTRH";
    q.AfterOpenOpr = aoFirst;
    q.AfterInsertOpr = aiNone;
    q.AfterUpdateOpr = auNone;
    q.AfterDeleteOpr = adNone;
    q.SetLogIfEnabled(true);
    q.SQL.SetText("Select * From " + table + " Where " + condition);
    q.Open();
}

// A collection that is taking it is waited for.
static void OpenStoredRow(TXQuery& q, int mdl, const QString& number)
{
    // The row is locked before it is read, so the tests below judge a state that nobody else can
    // change before this transaction ends.
    Database().run(Sql("Select 1 From TBL%1 Where SUBE_KODU = %2 And SC_NO = %3 For Update",
        SqlPiece{CekSenetTabloAdi(mdl)}, NeededSession().Branch(), number)
                       .toStdString());
    OpenRow(q, mdl, Sql("SC_NO = %1", number));
    if (q.IsEmpty())
        RaiseWarning(number + ' ' + Msg(35100, "was deleted by another user meanwhile"));
    if (!Ask(CekSenetDegisebilirMiQuestion(mdl, SatirDegerleri(q))))
        RaiseWarning(number + ' ' + Msg(35101, "has left the portfolio meanwhile"));
}

void NeedUnprotested(const QString& number, const QString& state)
{
    if (state == "P")
        RaiseWarning(number + ' ' + Msg(35422, "is protested: it keeps its amount"));
}

// It has to be posted again.
static void MarkSlipUnfinished(int mdl, const TSatirDegerleri& row)
{
    if (BordroMasYazilsinMi(mdl, row["YEDEK5"].toString()))
        BordroMasTamamlandiYaz(mdl, row["SC_ALB_NO"].toString(), false);
}

// ---- A new row

static QString NumberOfNewSlip(int mdl, QString typed, const QString& proposed)
{
    // A number left as proposed counts as taken from the start, so a fresh one is drawn under the
    // lock. If 120 was proposed and kept, SiradakiBordroNo decides; if the user typed 500 instead,
    // it stays unless a slip 500 has rows. Drawn numbers are tested in the same way until one has
    // no rows.
    for (bool taken = typed == proposed || CountRows(mdl, typed); taken; taken = CountRows(mdl, typed))
        typed = SiradakiBordroNo(mdl);
    return typed;
}

// Another user may have cancelled the slip, or given it another day or giver, since it was shown.
static void TakeSlipAsItIs(int mdl, TSatirDegerleri& row)
{
    const QString slip = row["SC_ALB_NO"].toString();
    TXQuery q;
    if (!q.RecSQL(Sql("Select SC_VERENK, SC_GIRTRH From %1 Order By SC_NO Limit 1", RowsOfSlip(mdl, slip))))
        RaiseWarning(slip + ' ' + Msg(35102, "was cancelled by another user meanwhile"));
    row["SC_VERENK"] = q.Fields(0).Value();
    row["SC_GIRTRH"] = q.Fields(1).Value();
}

TKayitNo CekSenetEkle(int mdl, TSatirDegerleri Satir, const std::optional<QString>& YeniBordro)
{
    db::JoinedTransaction transaction(Database());
    // Comes first, because both branches below decide by the rows that the slip has now.
    BordroKilitle(mdl, Satir["SC_ALB_NO"].toString());
    if (YeniBordro)
        Satir["SC_ALB_NO"] = NumberOfNewSlip(mdl, Satir["SC_ALB_NO"].toString(), *YeniBordro);
    else
        TakeSlipAsItIs(mdl, Satir);
    const QString number = SiradakiCekNo(mdl);
    Satir["SC_NO"] = number;
    Satir["UPDATE_KODU"] = "X";

    TXQuery q;
    OpenRow(q, mdl, "1 = 2");
    q.Insert();
    for (const auto& [column, value] : Satir.asKeyValueRange())
        if (value.isValid())
            q.FieldByName(column).Set(value);
    q.Post();
    MarkSlipUnfinished(mdl, Satir);
    transaction.commit();
    return {number, Satir["SC_ALB_NO"].toString()};
}

// ---- A stored row

void CekSenetDegistir(int mdl, const TSatirDegerleri& Eski, const TSatirDegerleri& Yeni)
{
    db::JoinedTransaction transaction(Database());
    const QString number = Eski["SC_NO"].toString();
    BordroKilitle(mdl, Eski["SC_ALB_NO"].toString());
    TXQuery q;
    OpenStoredRow(q, mdl, number);
    const TSatirDegerleri stored = SatirDegerleri(q);
    for (const auto& [column, value] : Yeni.asKeyValueRange()) {
        if (value == Eski[column])
            continue;
        // Only a column that this user changed can conflict. If he read TUTAR as 500 and made it
        // 600, a stored 500 is overwritten and a stored 550 raises the warning. What others
        // changed in columns he left alone stays.
        if (stored[column] != Eski[column])
            RaiseWarning(number + ' ' + Msg(35103, "was changed by another user meanwhile"));
        // Judged by the stored state, as the protest may have come after the user read the row.
        if (QStringList{"TUTAR", "DOVTIP", "DOVTUT", "SC_VERENK"}.contains(column))
            NeedUnprotested(number, stored["SC_SONDUR"].toString());
        if (column == "SC_GIRTRH")
            q.FieldByName("YEDEK10").Clear();  // another base for the average due date
        q.FieldByName(column).Set(value);
    }
    q.FieldByName("UPDATE_KODU").Set("X");
    q.Edit();
    q.Post();
    MarkSlipUnfinished(mdl, stored);
    transaction.commit();
}

void CekSenetSil(int mdl, const QString& BordroNo, const QString& ScNo)
{
    db::JoinedTransaction transaction(Database());
    BordroKilitle(mdl, BordroNo);
    TXQuery q;
    OpenStoredRow(q, mdl, ScNo);
    // Counted under the slip's lock, so two users cannot each take off one of the last two.
    if (CountRows(mdl, BordroNo) == 1)
        RaiseWarning(ScNo + ' ' + Msg(35104, "is the last one of its slip"));
    // Copied before the deletion, because MarkSlipUnfinished still needs the row's YEDEK5 and slip
    // number afterwards.
    const TSatirDegerleri stored = SatirDegerleri(q);
    NeedUnprotested(ScNo, stored["SC_SONDUR"].toString());
    q.Delete();
    MarkSlipUnfinished(mdl, stored);
    transaction.commit();
}
