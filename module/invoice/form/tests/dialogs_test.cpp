// The small windows beside the entry form: messages of an operation, files of a line.
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/extension_records.h"
#include "module/invoice/form/windows/attachments_form.h"
#include "module/invoice/form/windows/detail_viewer.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/menus/form_menus.h"
#include "module/invoice/form/windows/error_list_form.h"
#include "module/invoice/dialogs/document/key_dialog.h"
#include "module/invoice/lines/line_record.h"
#include "module/invoice/params/param_record.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "platform/base/check.h"
#include "platform/database/test_database.h"
#include "platform/ui/clipboard.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/screen.h"
#include <QFile>
#include <QTemporaryDir>

// Drives small windows without a person: each function prepares a TPreparedAnswers object, opens a
// window, and the callbacks in that object act as the user while the window is up. The object is
// not used by name afterwards, it works by being alive until its function returns. Checks inside a
// callback count only if it runs, so most functions also count the windows. Details must run
// before NumberAndCopy, which opens the document stored there. Failures add up in one counter,
// which becomes the exit code.
static void Messages()
{
    TErrorWindow window(nullptr);
    THataForm list(&window);
    list.Ekle(false, 0, 0, THataTip::htBilgi, "Not");
    list.Ekle(false, 7, 0, THataTip::htIkaz, "Stok yetersiz");
    int shown = 0;
    const TPreparedAnswers user({.Form = [&](TForm& form) {
        auto& messages = dynamic_cast<TErrorListForm&>(form);
        shown++;
        // The window opens on the last message, hence "2 / 2". Its first code is 7 and its second
        // is 0, and only the code that is not zero gets a visible field.
        CHECK(messages.memAciklama->Text() == "Stok yetersiz" && messages.HataNo_L->Caption() == "2 / 2"
            && messages.HataKod1->Visible() && !messages.hatakod2->Visible());
        CHECK(!messages.IleriBtn->Enabled());
        // Character 3 is Ctrl+C. It is sent before going back, so the clipboard must still hold
        // the second message when the first one is on screen.
        form.Char(3);
        form.Click(*messages.GeriBtn);
        // The first message was added as "Not" and comes back with a full stop.
        CHECK(messages.memAciklama->Text() == "Not." && !messages.GeriBtn->Enabled()
            && TClipboard::AsText() == "Stok yetersiz");
        form.Click(*messages.TamamBtn);
        return true;
    }});
    // Operands run from left to right: the first Kontrol opens the window and returns true, then
    // the count is read. The last call must find nothing left to show.
    CHECK(list.Kontrol() && shown == 1 && !list.Kontrol());
}

static void Attachments()
{
    const QTemporaryDir folder;
    QFile file(folder.filePath("irsaliye.txt"));
    CHECK(file.open(QIODevice::WriteOnly) && file.write("İmzalı") > 0);
    // Closing writes out what is still buffered, so the file has its content on disk before it is
    // attached.
    file.close();
    TGnlFat document(nullptr, GetFatParam(afSFat), afSFat, false, nullptr);
    document.Ust.FatIrs_No = "A1";
    document.Ust.Cari.Kod = "120001";
    TGnlKalem line;
    line.IncKeyNo = 12;
    int steps = 0;
    const TPreparedAnswers user(
        {.Form =
                [&](TForm& form) {
                    // The callback also runs for the window that asks for a description, which
                    // opens while the press of Dugme4 is still in progress. The cast tells the two
                    // apart, and only the outer one raises steps.
                    auto* files = dynamic_cast<TfrmBelgeEkleme*>(&form);
                    if (!files) {  // what the file is
                        form.Type("imzalı\n");
                        return true;
                    }
                    const auto press = [&](const char* button) {
                        static_cast<TControl*>(files->Belgeler->FindComponent(button))->Click();
                    };
                    press("Dugme4");
                    CHECK(
                        files->Belgeler->Hint().contains("irsaliye.txt") && files->Belgeler->Hint().contains("imzalı"));
                    // The key is built from the document and the line: a leading 1, then A1,
                    // 120001, an underscore and the IncKeyNo 12.
                    CHECK(CurrentConnection()
                              ->run("select 1 from evrak where kod='1A1120001_12' and tablotipi=29")
                              ->rows()
                        == 1);
                    press("Dugme6");
                    CHECK(!files->Belgeler->Founded());
                    form.Click(*files->btnok);
                    steps++;
                    return true;
                },
            .Question = [](const QString&, int) { return int(mrYes); },
            .Dialog =
                [&](TCommonDialog& dialog) {
                    // Stands for picking the file: the name is put in the dialog and mrOk
                    // returned.
                    dynamic_cast<TFileDialog&>(dialog).FileName = folder.filePath("irsaliye.txt");
                    return int(mrOk);
                }});
    ShowLineAttachments(nullptr, document, line);
    CHECK(steps == 1);
    TGnlFat transfer(nullptr, GetFatParam(afDepo), afDepo, false, nullptr);
    ShowLineAttachments(nullptr, transfer, line);
    // An afDepo document gets no window for its lines, so the count stays at 1.
    CHECK(steps == 1);
}

