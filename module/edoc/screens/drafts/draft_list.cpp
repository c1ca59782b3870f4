/*
 * Drives a window with two pages: chosen documents are made into drafts on one, and drafts are
 * shown, printed, deleted or sent on the other. DoShow prepares both grids before the first
 * reading; from then on the page in view decides which grid, log and status line are used. Making
 * and sending put their questions first, copy the chosen rows and hand the work to Start, which
 * locks the controls, runs it in the background, unlocks them and reads the list again. The work
 * reaches the form only through Run: Tell for lines, Step for progress, InForm for dialogs.
 */
#include "module/edoc/screens/drafts/draft_list.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/administrator.h"
#include "module/core/rights/demand_right.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/core/settings/param_rows.h"
#include "module/edoc/dialogs/instant/alias_form.h"
#include "module/edoc/dialogs/printing/print_buttons.h"
#include "module/edoc/dialogs/viewer/attachment_forms.h"
#include "module/edoc/dialogs/viewer/viewer_form.h"
#include "module/edoc/engine/exchange/efatura_manager.h"
#include "module/edoc/engine/exchange/envelope_manager.h"
#include "module/edoc/engine/records/envelope_records.h"
#include "module/edoc/engine/showing/stored_documents.h"
#include "platform/base/errors.h"
#include <ranges>

// The base is built from `of` because def does not exist yet. In the class def must stay declared
// above the controls, since the grid of drafts takes its name from it while the members are built.
TDraftListForm::TDraftListForm(TComponent* owner, const TDraftListDef& of, const TBatchEDocParams& params)
    : TKorForm(owner, of.name, {.tag = of.caption, .width = 1060, .height = 620, .catalogue = 1}), Params(params),
      def(of)
{
    Position = poMainFormCenter;
    KeyPreview = true;
    tsFaturalar->SetCaption(InvoiceText(def.documents));
    tsTaslaklar->SetCaption(InvoiceText(def.drafts));
    tbZarfOlustur->SetCaption(GetModuleMessageText(def.sendCaption, 1));
    pc->OnChange = Method(this, &TDraftListForm::PageChange);
    // The press comes before the click, so MakeClick finds in ctrlHeld whether Ctrl was down.
    tbEFaturaOlustur->Rare().OnMouseDown = Method(this, &TDraftListForm::MakeMouseDown);
    cxFaturalar->OnCellDblClick = Method(this, &TDraftListForm::DocumentDblClick);
    Taslaklar->OnCellDblClick = Method(this, &TDraftListForm::DraftDblClick);
    for (TToolBar* bar : {ToolBar1.get(), ToolBar2.get()})
        bar->SetShowCaptions(true);
    for (TMemo* log : {InvoiceLog.get(), EnvelopeLog.get()}) {
        log->SetReadOnly(true);
        log->SetScrollBars(ssVertical);
    }
    // Panel 0 holds the hint about CTRL, panel 1 the number of chosen rows, panel 2 the progress.
    for (TStatusBar* bar : {stBarFatura.get(), stBarTaslak.get()})
        for (const int width : {560, 240, 100})
            bar->AddPanel(width);
    gbInvoiceLog->SetTabOrder(stBarFatura->TabOrder());  // it stands above the status line
    gbEnvelopeLog->SetTabOrder(stBarTaslak->TabOrder());
    Run->OnLine = Method(this, &TDraftListForm::AddLine);
    Run->OnStep = Method(this, &TDraftListForm::StepDone);
    pbMain->SetVisible(CreateEDocumentsInThread());

    const bool mayWork = MayWork();
    for (TToolButton* button : {tbEFaturaOlustur.get(), tbTaslakSil.get(), tbZarfOlustur.get()})
        button->SetEnabled(mayWork);
}

bool TDraftListForm::MayWork() const
{
    // One of the three operations is enough, judged at the session's work date and not at today's.
    return std::ranges::any_of(std::array{poRecord, poChange, poDelete}, [&](TProgramOperation operation) {
        return bool(CheckDateLockForDate(def.program, operation, NeededSession().WorkDate()));
    });
}

void TDraftListForm::NeedRight() const
{
    if (!MayWork())
        DemandRight(def.program, poRecord);
}

void TDraftListForm::BeforeDestruction()
{
    // The work holds a pointer to this form, so it is told to stop before the base takes the form
    // down.
    Run->GiveUp();
    TKorForm::BeforeDestruction();
}

