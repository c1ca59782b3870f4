// The controls that production screens share: the work order of a line, the factory, the title bar of restrictions.
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/special_params.h"
#include "module/data/dataset/xquery.h"
#include "module/mrp/dialogs/controls/collapsible_panel.h"
#include "module/mrp/dialogs/controls/plant_control.h"
#include "module/mrp/dialogs/controls/production_images.h"
#include "module/mrp/dialogs/controls/work_order_edit.h"
#include "module/ui/framework/base_form.h"
#include "platform/base/check.h"
#include "platform/database/test_database.h"

static void Run(const QString& sql) { Database().run(sql.toStdString()); }

// The number field and its line field share one data source, so a case can read from the row what
// the edit has written. Sonra is there to take the focus: a case counts as accepted when the focus
// really gets to it.
struct TProbeForm : TKorForm {
    TProbeForm() : TKorForm(nullptr, "ProbeForm") {}
    Own<TXQuery> Kayit{this, "Kayit"};
    Own<TDataSource> Kaynak{this, "Kaynak"};
    Ctl<TUretimCollapsiblePanel> Baslik{this, "Baslik", {.text = "Kısıt Girişi"}};
    Ctl<TPanel> Kisit{this, "Kisit"};
    Ctl<TPlantControl> Fabrika{Kisit, "Fabrika"};
    Ctl<TKalemEdit> IsEmri{this, "IsEmri", {.text = "İş Emri No", .source = Kaynak, .field = "ORDER_NO"}};
    Ctl<TKorEdit> Sonra{this, "Sonra"};
    void FormCreate(TComponent* sender) override
    {
        Baslik->SetOwnedPanel(Kisit);
        Kayit->TableName = "TBLPROBE";
        Kayit->MasterFields.SetText("ID");
        Kayit->SQL.SetText("SELECT * FROM tblprobe ORDER BY id");
        Kaynak->SetDataSet(Kayit);
        IsEmri->SipKontDataField = "LINE_NO";
        IsEmri->OnExit = Method(this, &TProbeForm::Left);
        TKorForm::FormCreate(sender);
    }
    // Counts how often the host hears that the edit was left. The last check of WorkOrders wants
    // exactly one for a single pass.
    void Left(TComponent*) { exits++; }
    int exits = 0;
};

