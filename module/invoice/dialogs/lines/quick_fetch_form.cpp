/*
 * Runs a dialog of three pages that collects lines of other documents for the one in hand:
 * restrictions, the lines found, and choices for their values. The first page becomes one SQL
 * query, its rows fill the grid of the second, and saving turns the ticked rows into RetVal, with
 * ValueOf deciding each value. The options table links the pages: one entry there gives an
 * editable grid column, a row on the last page and the rule by which typed codes are checked. It
 * has to be filled before the rows and the grid are made. The screen entry shows the form modally
 * and moves RetVal into the caller's proposals.
 */
#include "module/invoice/dialogs/lines/quick_fetch_form.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/links/document_screens.h"
#include "module/invoice/lines/line_rules.h"
#include "module/invoice/lines/vat_rate.h"
#include "module/invoice/params/param_record.h"
#include "module/ui/framework/form_services.h"
#include "module/ui/links/link_actions.h"
#include "module/ui/pickers/column_values.h"
#include "platform/base/errors.h"

namespace {
// Ties the number of a caption to a kind of document and to the condition that finds its rows. The
// condition goes into the query as SQL text, so it has to stay a constant written here.
struct TSourceType {
    int message;
    TAltFat kind;
    const char* condition;
};
// Some kinds share FTIRSIP '8' and differ in YEDEK alone. Coalesce is needed there: with a null
// YEDEK a bare <> 'X' would be unknown, and the row would belong to no kind.
constexpr TSourceType SourceTypes[] = {{-6699, afSSip, "FTIRSIP = '6'"}, {-6700, afASip, "FTIRSIP = '7'"},
    {-6701, afAIrs, "FTIRSIP = '4'"}, {-6702, afSIrs, "FTIRSIP = '3'"}, {-6703, afAFat, "FTIRSIP = '2'"},
    {-6704, afSFat, "FTIRSIP = '1'"}, {1176, afAmbarG, "FTIRSIP = '9' And YEDEK = 'X'"},
    {1177, afAmbarC, "FTIRSIP = '8' And YEDEK = 'X'"}, {1754, afDepo, "FTIRSIP = '8' And Coalesce(YEDEK,' ') <> 'X'"},
    {-6705, afAlTalep, "FTIRSIP = 'C'"}, {-6706, afAlTeklif, "FTIRSIP = 'D'"}, {-6707, afSatTalep, "FTIRSIP = 'G'"},
    {-6708, afSatTeklif, "FTIRSIP = 'H'"}};

// The values are positions in the combo boxes that MakeOptionRow fills, so the texts there and
// these names have to keep the same order.
enum TTransferChoice { KeepValue, ClearValue, FixedValue };

// RetVal is moved out before the dialog is freed. A cancelled dialog replaces picked as well, by
// an empty list, because RetVal is filled only in KaydetClick just before it closes with OK.
bool FetchLinesOfOthers(const TScreenCall& call)
{
    auto* dialog = TForm::New<THizliKalem>(call.owner, call.document);
    const bool confirmed = dialog->ShowModal() == mrOk;
    call.proposals->picked = std::move(dialog->RetVal);
    dialog->Free();
    return confirmed;
}
const TScreenEntry quickFetchScreen{TDocScreen::LinesOfOthers, FetchLinesOfOthers};
}

THizliKalem::THizliKalem(TComponent* owner, const TGnlFat& target)
    : TKorForm(owner, "HizliKalem", {.width = 1350, .height = 600, .catalogue = 1}), document(target)
{
    SetCaption("Hızlı Kalem Getirme");
    Position = poScreenCenter;
    DeclareOptions();
    // An entry depot that is not used gets no row and leaves no gap, since top moves on only when
    // a row is made: 36, 68, 100 and so on. Its combo, edit and picker stay null, and the methods
    // that walk the options allow for that. Other unused options are shown disabled.
    for (int top = 36; TOption & option : options)
        if (option.code != TLineCode::EntryDepot || option.used)
            MakeOptionRow(option, std::exchange(top, top + 32));
    // MakeOptionRow enabled the fields of the used options. As each choice starts at KeepValue,
    // this call turns them off until a constant is wanted.
    OptionChange(nullptr);
    PrepareRestrictions();
    PrepareList();
    pgcKorGridBox->SetActivePage(tsKisit);
    HideFollowingTabs(nullptr);
}

