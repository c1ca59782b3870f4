/*
 * Turns a row of DWVERISETI into the description of a source, and reads that source into Dataset.
 * For a stored data set Prepare comes first and fills the fields that its kind of source needs;
 * Refresh then checks YetkiVar, reads the rows and filters them. Passwords and keys stay
 * enciphered in the object between the two and are deciphered for the connection or request. The
 * static checks use no state of an object.
 */
#include "module/ui/dashboards/engine/data_set.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/program_rights.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "platform/database/foreign.h"
#include "platform/system/secrets.h"

// Data sets are defined outside this module, where nobody has the key.
static void ProtectSecret(int dataSet, const char* column, QString& secret)
{
    // A secret that is already enciphered must not be enciphered again, as one deciphering would
    // no longer give it back.
    if (secret.isEmpty() || IsEncipheredSecret(secret))
        return;
    // The caller's variable now holds the enciphered text, and the clear one is kept for the
    // condition of the update.
    const QString clear = std::exchange(secret, EncipherSecret(secret));
    // The old value is part of the condition, so a secret that was changed in the meantime is not
    // overwritten.
    const QString statement = Sql(
        "UPDATE DWVERISETI SET %1 = $1 WHERE INCKEYNO = %2 AND %1 = $2", SqlPiece{column}, dataSet);
    CurrentConnection()->run(statement.toStdString(), {secret.toStdString(), clear.toStdString()});
}

static void PrepareClient(TVRClient& client, int dataSet, TDataSet& row)
{
    const auto text = [&](const char* column) { return row.FieldByName(column).AsString(); };
    const TAuthorizationMethod method = TAuthorizationMethod(row.FieldByName("RCAUTHMETHOD").AsInteger());
    // Which parameter is secret depends on the method: the second is a password for amBasic, but
    // for amOA1 the consumer key, which stays in the clear.
    const auto parameter = [&](const char* column, bool secret) {
        QString value = text(column);
        if (secret)
            ProtectSecret(dataSet, column, value);
        return value;
    };
    client.RequestMethod = TRestMethod(row.FieldByName("RCMETHOD").AsInteger());
    client.BaseUrl = text("RCURL");
    client.AuthorizationMethod = method;
    client.StrParam1 = parameter("RCSTRPRM1", method == amBearer || method == amOA2);
    client.StrParam2 = parameter("RCSTRPRM2", method == amApiKey || method == amBasic);
    client.StrParam3 = parameter("RCSTRPRM3", method == amOA1);
    client.StrParam4 = parameter("RCSTRPRM4", method == amOA1);
    client.StrParam5 = parameter("RCSTRPRM5", method == amOA1);
    client.StrParam6 = text("RCSTRPRM6");
    client.RootElement = text("RCROOT");

    QStringList headers = text("RCHEADER").split("--");  // "name||value--name||value--"
    // What follows the last "--" is dropped: "A||1--B||2--" splits into "A||1", "B||2" and an
    // empty part. An empty text still splits into one part, so there is one to remove.
    headers.removeLast();
    // A value may hold the sign itself: "A||b||c" gives the name "A" and the value "b||c".
    for (const QString& header : headers)
        if (header.contains("||"))
            client.AddToHeader(header.section("||", 0, 0), header.section("||", 1));
}

// INCKEYNO must be set before the call, as enciphered secrets are written back to the row with
// that number.
void TVeriSeti::Prepare(TDataSet& row)
{
    const auto text = [&](const char* column) { return row.FieldByName(column).AsString(); };
    KOD = text("KOD");
    ACK = text("ACIKLAMA");
    VERIKAYNAGI = TVeriKaynagi(row.FieldByName("VERIKAYNAGI").AsInteger());
    switch (VERIKAYNAGI) {
    case vkKorvan: SQLConn.Sorgu = text("VTSORGU"); break;
    case vkMSSQL:
        // The order is that of the fields of TSQLCon, where the database comes after the password.
        SQLConn = {text("VTSUNUCUADRESI"), text("VTKULADI"), text("VTSUNUCUSIFRE"), text("VTADI"), text("VTSORGU")};
        ProtectSecret(INCKEYNO, "VTSUNUCUSIFRE", SQLConn.Passw);
        break;
    case vkREST: PrepareClient(RESTCLIENT, INCKEYNO, row); break;
    case vkWebPage: WebAddress = text("RCURL"); break;
    }
}

void TVeriSeti::Refresh(const QStringList& filter)
{
    // Old rows go first, so that a refusal or a failed read leaves none of them behind.
    Dataset = {};
    if (!YetkiVar)
        RaiseWarning(Msg(29008, "The data set of the visual is missing or may not be read."));
    // Given rows take precedence over the kind of source, but not over YetkiVar.
    if (GivenRows) {
        Dataset = TWidgetRows(GivenRows);
    } else if (VERIKAYNAGI == vkKorvan) {
        Dataset = TWidgetRows(ReadUserQuery(SQLConn.Sorgu));
    } else if (VERIKAYNAGI == vkMSSQL) {
        const db::ForeignSource source{.server = SQLConn.VTSunucu.toStdString(),
            .database = SQLConn.DBName.toStdString(),
            .user = SQLConn.UName.toStdString(),
            .password = PlainSecret(SQLConn.Passw).toStdString()};
        Dataset = TWidgetRows(db::ReadForeign(source, UserStatement(SQLConn.Sorgu).toStdString()));
    } else if (VERIKAYNAGI == vkREST) {
        RESTCLIENT.SendRequest();
        Dataset = RESTCLIENT.ClientDataset;
    }
    // The filter works on the rows already read, in the same way for each source. A web page has
    // read none.
    ApplyFilter(Dataset, filter);
}

bool TVeriSeti::CustomWidgetHakKontrol(int dataSet)
{
    return TXQuery().RecSQL(Sql("SELECT INCKEYNO FROM DWVERISETI WHERE INCKEYNO = %1", dataSet));
}

bool TVeriSeti::CustomWidgetViewHakKontrol(int branch, int user, const QString& view)
{
    // TBLVIEWHAK lists what is closed to a user, so finding no row means yes.
    return !TXQuery().RecSQL(
        Sql("SELECT VIEWNAME FROM TBLVIEWHAK WHERE SUBE_KODU = %1 AND KULLANICI_NO = %2 AND VIEWNAME = %3", branch,
            user, view));
}

bool TVeriSeti::CustomWidgetSerbestRaporHakKontrol()
{
    // The right to one of the three operations is enough.
    return std::ranges::any_of(std::array{poView, poRecord, poChange}, [](TProgramOperation operation) {
        return bool(CheckDateLockForDate({14, 108}, operation, Today()));
    });
}
