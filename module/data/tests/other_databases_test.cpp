// What SQL Server and Oracle are sent, letter by letter: nobody runs these texts here.
#include "module/core/session/session.h"
#include "module/core/settings/special_params.h"
#include "module/data/writing/batch.h"
#include "module/data/writing/procedure_call.h"
#include "module/data/dataset/row_writer.h"
#include "platform/base/check.h"
#include "platform/database/recorder.h"

// Checks the exact SQL text produced for two database kinds by letting a recorder take the place
// of the server: it gives prepared answers and keeps the statements it receives. The tests carry
// out an operation and then call Sent, which compares what has gathered since its last call and
// empties the list, so the calls must follow the operations in order. main runs the three tests
// once per kind, with a fresh recorder and a session of that kind. recorder and kind are shared by
// all of them and must be set first.
static std::shared_ptr<db::Recorder> recorder;
static TDataBaseType kind;

// The statements since the last call, without the session's settings.
static void Sent(const char* what, const std::vector<std::string>& mssql, const std::vector<std::string>& oracle)
{
    // exchange takes the list and leaves an empty one, so the next call sees only newer
    // statements.
    std::vector<std::string> sent;
    for (const std::string& statement : std::exchange(recorder->statements, {}))
        if (!statement.starts_with("set k."))
            sent.push_back(statement);
    const auto& expected = kind == dtMsSQL ? mssql : oracle;
    if (sent == expected)
        return;
    // Counted by hand, because the two lists are printed side by side instead of a single
    // condition.
    failures++;
    std::printf("%s on %s\n", what, kind == dtMsSQL ? "SQL Server" : "Oracle");
    // Runs to the longer list, so a missing or surplus statement shows up with "-" on the other
    // side.
    for (size_t i = 0; i < std::max(sent.size(), expected.size()); i++)
        std::printf("  sent     %s\n  expected %s\n", i < sent.size() ? sent[i].c_str() : "-",
            i < expected.size() ? expected[i].c_str() : "-");
}

// Columns without a type here are text.
static const std::vector<db::Column> kLine = {{"INCKEYNO", db::ColumnType::Integer}, {"STOK_KODU"},
    {"STHAR_GCMIK", db::ColumnType::Number}, {"STHAR_TARIH", db::ColumnType::DateTime}};

