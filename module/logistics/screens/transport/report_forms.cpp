/*
 * Holds the common form behind the two transport reports, and the list report complete with its
 * form and its thread. The common form checks each code as its field is left, and Secim gathers
 * the fields into one selection. RaporBtn1Click gives a copy of that selection to a report object
 * and starts it, so the running report does not read the form's fields. The report makes its
 * statement from the selection and declares columns that read the current record.
 */
#include "module/logistics/screens/transport/report_forms.h"
#include "module/core/format/calendar.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/numbers/edocument_numbers.h"
#include "module/reports/screens/module_report.h"
#include "module/reports/screens/orders/order_report.h"
#include "module/ui/framework/programs.h"

// The caption numbers 37103 and 37104 stand again in the constructors of the two forms; change
// them together.
static const TPrograms transportReportPrograms(470,
    {
        {1, 67, "StandartRaporlar_Mi", "NakliyeGiderDagilimRaporu__1__67", 37103,
            OpenProgram<TfrmNakMalBazGidDagRapor>},
        {1, 68, "StandartRaporlar_Mi", "NakliyeBilgileriRaporu__1__68", 37104, OpenProgram<TfrmGenNakRap>},
    });

const TPickerDef TNakliyeRaporForm::Documents{
    "FATREHBER", {{"FATIRS_NO", "#2782"}, {"CARI_KODU", "#943"}, {"TARIH", "#503"}, {"ACIKLAMA", "#731"}}, "#2999"};
const TPickerDef TNakliyeRaporForm::Accounts{"CASABIT", {{"CARI_KOD", "#943"}, {"CARI_ISIM", "#1122"}}, "#497"};
const TPickerDef TNakliyeRaporForm::Transports{"NAKLIYE",
    {{"NAKLIYENO", "#2381"}, {"NAKLIYETARIHI", "#2383"}, {"NAKCARKOD", "#2781"}, {"GIRISCIKIS", "#2514"}}, "#2996"};
const TPickerDef TNakliyeRaporForm::Vehicles{
    "ARAC", {{"ARACKODU", "#2358"}, {"PLAKA", "#2427"}, {"ISIM", "#2387"}}, "#2997"};
// The same table as Vehicles with PLAKA in front: this picker serves the field checked against
// PLAKA, the other the one checked against ARACKODU.
const TPickerDef TNakliyeRaporForm::Plates{
    "ARAC", {{"PLAKA", "#2359"}, {"ARACKODU", "#2358"}, {"ISIM", "#2387"}}, "#2998"};

TNakliyeRaporForm::TNakliyeRaporForm(TComponent* owner, const char* name, int caption, const QString& reportUnqId)
    : TOnePageReportForm(owner, name, caption, reportUnqId, fsNone)
{
    for (TKorMaskEdit* date : {&*Tarih__1, &*Tarih__2})
        date->SetEditMask(GetDateEditMask());
    // The period starts out as the whole year that today falls in.
    Tarih__1->SetDate(LocalizationConvert::GetFirstDayDateofYear(Today()));
    Tarih__2->SetDate(LocalizationConvert::GetLastDayDateOfYear(Today()));
    OfferChoices(*GirisCikis, {1290, 1291}, 1);
}

void TNakliyeRaporForm::FormCreate(TComponent* sender)
{
    TOnePageReportForm::FormCreate(sender);
    OpenOn(TabSheet1);
    TabSheet1->SetCaption(Msg(1256, "General restrictions"));
}

void TNakliyeRaporForm::DateExit(TComponent* edit)
{
    // An empty or impossible date brings the focus back to its field.
    if (auto* date = static_cast<TKorMaskEdit*>(edit); !date->Date().isValid())
        FocusLater(date);
}

void TNakliyeRaporForm::CodeExit(TComponent* sender)
{
    auto* edit = static_cast<TKorEdit*>(sender);
    // The part before "__" picks the check: "NakliyeNo__1" gives "NakliyeNo", while "AracKodu" has
    // no such mark and stays whole.
    const QString name = edit->Name(), range = name.section("__", 0, 0);
    const QString code = edit->Text().trimmed();
    if (code.isEmpty())
        return;
    // A field that uses CodeExit needs its entry here, under its name without the "__1" or "__2".
    static const QHash<QString, QString> checks{{"BelgeNo", "SELECT 1 FROM FATUIRS WHERE FATIRS_NO = %1 LIMIT 1"},
        {"CariKod", "SELECT 1 FROM CASABIT WHERE CARI_KOD = %1"},
        {"NakliyeNo", "SELECT 1 FROM NAKLIYE WHERE NAKLIYENO = %1"},
        {"AracKodu", "SELECT 1 FROM ARAC WHERE ARACKODU = %1"}, {"Plaka", "SELECT 1 FROM ARAC WHERE PLAKA = %1"}};
    // Leaves before the copying below, so an unknown code never spreads to the second field.
    if (!TXQuery().RecSQL(Sql(checks[range], code)))
        return FocusLater(edit);
    // Fills the end of a range only while it is empty, so a chosen end is kept. The partner is not
    // checked for null: each field ending in "__1" needs one ending in "__2".
    if (name.endsWith("__1"))
        if (auto* last = static_cast<TKorEdit*>(FindComponent(range + "__2")); last->Text().trimmed().isEmpty())
            last->SetText(code);
}

