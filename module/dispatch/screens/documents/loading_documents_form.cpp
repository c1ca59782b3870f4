/*
 * Lists loading lines that match a filter and prepares the choices for the documents to be made of
 * them. The first page holds the filters; btnIleriClick fills the list, proposes a number and
 * opens the second page, where lines are marked and the kind of document is chosen. Kind derives
 * that kind from two controls, and most rules ask it again each time. A change of kind therefore
 * runs through FollowKind and TransDepoSubeClick, which adjust the fields, drop marks that no
 * longer go together and end in MarksChanged. Transfers to another branch carry the strictest
 * rule: all marked lines need the same consignee.
 */
#include "module/dispatch/screens/documents/loading_documents_form.h"
#include "module/core/settings/declared_params.h"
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
#include "module/invoice/document/numbers/own_series.h"
#include "module/ui/controls/posting_day.h"
#include "module/ui/links/label_link.h"
#include "module/ui/framework/programs.h"

static const TPrograms loadingDocumentPrograms(
    161, {{1, 61, "Islemler_Mi", "YuklemeEmrindenIrsaliye__1__61", 32510, OpenProgram<TYukToIrsFrm>}});

// Secim is the one editable column; it holds the mark that MayMark looks for in the rows.
GRID_FIELDS(TLoadedLine, GRID_FIELD(Secim, .msg = 9840, .width = 44, .editable = true),
    GRID_FIELD(number, .msg = 2770, .width = 146), GRID_FIELD(date, .msg = 503, .width = 86),
    GRID_FIELD(truck, .msg = 2214, .width = 110), GRID_FIELD(customer, .msg = 1121, .width = 100),
    GRID_FIELD(customerName, .msg = 1122, .width = 180), GRID_FIELD(stock, .msg = 500, .width = 100),
    GRID_FIELD(stockName, .msg = 1575, .width = 150),
    GRID_FIELD(quantity, .msg = 2208, .width = 140, .nds = ndstMiktar), GRID_FIELD(order, .msg = 1621, .width = 140),
    GRID_FIELD(dispatch, .msg = 2237, .width = 140), GRID_FIELD(consignee, .msg = 2682, .width = 140),
    GRID_FIELD(consigneeName, .msg = 2504, .width = 180), GRID_FIELD(variant, .msg = 3129, .width = 140),
    GRID_FIELD(variantName, .msg = 3130, .width = 180))

const TPickerDef TYukToIrsFrm::Loadings{"SEVKMAS", {{"BELGENO", "#2315"}, {"TARIH", "#503"}, {"KAMYONNO", "#2214"}},
    "#2987", "TIP = 3 And BELGENO In (Select BELGENO From SEVKTRA Where TIP = 3 And IRSFLAG = 0)"};
const TPickerDef TYukToIrsFrm::Trucks{
    "KAMYONSB", {{"PLAKA", "#2386"}, {"MODEL", "#32546"}, {"DARASI", "#2471"}}, "#2991"};
const TPickerDef TYukToIrsFrm::References{"MUHAREF", {{"GRUP_KOD", "#32547"}, {"GRUP_ISIM", "#731"}}, "#1343"};
const TPickerDef TYukToIrsFrm::PaymentPlans{"CAODEMAS", {{"ODEKOD", "#32520"}, {"ACIKLAMA", "#731"}}, "#32520"};
const TPickerDef TYukToIrsFrm::Warehouses{"TBLSTOKDP", {{"DEPO_KODU", "#508"}, {"DEPO_ISMI", "#2789"}}, "#492"};

// The settings are those of afSIrs, the kind that Kind also falls back on.
TYukToIrsFrm::TYukToIrsFrm(TComponent* owner)
    : TFormChild(owner, "YukToIrsFrm", {.tag = 32510, .width = 1240, .height = 680}), GnlPrm(GetFatParam(afSIrs))
{}

// The entries keep the order of the messages and chosen is a position among them. For BelgeTipi
// this order has a meaning, since Kind decides by the position.
static void FillChoices(TComboBox& list, std::initializer_list<int> messages, int chosen)
{
    list.SetStyle(csDropDownList);
    for (const int message : messages)
        list.Items.Add(InvoiceText(message));
    list.SetItemIndex(chosen);
}

