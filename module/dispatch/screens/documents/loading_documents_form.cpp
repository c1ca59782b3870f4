#include "module/dispatch/screens/documents/loading_documents_form.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/dispatch/rules/settings.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/links/document_screens.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/numbers/number_series.h"
#include "module/reports/screens/orders/order_report.h"
#include "module/ui/framework/programs.h"

static const TPrograms loadingDocumentPrograms(
    161, {{1, 61, "Islemler_Mi", "YuklemeEmrindenIrsaliye__1__61", 32510, OpenProgram<TYukToIrsFrm>}});

const TPickerDef TYukToIrsFrm::Loadings{"SEVKMAS", {{"BELGENO", "#2315"}, {"TARIH", "#503"}, {"KAMYONNO", "#2214"}},
    "#2987", "TIP = 3 And BELGENO In (Select BELGENO From SEVKTRA Where TIP = 3 And IRSFLAG = 0)"};
const TPickerDef TYukToIrsFrm::Customers{"CASABIT", {{"CARI_KOD", "#943"}, {"CARI_ISIM", "#1122"}}, "#1804"};
const TPickerDef TYukToIrsFrm::Trucks{"KAMYONSB", {{"PLAKA", "#2386"}, {"MODEL", "#32546"}, {"DARASI", "#2471"}}, "#2991"};
const TPickerDef TYukToIrsFrm::References{"MUHAREF", {{"GRUP_KOD", "#32547"}, {"GRUP_ISIM", "#731"}}, "#1343"};
const TPickerDef TYukToIrsFrm::PaymentPlans{"CAODEMAS", {{"ODEKOD", "#32520"}, {"ACIKLAMA", "#731"}}, "#32520"};
const TPickerDef TYukToIrsFrm::Warehouses{"TBLSTOKDP", {{"DEPO_KODU", "#508"}, {"DEPO_ISMI", "#2789"}}, "#492"};

TYukToIrsFrm::TYukToIrsFrm(TComponent* owner)
    : TFormChild(owner, "YukToIrsFrm", {.tag = 32510}), GnlPrm(GetFatParam(afSIrs))
{}

static void Restrict(TComponent& form, const char* button, const QString& condition)
{
    static_cast<TRehberBtn*>(form.FindComponent(button))->LURestriction = {condition};
}

void TYukToIrsFrm::FormCreate(TComponent* sender)
{
    TFormChild::FormCreate(sender);
    for (TKorMaskEdit* date : {&*neTar__1, &*neTar__2, &*IrsTar, &*Enttar}) {
        date->SetEditMask(GetDateEditMask());
        date->SetDate(Today());
    }
    OfferChoices(*BelgeTipi, {3010, 3011, 2485}, IsSevkYukFatura() ? 0 : 1);
    OfferChoices(*cmbRaporKod, {862, 4383, 4384, 4385, 4386, 4387}, 0);
    for (TCustomEdit* shown : std::initializer_list<TCustomEdit*>{Refisim, CariKod, memFat}) {
        shown->SetReadOnly(true);
        shown->SetTabStop(false);
    }
    DeclareList();
    OfferBranches();
    OfferOptions();
    FollowKind();
    YukEmirSheet->SetTabVisible(false);
    YukToIrsPgCnt->SetActivePage(OnSorguSheet);
}

void TYukToIrsFrm::DeclareList()
{
    sgYukDetay->SetFixedCols(1);
    for (const auto& [title, width] : {std::pair{2770, 125}, {503, 82}, {1121, 75}, {1122, 150}, {2682, 105},
             {2504, 130}, {2214, 88}, {1621, 125}, {2237, 125}, {500, 80}, {1575, 130}, {3129, 110}, {3130, 150}, {2769, 60}})
        sgYukDetay->AddColumn(InvoiceText(title), width);
    sgYukDetay->AddColumn(Msg(2208, "Loaded"), 75, taRightJustify).NDSType = ndstMiktar;
    for (const int variant : {11, 12})
        sgYukDetay->StrColumns(variant).SetColVisible(NeededSession().Company().EsnekYap);
    sgYukDetay->StrColumns(13).SetColVisible(false);  // the key keeps the marks of equal rows apart
    sgYukDetay->SetColWidths(0, 36);
    sgYukDetay->RefreshColumnsNDSValues();
}

