/*
 * Lists the vouchers of the session's branch and opens one in detail. The two edit fields carry
 * the choice: a marked row is copied into them, while typing and links fill them directly. Double
 * click, Enter, button and link all end in ShowNamed, which looks the voucher up by those fields
 * before showing it.
 */
#include "module/banking/screens/vouchers/voucher_list.h"
#include "module/banking/dialogs/vouchers/voucher_detail.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/ui/framework/programs.h"
#include "platform/base/errors.h"

static const TPrograms voucherPrograms(
    900, {{11, 2, "Finans_Mi", "GenelDekontlar__11__2", 34717, OpenProgram<TDekontListesiFrm>}});

TDekontListesiFrm::TDekontListesiFrm(TComponent* owner)
    : TFormChild(owner, "DekontListesiFrm", {.tag = 34717, .width = 860, .height = 520, .catalogue = 1})
{
    TKorvanGrid2& list = *Dekontlar;
    list.CustomColumnsEnabled = list.RemoveWildCharFromQuery = false;
    list.StrColumns = {{Msg(34704, "Series"), "SERI_NO", 76}, {Msg(34705, "Voucher no"), "DEKONT_NO", 96},
        {Msg(34706, "Date"), "TARIH", 104}, {"Fiş No", "FISNO", 130}, {"Açıklama", "ACIKLAMA1", 270},
        {.Title = Msg(34708, "Debit"), .DataField = "BORC", .Width = 120, .NDSType = ndstTutar}};
    // The left join keeps a voucher that has no line numbered 1, with date and text empty. BORC
    // adds up only the lines whose B_A is 'B' and is null if there are none.
    list.SQL.SetText(Sql("Select M.SERI_NO, M.DEKONT_NO, T.TARIH, T.FISNO, T.ACIKLAMA1, (Select Sum(TUTAR + YEDEK3 - "
                         "YEDEK4 - YEDEK5) From TBLDEKOTRA B Where B.SUBE_KODU = M.SUBE_KODU And B.SERI_NO = M.SERI_NO"
                         " And B.DEKONT_NO = M.DEKONT_NO And B.B_A = 'B') BORC From TBLDEKOMAS M Left Join TBLDEKOTRA T"
                         " On T.SUBE_KODU = M.SUBE_KODU And T.SERI_NO = M.SERI_NO And T.DEKONT_NO = M.DEKONT_NO And"
                         " T.SIRA_NO = 1 Where M.SUBE_KODU = %1 Order By M.SERI_NO Desc, M.DEKONT_NO Desc",
        NeededSession().Branch()));
    list.InitGrid2();
    list.SetFilterRow(true);
    list.OnFocusedChanged = Method(this, &TDekontListesiFrm::TakeChosen);
    list.OnCellDblClick = Method(this, &TDekontListesiFrm::DekontlarDblClick);
    list.SetActive(true);
}

void TDekontListesiFrm::TakeChosen(TComponent*)
{
    // Leaves the fields as they are while the grid is not focused, so a number typed there is not
    // overwritten.
    if (!Dekontlar->Focused())
        return;
    // 1 and 2 are the places of SERI_NO and DEKONT_NO in StrColumns, so moving those columns means
    // changing these too.
    SERI_NO->SetText(Dekontlar->GetFilteredCells(1, Dekontlar->Row()));
    // Going through an integer drops leading zeros: 00000012 arrives as 12.
    SIRA_NO->SetText(QString::number(StrToIntNoSeparators(Dekontlar->GetFilteredCells(2, Dekontlar->Row()))));
}

void TDekontListesiFrm::DekontlarDblClick(TComponent*, int, TGridCol*)
{
    TakeChosen(this);
    ShowNamed(this);
}

// Enter shows the voucher whose number was typed, or the one that is marked in the list.
bool TDekontListesiFrm::DialogKey(uint16_t key, unsigned shift)
{
    const bool marked = ActiveControl() == Dekontlar && Dekontlar->Focused();
    // Both conditions look at the active control, so at most one holds. Enter anywhere else goes
    // to the base class.
    const bool typed = ActiveControl() == SIRA_NO && !SIRA_NO->Text().isEmpty();
    if (key != VK_RETURN || (!marked && !typed))
        return TFormChild::DialogKey(key, shift);
    if (marked)
        TakeChosen(this);
    ShowNamed(this);
    return true;
}

void TDekontListesiFrm::ApplyLinkValues(const std::vector<TControlValue>&)
{
    // Without a number ShowNamed would fall back on the row marked in the list, which the link
    // didn't ask for.
    if (!SIRA_NO->Text().isEmpty())
        ShowNamed(this);
}

void TDekontListesiFrm::ShowNamed(TComponent*)
{
    // The grid must get the focus first, as TakeChosen does nothing without it.
    if (SIRA_NO->Text().isEmpty() && Dekontlar->SetFocus())
        TakeChosen(this);
    const int branch = NeededSession().Branch(), number = LocalStrToInt(SIRA_NO->Text());
    const QString series = SERI_NO->Text().trimmed();
    if (!TXQuery().RecSQL(Sql("Select 1 From TBLDEKOMAS Where SUBE_KODU = %1 And SERI_NO = %2 And DEKONT_NO = %3",
            branch, series, number)))
        RaiseWarning(Msg(34700, "There is no such voucher"));
    DekontDetayGoster(branch, series, number);
}
