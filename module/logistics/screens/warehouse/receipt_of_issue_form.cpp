/*
 * Takes an issue slip, proposes a receipt from it and has the receipt made. numaraExit looks the
 * slip up, fills the other fields and notes the number in shown; the user may then change the
 * proposal. tamambtnClick goes on only if shown still matches the number entered, checks the
 * fields once more and hands them to MakeReceiptOfIssue. An empty shown means that there is
 * nothing to take in. The exit handlers merely send the focus back, while the button also tells
 * the reason.
 */
#include "module/logistics/screens/warehouse/receipt_of_issue_form.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/core/text/text.h"
#include "module/data/cards/official_number.h"
#include "module/data/dataset/xquery.h"
#include "module/dispatch/rules/settings.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/form/windows/error_list_form.h"
#include "module/logistics/engine/warehouse/receipt_of_issue.h"
#include "module/ui/links/label_link.h"
#include "platform/base/errors.h"
#include "platform/ui/questions.h"

// Lists the depots of the current branch, whatever their DEPO_KILITLE says; a locked one is turned
// down afterwards by DepotIsOpen.
const TPickerDef TAmbarGFisiOlusturma::Depots{
    "STOKDP", {{"DEPO_KODU", "#508"}, {"DEPO_ISMI", "#2789"}}, "#508", "SUBE_KODU = k_sube()"};

TAmbarGFisiOlusturma::TAmbarGFisiOlusturma(TComponent* owner)
    : TFormChild(owner, "AmbarGFisiOlusturma", {.tag = 1941, .border = bsDialog, .catalogue = 1})
{}

void TAmbarGFisiOlusturma::FormCreate(TComponent* sender)
{
    TFormChild::FormCreate(sender);
    numara->SetCharCase(ecUpperCase);
    AmbarG_No->SetCharCase(ecUpperCase);
    depo_kodu->TypeOfField = taInteger;
    Tarih__1->SetEditMask(GetDateEditMask());
    AmbarG_Tarih->SetEditMask(GetDateEditMask());
    // This date belongs to the issue slip and is only shown. The receipt gets the one in
    // AmbarG_Tarih, which starts out the same but can be changed.
    Tarih__1->SetReadOnly(true);
    Tarih__1->TabStop = false;
    Bord->SetSimplePanel(true);
    tamambtn->SetKorButtonType(kbtnOk);
    iptalbtn->SetKorButtonType(kbtnCancel);
    tamambtn->Default = iptalbtn->Cancel = true;
    LinkLabelOf(*numara, {1, 75}, "Numara");
    LinkLabelOf(*Proje_kodu, {12, 234}, "PROJE_KODU");
    LinkLabelOf(*depo_kodu, {4, 70}, "DEPO");
    // Only 'E' switches a field on. The loop finds the controls by their component names, so a
    // control renamed in the header must be renamed here too. tamambtnClick skips its check for a
    // field that is disabled here.
    const bool projects = NeededSession().State().ProjeUygulamasiVar == 'E',
               depots = NeededSession().Company().LocalDepo == 'E';
    // What the form's design has closed stays so.
    for (const auto& [part, used] : {std::pair("Proje_kodu", projects), std::pair("ProjeUstRehBtn", projects),
             std::pair("depo_kodu", depots), std::pair("DepoKodRehBtn", depots)})
        if (!used)
            static_cast<TControl*>(FindComponent(part))->SetEnabled(false);
}

void TAmbarGFisiOlusturma::RehberBtn1Click(TComponent*)
{
    const auto row = ShowTablePicker({.table = "TBLFATUIRS",
        .columns = {{"FATIRS_NO", "#1802"}, {"ACIKLAMA", "#731"}, {"TARIH", "#503"}, {"CARI_KODU", "#943"}},
        .restriction = {IssueSlips(), {}},
        .caption = Msg(1047, "Document picker")});
    if (!row)
        return;
    // Setting the text is not the same as leaving the field, so the exit handler is called by hand
    // to bring up the goods at once. A key of 123 is filled up with zeros to 15 characters.
    numara->SetText(PadLeftChar(row->Key(), 15, '0'));
    numaraExit(numara);
}

