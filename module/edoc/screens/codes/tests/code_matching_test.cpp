/*
 * Tests the lists of unit and currency codes, and then the matching form as a user would work it.
 * The units are tested inside a transaction, while the currency rows are inserted outside one and
 * remain. The form test deletes the match of currency 71 which the currency test inserted, so the
 * order of the calls in main matters.
 */
#include "module/core/settings/special_params.h"
#include "module/edoc/engine/tests/two_companies.h"
#include "module/edoc/screens/codes/matching_form.h"
#include "platform/base/check.h"
#include "platform/base/errors.h"

static void UnitsAreLookedUp()
{
    // Never committed, so the two inserted units are gone again before the form is tested.
    const db::Transaction undone(Database());
    Database().run("insert into tblefatolcubirim (korvanunitcode, unitcode) values ('KİLO', 'kgm'), ('TP', 'XYZ')");
    const TUnitCodeList units;
    // The second unit comes from the inserted row: "kİlo" finds 'KİLO', and its code, stored as
    // 'kgm', comes back in capitals.
    CHECK(units.GetUnitCode("kg") == "KGM" && units.GetUnitCode("kİlo") == "KGM");
    // "kilo" fails although 'KİLO' is matched, so the plain i and the dotted capital are different
    // letters here. "TP" has a row too, but its code XYZ is not accepted.
    for (const char* unmatched : {"", "kilo", "TP", "TN", "PR"})  // official letters, which mean others on cards
        CHECK_RAISES(EKorvanWarning, units.GetUnitCode(unmatched));
    CHECK(units.FindByCodeWithKorControl("c62")->fKorvanCode == "AD" && !units.FindByCodeWithKorControl("NT"));
    CHECK(units.GetTextValue("NIU") == "NIU(Adet)" && units.GetTextValue("PAL") == "PAL(Palet)");
}

static void CurrenciesHaveTheCodesOfToday()
{
    Database().run("insert into tblefatdov (korvancurrencycode, currencycode) values ('71', 'FYP'), ('72', 'BGL'), "
                   "('73', 'RON'), ('0', 'GBP')");
    // Made after the insert, so that the new rows are in it.
    TCurrencyCodeList currencies;
    // Old codes are read as their successors: 71 is stored as 'FYP' and gives SYP, 72 as 'BGL'
    // gives BGN, while 73 keeps RON.
    for (const auto& [number, code] : {std::pair{71, "SYP"}, {72, "BGN"}, {73, "RON"}}) {
        CHECK(currencies.GetCurrency(number, true) == code);
        CHECK(currencies.FindByCodeWithKorControl(code)->fKorvanCode.toInt() == number);
    }
    // Number 0 is TRY despite the inserted row that matches it with GBP. The unmatched 99 falls
    // back to TRY when the second argument is false and raises a warning when it is true.
    CHECK(currencies.GetCurrency(0, true) == "TRY" && currencies.GetCurrency(99, false) == "TRY");
    CHECK_RAISES(EKorvanWarning, currencies.GetCurrency(99, true));
    currencies.fUBLVersion = 0;
    CHECK(currencies.GetCurrency(0, true) == "TRL");

    WriteSetting("FATURA", "SERBEST_BOLGE_EFATURA_DOVTIP", "ORTAK");
    CHECK(currencies.GetCurrency(71, true) == "SYP");
    // The same list object gave SYP a moment ago, so the setting is consulted at the call and not
    // just when the list is made.
    WriteSetting("FATURA", "SERBEST_BOLGE_EFATURA_DOVTIP", "DEMO");  // whose own currency is number 0
    CHECK(currencies.GetCurrency(71, true) == "GBP" && currencies.GetCurrency(0, false) == "GBP");
}

static void Choose(TBirimEslestirmeForm& form, const char* own)
{
    for (int row = 1; row < form.grdKodlar->RowCount(); row++)
        if (form.grdKodlar->Cells(0, row) == own)
            form.grdKodlar->UserClick(0, row);
    // Fails if no row has this code, since the loop then clicks nothing.
    CHECK(form.grdKodlar->Cells(0, form.grdKodlar->Row()) == own);
}

// A list made afresh shows that the change was stored and is not just held by the form.
template <class List> static QString MatchOf(const QString& own)  // as a list has it that is made now
{
    const List list;
    const TCode* match = list.FindByKorvanCode(own);
    return match ? match->fText : QString();
}

static void TheUserMatches()
{
    // Stored as 'şi', the unit stands in the grid as "şI": folding turns the i into a plain
    // capital and leaves the ş.
    Database().run("update tblstsabit set olcu_br2 = 'şi' where stok_kodu = 'STK-003'");
    const ProgramScope program(1, 960);
    TBirimEslestirmeForm& form = *TForm::New<TBirimEslestirmeForm>(nullptr);
    form.Show();
    Choose(form, "AD");
    CHECK(form.cbKod->Text() == "C62(Adet - Unit)");
    Choose(form, "şI");
    CHECK(form.cbKod->ItemIndex() < 0 && !form.btnSil->Enabled());
    // The first pass records a new match, the second changes it, so both branches of
    // btnEslestirClick are run.
    for (const QString text : {"BO(Şişe)", "LTR(Litre)"}) {
        form.cbKod->UserSelect(form.cbKod->Items.IndexOf(text));
        form.btnEslestir->Click();
        CHECK(MatchOf<TUnitCodeList>("şi") == text);
    }
    form.btnSil->Click();
    CHECK(MatchOf<TUnitCodeList>("şi").isEmpty() && !form.btnSil->Enabled());

    form.rgListe->SetItemIndex(1);
    Choose(form, "71");  // matched, though no such currency is defined
    form.btnSil->Click();
    CHECK(MatchOf<TCurrencyCodeList>("71").isEmpty());
    form.Free();
}

int main()
{
    const TTwoCompanies companies;
    UnitsAreLookedUp();
    CurrenciesHaveTheCodesOfToday();
    TheUserMatches();
    return failures;
}