static void FieldRights()
{
    TForm* form = TForm::New<TForm>(nullptr, "Form");
    const Ctl<TEdit> number(form, "Numara"), customer(form, "CariKod"), fixed(form, "Sabit");
    const Ctl<TCheckBox> vat(form, "Kdv");
    const Ctl<TRehberBtn> picker(form, "CariRehBtn");
    picker->LUCustomEdit = customer.get();
    TFieldRights rights;
    // The keys are the control names in capitals: CARIKOD is for the control CariKod.
    rights["CARIKOD"] = {.Enabled = false};
    rights["KDV"] = {.Enabled = true, .Visible = false};
    SetControlLockTag(fixed, true);
    for (TWinControl* control : {(TWinControl*)number, (TWinControl*)fixed, (TWinControl*)vat})
        ApplyControlRight(control, false, &rights);
    ApplyPickerRight(picker, true, &rights);
    // The number has no entry and takes the passed false. The locked control ignores that false,
    // and the entry for KDV overrides it. The customer field was not in the loop: it is disabled
    // through the picker linked to it, while the picker itself stays enabled.
    CHECK(!number->Enabled() && fixed->Enabled() && vat->Enabled() && !customer->Enabled() && picker->Enabled());
    SetControlVisibleRight(vat, true, &rights);
    SetControlVisibleRight(number, false, &rights);
    // Visibility treats a missing entry differently: the number stays visible although false was
    // passed. Only without a rights map, as in the next call, does the argument decide.
    CHECK(!vat->Visible() && number->Visible());
    SetControlVisibleRight(number, false, nullptr);
    CHECK(!number->Visible());
    form->Free();
}

// A stored document as anybody may look at it, also by the shell.
static void Details()
{
    TSampleDocument d;
    d.First();
    d.fat.Ek.Acik[2] = "Kapıda ödeme";
    CHECK(d.Save() || d.Tell());
    // A missing component gives "none" instead of a crash, so a check can also state that a field
    // does not exist, as for altm1.
    const auto text = [](TForm& form, const char* name) {
        auto* edit = static_cast<TEdit*>(form.FindComponent(name));
        return edit ? edit->Text() : QString("none");
    };
    int shown = 0;
    const TPreparedAnswers user({.Form = [&](TForm& form) {
        shown++;
        // The second request uses the same number with type 3, under which nothing is stored, so
        // the message list comes up instead of the view.
        if (auto* messages = dynamic_cast<TErrorListForm*>(&form)) {
            CHECK(messages->memAciklama->Text().contains("bulunamadı"));
            form.Click(*messages->TamamBtn);
            return true;
        }
        auto& view = dynamic_cast<TFatDetFrm&>(form);
        CHECK(view.Numara->Text() == "A00000000000001" && view.Numara->ReadOnly()
            && view.CariKod->Text().startsWith("120001 ") && view.Tipi->Text() == "Açık" && !view.projekodu->Visible());
        TStrGrid& lines = *view.KalemListesi;
        // The column comes before the row, and the comma is the decimal sign: 4,000 is four.
        CHECK(lines.DataRowCount() == 3 && lines.Cells(1, 2) == "STK-002" && lines.Cells(4, 2) == "4,000"
            && view.sbAltBilgi->Panel(5) == "2.584,00");
        CHECK(text(form, "geneltoplam") == "2.584,00" && text(form, "GenIsk1__1") == "115,00"
            && text(form, "altm1") == "none" && view.KdvListesi->Cells(2, 2) == "38,00");
        form.ModalResult = mrCancel;
        return true;
    }});
    FaturaDetayGoster("1", "A00000000000001", {}, false, -1, -1, nullptr);
    FaturaDetayGoster("3", "A00000000000001", {}, false, -1, -1, nullptr);
    CHECK(shown == 2);
}

