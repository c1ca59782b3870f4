/*
 * Checks waybills against the goods that are there, in two pages. The first lists open sales or
 * purchase waybills by number or customer; the marked ones are taken into control, which holds the
 * lines and the counts. On the second page each stock code entered adds its quantity to a line,
 * until the user accepts the result or gives it up. Both grids are bound to lists that live
 * outside them, so every change of a list is followed by ApplyChanges. Taken waybills are closed
 * to other users, so leaving the count has to go through Release.
 */
#include "module/logistics/screens/warehouse/depot_control_form.h"
#include "module/core/messages/catalogue.h"
#include "module/core/sql/literals.h"
#include "module/core/text/text.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/numbers/number_queries.h"
#include "module/invoice/document/numbers/number_series.h"
#include "module/invoice/params/param_record.h"
#include "module/logistics/dialogs/warehouse/differences_form.h"
#include "module/stock/dialogs/serial_form.h"
#include "module/ui/links/label_link.h"
#include "platform/ui/loss_question.h"
#include "platform/ui/questions.h"

// Secim is the one column the user can change; the others only describe the waybill.
GRID_FIELDS(TOpenWaybill, GRID_FIELD(Secim, .msg = 9840, .width = 50, .editable = true),
    GRID_FIELD(BelgeNo, .msg = 1966, .width = 150), GRID_FIELD(Tarih, .msg = 503, .width = 100),
    GRID_FIELD(CariKodu, .msg = 943, .width = 120), GRID_FIELD(CariIsim, .msg = 1122, .width = 320))

TfrmDepokabul::TfrmDepokabul(TComponent* owner)
    : TFormChild(owner, "frmDepokabul", {.tag = 2161, .width = 1040, .height = 560, .catalogue = 1})
{}

void TfrmDepokabul::FormCreate(TComponent* sender)
{
    TFormChild::FormCreate(sender);
    rgTip->SetColumns(2);
    rgTip->Items.Add(Msg(1748, "Sales waybill"));
    rgTip->Items.Add(Msg(1749, "Purchase waybill"));
    rgTip->ShowItemIndex(0);
    neBelgeNo->SetCharCase(ecUpperCase);
    CariIsim->SetReadOnly(true);
    CariIsim->TabStop = false;
    Miktar->TypeOfField = taInteger;
    IrsList->BindToList(waybills);
    // The grid stays bound to this one list for the life of the form, so control must go on using
    // the same object.
    IrsKalem->BindToList(control.Lines());
    IrsKalem->Editable = false;
    IrsKalem->OnCellLook = Method(this, &TfrmDepokabul::CountedLook);
    btnDigerSayfa->SetKorButtonType(kbtnNext);
    BitBtn1->SetKorButtonType(kbtnOk);
    BitBtn2->SetKorButtonType(kbtnCancel);
    // Called by hand so that the label of the number already leads to the program of the first
    // kind before anyone clicks.
    rgTipClick(this);
    Reset();
}

// The other page has no tab: the count ends with one of its buttons.
void TfrmDepokabul::ShowPage(TTabSheet& page)
{
    // The wanted page is visible and active before the other one is hidden, so the active page is
    // never a hidden one.
    page.SetTabVisible(true);
    pgKontrol->SetActivePage(&page);
    for (TTabSheet* each : {tsonsorgu.get(), tsKontrol.get()})
        each->SetTabVisible(each == &page);
}

// Clears the screen only. The grid of lines shows what control holds, so control must have been
// released or accepted before if the lines are to vanish.
void TfrmDepokabul::Reset()
{
    waybills.clear();
    IrsList->ApplyChanges();
    IrsKalem->ApplyChanges();
    neBelgeNo->Clear();
    neCariKod->Clear();
    CariIsim->Clear();
    // One piece is the usual count, so entering stock codes alone is enough.
    Miktar->SetText("1");
    neStokKodu->Clear();
    btnDigerSayfa->SetEnabled(false);
    ShowPage(*tsonsorgu);
    FocusLater(rgTip);
}

void TfrmDepokabul::Release()
{
    control.Release();
    Reset();
}

void TfrmDepokabul::GiveUp()
{
    // Asks only if there is a count to lose. Waybills that were taken but not counted are released
    // without a question.
    if (!control.AnythingCounted() || ShowMessageDialog(Msg(37316, "Forget what was counted?"), mkYesNoLoss) == mrYes)
        Release();
}

