/*
 * Reads the address of the statement page from the settings, checks it and shows the page. On a
 * web style desktop the shell opens it; otherwise a modal window with a browser of its own does.
 */
#include "module/banking/dialogs/online/account_statement.h"
#include "module/core/settings/switches.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/framework/modal.h"
#include "module/ui/services/service_call.h"
#include "platform/system/shell.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/web_view.h"

namespace {
class TfrmOnlineAccountStatement : public TKorForm {
public:
    // Starts loading while the form is being built, before it is shown.
    explicit TfrmOnlineAccountStatement(const QString& address)
        : TKorForm(nullptr, "frmOnlineAccountStatement", {.tag = 34600, .width = 1100, .height = 660, .catalogue = 1})
    {
        Browser->NavigateToURL(address);
    }
    bool NeedsFormNavigator() const override { return false; }
    Ctl<TPanel> pnlMain{this, "pnlMain", {.align = alClient}};
    Ctl<TKorWebBrowser> Browser{pnlMain, "Browser", {.align = alClient}};
};
}

void ShowOnlineAccountStatement()
{
    const QString address = NeededServiceSetting("ONLINEBANKA", "HESAPOZETIURL");
    // Comes before the branch, so that the address is checked whichever way it is opened.
    CheckServiceAddress(address);
    if (IsWebStyleDesktop())
        return OpenWithShell(address);
    ShowModalForm<TfrmOnlineAccountStatement>(address);
}
