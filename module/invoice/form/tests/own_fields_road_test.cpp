// A customer order with the company's own fields: typed, required, stored, shown again and changed. And definitions
// that must not get through to the database.
#include "module/core/session/tests/as_program.h"
#include "module/core/settings/param_rows.h"
#include "module/invoice/form/extras/own_fields.h"
#include "module/invoice/form/tests/demo_user.h"
#include "platform/system/paths.h"
#include <QFile>
#include <QJsonArray>

// Plays a typing user in the demo company and compares what then stands in the tables of own
// fields with the expected text. main loads the definitions from SQL, then runs Order, which needs
// them intact, and last Definitions, which spoils them and drops a column. Order takes one order
// through entry, change, a save with mixed branches and cancelling, so its steps build on the rows
// of those before. Definitions works on the field list alone, without a form.
static const char* const kHeader = "select concat_ws(' ',musteriref_6,kanal_6,oncelik_6) from tblsipamassahaek";
// nullif makes an empty label null and concat_ws leaves nulls out, so a line without one reads "1
// Karton" with no space in front. Sorting by the count makes the text independent of the order in
// which rows are stored.
static const char* const kLines = "select string_agg(concat_ws(' ',nullif(etiket_6,''),kolisayisi_6,ambalaj_6),', ' "
                                  "order by kolisayisi_6) from tblsipatrasahaek";

static QByteArray NameOf(const TKulAlanPanel& panel, const char* column)
{
    return panel.FieldControl(column)->Name().toUtf8();
}

static void Order(TTypingUser& user)
{
    TOwnFields* own = user.Open(7)->Sahalar;
    CHECK(
        own->kulTanimSahaUst->UserDefinedFieldCount() == 7 && own->kulTanimSahaKalemler->UserDefinedFieldCount() == 4);
    user.Header("1");
    // Nothing is typed into the required field, so leaving the page must fail: the header page
    // stays and the message names the field.
    user.Enter(NameOf(*own->kulTanimSahaUst, "MUSTERIREF_6"));
    user.Form()->SayfaKontrol->SelectNextPage(true);
    CHECK(user.Form()->SayfaKontrol->ActivePage() == user.Form()->UstTS
        && user.told.join(' ').contains("Müşteri referansı"));
    user.Form()->Key(VK_TAB, ssShift);  // back into the header
    CHECK(!own->kulTanimSahaUst->Contains(user.Form()->ActiveControl()));
    user.Enter(NameOf(*own->kulTanimSahaUst, "MUSTERIREF_6"));
    user.Form()->Type("REF-7\n");
    user.Form()->SayfaKontrol->SelectNextPage(true);
    ProcessMessages();
    // Nothing is typed into the own fields of this line, yet "1 Karton" is expected of it below.
    user.Line("STK-001", "2", "100");
    user.Enter("Kod", "STK-002\n");
    user.Enter("Miktar", "1\n");
    // Enter leads on through label, count and day. The apostrophe would end a quoted SQL text
    // early if the value were pasted in unescaped.
    user.Enter(NameOf(*own->kulTanimSahaKalemler, "ETIKET_6"), "O'Neil\n3\n05.03.2027\n");
    user.Enter("Kod");
    user.Totals();
    user.Confirm();
    Expect("header", kHeader, "REF-7 Mağaza Normal");
    Expect("lines", kLines, "1 Karton, O'Neil 3 Karton");

    own = user.Open(7)->Sahalar;
    user.Form()->Type("1\n");
    CHECK(own->kulTanimSahaUst->FieldControl("MUSTERIREF_6")->Text() == "REF-7");
    user.Enter(NameOf(*own->kulTanimSahaUst, "MUSTERIREF_6"), "REF-8\n");
    user.Form()->SayfaKontrol->SelectNextPage(true);
    ProcessMessages();
    // Places count from 0, so 1 is the second line, where O'Neil was typed.
    CHECK(user.Form()->KalemGetir(1, true) && own->kulTanimSahaKalemler->FieldControl("ETIKET_6")->Text() == "O'Neil");
    user.Enter(NameOf(*own->kulTanimSahaKalemler, "KOLISAYISI_6"), "5\n");
    user.Enter("Kod");
    // The form has 5 by now and the table still 3: changes wait for Confirm.
    Expect("not before it is confirmed", kLines, "1 Karton, O'Neil 3 Karton");
    user.Totals();
    user.Confirm();
    Expect("changed header", kHeader, "REF-8 Mağaza Normal");
    Expect("changed line", kLines, "1 Karton, O'Neil 5 Karton");

    Run("update tblsipamas set sube_kodu = -1, kapatilmis = 'P'");  // for several branches
    Run("update tblsipamassahaek set sube_kodu = -1");
    Run("update tblsipatra set sube_kodu = 1 where sira = 2");
    user.Open(7);
    user.Form()->Type("1\n");
    user.Enter("Kod");
    user.Totals();
    user.Confirm();
    // Header and lines now differ in their branch. If saving missed an old row because of that and
    // added another, the first number would exceed the second.
    Expect("once for each line", "select count(*) || ' of ' || count(distinct refinckeyno) from tblsipatrasahaek",
        "2 of 2");
    // string_agg skips the null of the line without a day, so one date is left. It was typed day
    // first and has come through two more saves.
    Expect("its day stays", "select string_agg(montaj_6::date::text,' ') from tblsipatrasahaek", "2027-03-05");

    TSampleDocument order(afSSip);
    TFaturaDocNumber name(&order.errors);
    CHECK(order.Load("000000000000001") && order.fat.Iptal(&name, true, false, true, fiDefault));
    // Counts cannot be negative, so a sum of 0 proves both tables empty.
    Expect("they go with the order",
        "select ((select count(*) from tblsipamassahaek) + (select count(*) from tblsipatrasahaek))::text", "0");

    // The enlarged window opens no field that is closed in the document.
    TPnlCRMKulAlan& panel = *user.Open(7)->Sahalar->kulTanimSahaUst;
    panel.SetIzleme(false);
    panel.FieldControl("KANAL_6")->SetEnabled(false);
    QStringList open;
    {
        // Runs on the window that ShowEnlarged brings up, notes which of the two fields are open
        // there and closes it. KANAL_6 was closed in the panel just before, so only the other may
        // be noted.
        const TPreparedAnswers look({.Form = [&](TForm& window) {
            const auto& enlarged = *static_cast<TPnlCRMKulAlan*>(window.FindComponent("PnlCrmKulTanimliAlan"));
            for (const char* column : {"MUSTERIREF_6", "KANAL_6"})
                if (enlarged.FieldControl(column)->Enabled())
                    open += column;
            window.Close();
            return true;
        }});
        panel.ShowEnlarged("Sahalar");
    }
    CHECK(open == QStringList{"MUSTERIREF_6"});

    CHECK(!user.Open(1)->Sahalar->pnlUstKulTanimSaha->Visible());  // invoices have none
}

