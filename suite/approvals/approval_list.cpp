/*
 * Lists the approvals that wait for the session's user, shows the history of the focused one and
 * hands the user's decision to the workflow engine. Load fills the upper grid from the waiting
 * rows and their documents; a change of focus runs ShowHistory, which reads the steps of that
 * record from the database. Decide sends the focused row through DecideApproval and loads again,
 * after a success as after a warning. The grids are bound to Waiting and History, so a refill of
 * either is followed by ApplyChanges.
 */
#include "suite/approvals/approval_list.h"
#include "module/core/format/dates.h"
#include "module/core/plugins/services.h"
#include "module/core/rights/demand_right.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/ui/approval/document_exports.h"
#include "platform/system/suite_libraries.h"
#include "suite/approvals/waiting_documents.h"

GRID_FIELDS(TApprovalListRow, GRID_FIELD(ONAYNUMARASI, .msg = 33075, .width = 80),
    GRID_FIELD(Since, .msg = 33076, .width = 130), GRID_FIELD(Number, .msg = 1114, .width = 140),
    GRID_FIELD(Customer, .msg = 1122, .width = 260), GRID_FIELD(Amount, .msg = 961, .width = 110, .nds = ndstTutar),
    GRID_FIELD(PATHKODU, .msg = 33026, .width = 90), GRID_FIELD(Owner, .msg = 33098, .width = 120),
    GRID_FIELD(ILKACIKLAMA, .msg = 33077, .width = 760))
GRID_FIELDS(TApprovalHistoryRow, GRID_FIELD(User, .msg = -1318, .width = 120),
    GRID_FIELD(State, .msg = 33078, .width = 170), GRID_FIELD(Entered, .msg = 33076, .width = 130),
    GRID_FIELD(Left, .msg = 33079, .width = 130), GRID_FIELD(Closer, .msg = 33080, .width = 120),
    GRID_FIELD(Note, .msg = 33070, .width = 520))

bool DecideApproval(TWorkFlowTra row, TWFDurum decision, const QString& note)
{
    DemandRight({kWorkflowModule, 3}, poView);
    const int user = NeededSession().User();
    const auto his = WFObjProcess::WaitingRowsOf(user);
    // A row that waits for the user keeps its KULLANICINO, which may be that of somebody he stands
    // in for. Any other row gets the user's own number, so a number sent in by the caller does not
    // count.
    if (std::ranges::find(his, row.INCKEYNO, &TWorkFlowTra::INCKEYNO) == his.end())
        row.KULLANICINO = user;
    // The one who decides is recorded as himself, also where he acts as a deputy; the history
    // shows both names.
    row.KAPKULLANICINO = user;
    row.ACIKLAMA = note;
    const bool approved = WFObjProcess::ObjProcess(decision, row);
    if (approved)
        WFObjProcess::SendHeldBack(row);
    return approved;
}

static QString ApprovalStateText(QChar letter)
{
    // A letter outside Latin-1 becomes 0 here and ends in the default, an empty text.
    switch (letter.toLatin1()) {
    case WFDurumLetter(wfDBeklemede): return Msg(-4275, "Waiting");
    case WFDurumLetter(wfDOnaylanmis):
    case WFDurumLetter(wfDImzaliOnay): return Msg(33061, "Approved");
    case WFDurumLetter(wfDRed): return Msg(33062, "Refused");
    case WFDurumLetter(wfDDelayed): return Msg(33081, "Overdue, passed on");
    case WFDurumLetter(wfDSilindi): return Msg(33082, "Deleted");
    case WFDurumLetter(wfPathTreeChanged): return Msg(33083, "Path changed, sent back");
    default: return {};
    }
}

TOnayListesiFrm::TOnayListesiFrm(TComponent* owner)
    : TFormChild(owner, "OnayListesiFrm", {.tag = 33084, .width = 1320, .height = 600, .catalogue = 1})
{
    btnKapat->Cancel = true;
    pnlAlt->SetHeight(330);
    grdBekleyen->BindToList(Waiting);
    grdGecmis->BindToList(History);
    // Since holds formatted text, which would otherwise sort by its characters and not by time.
    grdBekleyen->GetColumnByPropName("Since")->SortAs = saDate;
    grdBekleyen->OnFocusedChanged = Method(this, &TOnayListesiFrm::ShowHistory);
    // Comes last, since it fills both grids and they must be bound by then.
    Load();
}

