// What the closing screen writes: the marked rows as pairs, and pairs taken back.
#include "module/banking/dialogs/open_items/closing_form.h"
#include "module/banking/engine/open_items/closings.h"
#include "module/banking/engine/open_items/in_use_marks.h"
#include "module/core/format/numbers.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/ui/framework/form_services.h"
#include "module/ui/pickers/grid_box.h"
#include "platform/database/errors.h"
#include "platform/ui/layout/layout.h"
#include "platform/ui/loss_question.h"
#include "platform/ui/questions.h"

// The callers have no result to test, so a refusal leaves through RaiseWarning with the reason the
// check gave. They ask with poRecord for saving and poDelete for undoing.
static void NeedClosingRight(TProgramOperation operation)
{
    if (const Verdict right = CheckDateLockForDate({5, 14}, operation); !right)
        RaiseWarning(right.reason);
}

// Asked just before anything is written, because the customer may have been taken over since the
// form loaded its rows. With FlagAtilsinMi() off there is nothing to compare and the call passes.
void TCOzelFormEx::NeedMarks()
{
    if (FlagAtilsinMi() && !IsInUse(Codes()))
        GiveUp(Msg(5, 2892, "Another user has taken this customer over."));
}

// ---- Saving

// None: the focus stands on the amount that cannot be closed.
std::vector<TClosingPair> TCOzelFormEx::TypedPair(const TClosingRules& rules)
{
    // Each side is judged by its first marked row, so both sides need at least one mark before
    // this runs. The amount must be above zero and no more than the row has open: of 100 open, 0
    // and 100.01 are refused and 100 passes. Debit is looked at first, so it gets the focus if
    // both are wrong.
    for (TSide* side : {&Borc, &Alacak})
        if (const double amount = side->Bakiye.AsFloat(); amount <= 0 || amount > side->Marked[0]->Bakiye) {
            FocusLater(&side->Bakiye);
            return {};
        }
    const TGridKayit &debit = *Borc.Marked[0], &credit = *Alacak.Marked[0];
    CheckPair(debit, credit, rules);
    TClosingPair pair{debit.IncKeyNo, credit.IncKeyNo, BorcBakiye->AsFloat(), AlacakBakiye->AsFloat()};
    // Between two currencies the amounts may differ, so the pair carries a rate for either side.
    // Within one currency there is no rate to explain a difference, and 100 against 99.50 is
    // refused.
    if (FarkliDovTipKapama()) {
        pair.KurBorc = RateOf(debit);
        pair.KurAlacak = RateOf(credit);
    } else if (pair.Tutar != pair.TutarAlacak) {
        FocusLater(BorcBakiye);
        RaiseWarning(Msg(5, 644, "The amounts of debit and credit must be equal."));
    }
    return {pair};
}

// Against a document count the marked rows that fit it, as they are shown, and no more than it needs.
std::vector<TClosingPair> TCOzelFormEx::MarkedPairs(const TClosingRules& rules)
{
    // From three marks on, one side has several rows and the document's own side has to lead. With
    // two marks there is nothing to choose between, and the general case below handles them.
    if (document && Borc.Marked.size() + Alacak.Marked.size() > 2) {
        driving = document->Debit ? &Borc : &Alacak;
        TPickedRows marked = Other(*driving).Shown();
        std::erase_if(marked, [](const TGridKayit* row) { return !row->Secim; });
        // The limit is the open total of the leading rows. An empty answer is not passed on as
        // "nothing to close": the full marked list goes to ListeleriEsle instead.
        const TPickedRows needed = RowsToCover(*driving->Marked.back(), OpenTotalOf(driving->Marked), marked, rules);
        return ListeleriEsle(driving->Marked, needed.empty() ? marked : needed, rules);  // which says why none fits
    }
    // Debit leads if it is the driving side or has a single mark; otherwise credit does. With
    // credit driving, one debit against three credits still starts from the debit, while two
    // debits against three credits start from the credits.
    const TSide& first = driving == &Borc || Borc.Marked.size() == 1 ? Borc : Alacak;
    return ListeleriEsle(first.Marked, Other(first).Marked, rules);
}

