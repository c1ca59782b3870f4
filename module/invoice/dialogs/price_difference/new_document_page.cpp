// The last page of the wizard: date, number, stock and codes of the new document.
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/invoice/dialogs/price_difference/wizard.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/numbers/edocument_numbers.h"
#include "module/invoice/document/numbers/number_series.h"
#include "module/invoice/document/numbers/own_series.h"
#include "module/invoice/params/param_record.h"

// Table and column become part of the statement as they stand, so pass fixed names only; typed
// text belongs in the third argument.
static bool IsListed(const char* table, const char* column, const QString& code)
{
    return Database()
        .run(Sql("select 1 from %1 where %2=%3", SqlPiece{table}, SqlPiece{column}, code).toStdString())
        ->rows();
}

void TfrmFiyatFarki::SetUpNewDocumentPage()
{
    for (TComboBox* choice : {StokEk.get(), ozelkod1.get(), cmbReferans.get()})
        choice->SetStyle(csDropDownList);
    // ApplyWizardSettings casts the position in this list to TItemType, so the entries must keep
    // the order of that type. After the first two, messages 1686 to 1693 take positions 2 to 9;
    // 1688, for example, is position 4.
    StokEk->Items.Add(Msg(4, 2566, "One stock for all lines"));
    StokEk->Items.Add(Msg(4, 2567, "The line's own stock"));
    for (int userField = 1686; userField <= 1693; userField++)
        StokEk->Items.Add(GetModuleMessageText(userField, 4));
    StokEk->SetItemIndex(itConstant);
    Picker("StokKoduReh").Lookup({"STSABIT", {{"STOK_KODU", "#500"}, {"STOK_ADI", "#1575"}}, "Stok Kodu Rehberi"});
    Picker("ozelkod1_tablodanrehbtn").Lookup({"OZELKOD1", {{"OZELKOD", "#2098"}, {"ACIKLAMA", "#2698"}}, "#728"});
    Picker("rhbReferansKod").Lookup({"MUHAREF", {{"GRUP_KOD", "#1343"}, {"GRUP_ISIM", "#1345"}}, "#1344"});
}

// Who was charged too much bills it back with a document of the sales side.
void TfrmFiyatFarki::btnOnIleriClick(TComponent*)
{
    if (differences.Items().empty()) {
        ShowMessageDialog(Msg(23016, "Choose a line that has a difference"), mkNotice);
        return FocusLater(ncFat);
    }
    // The rows follow the radio buttons: invoice, waybill, order. The second column applies when
    // the differences are negative, so waybill with a negative difference gives afAIrs.
    static constexpr TAltFat kinds[3][2] = {{afSFat, afAFat}, {afSIrs, afAIrs}, {afSSip, afASip}};
    const TAltFat kind = kinds[rdgOlusacakBelge->ItemIndex()][differences.Negative()];
    // Coming forward again replaces the engine of the earlier attempt, so a changed choice of
    // document takes effect. The handlers of the number use it, so it must exist before the page
    // is shown.
    InvDifObj.emplace(FGnlfat, kind);
    PrepareNewDocumentPage(kind);
    GoTo(*tsOnizle, *Tarih);
}