void THizliKalem::DeclareOptions()
{
    using enum TLineCode;
    const PARAM& prm = document.Prm;
    const TG_VClass& company = NeededSession().Company();
    const bool transfer = IsTransfer(document.Ust.FtIrSip), depots = company.LocalDepo == 'E';
    // The last value of an entry says whether this document can take the value at all. With
    // LocalDepo 'E' a transfer uses both depots and another document only DEPO_KODU. The VAT rate
    // is off for transfers even where KDVDEGIS is 'E', while the quantity can be changed in each
    // document.
    options = {
        {"PLASIYER_KODU", "Plasiyer Kodu", "ComboBox1", "edtPlas", Salesperson, ndstNone, company.PlasiyerVar == 'E'},
        {"KOSULTRA", "Koşul Kodu", "ComboBox2", "edtKosul", Condition, ndstNone,
            prm.satirbazikosul == 'E' && !document.Ust.KosulKodu.isEmpty()},
        {"REFTRA", "Referans Kodu", "ComboBox3", "edtref", Reference, ndstNone, prm.RefSor == 'E'},
        {"PROJE_KODU", "Proje Kodu", "ComboBox4", "edtProje", Project, ndstNone,
            NeededSession().State().ProjeUygulamasiVar == 'E'},
        {"DEPO_KODU", transfer ? "#665" : "Depo Kodu", "ComboBox5", "edtDepo", Depot, ndstNone, depots},
        {"I_YEDEK8TRA", "Giriş Depo Kodu", "cbGDepo", "edtGDepo", EntryDepot, ndstNone, depots && transfer},
        {"STHAR_BF", "Fiyat", "ComboBox6", "edtFiyat", None, ndstFiyat, PricesMayChange(prm, document.Ust.FtIrSip)},
        {"STHAR_KDV", "KDV Oranı", "ComboBox7", "edtkdv", None, ndstOran,
            prm.KDVDEGIS == 'E' && !transfer && !document.IsSiparis()},
        {"STHAR_GCMIK", "Miktar", "ComboBox8", "edtMiktar", None, ndstMiktar, true}};
}

// ---- Restrictions

void THizliKalem::CheckCode(TWinControl* field, TLineCode kind, TRehberBtn* picker)
{
    // Gives the picker the lookup of this kind of code and remembers the kind by the field's
    // address, so that one exit handler can serve all the fields. The picker copies the enabled
    // state which the field has now, so a field must be switched on or off before this call.
    const TPickerRequest list = LineCodeLookup(kind, document);
    picker->LUTableName = list.table;
    picker->LUFields = list.columns;
    picker->LUFormCaption = list.caption;
    picker->LURestriction = list.restriction;
    picker->LUCustomEdit = field;
    picker->SetEnabled(field->Enabled());
    field->OnExit = Method(this, &THizliKalem::CodeExit);
    codes[field] = kind;
}

// Holds the focus in a field until its text is a known code for this document. The cast needs a
// text control, and the field must have been registered by CheckCode: for another one codes[field]
// would quietly add a default kind.
void THizliKalem::CodeExit(TComponent* sender)
{
    auto* field = static_cast<TTextControl*>(sender);
    if (IsKnownLineCode(codes[field], field->Text().trimmed(), document))
        return;
    field->SetFocus();
    field->SelectAll();
}

