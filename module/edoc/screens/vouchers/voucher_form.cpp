/*
 * Turns a received e-invoice into a general voucher that the user completes in a modal window.
 * EFaturadanDekontOlustur refuses invoices that are booked or date-locked and then opens the form,
 * which fills lines from the proposal. From then on lines is the voucher's content: the exit
 * handlers of the header copy their values into it, rows are added and deleted there, and
 * ShowLines brings the grid up to date. Saving hands a copy to DekontKaydet, and the window closes
 * only if that succeeds.
 */
#include "module/edoc/screens/vouchers/voucher_form.h"
#include "module/banking/rules/vouchers/voucher_numbers.h"
#include "module/banking/rules/vouchers/voucher_texts.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/core/settings/param_rows.h"
#include "module/edoc/engine/records/rows.h"
#include "module/edoc/screens/vouchers/voucher_codes.h"
#include "module/invoice/document/links/booked.h"
#include "module/invoice/document/numbers/edocument_numbers.h"
#include "module/ui/definitions/typed_fields.h"
#include "module/ui/framework/modal.h"
#include "module/ui/links/label_link.h"
#include "platform/base/errors.h"
#include "platform/ui/loss_question.h"

// Leaves out FT and SM, which SeriExit also refuses when they are typed.
const TPickerDef TFrmEFaturaDekont::VoucherSeries{
    "DEKSERI", {{"SERI_NO", "#2390"}, {"ACIKLAMA", "#731"}}, "#2390", "SERI_NO Not In ('FT', 'SM')"};
const TPickerDef TFrmEFaturaDekont::Projects{
    "PROJE", {{"PROJE_KODU", "#1588"}, {"PROJE_ACIKLAMA", "#731"}}, "#1588", "TUR='M'"};
const TPickerDef TFrmEFaturaDekont::Salespeople{
    "CARIPLASIYER", {{"PLASIYER_KODU", "#2949"}, {"PLASIYER_ACIKLAMA", "#731"}}, "#2949"};
const TPickerDef TFrmEFaturaDekont::ExportReferences{"EXPORTREFNOREHBER", {{"EXPORTREFNO", "#4323"}}, "#4323"};
const TPickerDef TFrmEFaturaDekont::ExpenseTypes{"IHRMASRAFTIP",
    {{"KOD", "Kod"}, {"MUH_KOD", "Muhasebe Kodu"}, {"GRUP", "Grup Kodu"}, {"ACIKLAMA", "Açıklama"}},
    "Masraf Tipi Rehberi"};

// Switches a field and its picker button together. The name must be that of a component with the
// same owner as the field, because the result of the search is used unchecked.
static void Offer(TKorEdit& field, const char* picker, bool on)
{
    field.SetEnabled(on);
    static_cast<TControl*>(field.Owner()->FindComponent(picker))->SetEnabled(on);
}

// Finds the document by envelope and official number, for a proposal that brings no key.
static int KeyOfReceived(const TDekontFaturasi& invoice)
{
    return edoc::Read("select inckeyno from efatura where zarfid = $1 and gib_fatirs_no = $2 and ftirsip in ('2', '4')",
        {invoice.ZarfId, invoice.GibNo})
        .Integer("inckeyno");
}

TFrmEFaturaDekont::TFrmEFaturaDekont(TComponent* owner, const TDekontFaturasi& source)
    : TKorForm(owner, "FrmEFaturaDekont", {.width = 1340, .height = 620, .catalogue = 1}), invoice(source),
      decimals(GetNDSVal({11, 2}))
{
    SetCaption(Msg(4598, "General voucher from an e-invoice") + " - " + invoice.GibNo);
    Position = poMainFormCenter;
    OrtakIslemTipi = "VR";
    SetUpHeader();
    SetUpGrid();
    Propose();
    new TTypedFields(*this);
}

