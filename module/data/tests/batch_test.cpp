// A document's rows through the batch writer: keys of lines and parcels reach the rows that refer to them.
#include "module/core/session/session.h"
#include "module/core/settings/special_params.h"
#include "module/data/writing/batch.h"
#include "module/data/dataset/row_writer.h"
#include "platform/base/check.h"
#include "platform/database/errors.h"
#include "platform/database/test_database.h"

// Sets q up for writing to a table. The select with 1=2 brings the columns but no rows, which is
// enough for Insert.
static void Prepare(TXQuery& q, const char* table, const char* key)
{
    q.TableName = table;
    q.MasterFields.Add(key);
    q.RightChecking = false;
    q.AfterInsertOpr = aiNone;
    q.RecSQL(QString("select * from %1 where 1=2").arg(table));
}

// Collects lines of document B1, each with one detail row. With 700 lines, 0 and 350 are parcels;
// the lines after each refer to it through L_YEDEK9. A wrong of 0 or more adds a failing statement
// after that line, and -1 adds none.
static void AddLines(TFatBatchInsertUpdate& batch, int lines, int wrong = -1)
{
    TXQuery line, detail;
    Prepare(line, "STHAR", "INCKEYNO");
    Prepare(detail, "KALEMDETAY", "INCKEYNO");
    line.SequenceName = "STHAR_SEQ";
    batch.AddToVariableList("DECLARE @ITEMINCKEYNO INT");
    batch.AddToVariableList("DECLARE @KOLIINCKEYNO INT");
    batch.AddUpdateField("L_YEDEK9", "STHAR");
    for (int i = 0; i < lines; i++) {
        const bool parcel = i % 350 == 0;
        line.Insert();
        line.FieldByName("FISNO").Set("B1");
        line.FieldByName("SIRA").Set(i);
        if (parcel)
            line.FieldByName("L_YEDEK9").Set(-1);
        if (i % 7 == 0)
            line.FieldByName("STOK_KODU").Set("O'X");  // not every row has the same columns
        // Names the variable whose key the next row refers to. It is set again before each row,
        // because line and detail use different ones.
        batch.fVarForInckeyNO = "@KOLIINCKEYNO";
        // A parcel is the row that others refer to, so it takes no reference itself and keeps the
        // -1 set above.
        batch.GetFromXQuery(line, !parcel, dsInsert);
        // Must stand between the line and its detail: the detail needs this line's key, and the
        // next line draws a new one.
        batch.AddToExpressionList("set @ITEMINCKEYNO=currval(STHAR_SEQ)");
        if (parcel)
            batch.AddToExpressionList("set @KOLIINCKEYNO=currval(STHAR_SEQ)");
        detail.Insert();
        detail.FieldByName("NETKG").Set(i);
        batch.fVarForInckeyNO = "@ITEMINCKEYNO";
        batch.GetFromXQuery(detail, true, dsInsert);
        if (i == wrong)
            batch.AddToExpressionList("insert into sthar (fisno) values ('yanlış satır, çok uzun')");
        batch.AddToQueryList();
    }
}

static void MixedParcels()
{
    TFatBatchInsertUpdate batch;
    AddLines(batch, 700);
    batch.Execute(500);
    TXQuery q;
    q.RecSQL("select count(*), count(distinct s.inckeyno), count(d.inckeyno), sum(case when p.l_yedek9=-1 and "
             "p.sira=s.sira-s.sira%350 then 1 else 0 end), "
             "sum(case when d.netkg=s.sira then 1 else 0 end) from sthar s left join kalemdetay d on "
             "d.refinckeyno=s.inckeyno left join sthar p on p.inckeyno=s.l_yedek9 where s.fisno='B1'");
    CHECK(q.Fields(0).AsInteger() == 700 && q.Fields(1).AsInteger() == 700 && q.Fields(2).AsInteger() == 700
        && q.Fields(3).AsInteger() == 698 && q.Fields(4).AsInteger() == 700);

    // A statement between the rows refers to the key as well, and to a value that the server finds.
    batch.AddToExpressionList("set @A=(select max(inckeyno) from sthar)");
    // The quoted '@A' is plain text and must stay so; only the bare one stands for the key.
    batch.AddToExpressionList("update sthar set fisno='@A' where inckeyno=@A;");
    batch.Execute();
    // The largest key belongs to the line written last, 699.
    CHECK(q.RecSQL("select sira from sthar where fisno='@A'") && q.Fields(0).AsInteger() == 699);
}

