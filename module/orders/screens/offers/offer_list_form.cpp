#include "module/orders/screens/offers/offer_list_form.h"
#include "module/core/session/session.h"
#include "module/core/settings/switches.h"
#include "module/core/sql/approved.h"
#include "module/core/text/text.h"
#include "module/ui/framework/modal.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/checks/entry_rights.h"
#include "module/invoice/document/conversion/request_to_order.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/numbers/number_queries.h"
#include "module/invoice/document/numbers/number_series.h"
#include "module/orders/screens/offers/made_documents.h"
#include "platform/ui/questions.h"

// clang-format off
GRID_FIELDS(TBilgiGosterData,
    GRID_FIELD(Selected, .msg = 32786, .width = 56, .editable = true),
    GRID_FIELD(BelgeNo, .msg = 1114, .width = 148),
    GRID_FIELD(Tarih, .msg = 503, .width = 94),
    GRID_FIELD(CariKodu, .msg = 943, .width = 100),
    GRID_FIELD(CariIsmi, .msg = 1122, .width = 160),
    GRID_FIELD(StokKodu, .msg = 500, .width = 100),
    GRID_FIELD(StokIsmi, .msg = 923, .width = 150),
    GRID_FIELD(Miktar, .msg = 501, .width = 80, .nds = ndstMiktar),
    GRID_FIELD(OlcuBr, .msg = 522, .width = 64),
    GRID_FIELD(SipMik, .msg = 992, .width = 80, .nds = ndstMiktar),
    GRID_FIELD(NetFiyat, .msg = 32787, .width = 96, .nds = ndstFiyat),
    GRID_FIELD(BrutFiyat, .msg = 32788, .width = 96, .nds = ndstFiyat),
    GRID_FIELD(TalepNo, .msg = 32754, .width = 148),
    GRID_FIELD(TeslimTarih, .msg = 519, .width = 116),
    GRID_FIELD(YapKod, .msg = 3139, .width = 150),
    GRID_FIELD(YapAcik, .msg = 3053, .width = 190),
    GRID_FIELD(TipDesc, .msg = 1116, .width = 100),
    GRID_FIELD(TalepEden, .msg = 32789, .width = 110),
    GRID_FIELD(ProjeKodu, .msg = 1588, .width = 104),
    GRID_FIELD(PlasiyerKodu, .msg = 518, .width = 120),
    GRID_FIELD(Kod1, .msg = 1117, .width = 104),
    GRID_FIELD(Kod2, .msg = 1118, .width = 104),
    GRID_FIELD(KdvDahil, .msg = 32790, .width = 100),
    GRID_FIELD(TesCariKod, .msg = 32791, .width = 110),
    GRID_FIELD(DovTip, .msg = 513, .width = 100),
    GRID_FIELD(DovFiyat, .msg = 32792, .width = 110, .nds = ndstDovFiyat),
    GRID_FIELD(Ekalan1, .msg = 3308, .width = 140),
    GRID_FIELD(Ekalan2, .msg = 1368, .width = 140))
// clang-format on

const TPickerDef TfrmTekSipOlus::Customers{"CASABITTEK", {{"CARI_KOD", "#943"}, {"CARI_ISIM", "#1122"}}, "#943"};
const TPickerDef TfrmTekSipOlus::Projects{
    "PROJE", {{"PROJE_KODU", "#1588"}, {"PROJE_ACIKLAMA", "#731"}}, "#1588", "TUR = 'M'"};

static constexpr const char* kOfferReportIds[] = {"5B1C7E02-3A41-4D8E-9F60-7C2D1E84A907",
    "A4E95D13-68B2-4F07-8C3A-D91F0B6E2C58", "0D354F62-98F5-4150-96AE-23B3981389D6",
    "72C08F4B-1D96-4A35-B7E1-3F5A9C0D8E26", "B488CF09-4961-432C-99C2-A6A307884113",
    "36359C10-F18F-4E36-923E-4D7215D61D79"};
static constexpr int kOfferCaptions[] = {32771, 32773, 32770, 32772, 32774, 32775};

// Of the first columns of the two views.
static QStringList OfferFieldCaptions(TAltFat kind)
{
    QStringList captions;
    for (const int message : {1114, 503, 943, 1122, 500, 923, 3139, 501, 992, 32788, 32787, 519, 32754, 32755, 1588,
             518, 1117, 1118, 32790, 32791, 513, 32792, 3308, 1368, 508, 862, 863, 864, 731, 32789, 1116, 1928, 3135,
             3053, 522, 2037, 1907, 32777, 32825, 22319})
        captions += InvoiceText(message);
    return IsRequest(kind) ? captions.first(36) : captions;
}