void TYukToIrsFrm::OfferBranches()
{
    const TG_VClass& company = NeededSession().Company();
    const int own = NeededSession().Branch();
    GidDepo->SetStyle(csDropDownList);
    if (company.MerkezSubeKodu != own)
        GidDepo->Items.Add(QString::number(company.MerkezSubeKodu));
    for (const int branch : company.SubeListesi)
        if (branch != own && branch != company.MerkezSubeKodu)
            GidDepo->Items.Add(QString::number(branch));
    GidDepo->SetItemIndex(GidDepo->Items.Count() ? 0 : -1);
    GidDepoChange(nullptr);
    TransDepoSube->SetEnabled(company.LocalDepo != 'H');
    Restrict(*this, "rbGirisDepo", Sql("SUBE_KODU = %1", own));
    Restrict(*this, "RehberBtn1", Sql("SUBE_KODU In (-1, %1)", own));
}

void TYukToIrsFrm::Enable(TKorEdit& field, const char* button, bool on)
{
    field.SetEnabled(on);
    static_cast<TControl*>(FindComponent(button))->SetEnabled(on);
}

void TYukToIrsFrm::OfferOptions()
{
    cbAcikKirilim->SetChecked(true);
    KosulChk->SetEnabled(RenewsConditionsOfLoadings(GnlPrm.Kosul_Uygula) || DispatchSetting("USTKOSULTASI"));
    cbKosKirilim->SetEnabled(GnlPrm.Kosul_Uygula == 'E');
    cbTevkifat->SetEnabled(GnlPrm.FAT_ALTM2_TANIM == "TEVKİFAT" && !IsSatisSatirBaziTevkifat());
    cbProjeKirilim->SetEnabled(NeededSession().State().ProjeUygulamasiVar == 'E');
    Enable(*RefKod, "RehberBtn1", GnlPrm.RefSor == 'E');
    Refisim->SetEnabled(RefKod->Enabled());
    if (RefKod->Enabled())
        RefKod->SetText(GnlPrm.Refkod);
    chbEirsaliye->SetVisible(GnlPrm.EIRSALIYE);
    btnEirsBilgi->SetVisible(GnlPrm.EIRSALIYE && HasScreen(TDocScreen::CarrierDetails));
    btnEfatura->SetVisible(IsEFaturaSevkYukleme());
    chbScrOpen->SetChecked(btnEfatura->Visible());
    edtKalemNo->SetText("1");
}

// ---- The kind of document

TAltFat TYukToIrsFrm::Kind() const
{
    switch (BelgeTipi->ItemIndex()) {
    case 0: return afSFat;
    case 2: return TransDepoSube->Checked() ? afLokalDepo : afDepo;
    default: return afSIrs;
    }
}

void TYukToIrsFrm::FollowKind()
{
    const TAltFat kind = Kind();
    Enttar->SetEnabled(kind == afSFat);
    chbEirsaliye->SetEnabled(kind != afSFat);
    chbEirsaliye->SetChecked(GnlPrm.EIRSALIYE && kind != afSFat);
    pnlOrta->SetVisible(IsTransfer(kind));
    OptionClick(nullptr);
    TransDepoSubeClick(nullptr);
}

void TYukToIrsFrm::BelgeTipiChange(TComponent*)
{
    QString number;
    if (GnlPrm.FATURADA_SERI_VARMI == 'E' && ShowDocDialog(GnlPrm))
        GetDefaultSeri(Kind(), number);
    IrsNo->SetText(number.isEmpty() ? NextDocumentNumber(Kind()) : number);
    if (IsTransfer(Kind()))
        ClearMarks();
    FollowKind();
}