bool TfrmDepokabul::CloseQuery()
{
    if (!TFormChild::CloseQuery())
        return false;
    // Any answer but No keeps the window open, Yes included. Without a count nothing is asked and
    // the waybills are simply released.
    if (control.AnythingCounted() && ShowMessageDialog(Msg(2157, "Shall the waybills take what"), mkYesNo) != mrNo)
        return false;  // that is what the button is for
    try {
        Release();
    } catch (const std::runtime_error& failure) {  // they are open to others once this connection is gone
        ShowMessageDialog(QString::fromUtf8(failure.what()), mkError);
    }
    return true;
}

// ---- Choosing waybills

void TfrmDepokabul::rgTipClick(TComponent*)
{
    // Program 3 belongs to sales waybills and 4 to purchase waybills, so the link must follow the
    // kind.
    LinkLabelOf(*neBelgeNo, {1, Kind() == afSIrs ? 3 : 4}, "Numara");
    // The listed waybills are of the former kind, while Take is given the present one. They must
    // not stay to be chosen.
    waybills.clear();
    IrsList->ApplyChanges();
    btnDigerSayfa->SetEnabled(false);
}

void TfrmDepokabul::rbCariKodClick(TComponent*)
{
    if (const auto row = ShowTablePicker({.table = "CASABIT",
            .columns = {{"CARI_KOD", "#943"}, {"CARI_ISIM", "#1122"}},
            .caption = Msg(1804, "Customer picker")})) {
        neCariKod->SetText(row->Key());
        CariIsim->SetText((*row)["CARI_ISIM"]);
    }
}

void TfrmDepokabul::rbBelgeNoClick(TComponent*)
{
    if (const auto row = ShowTablePicker({.table = "TBLFATUIRS",
            .columns = {{"FATIRS_NO", "#1802"}, {"CARI_KODU", "#943"}, {"TARIH", "#503"}, {"ACIKLAMA", "#731"}},
            .restriction = {OpenWaybills(Kind()), {}},
            .caption = Msg(1047, "Document picker")})) {
        neBelgeNo->SetText(row->Key());
        neCariKod->SetText((*row)["CARI_KODU"]);
        // With the focus here, leaving the field runs neBelgeNoExit, which fills in the customer's
        // name for a sales waybill.
        neBelgeNo->SetFocus();
    }
}

void TfrmDepokabul::neBelgeNoChange(TComponent*)
{
    GetNextFaturaNo(*neBelgeNo, GetFatParam(Kind()).FATURADA_SERI_VARMI, series, Kind());
}

// Numbers of purchase waybills are those of their suppliers: there the customer is asked for.
void TfrmDepokabul::neBelgeNoExit(TComponent*)
{
    const QString number = neBelgeNo->Text().trimmed();
    if (number.isEmpty())
        return;
    // Brings the number to 15 characters, the form in which it is looked up: 42, if InSeries
    // leaves it so, becomes thirteen zeros and 42.
    neBelgeNo->SetText(PadLeftChar(InSeries(Kind(), number), 15, '0'));
    if (Kind() != afSIrs)
        return;
    if (const auto found = ListOpenWaybills(afSIrs, neBelgeNo->Text(), {}); !found.empty()) {
        neCariKod->SetText(found[0]->CariKodu);
        CariIsim->SetText(found[0]->CariIsim);
    }
}

void TfrmDepokabul::neCariKodExit(TComponent*)
{
    const QString customer = neCariKod->Text().trimmed();
    // Cleared first, so that an empty or unknown code does not keep the name of the customer
    // before.
    CariIsim->Clear();
    if (customer.isEmpty())
        return;
    TXQuery q;
    if (q.RecSQL(Sql("Select CARI_ISIM From CASABIT Where CARI_KOD = %1", customer)))
        CariIsim->SetText(q.Fields(0).AsString());
    // A purchase waybill is known only by number and customer together, so this is the first
    // moment at which it can be missed.
    if (Kind() != afAIrs || !ListOpenWaybills(afAIrs, neBelgeNo->Text(), customer).empty())
        return;
    Reset();
    // Reset asks for the focus on rgTip, so this request has to come after it.
    FocusLater(neBelgeNo);
    ShowMessageDialog(Msg(2155, "There is no such waybill."), mkNotice);
}