void THizliKalem::PrepareRestrictions()
{
    xBelgeTipi->SetStyle(csDropDownList);
    xBelgeTipi->DropDownCount = int(std::size(SourceTypes)) + 1;
    // This first item stands for all the kinds listed after it. From then on an item and its
    // condition are added together, so item n belongs to sources[n - 1], which
    // DocumentTypeCondition relies on.
    xBelgeTipi->Items.Add(GetModuleMessageText(-779, 1));
    // The document's own kind is listed without asking for a right. A kind left out here is
    // missing from "all kinds" too, because that choice joins just the conditions collected in
    // this loop.
    for (const TSourceType& type : SourceTypes)  // whoever may not open documents of a kind reads no prices there
        if (type.kind == document.FAltFat
            || MayReadDocuments(QChar(AltFatKod[type.kind]), IsSlip(type.kind) ? "X" : "")) {
            xBelgeTipi->Items.Add(GetModuleMessageText(type.message, 1));
            sources += type.condition;
        }
    xBelgeTipi->SetItemIndex(0);
    // Called by hand so that the number pickers are restricted from the start. It needs the
    // finished sources and the chosen item, so it cannot move up.
    xBelgeTipiChange(nullptr);
    // Both ends count, which makes 31 days: opened on 31 January, the range starts on 1 January.
    xTrh__1->SetDate(Today().date().addDays(-30));
    xTrh__2->SetDate(Today().date());
    // These two have to be switched before the CheckCode calls below, which pass the state on to
    // the pickers.
    projekod__1->SetEnabled(NeededSession().State().ProjeUygulamasiVar == 'E');
    PLASIYER_KODU->SetEnabled(NeededSession().Company().PlasiyerVar == 'E');
    const auto picker = [&](const char* name) { return static_cast<TRehberBtn*>(FindComponent(name)); };
    CheckCode(xCari_kodu__1, TLineCode::Customer, picker("xReh_Cari_1"));
    CheckCode(Stok_kodu_edit, TLineCode::Stock, picker("srok_kodu_reh"));
    CheckCode(projekod__1, TLineCode::Project, picker("projekoduRehberBtn1"));
    CheckCode(PLASIYER_KODU, TLineCode::Salesperson, picker("PlaRehberBtn"));

    const auto field = [](const char* column, int caption, TFieldType type = ftString) {
        return TKisitField{column, GetModuleMessageText(caption, 1), type};
    };
    ViewKisit1->Activate({field("FATIRS_NO", 1114), field("CARI_KODU", 943), field("TARIH", 503, ftDateTime),
        field("PROJE_KODU", 1588), field("PLA_KODU", 518), field("ACIKLAMA", 731), field("KOD1", 23314),
        field("KOD2", 23315), field("GENELTOPLAM", 23316, ftFloat)});
    ViewKisit1->SetShowOrderTab(false);
    ViewKisit1->OnNeedGuide = Method(this, &THizliKalem::ViewKisit1NeedGuide);
}

QString THizliKalem::DocumentTypeCondition() const
{
    // Item 3 gives sources[2]. For item 0, or no item, the conditions are joined with Or inside
    // brackets; without these the And parts that follow in the query would bind to the last kind
    // only.
    const int chosen = xBelgeTipi->ItemIndex();
    return chosen > 0 ? sources[chosen - 1] : '(' + sources.join(" Or ") + ')';
}

void THizliKalem::xBelgeTipiChange(TComponent*)
{
    static const TPickerDef documents{"HIZLIKALEMMAS",
        {{"FATIRS_NO", "#1114"}, {"BELGETIP", "Belge Tipi"}, {"CARI_KODU", "#943"}, {"TARIH", "#503"},
            {"PROJE_KODU", "#1588"}, {"PLA_KODU", "#518"}},
        "#1047"};
    // These are the names of the picker buttons, as the number fields declare them; the fields
    // themselves are xBelge_no__1 and xBelge_no__2. The restriction is a finished text, so it has
    // to be set again whenever the kind changes.
    for (const char* name : {"xBelge_No_1", "xBelge_No_2"}) {
        auto* picker = static_cast<TRehberBtn*>(FindComponent(name));
        picker->Lookup(documents);
        picker->LURestriction = {DocumentTypeCondition(), {}};
    }
}

void THizliKalem::ViewKisit1NeedGuide(
    TComponent*, const QString& field, const QString& caption, TFieldType, QString& value)
{
    PickColumnValue("HIZLIKALEMMAS", field, caption, value);
}

// Stocks whose serial numbers this document would have to name are typed, not fetched.
QString THizliKalem::SerialCondition() const
{
    const TAltFat kind = document.Ust.FtIrSip;
    // Orders, requests and offers get no condition, nor does a company that does not have
    // SeriTakibi at 'E'.
    if (NeededSession().Company().SeriTakibi != 'E' || IsOrder(kind) || IsRequestOrOffer(kind))
        return {};
    // Coalesce keeps stocks whose setting is null, which a bare <> 'E' would drop. A transfer
    // takes goods out of one depot and into another, so both conditions apply to it; other
    // documents need the one for their direction.
    const QString out = " And Coalesce(CIKIS_SERI,' ') <> 'E'", in = " And Coalesce(GIRIS_SERI,' ') <> 'E'";
    return IsTransfer(kind) ? out + in : GoesOut(kind) ? out : in;
}

