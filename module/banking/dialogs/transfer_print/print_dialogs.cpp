/*
 * Runs the dialogs that ask which transfers to print and which template their instructions are
 * merged into, then hands the answer to the print or merge engine. The opening functions show a
 * dialog modally and act only on mrOk, which the OK handlers set after their checks have passed.
 * Both dialogs build on a common base that turns the list's condition into FRehKisit; the check of
 * typed values and the picker query under that same restriction. The fields are read after
 * ShowModal has returned, so the dialog object has to live until the engine has been called.
 */
#include "module/banking/dialogs/transfer_print/print_dialogs.h"
#include "module/banking/engine/transfer_print/mail_merge.h"
#include "module/banking/engine/transfer_print/transfer_instructions.h"
#include "module/banking/engine/transfer_print/transfer_print.h"
#include "module/banking/rules/accounts/bank_accounts.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/data/dataset/xquery.h"
#include "module/ui/framework/modal.h"
#include "platform/system/paths.h"
#include "platform/ui/dialogs.h"
#include <QDir>

void PrintChosenTransfers(TComponent* owner, const TTransferList& list, const TTransferChoice& shown)
{
    const auto dialog = NewDialog<TfrmHvlEftBasSor>(owner, list, shown);
    if (dialog->ShowModal() == mrOk)
        HavaleEftBasimCagir(list, dialog->Choice());
}

void MergeTransferInstruction(TComponent* owner, const QString& ReferansNo)
{
    // There is no list here, so the currency is read from the record itself; a DOVIZTIPI above 0
    // selects the templates for foreign currency.
    const bool foreign = ReadTransferRow(ReferansNo).Integer("DOVIZTIPI") > 0;
    // Without a list FToplu is false: the choice panel is hidden and OK skips ChoiceFits, which
    // would refuse the empty choice passed here.
    const auto dialog = NewDialog<TfrmBnkTalBas>(owner, std::nullopt, TTransferChoice{}, foreign);
    if (dialog->ShowModal() == mrOk)
        TalimatBasim(dialog->Sablon->Text(), ReferansNo);
}

void MergeChosenInstructions(TComponent* owner, const TTransferList& list, const TTransferChoice& shown)
{
    const auto dialog = NewDialog<TfrmBnkTalBas>(owner, list, shown, GetBankaDovizTipi(list.Account) > 0);
    if (dialog->ShowModal() == mrOk)
        TalimatBasim(dialog->Sablon->Text(), list, dialog->Choice());
}

// ---- The choice of records

TTransferChoiceForm::TTransferChoiceForm(
    TComponent* owner, const char* name, const TTransferList& list, const TTransferChoice& shown)
    : TKorForm(owner, name, {.border = bsDialog, .catalogue = 1}), FRehKisit(list.Condition(true))
{
    Position = poScreenCenter;
    DekontNo->SetText(shown.DekontNo);
    Tarih->SetEditMask(GetDateEditMask());
    Tarih->SetDate(shown.Tarih);
}

TTransferChoice TTransferChoiceForm::Choice() const
{
    // A partly typed date has digits but gives no valid date, and is refused here instead of
    // passing for "no date". A field without digits counts as empty, whatever separators its mask
    // shows.
    const QString typed = Tarih->Text();
    if (!Tarih->Date().isValid() && std::ranges::any_of(typed, [](QChar one) { return one.isDigit(); }))
        RaiseWarning(Msg(-9502, "This value is not valid: %1").arg(typed));
    return {DekontNo->Text().trimmed(), Tarih->Date()};
}

bool TTransferChoiceForm::ChoiceFits()
{
    // The column is spliced in as SQL text, so it must come from the code, as the two literals
    // below do. Each value is looked up on its own, not as a pair.
    const auto finds = [&](const char* column, const auto& value) {
        return TXQuery().RecSQL(
            Sql("Select 1 From BNKLOGTRA Where %1 And %2 = %3 Limit 1", FRehKisit, SqlPiece{column}, value));
    };
    // Choice raises on a half-typed date, before a query runs. An empty choice is refused too,
    // with the focus on DekontNo, so OK needs at least one of the two values.
    const TTransferChoice choice = Choice();
    if (choice.Empty() || (!choice.DekontNo.isEmpty() && !finds("DEKONTNO", choice.DekontNo)))
        DekontNo->SetFocus();
    else if (!IsZeroDate(choice.Tarih) && !finds("BNKOPTARIH", choice.Tarih))
        Tarih->SetFocus();
    else
        return true;
    return false;
}

