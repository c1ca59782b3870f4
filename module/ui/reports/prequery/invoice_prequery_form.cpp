#include "module/ui/reports/prequery/invoice_prequery_form.h"
#include "module/core/format/calendar.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/core/text/text.h"
#include "module/data/cards/official_number.h"
#include "module/ui/links/link_actions.h"
#include "module/ui/reports/result/report_form.h"
#include "platform/base/errors.h"
#include <QScopeGuard>

const TPickerDef TFaturaRap_OnSorguForm::Customers{"CASABIT",
    {{"CARI_KOD", "#497"}, {"CARI_ISIM", "#1122"}, {"ACIK1", "#917"}, {"ACIK2", "#918"}, {"ACIK3", "#919"}}, "#943"};
const TPickerDef TFaturaRap_OnSorguForm::Groups{"CAGRUP", {{"GRUP_KOD", "#1123"}, {"GRUP_ISIM", "#731"}}, "#1123"};
const TPickerDef TFaturaRap_OnSorguForm::Codes1{"OZELKOD1", {{"OZELKOD", "#1117"}, {"ACIKLAMA", "#731"}}, "#1117"};
const TPickerDef TFaturaRap_OnSorguForm::Codes2{"OZELKOD2", {{"OZELKOD", "#1118"}, {"ACIKLAMA", "#731"}}, "#1118"};
const TPickerDef TFaturaRap_OnSorguForm::Projects{
    "PROJE", {{"PROJE_KODU", "#1588"}, {"PROJE_ACIKLAMA", "#731"}}, "#1588", "TUR = 'M'"};

static constexpr int AnyType = 6;  // the last item of Tipi

static QStringList InvoiceTexts(std::initializer_list<int> numbers)
{
    QStringList texts;
    for (const int number : numbers)
        texts += InvoiceText(number);
    return texts;
}

static QStringList InvoiceTextsFrom(int first, int last)
{
    QStringList texts;
    for (int number = first; number <= last; number++)
        texts += InvoiceText(number);
    return texts;
}

QStringList FillInvoiceFieldCaptions()
{
    return InvoiceTextsFrom(1111, 1138) + InvoiceTextsFrom(2442, 2448) + InvoiceTexts({1588});
}

TFaturaRap_OnSorguForm::TFaturaRap_OnSorguForm(
    TComponent* owner, const char* name, int caption, const QString& reportUnqId, TFatSip mode)
    : TOnSorguForm(owner, name, caption, reportUnqId), FatSip(mode)
{
    QualifiesColumns = false;
    GenelKisit0->SetPageIndex(0);
    TabSheet1->SetPageIndex(1);
    if (mode != fsNone) {
        SetHeaderTable(mode == fsOrders ? "SIPANA" : "FATANA");
        FieldCaptions = mode == fsOrders
            ? InvoiceTextsFrom(1140, 1159) + InvoiceTextsFrom(2449, 2460)
            : FillInvoiceFieldCaptions() + InvoiceTexts({2104, 3739, 5342});
    }
    xBelgeTipi->SetStyle(csDropDownList);
    xBelgeTipi->Items.AddStrings(mode == fsInvoices ? InvoiceTextsFrom(1258, 1261)
            : mode == fsOrders                      ? InvoiceTexts({1750, 1751})
                                                    : InvoiceTexts({1176, 1177, 4703, 1754}));
    xBelgeTipi->SetItemIndex(0);
    Tipi->SetStyle(csDropDownList);
    Tipi->Items.AddStrings(InvoiceTextsFrom(538, 543) + InvoiceTexts({1175}));
    Tipi->SetItemIndex(AnyType);
    xTrh__1->SetEditMask(GetDateEditMask());
    xTrh__2->SetEditMask(GetDateEditMask());
    xTrh__1->SetDate(LocalizationConvert::GetFirstDayDateofYear(Today()));
    xTrh__2->SetDate(LocalizationConvert::GetLastDayDateOfYear(Today()));
    xBelge_No_1->LUCustomEdit = xBelge_no__1.get();
    xBelge_No_2->LUCustomEdit = xBelge_no__2.get();
    xResmiBelge_No_1->LUCustomEdit = xResmiBelge_no__1.get();
    xResmiBelge_No_2->LUCustomEdit = xResmiBelge_no__2.get();
    for (const char* official : {"xResmiBelge_no_L", "xResmiBelge_no__1", "xResmiBelge_No_1", "xResmiBelge_no__2",
             "xResmiBelge_No_2", "chk_ResmiBelgeGosterilsin"})
        static_cast<TControl*>(FindComponent(official))->SetVisible(mode == fsInvoices);
}

void TFaturaRap_OnSorguForm::FormCreate(TComponent* sender)
{
    TOnSorguForm::FormCreate(sender);
    for (const char* project : {"projekod__1", "projekoduRehberBtn1", "projekod__2", "projekoduRehberBtn2"})
        static_cast<TControl*>(FindComponent(project))->SetEnabled(NeededSession().State().ProjeUygulamasiVar == 'E');
    if (NeededSession().Company().IsletmeKodu == 0)
        chk_subeler_dahil->SetCaption(Msg(2192, "Include business units and branches"));
    TabSheet1->SetTabVisible(TabSheet1->ControlCount() > 0);
    OnSorguPCont->SetActivePageIndex(0);
}

