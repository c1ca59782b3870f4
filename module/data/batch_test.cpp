// A document's rows through the batch writer: keys of lines and parcels reach the rows that refer to them.
#include "module/core/session/session.h"
#include "module/core/settings/special_params.h"
#include "module/data/batch.h"
#include "module/data/row_writer.h"
#include "platform/base/check.h"
#include "platform/database/errors.h"
#include "platform/database/test_database.h"

// The condition 1=2 finds no row but still brings the columns, so that new rows can be filled in.
// The key is named as a master field.
static void Prepare(TXQuery& q, const char* table, const char* key)
{
    q.TableName = table;
    q.MasterFields.Add(key);
    q.RightChecking = false;
    q.AfterInsertOpr = aiNone;
    q.RecSQL(QString("select * from %1 where 1=2").arg(table));
}

// Puts lines into the batch, each with one detail row. Every 350th line is a parcel, so 700 lines
// give parcels at 0 and 350, and the lines after each belong to it. If wrong is given, a statement
// that must fail follows the detail row of that line.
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
        // The value -1 marks the parcel itself. In the other lines this column receives the key of
        // their parcel, which is known only when the batch runs.
        if (parcel)
            line.FieldByName("L_YEDEK9").Set(-1);
        if (i % 7 == 0)
            line.FieldByName("STOK_KODU").Set("O'X");   // not every row has the same columns
        // Names the variable whose value goes into the reference of the next row. A parcel passes
        // false below and keeps its own -1.
        batch.fVarForInckeyNO = "@KOLIINCKEYNO";
        batch.GetFromXQuery(line, !parcel, dsInsert);
        // The key has to be taken right after the line and before its detail row, which refers to
        // it. The next line moves the sequence on.
        batch.AddToExpressionList("set @ITEMINCKEYNO=currval(STHAR_SEQ)");
        if (parcel)
            batch.AddToExpressionList("set @KOLIINCKEYNO=currval(STHAR_SEQ)");
        detail.Insert();
        detail.FieldByName("NETKG").Set(i);
        batch.fVarForInckeyNO = "@ITEMINCKEYNO";
        batch.GetFromXQuery(detail, true, dsInsert);
        // The text is meant to be too long for the column, so the server refuses this statement.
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
    q.RecSQL("select count(*), count(distinct s.inckeyno), count(d.inckeyno), sum(case when p.l_yedek9=-1 and p.sira=s.sira-s.sira%350 then 1 else 0 end), "
             "sum(case when d.netkg=s.sira then 1 else 0 end) from sthar s left join kalemdetay d on d.refinckeyno=s.inckeyno left join sthar p on p.inckeyno=s.l_yedek9 where s.fisno='B1'");
    CHECK(q.Fields(0).AsInteger() == 700 && q.Fields(1).AsInteger() == 700 && q.Fields(2).AsInteger() == 700 && q.Fields(3).AsInteger() == 698 && q.Fields(4).AsInteger() == 700);

    // A statement between the rows refers to the key as well, and to a value that the server finds.
    batch.AddToExpressionList("set @A=(select max(inckeyno) from sthar)");
    // The variable stands here twice: in quotes it has to stay plain text, outside them it must
    // become the key. The greatest key belongs to the last line, which has SIRA 699.
    batch.AddToExpressionList("update sthar set fisno='@A' where inckeyno=@A;");
    batch.Execute();
    CHECK(q.RecSQL("select sira from sthar where fisno='@A'") && q.Fields(0).AsInteger() == 699);
}

static void FailingLine()
{
    TXQuery q;
    TFatBatchInsertUpdate batch;
    AddLines(batch, 700, 650);
    try {
        batch.Execute(500);
        CHECK(!"raised");
    } catch (const EKorDataBaseError& error) {
        // The error has to name the failing statement alone. The limit of 200 characters would be
        // passed if the text of the whole batch were kept.
        CHECK(error.sql.find("yanlış satır") != std::string::npos && error.sql.size() < 200);
    }
    // 650 lines went in ahead of the wrong one, and none of them may remain.
    CHECK(!q.RecSQL("select 1 from sthar where fisno='B1'"));
    batch.Execute();                                    // nothing is left in it
    CHECK(!q.RecSQL("select 1 from sthar where fisno='B1'"));
}

// Post and the batch writer leave the same row.
static void SameRow()
{
    const auto written = [](bool batched) {
        TXQuery q;
        Prepare(q, "STHAR", "INCKEYNO");
        q.DefaultDBValues.Add("Sube_Kodu = 0");
        TFatBatchInsertUpdate batch;
        // The one point where the two ways differ; all values and reads around it are the same.
        const auto store = [&](TDataSetState state) {
            if (batched) {
                batch.GetFromXQuery(q, false, state);
                batch.Execute();
            } else
                q.Post();
        };
        q.Insert();
        q.FieldByName("FISNO").Set(batched ? "B" : "P");
        // The values cover a fraction with no exact binary form, an empty text and a date, which
        // two writers could easily store differently.
        q.FieldByName("STHAR_GCMIK").Set(0.1);
        q.FieldByName("STOK_KODU").Set("");
        q.FieldByName("STHAR_TARIH").Set(QDate(2026, 2, 3).startOfDay());
        store(dsInsert);
        // The row is read back before it is changed, so the edit starts from what the server
        // stored, defaults and key included.
        q.RecSQL(QString("select * from sthar where fisno='%1'").arg(batched ? "B" : "P"));
        q.FieldByName("STHAR_GCMIK").Set(0.25);
        store(dsEdit);
        q.RecSQL(QString("select * from sthar where fisno='%1'").arg(batched ? "B" : "P"));
        QString all;
        // The key and the number differ between the two rows by intent, so they are left out of
        // the comparison.
        for (int i = 0; i < q.FieldCount(); i++)
            if (const QString& name = q.Fields(i).FieldName(); name != "INCKEYNO" && name != "FISNO")
                all += name + '=' + (q.Fields(i).IsNull() ? "NULL" : q.Fields(i).AsString()) + '\n';
        return all;
    };
    const QString posted = written(false);
    // Two expected values are checked in the posted row first. Equality alone would also hold if
    // both ways went wrong alike.
    CHECK(posted.contains("STHAR_GCMIK=0,25") && posted.contains("DUZELTMEYAPANKUL=DENEME") && posted == written(true));
}

int main()
{
    const db::TestDatabase database;
    TSessionState state;
    state.KorvanUserName = "DENEME";
    TBasisClass session(state, std::make_shared<TG_VClass>(), {}, database.login());
    SessionScope inForce(&session);
    // A fixed clock gives both rows the same times of writing; otherwise they could differ by a
    // second.
    TRowWriter::Clock = [] { return QDateTime(QDate(2026, 2, 3), QTime(10, 11, 12)); };
    for (const auto test : {MixedParcels, FailingLine, SameRow}) {
        // MixedParcels leaves rows with the number B1, while FailingLine expects none. Each test
        // therefore needs a case of its own on the shared database.
        const db::TestCase testCase(database);
        test();
    }
    return failures;
}