void TAmbarGFisiOlusturma::numaraExit(TComponent*)
{
    if (Leaving())
        return;
    // The lambda lets WholeDocumentNumber ask whether a candidate really is an issue slip.
    const QString number = WholeDocumentNumber(
        numara->Text(), [](const QString& one) { return FindIssueSlip(one).has_value(); });
    // The same slip again changes nothing; otherwise merely passing through the field would
    // overwrite what the user has altered in the proposal.
    if (!number.isEmpty() && number == shown)
        return;
    numara->SetText(number);
    const std::optional<TIssuedGoods> goods = number.isEmpty() ? std::nullopt : FindIssueSlip(number);
    // Cleared when the slip is not found, so that the button cannot post the goods of the slip
    // shown before, even though its values are still in the fields.
    shown = goods ? number : QString();
    if (!goods)
        return FocusLater(numara);
    Bord->SetSimpleText({});
    // Needed after a finished receipt, which leaves the button disabled.
    tamambtn->SetEnabled(true);
    Tarih__1->SetDate(goods->date);
    AmbarG_Tarih->SetDate(goods->date);
    AmbarG_No->SetText(goods->receipt);
    Proje_kodu->SetText(goods->project);
    depo_kodu->SetText(QString::number(goods->depot));
    FocusLater(AmbarG_No);
}

void TAmbarGFisiOlusturma::AmbarG_NoExit(TComponent*) { AmbarG_No->SetText(PaddedNumber(AmbarG_No->Text())); }

bool TAmbarGFisiOlusturma::ProjectExists() const
{
    const QString project = Proje_kodu->Text().trimmed();
    return project.isEmpty()
        || TXQuery().RecSQL(Sql("Select 1 From PROJE Where PROJE_KODU = %1 And TUR = 'M'", project));
}

bool TAmbarGFisiOlusturma::DepotIsOpen() const
{
    // An empty depot passes. A missing lock flag counts as 'H', so only 'E' closes a depot. Text
    // that is no number becomes 0 through toInt, and depot 0 is then looked for.
    const QString depot = depo_kodu->Text().trimmed();
    return depot.isEmpty()
        || TXQuery().RecSQL(
            Sql("Select 1 From STOKDP Where SUBE_KODU = %1 And DEPO_KODU = %2 And Coalesce(DEPO_KILITLE, 'H') <> 'E'",
                NeededSession().Branch(), depot.toInt()));
}

void TAmbarGFisiOlusturma::Proje_koduExit(TComponent*)
{
    if (!Leaving() && !ProjectExists())
        FocusLater(Proje_kodu);
}

void TAmbarGFisiOlusturma::depo_koduExit(TComponent*)
{
    if (!Leaving() && !DepotIsOpen())
        FocusLater(depo_kodu);
}

void TAmbarGFisiOlusturma::tamambtnClick(TComponent*)
{
    // Enter in the number shows the goods; the next one takes them.
    if (const QString number = PaddedNumber(numara->Text()); number.isEmpty() || number != shown || numara->Focused()) {
        // On the first Enter shown is still empty, so the slip is looked up and the focus goes to
        // AmbarG_No. On the second the number equals shown and numara has lost the focus, so the
        // click gets past this block.
        numaraExit(numara);
        if (!shown.isEmpty())
            FocusLater(AmbarG_No);
        else
            ShowMessageDialog(number.isEmpty() ? Msg(37304, "Enter the number of the issue slip.")
                                               : Msg(1944, "There is no such issue slip."),
                mkNotice);
        return;
    }
    // Enter can press the default button without the focus leaving the field, so the number is
    // padded here as well.
    AmbarG_NoExit(AmbarG_No);
    const auto refuse = [this](TKorEdit& field, const QString& reason) {
        ShowMessageDialog(reason, mkNotice);
        FocusLater(&field);
    };
    if (AmbarG_No->Text().isEmpty())
        return refuse(*AmbarG_No, Msg(37305, "Enter the number of the receipt slip."));
    if (Proje_kodu->Enabled() && !ProjectExists())
        return refuse(*Proje_kodu, Msg(1724, "There is no such project."));
    if (depo_kodu->Enabled() && !DepotIsOpen())
        return refuse(*depo_kodu, Msg(1703, "There is no such warehouse."));
    const QString depot = depo_kodu->Text().trimmed();
    // The window is declared first because errors points to it; being destroyed in reverse order,
    // errors goes first.
    TErrorWindow window(this);
    THataForm errors(&window);
    // The result is the number of the receipt, or empty on failure. An empty depot is passed as
    // nullopt and not as 0, which would be a depot number.
    const QString made = MakeReceiptOfIssue(
        {.issue = shown,
            .receipt = AmbarG_No->Text(),
            .date = AmbarG_Tarih->Date(),
            .project = Proje_kodu->Text().trimmed(),
            .depot = depot.isEmpty() ? std::nullopt : std::optional(depot.toInt())},
        errors);
    errors.Kontrol();
    Bord->SetSimpleText(made.isEmpty() ? Msg(1958, "The operation failed") : made + ": " + Msg(1893, "Done."));
    if (made.isEmpty())
        return;
    shown.clear();  // a second click brings the goods in only once; whoever wants them again enters the slip again
    tamambtn->SetEnabled(false);
    // The focus goes to iptalbtn, where Leaving() is true and the exit handlers that ask it look
    // nothing up.
    iptalbtn->SetFocus();
}