void TFaturaRap_OnSorguForm::OfferCustomerFields()
{
    AddMappingTableAndFields({"TBLCARISAHATABLOESLEME", "CARI_KOD", "", Msg(0, 1501, "Customer")});
}

void TFaturaRap_OnSorguForm::OfferDocumentFields()
{
    using TKinds = std::vector<std::pair<const char*, int>>;
    const TKinds orders{{"7", 5654}, {"6", 5649}}, invoices{{"1", 5698}, {"2", 5706}, {"3", 5708}, {"4", 5710}};
    for (const auto& [kind, caption] : FatSip == fsOrders ? orders : invoices)
        AddMappingTableAndFields({FatSip == fsOrders ? "TBLSIPAMASSAHAEK" : "TBLFATUIRSSAHAEK",
            "FTIRSIP;FATIRS_NO;CARI_KODU;SUBE_KODU", kind, InvoiceText(caption)});
}

// --- the run

QChar TFaturaRap_OnSorguForm::KindCode() const
{
    const int item = std::max(xBelgeTipi->ItemIndex(), 0);
    if (FatSip == fsWarehouse)
        return item == 0 ? '9' : '8';
    return QChar((FatSip == fsOrders ? '6' : '1') + item);
}

// Slips and transfers share their letters; YEDEK tells them apart: X slips, D local transfers, nothing the others.
QChar TFaturaRap_OnSorguForm::WarehouseMark() const
{
    return xBelgeTipi->ItemIndex() <= 1 ? 'X' : xBelgeTipi->ItemIndex() == 2 ? 'D' : ' ';
}

TFaturaRaporSecenekleri TFaturaRap_OnSorguForm::Secenekler() const
{
    if (!xTrh__1->Date().isValid() || !xTrh__2->Date().isValid())
        RaiseWarning(Msg(27579, "Enter the first and the last day of the report."));
    const auto project = [](const TKorEdit& edit) { return edit.Enabled() ? edit.Text().trimmed() : QString(); };
    return {.BelgeTipi = std::max(xBelgeTipi->ItemIndex(), 0),
        .FtIrSip = KindCode(),
        .firstDay = xTrh__1->Date(),
        .lastDay = xTrh__2->Date(),
        .projekod1 = project(*projekod__1),
        .projekod2 = project(*projekod__2),
        .SubeDahil = chk_subeler_dahil->Checked(),
        .ResmiBelgeGosterilsin = chk_ResmiBelgeGosterilsin->Checked()};
}

void TFaturaRap_OnSorguForm::AddQuickRow(const QString& column, TRestrictionOperator op, const QStringList& values)
{
    const int place = Data.ColumnOf(column);
    if (place < 0)
        throw std::logic_error("the query of this report lacks the column " + column.toStdString());
    Data.quickRows.push_back({.column = place, .op = op, .values = values});
}

void TFaturaRap_OnSorguForm::KolayKisitlar()
{
    const TFaturaRaporSecenekleri options = Secenekler();
    const QString mark = FatSip == fsWarehouse ? QString(WarehouseMark()) : QString();
    if (const Verdict may = MayReadDocuments(options.FtIrSip, mark); !may)
        RaiseWarning(may.reason);
    const auto text = [](const TKorEdit* edit) { return edit->Text().trimmed(); };
    const auto numbers = [&](const char* column, const TKorEdit* first, const TKorEdit* last) {
        if (!text(first).isEmpty())
            AddQuickRow(column, text(last).isEmpty() ? roGreaterEqual : roBetween, {text(first), text(last)});
    };
    const auto code = [&](const char* column, const TKorEdit* edit) {
        if (!text(edit).isEmpty())
            AddQuickRow(column, roEqual, {text(edit)});
    };
    Data.quickRows.clear();
    AddQuickRow("FTIRSIP", roEqual, {options.FtIrSip});
    numbers("FATIRS_NO", xBelge_no__1, xBelge_no__2);
    numbers("GIB_FATIRS_NO", xResmiBelge_no__1, xResmiBelge_no__2);
    if (!text(xCari_kodu__1).isEmpty() && !text(xCari_kodu__2).isEmpty())
        AddQuickRow("CARI_KODU", roBetween, {text(xCari_kodu__1), text(xCari_kodu__2)});
    AddQuickRow("TARIH", roBetween, {FormatDateStr(options.firstDay), FormatDateStr(options.lastDay)});
    code("KOD1", xKod1);
    code("KOD2", xkod2);
    code("GRUP_KODU", xCari_group);
    if (FatSip != fsOrders && Tipi->ItemIndex() >= 0 && Tipi->ItemIndex() != AnyType)
        AddQuickRow("TIPI", roEqual, {QString::number(Tipi->ItemIndex() + 1)});
    if (FatSip == fsWarehouse)
        AddQuickRow("YEDEK", roEqual, {mark.trimmed()});
}