void TOnayListesiFrm::Load()
{
    const int place = grdBekleyen->FocusedRow();
    const int user = NeededSession().User();
    const std::vector<TWaitingApproval> rows = WFObjProcess::WaitingRowsOf(user);
    const QHash<int, TWaitingDocument> documents = WaitingDocuments(user);
    Waiting.clear();
    for (const TWaitingApproval& row : rows) {
        // An approval without a document gets a default entry: empty texts and an amount of 0.
        const TWaitingDocument document = documents.value(row.ONAYNUMARASI);
        Waiting.push_back(
            std::make_unique<TApprovalListRow>(row, DateTimeText(row.GIRISZAMANI), document.Number, document.Customer,
                document.Amount, row.KULLANICINO == user ? QString() : GetWorkflowUserName(row.KULLANICINO)));
    }
    grdBekleyen->ApplyChanges();
    // Keeps the user's place in the list. If the last of five rows is gone, place 4 becomes 3; an
    // empty list gives 0.
    grdBekleyen->FocusRow(std::max(std::min(place, grdBekleyen->View().RowCount() - 1), 0));
    // Called outright, since another record may have moved into the same row number.
    ShowHistory(nullptr);
}

void TOnayListesiFrm::ShowHistory(TComponent*)
{
    // The record is an index into Waiting, unlike the focused row, which is a place in the view as
    // it is sorted.
    const int record = grdBekleyen->FocusedRecord();
    const bool any = record >= 0 && size_t(record) < Waiting.size();
    for (TKorBitButton* button : {btnAc.get(), btnOnayla.get(), btnReddet.get()})
        button->SetEnabled(any);
    History.clear();
    if (any) {
        // Newest step first. Min in the inner selects yields one name at most, so a user number
        // found twice cannot break the query.
        const CachedRows rows(Database().run(Sql(
            "Select W.*, (Select Min(KULLANICI_ISIM) From TBLKULLANP Where KULLANICI_NO = W.KULLANICINO) As BEKLEYEN,"
            " (Select Min(KULLANICI_ISIM) From TBLKULLANP Where KULLANICI_NO = W.KAPKULLANICINO) As KAPATAN"
            " From WORKFLOWTRA W Where W.ONAYNUMARASI = %1 Order By W.INCKEYNO Desc",
            Chosen().ONAYNUMARASI)
                                                 .toStdString()));
        for (int i = 0; i < rows.RowCount(); i++) {
            const QChar state = rows.Flag("DURUMU", ' ', i);
            const bool closed = state != WFDurumLetter(wfDBeklemede);  // one that waits repeats the step before it
            History.push_back(std::make_unique<TApprovalHistoryRow>(rows.Text("BEKLEYEN", i), ApprovalStateText(state),
                DateTimeText(rows.Date("GIRISZAMANI", i)),
                closed ? DateTimeText(rows.Date("CIKISZAMANI", i)) : QString(), rows.Text("KAPATAN", i),
                closed ? rows.Text("ACIKLAMA", i) : QString()));
        }
    }
    grdGecmis->ApplyChanges();
}

const TApprovalListRow& TOnayListesiFrm::Chosen() const
{
    const int record = grdBekleyen->FocusedRecord();
    if (record < 0)
        RaiseWarning(Msg(33063, "Choose a row first."));
    // The reference points into Waiting and ends with the next Load.
    return *Waiting.at(size_t(record));
}

void TOnayListesiFrm::Decide(TWFDurum decision)
{
    try {
        // The row goes in by value, cut down to its TWorkFlowTra part, so clearing the list later
        // does not touch it.
        DecideApproval(Chosen(), decision, Aciklama->Text().trimmed());
    } catch (const EKorvanWarning&) {  // the row may be gone or changed
        // The list is brought up to date before the warning travels on. The note stays in its
        // field for another try.
        Load();
        throw;
    }
    Aciklama->SetText({});
    Load();
    FocusLater(grdBekleyen);  // one more Enter on the button would decide the next one
}

void TOnayListesiFrm::btnAcClick(TComponent*)
{
    const auto show = GetModuleDLLProc<approval_documents::OnayBelgesiGoster>(
        approval_documents::Library, "OnayBelgesiGoster");
    // Without the library's function Chosen is not even asked. With it, a double click on an empty
    // grid ends in the warning of Chosen.
    if (!show || !show(NeededSession(), Chosen().ONAYNUMARASI))
        RaiseWarning(Msg(33085, "This record cannot be opened from here"));
}