// The view shows any kind, also waybills that an invoice holds.
static void EveryKind()
{
    int shown = 0;
    const TPreparedAnswers user({.Form = [&](TForm& form) {
        auto* view = dynamic_cast<TFatDetFrm*>(&form);
        // Another window, such as an error message, adds 0 here and is closed all the same.
        shown += view && view->KalemListesi->DataRowCount() == 3 && view->Numara->Text().startsWith("K0000");
        form.ModalResult = mrOk;
        return true;
    }});
    // These four kinds need a slip number when shown; the others pass -1.
    static constexpr std::pair<TAltFat, int> slips[] = {{afAmbarG, 0}, {afAmbarC, 1}, {afLokalDepo, 2}, {afDepo, 3}};
    for (int kind = afSFat; kind <= afAKProforma; kind++) {
        const ProgramScope program(KindProgram(TAltFat(kind)));
        TSampleDocument d{TAltFat(kind)};
        // Adding 100 keeps the tail at three digits: kind 5 gives K00000000000105, 15 characters
        // like the other full numbers.
        const QString number = "K00000000000" + QString::number(100 + kind);
        d.First(qPrintable(number));
        if (kind == afDepo || kind == afLokalDepo) {
            d.fat.Ust.Cari = {};
            for (const TGnlKalemPtr& line : d.fat.FGnlKalemler.KlmList())
                line->Gir_Depo_Kodu = 2;
        }
        CHECK(d.Save() || d.Tell());
        const auto* slip = std::ranges::find(slips, TAltFat(kind), &std::pair<TAltFat, int>::first);
        const int before = shown;
        FaturaDetayGoster(QString(QChar(AltFatKod[kind])), number, {}, false, -1,
            slip == std::end(slips) ? -1 : slip->second, nullptr);
        // Comparing with the count from before names the kind that failed, and the loop goes on
        // with the rest.
        if (shown == before)
            std::printf("kind %d is not shown\n", kind), failures++;
    }
}

// The open document gets another number, then a copy, which is shown and waits for its totals.
static void NumberAndCopy()
{
    const TFormAcInfo request{.GnlFatNo = "A00000000000001", .CariKod = "120001"};
    TGnlFatFrm::FormOlustur(nullptr, afSFat, &request);
    // Commands may replace the form, so pending messages are handled until none is left and the
    // active form is looked up afresh each time.
    const auto shown = [] {
        while (ProcessMessages()) {
        }
        return dynamic_cast<TGnlFatFrm*>(Screen().ActiveForm());
    };
    const TPreparedAnswers user({.Form = [&](TForm& form) {
        auto* dialog = dynamic_cast<TGnlFatExt*>(&form);
        if (!dialog)
            return false;
        // One callback serves both commands: the date is visible only when copying, so the new
        // number gets A8 and the copy A9. Both are later padded with zeros to 15 characters.
        dialog->Numara->SetText(dialog->Tarih->Visible() ? "A9" : "A8");
        if (dialog->CariKod->Enabled()) {  // Enter goes on: a copy may be for somebody else
            dialog->Type("\n");
            CHECK(dialog->CariKod->Focused());
        }
        dialog->Click(*dialog->TamamBtn);
        return true;
    }});
    shown()->Menus->Run("NumaraDeg");
    CHECK(shown() && shown()->Numara->Text() == "0000000000000A8");
    shown()->Menus->Run("Kopyalama");
    CHECK(shown() && shown()->Numara->Text() == "0000000000000A9" && !shown()->GnlFat->Onaylandimi());
    shown()->Free();
    // The whole table is read, so the old number must be gone and EveryKind may store its
    // documents only later. Without coalesce a null update_kodu would make the joined text null,
    // and string_agg would skip that row. The Y belongs to the copy.
    Expect("stored", "select string_agg(fatirs_no||coalesce(update_kodu,''),',' order by fatirs_no) from fatuirs",
        "0000000000000A8,0000000000000A9Y");
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    // The scope holds a bare pointer to the session. Locals are destroyed in reverse order, so the
    // scope ends first, then the session, then the database.
    const SessionScope inForce(session.get());
    Messages();
    Attachments();
    {
        const ProgramScope invoices(1, 1);
        Details();
        NumberAndCopy();
        EveryKind();
    }
    FieldRights();
    return failures;
}
