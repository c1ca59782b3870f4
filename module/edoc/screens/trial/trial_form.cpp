/*
 * Makes any wanted number of test e-invoices from one saved invoice, and in a second path turns a
 * document named by MustahsilNo into its e-document and shows it. Leaving the number field loads
 * the invoice into fgnlfat and displays its customer and date. The button loads it again, works
 * out its totals and has the copies made from that shared object.
 */
#include "module/edoc/screens/trial/trial_form.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/data/dataset/xquery.h"
#include "module/edoc/dialogs/viewer/viewer_form.h"
#include "module/edoc/engine/exchange/efatura_manager.h"
#include "module/invoice/document/checks/entry_rights.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/numbers/number_queries.h"
#include "module/invoice/document/numbers/number_series.h"
#include "module/invoice/params/param_record.h"
#include "module/ui/framework/programs.h"
#include "module/ui/framework/small_windows.h"
#include "platform/base/errors.h"
#include <QScopeGuard>

static const TPrograms trialProgram(
    315, {{1, 88, "Islemler_Mi", "TestFaturasiOlustur__1__88", 31705, OpenProgram<TfrmEfatTestForm>}});

const TPickerDef TfrmEfatTestForm::Invoices{"FATREHBER",
    {{"FATIRS_NO", "#1802"}, {"CARI_KODU", "#943"}, {"CARI_ISIM", "#1122"}, {"TARIH", "#503"}, {"ACIKLAMA", "#731"}},
    "#1047", "FTIRSIP='1'"};

TfrmEfatTestForm::TfrmEfatTestForm(TComponent* owner)
    : TFormChild(owner, "frmEfatTestForm", {.tag = 31705}),
      fgnlfat(&fHataForm, GetFatParam(afSFat), afSFat, false, nullptr)
{
    // These only display what NumaraExit has loaded.
    for (TKorEdit* shown : {CariKod.get(), Cari_isim.get(), Tarih.get()})
        shown->SetEnabled(false);
    Numara->SetCharCase(ecUpperCase);
    MustahsilNo->SetCharCase(ecUpperCase);
    Adet->TypeOfField = taInteger;
    Adet->SetText("1");
}

void TfrmEfatTestForm::NumaraChange(TComponent*)
{
    TXQuery q;
    GetNextFaturaNo(*Numara, fgnlfat.Prm.FATURADA_SERI_VARMI, q, afSFat);
}

// Fetches the lines only if the header was found. The number is used as it stands in the field, so
// it must already have its full length.
bool TfrmEfatTestForm::Load()
{
    return fgnlfat.BulVeGetir(afSFat, Numara->Text(), {}, true, false, false) && fgnlfat.KalemleriGetir(false);
}

void TfrmEfatTestForm::NumaraExit(TComponent*)
{
    // Zeros fill the number from the left up to fifteen characters; a longer one is not cut.
    Numara->SetText(InSeries(afSFat, Numara->Text().trimmed()).rightJustified(15, '0'));
    // An unknown number passes here without a message; the button loads again and warns.
    if (!Load())
        return;
    CariKod->SetText(fgnlfat.Ust.Cari.Kod);
    Cari_isim->SetText(fgnlfat.Ust.Cari.Isim);
    Tarih->SetText(DateText(fgnlfat.Ust.Tarih));
}

// Both buttons begin with this. Nothing after the call tests the outcome, so they rely on the
// warning to end the action.
static void NeedRecordRight()
{
    if (THataForm why; !CheckUserRight(1, 88, poRecord, {}, {}, GetWorkDate(), &why))
        RaiseWarning(why.HataMesajiGetir());
}

void TfrmEfatTestForm::BitBtn1Click(TComponent*)
{
    NeedRecordRight();
    bool isNumber = false;
    const int count = Adet->Text().toInt(&isNumber);
    // Empty text, letters and numbers too large for an int all leave isNumber false. Zero is
    // accepted and makes no copies.
    if (!isNumber || count < 0) {
        // Focus is requested before the warning, which does not come back here.
        FocusLater(Adet);
        RaiseWarning(Msg(31702, "The number of test invoices must be a whole number."));
    }
    if (!Load()) {
        FocusLater(Numara);
        RaiseWarning(Msg(4731, "The invoice was not found."));
    }
    // The totals must stand in fgnlfat before the copies are taken from it.
    fgnlfat.ToplamOlustur({.first = false});
    MakeCopies(count);
    ShowMessageDialog(Msg(4759, "The test invoices are made."), mkNotice);
}

// All of them, or none.
void TfrmEfatTestForm::MakeCopies(int count)
{
    TWaitDialog wait(Msg(4755, "The e-document is being prepared."), Msg(-5412, "Please wait"));
    db::Transaction all(Database());
    TEfaturaManager manager;
    ProgressBar1->SetMax(count);
    // Sets the bar back on every way out, also when a copy fails.
    const auto rewind = qScopeGuard([this] { ProgressBar1->SetPosition(0); });
    for (int done = 1; done <= count; done++) {
        manager.FaturaToEfatura(manager.CreateTestFatura(fgnlfat));
        ProgressBar1->SetPosition(done);
        wait.SetWaitMessage(QString("%1 / %2").arg(done).arg(count));
    }
    // Reached only after the last copy; leaving earlier by an exception drops the whole batch.
    all.commit();
}

void TfrmEfatTestForm::btnMustahsilClick(TComponent*)
{
    NeedRecordRight();
    TEfaturaManager manager;
    manager.MustahsilToEfatura(MustahsilNo->Text().trimmed().rightJustified(15, '0'));
    // LastKey comes from the conversion just above, so the document shown is the one just made.
    ShowEMustahsilByKey(this, manager.LastKey, true);
}
