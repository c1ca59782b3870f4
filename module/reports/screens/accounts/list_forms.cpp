/*
 * Runs two document audits, a cost centre report and a list of documents. The first three read
 * their options on the click and hand a report object to TRaporThread::Start; the object supplies
 * the statement and the columns, and the audits also decide which lines a record yields. The
 * document list starts no report: it checks that its statement finds something and then loads it
 * into a grid on the form, where a double click opens the document.
 */
#include "module/reports/screens/accounts/list_forms.h"
#include "module/core/settings/param_rows.h"
#include "module/invoice/document/form_helpers.h"
#include "module/reports/engine/accounts/audits.h"
#include "module/reports/engine/report_query.h"
#include "module/reports/screens/module_report.h"
#include "module/ui/reports/prequery/clauses.h"

namespace {
// Serves both audits. The flag withLedger chooses the statement, the columns and how many lines a
// record may give, so a change to one of these has to be checked for both values.
class TDenetimRaporu : public TFaturaRaporThread {
public:
    TDenetimRaporu(TRaporForm& form, bool branches, bool ledger)
        : TFaturaRaporThread(form), allBranches(branches), withLedger(ledger)
    {}
private:
    QString Statement() const override { return AuditStatement(RapFrm.Data, allBranches, withLedger); }
    void DeclareColumns() override;
    void WriteRecord() override;
    QString KindName() const;
    const bool allBranches, withLedger;
    // Carries the result from WriteRecord to the column functions, so it must be set before
    // WriteLine. Without the ledger only the fault is filled in; no column shows the total then.
    TAuditFinding finding{};
};

// Kinds 8 and 9 depend on the mark in YEDEK as well: 8 with D gives text 1582, 8 with X gives
// 1177, and other marks give 1754. The remaining kinds go through the table, and one that it
// lacks, such as 5, prints as its code.
QString TDenetimRaporu::KindName() const
{
    const QString kind = Field("FTIRSIP").AsString(), mark = Field("YEDEK").AsString();
    if (kind == u"8")
        return InvoiceText(mark == u"D" ? 1582 : mark == u"X" ? 1177 : 1754);
    if (kind == u"9")
        return InvoiceText(mark == u"X" ? 1176 : 1754);
    static const QHash<QString, int> names{{"1", 18}, {"2", 20}, {"3", 22}, {"4", 24}, {"6", 30}, {"7", 32}};
    return names.contains(kind) ? InvoiceText(names[kind]) : kind;
}

// The date stands before the customer in the ledger audit and after it in the other.
void TDenetimRaporu::DeclareColumns()
{
    TextColumn(Msg(1257, "Kind of document"), [this] { return KindName(); });
    TextColumn(Msg(1114, "Document no"), TextOf("FATIRS_NO"), DocumentLink());
    if (withLedger)
        TextColumn(Msg(503, "Date"), DateOf("TARIH"));
    TextColumn(Msg(943, "Customer code"), TextOf("CARI_KODU"), CardLink(ActCasabit, "CARI_KODU"));
    if (withLedger) {
        NumberColumn(Msg(820, "Gross amount"), ndstTutar, NumberOf("BRUTTUTAR"));
        NumberColumn(Msg(824, "Total"), ndstTutar, [this] { return finding.total; });
    } else
        TextColumn(Msg(503, "Date"), DateOf("TARIH"));
    // The number of the fault is the index into these four texts, so their order has to follow
    // TAuditFault, and a new fault needs a text here.
    TextColumn(Msg(1197, "Disagrees with"), [this] {
        return InvoiceText(std::array{109, 111, 1196, 123}[size_t(finding.fault)]);
    });
}

void TDenetimRaporu::WriteRecord()
{
    // Without the ledger each fault gets its own line, so a document with two faults appears
    // twice. With the ledger a document gets one line at most, for its first fault. A record
    // without faults writes nothing.
    if (!withLedger)
        for (const TAuditFault fault : StockAndCustomerFaults(*StQuery)) {
            finding.fault = fault;
            WriteLine();
        }
    else if (const auto first = FirstAuditFault(*StQuery)) {
        finding = *first;
        WriteLine();
    }
}

// An empty code makes the first condition true and so selects every cost centre. The form uses the
// same statement to see whether there is anything to report.
QString CostCentreStatement(const QString& code)
{
    return Sql("SELECT * FROM MASRAF WHERE %1 = '' OR MKOD = %1 ORDER BY MKOD", code);
}

class TMasrafRaporu : public TFaturaRaporThread {
public:
    TMasrafRaporu(TRaporForm& form, const QString& wanted) : TFaturaRaporThread(form), code(wanted) {}
private:
    QString Statement() const override { return CostCentreStatement(code); }
    void DeclareColumns() override
    {
        TextColumn(Msg(1171, "Cost centre"), TextOf("MKOD"), CardLink(ActMasrafMer, "MKOD"));
        TextColumn(Msg(1173, "Ledger account"), TextOf("MUHKOD"), CardLink(ActMuplan, "MUHKOD"));
        TextColumn(Msg(1172, "Description"), TextOf("ACIKLAMA"));
        TextColumn(Msg(1461, "Sales account"), TextOf("SATMUHKOD"), CardLink(ActMuplan, "SATMUHKOD"));
    }
    // A copy of its own, so that typing in the form after the start does not alter the statement.
    const QString code;
};
}