static void Rows()
{
    // The general answer for the table is given first and the narrower ones after it. An Insert on
    // SQL Server contains both STHAR and SCOPE_IDENTITY, and must be answered with the new key 18.
    recorder->answer("STHAR", kLine, {{"17", "A", "5", "2026-02-03 00:00:00"}});
    recorder->answer("SCOPE_IDENTITY", {{"", db::ColumnType::Integer}}, {{"18"}});
    recorder->answer("CURRVAL", {{"", db::ColumnType::Integer}}, {{"18"}});
    recorder->answer("Update", {}, {});
    recorder->answer("Delete", {}, {});
    TXQuery q;
    q.TableName = "STHAR";
    q.MasterFields.Add("INCKEYNO");
    // Staying on the row after a write keeps moves from adding statements to those compared below.
    q.AfterInsertOpr = aiNone;
    q.AfterUpdateOpr = auNone;
    q.AfterDeleteOpr = adNone;
    q.GetLastRecordId = true;
    // Used in the Oracle text alone, which asks the sequence for the key; SQL Server has
    // SCOPE_IDENTITY.
    q.SequenceName = "STHAR_SEQ";

    // Row locks last until the end of the transaction, so one has to be open before the locking
    // statement.
    q.DataBase().begin();
    // The second and third arguments name the table and condition to lock. SQL Server gets a count
    // with UPDLOCK, Oracle a select For Update, both sent before the rows are read.
    q.RecSQL("select * from STHAR where FISNO='F1'", "TBLSTHAR", "FISNO='F1'");
    // With no PacketSize set the page is 250 rows. The key order is added to the statement because
    // it has none of its own.
    Sent("open with a lock",
        {"begin", "Select Count(*) From TBLSTHAR (UPDLOCK) WHERE FISNO='F1'",
            "SET ROWCOUNT 250\nselect * from STHAR WHERE FISNO='F1'\nORDER BY inckeyno\nSET ROWCOUNT 0"},
        {"begin", "Select * From TBLSTHAR WHERE FISNO='F1' For Update",
            "SELECT * FROM (select * from STHAR WHERE FISNO='F1'\nORDER BY inckeyno) WHERE ROWNUM<=250"});

    q.FieldByName("STHAR_GCMIK").Set(6);
    q.Post();
    // The update holds the changed column and the two stamps, not the columns that stayed as they
    // were.
    Sent("change",
        {"Update STHAR Set STHAR_GCMIK=6,duzeltmeyapankul='USER',duzeltmetarihi='2026-02-03T10:11:12' WHERE "
         "INCKEYNO=17"},
        {"Update STHAR Set STHAR_GCMIK=6,duzeltmeyapankul='USER',duzeltmetarihi=TO_DATE('2026-02-03 "
         "10:11:12','YYYY-MM-DD HH24:MI:SS') WHERE INCKEYNO=17"});

    q.Insert();
    q.FieldByName("STOK_KODU").Set("A'B");
    q.FieldByName("STHAR_GCMIK").Set(5);
    q.Post();
    // The key from the answer goes into the row as well, which the deletion below depends on.
    CHECK(q.LastRecordId == 18 && q.FieldByName("INCKEYNO").AsInteger() == 18);
    // SCOPE_IDENTITY knows only keys of its own batch, so it travels in one text with the Insert.
    // Oracle is asked in a second statement, on the same connection. The quote in A'B is doubled
    // in both.
    Sent("new row",
        {"Insert Into STHAR (STOK_KODU,STHAR_GCMIK,sube_kodu,kayityapankul,kayittarihi) Values "
         "('A''B',5,0,'USER','2026-02-03T10:11:12');SELECT SCOPE_IDENTITY()"},
        {"Insert Into STHAR (STOK_KODU,STHAR_GCMIK,sube_kodu,kayityapankul,kayittarihi) Values "
         "('A''B',5,0,'USER',TO_DATE('2026-02-03 10:11:12','YYYY-MM-DD HH24:MI:SS'))",
            "SELECT STHAR_SEQ.CURRVAL FROM DUAL"});

    q.Delete();
    Sent("delete", {"Delete From STHAR WHERE INCKEYNO=18"}, {"Delete From STHAR WHERE INCKEYNO=18"});

    // This fragment is part of the descending statement too, so each page is answered with rows 17
    // and 19. Two rows fill a page of two, and the reader must assume that more follow.
    recorder->answer("ORDER BY inckeyno", kLine, {{"17", "A", "5", {}}, {"19", "B", "5", {}}});
    q.PacketSize = 2;
    q.RecSQL("select * from STHAR");
    // The end is not reached by reading everything: one page is asked for in descending order.
    q.Last();
    // After Last the rows in memory are those of the end, so the first page is asked for again.
    q.First();
    q.Next();
    // The step from 17 to 19 needed no statement. This one goes past 19, so the next page begins
    // with keys above 19 and is twice as large, 4 rows.
    q.Next();
    Sent("pages",
        {"SET ROWCOUNT 2\nselect * from STHAR ORDER BY inckeyno\nSET ROWCOUNT 0",
            "SET ROWCOUNT 2\nselect * from STHAR ORDER BY inckeyno DESC\nSET ROWCOUNT 0",
            "SET ROWCOUNT 2\nselect * from STHAR ORDER BY inckeyno\nSET ROWCOUNT 0",
            "SET ROWCOUNT 4\nselect * from STHAR WHERE inckeyno>19 ORDER BY inckeyno\nSET ROWCOUNT 0"},
        {"SELECT * FROM (select * from STHAR ORDER BY inckeyno) WHERE ROWNUM<=2",
            "SELECT * FROM (select * from STHAR ORDER BY inckeyno DESC) WHERE ROWNUM<=2",
            "SELECT * FROM (select * from STHAR ORDER BY inckeyno) WHERE ROWNUM<=2",
            "SELECT * FROM (select * from STHAR WHERE inckeyno>19 ORDER BY inckeyno) WHERE ROWNUM<=4"});
    q.DataBase().rollback();
    // Drops the rollback, which would otherwise count as sent by the next test.
    recorder->statements.clear();
}

static void Statements()
{
    TXQuery q;
    q.GetLastRecordId = true;
    q.SequenceName = "CAHAR_SEQ";
    // $0 puts the parameter in as quoted text and #1 as a bare number: O'X becomes 'O''X' and 5
    // stays 5.
    q.SetParams(0, "O'X");
    q.SetParams(1, "5");
    q.Execute("insert into CAHAR (CARI_KOD,BORC) values ($0,#1)");
    Sent("statement with its key", {"insert into CAHAR (CARI_KOD,BORC) values ('O''X',5);SELECT SCOPE_IDENTITY()"},
        {"insert into CAHAR (CARI_KOD,BORC) values ('O''X',5)", "SELECT CAHAR_SEQ.CURRVAL FROM DUAL"});
    q.OpenForTestConnection();
    Sent("test of the connection", {"SELECT 'OPENFORTESTCONNECTION'"}, {"SELECT 'OPENFORTESTCONNECTION' FROM DUAL"});

    TKSPCall call;
    call.ProcedureName = "KSP_X";
    // The first character gives the kind: $ is text, # a number, % null. A lone $ is an empty
    // text, while an entry with nothing in it becomes NULL. The two empty entries at the end are
    // dropped, so six of the eight are sent.
    const char* const parameters[] = {"$O'X", "#1.5", "", "%", "$", "#2", "", ""};
    for (int i = 0; i < int(std::size(parameters)); i++)
        call.SetParams(i, parameters[i]);
    call.Run();
    Sent("procedure", {"EXEC KSP_X 'O''X',1.5,NULL,NULL,'',2"}, {"Begin KSP_X('O''X',1.5,NULL,NULL,'',2); End;"});
}