TfrmTekSipOlus::TfrmTekSipOlus(TComponent* owner, const char* name, TTekSipOlTip way, const QString& number)
    : TOnSorguForm(owner, name, kOfferCaptions[way], kOfferReportIds[way]), Tip(way), Way(OfferWays[way]),
      TargetPrm(GetFatParam(Way.target)), openedFor(number)
{
    SetWidth(1180);
    SetHeaderTable(OfferLinesView(Way.source));
    FieldCaptions = OfferFieldCaptions(Way.source);
    TSOnSorgu->SetPageIndex(0);
    TSGosterim->SetPageIndex(3);
    tsOlusBelge->SetPageIndex(4);
    PrintTabSheet->SetTabVisible(false);
    tsOlcek->SetTabVisible(GoesOut(Way.target));  // of the report of what was made
    tbRaporTuru->Hide();
    RaporBtn1->SetPopupMenu(nullptr);
    for (TKorMaskEdit* date : {TalTarih.get(), TekTarih.get(), BelgeTarih.get(), TesTarih.get()})
        date->SetEditMask(GetDateEditMask());
    for (const char* part : {"TeklifNo", "TeklifNo_L", "NRTeklifNo", "TekTarih", "TekTarih_L", "TekCariKodu",
             "TekCariKodu_L", "NRTekCariKodu"})
        static_cast<TControl*>(FindComponent(part))->SetVisible(!IsRequest(Way.source));
    const bool projects = NeededSession().State().ProjeUygulamasiVar == 'E';
    Enable(PrjKodu, "NRPrjKodu", projects);
    cbProjeKirilim->SetVisible(projects);
    cbProjeKirilim->ShowState(cbChecked);
    BelgeTarih->SetDate(GetWorkDate());
}

void TfrmTekSipOlus::Enable(TKorEdit* field, const char* picker, bool enabled)
{
    field->SetEnabled(enabled);
    static_cast<TControl*>(FindComponent(picker))->SetEnabled(enabled);
}

void TfrmTekSipOlus::FormCreate(TComponent* sender)
{
    TOnSorguForm::FormCreate(sender);
    ShapeList();
    RaporBtn1->SetCaption(Msg(32793, "&Create"));
    OnSorguPCont->SetActivePage(TSOnSorgu);
    ProposeNumber();
}

void TfrmTekSipOlus::DoShow()
{
    const bool first = !KorFormIsReady();
    TOnSorguForm::DoShow();
    if (!first || (openedFor.isEmpty() && FSelectionList.isEmpty()))
        return;
    (IsRequest(Way.source) ? TalepNo : TeklifNo)->SetText(openedFor);
    chbMuhtelifCari->SetChecked(!openedFor.isEmpty()
        && !QTmp.RecSQL(Sql("Select 1 From TEKLIFMAS Where FTIRSIP = %1 And FATIRS_NO = %2 And "
                            "CARI_KODU <> %3",
            AltFatKod[Way.source], openedFor, kSundryCustomer)));
    OnSorguPCont->SetActivePage(TSGosterim);
    OnSorguPContChange(nullptr);
}

void TfrmTekSipOlus::UpdateControlStates()
{
    TOnSorguForm::UpdateControlStates();
    const TTabSheet* page = OnSorguPCont->ActivePage();
    RaporBtn1->SetEnabled(RaporBtn1->Enabled() && (page == TSGosterim || page == tsOlusBelge));
    btnHepsi->SetEnabled(!Lines.empty());
    btnHicbiri->SetEnabled(!Lines.empty());
}

void TfrmTekSipOlus::OnSorguPContChange(TComponent* sender)
{
    if (OnSorguPCont->ActivePage() == TSGosterim && Data.WellFormed())
        FillList();
    TOnSorguForm::OnSorguPContChange(sender);
}

// ---- Filters

TAltFat TfrmTekSipOlus::KindOf(bool request) const
{
    return !request ? Way.source : GoesOut(Way.source) ? afSatTalep : afAlTalep;
}

void TfrmTekSipOlus::NumberExit(TComponent* sender)
{
    auto* edit = static_cast<TKorEdit*>(sender);
    if (const QString number = edit->Text().trimmed(); !number.isEmpty())
        edit->SetText(PadLeftChar(InSeries(KindOf(edit == TalepNo), number), 15, '0'));
}

