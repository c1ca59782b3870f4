/*
 * Corrects saved documents one at a time: one window gives a document a new description, the other
 * a new salesperson. Both find it by kind and number, typed or picked from a list, and hold it in
 * `found` until the confirm button writes the change. In the description window a change of kind,
 * number or customer drops `found`, so a text cannot go to a document other than the one looked
 * up. The salesperson window instead looks the document up again just before saving. After a
 * success the fields are emptied and the window stays open for the next document.
 */
#include "module/bulk/screens/tools/correction_forms.h"
#include "module/core/messages/catalogue.h"
#include "module/invoice/document/kind_rules.h"
#include "module/ui/links/label_link.h"
#include "platform/base/errors.h"
#include "platform/ui/questions.h"

TCorrectionForm::TCorrectionForm(TComponent* owner, const char* name, int caption)
    : TFormChild(owner, name, {.tag = caption, .border = bsToolWindow, .catalogue = 1})
{
    Position = poScreenCenter;
}

static TTableCondition OfKind(TAltFat kind)
{
    // Is Distinct From also lets through rows whose UPDATE_KODU is null; a plain <> would yield
    // null for them and hide them from the picker.
    return {"UPDATE_KODU Is Distinct From 'Y' And FTIRSIP = " + QuotedKindCode(kind), {}};
}

TAciklamaDuzenleme::TAciklamaDuzenleme(TComponent* owner) : TCorrectionForm(owner, "AciklamaDuzenleme", 42)
{
    alis_satis->Items.AddStrings({Msg(1104, "Purchase"), Msg(36001, "Sales")});
    alis_satis->SetColumns(2);
    alis_satis->ShowItemIndex(1);
    sip_irs_Fat->Items.AddStrings({Msg(683, "Order"), Msg(684, "Waybill"), Msg(685, "Invoice")});
    sip_irs_Fat->SetColumns(3);
    sip_irs_Fat->ShowItemIndex(0);
    Belge_no->SetCharCase(ecUpperCase);
    Eski_Aciklama->SetReadOnly(true);
    Eski_Aciklama->TabStop = false;
    iptalbtn->Cancel = true;
    static_cast<TRehberBtn*>(FindComponent("Reh_FisNo"))->OnClick = Method(this, &TAciklamaDuzenleme::Reh_FisNoClick);
    LinkLabelOf(*Cari_kodu, {5, 2}, "CARI_KOD");
    // Comes last, because it reads both radio groups through Kind(), which needs their items and
    // choices in place. It also locks the new description until a document is found.
    KindClick(this);
}

TAltFat TAciklamaDuzenleme::Kind() const
{
    // The rows follow the items of alis_satis and the columns those of sip_irs_Fat, so the order
    // here must match the constructor. Sales (1) with Waybill (1) gives afSIrs. Both groups have a
    // choice from the constructor on.
    constexpr TAltFat kinds[2][3] = {{afASip, afAIrs, afAFat}, {afSSip, afSIrs, afSFat}};
    return kinds[alis_satis->ItemIndex()][sip_irs_Fat->ItemIndex()];
}

void TAciklamaDuzenleme::KindClick(TComponent* sender)
{
    // The customer can be entered just for kinds that do not go out; there it is searched for
    // along with the number.
    for (const char* name : {"Cari_kodu", "Cari_kodu_L", "Reh_Cari"})
        static_cast<TControl*>(FindComponent(name))->SetEnabled(!GoesOut(Kind()));
    LinkLabelOf(*Belge_no, KindProgram(Kind()), "NUMARA");
    KeyChange(sender);
}

// Any part of the key has changed, so the document found before no longer counts. The new
// description stays locked until Belge_noExit finds another.
void TAciklamaDuzenleme::KeyChange(TComponent*)
{
    found.reset();
    Eski_Aciklama->Clear();
    Aciklama->SetEnabled(false);
}

void TAciklamaDuzenleme::Reh_FisNoClick(TComponent* sender)
{
    const auto row = ShowTablePicker({.table = AltFatUstKaynak[Kind()],
        .columns = {{"FATIRS_NO", "#1114"}, {"CARI_KODU", "#943"}, {"TARIH", "#503"}, {"ACIKLAMA", "#509"}},
        .restriction = OfKind(Kind()),
        .caption = "#1047"});
    if (!row)
        return;
    Belge_no->SetText(row->Key());
    Cari_kodu->SetText((*row)["CARI_KODU"]);
    // Picking a row does not leave the field, so the search that follows a typed number is started
    // by hand.
    Belge_noExit(sender);
}