void TTransferChoiceForm::NRDekontNoClick(TComponent*) { Pick(*DekontNo, "DEKONTNO", 307); }
void TTransferChoiceForm::NRTarihClick(TComponent*) { Pick(*Tarih, "BNKOPTARIH", 355); }

// The hundred values that were used last.
void TTransferChoiceForm::Pick(TTextControl& field, const char* column, int title)
{
    field.SetFocus();
    // constData points into this array, so the array is a named local declared before the request
    // that is built from it.
    const QByteArray heading = GetModuleMessageText(title, 37).toUtf8();
    TPickerRequest request{.columns = {{column, heading.constData()}}, .caption = heading};
    TXQuery values;
    // Grouping gives a value once, however many transfers carry it, and its latest operation date
    // decides its place. A number used on 3 March and 9 May is sorted by 9 May; equal dates fall
    // back to the value itself.
    values.RecSQL(
        Sql("Select %1 From BNKLOGTRA Where %2 And %1 Is Not Null Group By %1 Order By Max(BNKOPTARIH) Desc, %1"
            " Limit 100",
            SqlPiece{column}, FRehKisit));
    for (; !values.Eof(); values.Next()) {
        // Dates are listed in the text form of the date field, because the picked key is put back
        // into the field as text.
        const TField& value = values.Fields(0);
        request.rows.push_back({&field == Tarih ? DateText(value.AsDateTime()) : value.AsString()});
    }
    if (request.rows.empty())
        RaiseWarning(Msg(34723, "No record fits the choice"));
    if (const auto picked = ShowTablePicker(request))
        field.SetText(picked->Key());
}

TfrmHvlEftBasSor::TfrmHvlEftBasSor(TComponent* owner, const TTransferList& list, const TTransferChoice& shown)
    : TTransferChoiceForm(owner, "frmHvlEftBasSor", list, shown)
{
    SetCaption(Msg(34720, "Print several transfers"));
    MakeCancelButton(*Iptal);
}

void TfrmHvlEftBasSor::TamamClick(TComponent*)
{
    if (ChoiceFits())
        ModalResult = mrOk;
}

// ---- The template

TfrmBnkTalBas::TfrmBnkTalBas(
    TComponent* owner, const std::optional<TTransferList>& list, const TTransferChoice& shown, bool foreign)
    : TTransferChoiceForm(owner, "frmBnkTalBas", list.value_or(TTransferList{}), shown), FToplu(list), FDovizli(foreign)
{
    const bool ofTransfers = KorMdlNo == 37 && KorPrgNo >= 13 && KorPrgNo <= 15;
    SetCaption(ofTransfers ? Msg(37, 2137, "Transfer instructions") : Msg(-6005, "Instructions"));
    CanDoSaveFormLayout = false;  // it has two sizes
    // FToplu tells whether a list was passed; a single record leaves nothing to choose.
    SecimPanel->SetVisible(FToplu);
    // The proposal is looked up by program, by one or several records and by currency kind.
    // TamamClick stores under the same four values, so both calls must change together.
    Sablon->SetText(GetBankaSablon(KorMdlNo, KorPrgNo, FToplu, FDovizli));
    MakeCancelButton(*Iptal);
}

void TfrmBnkTalBas::NRSablonClick(TComponent*)
{
    TOpenDialog dialog(nullptr);
    dialog.Filter = "All Files (*.*)|*.*|Word Documents (*.doc)|*.doc;*.docx";
    dialog.FilterIndex = 2;
    dialog.InitialDir =
        Sablon->Text().isEmpty() ? QDir(SuiteFolder()).filePath("templates") : QFileInfo(Sablon->Text()).path();
    if (dialog.Execute())
        Sablon->SetText(dialog.FileName);
}

void TfrmBnkTalBas::TamamClick(TComponent*)
{
    // FToplu is tested first because the fields are hidden for a single record and stay empty.
    if (FToplu && !ChoiceFits())
        return;
    const QString file = Sablon->Text();
    // A name without its folder would be looked up in the working directory, so it is refused even
    // if such a file exists there. The two faults have their own messages, and the dialog stays
    // open.
    if (!NamesItsFolder(file) || !QFileInfo(file).isFile()) {
        ShowMessageDialog(NamesItsFolder(file) ? Msg(37, 768, "The template was not found")
                                               : Msg(37, 767, "Name the template with its folder"),
            mkNotice);
        Sablon->SetFocus();
        return;
    }
    SetBankaSablon(KorMdlNo, KorPrgNo, file, FToplu, FDovizli);
    ModalResult = mrOk;
}