// What is typed, and then the order and line of the row; "!" for a focus that stays.
static void WorkOrders(TProbeForm& form)
{
    // ABZ000000000009 sorts above both AB0 numbers but has no zero after "AB". Typing "AB" must
    // therefore give AB0000000000007, the higher of the two that begin with "AB0".
    Run("insert into tblisemri (isemrino, stok_kodu, ust_isemrino, isemri_sira, kapali) values"
        " ('000000000000123', 'URUN', null, null, 'H'), ('AB0000000000007', 'URUN', 'UST000000000001', 2, 'H'),"
        " ('AB0000000000005', 'URUN', null, null, 'H'), ('ABZ000000000009', 'URUN', null, null, 'H'),"
        " ('KAPALI000000001', 'URUN', null, null, 'E')");
    Run("insert into tblustisemri (ust_isemrino) values ('UST000000000001')");
    Run("insert into tblesnstmas (stokkodu, mamulmu) values ('URUN', 'E')");
    Run("insert into tblsipatra (sube_kodu, fisno, stra_sipkont, stok_kodu, sthar_ftirsip, sthar_gckod, sthar_htur)"
        " values (0, '000000000000S77', 4, 'URUN', '6', 'C', 'H')");
    // A null line means that the second box is not touched at all, while an empty one means that
    // it is entered and cleared. The two take different paths below.
    const struct {
        const char *number, *line;  // null: the box is not shown
        bool upper, orders, refusesClosed;
        const char* expected;
        const char* told;
    } cases[] = {
        {"123", nullptr, false, false, false, "000000000000123/", ""},
        {"AB", nullptr, false, false, false, "AB0000000000007/", ""},
        {"X9", nullptr, false, false, false, "!", "İş emri"},
        {"KAPALI000000001", nullptr, false, false, false, "KAPALI000000001/", ""},
        {"KAPALI000000001", nullptr, false, false, true, "!", "İş emri"},
        {"S77", nullptr, false, true, false, "!", ""},  // an order: its line is still to be named
        {"S77", "4", false, true, false, "000000000000S77/4", ""},
        {"S77", "5", false, true, false, "!", "İş emri"},
        {"UST", "2", true, false, false, "AB0000000000007/", ""},
        {"UST", "3", true, false, false, "!", "İş emri"},
        {"UST", "", true, false, false, "!", ""},
        {"", "", true, false, false, "/", ""},
    };
    TKalemEdit& edit = *form.IsEmri;
    for (const auto& each : cases) {
        QString told;
        // Every question is answered with OK, and its text is kept so that it can be compared with
        // what the case expects to be told.
        const TPreparedAnswers answers({.Question = [&](const QString& text, int) { return told += text, int(mrOk); }});
        Run(QString("update tblurmpar set ustisemrikullanimi = '%1'").arg(each.upper ? 'E' : 'H'));
        // The setting was changed by SQL, behind the parameters the program has already read. They
        // are read again here, before the edit asks whether work orders have a place below an
        // upper one.
        RefreshParamQuery(PRM_URETIM);
        edit.SiparisKontrolEdilsin = each.orders;
        edit.KapaliIsEmirleriKontrolEdilsin = each.refusesClosed;
        // The row is reset while the dataset is closed, and opening it shows the old number in the
        // edit. ESKI is expected by no case, so a value that was not written shows up. Without
        // Edit() the edit would write nothing, since it leaves a row that is only browsed alone.
        form.Kayit->Close();
        Run("update tblprobe set order_no = 'ESKI', line_no = null where id = 1");
        form.Kayit->Open();
        form.Kayit->Edit();

        // The panel itself gets the focus and has to pass it on to the box of the number.
        form.FocusControl(&edit);
        CHECK(edit.InBelgeNo->Focused());
        edit.InBelgeNo->SelectAll();
        edit.InBelgeNo->DeleteText(true);
        form.Type(each.number);
        if (each.line) {
            // For "S77" with "4" the box is still hidden here. Leaving once finds the order, shows
            // the box and sends the focus back; the line is then typed in a second visit.
            if (!edit.InKalemNo->Visible())  // an order that was found opens the box of its line
                form.FocusControl(form.Sonra);
            edit.InKalemNo->SetFocus();
            edit.InKalemNo->SelectAll();
            edit.InKalemNo->DeleteText(true);
            form.Type(each.line);
        }
        form.FocusControl(form.Sonra);
        // Read before Cancel() below, which takes the row back to its stored values.
        const QString left = form.Kayit->FieldByName("ORDER_NO").AsString() + '/'
            + form.Kayit->FieldByName("LINE_NO").AsString();
        const QString found = form.Sonra->Focused() ? left : "!";
        if (found != each.expected || !told.contains(each.told, Qt::CaseInsensitive)) {
            std::printf(
                "%s %s: %s (%s)\n", each.number, each.line ? each.line : "", qPrintable(found), qPrintable(told));
            failures++;
        }
        form.Kayit->Cancel();
    }

    // The next row brings its own number; passing it asks nothing and writes nothing.
    Run("update tblurmpar set ustisemrikullanimi = 'E'");
    RefreshParamQuery(PRM_URETIM);
    // The second row stores AB0000000000007 without a line. It is shown as its upper number
    // UST000000000001 and place 2, while Text() still gives the number of the row.
    form.Kayit->Next();
    CHECK(edit.Text() == "AB0000000000007" && edit.InBelgeNo->Text() == "UST000000000001"
        && edit.InKalemNo->Text() == "2");
    form.FocusControl(form.Sonra);
    edit.SetText("123");
    CHECK(form.Kayit->FieldByName("ORDER_NO").AsString() == "AB0000000000007");  // the row is not being changed
    form.exits = 0;
    // Below an upper work order a number without a place would be refused. It passes here because
    // both boxes still hold what SetText() put there, so nothing is looked up.
    form.FocusControl(&edit);
    form.FocusControl(form.Sonra);
    CHECK(form.Sonra->Focused() && form.exits == 1 && form.Kayit->State() == dsBrowse);
}