// Fits the page to the kind of document. Everything that depends on the kind is set anew, because
// the user may go back and choose another one. The parameters are those of sales invoices for
// afSFat and those of purchase invoices for the other kinds.
void TfrmFiyatFarki::PrepareNewDocumentPage(TAltFat kind)
{
    const PARAM own = GetFatParam(kind == afSFat ? afSFat : afAFat),
                other = GetFatParam(kind == afSFat ? afAFat : afSFat);
    // A preview made for an earlier choice must not stay on show.
    wb->LoadFromString({});
    TGnlFatNo number;
    // With 'H' no number is looked up, and the proposal starts out empty.
    if (own.FATURADA_SERI_VARMI != 'H')
        GetLastFaturaNo(FGnlfat.FQuery2, {}, own.FATURADA_SERI_VARMI == 'E', number, true, kind);
    if (kind == afSFat)
        number = InOwnSeries(own, kind, GetEfatCariTarih(FGnlfat.Ust.Cari, Tarih->Date()), number);
    Numara->SetText(number);

    // The code comes either from the short list or from the table, so at most one of the two
    // fields is enabled.
    const bool coded = own.OZEL_KOD1 == 'E', fromTable = own.OZELKOD1_TABLODANMI == 'E';
    ozelkod1->SetEnabled(coded && !fromTable);
    ozelkod1_tablodan->SetEnabled(coded && fromTable);
    Picker("ozelkod1_tablodanrehbtn").SetEnabled(coded && fromTable);
    ozelkod1->Items.Clear();
    // Reads positions 1, 3, 5 and 7 and skips blank ones. If the list is disabled the loop does
    // not run, and the selection below becomes -1.
    for (int i = 1; i <= 8 && ozelkod1->Enabled(); i += 2)  // each code is followed by its meaning
        if (own.OZEL_KOD1_SECIM[i] > ' ')
            ozelkod1->Items.Add(own.OZEL_KOD1_SECIM[i]);
    ozelkod1->SetItemIndex(ozelkod1->Items.Count() ? 0 : -1);

    cmbReferans->Items.Clear();
    cmbReferans->Items.Add(Msg(5509, "Enter a reference code"));
    // The source document can supply a code only if both sets of parameters ask for one.
    if (own.RefSor == 'E' && other.RefSor == 'E')
        cmbReferans->Items.Add(Msg(5510, "That of the source document"));
    cmbReferans->SetItemIndex(0);
    cmbReferans->SetEnabled(own.RefSor == 'E');
    // Called directly, so that the code field and its picker follow the state just set even if the
    // selection stays the same.
    cmbReferansChange(nullptr);
}

// A single character is taken as a series and completed to its next number. Longer text is left
// alone, so the completed number does not start the search again.
void TfrmFiyatFarki::NumaraChange(TComponent*)
{
    if (InvDifObj && Numara->Text().size() == 1)
        GetNextFaturaNo(*Numara, GetFatParam(afSFat).FATURADA_SERI_VARMI, FGnlfat.FQuery2, InvDifObj->FAltFat);
}

void TfrmFiyatFarki::NumaraExit(TComponent*)
{
    if (const QString typed = Numara->Text().trimmed(); !typed.isEmpty())
        Numara->SetText(NumberOfNew(typed, InvDifObj->FAltFat, FGnlfat.Ust.Cari.Kod));
}

// The one stock code is needed only if all lines get the same stock; otherwise the field and its
// picker are out of use.
void TfrmFiyatFarki::StokEkChange(TComponent*)
{
    StokKodu->SetEnabled(StokEk->ItemIndex() == itConstant);
    Picker("StokKoduReh").SetEnabled(StokKodu->Enabled());
}

// Position 0 means a code typed here. With the code of the source document, or with no code asked
// for, the field is disabled.
void TfrmFiyatFarki::cmbReferansChange(TComponent*)
{
    edtReferans->SetEnabled(cmbReferans->Enabled() && cmbReferans->ItemIndex() == 0);
    Picker("rhbReferansKod").SetEnabled(edtReferans->Enabled());
}

// An empty field may be left, so that the user can reach the other controls. FaultyField looks the
// code up again before a preview or a save.
void TfrmFiyatFarki::StokKoduExit(TComponent*)
{
    if (!StokKodu->Text().isEmpty() && !IsListed("stsabit", "stok_kodu", StokKodu->Text()))
        StokKodu->SetFocus();
}

void TfrmFiyatFarki::ozelkod1_tablodanExit(TComponent*)
{
    if (!ozelkod1_tablodan->Text().isEmpty() && !IsListed("ozelkod1", "ozelkod", ozelkod1_tablodan->Text()))
        ozelkod1_tablodan->SetFocus();
}

void TfrmFiyatFarki::edtReferansExit(TComponent*)
{
    if (const QString code = edtReferans->Text().trimmed(); !code.isEmpty() && !IsListed("muharef", "grup_kod", code))
        edtReferans->SetFocus();
}

