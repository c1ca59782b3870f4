/*
 * Shows a dialog of tickable columns and returns the chosen column names with the setting for
 * vertical price changes. SelectFlexEditFields creates the form, whose constructor restores the
 * last ticks from TUserValues; after the dialog closes, Remember stores the ticks again and builds
 * the answer. Both directions use positions in FlexEditColumns, so table, list box and stored
 * settings depend on one order.
 */
#include "module/conditions/dialogs/flexible_change.h"
#include "module/core/messages/catalogue.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/framework/user_values.h"
#include "platform/ui/controls/list.h"

namespace {
// Each entry pairs a column with the message number of its caption. Users' stored ticks are
// positions in this table, so a new entry belongs at the end; inserting one earlier would move
// their ticks to other columns.
constexpr std::pair<const char*, int> FlexEditColumns[] = {{"STHAR_BF", 933}, {"STHAR_SATISK", 1617},
    {"STHAR_MALFISK", 1612}, {"STHAR_SATISK2", 1618}, {"STHAR_DOVTIP", 513}, {"STHAR_DOVFIAT", 1614},
    {"STHAR_ODEGUN", 1653}, {"STRA_SATISK3", 537}, {"STRA_SATISK4", 2127}, {"STRA_SATISK5", 2128},
    {"STRA_SATISK6", 2129}, {"EKALAN", 3308}, {"EKALAN1", 1368}, {"KOSULKODU", 1907}, {"DEPO_KODU", 508}};

class TfrmEsnekDuzelt : public TKorForm {
public:
    TfrmEsnekDuzelt()
        : TKorForm(
            nullptr, "frmEsnekDuzelt", {.tag = 25005, .width = 480, .height = 480, .border = bsDialog, .catalogue = 1})
    {
        Position = poMainFormCenter;
        // An empty setting splits into one empty string, which matches no position, so nothing is
        // ticked.
        const QStringList ticked = TUserValues::Read(SettingsKey(), "ConfEditField").split('\n');
        for (const auto& [column, caption] : FlexEditColumns)
            chbFieldList->Items.Add(InvoiceText(caption));
        for (int i = 0; i < chbFieldList->Items.Count(); i++)
            chbFieldList->SetChecked(i, ticked.contains(QString::number(i)));
        chbKolon->SetChecked(TUserValues::Read(SettingsKey(), "ChngPrcVertical") == "-1");
        btnTamam->SetKorButtonType(kbtnOk);
        btnTamam->ModalResult = mrOk;
        btnIptal->ModalResult = mrCancel;
        btnTamam->Default = btnIptal->Cancel = true;
    }
    bool NeedsFormNavigator() const override { return false; }

    // Item i of the list is entry i of the table. Ticks on 0 and 2 are stored as 0 and 2 on
    // separate lines and return STHAR_BF and STHAR_MALFISK.
    TFlexEditFields Remember() const
    {
        TFlexEditFields chosen{.Vertical = chbKolon->Checked()};
        QStringList ticked;
        for (int i = 0; i < chbFieldList->Items.Count(); i++)
            if (chbFieldList->Checked(i)) {
                chosen.Columns += FlexEditColumns[i].first;
                ticked += QString::number(i);
            }
        TUserValues::Write(SettingsKey(), "ConfEditField", ticked.join('\n'));
        TUserValues::Write(SettingsKey(), "ChngPrcVertical", chosen.Vertical ? "-1" : "0");
        return chosen;
    }
private:
    QString SettingsKey() const { return QString::number(KorMdlNo) + ".0"; }
    void btnHepsiClick(TComponent*) { chbFieldList->CheckAll(cbChecked); }
    void btnHicbiriClick(TComponent*) { chbFieldList->CheckAll(cbUnchecked); }
    Ctl<TCheckListBox> chbFieldList{this, "chbFieldList"};
    Ctl<TCheckBox> chbKolon{this, "chbKolon", {.text = "Dikey Kolonda Fiyat Değişikliği Yap"}};
    Ctl<TKorBitButton> btnHepsi{this, "btnHepsi", {.msg = 25006, .click = ON(btnHepsiClick)}};
    Ctl<TKorBitButton> btnHicbiri{this, "btnHicbiri", {.msg = 25007, .click = ON(btnHicbiriClick)}};
    Ctl<TKorBitButton> btnTamam{this, "btnTamam", {.msg = -44}};
    Ctl<TKorBitButton> btnIptal{this, "btnIptal", {.msg = -25}};
};
}

std::optional<TFlexEditFields> SelectFlexEditFields()
{
    const std::unique_ptr<TfrmEsnekDuzelt, void (*)(TfrmEsnekDuzelt*)> form(
        TForm::New<TfrmEsnekDuzelt>(), [](TfrmEsnekDuzelt* f) { f->Free(); });
    const bool confirmed = form->ShowModal() == mrOk;
    // Runs after a cancel too, so the ticks are remembered either way; only the returned value
    // tells whether the user confirmed.
    const TFlexEditFields chosen = form->Remember();
    return confirmed ? std::optional(chosen) : std::nullopt;
}
