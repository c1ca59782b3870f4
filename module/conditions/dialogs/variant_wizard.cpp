// The code for one value of each feature, made where there is none yet.
#include "module/conditions/variants/variant_master.h"
#include "module/core/messages/catalogue.h"
#include "module/core/settings/shared_params.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "platform/system/suite_libraries.h"
#include "platform/ui/controls/list.h"

namespace {
// Shows one combo box for each feature of a stock and returns the chosen values in the order of
// the features. lists and features run in parallel, so the same index means the same feature in
// both.
class TfrmYapSihirbaz : public TKorForm {
public:
    explicit TfrmYapSihirbaz(const std::vector<TEsnOzellik>& of)
        : TKorForm(nullptr, "frmYapSihirbaz", {.tag = -9452, .width = 420, .border = bsDialog}), features(of)
    {
        Position = poMainFormCenter;
        for (const TEsnOzellik& feature : features) {
            auto* values = new TComboBox(this, ("Ozellik" + QByteArray::number(lists.size() + 1)).constData());
            SetupControl(values, OzellikGrp, {.text = feature.Aciklama.toUtf8().constData(), .chars = 26}, nullptr);
            // A dynamic feature also accepts a value typed by the user; the others offer just
            // their list.
            values->SetStyle(feature.Dinamik ? csDropDown : csDropDownList);
            for (const TEsnOzKalemRec& value : feature.Kalemler) {
                values->Items.Add(feature.NameOf(value.DegerKod));
                if (value.OnDegerMi)
                    values->SetItemIndex(values->Items.Count() - 1);
            }
            lists.push_back(values);
        }
        btnTamam->SetKorButtonType(kbtnOk);
        btnTamam->Default = btnIptal->Cancel = true;
        btnIptal->ModalResult = mrCancel;
    }
    bool NeedsFormNavigator() const override { return false; }
    TVaryant Values() const
    {
        TVaryant chosen;
        // The items were added in the order of Kalemler, so ItemIndex finds the code behind the
        // displayed name. Typed text has no index; it is trimmed, then cut to 15 characters.
        // Nothing chosen gives an empty value, which btnTamamClick looks for.
        for (size_t i = 0; i < lists.size(); i++)
            chosen += lists[i]->ItemIndex() >= 0
                ? features[i].Kalemler[size_t(lists[i]->ItemIndex())].DegerKod
                : lists[i]->Text().trimmed().left(15);
        return chosen;
    }
private:
    void btnTamamClick(TComponent*)
    {
        const TVaryant chosen = Values();
        // An empty value means a feature without a choice; the first one gets the focus and the
        // dialog stays open.
        const auto missing = chosen.indexOf(QString());
        if (missing < 0)
            ModalResult = mrOk;
        else
            lists[size_t(missing)]->SetFocus();
    }
    Ctl<TGroupBox> OzellikGrp{this, "OzellikGrp", {.msg = -9450}};
    Ctl<TKorBitButton> btnTamam{this, "btnTamam", {.msg = -44, .click = ON(btnTamamClick)}};
    Ctl<TKorBitButton> btnIptal{this, "btnIptal", {.msg = -25}};
    // A reference, not a copy: the features must outlive the form, which is why OpenWizard
    // declares them first.
    const std::vector<TEsnOzellik>& features;
    std::vector<TComboBox*> lists;
};

bool OpenWizard(TBasisClass&, const QString& stock, QString& code, int /*depot*/, bool)
{
    TEsnOzellikler features;
    if (!features.StokKodunaGoreOzellikOku(stock))
        RaiseWarning(Msg(-9454, "The features of the stock").arg(stock));
    const std::unique_ptr<TfrmYapSihirbaz, void (*)(TfrmYapSihirbaz*)> form(
        TForm::New<TfrmYapSihirbaz>(features.Ozellikler), [](TfrmYapSihirbaz* f) { f->Free(); });
    if (form->ShowModal() != mrOk)
        return false;
    // One variant goes in, so the first code is its code. After a cancel, code is left untouched.
    code = SaveConfCodes(stock, features, {form->Values()}).first();
    return true;
}

void MakeWanted(TBasisClass&, const QString& stock, const std::vector<QHash<QString, QString>>& wanted)
{
    TEsnOzellikler features;
    if (OnlyKnownVariants.IsOn() || !features.StokKodunaGoreOzellikOku(stock))
        return;
    std::vector<TVaryant> whole;
    for (const auto& values : wanted) {
        TVaryant variant;
        // Values are put in the order of the stock's features. A feature missing from the request
        // gives an empty value, and the whole variant is dropped: with features A and B, a request
        // naming only A makes nothing.
        for (const TEsnOzellik& feature : features.Ozellikler)
            variant += values.value(feature.Kod);
        if (!variant.contains(QString()))
            whole.push_back(variant);
    }
    SaveConfCodes(stock, features, whole);
}

// The comma expression runs both registrations while the constant is initialised; its value is
// just true.
const bool wizardOffered = (RegisterExport("EsnekSihirbaz", "OpenWizard", OpenWizard),
    RegisterExport("EsnekSihirbaz", "MakeVariants", MakeWanted), true);
}