// Values that all rows share travel once. The others keep their rows and types, whatever the first row holds.
static void SharedAndOwnValues()
{
    TFatBatchInsertUpdate batch;
    TXQuery line;
    Prepare(line, "STHAR", "INCKEYNO");
    for (int i = 0; i < 9; i++) {
        line.Insert();
        line.FieldByName("FISNO").Set("B'2");
        line.FieldByName("STHAR_TARIH").Set(QDate(2026, 2, 3).startOfDay());
        line.FieldByName("STHAR_TESTAR").Set(QDate(2026, 3, 1 + i).startOfDay());
        // Row 0 holds a text that looks like a number and must keep its zeros. The others grow by
        // one letter each, so a value that lands in the wrong row shows.
        line.FieldByName("STOK_KODU").Set(i ? "O'X" + QString(i, 'x') : QString("007"));
        // Row 0 is a whole 1 and row 1 is 1.25: a column type judged by the first row would lose
        // the fraction.
        line.FieldByName("STHAR_GCMIK").Set(1 + i * 0.25);
        batch.GetFromXQuery(line, false, dsInsert);
        batch.AddToQueryList();
    }
    batch.Execute();
    // trim_scale drops trailing zeros, so the comparison does not depend on the scale of the
    // column. Ordering by key shows that the rows were stored in the order they were added.
    line.RecSQL("select string_agg(concat_ws(' ', stok_kodu, trim_scale(sthar_gcmik), sthar_testar::date - "
                "sthar_tarih::date), ',' order by inckeyno) from sthar where fisno='B''2'");
    const QStringList rows = line.Fields(0).AsString().split(',');
    // For row 8 the quantity is 1+8*0.25=3, and 9 March is 34 days after 3 February.
    CHECK(rows.size() == 9 && rows[0] == "007 1 26" && rows[1] == "O'Xx 1.25 27" && rows[8] == "O'Xxxxxxxxx 3 34");
}

// Whatever a value holds, it arrives: first in new rows, then in changed ones.
static void AnyValue()
{
    TFatBatchInsertUpdate batch;
    TXQuery line;
    Prepare(line, "STHAR", "INCKEYNO");
    // Each text could be mistaken for syntax on its way: an array, quotes and backslashes, the
    // word NULL, placeholders, or the end of a value. Outer spaces and line breaks must survive
    // too.
    const QStringList texts = {"{a,b}", "\"x\" \\\"", "NULL", "", "iki\nsatır\t", " boşluk ", "\\", "$1 @A", "','"};
    // Shift 0 inserts the rows; shift 1 edits the same rows and gives each the next text, so that
    // row 8 gets text (8+1)%9=0.
    const auto write = [&](int shift) {
        for (int i = 0; i < texts.size(); i++) {
            if (shift)
                line.Edit();
            else
                line.Insert();
            const int text = int((i + shift) % texts.size());
            line.FieldByName("FISNO").Set("B3");
            line.FieldByName("SIRA").Set(i);
            line.FieldByName("EKALAN").Set(texts[text]);
            // Text 0 goes with an empty number and odd texts with an empty date. The shift
            // therefore turns empty values into filled ones and back: row 0 gains a number and row
            // 8 loses it.
            line.FieldByName("STHAR_BF").Set(text ? 123456789012.345 / text : QVariant());
            line.FieldByName("STHAR_TARIH").Set(text % 2 ? QVariant() : QVariant(QDate(2026, 2, 3).startOfDay()));
            batch.GetFromXQuery(line, false, shift ? dsEdit : dsInsert);
            if (shift)
                line.Next();
        }
        // Created after the rows are collected, so that it hears what Execute sends.
        db::ServerCalls heard;
        batch.Execute();
        CHECK(heard.texts.back().find("unnest") != std::string::npos);  // not row by row
        line.RecSQL("select * from sthar where fisno='B3' order by sira");
        for (int i = 0; i < texts.size(); i++, line.Next()) {
            const int text = int((i + shift) % texts.size());
            // An empty text comes back as NULL, while the word "NULL" comes back as a text. An
            // empty number reads as 0.
            CHECK(line.FieldByName("EKALAN").AsString() == texts[text]
                && line.FieldByName("EKALAN").IsNull() == texts[text].isEmpty()
                && line.FieldByName("STHAR_BF").AsFloat() == (text ? 123456789012.345 / text : 0)
                && line.FieldByName("STHAR_TARIH").IsNull() == (text % 2 == 1));
        }
        // Back to the first row, where the edits of the next call start.
        line.First();
    };
    write(0);
    write(1);
}