// Prices and VAT rates as this document has them. 0 leaves what the editor proposes: the cost of goods that only move,
// and the rate of the stock where the goods were bought and are sold now.
QString THizliKalem::BuildLineQuery() const
{
    // A row keeps its VAT rate only if its SATIS matches the side of this document. A purchase
    // line fetched into a sale therefore comes with the rate 0.
    const bool sold = TVatRates(document).AreSold();
    const QString rate = Sql("Case When SATIS = %1 Then STHAR_KDV Else 0 End", sold ? 'E' : 'H');
    // The price is stored without VAT and is raised when the document's prices include it. A rate
    // of 0 becomes null in NullIf, so that the rate of the stock steps in: 100 with a line rate of
    // 0 and a stock rate of 20 gives 100 * (1 + 20 / 100) = 120. With neither rate the factor is
    // 1.
    QString price = "KDVSIZ_FIYAT";
    if (IsTransfer(document.Ust.FtIrSip) || IsSlip(document.Ust.FtIrSip))
        price = "0";
    else if (document.Ust.KDV_Dahilmi)
        price +=
            QString(" * (1 + Coalesce(NullIf(%1, 0), %2, 0) / 100)").arg(rate, sold ? "KDV_ORANI" : "ALIS_KDV_KODU");
    // The upper date is the start of the day after the chosen one, compared with <, so that
    // documents with a time of day on the last date are found too. The pieces that are SQL already
    // are wrapped in SqlPiece; the dates go in as values.
    QString sql = Sql(
        "Select 'H' SECIM, BELGETIP, CARI_KODU, CARI_ISIM, FATIRS_NO, SIRA, STOK_KODU, STOK_ADI, YAPKODTRA, "
        "YAPACIK, PLASIYER_KODU, KOSULTRA, REFTRA, PROJE_KODU, DEPO_KODU, I_YEDEK8TRA, %4 STHAR_BF, %5 STHAR_KDV, "
        "STHAR_GCMIK From HIZLIKALEMTRA Where %1 And TARIH >= %2 And TARIH < %3",
        SqlPiece{DocumentTypeCondition()}, xTrh__1->Date().startOfDay(), xTrh__2->Date().addDays(1).startOfDay(),
        SqlPiece{price}, SqlPiece{rate});
    // An empty field adds nothing, so one document number alone leaves the range open at its other
    // end.
    const std::pair<const char*, QString> given[] = {{" And FATIRS_NO >= %1", xBelge_no__1->Code()},
        {" And FATIRS_NO <= %1", xBelge_no__2->Code()}, {" And CARI_KODU = %1", xCari_kodu__1->Text()},
        {" And STOK_KODU = %1", Stok_kodu_edit->Text()}, {" And PROJE_KODU = %1", projekod__1->Text()},
        {" And PLA_KODU = %1", PLASIYER_KODU->Text()}};
    for (const auto& [condition, value] : given)
        if (!value.isEmpty())
            sql += Sql(condition, value);
    // The brackets keep an Or in the user's own conditions from loosening the ones before it.
    if (const QString own = ViewKisit1->SQLTxt().trimmed(); !own.isEmpty())
        sql += Sql(" And (%1)", SqlPiece{own});
    return sql + SerialCondition() + " Order By FTIRSIP, FATIRS_NO, CARI_KODU, SIRA";
}

// ---- The lines that were found