void TYukToIrsFrm::TransDepoSubeClick(TComponent*)
{
    const bool inBranch = TransDepoSube->Checked();
    Enable(*DCariKodu, "CariRehBtn", !inBranch || GnlPrm.EIRSALIYE);
    for (const char* part : {"girisdepokodu", "rbGirisDepo"})
        static_cast<TControl*>(FindComponent(part))->SetVisible(inBranch);
    for (const char* part : {"GidDepo", "edtdepo", "RhbDepo"})
        static_cast<TControl*>(FindComponent(part))->SetVisible(!inBranch);
    if (const auto marked = Marked(); !marked.empty() && !MayShareTransfer(marked[0]->consignee, marked))
        ClearMarks();
    MarksChanged();
}

void TYukToIrsFrm::GidDepoChange(TComponent*)
{
    const int branch = GidDepo->ItemIndex() < 0 ? -1 : GidDepo->Text().toInt();
    Restrict(*this, "RhbDepo", Sql("SUBE_KODU = %1", branch));
    Enable(*edtdepo, "RhbDepo",
        TXQuery().RecSQL(Sql("Select SUBE_KODU From TBLPARAM Where SUBE_KODU = %1 And LOCAL_DEPO = 'E'", branch)));
    if (!edtdepo->Enabled() || edtdepo->Text().isEmpty() || !IsKnown(*edtdepo))
        edtdepo->SetText("0");
}

void TYukToIrsFrm::OptionClick(TComponent*)
{
    edtKalemNo->SetEnabled(cbEvrakNo->Checked());
    cmbRaporKod->SetEnabled(cbRaporKod->Checked());
    btnEirsBilgi->SetEnabled(chbEirsaliye->Checked());
}

// ---- Fields

void TYukToIrsFrm::IrsNoChange(TComponent*)
{
    if (TXQuery q; IrsNo->Focused())
        GetNextFaturaNo(*IrsNo, GnlPrm.FATURADA_SERI_VARMI, q, Kind());
}

void TYukToIrsFrm::IrsNoExit(TComponent*) { IrsNo->SetText(PaddedNumber(IrsNo->Text()).toUpper()); }

void TYukToIrsFrm::edtKalemNoExit(TComponent*)
{
    edtKalemNo->SetText(QString::number(std::max(1, StrToIntNoSeparators(edtKalemNo->Text()))));
}

bool TYukToIrsFrm::IsKnown(const TKorEdit& field)
{
    const QString code = field.Text().trimmed();
    const int own = NeededSession().Branch();
    TXQuery q;
    if (&field == RefKod) {
        const bool found =
            q.RecSQL(Sql("Select GRUP_ISIM From MUHAREF Where GRUP_KOD = %1 And SUBE_KODU In (-1, %2)", code, own));
        Refisim->SetText(found ? q.Fields(0).AsString() : QString());
        return found;
    }
    if (code.isEmpty() || (&field == edtdepo && code == "0"))
        return true;
    if (&field == OdemeKodu)
        return q.RecSQL(Sql("Select ODEKOD From CAODEMAS Where ODEKOD = %1", code));
    if (&field == DCariKodu)
        return CariKodVarMi(code, q);
    return q.RecSQL(Sql("Select DEPO_KODU From TBLSTOKDP Where SUBE_KODU = %1 And DEPO_KODU = %2",
        &field == edtdepo ? GidDepo->Text().toInt() : own, code.toInt()));
}

void TYukToIrsFrm::CodeExit(TComponent* field)
{
    if (auto* edit = static_cast<TKorEdit*>(field); !IsKnown(*edit))
        FocusLater(edit);
}

void TYukToIrsFrm::btnEirsBilgiClick(TComponent*)
{
    TGnlFat carrier(nullptr, GnlPrm, Kind(), true, nullptr);  // only holds what the window edits
    carrier.Ust.Tarih = IrsTar->Date();
    carrier.EIrsEkBilgiler = FEIrsEkBilgiler;
    if (OpenScreen(TDocScreen::CarrierDetails, {.owner = this, .document = carrier}))
        FEIrsEkBilgiler = carrier.EIrsEkBilgiler;
}

// ---- The list