static void Plants(TProbeForm& form)
{
    Run("insert into tblurmsubedepofabrika (fabrika_kodu) values ('F1'), ('F2')");
    TPlantControl& plant = *form.Fabrika;
    // Gives the code after the field was left, or "!" when the field kept the focus. F1 exists and
    // F9 does not, and an empty code comes back as 00000.
    const auto leave = [&](const char* typed) {
        plant.lPlantCode->SetFocus();
        plant.SetPlantCode(typed);
        form.FocusControl(form.Sonra);
        return form.Sonra->Focused() ? plant.PlantCode() : "!";
    };
    CHECK(leave("F1") == "F1" && leave("F9") == "!" && leave("") == "00000");
    plant.AllowNonExistingPlantCodeExit = true;
    CHECK(leave("F9") == "F9");

    const QString code = "F2";
    // The last argument chooses the direction: with 1 the code is handed over by its address, with
    // 2 the answer is the address of the present code.
    plant.Perform(TPlantControl::PlantCodeMessage, reinterpret_cast<intptr_t>(&code), 1);
    CHECK(*reinterpret_cast<const QString*>(plant.Perform(TPlantControl::PlantCodeMessage, 0, 2)) == "F2");

    plant.CokluRehberMi = true;
    plant.SetPlantCode("F1");
    // Stands in for the user in the picker: one row down, mark it, confirm. F1 was already in the
    // field, so the result joins both codes with a semicolon.
    const TPreparedAnswers both({.Form = [](TForm& picker) {
        picker.Key(VK_DOWN);
        picker.Key(VK_INSERT);
        return picker.Type("\n"), true;
    }});
    static_cast<TRehberBtn*>(plant.FindComponent("lPlantCode_R"))->Click();
    CHECK(plant.PlantCode() == "F1;F2" && !plant.lPlantCode->Focused());
}

int main()
{
    db::TestDatabase database;
    {
        // The set-up has a connection of its own, which ends with this block, before the session
        // is made.
        auto setUp = db::Connect(database.login());
        setUp->set("k.sube", "0");
        setUp->run("create table tblprobe (id int primary key, order_no varchar(15), line_no int)");
        setUp->run("insert into tblprobe values (1, null, null), (2, 'AB0000000000007', null)");
        setUp->run("delete from tblurmpar");
        // The table is left with a single row, which is why the updates of the cases need no
        // condition.
        setUp->run("insert into tblurmpar (ustisemrikullanimi) values ('H')");
    }
    TBasisClass session({.KorvanUserId = 1, .AdminKullanici = true, .AktifModulNo = 16}, std::make_shared<TG_VClass>(),
        {}, database.login());
    const SessionScope inForce(&session);

    auto* first = TForm::New<TProbeForm>();  // the restrictions are closed until the user has opened them once
    CHECK(!first->Kisit->Visible());
    first->Baslik->Click();
    first->Free();
    auto* form = TForm::New<TProbeForm>();
    CHECK(form->Kisit->Visible());
    // Closed by the program and not by a click. The form made next must be open all the same.
    form->Baslik->SetIsPnlExpand(false);
    form->Free();
    form = TForm::New<TProbeForm>();
    CHECK(form->Kisit->Visible());  // what the program does is not remembered
    form->Show();

    WorkOrders(*form);
    Plants(*form);
    // The form owns the images, so they go when it is freed.
    const auto& images = *new TuiDM(form);
    CHECK(!images.Icon(TuiDM::IndexOf(kbtnExportXls)).isEmpty());
    form->Free();
    // The number of failures is the exit code, so 0 means that every check held.
    return failures;
}
