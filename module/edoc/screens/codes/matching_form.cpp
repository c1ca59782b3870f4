/*
 * Lets the user match the company's own units and currencies with the codes of e-documents. The
 * radio group picks one of two code lists, and rgListeClick rebuilds the combo box and the grid
 * for it. ShowMatches then fills the last column and sets the buttons by way of grdKodlarClick.
 * Matching and deleting check the user's right first, change the list and call ShowMatches again,
 * leaving the rows as they are.
 */
#include "module/edoc/screens/codes/matching_form.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/program_rights.h"
#include "module/data/dataset/xquery.h"
#include "module/ui/framework/programs.h"
#include "platform/base/errors.h"
#include "platform/base/turkish.h"
#include <QMap>

namespace {
// The order is that of the grid's columns. ChosenOwnCode reads column 0 and rgListeClick fills its
// rows from the left, so mcOwnCode and mcName have to stay in front.
enum TMatchColumn { mcOwnCode, mcName, mcMatch, mcCount };
using TOwnCodes = QMap<QString, QString>;  // with their names

// Codes are folded before they become keys, so spellings that fold alike make one row. Units have
// no names here, and their values stay empty.
TOwnCodes UnitsInUse()
{
    TOwnCodes units;
    TXQuery row;
    row.RecSQL(
        "Select OLCU_BR1, OLCU_BR2, OLCU_BR3 From TBLSTSABIT Union Select OLCUBIRIMI, Null, Null From TBLSTBIRIM");
    for (; !row.Eof(); row.Next())
        for (int column = 0; column < 3; column++)
            units.insert(FoldedCode(row.Fields(column).AsString()), {});
    // Unused unit columns and the Nulls of the second Select all end up under the empty key, which
    // goes in one step.
    units.remove({});
    return units;
}

TOwnCodes CurrenciesInUse()
{
    TOwnCodes currencies;
    TXQuery row;
    for (row.RecSQL("Select SIRA, ISIM From KUR"); !row.Eof(); row.Next())
        currencies.insert(row.Fields(0).AsString(), row.Fields(1).AsString());
    return currencies;
}

// Raises a warning if the right is missing, so it has to be called before the list is changed.
void DemandRight(const TKorForm& form, TProgramOperation operation)
{
    if (const Verdict right = CheckDateLockForDate({form.KorMdlNo, form.KorPrgNo}, operation); !right)
        RaiseWarning(right.reason);
}

const TPrograms matchingProgram(
    300, {{1, 960, "Kayit_Mi", "BirimEslestirme__1__960", 31010, OpenProgram<TBirimEslestirmeForm>}});
}

TBirimEslestirmeForm::TBirimEslestirmeForm(TComponent* owner)
    : TKorForm(owner, "BirimEslestirmeForm", {.tag = 31010, .width = 760, .height = 520})
{
    rgListe->Items.Add(Msg(31012, "Units of measure"));
    rgListe->Items.Add(Msg(31013, "Currencies"));
    rgListe->SetColumns(2);
    rgListe->SetItemIndex(0);
    grdKodlar->SetColCount(mcCount);
    grdKodlar->SetFixedCols(0);
    grdKodlar->SetCol(0);
    grdKodlar->SetLeftCol(0);
    grdKodlar->RowSelect = true;
    grdKodlar->SetColWidths(mcOwnCode, 130);
    grdKodlar->SetColWidths(mcMatch, 380);
    cbKod->SetStyle(csDropDownList);
    btnEslestir->Default = true;
    btnKapat->Cancel = true;
    // Called last, when the grid has its columns, so that the form starts with the units loaded.
    rgListeClick(this);
}

void TBirimEslestirmeForm::rgListeClick(TComponent*)
{
    const bool ofUnits = rgListe->ItemIndex() == 0;
    list = ofUnits ? TCodeList(TUnitCodeList()) : TCodeList(TCurrencyCodeList());
    QStringList texts;
    for (const TCode& code : list->Codes())
        texts << code.fText;
    std::ranges::sort(texts, ComesBefore);
    cbKod->Items.Clear();
    for (const QString& text : texts)
        cbKod->Items.Add(text);

    TOwnCodes own = ofUnits ? UnitsInUse() : CurrenciesInUse();
    // The index operator adds a missing code with an empty name and leaves the name of an existing
    // one untouched.
    for (const TCode& match : list->Matches())  // one that nothing uses any more can still be deleted
        own[FoldedCode(match.fKorvanCode)];
    QStringList codes = own.keys();
    // The map sorts its keys as text, which gives 1, 10, 2; by value they become 1, 2, 10. A code
    // that is no number counts as 0.
    if (!ofUnits)
        std::ranges::stable_sort(codes, {}, [](const QString& number) { return number.toInt(); });

    grdKodlar->SetColWidths(mcName, ofUnits ? -1 : 180);
    // One row stays below the heading even if there are no codes.
    grdKodlar->SetRowCount(std::max(int(codes.size()), 1) + 1);
    grdKodlar->SetRows(0,
        {ofUnits ? Msg(31017, "Unit") : Msg(31018, "Currency number"), Msg(31019, "Name"),
            Msg(31014, "E-document code")});
    // Without codes the loop below writes nothing, and this row would still show what the former
    // list left in it.
    grdKodlar->ClearRow(1);
    int row = 1;
    for (const QString& code : codes)
        grdKodlar->SetRows(row++, {code, own[code]});
    grdKodlar->SetRow(1);
    ShowMatches();
}

void TBirimEslestirmeForm::ShowMatches()
{
    for (int row = 1; row < grdKodlar->RowCount(); row++) {
        const TCode* match = list->FindByKorvanCode(grdKodlar->Cells(mcOwnCode, row));
        grdKodlar->SetCells(mcMatch, row, match ? match->fText : QString());
    }
    grdKodlarClick(this);
}

void TBirimEslestirmeForm::grdKodlarClick(TComponent*)
{
    const QString match = grdKodlar->Cells(mcMatch, grdKodlar->Row());
    // A row without a match gives index -1, which leaves the combo box without a choice.
    cbKod->SetItemIndex(cbKod->Items.IndexOf(match));
    btnEslestir->SetEnabled(!ChosenOwnCode().isEmpty());
    btnSil->SetEnabled(!match.isEmpty());
}

void TBirimEslestirmeForm::btnEslestirClick(TComponent*)
{
    if (cbKod->ItemIndex() < 0)
        RaiseWarning(Msg(31020, "Choose an e-document code."));
    // A code that already has a match needs the right to change, a new one the right to record.
    DemandRight(*this, list->FindByKorvanCode(ChosenOwnCode()) ? poChange : poRecord);
    // Only the part before the first bracket is stored: "C62(Adet - Unit)" becomes "C62".
    list->MatchCode(ChosenOwnCode(), cbKod->Text().section('(', 0, 0));
    ShowMatches();
}

void TBirimEslestirmeForm::btnSilClick(TComponent*)
{
    DemandRight(*this, poDelete);
    list->DeleteCode(ChosenOwnCode());
    ShowMatches();
}