// The series of e-invoices is for the customers who receive them, and for them only.
bool TfrmFiyatFarki::NumberFitsCustomer() const
{
    if (!IsInvoice(InvDifObj->FAltFat) || !FGnlfat.EFaturaVar)
        return true;
    const bool registered = GetEfatCariTarih(FGnlfat.Ust.Cari, Tarih->Date());
    // Both must be true or both false. A registered customer with an ordinary series is refused,
    // and so is an unregistered one with the e-invoice series; the message depends on which case
    // it is.
    if (registered == IsEfatSeri(FGnlfat.Prm, Numara->Text(), nullptr, false, false, false, false))
        return true;
    QString series;
    GetDocumentSeri(FGnlfat.Prm, series);
    ShowMessageDialog(registered ? "EFatura Carisi İçin Belge Numarası " + series + " serisi ile başlamalıdır"
                                 : QString("Bu Seri EFatura Carileri İçin Kullanılmaktadır!"),
        mkNotice);
    return false;
}

// Answers the first field at fault, or nullptr if there is none. The date is checked before the
// number, since whether the customer counts as registered depends on the date.
TWinControl* TfrmFiyatFarki::FaultyField()
{
    if (!Tarih->Date().isValid())
        return Tarih;
    if (Numara->Text().trimmed().isEmpty() || !NumberFitsCustomer())
        return Numara;
    if (StokEk->ItemIndex() == itConstant && !IsListed("stsabit", "stok_kodu", StokKodu->Text()))
        return StokKodu;
    // Only the code from the table is looked up. The short list is a pure drop-down, which takes
    // no free text.
    if (ozelkod1_tablodan->Enabled() && !IsListed("ozelkod1", "ozelkod", ozelkod1_tablodan->Text()))
        return ozelkod1_tablodan;
    return nullptr;
}

// Both preview and save pass through here, so the engine gets the present state of the page each
// time. If a field is at fault, the engine is left untouched and that field gets the focus.
bool TfrmFiyatFarki::ApplyWizardSettings()
{
    if (TWinControl* field = FaultyField()) {
        FocusLater(field);
        return false;
    }
    TPriceDif& engine = *InvDifObj;
    engine.FarkList = differences.Items();
    engine.KdvDahil = differences.IncludeVat;
    // Taken from whichever of the two fields is in use for this kind of document.
    engine.OzelKod1 = ozelkod1_tablodan->Enabled() ? ozelkod1_tablodan->Text() : ozelkod1->Text();
    engine.Faturano = Numara->Text().trimmed();
    engine.Tarih = Tarih->Date();
    engine.ItemType = TItemType(StokEk->ItemIndex());
    engine.ConstItem = StokKodu->Text();
    engine.Kumule = chbKumule->Checked();
    engine.BForm = chbBForm->Checked();
    // What is billed back for the goods themselves goes off the accounts that they were posted to, as a return does.
    engine.IadeHesapKullan = cbIadeHesapKullan->Checked() || (engine.FAltFat == afSFat && engine.ItemType == itSelf);
    // Position 1 exists only if PrepareNewDocumentPage offered the code of the source document.
    engine.ReferansKaynakBelgeden = cmbReferans->ItemIndex() == 1;
    engine.ReferansKodu = edtReferans->Text().trimmed();
    return true;
}

void TfrmFiyatFarki::btnOnIzleClick(TComponent*)
{
    if (ApplyWizardSettings())
        wb->LoadFromString(InvDifObj->GetInvoicePreview());
}

void TfrmFiyatFarki::btnOnIzleKaydetClick(TComponent*)
{
    // The fields are checked first, so the question is asked only for a document that can be
    // tried.
    if (!ApplyWizardSettings() || ShowMessageDialog(Msg(3535, "Save the price difference document?"), mkYesNo) != mrYes)
        return;
    // After a failure the wizard stays open with its entries, since ModalResult is set only on
    // success.
    if (!InvDifObj->SaveInvoice()) {
        ShowMessageDialog(InvDifObj->HataFrm.HataMesajiGetir(), mkWarning);
        return;
    }
    // the names stand in pairs, sales side first: invoice, waybill, order
    const QString kind = InvoiceText(5492 + 2 * rdgOlusacakBelge->ItemIndex() + differences.Negative());
    ShowMessageDialog(Msg(5498, "%1 %2 was saved.").arg(kind, InvDifObj->Faturano), mkNotice);
    ModalResult = mrOk;
}
