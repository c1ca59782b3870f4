/*
 * Turns the pre-query form of the invoice reports into a criteria form for making e-documents in
 * bulk. The constructor hides the pages and fields that have no use here and sets the dates.
 * Wishes gathers the common criteria and lets the derived form add its own through ReadWishes;
 * both the report button and the scheduler start from that result. ChoicesChanged is the hook that
 * keeps dependent controls right after each change.
 */
#include "module/edoc/screens/bulk_drafts/criteria_form.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/edoc/engine/drafting_waybills/draft_tasks.h"
#include "module/ui/controls/range_fields.h"

static constexpr TPickerDef CodesOf(const char* table, const char* caption)
{
    return {table, {{"GRUP_KOD", caption}, {"GRUP_ISIM", "#731"}}, caption};
}
// The five code tables have the same two columns, so only the table and the caption differ.
const TPickerDef TTopluEBelgeForm::Codes[5] = {CodesOf("CARIKOD1", "#863"), CodesOf("CARIKOD2", "#864"),
    CodesOf("CARIKOD3", "#-1954"), CodesOf("CARIKOD4", "#-1957"), CodesOf("CARIKOD5", "#-1960")};

TTopluEBelgeForm::TTopluEBelgeForm(
    TComponent* owner, const char* name, int caption, int typeCaption, const QString& reportUnqId)
    : TFaturaRap_OnSorguForm(owner, name, caption, reportUnqId, fsNone)
{
    tsTip->SetPageIndex(0);
    TabCariKisit->SetPageIndex(2);
    FindComponent("cmbTip_L")->Tag = typeCaption;
    for (TTabSheet* page : {KisitTabSheet.get(), SiralamaTabSheet.get(), tsOlcek.get(), PrintTabSheet.get()})
        page->SetTabVisible(false);
    for (const char* unused : {"xBelgeTipi", "xBelgeTipi_L", "Tipi", "Tipi_L"})
        static_cast<TControl*>(FindComponent(unused))->SetVisible(false);
    FormulaOne1->Visible = SpreadSheet1->Visible = false;
    mniZamanlanmisGorevEkle->OnClick = Method(this, &TTopluEBelgeForm::ScheduleClick);
    OnSorguPCont->OnChanging = Method(this, &TTopluEBelgeForm::PageChanging);
    cmbTip->SetStyle(csDropDownList);
    cmbTip->Items.Add(Msg(-3898, "Saved documents"));
    cmbTip->Items.Add(Msg(4454, "Documents of other programs"));
    cmbTip->SetItemIndex(0);
    // Seven days with today counted: on the 10th the range starts on the 4th.
    xTrh__1->SetDate(Today().addDays(-6));
    xTrh__2->SetDate(Today());
}

void TTopluEBelgeForm::FormCreate(TComponent* sender)
{
    TFaturaRap_OnSorguForm::FormCreate(sender);
    chk_subeler_dahil->SetVisible(NeededSession().Company().MerkezMi);
    // Called here and not in the constructor, where the override of the derived form would not be
    // reached yet.
    ChoicesChanged();
}

void TTopluEBelgeForm::Offer(TCheckBox& box, bool fits)
{
    box.SetEnabled(fits);
    // A box that is switched off also loses its tick, so ReadWishes can read it without asking
    // whether it applies.
    if (!fits)
        box.ShowState(cbUnchecked);
}

void TTopluEBelgeForm::PageChanging(TComponent*, bool& allowed)
{
    // Documents of other programs are chosen without the further pages, so the page cannot be
    // changed for them.
    allowed = !FromApi();
    ChoicesChanged();
}

void TTopluEBelgeForm::UpdateControlStates()
{
    TFaturaRap_OnSorguForm::UpdateControlStates();
    ChoicesChanged();  // a stored pre-query may have been read
    for (const TKorEdit* edit : {&*EdtKod1, &*EdtKod2, &*EdtKod3, &*EdtKod4, &*EdtKod5})
        begins[edit->Name()].Hold(edit->Text());
}

// A range that is begun holds the one code until somebody says more.
void TTopluEBelgeForm::EdtKod1Exit(TComponent* edit)
{
    // The end of the range is found by name, EdtKod1 to EdtKod1_2, so one handler can serve all
    // five pairs.
    begins[edit->Name()].Leave(
        static_cast<TKorEdit*>(edit)->Text(), *static_cast<TKorEdit*>(FindComponent(edit->Name() + "_2")));
}

TBatchEDocParams TTopluEBelgeForm::Wishes() const
{
    const TFaturaRaporSecenekleri options = Secenekler();
    const auto text = [](const TKorEdit* edit) { return edit->Text().trimmed(); };
    TBatchEDocParams params{.BasTarihi = options.firstDay,
        .BitTarihi = options.lastDay,
        .BasCariKod = text(xCari_kodu__1),
        .BitCariKod = text(xCari_kodu__2),
        .BasBelgeNo = text(xBelge_no__1),
        .BitBelgeNo = text(xBelge_no__2),
        .BasProjeKodu = options.projekod1,
        .BitProjeKodu = options.projekod2,
        .Kod1 = text(xKod1),
        .Kod2 = text(xkod2),
        .CariGrupKodu = text(xCari_group),
        .SubelerDahil = options.SubeDahil,
        .ApiAratabloMu = FromApi()};
    const TKorEdit* const codes[][2] = {
        {EdtKod1, EdtKod1_2}, {EdtKod2, EdtKod2_2}, {EdtKod3, EdtKod3_2}, {EdtKod4, EdtKod4_2}, {EdtKod5, EdtKod5_2}};
    // The arrays of the parameters are filled from index 1. The counter moves on only in the
    // second line, so both ends of a pair get the same index: EdtKod1 and EdtKod1_2 go to 1, the
    // last pair to 5.
    for (int n = 1; const auto& [from, to] : codes) {
        params.BasCariKodlar[n] = text(from);
        params.BitCariKodlar[n++] = text(to);
    }
    // Comes last, so the derived form sees the common criteria and may change them.
    ReadWishes(params);
    return params;
}

static const TSpecialParam tellsOlderDrafts{
    "FATURA", "ESKITASLAKVARMI", 43957, "E-documents in bulk tell of drafts outside of the chosen dates."};

void TTopluEBelgeForm::RaporBtn1Click(TComponent*)
{
    const TBatchEDocParams params = Wishes();
    // HasOtherDrafts is asked last, and only if the setting is on and saved documents are chosen.
    // The notice does not stop the list.
    if (!FromApi() && tellsOlderDrafts.IsOn() && HasOtherDrafts(params))
        ShowMessageDialog(Msg(5256, "There are drafts outside of these dates."), mkNotice);
    ShowList(params);
}

// Takes the criteria as they stand at the click, just as the report button does.
void TTopluEBelgeForm::ScheduleClick(TComponent*) { GenerateSchedulerTask(DraftTask(Wishes())); }