// Right and marks are checked before the pairs are worked out, so a user who may not save is told
// so before hearing about amounts. Afterwards the rows are fetched again, as the balances on
// screen are those from before the save.
void TCOzelFormEx::KaydetBtnClick(TComponent*)
{
    if (!document)  // who may save a document may close it
        NeedClosingRight(poRecord);
    NeedMarks();
    const TClosingRules rules = TClosingRules::Of(Codes().first());
    const std::vector<TClosingPair> pairs = CokluKapatma() ? MarkedPairs(rules) : TypedPair(rules);
    // An empty result means two things. With several rows it needs a message; with typed amounts
    // TypedPair has already put the focus on the wrong field, and the handler just stops.
    if (pairs.empty() && CokluKapatma())
        RaiseWarning(Msg(34539, "Nothing is open of the marked movements."));
    if (pairs.empty())
        return;
    // If the open items changed meanwhile, the user is told and gets the current rows to mark
    // again. A database error is shown and then passed on, with the rows left as they were.
    // Neither path reaches KapatmaYapildi.
    try {
        SaveClosings(pairs);
    } catch (const EOpenItemsChanged& changed) {
        ShowMessageDialog(QString::fromUtf8(changed.what()), mkNotice);
        return HareketleriGetir();
    } catch (const EKorDataBaseError&) {
        ShowMessageDialog(Msg(5, 713, "The closing could not be saved."), mkNotice);
        throw;
    }
    // Set before the reload, so the form still knows that something was closed if fetching the
    // rows fails.
    KapatmaYapildi = true;
    HareketleriGetir();
    const auto isOpen = [](const auto& row) { return row->Bakiye > 0; };
    // Judged on the reloaded rows. Balances of 0 and 0 on the document's side end the form, 0 and
    // 25 keep it open for another closing. A side without rows also counts as finished.
    if (document && std::ranges::none_of((document->Debit ? Borc : Alacak).Rows, isOpen)) {
        leaving = true;
        ModalResult = mrOk;
    }
}

// ---- Undoing

void TCOzelFormEx::NeedRightToUndo()
{
    // A document does not exempt the user here as it does when saving: taking pairs back needs the
    // delete right in either case.
    NeedClosingRight(poDelete);
    NeedMarks();
}

void TCOzelFormEx::SilBtnClick(TComponent* sender)
{
    NeedRightToUndo();
    // The button that was pressed decides the side. Ticks are read from the rows as shown, and
    // what is ticked on the other side is left alone.
    TPickedRows marked = SideOf(sender).Shown();
    std::erase_if(marked, [](const TGridKayit* row) { return !row->Secim; });
    UndoClosingsOf(marked);
    HareketleriGetir();
}