void TfrmTekSipOlus::PickNumber(TComponent* button)
{
    const bool request = button == NRTalepNo;
    const TAltFat kind = KindOf(request);
    QString condition = Sql("FTIRSIP = %1 And TIPI Not In (1, 3) And %2", AltFatKod[kind], Approved());
    if (kind != Way.source)
        condition += Sql(
            " And FATIRS_NO In (Select AMBAR_KABULNO From TEKLIFTRA Where STHAR_FTIRSIP = %1)", AltFatKod[Way.source]);
    const auto row = ShowTablePicker({.table = "TEKLIFREH",
        .columns = {{"FATIRS_NO", "#1114"}, {"CARI_KODU", "#943"}, {"CARI_ISIM", "#1122"}, {"TARIH", "#503"},
            {"ACIKLAMA", "#731"}},
        .restriction = {condition, {}},
        .caption = InvoiceText(request ? 32754 : 32756)});
    if (!row)
        return;
    TKorEdit* field = request ? TalepNo.get() : TeklifNo.get();
    field->SetText(row->Key());
    FocusAndSelect(field, true);
}

// ---- The list

void TfrmTekSipOlus::ShapeList()
{
    const PARAM prm = GetFatParam(Way.source);
    const bool variants = NeededSession().Company().EsnekYap, currency = prm.DOVIZ_TAKIP == 'E';
    cxgGosterim->BindToList(Lines);
    for (const auto& [column, shown] : std::initializer_list<std::pair<const char*, bool>>{{"YapKod", variants},
             {"YapAcik", variants}, {"TalepNo", !IsRequest(Way.source)}, {"DovTip", currency}, {"DovFiyat", currency},
             {"Ekalan1", prm.EK_ALAN == 'E'}, {"Ekalan2", prm.c_yedek2 == 'E'}})
        cxgGosterim->GetColumnByPropName(column)->Visible = shown;
    cxgGosterim->OnCellDblClick = Method(this, &TfrmTekSipOlus::RowDblClick);
    cxgGosterim->OnFilterChanged = Method(this, &TfrmTekSipOlus::FilterChanged);
    cxgGosterim->OnCellLook = Method(this, &TfrmTekSipOlus::RowLook);
}

void TfrmTekSipOlus::FillList()
{
    for (const TBilgiGosterData& line : SeciliKayitlar())
        FSelectionList += line.SelectionKey();
    Lines = ReadOpenOfferLines(
        {.kind = Way.source,
            .request = TalepNo->Text().trimmed(),
            .requestDate = TalTarih->Date(),
            .offer = TeklifNo->Text().trimmed(),
            .offerDate = TekTarih->Date(),
            .customer = TekCariKodu->Text().trimmed(),
            .sundry = chbMuhtelifCari->Checked(),
            .byStock = StokKodSira->Checked(),
            .withoutLocked = IsPlainGridProgram({40, Way.program})},
        Data);
    for (const auto& line : Lines)
        line->Selected = FSelectionList.remove(line->SelectionKey());
    cxgGosterim->WhenEmpty = chbMuhtelifCari->Checked() ? QString() : Msg(32839, "No open line fits. Those that name");
    cxgGosterim->ApplyChanges();
    cxgGosterim->FocusRow(0);
}

TChosenOfferLines TfrmTekSipOlus::SeciliKayitlar() const
{
    TChosenOfferLines chosen;
    for (const auto& line : Lines)
        if (line->Selected)
            chosen.push_back(*line);
    return chosen;
}

void TfrmTekSipOlus::MarkAll(TComponent* button)
{
    if (button == btnHicbiri)
        FSelectionList.clear();
    cxgGosterim->CheckAll(*cxgGosterim->GetColumnByPropName("Selected"), button == btnHepsi);
}

void TfrmTekSipOlus::RowDblClick(TComponent*, int record, TGridCol* column)
{
    if (TGridCol* tick = cxgGosterim->GetColumnByPropName("Selected"); record >= 0 && column != tick)
        cxgGosterim->Toggle(record, *tick);
}

// Nothing is converted that a filter hides.
void TfrmTekSipOlus::FilterChanged(TComponent*)
{
    for (const auto& line : Lines)
        line->Selected = false;
}

void TfrmTekSipOlus::RowLook(int record, const TGridCol*, TCellLook& look)
{
    if (const auto* line = cxgGosterim->GetItem<TBilgiGosterData>(record); line && line->Selected)
        look.bold = true;
}

// ---- The new documents

void TfrmTekSipOlus::ProposeNumber()
{
    BelgeNo->SetText(TargetPrm.FATURADA_SERI_VARMI == 'E' ? TGnlFatNo() : NextFaturaNo(Way.target));
}

void TfrmTekSipOlus::BelgeNoEnter(TComponent*)
{
    if (TargetPrm.FATURADA_SERI_VARMI != 'E' || !BelgeNo->Text().isEmpty())
        return;
    QString next;
    GetDefaultSeri(Way.target, next);
    BelgeNo->SetText(next);
}