// Replaces the whole condition of the picker, so it can be called again whenever the branch
// changes. The button is found by name and cast without a check, so the name must be that of a
// TRehberBtn.
static void Restrict(TComponent& form, const char* button, const QString& condition)
{
    static_cast<TRehberBtn*>(form.FindComponent(button))->LURestriction = {condition};
}

void TYukToIrsFrm::FormCreate(TComponent* sender)
{
    TFormChild::FormCreate(sender);
    for (TKorMaskEdit* date : {&*IrsTar, &*Enttar}) {
        date->SetEditMask(GetDateEditMask());
        date->SetDate(Today());
    }
    neTar.SetDates({Today(), Today()});
    // Kind reads these positions: 0 is afSFat, 1 is afSIrs and 2 is a transfer. The setting
    // chooses between the first two as the starting value.
    FillChoices(*BelgeTipi, {3010, 3011, 2485}, IsSevkYukFatura() ? 0 : 1);
    FillChoices(*cmbRaporKod, {862, 4383, 4384, 4385, 4386, 4387}, 0);
    for (TCustomEdit* shown : std::initializer_list<TCustomEdit*>{Refisim, CariKod, memFat}) {
        shown->SetReadOnly(true);
        shown->TabStop = false;
    }
    DeclareList();
    OfferBranches();
    OfferOptions();
    // Comes after the options have been set, because it enables fields according to the boxes that
    // are checked.
    FollowKind();
    // The page with the list stays hidden until btnIleriClick has found at least one line.
    YukEmirSheet->SetTabVisible(false);
    YukToIrsPgCnt->SetActivePage(OnSorguSheet);
}

void TYukToIrsFrm::DeclareList()
{
    sgYukDetay->BindToList(listed);
    OfferColumns(*sgYukDetay, {"variant", "variantName"}, NeededSession().Company().EsnekYap);
    // The grid asks MayMark with a record number, which is an index into listed, and reports
    // through MarksChanged, so the rule on consignees and the state of the buttons stay in this
    // form.
    sgYukDetay->MayMark = [this](int rec) { return MayMark(rec); };
    sgYukDetay->MarksChanged = [this] { MarksChanged(); };
}

void TYukToIrsFrm::OfferBranches()
{
    const TG_VClass& company = NeededSession().Company();
    const int own = NeededSession().Branch();
    GidDepo->SetStyle(csDropDownList);
    // The head branch comes first and the others follow, without the user's own. The second test
    // in the loop keeps the head branch from appearing twice: with own branch 1, head 0 and the
    // list 0, 1, 2 the box offers 0 and 2.
    if (company.MerkezSubeKodu != own)
        GidDepo->Items.Add(QString::number(company.MerkezSubeKodu));
    for (const int branch : company.SubeListesi)
        if (branch != own && branch != company.MerkezSubeKodu)
            GidDepo->Items.Add(QString::number(branch));
    // Without another branch the box stays at -1, which GidDepoChange handles.
    GidDepo->SetItemIndex(GidDepo->Items.Count() ? 0 : -1);
    // Called directly so that the depot field and its picker fit the branch from the start.
    GidDepoChange(nullptr);
    for (TKorEdit* depot : {edtdepo.get(), girisdepokodu.get()})
        LinkLabelOf(*depot, {4, 70}, "DEPO");
    TransDepoSube->SetEnabled(company.LocalDepo != 'H');
    Restrict(*this, "rbGirisDepo", Sql("SUBE_KODU = %1", own));
    // The same two branch values are accepted by IsKnown for a typed reference code, so picker and
    // check agree.
    Restrict(*this, "RehberBtn1", Sql("SUBE_KODU In (-1, %1)", own));
}

// A field and its picker button are switched together, otherwise a disabled field could still be
// filled through its picker.
void TYukToIrsFrm::Enable(TKorEdit& field, const char* button, bool on)
{
    field.SetEnabled(on);
    static_cast<TControl*>(FindComponent(button))->SetEnabled(on);
}

static const TSpecialParam loadingAsksCondition{
    "SEVKYUKLEME", "USTKOSULTASI", 44335, "Loadings can always hand the condition of the order on."};