static void FailingLine()
{
    TXQuery q;
    TFatBatchInsertUpdate batch;
    AddLines(batch, 700, 650);
    try {
        batch.Execute(500);
        // Reached only when nothing was raised; the negated literal is false, so the check then
        // fails.
        CHECK(!"raised");
    } catch (const EKorDataBaseError& error) {
        // The error must carry the failing statement alone, not the text of the whole batch; hence
        // the limit on its length.
        CHECK(error.sql.find("yanlış satır") != std::string::npos && error.sql.size() < 200);
    }
    // The good lines before the failing one must not stay either.
    CHECK(!q.RecSQL("select 1 from sthar where fisno='B1'"));
    batch.Execute();  // nothing is left in it
    CHECK(!q.RecSQL("select 1 from sthar where fisno='B1'"));
}

// Post and the batch writer leave the same row.
static void SameRow()
{
    // Inserts a row, reads it back, changes it and returns its columns as text. INCKEYNO and FISNO
    // are left out because they differ between the two ways by design.
    const auto written = [](bool batched) {
        TXQuery q;
        Prepare(q, "STHAR", "INCKEYNO");
        q.DefaultDBValues.Add("Sube_Kodu = 0");
        TFatBatchInsertUpdate batch;
        const auto store = [&](TDataSetState state) {
            if (batched) {
                batch.GetFromXQuery(q, false, state);
                batch.Execute();
            } else
                q.Post();
        };
        q.Insert();
        q.FieldByName("FISNO").Set(batched ? "B" : "P");
        q.FieldByName("STHAR_GCMIK").Set(0.1);
        q.FieldByName("STOK_KODU").Set("");
        q.FieldByName("STHAR_TARIH").Set(QDate(2026, 2, 3).startOfDay());
        store(dsInsert);
        q.RecSQL(QString("select * from sthar where fisno='%1'").arg(batched ? "B" : "P"));
        q.FieldByName("STHAR_GCMIK").Set(0.25);
        store(dsEdit);
        q.RecSQL(QString("select * from sthar where fisno='%1'").arg(batched ? "B" : "P"));
        QString all;
        for (int i = 0; i < q.FieldCount(); i++)
            if (const QString& name = q.Fields(i).FieldName(); name != "INCKEYNO" && name != "FISNO")
                all += name + '=' + (q.Fields(i).IsNull() ? "NULL" : q.Fields(i).AsString()) + '\n';
        return all;
    };
    const QString posted = written(false);
    // The two contents checks come first, so that two rows which are equal but wrong do not pass.
    // 0,25 comes from the second store, and DENEME is the user of the session in main.
    CHECK(posted.contains("STHAR_GCMIK=0,25") && posted.contains("DUZELTMEYAPANKUL=DENEME") && posted == written(true));
}

static QString Value(const QString& sql)
{
    TXQuery q;
    q.RecSQL(sql);
    return q.Fields(0).AsString();
}

