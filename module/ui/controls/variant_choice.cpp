/*
 * Connects forms with the windows and the library in which variants are made. The wizard's
 * functions are looked up in EsnekSihirbaz at the time of the call; where they are not found, no
 * code comes back and no variants are made.
 */
#include "module/ui/controls/variant_choice.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/ui/framework/neighbours.h"
#include "platform/base/errors.h"
#include "platform/system/suite_libraries.h"

TCombinationDialog& CombinationDialog()
{
    // Null until somebody assigns a window through the reference, so it has to be tested before a
    // call.
    static TCombinationDialog dialog = nullptr;
    return dialog;
}

static auto FlexWizard()
{
    return GetModuleDLLProc<bool(TBasisClass&, const QString& stock, QString& code, int depot, bool)>(
        "EsnekSihirbaz", "OpenWizard");
}

bool HasFlexWizard() { return FlexWizard(); }

QString OpenFlexWizard(const QString& stock, int depot)
{
    QString code;
    const auto wizard = FlexWizard();
    // A code that the wizard has written is dropped unless it also returns true.
    return wizard && wizard(NeededSession(), stock, code, depot, false) ? code : QString();
}

void MakeVariants(const QString& stock, const std::vector<QHash<QString, QString>>& wanted)
{
    if (const auto make =
            GetModuleDLLProc<void(TBasisClass&, const QString& stock, const std::vector<QHash<QString, QString>>&)>(
                "EsnekSihirbaz", "MakeVariants"))
        make(NeededSession(), stock, wanted);
}

void ShowVariantCodeDetail(const QString& code)
{
    if (code.isEmpty())
        return;
    if (const Verdict may = CheckDateLockForDate({4, 341}, poView); !may)
        RaiseWarning(may.reason);
    ShowYapilandirmaInfo(code);
}