TRaporForm& TFaturaRap_OnSorguForm::NewRaporForm()
{
    KolayKisitlar();
    auto* result = TForm::New<TRaporForm>(this);
    auto discard = qScopeGuard([&] { result->Free(); });
    MoveRaporYapi(*result);
    discard.dismiss();
    result->RaporStatus->SetSimpleText(Msg(1263, "The report is being prepared"));
    return *result;
}

// --- the first page

static void PadNumber(TKorEdit& edit, int length)
{
    if (const QString number = edit.Text().trimmed(); !number.isEmpty())
        edit.SetText(PadLeftChar(number, length, '0'));
}

// A waybill's kind changes as it is invoiced.
static QStringList KindsOfNumber(QChar kind)
{
    return kind == '3' ? QStringList{"3", "A", "E", "Z"} : kind == '4' ? QStringList{"4", "B", "F"} : QStringList{kind};
}

void TFaturaRap_OnSorguForm::PadDocumentNumber(TKorEdit& edit)
{
    edit.SetText(WholeDocumentNumber(edit.Text(), [this](const QString& number) {
        return TXQuery().RecSQL(Sql("Select 1 From %1 Where FTIRSIP In %2 And FATIRS_NO = %3",
            SqlPiece{OffersOrders() ? "SIPREHBER" : "FATREHBER"}, KindsOfNumber(KindCode()), number));
    }));
}

void TFaturaRap_OnSorguForm::UpdateControlStates()
{
    TOnSorguForm::UpdateControlStates();
    number.Hold(xBelge_no__1->Text());  // a stored pre-query may have been read
    officialNumber.Hold(xResmiBelge_no__1->Text());
    customer.Hold(xCari_kodu__1->Text());
    project.Hold(projekod__1->Text());
}

void TFaturaRap_OnSorguForm::xBelge_noExit(TComponent* edit)
{
    PadDocumentNumber(*xBelge_no__1);
    if (edit == xBelge_no__2 && xBelge_no__2->Text().isEmpty())
        xBelge_no__2->SetText(xBelge_no__1->Text());
    else if (edit == xBelge_no__1 && RangesFollowFirst)
        number.Leave(xBelge_no__1->Text(), *xBelge_no__2);
    PadDocumentNumber(*xBelge_no__2);
}

void TFaturaRap_OnSorguForm::xResmiBelge_noExit(TComponent* edit)
{
    PadNumber(*static_cast<TKorEdit*>(edit), 16);
    if (edit == xResmiBelge_no__1 && RangesFollowFirst)
        officialNumber.Leave(xResmiBelge_no__1->Text(), *xResmiBelge_no__2);
}

void TFaturaRap_OnSorguForm::xCari_kodu__1Exit(TComponent*)
{
    if (CustomerFollowsFirst)
        customer.Leave(xCari_kodu__1->Text(), *xCari_kodu__2);
    else if (RangesFollowFirst && xCari_kodu__2->Text().trimmed().isEmpty())
        xCari_kodu__2->SetText(xCari_kodu__1->Text());
}

void TFaturaRap_OnSorguForm::projekod__1Exit(TComponent*) { project.Leave(projekod__1->Text(), *projekod__2); }

static void PickInto(TComponent* button, const TPickerRequest& request)
{
    if (const std::optional<TPickedRow> row = ShowTablePicker(request))
        static_cast<TRehberBtn*>(button)->LUCustomEdit->SetText(row->Key());
}

void TFaturaRap_OnSorguForm::xBelge_NoClick(TComponent* button)
{
    const bool orders = OffersOrders();
    TPickerRequest request{.table = orders ? "SIPREHBER" : "FATREHBER",
        .columns = {{"FATIRS_NO", "#1114"}, {"CARI_KODU", "#943"}, {"CARI_ISIM", "#1122"}, {"TARIH", "#503"},
            {"ACIKLAMA", "#731"}},
        .restriction = {"FTIRSIP = $1", {KindCode()}},
        .caption = Msg(1047, "Document picker")};
    if (FatSip == fsInvoices && !orders)
        request.columns.push_back({"GIB_FATIRS_NO", "#3739"});
    if (FatSip == fsWarehouse)
        request.restriction.And("COALESCE(YEDEK, ' ') = $1", {WarehouseMark()});
    PickInto(button, request);
}

void TFaturaRap_OnSorguForm::xResmiBelge_NoClick(TComponent* button)
{
    PickInto(button,
        {.table = "FATREHBER",
            .columns = {{"GIB_FATIRS_NO", "#3739"}, {"FATIRS_NO", "#1114"}, {"CARI_KODU", "#943"},
                {"CARI_ISIM", "#1122"}, {"TARIH", "#503"}},
            .restriction = {"FTIRSIP = $1 AND GIB_FATIRS_NO IS NOT NULL", {KindCode()}},
            .caption = Msg(-5229, "Official document number")});
}