static void Definitions()
{
    const TKulAlanTables header{.TableName = "TBLSIPAMASSAHAEK", .FieldSuffix = "6"};
    TKulAlanListe list;
    list.ReadKulAlanFields(header);
    // The sound definition must fill its list first, or the empty lists below would prove nothing.
    CHECK(list.Errors.isEmpty() && list.GetKulAlanByName("SORUMLU_6")->AlanItemList.last() == "120001");
    for (const char* change : {"tableviewname='CASABIT; DROP TABLE TBLSTHAR'", "tableviewname='pg_authid'",
             "columnname='1 FROM X --'", "kisitsql='1=1); DELETE FROM TBLCASABIT --'", "kisitsql='pg_sleep(9) IS NULL'",
             "siralamasql='(SELECT 1)'", "tableviewname='YOK'"}) {
        // Puts the sound definition back before each attempt, so that a refusal is due to the one
        // property changed next and not to the attempt before.
        Run("update tblurtyenialandeger set tableviewname='CASABIT', columnname='CARI_KOD', kisitsql=null, "
            "siralamasql=null where alanadi='SORUMLU'");
        Run(QString("update tblurtyenialandeger set %1 where alanadi='SORUMLU'").arg(change));
        list.ReadKulAlanFields(header);
        // The field itself stays among the seven and loses only its list. Exactly one error in
        // each round also shows that reading again starts with no errors left over.
        CHECK(list.Errors.size() == 1 && list.Fields.size() == 7
            && list.GetKulAlanByName("SORUMLU_6")->AlanItemList.isEmpty());
    }
    // The last bad table name is still in force, so the second error is that of the missing
    // column, whose field drops out: 7 becomes 6.
    RunAsProgram("alter table tblsipamassahaek drop column notu_6");
    list.ReadKulAlanFields(header);
    CHECK(list.Errors.size() == 2 && list.Fields.size() == 6);

    // An empty text passes only where the field is optional, and a required number may not be 0.
    // What cannot be read as its type, such as 31.02.2026, is refused even if optional.
    const struct {
        int kind;
        const char *type, *value;
        bool optional, taken;
    } imports[] = {{5, "String", "", true, true}, {5, "String", "", false, false}, {1, "Integer", "0", false, false},
        {1, "Integer", "12", false, true}, {1, "Integer", "on iki", true, false},
        {4, "TDateTime", "31.02.2026", true, false}, {4, "TDateTime", "28.02.2026", false, true}};
    for (const auto& each : imports) {
        const QJsonObject element{{"Title", "Alan"}, {"RefControlName", "x"}, {"TypeKind", each.kind},
            {"TypeName", each.type}, {"RefControlValue", each.value}, {"Optional", each.optional}};
        CHECK(list.DataImportValidation({{"Controls", QJsonArray{element}}}).isEmpty() == each.taken);
    }
}

int main()
{
    return WorkInDemo({[](TTypingUser& user) {
        QFile fields(SuiteFolder() + "/schema/showcase/own_fields.sql");
        CHECK(fields.open(QFile::ReadOnly));
        // Cuts only where a semicolon ends its line, so one inside a line does not split a
        // statement.
        for (const QString& statement : QString::fromUtf8(fields.readAll()).split(";\n", Qt::SkipEmptyParts))
            RunAsProgram(statement);
        ForgetParamQueries();
        Order(user);
        Definitions();
    }});
}
