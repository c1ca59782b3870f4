// How a user makes variant codes: one from a value for each feature, or many at once with their quantities.
#include "module/conditions/variant_features.h"
#include "module/core/messages/catalogue.h"
#include "module/core/sql/literals.h"
#include "module/ui/controls/picker.h"
#include "module/ui/controls/variant_code.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/cx_grid.h"
#include "platform/base/errors.h"
#include "platform/ui/controls/list.h"

// A row is either a combination, with its values and perhaps no code yet, or a line of an
// assortment, with a code and the quantity in one set but no values.
struct TKombinasyonSatir {
    double Miktar = 0;
    QString Ozellikler, YapKod;
    TVaryant values;
    double SetMiktar = 0;
};
// The quantity has to stay the second column, since DoShow() puts the cursor there by its index.
// It is also the one column that can be edited.
GRID_FIELDS(TKombinasyonSatir, GRID_FIELD(Ozellikler, .msg = -9450, .width = 330),
    GRID_FIELD(Miktar, .msg = -9451, .width = 100, .editable = true, .nds = ndstMiktar, .total = gtSum),
    GRID_FIELD(YapKod, .msg = -1878, .width = 180))

namespace {
constexpr size_t MostRows = 5000;  // beyond that nobody finds his variant: the wizard serves better

// Falls back to the value itself if the feature does not know it or has no description for it.
QString NameOf(const TEsnOzellik& feature, const QString& value)
{
    const auto known = std::ranges::find(feature.Degerler, value, &TEsnOzDeger::DegerKod);
    return known == feature.Degerler.end() || known->DegerAcik.isEmpty() ? value : known->DegerAcik;
}

// Raises for a stock without features, so neither dialog opens with nothing to choose.
std::vector<TEsnOzellik> NeededFeatures(const QString& stock)
{
    auto features = StokOzellikleri(stock);
    if (features.empty())
        RaiseWarning(GetModuleMessageText(-9454).replace("%1", stock));
    return features;
}

// One list box for each feature, in the same order: lists[i] always belongs to features[i], and
// Values() depends on it.
class TfrmYapSihirbaz : public TKorForm {
public:
    explicit TfrmYapSihirbaz(const std::vector<TEsnOzellik>& of)
        : TKorForm(nullptr, "frmYapSihirbaz", {.tag = -9452, .width = 420, .border = bsDialog}), features(of)
    {
        Position = poMainFormCenter;
        for (const TEsnOzellik& feature : features) {
            // Named from 1 on, Ozellik1, Ozellik2 and so forth, which is how a box can be found
            // from outside.
            auto* values = new TComboBox(this, ("Ozellik" + QByteArray::number(lists.size() + 1)).constData());
            SetupControl(values, OzellikGrp, {.text = feature.Aciklama.toUtf8().constData(), .chars = 26}, nullptr);
            // A dynamic feature also accepts a value that is not in its list; the others allow a
            // choice only.
            values->SetStyle(feature.Dinamik ? csDropDown : csDropDownList);
            for (const TEsnOzDeger& value : feature.Degerler) {
                values->Items.Add(NameOf(feature, value.DegerKod));
                // Defaults are proposed at once; if several values are marked, the last one
                // stands.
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
        // A chosen entry gives its code, not the description shown. Typed text is trimmed and cut
        // to 15 characters, and a box left empty gives an empty value.
        for (size_t i = 0; i < lists.size(); i++)
            chosen += lists[i]->ItemIndex() >= 0
                ? features[i].Degerler[size_t(lists[i]->ItemIndex())].DegerKod
                : lists[i]->Text().trimmed().left(15);
        return chosen;
    }
private:
    void btnTamamClick(TComponent*)
    {
        const TVaryant chosen = Values();
        // An empty text equals QString(), so this finds the first feature without a value. The
        // focus goes there and the form stays open, as ModalResult is not set.
        const auto missing = chosen.indexOf(QString());
        if (missing < 0)
            ModalResult = mrOk;
        else
            lists[size_t(missing)]->SetFocus();
    }
    Ctl<TGroupBox> OzellikGrp{this, "OzellikGrp", {.msg = -9450}};
    Ctl<TKorBitButton> btnTamam{this, "btnTamam", {.msg = -44, .click = ON(btnTamamClick)}};
    Ctl<TKorBitButton> btnIptal{this, "btnIptal", {.msg = -25}};
    // Only a reference: the caller's list has to outlive the form.
    const std::vector<TEsnOzellik>& features;
    std::vector<TComboBox*> lists;
};

// One grid for two uses: all combinations of a stock's features, or the variants of an assortment
// multiplied by a number of sets. Each constructor fills Satirlar first and then calls Prepare(),
// which binds the grid to it.
class TfrmComb : public TKorForm {
public:
    TfrmComb(const QString& stock, const std::vector<TEsnOzellik>& features)
        : TKorForm(nullptr, "frmComb", {.tag = -9453, .width = 660, .height = 480, .border = bsDialog})
    {
        // All codes of the stock are read once and then looked up for each combination.
        const auto codes = VaryantKodlari(stock, features);
        for (const TVaryant& values : OzellikKombinasyonlari(features)) {
            // Checked before a row is added: 5000 rows are still shown, one more raises.
            if (Satirlar.size() == MostRows)
                RaiseWarning(GetModuleMessageText(-9455).replace("%1", QString::number(MostRows)));
            QStringList names;
            for (size_t i = 0; i < features.size(); i++)
                names += NameOf(features[i], values[int(i)]);
            const auto code = codes.find(values);
            Satirlar.push_back(std::make_unique<TKombinasyonSatir>(
                TKombinasyonSatir{0, names.join(" · "), code == codes.end() ? QString() : code->second, values}));
        }
        Prepare();
        // With the group hidden the number of sets cannot take the focus, and DoShow() goes to the
        // grid instead.
        SetGrp->SetVisible(false);
    }
    // what a set holds, times the sets
    TfrmComb(const QString& stock, const QString& assortment)
        : TKorForm(nullptr, "frmComb", {.tag = -9453, .width = 660, .height = 480, .border = bsDialog})
    {
        TXQuery q;
        // Rows without a code or a positive quantity are left out. The left join keeps a code that
        // has no master row, with an empty description.
        for (q.RecSQL("SELECT A.YAPKOD, A.ASORTI_MIKTAR, M.YAPACIK FROM STOKASORTIYAPKOD A LEFT JOIN ESNYAPMAS M ON "
                      "M.YAPKOD = A.YAPKOD WHERE A.ASORTI_MIKTAR > 0 AND A.YAPKOD <> '' AND A.STOK_KODU = "
                 + QuotedSQLStr(stock) + " AND A.ASORTIKOD = " + QuotedSQLStr(assortment)
                 + " ORDER BY A.AOZKOD, A.AOZDEGERKOD, A.BOZKOD, A.BOZDEGERKOD");
             !q.Eof(); q.Next())
            Satirlar.push_back(std::make_unique<TKombinasyonSatir>(TKombinasyonSatir{
                q.Fields(1).AsFloat(), q.Fields(2).AsString(), q.Fields(0).AsString(), {}, q.Fields(1).AsFloat()}));
        if (Satirlar.empty())
            RaiseWarning("Stok Kodu ile eşleşmis Asorti Kaydı Bulunamadı");
        // Agrees with Setler and with the quantities just read, which are those of one set.
        neSetmik->SetText("1");
        Prepare();
    }
    void Prepare()
    {
        Position = poMainFormCenter;
        ncGiris->BindToList(Satirlar);
        ncGiris->SetFilterRow(Satirlar.size() > 20);
        btnTamam->SetKorButtonType(kbtnOk);
        btnTamam->ModalResult = mrOk;
        btnIptal->Cancel = true;
        btnIptal->ModalResult = mrCancel;
    }
    bool NeedsFormNavigator() const override { return false; }
    bool CloseQuery() override  // what was typed is not lost by Esc
    {
        // An assortment starts with its quantities filled in, so there the question comes even if
        // nothing was typed.
        const bool typed = std::ranges::any_of(Satirlar, [](const auto& row) { return row->Miktar != 0; });
        return TKorForm::CloseQuery()
            && (ModalResult == mrOk || !typed || ShowMessageDialog("Çıkış için emin misiniz?", mkYesNo) == mrYes);
    }
    std::vector<std::unique_ptr<TKombinasyonSatir>> Satirlar;
protected:
    void DoShow() override  // quantities can be typed at once
    {
        TKorForm::DoShow();
        if (neSetmik->CanFocus()) {
            neSetmik->SetFocus();
            return;
        }
        ncGiris->SetFocus();
        ncGiris->FocusRow(0);
        ncGiris->FocusCol(&ncGiris->View().Cols(1));
    }
private:
    void neSetmikExit(TComponent*)  // a changed number of sets renews the quantities
    {
        const int sets = neSetmik->Text().toInt();
        // Text that is no number reads as 0 and is ignored. An unchanged number leaves quantities
        // corrected by hand alone; a new one overwrites them, so 3 sets of 2 make 6.
        if (sets <= 0 || sets == Setler)
            return;
        Setler = sets;
        for (const auto& row : Satirlar)
            row->Miktar = row->SetMiktar * sets;
        ncGiris->ApplyChanges();
    }
    int Setler = 1;
    Ctl<TPanel> SetGrp{this, "SetGrp", {.align = alTop}};
    Ctl<TKorEdit> neSetmik{SetGrp, "neSetmik", {.text = "Set Miktarı", .max = 7, .exit = ON(neSetmikExit)}};
    Ctl<TKorvanCxGrid> ncGiris{this, "ncGiris"};
    Ctl<TKorBitButton> btnTamam{this, "btnTamam", {.msg = -44}};
    Ctl<TKorBitButton> btnIptal{this, "btnIptal", {.msg = -25}};
};
// Forms are released through Free(), not by delete, on every way out, an exception included.
template <class F> using TOwned = std::unique_ptr<F, decltype([](TForm* form) { form->Free(); })>;

QString ShowWizard(const QString& stock, int)
{
    // Declared before the form, which refers to it, and so destroyed after it.
    const auto features = NeededFeatures(stock);
    const TOwned<TfrmYapSihirbaz> form(TForm::New<TfrmYapSihirbaz>(features));
    // The code is asked for only after OK; cancelling gives an empty text and makes none.
    return form->ShowModal() == mrOk ? VaryantKodu(stock, features, form->Values()) : QString();
}

// No value means cancelled, while an empty list means confirmed without any quantity.
std::optional<std::vector<TKombinasyonKalem>> ShowCombination(
    const QString& stock, const QString&, const QString& assortment)
{
    // The rows of an assortment bring their codes along, so its features are not needed.
    const auto features = assortment.isEmpty() ? NeededFeatures(stock) : std::vector<TEsnOzellik>();
    const TOwned<TfrmComb> form(
        assortment.isEmpty() ? TForm::New<TfrmComb>(stock, features) : TForm::New<TfrmComb>(stock, assortment));
    if (form->ShowModal() != mrOk)
        return {};
    std::vector<TKombinasyonKalem> lines;
    // A combination without a code gets one only here and only if it has a quantity, so just
    // looking through the list makes no codes.
    for (const auto& row : form->Satirlar)
        if (row->Miktar != 0)
            lines.push_back({row->Miktar,
                row->YapKod.isEmpty() ? VaryantKodu(stock, features, row->values) : row->YapKod, assortment});
    return lines;
}

// Initialised for its side effect: it enters both functions in VariantDialogs(), the way by which
// code outside this unnamed namespace reaches them.
const bool registered = [] {
    VariantDialogs() = {ShowWizard, ShowCombination};
    return true;
}();
}
