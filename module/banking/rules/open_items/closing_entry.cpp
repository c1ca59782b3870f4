/*
 * Opens the screen on which a user closes open items, found by name in a library that is loaded at
 * run time. The checks go from the cheapest to the lookup itself, and a setting chooses between
 * two entry points with different parameters.
 */
#include "module/banking/rules/open_items/closing_entry.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "platform/system/suite_libraries.h"
#include "platform/ui/questions.h"

static bool NotOffered(const QString& reason)
{
    ShowMessageDialog(reason, mkNotice);
    return false;
}

static const TSpecialParam classicClosingForm{
    "OZELHES", "KLASIKFORM", 44022, "Open items are closed in the company's older screen, where it"};

bool OzelHesapKapat(const QString& CariKod, bool BorcMu, int IncKeyNo, const std::optional<QStringList>& IncKeyList,
    TComponent* AOwner, bool CariDisable)
{
    TBasisClass& session = NeededSession();
    if (session.Company().Yedek19 || session.State().NoUIMode)
        return false;
    // An empty list ends here; no list at all means the single key in IncKeyNo.
    if (IncKeyList && IncKeyList->isEmpty())
        return NotOffered(Msg(10, 1360, "There are no movements to close."));
    if (!HasSuiteLibrary(open_items::Library))
        return NotOffered(open_items::Library + Msg(10, 1362, "could not be loaded.").prepend(' '));
    // A company may put a screen of its own under the older name.
    if (classicClosingForm.IsOn()) {
        // Takes key and list apart; the newer screen takes a list alone, so key 42 becomes {"42"}.
        // If the chosen function is missing, the other is not tried.
        if (const auto close = GetModuleDLLProc<open_items::OzelHesapKapatmaEx>(
                open_items::Library, "OzelHesapKapatmaEx"))
            return close(session, CariKod, BorcMu, IncKeyNo, IncKeyList.value_or(QStringList()));
    } else if (const auto show = GetModuleDLLProc<open_items::OzelHesapEkrani>(
                   open_items::Library, "OzelHesapEkrani")) {
        return show(CariKod, BorcMu, IncKeyList.value_or(QStringList{QString::number(IncKeyNo)}), AOwner, CariDisable);
    }
    return NotOffered(Msg(10, 1361, "The closing of open items is not installed."));
}