void TFrmEFaturaDekont::SetUpHeader()
{
    SeriAciklama->SetEnabled(false);
    Seri->SetCharCase(ecUpperCase);
    Tarih->SetEditMask(GetDateEditMask());
    cbExportIslemTipi->SetStyle(csDropDownList);
    // Types count from 1 and list positions from 0, so cbExportIslemTipiExit adds 1 to the
    // position.
    for (int type = 1; type <= ExportExpenseCount; type++)
        cbExportIslemTipi->Items.Add(ExportExpenseName(type));
    cbExportIslemTipi->SetItemIndex(0);
    const TBasisClass& session = NeededSession();
    Offer(*proje1, "ProjeRhb", session.State().ProjeUygulamasiVar == 'E');
    Offer(*plasiyer1, "PlasiyerRhb", session.Company().PlasiyerVar == 'E');
    Offer(*MarafKod, "MasrafRhb", false);
    for (const auto& [field, program, control] :
        {std::tuple{Seri.get(), TProgramNo{11, 1}, "grup_kod"}, {proje1.get(), {12, 234}, "PROJE_KODU"},
            {plasiyer1.get(), {5, 6}, "grup_kod"}, {MarafKod.get(), {48, 10}, "KOD"}})
        LinkLabelOf(*field, program, control);
}

// Takes the proposal over into the form's own fields. The customer's due days are read first
// because the proposal needs them.
void TFrmEFaturaDekont::Propose()
{
    const int dueDays =
        edoc::Read("select vade_gunu from casabit where cari_kod = $1", {invoice.CariKodu}).Integer("vade_gunu");
    TVoucherProposal proposal = EFaturadanSatirlariOlustur(invoice.MasKey, dueDays);
    eFaturaKey = proposal.EFaturaKey ? proposal.EFaturaKey : KeyOfReceived(invoice);
    dovizTipi = proposal.DovizTipi;
    lines = std::move(proposal.Lines);
    // There is at least one line at all times, here as after a deletion; MasrafSatiriEkle relies
    // on it when it takes the last one.
    if (lines.empty())
        lines.emplace_back();
    Tarih->SetDate(proposal.Tarih);
    ShowLines();
}

void TFrmEFaturaDekont::ForEachLine(const std::function<void(TFaturaDekoTraItem&)>& change)
{
    std::ranges::for_each(lines, change);
    ShowLines();
}

// ---- The header: what is entered there goes into every line

// Vouchers of one series for exports and one for imports may name the type of expense that they pay.
static bool IsExpenseSeries(const QString& series)
{
    return !series.isEmpty()
        && std::ranges::any_of(
            std::initializer_list<TKorModulPrm>{PRM_DISTICARET_IHR, PRM_DISTICARET_ITH}, [&](TKorModulPrm trade) {
                return GetCachedParamQuery(trade)->Text("MASRAF_DEKONT_SERI").trimmed().toUpper() == series;
            });
}

void TFrmEFaturaDekont::SeriExit(TComponent*)
{
    const QString series = Seri->Text().trimmed().toUpper();
    // Without a usable series the focus goes back to the field, so the user cannot get past it.
    if (series.isEmpty() || series == "FT" || series == "SM")
        return void(Seri->SetFocus());
    Offer(*MarafKod, "MasrafRhb", IsExpenseSeries(series));
    const CachedRows known = edoc::Read("select aciklama from dekseri where seri_no = $1", {series});
    if (!known.Found())
        return void(Seri->SetFocus());
    SeriAciklama->SetText(known.Text("aciklama"));
    // The text below goes into all lines, so it is written only for a new entry. Passing through
    // the field again leaves texts alone that were changed line by line.
    if (!passed.IsNew(*Seri))
        return;
    // For example GD/1/ORF0000000000001. The number is only the next one at this moment; the one
    // finally given is what DekontKaydet returns.
    const QString text = series + '/' + QString::number(GetSonrakiDekontNo(series)) + '/' + invoice.GibNo;
    ForEachLine([&](TFaturaDekoTraItem& line) { line.ACIKLAMA1 = text; });
}

void TFrmEFaturaDekont::proje1Exit(TComponent*)
{
    const QString project = proje1->Text().trimmed();
    if (!project.isEmpty() && !IsVoucherCode(TVoucherCode::Project, project))
        return void(proje1->SetFocus());
    if (passed.IsNew(*proje1))
        ForEachLine([&](TFaturaDekoTraItem& line) { line.PROJE_KODU = project; });
}