void TYukToIrsFrm::OfferOptions()
{
    cbAcikKirilim->SetChecked(true);
    // Either reason is enough: the rule for renewing conditions or the separate parameter.
    KosulChk->SetEnabled(RenewsConditionsOfLoadings(GnlPrm.Kosul_Uygula) || loadingAsksCondition.IsOn());
    cbKosKirilim->SetEnabled(GnlPrm.Kosul_Uygula == 'E');
    cbTevkifat->SetEnabled(GnlPrm.FAT_ALTM2_TANIM == "TEVKİFAT" && !IsSatisSatirBaziTevkifat());
    cbProjeKirilim->SetEnabled(NeededSession().State().ProjeUygulamasiVar == 'E');
    Enable(*RefKod, "RehberBtn1", GnlPrm.RefSor == 'E');
    // The name only accompanies the code, so it follows the code's state.
    Refisim->SetEnabled(RefKod->Enabled());
    if (RefKod->Enabled())
        RefKod->SetText(GnlPrm.Refkod);
    chbEirsaliye->SetVisible(GnlPrm.EIRSALIYE);
    btnEirsBilgi->SetVisible(GnlPrm.EIRSALIYE && HasScreen(TDocScreen::CarrierDetails));
    btnEfatura->SetVisible(IsEFaturaSevkYukleme());
    chbScrOpen->SetChecked(btnEfatura->Visible());
    // The lowest item number that edtKalemNoExit lets through.
    edtKalemNo->SetText("1");
}

// ---- The kind of document

TAltFat TYukToIrsFrm::Kind() const
{
    // An empty selection, position -1, also ends in the default. For a transfer the box
    // TransDepoSube separates the one inside the branch, afLokalDepo, from the one to another
    // branch, afDepo.
    switch (BelgeTipi->ItemIndex()) {
    case 0: return afSFat;
    case 2: return TransDepoSube->Checked() ? afLokalDepo : afDepo;
    default: return afSIrs;
    }
}

void TYukToIrsFrm::FollowKind()
{
    // Brings everything that depends on the kind into line. The two handlers at the end are called
    // with a null sender, which they can take because neither looks at it.
    const TAltFat kind = Kind();
    Enttar->SetEnabled(kind == afSFat);
    chbEirsaliye->SetEnabled(kind != afSFat);
    chbEirsaliye->SetChecked(GnlPrm.EIRSALIYE && kind != afSFat);
    pnlOrta->SetVisible(IsTransfer(kind));
    OptionClick(nullptr);
    TransDepoSubeClick(nullptr);
}

void TYukToIrsFrm::ProposeNumber(const QString& next)
{
    // The proposal is remembered in the same step that shows it, so that chbEirsaliyeClick can
    // later tell it from a number the user typed.
    IrsNo->SetText(proposedNumber = InOwnSeries(GnlPrm, Kind(), Kind() != afSFat && chbEirsaliye->Checked(), next));
}

void TYukToIrsFrm::BelgeTipiChange(TComponent*)
{
    // Marks made for another kind may belong to several consignees, so a change to a transfer
    // starts without any.
    if (IsTransfer(Kind()))
        sgYukDetay->MarkAll(false);
    FollowKind();
    QString number;
    // A series is asked for only if documents use one and the dialog was confirmed. If number
    // stays empty, the next number of the kind is proposed.
    if (GnlPrm.FATURADA_SERI_VARMI == 'E' && ShowDocDialog(GnlPrm))
        GetDefaultSeri(Kind(), number);
    ProposeNumber(number.isEmpty() ? QString(NextFaturaNo(Kind())) : number);
}

void TYukToIrsFrm::chbEirsaliyeClick(TComponent* box)
{
    OptionClick(box);
    // Just an untouched proposal is replaced; a number the user has typed survives the change of
    // the box.
    if (!proposedNumber.isEmpty() && IrsNo->Text() == proposedNumber)
        ProposeNumber(NextFaturaNo(Kind()));
}