// An empty number lets the user go back to the kind and the supplier.
void TAciklamaDuzenleme::Belge_noExit(TComponent*)
{
    // A document already found is not searched for again, which also keeps the question below from
    // being asked twice. Nor is a user on his way to the cancel button held back.
    if (found || Leaving() || Belge_no->Text().trimmed().isEmpty())
        return;
    const auto document = FindCorrectedDocument(Kind(), Belge_no->Text(), Cari_kodu->Text().remove(' '));
    // Without a match the focus goes to the customer if he can be entered and is missing,
    // otherwise back to the number.
    if (!document)
        return FocusLater(Cari_kodu->Enabled() && Cari_kodu->Text().isEmpty() ? Cari_kodu : Belge_no);
    // The number is written before `found` is set, since a change of Belge_no runs KeyChange,
    // which would drop the document again.
    Belge_no->SetText(document->number);
    // Without a yes `found` stays empty and the new description locked, so nothing can be saved.
    if (!document->description.isEmpty()
        && ShowMessageDialog(Msg(1254, "The document has a description. Change it?"), mkYesNo) != mrYes)
        return;
    found = document;
    Eski_Aciklama->SetText(found->description);
    Aciklama->SetEnabled(true);
    FocusLater(Aciklama);
    SetIntegrationChangeState(this);
}

void TAciklamaDuzenleme::tamambtnClick(TComponent*)
{
    // An empty new description is not saved, so this window cannot be used to erase one.
    if (found && !Aciklama->Text().isEmpty())
        try {
            ChangeDescription(*found, Aciklama->Text());
            Aciklama->Clear();
            // Clearing the number also drops `found` through KeyChange. After an error neither
            // line runs, so what was typed remains for another try.
            Belge_no->Clear();
        } catch (const std::runtime_error& error) {
            ShowMessageDialog(Msg(3366, "The description was not saved.") + '\n' + error.what(), mkWarning);
        }
    Belge_no->SetFocus();
}

TPlasiyerKoduDegistir::TPlasiyerKoduDegistir(TComponent* owner) : TCorrectionForm(owner, "PlasiyerKoduDegistir", 72)
{
    sip_irs_Fat->Items.AddStrings({Msg(684, "Waybill"), Msg(685, "Invoice")});
    sip_irs_Fat->SetColumns(2);
    sip_irs_Fat->ShowItemIndex(0);
    Belge_no->SetCharCase(ecUpperCase);
    edtCariKod->SetEnabled(false);
    iptalbtn->Cancel = true;
    static_cast<TRehberBtn*>(FindComponent("rhbrSipno"))->OnClick = Method(
        this, &TPlasiyerKoduDegistir::rhbrSipnoClick);
    LinkLabelOf(*Plasiyer_kodu, {5, 6}, "grup_kod");
    LinkLabelOf(*Belge_no, KindProgram(Kind()), "NUMARA");
}

// Brings `found` and the customer shown into line with the number in the field. An empty number is
// not searched for and clears both, which tamambtnClick uses to reset the window after saving.
void TPlasiyerKoduDegistir::Find()
{
    found = Belge_no->Text().trimmed().isEmpty() ? std::nullopt : FindCorrectedDocument(Kind(), Belge_no->Text());
    if (found)
        Belge_no->SetText(found->number);
    edtCariKod->SetText(found ? found->customer : QString());
    SetIntegrationChangeState(this);
}

void TPlasiyerKoduDegistir::sip_irs_FatClick(TComponent*)
{
    LinkLabelOf(*Belge_no, KindProgram(Kind()), "NUMARA");
    // The same number may belong to another document, or to none, under the new kind.
    Find();
}

void TPlasiyerKoduDegistir::Plasiyer_koduExit(TComponent*)
{
    // An unknown salesperson brings the focus back, while an empty field may be left, and so may a
    // wrong one on the way to the cancel button.
    if (!Leaving() && !Plasiyer_kodu->Text().isEmpty() && !IsSalesperson(Plasiyer_kodu->Text()))
        FocusLater(Plasiyer_kodu);
}

void TPlasiyerKoduDegistir::rhbrSipnoClick(TComponent*)
{
    const auto row = ShowTablePicker({.table = "FATURAPLASIYER",
        .columns = {{"FATIRS_NO", "Belge No"}, {"CARI_KODU", "Cari Kodu"}, {"PLA_KODU", "Plasiyer Kodu"},
            {"PLASIYER_ACIKLAMA", "Plasiyer Açıklama"}, {"TARIH", "Tarih"}, {"ACIKLAMA", "Açıklama"}},
        .restriction = OfKind(Kind()),
        .caption = "#1047"});
    if (!row)
        return;
    Belge_no->SetText(row->Key());
    Find();
}

void TPlasiyerKoduDegistir::Belge_noExit(TComponent*)
{
    Find();
    if (!found && !Leaving() && !Belge_no->Text().trimmed().isEmpty())
        FocusLater(Belge_no);
}

void TPlasiyerKoduDegistir::tamambtnClick(TComponent*)
{
    if (Belge_no->Text().trimmed().isEmpty())
        return;
    try {
        // The number can have changed since the last search, because typing in this window does
        // not reset `found`.
        Find();
        if (!found)
            RaiseWarning(Msg(36003, "The document was not found."));
        ChangeSalesperson(*found, Plasiyer_kodu->Text());
    } catch (const std::runtime_error& error) {
        RaiseWarning(Msg(3365, "The salesperson was not changed.") + "\r\n" + error.what());
    }
    ShowMessageDialog(Msg(1253, "The operation is complete."), mkNotice);
    Belge_no->Clear();
    Plasiyer_kodu->Clear();
    Find();
    Plasiyer_kodu->SetFocus();
}