// Builds the box from rows in memory instead of a query. Every column adds its text to the entry
// of each row, so the order of the calls below is also the order of the cells.
static TKorGridBoxParams ClosedRowsBox(const TOpenRows& rows, bool debits)
{
    const TG_VClass& company = NeededSession().Company();
    TKorGridBoxParams box{.Caption = Msg(-6338, "Closed movements"),
        .ReturnField = "INC_KEY_NUMBER",
        .ReturnRow = true,
        .SelectionField = true,
        .Width = 1320,
        .Height = 300,
        .ColumnMoving = true,
        .ApplyBestFit = false,
        .ColumnAutoWidth = false,
        .SelectionFieldWidth = 65,
        .FilterSelectionField = true};
    // The entries must exist before the first column is added, since the columns write to them by
    // index.
    box.ListSource.resize(rows.size());
    // The text may be a member or a function, as std::invoke takes both. The width is that of the
    // caption plus 40, but at least 85: a caption of 30 gives 85, one of 100 gives 140.
    const auto column = [&](const QString& caption, const char* field, const auto& text) -> TGridColumn& {
        for (size_t i = 0; i < rows.size(); i++)
            box.ListSource[i] += QString(std::invoke(text, *rows[i]));
        return AddGridBoxColumn(
            box.Columns, caption, ftString, field, std::max(TextWidth(ResolveCaptionCodes(caption)) + 40, 85));
    };
    const auto amount = [&](const QString& caption, const char* field, double TGridKayit::*value) {
        column(caption, field, [&](const TGridKayit& row) {
            return FormatNDSValue(row.*value, OpenItemDecimals(), GetNDSOndalikTipi());
        }).Alignment = taRightJustify;
    };
    // The cells are texts here too; the field type is changed so that the column counts as
    // integer.
    const auto number = [&](const QString& caption, const char* field, int TGridKayit::*value) {
        column(caption, field, [&](const TGridKayit& row) { return QString::number(row.*value); }).FieldType =
            ftInteger;
    };
    const auto date = [&](const QString& caption, const char* field, QDateTime TGridKayit::*value) {
        column(caption, field, [&](const TGridKayit& row) { return DateText(row.*value); });
    };
    date("#-619", "VADE_TARIHI", &TGridKayit::VadeTarihi);
    column("#-1353", "BELGE_NO", &TGridKayit::BelgeNo).Width = 150;
    column("#-4726", "HAREKET_TURU", &TGridKayit::BelgeTipi);
    // The caller passes the opposite of its own row's side: for a credit row the list holds
    // debits, and their debit amount is shown.
    debits ? amount(Msg(5, 367, "Debit"), "BORCTUT", &TGridKayit::Borc)
           : amount(Msg(5, 368, "Credit"), "ALACAKTUT", &TGridKayit::Alacak);
    amount("#-6327", "KAPATILMIS", &TGridKayit::KapatilmisTutar);
    // This is the ReturnField, and the undo reads the keys of the ticked rows from it.
    number("#34529", "INC_KEY_NUMBER", &TGridKayit::IncKeyNo);
    column("#-201", "ACIKLAMA", &TGridKayit::Aciklama).Width = 150;
    amount(Msg(5, 424, "Balance"), "CBAKIYE", &TGridKayit::Bakiye);
    // A column that is not wanted is hidden rather than left out, because its text is already in
    // the entries.
    column("#-1851", "PROJE_KODU", &TGridKayit::ProjeKodu).Visible = NeededSession().State().ProjeUygulamasiVar == 'E';
    column("#-193", "DOVIZ_TURU", &TGridKayit::DovIsim);
    date("#-198", "TARIH", &TGridKayit::Tarih);
    column("#-1996", "RAPOR_KODU2", &TGridKayit::RaporKodu2).Visible = company.Crapkod == 'E';
    column("#-4257", "PLASIYER_KODU", &TGridKayit::PlasiyerKodu).Visible = company.PlasiyerVar == 'E';
    number("#-2105", "ODEME_GUNU", &TGridKayit::VadeGunu);
    number("#-783", "SUBE_KODU", &TGridKayit::SubeKodu);
    return box;
}

// The ticked rows lose their pairs with this row, and keep those with others.
void TCOzelFormEx::KapatilmisHareketlerAc(const TGridKayit& row)
{
    // A row with nothing closed has no partners to list, so no box opens.
    if (row.KapatilmisTutar <= 0)
        return;
    TKorGridBoxParams box = ClosedRowsBox(ListClosedAgainst(row), !row.IsDebit());
    if (!ShowKorGridBox(box) || box.ReturnValue != 1 || box.ResultList.empty())
        return;
    if (ShowMessageDialog(Msg(5, 2891, "Undo the closings of the ticked movements?"), mkYesNoLoss) != mrYes)
        return;
    // Looking at the list needs no right. Right and marks are checked after the user's yes,
    // directly before the pairs are removed.
    NeedRightToUndo();
    std::vector<int> others;
    for (const TPickedRow& ticked : box.ResultList)
        others.push_back(StrToIntNoSeparators(ticked["INC_KEY_NUMBER"]));
    UndoClosingsBetween(row, others);
    HareketleriGetir();
}