// Corrected rows travel together. A row that another user changed meanwhile is named, and nothing of the batch stays.
static void CorrectedRows()
{
    TFatBatchInsertUpdate batch;
    AddLines(batch, 60);
    batch.Execute();
    TXQuery q;
    Prepare(q, "STHAR", "INCKEYNO");
    const auto correct = [&](const QString& text) {
        q.RecSQL("select * from sthar where fisno='B1' order by sira");
        for (q.First(); !q.Eof(); q.Next()) {
            const int line = q.FieldByName("SIRA").AsInteger();
            q.Edit();
            q.FieldByName("STHAR_GCMIK").Set(line % 2 ? -0.5 : line + 0.25);
            q.FieldByName("STHAR_ACIKLAMA").Set(line ? text : QString());
            q.FieldByName("STHAR_GCKOD").Set("C");
            q.FieldByName("D_YEDEK10").Set(line % 3 ? QVariant() : QVariant(QDate(2026, 2, 3).startOfDay()));
            batch.GetFromXQuery(q, false, dsEdit);
        }
        q.Edit();
        q.FieldByName("STHAR_ACIKLAMA").Set("son");  // the last row once more
        batch.GetFromXQuery(q, false, dsEdit);
    };
    const auto wrong = [&](const QString& text) {
        return Value(
            "select count(*) from sthar where fisno='B1' and (sthar_gcmik <> case when sira%2=1 then -0.5 else "
            "sira+0.25 end or coalesce(sthar_aciklama,'')<>case sira when 0 then '' when 59 then 'son' else '"
            + text + "' end or sthar_gckod<>'C' or (d_yedek10 is null) = (sira%3=0))");
    };
    correct("bir");
    db::ServerCalls heard;
    batch.Execute();
    // Sixty lines and one repeat must go in one call with fewer than eight updates, so the rows
    // cannot be sent one by one.
    CHECK(heard.texts.size() == 1
        && QString::fromStdString(heard.texts.front()).count("update", Qt::CaseInsensitive) < 8 && wrong("bir") == "0");

    correct("iki");
    const QString victim = Value("select inckeyno from sthar where fisno='B1' and sira=41");
    TXQuery().Execute("update tblsthar set sthar_aciklama='araya giren' where inckeyno=" + victim);
    try {
        batch.Execute();
        CHECK(!"raised");
    } catch (const EKorDataBaseError& error) {
        CHECK(QString(error.what()).contains("başka bir kullanıcı")
            && QString::fromStdString(error.sql).contains("=" + victim + " "));
    }
    // The 59 lines that nobody else touched must not be changed either.
    CHECK(Value("select count(*) from sthar where fisno='B1' and sthar_aciklama='iki'") == "0");
}

// One statement takes what it needs in one order; several of them are preceded by their locks.
static void LocksForSeveral()
{
    for (const bool several : {false, true}) {
        TFatBatchInsertUpdate batch;
        batch.AddToExpressionList("update TBLSTHAR set sira=1 where fisno='B9'");
        if (several)
            batch.AddToExpressionList("delete from tblsthar where fisno='B9'");
        batch.LockBefore({"select 1 from tblstokph"}, "tblsthar");
        const db::ServerCalls calls;
        batch.Execute();
        // The lock on tblstokph must be sent when there are two statements and left out when there
        // is one, so the search result has to equal several.
        CHECK(std::ranges::any_of(calls.texts, [](const std::string& text) {
            return text.find("tblstokph") != std::string::npos;
        }) == several);
    }
}

int main()
{
    const db::TestDatabase database;
    TSessionState state;
    state.KorvanUserName = "DENEME";
    TBasisClass session(state, std::make_shared<TG_VClass>(), {}, database.login());
    SessionScope inForce(&session);
    // A fixed time, so that stamps cannot differ between the two rows that SameRow compares.
    TRowWriter::Clock = [] { return QDateTime(QDate(2026, 2, 3), QTime(10, 11, 12)); };
    for (const auto test :
        {MixedParcels, SharedAndOwnValues, AnyValue, FailingLine, SameRow, CorrectedRows, LocksForSeveral}) {
        // Several tests write lines of B1, and FailingLine expects to find none, so each test gets
        // a case of its own.
        const db::TestCase testCase(database);
        test();
    }
    return failures;
}