// A text that is no date leaves an empty period.
static QDateTime DayOf(const TKorMaskEdit& date) { return date.Date().isValid() ? date.Date() : DateOf(1900, 1, 1); }

TNakliyeSecimi TNakliyeRaporForm::Secim() const
{
    const auto text = [](const TKorEdit& edit) { return edit.Text().trimmed(); };
    // Only the first choice gives 'G'; the second, and no choice at all, give 'C'.
    return {.GirisCikis = GirisCikis->ItemIndex() == 0 ? 'G' : 'C',
        .account1 = text(*CariKod__1),
        .account2 = text(*CariKod__2),
        .transport1 = text(*NakliyeNo__1),
        .transport2 = text(*NakliyeNo__2),
        .firstDay = DayOf(*Tarih__1),
        .lastDay = DayOf(*Tarih__2),
        .vehicle = text(*AracKodu),
        .plate = text(*Plaka)};
}

// ---- The list

namespace {
class TGenNakRapor : public TFaturaRaporThread {
public:
    TGenNakRapor(TRaporForm& form, const TNakliyeSecimi& chosen) : TFaturaRaporThread(form), wanted(chosen) {}
private:
    QString Statement() const override { return TransportListStatement(RapFrm.Data, wanted); }
    void DeclareColumns() override;
    const TNakliyeSecimi wanted;
};

void TGenNakRapor::DeclareColumns()
{
    // The outer lambda holds references to the fields and reads them anew for each record. The
    // inner one copies the texts, because a link may be followed when the record has long moved
    // on.
    const auto carriersInvoice = [&number = Field("NAKFATNO"), &carrier = Field("NAKCARKOD")] {
        const QString official = number.AsString(), supplier = carrier.AsString();
        // A number of nothing but zeros and blanks counts as no invoice: "0000" becomes empty and
        // gets no link, "A0012" leaves "A12" and gets one.
        const bool none = official.trimmed().remove('0').isEmpty();
        return none ? TBasisRaporForm::TLinkMaker() : [=] {
            return TKorFormlinkFactory::GetKorLink(ActAlisFat, {NumberOfNew(official, afAFat, supplier), supplier});
        };
    };
    // A capacity of zero or less is shown as a blank, not as a number.
    const auto capacity = [&value = Field("ISTIHABADEDI")] { return value.AsFloat() > 0 ? value.AsFloat() : Blank; };
    TextColumn(Msg(2356, "Transport date"), DateOf("NAKLIYETARIHI"));
    TextColumn(Msg(2357, "Transport"), TextOf("NAKLIYENO"), CardLink(ActNakliye, "NAKLIYENO"));
    TextColumn(Msg(2358, "Vehicle"), TextOf("ARACKODU"), CardLink(ActNakliyeArac, "ARACKODU"));
    TextColumn(Msg(2359, "Plate"), TextOf("PLAKANO"));
    TextColumn(Msg(2360, "Carrier"), TextOf("NAKCARKOD"), CardLink(ActCasabit, "NAKCARKOD"));
    TextColumn(Msg(2361, "Carrier's invoice"), TextOf("NAKFATNO"), carriersInvoice);
    NumberColumn(Msg(2362, "Capacity"), ndstMiktar, capacity);
    NumberColumn(Msg(2363, "Total weight"), ndstMiktar, NumberOf("TOPLAMAGIRLIK"));
    // Only the three amounts are summed; capacity and weight above are plain numbers.
    SumColumn(Msg(2364, "Net freight cost"), ndstTutar, NumberOf("TASIMANETMALIYET"));
    SumColumn(Msg(2365, "Extra costs"), ndstTutar, NumberOf("EXTRAMALIYET"));
    SumColumn(Msg(2366, "Total cost"), ndstTutar, NumberOf("TOPLAMMALIYET"));
}
}

TfrmGenNakRap::TfrmGenNakRap(TComponent* owner)
    : TNakliyeRaporForm(owner, "frmGenNakRap", 37104, "1759B0CA-1144-4CD8-83DA-73BDCB10683D")
{
    // The condition is never true, so the statement describes the fields without fetching a single
    // transport.
    stquery->SQL.SetText(QString(TransportListSelect) + " WHERE 1 = 2");
    // These are the eleven headings of TGenNakRapor::DeclareColumns in the same order; a column
    // added there needs its number in this run.
    for (int column = 2356; column <= 2366; column++)
        FieldCaptions += InvoiceText(column);
    OfferCustomerFields();
}

void TfrmGenNakRap::FormCreate(TComponent* sender)
{
    TNakliyeRaporForm::FormCreate(sender);
    KisitTabSheet->SetTabVisible(true);
    SiralamaTabSheet->SetTabVisible(true);
    // The shared form labels this range with message 943; in this list it restricts NAKCARKOD, the
    // carrier. The label is found by name and must exist.
    static_cast<TControl*>(FindComponent("CariKod_L"))->SetCaption(Msg(2360, "Carrier"));
}

void TfrmGenNakRap::RaporBtn1Click(TComponent*)
{
    const TNakliyeSecimi wanted = Secim();
    TRaporThread::Start(std::make_unique<TGenNakRapor>(NewRaporForm(), wanted));
}
