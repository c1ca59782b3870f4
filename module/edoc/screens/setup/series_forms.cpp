/*
 * Maintains the lists of document series in modal forms, one for invoices of three kinds and one
 * for waybills. Leaving the series field finds its record or begins a new one, and Check decides
 * whether it may be saved. The invoice kinds share the table EFATSERI and are told apart by marks
 * in two columns, so the filter in OfKind and the marks set on a new record have to agree.
 */
#include "module/edoc/screens/setup/series_forms.h"
#include "module/core/messages/catalogue.h"
#include "module/edoc/engine/records/rows.h"
#include "module/edoc/screens/setup/unit_code.h"
#include "module/ui/framework/modal.h"
#include "platform/base/errors.h"

void CokluSeriListesiAc(TComponent* owner, TSeriesKind kind) { ShowModalForm<TfrmCokluSeriList>(owner, kind); }
void OpenEWaybillSeriesList(TComponent* owner) { ShowModalForm<TfrmCokluIrsaliyeSeriList>(owner); }

// ---- Invoices

const TPickerDef TfrmCokluSeriList::Series{"EFATSERI", {{"SERI", "#4643"}, {"ACIKLAMA", "#509"}}, "#4644"};

TfrmCokluSeriList::TfrmCokluSeriList(TComponent* owner, TSeriesKind itsKind)
    : TTanimFrm(owner, "frmCokluSeriList", {.width = 640, .height = 420, .border = bsDialog, .catalogue = 1},
        "EFATSERI", {"SERI"}),
      kind(itsKind)
{
    SetVisible(false);  // shown modally
    SetCaption("Çoklu Seri Giriş Ekranı");
    dbedtSeri->SetCharCase(ecUpperCase);
    chbInternet->SetVisible(kind == TSeriesKind::EArchive);
    // The picker gets the same condition as the list, so it offers only series of this kind.
    static_cast<TRehberBtn*>(FindComponent("rhbrBirimKod"))->LURestriction = {OfKind(), {}};
}

QString TfrmCokluSeriList::OfKind() const
{
    // An 'A' in C_YEDEK1 means e-archive. Among the others, an 'I' in C_YEDEK2 means export, and
    // the rest are plain e-invoices. Coalesce is needed because unmarked rows may hold null, which
    // a bare <> would leave out.
    if (kind == TSeriesKind::EArchive)
        return "C_YEDEK1 = 'A'";
    return QString("Coalesce(C_YEDEK1, '') <> 'A' And Coalesce(C_YEDEK2, '') ")
        + (kind == TSeriesKind::Export ? "= 'I'" : "<> 'I'");
}

enum TSeriesColumn { scSeri = 1, scInternet };

void TfrmCokluSeriList::FormCreate(TComponent* sender)
{
    TTanimFrm::FormCreate(sender);
    Columns({{4643, "SERI", 80}, {4298, "C_YEDEK2", 110}, {509, "ACIKLAMA", 320}});
    // StrColumns counts from 0 and Cells from 1 here: scInternet is 2, so the column to hide is 1.
    Liste->StrColumns(scInternet - 1).SetColVisible(kind == TSeriesKind::EArchive);
    // Hooked before Open, so that the first rows are translated as well.
    Liste->OnWriteData = Method(this, &TfrmCokluSeriList::xgSeriWriteData);
    Open("select * from EFATSERI where " + OfKind(), "SERI");
}

void TfrmCokluSeriList::xgSeriWriteData(int row)
{
    // Only e-archive uses C_YEDEK2 as a yes or no; 'E' is shown as Yes, anything else as No.
    if (kind == TSeriesKind::EArchive)
        Liste->SetCells(scInternet, row, Liste->Cells(scInternet, row) == "E" ? Msg(1085, "Yes") : Msg(1086, "No"));
}

void TfrmCokluSeriList::ShowRecord() { dbedtSeri->SetText(Tanim->FieldByName("SERI").AsString()); }
void TfrmCokluSeriList::dbedtSeriChange(TComponent*) { FoldUnitCode(*dbedtSeri); }