void THizliKalem::PrepareList()
{
    const bool variants = NeededSession().Company().EsnekYap;
    TKorvanGrid2& list = *cxgKalemler;
    list.SaveLayoutEnable = list.CustomColumnsEnabled = list.RemoveWildCharFromQuery = false;
    // Columns that are not visible still have to be in the list, because ValueOf looks up
    // YAPKODTRA and the unused options by name whether they are shown or not.
    list.StrColumns = {{.Title = "Seçim", .DataField = "SECIM", .Width = 52, .CustomColType = ctCheckBox},
        {"Belge Tipi", "BELGETIP", 110}, {"Cari Kodu", "CARI_KODU", 92}, {"Cari İsim", "CARI_ISIM", 130},
        {"Belge No", "FATIRS_NO", 146}, {"Kalem Sıra", "SIRA", 94}, {"Stok Kodu", "STOK_KODU", 96},
        {"Stok Adı", "STOK_ADI", 130},
        {.Title = "Yap. Kod", .DataField = "YAPKODTRA", .Width = 84, .ColVisible = variants},
        {.Title = "Yap. Açık.", .DataField = "YAPACIK", .Width = 90, .ColVisible = variants}};
    for (const TOption& option : options)
        list.StrColumns.push_back({.Title = option.title,
            .DataField = option.column,
            .Width = 100,
            .ColVisible = option.used,
            .NDSType = option.number});
    list.InitGrid2();
    // Comes after InitGrid2, as the columns are looked up in the grid that it sets up from
    // StrColumns.
    for (const TOption& option : options)
        list.GetColumnByPropName(option.column)->Editable = true;
    list.SetFilterRow(true);
    list.MultiSelect = true;
    list.OnValidate = Method(this, &THizliKalem::CellValidate);
    list.OnEdited = Method(this, &THizliKalem::CellEdited);
    list.OnCellLook = Method(this, &THizliKalem::CellLook);
}

// Whoever types into a row wants it.
void THizliKalem::CellEdited(TComponent*, int record, TGridCol* column)
{
    // The tick column is left out, or taking a tick away would set it again at once.
    if (TGridView& view = cxgKalemler->View(); column->Field != "SECIM")
        view.SetValue(record, *view.FindCol("SECIM"), true);
}

// Judges a code typed for one line by the same rule as a constant typed for all of them on the
// last page. Columns that are no option, such as SECIM, match nothing in the loop and pass.
void THizliKalem::CellValidate(TComponent*, int, TGridCol* column, QVariant& value)
{
    for (const TOption& option : options)
        if (column->Field == option.column && !IsKnownLineCode(option.code, value.toString(), document))
            RaiseWarning(Msg(3179, "There is no such code."));
}

void THizliKalem::CellLook(int, const TGridCol* column, TCellLook& look)
{
    if (!column->Editable || column->Kind == gcCheck)
        return;
    // Bold and green show where typing is possible. A selected cell keeps its own background so
    // that the selection stays visible.
    look.bold = true;
    if (!look.selected)
        look.background = clMoneyGreen;
}

// The query is built from the fields at each press, so a restriction changed after going back
// counts. SECIM comes as 'H' from the query, which means that a new list starts without ticks.
void THizliKalem::btnNextToTableClick(TComponent*)
{
    cxgKalemler->SQL.SetText(BuildLineQuery());
    cxgKalemler->Refresh();
    ShowPage(tsTablo);
}

// The tab has to become visible first, because HideFollowingTabs hid it while an earlier page was
// active. The second call then hides the tabs behind the new page, for instance tsAktarim after a
// step back to tsTablo.
void THizliKalem::ShowPage(TTabSheet* page)
{
    page->SetTabVisible(true);
    pgcKorGridBox->SetActivePage(page);
    HideFollowingTabs(nullptr);
    FocusControl(page == tsKisit ? static_cast<TWinControl*>(xBelgeTipi)
            : page == tsTablo    ? static_cast<TWinControl*>(cxgKalemler)
                                 : KorBitButton3);
}

// Later pages are reached by the buttons only.
void THizliKalem::HideFollowingTabs(TComponent*)
{
    // On tsKisit both later tabs are gone, on tsTablo only tsAktarim is, and on tsAktarim all
    // three can be seen. The tabs thus lead back but not forward, past a query that has not been
    // run.
    tsTablo->SetTabVisible(pgcKorGridBox->ActivePage() != tsKisit);
    tsAktarim->SetTabVisible(pgcKorGridBox->ActivePage() == tsAktarim);
}

// ---- Values for all of them