void TFrmEFaturaDekont::plasiyer1Exit(TComponent*)
{
    const QString salesperson = plasiyer1->Text().trimmed();
    if (!salesperson.isEmpty() && !IsVoucherCode(TVoucherCode::Salesperson, salesperson))
        return void(plasiyer1->SetFocus());
    if (passed.IsNew(*plasiyer1))
        ForEachLine([&](TFaturaDekoTraItem& line) { line.PLASIYER = salesperson; });
}

void TFrmEFaturaDekont::txtExportRefNoExit(TComponent*)
{
    const QString reference = txtExportRefNo->Text().trimmed();
    // Asked again here, because both the series and the reference decide: an empty reference
    // closes the field that SeriExit may have opened.
    Offer(*MarafKod, "MasrafRhb", !reference.isEmpty() && IsExpenseSeries(Seri->Text().trimmed().toUpper()));
    if (passed.IsNew(*txtExportRefNo))
        ForEachLine([&](TFaturaDekoTraItem& line) { line.EXPORTREFNO = reference; });
}

void TFrmEFaturaDekont::cbExportIslemTipiExit(TComponent*)
{
    if (passed.IsNew(*cbExportIslemTipi))
        ForEachLine([&](TFaturaDekoTraItem& line) { line.EXEXPENSETYPE = cbExportIslemTipi->ItemIndex() + 1; });
}

// Leaving the field with a known, new code adds a line with the account of that expense type. An
// empty code adds none, and an unknown one holds the user.
void TFrmEFaturaDekont::MarafKodExit(TComponent*)
{
    const QString code = MarafKod->Text().trimmed();
    if (code.isEmpty())
        return passed.Know(*MarafKod);
    const CachedRows type = edoc::Read("select muh_kod from ihrmasraftip where kod = $1", {code});
    if (!type.Found())
        MarafKod->SetFocus();
    else if (passed.IsNew(*MarafKod))
        MasrafSatiriEkle(type.Text("muh_kod"));
}

// ---- Lines that come and go

void TFrmEFaturaDekont::MasrafSatiriEkle(const QString& account)
{
    // A copy and not a reference, because emplace_back may move the lines to new memory.
    const TFaturaDekoTraItem above = lines.back();
    TFaturaDekoTraItem& line = lines.emplace_back();
    line.FISNO = above.FISNO;
    line.C_M = "M";
    line.KOD = account;
    line.HesapAdi = LineAccountName(line).value_or(QString());
    line.B_A = "B";
    line.DOVTL = "T";
    line.ACIKLAMA1 = above.ACIKLAMA1;
    line.PROJE_KODU = above.PROJE_KODU;
    line.PLASIYER = above.PLASIYER;
    line.EXPORTREFNO = above.EXPORTREFNO;
    line.EXEXPENSETYPE = above.EXEXPENSETYPE;
    line.REFERANS = above.REFERANS;
    // Counts from 1 like the grid's rows; 0 means that there is no expense line.
    masrafSatiri = int(lines.size());
    ShowLines();
}

void TFrmEFaturaDekont::btnSatirEkleClick(TComponent*)
{
    // Closes the cell that is being edited before lines changes, so that its entry does not meet
    // shifted rows.
    ncgDekont->ClearActiveControl();
    lines.emplace_back().B_A = "A";  // as one without a side counts
    ShowLines();
}

void TFrmEFaturaDekont::btnSatirSilClick(TComponent*)
{
    ncgDekont->ClearActiveControl();
    const int row = ncgDekont->Row();
    if (ShowMessageDialog(Msg(4607, "Delete the line"), mkYesNoLoss) != mrYes)
        return;
    lines.erase(lines.begin() + row - 1);
    // Keeps masrafSatiri on the same line: if it is 4 and row 2 goes, it becomes 3; if row 4
    // itself goes, it becomes 0 and no expense is saved.
    if (row == masrafSatiri)
        masrafSatiri = 0;
    else if (row < masrafSatiri)
        masrafSatiri--;
    if (lines.empty())
        lines.emplace_back();
    ShowLines();
}

// ---- Saving

static QString CustomerOf(const std::vector<TFaturaDekoTraItem>& lines)
{
    const auto customer = std::ranges::find(lines, "C", &TFaturaDekoTraItem::C_M);
    return customer == lines.end() ? QString() : customer->KOD;
}

