// Where a line is booked: project, ledger account, reference, the use of a slip's goods, and its exemption from VAT.
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/form/editor/code_fields.h"
#include "module/invoice/form/known_codes.h"
#include "module/invoice/form/lines/line_editor.h"
#include "module/invoice/form/pickers.h"
#include "module/invoice/lines/stock_reads.h"
#include "module/invoice/posting/ledger/accounts.h"

TLineCodeFields::TLineCodeFields(TGnlFatFrm& entry) : TEditorFields(entry)
{
    using Self = TLineCodeFields;
    form.Proje->OnEnter = Method(this, &Self::ProjeEnter);
    form.Proje->OnExit = Method(this, &Self::ProjeExit);
    form.MuhasebeKodu->OnExit = Method(this, &Self::MuhasebeKoduExit);
    form.MuhRefKod->OnExit = Method(this, &Self::MuhRefKodExit);
    form.AmbarEkAcik->OnExit = Method(this, &Self::AmbarEkAcikExit);
    form.KalemIstisnaKod->OnExit = Method(this, &Self::KalemIstisnaKodExit);
    form.kdvTutar->OnExit = Method(this, &Self::kdvTutarExit);
    form.gekapTutar->OnExit = Method(this, &Self::gekapTutarExit);
    form.gekapAmbTutar->OnExit = Method(this, &Self::gekapAmbTutarExit);
    form.SarjSeri->OnExit = Method(this, &Self::SarjSeriExit);
    Picker("AmbarEkAcikRehBtn").OnClick = Method(this, &Self::AmbarEkAcikRehBtnClick);
    Picker("KalemIstisnaKodRehBtn").OnClick = Method(this, &Self::KalemIstisnaKodRehBtnClick);
}

// ---- Project

void TLineCodeFields::ProjeEnter(TComponent*)
{
    // A stored line without a project stays without one; the project of the header is offered to
    // new lines alone.
    if (!HasLine() || !row.IsNew() || !row.Text("PROJE_KODU").isEmpty())
        return;
    row.Set("PROJE_KODU", QString(GnlFat->Ust.Proje_Kodu));
    form.Proje->SelectAll();
}

void TLineCodeFields::ProjeExit(TComponent*)
{
    if (!LeftForward(form.Proje))
        return;
    // The lookup leaves its record in Query2, from which the note below reads the name, so nothing
    // may use that query in between.
    if (!ProjectExists(*form.Query2, TextOf(form.Proje)))
        return form.RefuseField(form.Proje, 1724);
    form.ShowLineNote(Msg(2256, "Project name") + ' ' + TEditedRow{*form.Query2}.Text("PROJE_ACIKLAMA"));
}

// ---- Account and reference

// Goods are booked by their cards. A service needs an account once it is delivered, and so does the expense of a slip.
bool TLineCodeFields::AccountMayBeEmpty() const
{
    // A slip needs an account only if three things meet: it was not read from Excel, its CikisYeri
    // is 'M', and the company has MhHesEnt on 'E'.
    if (IsSlip(AltFat))
        return form.fFromExcel || GnlFat->Ust.CikisYeri != 'M' || NeededSession().Company().MhHesEnt != 'E';
    // On other documents, orders, requests and offers may do without one even for a service.
    return IsOrder(AltFat) || IsRequestOrOffer(AltFat) || !IsHizmetKodu(form.FGnlKalem.STra_KOD);
}

void TLineCodeFields::MuhasebeKoduExit(TComponent*)
{
    // With these kinds the field does not hold an account, so it is neither checked nor written to
    // MUH_KODU.
    const bool costGroup = form.FGnlKalem.Tur == 'F' || form.FGnlKalem.Tur == 'R';  // stands in the place of an account
    if (!LeftForward(form.MuhasebeKodu) || costGroup)
        return;
    QString code = TextOf(form.MuhasebeKodu), name;
    // The code is handed over as a variable, and the row takes it as it is after the check.
    const bool good = code.isEmpty() ? AccountMayBeEmpty() : CheckAccountCode(code, name, form.Query2, false);
    // Written before the result is looked at: for an empty code the name is empty, so that of the
    // account before does not stay.
    Put(form.Muhisim, name);
    if (good)
        row.Set("MUH_KODU", code);
    else
        form.RefuseField(form.MuhasebeKodu, 1714);
}