void THizliKalem::MakeOptionRow(TOption& option, int top)
{
    // An unused option gets a disabled row whose combo box still stands on KeepValue. That is why
    // ValueOf asks for used before it looks at the choice.
    const auto make = [&]<class C>(C* control, const TBounds& bounds) {
        control->SetParent(SecenekPnl);
        control->Declare({.at = bounds});
        control->SetEnabled(option.used);
        return control;
    };
    make(new TLabel(this), {12, top + 3, 140, 20})->SetCaption(ResolveCaptionCodes(option.title, true));
    option.combo = make(new TComboBox(this, option.comboName), {160, top, 200, 24});
    option.combo->SetStyle(csDropDownList);
    option.combo->Items.AddStrings({Msg(-6712, "Keep the value"), Msg(-6713, "Leave empty"), Msg(-2126, "Constant")});
    option.combo->SetItemIndex(KeepValue);
    option.combo->OnChange = Method(this, &THizliKalem::OptionChange);
    option.edit = make(new TKorEdit(this, option.editName), {376, top, 160, 24});
    const bool depot = option.code == TLineCode::Depot || option.code == TLineCode::EntryDepot;
    // Depot codes are typed as whole numbers, since KaydetClick converts them with toInt, which
    // would turn other text into 0.
    option.edit->TypeOfField = option.number ? taDouble : depot ? taInteger : taString;
    option.edit->NDSType = option.number;
    // Price, VAT rate and quantity have no code to look up, so their picker stays null.
    if (option.code != TLineCode::None)
        CheckCode(option.edit, option.code, option.picker = make(new TRehberBtn(this), {538, top, 24, 24}));
}

void THizliKalem::OptionChange(TComponent*)
{
    // The combo box is read only when an edit or picker exists, so the entry depot without a row,
    // whose three pointers are null, does no harm.
    for (const TOption& option : options)
        for (TControl* control : std::initializer_list<TControl*>{option.edit, option.picker})
            if (control)
                control->SetEnabled(option.combo->ItemIndex() == FixedValue);
}

// What the document has no field for is not handed over.
QVariant THizliKalem::ValueOf(int record, const char* column) const
{
    // A column that is no option, such as STOK_KODU, is kept as it was found. An unused option is
    // cleared even though the query delivered a value: a PROJE_KODU of the source comes back empty
    // when projects are not in use. The empty QVariant later turns into an empty text or 0.
    const auto option = std::ranges::find(
        options, QString(column), [](const TOption& each) { return QString(each.column); });
    const int choice = option == options.end() ? KeepValue : option->used ? option->combo->ItemIndex() : ClearValue;
    if (choice == FixedValue)
        return option->number ? QVariant(option->edit->AsFloat()) : QVariant(option->edit->Text().trimmed());
    return choice == KeepValue ? cxgKalemler->View().Value(record, *cxgKalemler->GetColumnByPropName(column))
                               : QVariant();
}

void THizliKalem::KaydetClick(TComponent*)
{
    // OptionChange enables an edit only for FixedValue, so just the constants are checked here. A
    // constant must not be empty, as "Leave empty" is a choice of its own. The first bad one takes
    // the focus and ends the save with RetVal untouched.
    for (const TOption& option : options) {
        const QString text = option.edit ? option.edit->Text().trimmed() : QString();
        if (option.edit && option.edit->Enabled() && (text.isEmpty() || !IsKnownLineCode(option.code, text, document)))
            return FocusAndSelect(option.edit, true);
    }
    const TGridView& view = cxgKalemler->View();
    const TGridCol& tick = *view.FindCol("SECIM");
    // Starts afresh so that lines of an earlier attempt cannot be handed over twice.
    RetVal.clear();
    for (int record = 0; record < view.Rows().Count(); record++) {
        if (!view.Value(record, tick).toBool())
            continue;
        const auto text = [&](const char* column) { return ValueOf(record, column).toString(); };
        // Rounds to the decimals of this document, which may have fewer than the source: 1.2367
        // becomes 1.24 with two. A cleared value gives 0.
        const auto number = [&](const char* column, TNDSType kind) {
            return RoundToDecimals(ValueOf(record, column).toDouble(), document.NDSVal[kind]);
        };
        RetVal.push_back({.fStokKodu = text("STOK_KODU"),
            .fYapKod = text("YAPKODTRA"),
            .fPlasiyerKod = text("PLASIYER_KODU"),
            .fKosulKod = text("KOSULTRA"),
            .fRefKod = text("REFTRA"),
            .fProjeKod = text("PROJE_KODU"),
            .fDepoKod = text("DEPO_KODU").toInt(),
            .fGDepoKod = text("I_YEDEK8TRA").toInt(),
            .fFiyat = number("STHAR_BF", ndstFiyat),
            .fKdvOran = number("STHAR_KDV", ndstOran),
            .fMiktar = number("STHAR_GCMIK", ndstMiktar)});
    }
    // Nothing ticked closes with OK too, and RetVal is then empty.
    ModalResult = mrOk;
}