// F5 alone saves; with Shift or another modifier it goes to the base class. The key is set to 0 so
// that nobody handles it a second time.
void TFrmEFaturaDekont::KeyDown(uint16_t& key, unsigned shift)
{
    if (key != VK_F5 || shift)
        return TKorForm::KeyDown(key, shift);
    key = 0;
    btnKaydet->Click();
}

// The button takes no focus, so the field that is typed into is left here: it may hold the user, or add a line whose
// amount he has yet to enter.
bool TFrmEFaturaDekont::LeaveField()
{
    const size_t lineCount = lines.size();
    ncgDekont->ClearActiveControl();
    // A cell editor that is still open has refused its entry. Taking the focus to the grid runs
    // the exit handler of a header field, and MarafKodExit may add a line there, which the count
    // reveals.
    return !ncgDekont->ActiveControl() && FocusControl(ncgDekont) && lines.size() == lineCount;
}

void TFrmEFaturaDekont::btnKaydetClick(TComponent*)
{
    // Enabled is asked after the field is left, because the entry just taken over may have put the
    // sides out of balance.
    if (!LeaveField() || !btnKaydet->Enabled())
        return;
    if (!Tarih->Date().isValid())
        return FocusLater(Tarih);
    if (const auto open = std::ranges::find(lines, QString(), &TFaturaDekoTraItem::KOD); open != lines.end())
        ncgDekont->MoveTo(cHesapKodu, int(open - lines.begin()) + 1);  // the check will ask for this account
    const QString posted = PostedByTransport({invoice.GibNo}, CustomerOf(lines));
    if (!posted.isEmpty() && ShowMessageDialog(posted + "\r\n" + Msg(1777, "Go on?"), mkYesNoLoss) != mrYes)
        return;
    // The voucher gets its own copy of the lines, and the date is set only there. The lines in the
    // window stay as they are if the booking is refused.
    TEFaturaDekont voucher{eFaturaKey, Seri->Text().trimmed(), CustomerOf(lines), dovizTipi, lines, {}};
    for (TFaturaDekoTraItem& line : voucher.Lines)
        line.TARIH = Tarih->Date();
    // Needs both a code and a line that still exists. The row is turned into an index from 0, so
    // row 3 becomes 2.
    if (const QString expense = MarafKod->Text().trimmed(); !expense.isEmpty() && masrafSatiri)
        voucher.Expense = {expense, txtExportRefNo->Text().trimmed(), size_t(masrafSatiri - 1)};
    // A refusal leaves here as an exception, so ModalResult is not set and the user can correct
    // the lines and save again.
    const int number = DekontKaydet(std::move(voucher));
    ShowMessageDialog(QString::number(number) + ' ' + Msg(4606, "is the number of the new voucher"), mkNotice);
    ModalResult = mrOk;
}

// Returns true only if a voucher was saved; closing the window in another way gives false.
bool EFaturadanDekontOlustur(TComponent* owner, const TDekontFaturasi& invoice)
{
    const CachedRows received = edoc::Read(
        "select e.fatirs_no, m.tarih from efatura e left join tblefatmas m on m.inckeyno = $3"
        " where e.ftirsip in ('2', '4') and e.gib_fatirs_no = $1 and e.zarfid = $2",
        {invoice.GibNo, invoice.ZarfId, invoice.MasKey});
    // An invoice that is not found gets the same message as one that is booked, only without a
    // number at its end. Somebody may still book the invoice while the window is open;
    // DekontKaydet refuses that case.
    if (!received.Found() || !received.Text("fatirs_no").isEmpty())
        RaiseWarning(Msg(31722, "The e-invoice stands for a document already") + ' ' + received.Text("fatirs_no"));
    // Checks the invoice's own date, before the user has put any work into the window.
    if (const Verdict right = CheckDateLockForDate({11, 2}, poRecord, received.Date("tarih")); !right)
        RaiseWarning(right.reason);
    // Stays in force until the modal window has closed, so the saving runs under this program as
    // well.
    const ProgramScope program(1, 90);
    return ShowModalForm<TFrmEFaturaDekont>(owner, invoice) == mrOk;
}