// ---- The lists

std::vector<TStrColumn2> TDraftListForm::Columns(bool ofDrafts) const
{
    const bool api = Params.ApiAratabloMu;
    const auto amount = [](const char* title, const char* field, bool visible = true) {
        return TStrColumn2{
            .Title = title, .DataField = field, .Width = 100, .ColVisible = visible, .NDSType = ndstTutar};
    };
    // The order matters beyond the display, as a descendant moves columns by their index. INCKEYNO
    // and YERLI are hidden but needed: Chosen reads the key and the kind of money from them.
    return {{"#1111", "SUBE_KODU", 70}, {"#2782", "FATIRS_NO", 130}, {"#1115", "TARIH", 90},
        {"#1121", "CARI_KODU", 110}, {"#1122", "CARI_ISIM", 220}, amount("#31801", "BRUTTUTAR"),
        amount("#3425", "NETTUTAR", !api), amount("#4226", "KDV"), amount("#31802", "OTV"),
        amount("#1130", "GENELTOPLAM"),
        {.Title = "#3776", .DataField = "YEDEK1", .Width = 60, .ColVisible = ofDrafts && !api},
        {.Title = "#3441", .DataField = "GIB_FATIRS_NO", .Width = 140, .ColVisible = ofDrafts && !api},
        {.Title = "#3777", .DataField = "INCKEYNO", .ColVisible = false}, {"#31489", "DOVIZTIP", 70},
        {.Title = "#31804", .DataField = "YERLI", .ColVisible = false}};
}

void TDraftListForm::SetUp(TKorvanGrid2& list, bool ofDrafts)
{
    list.MultiSelect = true;
    list.CustomColumnsEnabled = list.RemoveWildCharFromQuery = list.AsyncBinding = false;
    list.OnSelectionChanged = Method(this, &TDraftListForm::SelectionChange);
    // A change of the filter recounts as well, so that the number in the status line follows it.
    list.OnFilterChanged = Method(this, &TDraftListForm::SelectionChange);
    list.StrColumns = Columns(ofDrafts);
    list.InitGrid2();
}

void TDraftListForm::DoShow()
{
    TKorForm::DoShow();
    // The grids are set up here and not in the constructor, because Columns is virtual: during
    // construction a descendant's override would not be reached yet.
    SetUp(*cxFaturalar, false);
    SetUp(*Taslaklar, true);
    for (TStatusBar* bar : {stBarFatura.get(), stBarTaslak.get()})
        bar->SetPanel(0, Msg(4457, "With CTRL single rows are chosen"));
    PageChange(this);
}

void TDraftListForm::Refresh()
{
    TKorvanGrid2& list = ActiveList();
    list.SQL.SetText(&list == Taslaklar ? DraftsStatement() : CandidatesStatement());
    list.Refresh();
    list.FitOnce();
    // Counts by hand after the reading, so the status line is right even if the grid reports no
    // change of the selection.
    SelectionChange(&list);
}

void TDraftListForm::PageChange(TComponent*)
{
    // Both pages share one progress bar, so a change of page clears it together with the figures
    // beside it.
    pbMain->SetPosition(0);
    for (TStatusBar* bar : {stBarFatura.get(), stBarTaslak.get()})
        bar->SetPanel(2, {});
    Refresh();
}

void TDraftListForm::SelectionChange(TComponent* list)
{
    const bool drafts = list == Taslaklar;
    const size_t chosen = (drafts ? *Taslaklar : *cxFaturalar).SelectedRecords().size();
    (drafts ? stBarTaslak : stBarFatura)
        ->SetPanel(1, InvoiceText(drafts ? def.draftsChosen : def.documentsChosen) + ' ' + QString::number(chosen));
}

void TDraftListForm::SelectAllClick(TComponent*)
{
    ActiveList().SetFocus();
    ActiveList().SelectAll();
}

TDraftRows TDraftListForm::Chosen(const TKorvanGrid2& list) const
{
    // A column the list does not have gives an empty value, not the default of TDraftRow: without
    // SUBE_KODU the branch becomes 0 and not -1.
    const auto value = [&](int record, const char* field) {
        const TGridCol* column = list.View().FindCol(field);
        return column ? list.View().Value(record, *column) : QVariant();
    };
    TDraftRows rows;
    for (const int record : list.SelectedRecords())
        rows.push_back({.Record = record,
            .Number = value(record, "FATIRS_NO").toString(),
            .OfficialNumber = value(record, "GIB_FATIRS_NO").toString(),
            .Branch = value(record, "SUBE_KODU").toInt(),
            .Key = value(record, "INCKEYNO").toInt(),
            .InOwnMoney = value(record, "YERLI").toInt() == 1,
            .PaymentLink = value(record, "MATCHESTAHSLINKKURAL").toString() == WantedText(true)});
    return rows;
}