void TYukToIrsFrm::FillList()
{
    const auto text = [](const TKorEdit* edit) { return edit->Text().trimmed(); };
    listed = ReadLoadedLines({neTar__1->Date(), neTar__2->Date(), text(neNo__1), text(neNo__2), text(neCKod__1),
        text(neCKod__2), text(Kamyon__1), text(Kamyon__2), text(neKod__1), text(neKod__2), text(neAcik1), text(neAcik2),
        text(neAcik3)});
    sgYukDetay->ClearAllLines();
    sgYukDetay->SetDataRowCount(std::max(1, int(listed.size())));
    for (int row = 1; const TLoadedLine& line : listed) {
        int col = 0;
        for (const QString& cell : {QString::number(row), line.number, DateText(line.date), line.customer,
                 line.customerName, line.consignee, line.consigneeName, line.truck, line.order, line.dispatch,
                 line.stock, line.stockName, line.variant, line.variantName, QString::number(line.key)})
            sgYukDetay->SetCells(col++, row, cell);
        sgYukDetay->SetNumber(col, row++, line.quantity);
    }
    FEIrsEkBilgiler = {};
    ClearMarks();
}

void TYukToIrsFrm::btnIleriClick(TComponent*)
{
    for (TKorMaskEdit* date : {&*neTar__1, &*neTar__2})
        Need(date->Date().isValid(), date);
    for (TKorEdit* number : {&*neNo__1, &*neNo__2})
        number->SetText(PaddedNumber(number->Text()));
    FillList();
    if (listed.empty())
        return void(ShowMessageDialog(Msg(32548, "No loading line waits"), mkNotice));
    IrsNo->SetText(NextDocumentNumber(Kind()));
    IrsTar->SetDate(Today());
    Enttar->SetDate(Today());
    YukEmirSheet->SetTabVisible(true);
    YukToIrsPgCnt->SetActivePage(YukEmirSheet);
    FocusLater(BelgeTipi);
}

std::vector<const TLoadedLine*> TYukToIrsFrm::Marked()
{
    std::vector<const TLoadedLine*> marked;
    for (size_t i = 0; i < listed.size(); i++)
        if (IsMarked(i))
            marked.push_back(&listed[i]);
    return marked;
}

// What goes to another branch has one consignee.
bool TYukToIrsFrm::MayShareTransfer(const QString& consignee, const std::vector<const TLoadedLine*>& lines) const
{
    return Kind() != afDepo
        || std::ranges::all_of(lines, [&](const TLoadedLine* line) { return line->consignee == consignee; });
}

void TYukToIrsFrm::MarksChanged()
{
    const auto marked = Marked();
    CariKod->SetText(Kind() == afLokalDepo ? kWalkIn : marked.empty() ? QString() : marked[0]->consignee);
    HepsiBtn->SetEnabled(!listed.empty());
    IrsOlusBtn->SetEnabled(!marked.empty() && !FIslemBasladi);
    btnEfatura->SetEnabled(IrsOlusBtn->Enabled());
}

void TYukToIrsFrm::ClearMarks()
{
    sgYukDetay->SetRowColor(0, cpDisable);
    MarksChanged();
}

void TYukToIrsFrm::sgYukDetayDblClick(TComponent*)
{
    const int row = sgYukDetay->Row();
    if (row < 1 || row > std::ssize(listed) || !MayShareTransfer(listed[size_t(row - 1)].consignee, Marked()))
        return;
    sgYukDetay->SetRowColor(row, IsMarked(size_t(row - 1)) ? cpDisable : cpEnable);
    MarksChanged();
}

void TYukToIrsFrm::HepsiBtnClick(TComponent*)
{
    std::vector<const TLoadedLine*> all;
    for (const TLoadedLine& line : listed)
        all.push_back(&line);
    if (all.empty() || !MayShareTransfer(all[0]->consignee, all))
        return void(ShowMessageDialog(Msg(32549, "A transfer to another branch"), mkNotice));
    for (int row = 1; row <= std::ssize(listed); row++)
        sgYukDetay->SetRowColor(row, cpEnable);
    MarksChanged();
}
