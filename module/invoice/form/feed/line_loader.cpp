/*
 * Fetches the stored lines of a long document on a worker while the form is already open. Start
 * copies all that the reading needs from the form's document into a TLoad and runs the worker,
 * which fills that TLoad. When the work ends, the completion handler unlocks the pages, moves
 * header and lines into the form's document and prepares the lines page. The TLoad belongs to one
 * side at a time, so nothing here locks it.
 */
#include "module/invoice/form/feed/line_loader.h"
#include "module/core/settings/declared_params.h"
#include "module/invoice/document/extension_records.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/document/totals/given.h"
#include "module/invoice/form/document_edit.h"
#include "module/invoice/form/lines/line_editor.h"

struct TLineLoader::TLoad {  // the worker's alone until it has ended
    const PARAM parameters;
    const TAltFat kind;
    const int branch;
    const TFlagler flags;
    const TGivenTotals given;
    const TGnlFatEk extension;
    TUstBilgiler header;
    TKalemListesi lines{};  // none: the form reads them itself, and tells what is wrong with them

    void Run()
    {
        THataForm notes(nullptr);
        TGnlFat document(&notes, parameters, kind, true, nullptr, branch);
        document.Ust = header;
        document.Flagler = flags;
        GivenOf(document) = given;
        document.Ek = extension;
        // A failed reading or a single message leaves the lines empty, so a half-read document
        // never reaches the form.
        if (!document.KalemleriGetir(false) || !notes.Mesajlar().empty())
            return;
        header = document.Ust;
        lines = std::move(document.FGnlKalemler.KlmList());
    }
};

TLineLoader::TLineLoader(TGnlFatFrm& entry) : TFormPart(entry)
{
    bgWorker->OnWork = Method(this, &TLineLoader::bgWorkerWork);
    bgWorker->OnWorkComplete = Method(this, &TLineLoader::bgWorkerWorkComplete);
}

// Defined here because unique_ptr needs the complete TLoad to delete it.
TLineLoader::~TLineLoader() = default;

void TLineLoader::bgWorkerWork(TKorBackgroundWorker&) { load->Run(); }

QString TLineLoader::Note() const { return " - " + Msg(5487, "The lines are being read"); }

static const TSpecialParam linesInForeground{
    "BELGE", "THREADSIZ", 44507, "Large documents read their lines while they open"};

// Imports, transfers and returns that were set aside bring more than their lines into the document.
bool TLineLoader::Start()
{
    const TUstBilgiler& header = GnlFat->Ust;
    // A second call must not replace the TLoad that the worker is using.
    if (IsWorking())
        return true;
    // A header that counts 499 lines is refused here, one with 500 passes.
    if (!IsStored(*GnlFat) || form.KalemSayisi() || header.FaturaKalemAdedi < LeastLines || header.Tipi == ftIhracat
        || IsTransfer(AltFat) || (IsReturn(header.Tipi) && !GnlFat->Onaylandimi()) || linesInForeground.IsOn())
        return false;
    // The values follow the order of TLoad's fields.
    load.reset(
        new TLoad{GnlFat->Prm, AltFat, GnlFat->FSube_Kodu, GnlFat->Flagler, GivenOf(*GnlFat), GnlFat->Ek, header});
    bgWorker->Execute();
    form.SetCaption(form.Caption() + Note());
    form.SayfaKontrol->SetEnabled(false);
    return true;
}

void TLineLoader::TakeLines()
{
    GnlFat->Ust = load->header;
    form.KalemListesi->ClearAllLines();
    for (const TGnlKalemPtr& line : std::exchange(load->lines, {})) {
        // The flag is on only while the line is being added, then it is taken off the appended
        // line.
        line->KalemFlag += kfOkunuyor;
        GnlFat->FGnlKalemler.KalemEkleDuzelt(*line, nullptr, true);
        GnlFat->FGnlKalemler.SonKalem()->KalemFlag -= kfOkunuyor;
    }
    form.Edit->LinesCame();
}

// The worker tells its error. Nothing can be typed then; entering the page again tries again.
void TLineLoader::bgWorkerWorkComplete(TKorBackgroundWorker&, bool cancelled)
{
    form.SetCaption(QString(form.Caption()).remove(Note()));
    form.SayfaKontrol->SetEnabled(true);
    if (cancelled)
        return form.SetLineEntryEnabled(false);
    form.Event([&] {
        TakeLines();
        form.Edit->LoadLines();
        form.KalemTSEnterWork();
    });
}