// Of these four pages only the given one stays visible. The print page is not among them, so
// passing that one hides all four.
void TOnePageReportForm::OpenOn(TTabSheet* page)
{
    for (TTabSheet* other : {&*GenelKisit0, &*TabSheet1, &*KisitTabSheet, &*SiralamaTabSheet})
        other->SetTabVisible(other == page);
    OnSorguPCont->SetActivePage(page);
}

// --- audits

TFatura_Denetimi::TFatura_Denetimi(TComponent* owner)
    : TOnePageReportForm(owner, "Fatura_Denetimi", 28002, "669FE431-9A72-4E74-A7A4-0263901054E1", fsNone)
{}

void TFatura_Denetimi::FormCreate(TComponent* sender)
{
    TOnePageReportForm::FormCreate(sender);
    // This audit has no options besides those of the print page, so all the others are hidden.
    OpenOn(PrintTabSheet);
}

void TFatura_Denetimi::RaporBtn1Click(TComponent*)
{
    // The last argument asks for the audit with the ledger, which shows amounts and one fault per
    // document.
    TRaporThread::Start(std::make_unique<TDenetimRaporu>(NewRaporForm(), chk_subeler_dahil->Checked(), true));
}

TFat_Irs_Stok_Cari_kontrol::TFat_Irs_Stok_Cari_kontrol(TComponent* owner)
    : TOnePageReportForm(owner, "Fat_Irs_Stok_Cari_kontrol", 172, "EC3BA7A9-4170-485C-9B1E-D97ECF535033", fsInvoices)
{
    OfferCustomerFields();
}

void TFat_Irs_Stok_Cari_kontrol::FormCreate(TComponent* sender)
{
    TOnePageReportForm::FormCreate(sender);
    OpenOn(KisitTabSheet);
    StatusBarInfo->SetSimpleText(Msg(1195, "Only documents"));
    StatusBarInfo->SetSimplePanel(true);
    StatusBarInfo->SetVisible(true);
}

void TFat_Irs_Stok_Cari_kontrol::RaporBtn1Click(TComponent*)
{
    // Without the ledger: stock and customer faults, with a line for each.
    TRaporThread::Start(std::make_unique<TDenetimRaporu>(NewRaporForm(), chk_subeler_dahil->Checked(), false));
}

// --- cost centres

const TPickerDef TMasrMerk_Tanim_Form::CostCentres{"MASRAF", {{"MKOD", "#1171"}, {"MUHKOD", "#1173"}}, "#9729"};

TMasrMerk_Tanim_Form::TMasrMerk_Tanim_Form(TComponent* owner)
    : TOnePageReportForm(owner, "MasrMerk_Tanim_Form", 105, "D1D36689-B059-4E18-B841-9773EBF3996D", fsNone)
{}

void TMasrMerk_Tanim_Form::FormCreate(TComponent* sender)
{
    TOnePageReportForm::FormCreate(sender);
    OpenOn(TabSheet1);
}

// Looks for a row before the report starts, so that a mistyped code brings a message and not an
// empty report. An empty code passes as long as there is any cost centre.
void TMasrMerk_Tanim_Form::RaporBtn1Click(TComponent*)
{
    const QString code = Masraf_kodu->Text().trimmed();
    if (TXQuery().RecSQL(CostCentreStatement(code))) {
        TRaporThread::Start(std::make_unique<TMasrafRaporu>(NewRaporForm(), code));
        return;
    }
    ShowMessageDialog(Msg(1185, "There is no such cost centre."), mkWarning);
    // The page has to be in front before its field can take the focus.
    OnSorguPCont->SetActivePage(TabSheet1);
    FocusLater(Masraf_kodu);
}

// --- monitoring list

const TPickerDef TFatura_irsaliye_izleme::Depots{"STOKDP", {{"DEPO_KODU", "#1590"}, {"DEPO_ISMI", "#731"}}, "#4407",
    "SUBE_KODU IN (SELECT SUBE_KODU FROM RAPORSUBELER)"};