void TfrmDepokabul::btnKalemlerClick(TComponent*)
{
    const QString number = neBelgeNo->Text().trimmed(), customer = neCariKod->Text().trimmed();
    waybills.clear();
    // Either value is enough. With both empty nothing is listed, rather than every open waybill,
    // and the user is asked for one.
    if (!number.isEmpty() || !customer.isEmpty())
        waybills = ListOpenWaybills(Kind(), number, customer);
    IrsList->ApplyChanges();
    btnDigerSayfa->SetEnabled(!waybills.empty());
    if (!waybills.empty())
        return;
    ShowMessageDialog(number.isEmpty() && customer.isEmpty() ? Msg(37310, "Enter a waybill number or a customer.")
                                                             : Msg(2155, "There is no such waybill."),
        mkNotice);
    FocusLater(neBelgeNo);
}

void TfrmDepokabul::btnDigerSayfaClick(TComponent*)
{
    const std::vector<TOpenWaybill*> chosen = IrsList->Marked<TOpenWaybill>();
    if (chosen.empty())
        return void(ShowMessageDialog(Msg(2156, "No waybill is chosen."), mkNotice));
    // Take gives back the numbers it could not get. The count goes on with the rest.
    const QStringList missing = control.Take(Kind(), chosen);
    if (!missing.isEmpty())
        ShowMessageDialog(Msg(37311, "Another user is counting these waybills") + '\n' + missing.join(", "), mkNotice);
    if (control.Lines().empty()) {
        // With 3 chosen and 3 missing, the message above has said it all. With 3 chosen and 1
        // missing, two were taken but held no line, and that needs saying.
        if (missing.size() < qsizetype(chosen.size()))
            ShowMessageDialog(Msg(2160, "There is no line to count."), mkNotice);
        return Reset();
    }
    IrsKalem->ApplyChanges();
    ShowPage(*tsKontrol);
    FocusLater(neStokKodu);
}

// ---- Counting

void TfrmDepokabul::CountedLook(int row, const TGridCol*, TCellLook& look)
{
    if (const TCountedLine* line = IrsKalem->GetItem<TCountedLine>(row))
        look.bold = line->Sayilan != 0;
}

void TfrmDepokabul::neStokKoduExit(TComponent*)
{
    const QString code = neStokKodu->Text().trimmed();
    // Leaving the field for the cancel button must not count the code that still stands in it.
    if (code.isEmpty() || ActiveControl() == BitBtn2)
        return;
    // The text is tested before it is read as a number. Zero is refused, while a negative quantity
    // goes on to Count.
    if (!IsValidIntegerText(Miktar->Text()) || Miktar->AsInteger() == 0)
        return FocusLater(Miktar);
    int row = -1;
    const TCount result = control.Count(code, Miktar->AsInteger(), &row);
    FocusLater(neStokKodu);
    // An unknown code stays selected, so the next entry replaces it. If there is no room, the code
    // is cleared but the quantity stays. Only a successful count sets it back to 1: after 5 pieces
    // too many, the field still shows 5.
    if (result == TCount::UnknownStock) {
        ShowMessageDialog(code + ": " + Msg(301, "The stock is not on these waybills."), mkNotice);
        return neStokKodu->SelectAll();
    }
    neStokKodu->Clear();
    if (result == TCount::NoRoom)
        return void(ShowMessageDialog(code + ": " + Msg(2158, "More than the waybills hold."), mkNotice));
    Miktar->SetText("1");
    IrsKalem->ApplyChanges();
    IrsKalem->FocusGridRow(row);
}

static void AskSerials(const TSeriKalemi& line, TSeriListesi& serials)
{
    const TSeriKarti card = ReadSerialCard(line.StokKodu);
    OpenSerialEntry(line, serials,
        {.Caption = Msg(37315, "Serials that are there: %1").arg(line.StokKodu),
            .Show = !card.single || !card.Automatic(line.Gc)});
}

void TfrmDepokabul::BitBtn1Click(TComponent*)
{
    // Serials are asked for only once the differences are accepted. Stopping at either step leaves
    // the count as it is.
    if (!AcceptDifferences(this, control.Lines()) || !control.ChooseSerials(AskSerials))
        return;
    switch (ShowMessageDialog(Msg(2157, "Shall the waybills take what"), mkYesNoCancel)) {
    case mrYes:
        // Comes before Reset: should it throw, the page still shows the lines and the count is not
        // lost from view.
        control.Accept();
        Reset();
        return void(ShowMessageDialog(Msg(2159, "The waybills are accepted."), mkNotice));
    // GiveUp asks once more before anything counted is dropped. Cancel, below, returns to the
    // count untouched.
    case mrNo: return GiveUp();  // Enter answers so, too
    default: return;
    }
}
