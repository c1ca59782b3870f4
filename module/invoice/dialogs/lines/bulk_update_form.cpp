/*
 * Runs the modal window that changes one field of many invoice lines and passes the result to the
 * caller's proposals. The screen entry ties UpdateManyLines to TDocScreen::BulkUpdate. In the
 * window, choosing a field refills the methods, and choosing a method resets the value box. The
 * button then sends field, method and text to Update.Apply, after which the grid is refreshed and
 * CellLook and HintAt show what differs.
 */
#include "module/invoice/dialogs/lines/bulk_update_form.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/invoice/document/links/document_screens.h"
#include "platform/base/errors.h"
#include "platform/ui/questions.h"
#include "platform/ui/loss_question.h"

static bool UpdateManyLines(const TScreenCall& call)
{
    auto* dialog = TForm::New<TfrmTopluKalemGuncelleme>(call.owner, call.document, call.proposals->typedQuantities);
    const bool confirmed = dialog->ShowModal() == mrOk;
    // Changed has to be read before Free, since Update is a member of the dialog. After a cancel
    // the proposals stay as they were.
    if (confirmed)
        call.proposals->changed = dialog->Update.Changed();
    dialog->Free();
    return confirmed;
}
static const TScreenEntry bulkUpdateScreen{TDocScreen::BulkUpdate, UpdateManyLines};

QString TBulkLineGrid::HintAt(int x, int y) const
{
    const THit hit = HitTest(x, y);
    // Record turns the row on screen into the index that Update uses. Anything but a data cell
    // gives -1 and so no hint.
    const int record = hit.part == gpRow && hit.col ? View().Record(hit.row) : -1;
    if (record < 0 || !Update->Differs(record, hit.col->Field))
        return {};
    const QVariant was = Update->Original(record, hit.col->Field);
    return Msg(-6257, "Former value:") + ' '
        + (hit.col->Kind == gcDate         ? DateText(was.toDateTime())
                : hit.col->Kind == gcFloat ? FormatAmount(was.toDouble())
                                           : was.toString());
}

TfrmTopluKalemGuncelleme::TfrmTopluKalemGuncelleme(
    TComponent* owner, TGnlFat& document, const QHash<int, double>& typedQuantities)
    : TKorForm(owner, "frmTopluKalemGuncelleme", {.width = 1240, .height = 560, .catalogue = 1}),
      Update(document, typedQuantities)
{
    SetCaption("Çoklu Kalem Güncelleme");
    Position = poScreenCenter;
    cxGridKalem->Update = &Update;
    cxGridKalem->SaveLayoutEnable = false;  // its columns follow the document
    cxGridKalem->MultiSelect = true;
    cxGridKalem->OnCellLook = Method(this, &TfrmTopluKalemGuncelleme::CellLook);
    cxGridKalem->BindToList(Update.Lines);
    for (const char* column : {"YapKod", "YapAcik"})
        cxGridKalem->GetColumnByPropName(column)->Visible = NeededSession().Company().EsnekYap;
    for (const TBulkField& field : Update.Fields) {
        // The quantity stays in view even where it is not offered for change.
        cxGridKalem->GetColumnByPropName(field.member)->Visible = field.offered || field.member == "FMiktar";
        if (!field.offered)
            continue;
        // Pushed in step with the list items, so that one index serves both.
        offered.push_back(&field);
        cmbGuncellenecekAlan->Items.Add(GetModuleMessageText(field.message, 1));
    }
    cxGridKalem->ApplyChanges();
    for (TComboBox* list : {cmbGuncellenecekAlan.get(), cmbYontem.get()}) {
        list->SetStyle(csDropDownList);
        list->DropDownCount = 16;
    }
    cmbGuncellenecekAlan->SetItemIndex(0);
    // Called by hand so that the methods and the value box fit the first field. With nothing
    // offered it returns at once.
    AlanChange(nullptr);
    tbGeriAl->SetEnabled(false);
    tbKaydet->ModalResult = mrOk;
    btnIptal->ModalResult = mrCancel;
    btnIptal->Cancel = true;
}

const TBulkField* TfrmTopluKalemGuncelleme::Field() const
{
    return offered.empty() ? nullptr : offered[size_t(cmbGuncellenecekAlan->ItemIndex())];
}

TBulkMethod TfrmTopluKalemGuncelleme::ChosenMethod() const
{
    // Field() must not be null here, so callers test it first. The index counts in the order in
    // which AlanChange filled the list.
    return MethodsOf(Field()->kind)[size_t(cmbYontem->ItemIndex())];
}

void TfrmTopluKalemGuncelleme::AlanChange(TComponent*)
{
    if (!Field())
        return;
    cmbYontem->Items.Clear();
    for (const TBulkMethod method : MethodsOf(Field()->kind))
        cmbYontem->Items.Add(NameOf(method));
    cmbYontem->SetItemIndex(0);
    cmbYontemChange(nullptr);
}

// A date is typed into the same field, which proposes today.
void TfrmTopluKalemGuncelleme::cmbYontemChange(TComponent*)
{
    const TBulkKind kind = Field()->kind;
    const bool date = kind == TBulkKind::Date && ChosenMethod() == TBulkMethod::Set;
    // Codes and set dates are typed as text and numbers as decimals. The rest, Days and a Date
    // with a method other than Set, take a whole number.
    Deger->TypeOfField = date || kind == TBulkKind::Code ? taString : kind == TBulkKind::Number ? taDouble : taInteger;
    Deger->SetText(date ? DateText(Today()) : QString());
}

void TfrmTopluKalemGuncelleme::TickAllClick(TComponent* button)
{
    // Both buttons share this handler, and the sender decides between ticking and clearing.
    cxGridKalem->CheckAll(*cxGridKalem->GetColumnByPropName("Secim"), button == btnSelectAll);
}

void TfrmTopluKalemGuncelleme::tbKalemlereYansitClick(TComponent*)
{
    try {
        if (!Field())
            RaiseWarning(Msg(-6256, "The value does not fit the field and the method."));
        // Also true for an empty list, so a document without lines gets this message too.
        if (std::ranges::none_of(Update.Lines, [](const auto& line) { return line->Secim; }))
            RaiseWarning(Msg(23317, "Tick the lines that are to change."));
        Update.Apply(Field()->member, ChosenMethod(), Deger->Text());
    } catch (const EKorvanWarning& reason) {
        // Apply changes all ticked lines or none, so after a refusal there is nothing to redraw.
        ShowMessageDialog(reason.what(), mkNotice);
        return;
    }
    tbGeriAl->SetEnabled(true);
    cxGridKalem->ApplyChanges();
}

void TfrmTopluKalemGuncelleme::tbGeriAlClick(TComponent*)
{
    Update.Revert();
    cxGridKalem->ApplyChanges();
}

void TfrmTopluKalemGuncelleme::CellLook(int record, const TGridCol* column, TCellLook& look)
{
    if (record >= 0 && Update.Differs(record, column->Field))
        look.color = clRed;
}

bool TfrmTopluKalemGuncelleme::CloseQuery()
{
    // Saving closes without a question. Otherwise the user is asked only while some line still
    // differs, and any answer but yes keeps the window open.
    return ModalResult == mrOk || Update.Changed().empty()
        || ShowMessageDialog(Msg(-6269, "The changes are not saved."), mkYesNoLoss) == mrYes;
}