TDraftRows TDraftListForm::NeedChosen(const TKorvanGrid2& list) const
{
    // Callers need no test for an empty choice, since Abort leaves their handler too.
    TDraftRows rows = Chosen(list);
    if (rows.empty()) {
        ShowMessageDialog(Msg(3449, "No document is chosen."), mkNotice);
        Abort();
    }
    return rows;
}

// Whether a payment link is wanted: a double click turns it.
void TDraftListForm::DocumentDblClick(TComponent*, int record, TGridCol* column)
{
    // The mark is changed in the grid alone; Chosen picks it up from there as PaymentLink when
    // drafts are made. A double click beside the columns comes without a column.
    if (column && column->Field == "MATCHESTAHSLINKKURAL")
        cxFaturalar->View().SetValue(
            record, *column, WantedText(cxFaturalar->View().Value(record, *column).toString() != WantedText(true)));
}

void TDraftListForm::MarkPrinted(const TDraftRow& draft, bool printed)
{
    // Record is the row's place at the time of choosing, so the list must not be read again
    // between choosing and marking.
    if (const TGridCol* column = Taslaklar->View().FindCol("YEDEK1"))
        Taslaklar->View().SetValue(draft.Record, *column, printed ? Msg(1085, "Yes") : Msg(1086, "No"));
}

// ---- Runs

bool TDraftListForm::AskedYes(int text) const { return ShowMessageDialog(InvoiceText(text), mkYesNo) == mrYes; }

void TDraftListForm::EnableControls(bool on)
{
    // With pc locked the page cannot be changed during a run, which keeps ActiveLog and
    // ShowProgress on the page where it began.
    for (TWinControl* part : std::initializer_list<TWinControl*>{pc, ToolBar1, ToolBar2})
        part->SetEnabled(on);
}

void TDraftListForm::ShowProgress()
{
    (pc->ActivePage() == tsTaslaklar ? stBarTaslak : stBarFatura)
        ->SetPanel(2, QString("%1/%2").arg(pbMain->Position()).arg(pbMain->Max()));
}

void TDraftListForm::StepDone(TComponent*)
{
    pbMain->SetPosition(pbMain->Position() + 1);
    ShowProgress();
}

void TDraftListForm::AddLine(const QString& line)
{
    TMemo& log = ActiveLog();
    log.Lines.Add(line);
    log.SetSelStart(0);
    log.SetSelStart(int(log.Text().size()));  // a move brings the last line into view
}

void TDraftListForm::LogTime(int text)
{
    AddLine(GetModuleMessageText(text, 1) + " (" + DateTimeText(QDateTime::currentDateTime()) + ')');
}

void TDraftListForm::Start(size_t steps, std::function<void()> work, std::function<void()> finished)
{
    pbMain->SetMax(int(steps));
    pbMain->SetPosition(0);
    ShowProgress();
    EnableControls(false);
    // The order counts: controls are enabled first, as a disabled one cannot take the focus, and
    // `finished` writes its line before the list is read again. After giving up there is no
    // reading, because the form may be closing.
    Run->Start(std::move(work), [this, finished = std::move(finished)] {
        EnableControls(true);
        ActiveList().SetFocus();  // a page that was disabled has lost it
        if (finished)
            finished();
        if (!Run->GivenUp())
            Refresh();
    });
}

// ---- Drafts are made

bool TDraftListForm::ChoosesCurrency(const TDraftRows& documents)
{
    // For an empty choice all_of is true, so a run without documents does not ask about currency.
    // One document in foreign money among ten is enough to go on to the setting or the question.
    if ((ctrlHeld && def.ctrl == TDraftListDef::OwnCurrency) || !AsksCurrency()
        || std::ranges::all_of(documents, &TDraftRow::InOwnMoney))
        return false;
    // A setting that is on answers without the user: E means yes, another value no.
    return def.currency.IsOn() ? def.currency.Value() == u"E" : AskedYes(def.askCurrency);
}