void TLineCodeFields::MuhRefKodExit(TComponent*)
{
    if (!LeftForward(form.MuhRefKod))
        return;
    const QString code = TextOf(form.MuhRefKod);
    // Here too the note reads the record that the lookup left in Query2.
    if (LedgerReferenceExists(*form.Query2, code))
        return form.ShowLineNote(Msg(1345, "Reference:") + ' ' + TEditedRow{*form.Query2}.Text("GRUP_ISIM"));
    const bool needed = GnlPrm->ServicesHaveAccounts() && IsHizmetKodu(form.FGnlKalem.STra_KOD)
        && row.Text("MUH_KODU").isEmpty() && !IsOrder(AltFat);
    if (code.isEmpty() || needed)
        form.RefuseField(form.MuhRefKod, 1716);
}

// ---- What the goods of a slip are for

// An expense brings its account; without one the user types it.
void TLineCodeFields::AmbarEkAcikExit(TComponent*)
{
    if (!LeftForward(form.AmbarEkAcik) || GnlFat->Ust.CikisYeri != 'M')
        return;
    // FindExpense gets both variables and fills in the account. The expense is written back with
    // it, in the form it has after the search.
    if (QString expense = row.Text("EKALAN"), account; FindExpense(*form.Query2, 'M', expense, false, account)) {
        row.Set("EKALAN", expense);
        // If no expense is found and no cost centre is asked for, this is skipped and the account
        // of the row stays.
        row.Set("MUH_KODU", account);
    } else if (AsksCostCentre(form))
        return form.RefuseField(form.AmbarEkAcik, 3320);
    // The lock is lifted before the right is applied. The field then opens only if the row has no
    // account, and its picker follows it.
    SetControlLockTag(form.MuhasebeKodu, false);
    ApplyControlRight(form.MuhasebeKodu, row.Text("MUH_KODU").isEmpty(), &form.NFDList);
    Picker("MuhasebeKoduRehBtn").SetEnabled(form.MuhasebeKodu->Enabled());
}

// A stock that has a use of its own says of which kind it is; else the header does.
void TLineCodeFields::AmbarEkAcikRehBtnClick(TComponent*)
{
    TXQuery& q = *form.Query2;
    // A negative choice in the header counts as the first place.
    int place = std::max(ChoiceOf(form.CikisYeri), 0);
    // The place is the position of the letter in the string: 'M' gives 0 and 'A' gives 2. A letter
    // that is not in it gives -1, which becomes 0.
    if (q.RecSQL(Sql("Select AMBARCIKISYERI From TBLSTSABITEK Where STOK_KODU = %1 And AMBARMASRAF Is Not Null",
            row.Text("STOK_KODU"))))
        place = std::max(int(QString("MSAGF").indexOf(q.Fields(0).AsString())), 0);
    const TPickerDef& use = SlipUsePicker(place);
    PickInto(form.AmbarEkAcik, "EKALAN", {.table = use.table, .columns = use.columns, .caption = use.caption});
}

// ---- Exemption under an investment incentive

void TLineCodeFields::KalemIstisnaKodExit(TComponent*)
{
    const QString code = TextOf(form.KalemIstisnaKod);
    if (!HasLine())
        return;
    // Checked against the export type of the document and the legislation of the stock, so a code
    // that suits one line may be refused on another.
    if (!IsOzelKodIstisna(code, GnlFat->Ust.Exporttype, form.FGnlKalem.StokMevzuat))
        return form.RefuseField(form.KalemIstisnaKod, 22422);
    detail.ExemptionCode = code.toInt();
    // Marks the document as having details of lines, now that this one has something in them.
    GnlFat->Flagler += fgKalemDetay;
}

void TLineCodeFields::KalemIstisnaKodRehBtnClick(TComponent*)
{
    const int legislation = form.FGnlKalem.StokMevzuat;  // 9 machines, 10 building
    // For machines the list is narrowed to code 308 and for building to 339; otherwise just the
    // codes of type 4 are left out.
    const char* offered = legislation == 9 ? "KOD = 308" : legislation == 10 ? "KOD = 339" : "TIP<>4";
    const auto chosen = ShowTablePicker({.table = "EFATOZELKODEKR",
        .columns = {{"KOD", "#1590"}, {"ACIKLAMA", "#731"}, {"TIPACK", "Tip"}},
        .restriction = {offered, {}},
        .caption = Msg(5895, "Exemption codes")});
    if (!chosen)
        return;
    // The choice goes into the field and not into the detail. With the focus there, leaving the
    // field runs KalemIstisnaKodExit, which checks the code and stores it.
    Put(form.KalemIstisnaKod, chosen->Key());
    FocusAndSelect(form.KalemIstisnaKod, true);
}
