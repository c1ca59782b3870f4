/*
 * Shows and stores how one branch posts to the ledger. Two flags of tblparam are folded into a
 * single choice on loading and unfolded again on saving, and that choice decides which check boxes
 * can be used. After the update the cached parameters are dropped and the session reads its own
 * again, so the new way applies without a new login.
 */
#include "module/invoice/setup/ledger_form.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/demand_right.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"

TMuhasebeAktarimFrm::TMuhasebeAktarimFrm(TComponent* owner)
    : TFormChild(owner, "MuhasebeAktarimFrm", {.tag = 9970, .border = bsToolWindow})
{
    Position = poScreenCenter;
    Yontem->SetStyle(csDropDownList);
    btnTamam->SetKorButtonType(kbtnOk);
    btnIptal->SetKorButtonType(kbtnCancel);
    btnIptal->Cancel = true;
}

void TMuhasebeAktarimFrm::FormCreate(TComponent* sender)
{
    TFormChild::FormCreate(sender);
    const CachedRows stored(NeededSession().Connection().run(
        "select muhenteg, muhcevrimici, muhterskayit, fisbas from tblparam where sube_kodu=$1",
        {std::to_string(NeededSession().Branch())}));
    // The order must match TWay, whose values serve as item indexes.
    for (const int way : {9972, 9973, 9974})
        Yontem->Items.Add(GetModuleMessageText(way, 1));
    // MUHCEVRIMICI counts only when MUHENTEG is 1: 1 and 0 give RowsForLedger, 1 and 1 give
    // AtOnce, and 0 with either gives Rows.
    Yontem->SetItemIndex(stored.Integer("MUHENTEG") != 1 ? Rows
            : stored.Integer("MUHCEVRIMICI") != 1        ? RowsForLedger
                                                         : AtOnce);
    TersKayit->SetChecked(stored.Integer("MUHTERSKAYIT") == 1);
    // Everything except H counts as printing, so K is shown ticked too.
    FisBas->SetChecked(stored.Flag("FISBAS") != 'H');
    const bool mayChange = CheckDateLockForDate({KorMdlNo, KorPrgNo}, poChange).allowed;
    Yontem->SetEnabled(mayChange);
    btnTamam->SetEnabled(mayChange);
    // Comes after Yontem is enabled or disabled, because the check boxes follow its state.
    YontemChange(nullptr);
}

void TMuhasebeAktarimFrm::YontemChange(TComponent*)
{
    // A box that is disabled keeps its tick, and btnTamamClick stores it all the same.
    TersKayit->SetEnabled(Yontem->Enabled() && Yontem->ItemIndex() != Rows);
    FisBas->SetEnabled(Yontem->Enabled() && Yontem->ItemIndex() == AtOnce);
}

// Where only users with the right print vouchers (K), it stays so.
void TMuhasebeAktarimFrm::btnTamamClick(TComponent*)
{
    DemandRight({KorMdlNo, KorPrgNo}, poChange);
    TBasisClass& session = NeededSession();
    const auto flag = [](bool on) { return on ? "1" : "0"; };
    // Unticked always gives H, even where K stood. Ticked leaves K alone and turns anything else
    // into E.
    session.Connection().run("update tblparam set muhenteg=$1, muhcevrimici=$2, muhterskayit=$3, fisbas=case when "
                             "$4='0' then 'H' when fisbas='K' then 'K' else 'E' end where sube_kodu=$5",
        {flag(Yontem->ItemIndex() != Rows), flag(Yontem->ItemIndex() == AtOnce), flag(TersKayit->Checked()),
            flag(FisBas->Checked()), std::to_string(session.Branch())});
    // The caches go first, so that nothing read from now on comes from the old values.
    ForgetParamQueries();
    session.ParamDoldur();
    Close();
}
