/*
 * Turns what is typed on a shared restriction page into quick rows of a report request, and prints
 * the shipping documents that fit them in bulk. The base form fills the document type and ties the
 * number pickers to it, while KolayKisitlar rebuilds Data.quickRows from the fields. The bulk form
 * has to run KolayKisitlar before it asks ShippingOrderNumbers for numbers, because the choice is
 * made from Data. The numbers then go to PrintShippingOrders, and what failed comes back to the
 * user as one message. The table at the top ties program numbers to the forms they open.
 */
#include "module/dispatch/screens/reports/shipping_report_forms.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/dispatch/engine/reports/print_fields.h"
#include "module/dispatch/engine/reports/statements.h"
#include "module/dispatch/rules/settings.h"
#include "module/dispatch/screens/reports/loading_lists.h"
#include "module/ui/framework/programs.h"

// The 3168 of the last entry is also the caption number that TfrmSevkYukBas hands to its base
// constructor.
static const TPrograms shippingReportPrograms(460,
    {
        {1, 62, "StandartRaporlar_Mi", "SevkYuklemeEmriRaporu__1__62", 32511, OpenProgram<TfrmSevkYukRaporu>},
        {1, 72, "StandartRaporlar_Mi", "SevkiyatListesi__1__72", 32512, OpenProgram<TfrmSevkiyat>},
        {1, 76, "Islemler_Mi", "TopluSevkYuklemeBasimi__1__76", 3168, OpenProgram<TfrmSevkYukBas>},
    });

const TPickerDef TfrmSevkYukOnsorgu::Numbers{
    "SEVKMAS", {{"BELGENO", "#2235"}, {"TARIH", "#503"}, {"KAMYONNO", "#2214"}, {"ACIK1", "#1148"}}, "#1114"};
// The fixed condition keeps the picker to FTIRSIP '6', the same kind that
// TShippingForm::SourceExit looks up in TBLSIPAMAS.
const TPickerDef TfrmSevkYukOnsorgu::Orders{"SIPREHBER",
    {{"FATIRS_NO", "#1802"}, {"CARI_KODU", "#943"}, {"TARIH", "#503"}, {"ACIKLAMA", "#731"}}, "#1047", "FTIRSIP = '6'"};

TfrmSevkYukOnsorgu::TfrmSevkYukOnsorgu(TComponent* owner, const char* name, int caption, const QString& reportUnqId)
    : TOnePageReportForm(owner, name, caption, reportUnqId, fsNone)
{
    // The condition 1 = 2 matches no row: the statement is there for its columns, not for data.
    stquery->SQL.SetText(Sql("SELECT %1 FROM SEVKOTR WHERE 1 = 2", SqlPiece{kShippingFields}));
    stquery->TableName = "SEVKOTR";
    // Adds 21 captions in ascending order. Message 500 stands in the ninth place, where 2205 would
    // have come.
    for (int field = 2197; field <= 2217; field++)
        FieldCaptions += InvoiceText(field == 2205 ? 500 : field);
    OfferChoices(*BelgeTipi, {2176, 2177}, 0);
    for (TKorMaskEdit* date : {&*Tarih__1, &*Tarih__2})
        date->SetEditMask(GetDateEditMask());
    FrYapKod->SetVisible(NeededSession().Company().EsnekYap);
}

// The handler is called once by hand at the end, with no sender, so that the pickers have their
// restriction before the user touches the type. As it is virtual, the override of a derived form
// runs here.
void TfrmSevkYukOnsorgu::FormCreate(TComponent* sender)
{
    TOnePageReportForm::FormCreate(sender);
    OpenOn(TabSheet1);
    TabSheet1->SetCaption(Msg(1256, "General restrictions"));
    KisitTabSheet->SetTabVisible(true);
    BelgeTipiChange(nullptr);
}

void TfrmSevkYukOnsorgu::BelgeTipiChange(TComponent*)
{
    // These names repeat the ones given to the two number fields in the header; a button renamed
    // there has to be renamed here too.
    for (const char* button : {"BelgeNoRehBtn1", "BelgeNoRehbtn2"})
        static_cast<TRehberBtn*>(FindComponent(button))->LURestriction = {
            Sql("TIP = %1 And SUBE_KODU = %2", int(SevkMi() ? stSevk : stYukleme), NeededSession().Branch())};
}