void TDraftListForm::MakeClick(TComponent*)
{
    NeedRight();
    const bool mayBeNone = ctrlHeld && def.ctrl == TDraftListDef::MayMakeNothing;
    const TDraftRows chosen = mayBeNone ? Chosen(*cxFaturalar) : NeedChosen(*cxFaturalar);
    if (chosen.size() > def.mostAtOnce)
        return void(ShowMessageDialog(Msg(5898, "So many documents cannot be chosen at once."), mkNotice));
    if (!AskedYes(def.askMake))
        return;
    // The run has its own copy of the parameters, so the answer about currency holds for this run
    // and leaves the form's Params as they were.
    TDraftRun run{.Params = Params};
    run.Params.DovizliDegerBas = ChoosesCurrency(chosen);
    // PrepareMaking may still change the run. It has to come before the call of Start, where the
    // work takes its copy.
    if (!PrepareMaking(run))
        return;
    // These functions are called from the work. The list of attachments is a dialog and goes
    // through InForm; the others only pass on to Run.
    run.OpenAttachList = [this](QString& files, const TGnlFat& document) {
        Run->InForm([&] { ShowAttachmentList(files, document); });
    };
    run.Told = [this](const QString& line) { Run->Tell(line); };
    run.Step = [this] { Run->Step(); };
    run.Cancelled = [this] { return Run->GivenUp(); };

    std::vector<TDraftSource> documents;
    for (const TDraftRow& row : chosen)
        documents.push_back({.Number = row.Number,
            .Branch = row.Branch,
            .ApiKey = row.Key,
            .InOwnMoney = row.InOwnMoney,
            .PaymentLink = row.PaymentLink});
    InvoiceLog->Lines.Clear();
    LogTime(-1239);
    Start(
        documents.size(), [run, documents] { run.Make(documents); }, [this] { LogTime(-1240); });
}

// ---- Drafts are shown, deleted, printed and sent

void TDraftListForm::PreviewChosen()
{
    // Of several chosen drafts only the first is shown; with none chosen nothing happens.
    if (const TDraftRows chosen = Chosen(*Taslaklar); !chosen.empty())
        Preview(chosen.front());
}

void TDraftListForm::KeyDown(uint16_t& key, unsigned shift)
{
    // Space counts only with exactly one draft chosen. The key is set to 0 so that the control in
    // focus does not act on it as well.
    if (key == VK_SPACE && pc->ActivePage() == tsTaslaklar && Taslaklar->SelectedRecords().size() == 1) {
        key = 0;
        return PreviewChosen();
    }
    TKorForm::KeyDown(key, shift);
}

void TDraftListForm::PreviewEnveloped(const TDraftRow& draft, TRenderKind kind)
{
    // Without stored XML no viewer opens, but the mark of printing is still brought up to date.
    if (const QByteArray xml = StoredXml(ebEFatura, draft.Key); !xml.isEmpty())
        ShowEDocument(this, {.xml = xml, .kind = kind, .documentKey = draft.Key, .draft = true});
    MarkPrinted(draft, IsEInvoicePrinted(draft.Key));
}

// A draft made by sending an envelope again is the only trace of it: an administrator may delete it.
void TDraftListForm::DeleteEnveloped(const TDraftRows& drafts, QChar kindCode, bool bothWaybillKinds)
{
    std::vector<TEfatKeyData> keys;
    QString sentAgain;
    for (const TDraftRow& draft : drafts) {
        // With API tables the draft's own number also serves as the official one.
        keys.push_back({.Fatirs_No = draft.Number,
            .GibFatirs_no = Params.ApiAratabloMu ? draft.Number : draft.OfficialNumber,
            .EfatInckeyno = draft.Key,
            .IsApi = Params.ApiAratabloMu});
        if (IsResendDraft(draft.Key))
            sentAgain += "\n\r" + draft.Number;
    }
    const QString warning = "Zarfın Tekrar Gönderilmesi İşlemi ile Oluşmuş Taslak(lar) Bulunmaktadır!";
    // All drafts are looked at before any is deleted: one sent again among four keeps a user who
    // is no administrator from deleting the other three too. An administrator is asked once, with
    // all such numbers listed.
    if (!sentAgain.isEmpty() && !IsAdministrator()) {
        ShowMessageDialog(warning + ' ' + sentAgain, mkNotice);
        Abort();
    }
    if (!sentAgain.isEmpty() && ShowMessageDialog(warning + "Emin misiniz? " + sentAgain, mkYesNo) != mrYes)
        Abort();
    DeleteEDocumentDrafts(keys, kindCode, Params.EDocType == ebEIrsaliye, bothWaybillKinds);
}