void TfrmTekSipOlus::BelgeNoChange(TComponent*)
{
    GetNextFaturaNo(*BelgeNo, TargetPrm.FATURADA_SERI_VARMI, QTmp, Way.target);
}

void TfrmTekSipOlus::BelgeNoExit(TComponent*) { NumberExit(BelgeNo); }

bool TfrmTekSipOlus::Refuse(TWinControl* field, const QString& why)
{
    if (!why.isEmpty())
        ShowMessageDialog(why, mkWarning);
    if (OnSorguPCont->ActivePage() != tsOlusBelge) {
        OnSorguPCont->SetActivePage(tsOlusBelge);
        OnSorguPContChange(nullptr);
    }
    FocusAndSelect(field, true);
    return false;
}

bool TfrmTekSipOlus::NumberIsFree(const QString& number, const QString& refusal)
{
    const bool free = !QString(number).remove('0').isEmpty()
        && !CheckDocumentExists(QTmp, Way.target, number, false, {});
    return free || Refuse(BelgeNo, refusal);
}

bool TfrmTekSipOlus::CodeExists(const TKorEdit& field, const char* statement)
{
    const QString code = field.Text().trimmed();
    return !field.Enabled() || code.isEmpty() || QTmp.RecSQL(Sql(statement, code));
}

void TfrmTekSipOlus::KeepUnknownCode(TKorEdit& field, const char* statement)
{
    if (OnSorguPCont->ActivePage() == tsOlusBelge && !CodeExists(field, statement))
        FocusAndSelect(&field, true);
}

static constexpr const char* kProjectOfCode = "Select 1 From PROJE Where PROJE_KODU = %1 And TUR = 'M'";
void TfrmTekSipOlus::PrjKoduExit(TComponent*) { KeepUnknownCode(*PrjKodu, kProjectOfCode); }

void TfrmTekSipOlus::RaporBtn1Click(TComponent*)
{
    const TChosenOfferLines chosen = SeciliKayitlar();
    if (chosen.empty())
        return void(ShowMessageDialog(Msg(40, 308, "No line is ticked."), mkWarning));
    if (std::ranges::any_of(chosen, [&](const auto& line) { return line.TipDesc != chosen.front().TipDesc; }))
        return void(ShowMessageDialog(Msg(40, 458, "The lines belong to documents of") + '\n'
                + GetModuleMessageText(IsOrder(Way.target) ? 459 : 460, 40),
            mkWarning));
    BelgeNoExit(nullptr);
    TOfferRun run{.way = Tip,
        .number = BelgeNo->Text(),
        .date = BelgeTarih->Date(),
        .delivery = TesTarih->Date(),
        .project = PrjKodu->Enabled() ? PrjKodu->Text().trimmed() : QString(),
        .byProject = cbProjeKirilim->Visible() && cbProjeKirilim->Checked(),
        .closeSources = cbTalepKapat->Checked()};
    if (!ReadRun(run))
        return;
    if (!run.date.isValid())
        return void(Refuse(BelgeTarih));
    if (!CodeExists(*PrjKodu, kProjectOfCode))
        return void(Refuse(PrjKodu, Msg(32794, "There is no project with this code.")));
    const TProgramNo program = KindProgram(Way.target);
    if (!CheckUserRight(program.module, program.program, poRecord, {}, {}, run.date, &HataForm))
        return HataForm.Kontrol(), void(Refuse(BelgeTarih));
    QStringList keys;
    for (const TBilgiGosterData& line : chosen)
        keys += QString::number(line.Inckeyno);
    if (IsOrder(Way.target) && !IsRequest(Way.source) && !MayOrderOffers(keys))
        return;
    if (ShowMessageDialog(Caption() + '\n' + Msg(40, 314, "Shall the documents be made?"), mkYesNo) != mrYes)
        return;

    const std::vector<TOlusanBelge> made = ConvertOfferLines(run, chosen, HataForm);
    HataForm.Kontrol();
    if (made.empty())
        return void(
            ShowMessageDialog(IsOrder(Way.target) ? "Sipariş oluşturulamadı." : "Teklif oluşturulamadı.", mkWarning));
    FilterChanged(nullptr);  // a second click makes nothing twice
    FillList();
    ProposeNumber();
    ShowMade(made);
    Made(made);
}

void TfrmTekSipOlus::ShowMade(const std::vector<TOlusanBelge>& made)
{
    if (GoesOut(Way.target))
        return ReportMadeDocuments(*this, Way.target, made);
    NewDialog<TfrmGridListe>(this, Way.target, made)->ShowModal();
}