// Proposes the first bound as the last one, so that a single value is typed once. The partner is
// found by name: the final character is cut off and a 2 put in its place, so CariKod__1 leads to
// CariKod__2.
void TfrmSevkYukOnsorgu::FirstExit(TComponent* edit)
{
    const auto* first = static_cast<TKorEdit*>(edit);
    const QString text = first->Text().trimmed();
    // The exchange stores the new text and returns the old one, which is empty for a field not
    // left before. Passing a field again with the same text therefore keeps a last bound that was
    // typed by hand.
    if (std::exchange(left[edit], text) != text && !text.isEmpty())  // else it was passed
        static_cast<TKorEdit*>(FindComponent(QString(first->Name()).chopped(1) + '2'))->SetText(first->Text());
}

// The kind needs no row: each has a view of its own.
void TfrmSevkYukOnsorgu::KolayKisitlar()
{
    const auto text = [](const TKorEdit* edit) { return edit->Text().trimmed(); };
    const auto between = [&](const char* column, const QString& first, const QString& last) {
        // A range needs both of its bounds; with one of them empty no row is added here.
        if (!first.isEmpty() && !last.isEmpty())
            AddQuickRow(column, roBetween, {first, last});
    };
    // The rows are built anew on each call, otherwise a second click would add the same
    // restrictions again.
    Data.quickRows.clear();
    between("BELGENO", BelgeNo__1->Code(), BelgeNo__2->Code());
    // The document number alone may be open at its end: a first number without a last one means
    // from there on. A last number without a first one restricts nothing.
    if (!text(BelgeNo__1).isEmpty() && text(BelgeNo__2).isEmpty())
        AddQuickRow("BELGENO", roGreaterEqual, {BelgeNo__1->Code()});
    between("CARI_KODU", text(CariKod__1), text(CariKod__2));
    between("SIPARISNO", SiparisNo__1->Code(), SiparisNo__2->Code());
    between("STOK_KODU", text(StokKodu__1), text(StokKodu__2));
    between("TARIH", FormatDateStr(Tarih__1->Date()), FormatDateStr(Tarih__2->Date()));
    for (const auto& [column, code] : {std::pair{"KOD1", text(kod1)}, {"KOD2", text(Kod2)}})
        if (!code.isEmpty())
            AddQuickRow(column, roEqual, {code});
}

// ---- Bulk printing

TfrmSevkYukBas::TfrmSevkYukBas(TComponent* owner)
    : TfrmSevkYukOnsorgu(owner, "frmSevkYukBas", 3168, "3C0F6A52-7B1D-4E8A-9F43-5D2E71B8C076")
{
    // The period starts as the whole current year, and these dates go into the TARIH row unless
    // the user changes them.
    Tarih__1->SetDate(DateOf(YearOfDate(Today()), 1, 1));
    Tarih__2->SetDate(DateOf(YearOfDate(Today()), 12, 31));
}

void TfrmSevkYukBas::FormCreate(TComponent* sender)
{
    TfrmSevkYukOnsorgu::FormCreate(sender);
    SiralamaTabSheet->SetTabVisible(true);
    RaporBtn1->SetCaption(GetModuleMessageText(-9401));
    RaporBtn1->SetKorButtonType(kbtnPrint);
}

// What concerns a report's book is hidden.
void TfrmSevkYukBas::DoShow()
{
    TfrmSevkYukOnsorgu::DoShow();
    for (TTabSheet* page : {&*tsOlcek, &*PrintTabSheet, &*tsGecmis})
        page->SetTabVisible(false);
    for (TControl* control :
        std::initializer_list<TControl*>{tbRaporTuru, KirilimPnl, DegisTopCB, BaslikSaha, BaslikSaha_L})
        control->SetVisible(false);
    RaporBtn1->SetVisible(true);
}

void TfrmSevkYukBas::RaporBtn1Click(TComponent*)
{
    // Data must hold the current restrictions before the numbers are looked up. The variant
    // condition is passed separately, as it is no quick row.
    KolayKisitlar();
    const QStringList numbers = ShippingOrderNumbers(
        Data, SevkMi() ? TShippingRows::Dispatched : TShippingRows::Loaded, Variants());
    if (numbers.isEmpty())
        return void(ShowMessageDialog(Msg(26065, "No document fits."), mkNotice));
    // One document that fails does not hide the others: each failure gets a line of its own in the
    // message. When all were printed, nothing is shown.
    if (const QStringList failures = PrintShippingOrders(SevkMi(), numbers).failures; !failures.isEmpty())
        ShowMessageDialog(Msg(3211, "The document was not printed.") + "\r\n" + failures.join("\r\n"), mkWarning);
}