// A variable is lost with its block: the next one begins with its value.
static void Batch()
{
    // Oracle variables have no @ in front, so the name differs as well as the syntax.
    const QString variable = kind == dtOracle ? "XITEMINCKEYNO" : "@ITEMINCKEYNO";
    // The value that the first block hands over, as each of the two databases is asked for it.
    recorder->answer("SELECT @ITEMINCKEYNO", {{"", db::ColumnType::Integer}}, {{"41"}});
    recorder->answer("CLIENT_INFO') FROM", {{""}}, {{"41"}});
    recorder->answer(
        "from KALEMDETAY", {{"REFINCKEYNO", db::ColumnType::Integer}, {"NETKG", db::ColumnType::Number}}, {});
    TXQuery detail;
    detail.TableName = "KALEMDETAY";
    detail.AfterInsertOpr = aiNone;
    detail.RecSQL("select * from KALEMDETAY where 1=2");
    // Opening the detail query has sent a select, which is not part of the batch.
    recorder->statements.clear();
    TFatBatchInsertUpdate batch;
    batch.AddToVariableList(kind == dtOracle ? "DECLARE XITEMINCKEYNO NUMBER(10);" : "DECLARE @ITEMINCKEYNO INT");
    // The variable is written as the refinckeyno of the detail row, whose parent key is not known
    // until the batch runs.
    batch.fVarForInckeyNO = variable;
    for (int i = 1; i <= 3; i++) {
        batch.AddToExpressionList(QString("insert into STHAR (SIRA) values (%1)").arg(i));
        batch.AddToExpressionList(kind == dtOracle ? "SELECT STHAR_SEQ.CURRVAL INTO XITEMINCKEYNO FROM DUAL"
                                                   : "SET @ITEMINCKEYNO=SCOPE_IDENTITY()");
        if (i == 3) {
            detail.Insert();
            detail.FieldByName("NETKG").Set(0.5);
            // Adds the Insert of the detail row as an expression of item 3, after the one that
            // fetches the parent's key.
            batch.GetFromXQuery(detail, true, dsInsert);
        }
        // Closes the item: the expressions gathered since the last call belong together.
        batch.AddToQueryList();
    }
    // With 4, the two statements each of items 1 and 2 fill the first block, and item 3 with its
    // three goes into a second.
    batch.Execute(4);
    // The first block ends by giving out the variable, the answer is 41, and the second block
    // opens by setting it to 41. An Oracle block returns no rows, so there the value is left in
    // CLIENT_INFO and read by a select of its own. The last block hands nothing on.
    Sent("batch",
        {"begin",
            "DECLARE @ITEMINCKEYNO INT\ninsert into STHAR (SIRA) values (1);\nSET "
            "@ITEMINCKEYNO=SCOPE_IDENTITY();\ninsert into STHAR (SIRA) values (2);\nSET "
            "@ITEMINCKEYNO=SCOPE_IDENTITY();\nSELECT @ITEMINCKEYNO",
            "DECLARE @ITEMINCKEYNO INT\nSET @ITEMINCKEYNO=41;\ninsert into STHAR (SIRA) values (3);\nSET "
            "@ITEMINCKEYNO=SCOPE_IDENTITY();\n"
            "Insert Into KALEMDETAY (refinckeyno,NETKG,sube_kodu) Values (@ITEMINCKEYNO,0.5,0);",
            "commit"},
        {"begin",
            "DECLARE XITEMINCKEYNO NUMBER(10);\nBEGIN\ninsert into STHAR (SIRA) values (1);\nSELECT STHAR_SEQ.CURRVAL "
            "INTO XITEMINCKEYNO FROM DUAL;\ninsert into STHAR (SIRA) values (2);\n"
            "SELECT STHAR_SEQ.CURRVAL INTO XITEMINCKEYNO FROM "
            "DUAL;\nDBMS_APPLICATION_INFO.SET_CLIENT_INFO(XITEMINCKEYNO);\nEND;",
            "SELECT SYS_CONTEXT('USERENV','CLIENT_INFO') FROM DUAL",
            "DECLARE XITEMINCKEYNO NUMBER(10);\nBEGIN\nXITEMINCKEYNO:=41;\ninsert into STHAR (SIRA) values "
            "(3);\nSELECT STHAR_SEQ.CURRVAL INTO XITEMINCKEYNO FROM DUAL;\n"
            "Insert Into KALEMDETAY (refinckeyno,NETKG,sube_kodu) Values (XITEMINCKEYNO,0.5,0);\nEND;",
            "commit"});
}

int main()
{
    // The stamps are part of the compared texts, so the time has to stand still.
    TRowWriter::Clock = [] { return QDateTime(QDate(2026, 2, 3), QTime(10, 11, 12)); };
    for (const TDataBaseType claimed : {dtMsSQL, dtOracle}) {
        kind = claimed;
        // A new recorder for each kind, so that neither answers nor statements of the previous run
        // carry over.
        recorder = std::make_shared<db::Recorder>(kind);
        const db::RecorderScope everywhere(recorder);
        TBasisClass session({.DBType = kind, .KorvanUserName = "USER"}, std::make_shared<TG_VClass>(), {},
            db::Login{.kind = kind, .company = "demo"});
        const SessionScope inForce(&session);
        Rows();
        Statements();
        Batch();
    }
    return failures;
}