TFatura_irsaliye_izleme::TFatura_irsaliye_izleme(TComponent* owner)
    : TFaturaRap_OnSorguForm(owner, "Fatura_irsaliye_izleme", 28003, "0B480B98-BF69-4F73-8F7C-7E3DC90BED0C", fsInvoices)
{
    RangesFollowFirst = true;
    OfferDocumentFields();
    chk_ResmiBelgeGosterilsin->SetVisible(false);
    RaporBtn1->SetPopupMenu(nullptr);  // a list runs for who looks at it
    FaturaListesi->RowSelect = true;
    FaturaListesi->RemoveWildCharFromQuery = FaturaListesi->CustomColumnsEnabled = false;
    // Statement selects the columns of FATANA and nothing else, so each field named here has to be
    // one of them.
    for (const auto& [title, field, width] : {std::tuple{1142, "FATIRS_NO", 140}, {-5229, "GIB_FATIRS_NO", 160},
             {503, "TARIH", 90}, {943, "CARI_KODU", 110}, {2904, "CARI_ISIM", 240}})
        FaturaListesi->AddColumn(InvoiceText(title), width).DataField = field;
    TStrColumn& total = FaturaListesi->AddColumn(Msg(824, "Total"), 120, taRightJustify);
    total.DataField = "GENELTOPLAM";
    total.NDSType = ndstTutar;
}

void TFatura_irsaliye_izleme::FormCreate(TComponent* sender)
{
    TFaturaRap_OnSorguForm::FormCreate(sender);
    PrintTabSheet->SetTabVisible(false);
    TabSheet1->SetCaption(Msg(1464, "Documents"));
    StatusBarInfo->SetSimplePanel(true);
    StatusBarInfo->SetVisible(true);
    // Called by hand so that the depot fields and the box for free exports fit the kind that is
    // chosen at the start.
    xBelgeTipiChange(nullptr);
}

void TFatura_irsaliye_izleme::xBelgeTipiChange(TComponent*)
{
    // Sales and purchases alternate in the list: 0 and 2 are sales, 1 and 3 are purchases. The
    // depot fields follow the setting of that side.
    const bool sales = xBelgeTipi->ItemIndex() % 2 == 0;
    const bool oneDepot = GetCachedParamQuery(sales ? PRM_SFATURA : PRM_AFATURA)->IsOn("SATIS_DEPO_KODU");
    // The controls are found by name, and the result is used at once, so renaming one in the
    // header means renaming it here.
    for (const char* part : {"TOPLUDEPOKODU__1", "TOPLUDEPOKODU__2", "topludeporehbtn__1", "topludeporehbtn__2"})
        static_cast<TControl*>(FindComponent(part))->SetEnabled(oneDepot);
    // Open only for the first two kinds, and only from the sixth entry of Tipi on.
    chkBedelsiz->SetEnabled(xBelgeTipi->ItemIndex() <= 1 && Tipi->ItemIndex() >= 5);
    // Statement asks whether the box is checked, not whether it is enabled, so a mark left behind
    // would go on restricting the list.
    if (!chkBedelsiz->Enabled())
        chkBedelsiz->SetChecked(false);
}

QString TFatura_irsaliye_izleme::Statement()
{
    // A disabled field counts as empty, so a depot typed earlier does not restrict a kind that has
    // no use for it. Only text that is there is turned into an integer value.
    const auto depot = [](const TKorEdit& edit) {
        const QString typed = edit.Enabled() ? edit.Text().trimmed() : QString();
        return typed.isEmpty() ? typed : RestrictionValue(ftInteger, typed);
    };
    KolayKisitlar();
    TReportQuery query(Data, "SELECT FATANA.* FROM FATANA", "FATANA");
    query.Of(Secenekler()).Between("FATANA.TOPDEPO", depot(*TOPLUDEPOKODU__1), depot(*TOPLUDEPOKODU__2));
    if (chkBedelsiz->Checked())
        query.WithoutFreeExports();
    return query.Text("FATANA.FATIRS_NO, FATANA.CARI_KODU");
}

void TFatura_irsaliye_izleme::RaporBtn1Click(TComponent*)
{
    // Built once, so that the check and the grid ask for the same documents.
    const QString statement = Statement();
    if (!TXQuery().RecSQL(Sql("select 1 where exists (%1)", SqlPiece{statement})))  // the last list stays
        return StatusBarInfo->SetSimpleText(Msg(28004, "No document fits"));
    FaturaListesi->SQL.SetText(statement);
    FaturaListesi->RefreshColumnsNDSValues();
    FaturaListesi->Refresh();
    OnSorguPCont->SetActivePage(TabSheet1);
    FocusLater(FaturaListesi);
    ClearFilters();
    StatusBarInfo->SetSimpleText(Msg(1028, "Ready"));
}

void TFatura_irsaliye_izleme::FaturaListesiDblClick(TComponent*)
{
    TXQuery& rows = FaturaListesi->GridQuery();
    // Grid rows include the headings: with one fixed row, grid row 3 is record 2. A double click
    // on the heading gives -1 and is dropped by the test below.
    const int row = FaturaListesi->Row() - FaturaListesi->FixedRows();
    if (!FaturaListesi->Active() || row < 0 || row >= rows.RowCount())
        return;
    // Reads by field name from the query, as FTIRSIP and SUBE_KODU have no column in the grid.
    const auto text = [&](const char* field) { return rows.RowValue(row, FieldIndex(rows, field)).toString(); };
    FaturaDetayGoster(
        text("FTIRSIP"), text("FATIRS_NO"), text("CARI_KODU"), true, text("SUBE_KODU").toInt(), -1, nullptr);
}