void TfrmCokluSeriList::dbedtSeriExit(TComponent*)
{
    const QString series = dbedtSeri->Text().trimmed();
    if (series.isEmpty())
        return;
    FindOrBegin({{"SERI", series}});
    // A record that was found keeps its marks; only a new one is given those of the kind.
    if (Tanim->State() != dsInsert)
        return;
    // A plain e-invoice series needs no mark, as OfKind takes unmarked rows for that kind.
    if (kind == TSeriesKind::EArchive)
        Tanim->FieldByName("C_YEDEK1").Set("A");
    else if (kind == TSeriesKind::Export)
        Tanim->FieldByName("C_YEDEK2").Set("I");
}

void TfrmCokluSeriList::Check()
{
    const QString series = Tanim->FieldByName("SERI").AsString();
    // GIB is refused for e-archive, though it is an accepted unit for e-invoices. The focus
    // returns without a message.
    if (series.trimmed().isEmpty() || (kind == TSeriesKind::EArchive && series == "GIB")) {
        FocusLater(dbedtSeri);
        Abort();
    }
    // Series that came another way keep their names.
    if (kind != TSeriesKind::EArchive && Tanim->State() == dsInsert && !IsEInvoiceUnit(series)) {
        // Reached only for new series of e-invoices and exports, so an existing one can still be
        // edited whatever its form.
        ShowMessageDialog(Msg(4645, "The series must be") + " FYS veya GIB " + Msg(4646, "."), mkNotice);
        FocusLater(dbedtSeri);
        Abort();
    }
    // Checked for existing records, too, not only for new ones.
    if (!CheckSeriesKind(series, kind))
        Refuse(dbedtSeri, 4647);
}

// ---- Waybills

const TPickerDef TfrmCokluIrsaliyeSeriList::Series{"EIRSSERI", {{"SERI", "#4644"}, {"ACIKLAMA", "#509"}}, "#2390"};

TfrmCokluIrsaliyeSeriList::TfrmCokluIrsaliyeSeriList(TComponent* owner)
    : TTanimFrm(owner, "frmCokluIrsaliyeSeriList",
        {.tag = 4642, .width = 640, .height = 420, .border = bsDialog, .catalogue = 1}, "EIRSSERI", {"SERI"})
{
    SetVisible(false);
    dbedtSeri->SetCharCase(ecUpperCase);
}

void TfrmCokluIrsaliyeSeriList::FormCreate(TComponent* sender)
{
    TTanimFrm::FormCreate(sender);
    Columns({{4643, "SERI", 80}, {509, "ACIKLAMA", 320}});
    // In this table C_YEDEK1 marks the reply series, unlike in EFATSERI, where it marks e-archive.
    Liste->AddColumn("Yanıt Serisi", 100).DataField = "C_YEDEK1";
    Open("select * from EIRSSERI", "SERI");
}

void TfrmCokluIrsaliyeSeriList::ShowRecord() { dbedtSeri->SetText(Tanim->FieldByName("SERI").AsString()); }

void TfrmCokluIrsaliyeSeriList::dbedtSeriExit(TComponent*)
{
    // A new record gets no mark here; whether it is the reply series is left to the user.
    if (const QString series = dbedtSeri->Text().trimmed(); !series.isEmpty())
        FindOrBegin({{"SERI", series}});
}

void TfrmCokluIrsaliyeSeriList::Check()
{
    const QString series = Tanim->FieldByName("SERI").AsString();
    if (series.trimmed().isEmpty()) {
        FocusLater(dbedtSeri);
        Abort();
    }
    // The series itself is left out of the search, so the present reply series can be saved again.
    // Only a second one marked 'E' is refused.
    if (Tanim->FieldByName("C_YEDEK1").AsString() != "E"
        || !edoc::Read("select 1 from eirsseri where seri <> $1 and c_yedek1 = 'E'", {series}).Found())
        return;
    ShowMessageDialog("1 Adet Yanıt Serisi Tanımlayabilirsiniz!", mkNotice);
    FocusLater(chbYanitSeri);
    // Stops the save, so the record stays unsaved until the mark is taken off one of the two.
    Abort();
}
