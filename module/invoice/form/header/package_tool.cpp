// "Paket Çalıştır" in the window's menu: the suite runs the package that the company keeps for a kind of document.
#include "module/core/plugins/services.h"
#include "module/core/sql/literals.h"
#include "module/invoice/form/entry_form.h"
#include "module/ui/framework/window_menu.h"

namespace {
QString MovementLetter(const TBasisKorForm& window)  // empty: it has no packages
{
    static const QHash<int, QString> letters{
        {afSFat, "D"}, {afAFat, "B"}, {afSIrs, "C"}, {afAIrs, "A"}, {afDepo, "E"}, {afASip, "F"}, {afSSip, "G"}};
    const auto* form = dynamic_cast<const TGnlFatFrm*>(&window);
    return form ? letters.value(form->AltFat) : QString();
}

bool HasPackage(TBasisKorForm& window)
{
    const QString letter = MovementLetter(window);
    TXQuery templates;
    return !letter.isEmpty()
        && templates.RecSQL(Sql("Select HAREKET_TURU From SABLONMAS Where HAREKET_TURU = %1", letter));
}

void RunPackage(TBasisKorForm& window)
{
    if (const Verdict ran = RunSuitePackage(MovementLetter(window)); !ran && !ran.reason.isEmpty())
        ShowMessageDialog(ran.reason, mkWarning);
}

const bool packageTool = AddFormTool({22500, HasPackage, RunPackage});
}
