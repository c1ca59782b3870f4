/*
 * Asks for a range of customer codes and returns the keys of the lines inside it. The codes found
 * in the given lines fill one map, which both the check on leaving a field and the picker use, so
 * only customers of these lines can be entered.
 */
#include "module/dispatch/dialogs/quick_delete_form.h"
#include "module/core/messages/catalogue.h"
#include "module/core/sql/text_range.h"
#include "module/ui/framework/modal.h"
#include "platform/ui/questions.h"

Tcarikodfrm::Tcarikodfrm(TComponent* owner, const std::vector<TSevkTra>& lines)
    : TKorForm(owner, "carikodfrm", {.tag = 3089, .border = bsDialog, .catalogue = 1})
{
    Position = poDesktopCenter;
    // Several lines of one customer become one entry, and the map sorts them by code for the
    // picker.
    for (const TSevkTra& line : lines)
        customers[line.TESCARI] = line.TesCariAdi;
    for (const char* button : {"rhbalt", "rhbust"})
        static_cast<TRehberBtn*>(FindComponent(button))->OnClick = Method(this, &Tcarikodfrm::PickerClick);
    edtalt->SetCharCase(ecUpperCase);
    edtust->SetCharCase(ecUpperCase);
    MakeCancelButton(*BtIptal);
}

void Tcarikodfrm::CodeExit(TComponent* sender)
{
    auto* edit = static_cast<TKorEdit*>(sender);
    const QString code = edit->Text().trimmed();
    // An unknown code holds the focus in its field, except on the way to the cancel button;
    // otherwise a wrong entry would block giving up.
    if (!code.isEmpty() && !customers.contains(code) && ActiveControl() != BtIptal)
        edit->SetFocus();
    else if (edtust->Text().trimmed().isEmpty())
        edtust->SetText(edtalt->Text());
}

void Tcarikodfrm::PickerClick(TComponent* sender)
{
    TPickerRequest request{
        .columns = {{"CARI_KOD", "#497"}, {"CARI_ISIM", "#1122"}}, .caption = Msg(943, "Customer code")};
    for (const auto& [code, name] : customers.asKeyValueRange())
        request.rows.push_back({code, name});
    if (const std::optional<TPickedRow> row = ShowTablePicker(request)) {
        TKorEdit* edit = sender->Name() == "rhbalt" ? edtalt : edtust;
        edit->SetText(row->Key());
        // A picked code goes through the same step as a typed one, so an empty upper bound is
        // filled from the lower here too.
        CodeExit(edit);
    }
}

void Tcarikodfrm::BtOkClick(TComponent*)
{
    if (edtalt->Text().trimmed().isEmpty())
        edtalt->SetFocus();
    else
        ModalResult = mrOk;
}

std::vector<int> CariKodAraligiSor(TComponent* owner, const std::vector<TSevkTra>& lines)
{
    const auto dialog = NewDialog<Tcarikodfrm>(owner, lines);
    std::vector<int> keys;
    // The same empty result as for a range without lines; callers cannot tell the two apart.
    if (dialog->ShowModal() != mrOk)
        return keys;
    const QString first = dialog->edtalt->Text().trimmed();
    const QString last = dialog->edtust->Text().trimmed();
    // An upper bound that sorts before the lower is replaced by it: from "B2" to "B1" selects "B2"
    // alone.
    const TTextBounds range{first, ComesBefore(last, first) ? first : last};
    for (const TSevkTra& line : lines)
        if (IsWithin(line.TESCARI, range))
            keys.push_back(line.INCKEYNO);
    return keys;
}