void TYukToIrsFrm::TransDepoSubeClick(TComponent*)
{
    const bool inBranch = TransDepoSube->Checked();
    // Within the branch a customer is needed only where GnlPrm.EIRSALIYE is set; for another
    // branch the field is open in any case.
    Enable(*DCariKodu, "CariRehBtn", !inBranch || GnlPrm.EIRSALIYE);
    for (const char* part : {"girisdepokodu", "rbGirisDepo"})
        static_cast<TControl*>(FindComponent(part))->SetVisible(inBranch);
    for (const char* part : {"GidDepo", "edtdepo", "RhbDepo"})
        static_cast<TControl*>(FindComponent(part))->SetVisible(!inBranch);
    // Lines for consignees A and B may be marked together inside the branch. Once the box is
    // cleared the kind becomes afDepo, which does not allow that, and all marks are dropped.
    if (!MayShareTransfer(Marked()))
        sgYukDetay->MarkAll(false);
    MarksChanged();
}

void TYukToIrsFrm::GidDepoChange(TComponent*)
{
    // With no branch selected, -1 takes its place in the restriction and the query below.
    const int branch = GidDepo->ItemIndex() < 0 ? -1 : GidDepo->Text().toInt();
    Restrict(*this, "RhbDepo", Sql("SUBE_KODU = %1", branch));
    Enable(*edtdepo, "RhbDepo",
        TXQuery().RecSQL(Sql("Select SUBE_KODU From TBLPARAM Where SUBE_KODU = %1 And LOCAL_DEPO = 'E'", branch)));
    // The depot belonged to the branch chosen before. It goes back to 0, which IsKnown accepts, if
    // the field is closed, empty or holds a depot that the new branch does not have.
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
    // Acts only while the user is in the field; a number set by ProposeNumber from elsewhere is
    // left alone.
    if (TXQuery q; IrsNo->Focused())
        GetNextFaturaNo(*IrsNo, GnlPrm.FATURADA_SERI_VARMI, q, Kind());
}

void TYukToIrsFrm::IrsNoExit(TComponent*) { IrsNo->SetText(PaddedNumber(IrsNo->Text()).toUpper()); }

void TYukToIrsFrm::IrsTarExit(TComponent*) { PostOnDay(*IrsTar, *Enttar, documentDay); }

void TYukToIrsFrm::edtKalemNoExit(TComponent*)
{
    // Item numbers start at 1: a typed 0 becomes 1, while 7 stays 7.
    edtKalemNo->SetText(QString::number(std::max(1, StrToIntNoSeparators(edtKalemNo->Text()))));
}

bool TYukToIrsFrm::IsKnown(const TKorEdit& field)
{
    const QString code = field.Text().trimmed();
    const int own = NeededSession().Branch();
    TXQuery q;
    // Stands before the rule that empty codes pass, so an empty reference code still has to be
    // found in MUHAREF. The name beside it is renewed on the way and cleared when the code is
    // unknown.
    if (&field == RefKod) {
        const bool found = q.RecSQL(
            Sql("Select GRUP_ISIM From MUHAREF Where GRUP_KOD = %1 And SUBE_KODU In (-1, %2)", code, own));
        Refisim->SetText(found ? q.Fields(0).AsString() : QString());
        return found;
    }
    // An empty code means that nothing was entered and is accepted; 0 is accepted as well, but
    // just for the depot of the other branch.
    if (code.isEmpty() || (&field == edtdepo && code == "0"))
        return true;
    if (&field == OdemeKodu)
        return q.RecSQL(Sql("Select ODEKOD From CAODEMAS Where ODEKOD = %1", code));
    if (&field == DCariKodu)
        return CariKodVarMi(code, q);
    // What remains are the depots: edtdepo is looked up in the chosen branch, any other field in
    // the user's own. Text that is not a number becomes 0 in the query.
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
    // The window works on this copy, and the details go back into the form only when OpenScreen
    // returns true.
    carrier.Ust.Tarih = IrsTar->Date();
    carrier.EIrsEkBilgiler = FEIrsEkBilgiler;
    if (OpenScreen(TDocScreen::CarrierDetails, {.owner = this, .document = carrier}))
        FEIrsEkBilgiler = carrier.EIrsEkBilgiler;
}

// ---- The list