void TDraftListForm::DeleteClick(TComponent*)
{
    NeedRight();
    const TDraftRows chosen = NeedChosen(*Taslaklar);
    if (!AskedYes(def.askDelete))
        return;
    // If Delete aborts, neither the reading nor the message of success follows.
    Delete(chosen);
    Refresh();
    ShowMessageDialog(InvoiceText(def.deleted), mkNotice);
}

void TDraftListForm::PrintClick(TComponent*)
{
    const TDraftRows chosen = Chosen(*Taslaklar);
    std::vector<TEDocToPrint> documents;
    for (const TDraftRow& draft : chosen)
        documents.push_back({.Key = draft.Key, .Number = draft.Number, .OwnNumber = draft.OfficialNumber});
    // The place given back is an index into documents, which was filled in the order of chosen, so
    // the same index finds the row to mark.
    PrintDrafts(Params.EDocType, documents, [&](size_t place) { MarkPrinted(chosen.at(place), true); });
}

void TDraftListForm::SendClick(TComponent*)
{
    NeedRight();
    const TDraftRows chosen = NeedChosen(*Taslaklar);
    if (AskSending())
        Send(chosen);
}

void TDraftListForm::Send(const TDraftRows& drafts)
{
    const bool together = IsEnvelopeBatchingOn() && Params.EDocType == ebEFatura && !IsDeclaredExport(Params);
    std::vector<std::pair<int, QStringList>> runs;  // by branch
    // Drafts of branches 1, 2 and 1 become two runs when sent together, the first with two
    // numbers; otherwise they become three runs of one number each. A run never mixes branches,
    // because the work enters one branch for each.
    for (const TDraftRow& draft : drafts) {
        const auto same = std::ranges::find(runs, draft.Branch, &std::pair<int, QStringList>::first);
        if (together && same != runs.end())
            same->second += draft.Number;
        else
            runs.push_back({draft.Branch, {draft.Number}});
    }
    EnvelopeLog->Lines.Clear();
    Start(drafts.size(), [this, runs] {
        for (const auto& [branch, numbers] : runs) {
            // Giving up is looked at between runs; a run that has begun is carried through.
            if (Run->GivenUp())
                return;
            const BranchScope inBranch(branch);
            SendInEnvelopes(numbers);
        }
    });
}

// In the worker
void TDraftListForm::SendInEnvelopes(const QStringList& numbers)
{
    TEnvelopeManager envelopes;
    // Leaves before a step is counted, so the progress stays behind for these drafts and the log
    // tells why.
    if (!envelopes.CheckEnvelopeDirectory())
        return Run->Tell(envelopes.EnvelopeMainDir() + ' ' + Msg(5371, "is no folder that can be written to."));
    const bool waybills = Params.EDocType == ebEIrsaliye;
    const auto tell = [this](const QString& line) { Run->Tell(line); };
    envelopes.OnPrepareEnvelopeError = envelopes.OnPrepareEnvelopeSuccess = envelopes.OnSendEnvelopeSuccess = tell;
    envelopes.ApiAraTablo = Params.ApiAratabloMu;
    envelopes.Ihracat = IsDeclaredExport(Params);
    envelopes.Irsaliye = waybills;
    // Without this setting no handler is set and the user is not asked. With it the question comes
    // from the worker, so the dialog goes through InForm and its answer returns in `alias`.
    if (GetCachedParamQuery(PRM_EFAT)->IsOn("ALIASSEC"))
        envelopes.OnGetAlias = [&](const QString& taxNumber, const QString& customer, const QString& delivery) {
            QString alias;
            Run->InForm([&] { alias = ChooseAlias(this, taxNumber, customer, delivery, waybills); });
            return alias;
        };
    envelopes.PrepareEnvelopes(numbers);
    envelopes.SendDocumentToplu();
    // The steps are counted only after the sending: five drafts sent together jump from 0/5 to
    // 5/5, while drafts in runs of their own advance one by one.
    for (qsizetype i = 0; i < numbers.size(); i++)
        Run->Step();
}