void TYukToIrsFrm::FillList()
{
    const auto text = [](const TKorEdit* edit) { return edit->Text().trimmed(); };
    const TLoadingFilter filter{neTar.Dates(), neNo.Codes(), neCKod.Codes(), Kamyon.Codes(), text(neKod1), text(neKod2),
        text(neAcik1), text(neAcik2), text(neAcik3)};
    std::vector<TLoadedLine> lines = ReadLoadedLines(filter);
    // The old rows go only after the new ones have been read, and the grid learns of the exchange
    // through ApplyChanges.
    listed.clear();
    for (TLoadedLine& line : lines)
        listed.push_back(std::make_unique<TLoadedLine>(std::move(line)));
    sgYukDetay->ApplyChanges();
    sgYukDetay->FocusRow(0);
    // Carrier details entered for the previous list must not pass to documents made from this one.
    FEIrsEkBilgiler = {};
    MarksChanged();
}

// F5 lists, leads into the list, and makes documents of what was marked.
void TYukToIrsFrm::KorDSMes(TNavAction action)
{
    if (action != naPost)
        return TFormChild::KorDSMes(action);
    // The key presses the page's own button. On the second page IrsOlusBtn is enabled only while
    // something is marked, so with no marks the focus goes to the list instead.
    if (YukToIrsPgCnt->ActivePage() == OnSorguSheet)
        btnIleri->Click();
    else if (IrsOlusBtn->Enabled())
        IrsOlusBtn->Click();
    else
        FocusLater(sgYukDetay);
}

void TYukToIrsFrm::btnIleriClick(TComponent*)
{
    FillList();
    if (listed.empty())
        return void(ShowMessageDialog(Msg(32548, "No loading line waits"), mkNotice));
    // Each entry into the second page proposes a new number and resets both dates to today,
    // replacing what was left there from an earlier list.
    ProposeNumber(NextFaturaNo(Kind()));
    IrsTar->SetDate(Today());
    Enttar->SetDate(documentDay = Today());
    YukEmirSheet->SetTabVisible(true);
    YukToIrsPgCnt->SetActivePage(YukEmirSheet);
    FocusLater(BelgeTipi);
}

// What goes to another branch has one consignee.
bool TYukToIrsFrm::MayShareTransfer(const std::vector<TLoadedLine*>& lines) const
{
    // No lines at all also pass: all_of then never calls the comparison, so lines[0] is not read
    // from an empty vector.
    return Kind() != afDepo
        || std::ranges::all_of(lines, [&](const TLoadedLine* line) { return line->consignee == lines[0]->consignee; });
}

bool TYukToIrsFrm::MayMark(int rec) const
{
    if (Kind() != afDepo)
        return true;
    // Comparing with the first marked line is enough, since the marks made before it already share
    // one consignee. If that line goes to A, another line for A may be marked and one for B may
    // not; with no marks yet, any line may.
    const auto first = std::ranges::find_if(listed, [](const auto& line) { return line->Secim; });
    return first == listed.end() || MayShareTransfer({first->get(), listed[size_t(rec)].get()});
}

void TYukToIrsFrm::MarksChanged()
{
    const auto marked = Marked();
    // Inside the branch the fixed code kWalkIn is shown. Otherwise the first marked line supplies
    // the consignee, which for afDepo is the same for all marked lines.
    CariKod->SetText(Kind() == afLokalDepo ? kWalkIn : marked.empty() ? QString() : marked[0]->consignee);
    HepsiBtn->SetEnabled(!listed.empty());
    // FIslemBasladi keeps the button disabled even if lines are marked.
    IrsOlusBtn->SetEnabled(!marked.empty() && !FIslemBasladi);
    btnEfatura->SetEnabled(IrsOlusBtn->Enabled());
}

void TYukToIrsFrm::HepsiBtnClick(TComponent*)
{
    std::vector<TLoadedLine*> shown;
    // Takes the records that the grid's view holds, each being an index into listed, and tests
    // them together before any is marked, so a mixed selection is refused as a whole.
    for (const int rec : sgYukDetay->View().Records())
        shown.push_back(listed[size_t(rec)].get());
    if (MayShareTransfer(shown))
        sgYukDetay->MarkAll(true);
    else
        ShowMessageDialog(Msg(32549, "A transfer to another branch"), mkNotice);
}
