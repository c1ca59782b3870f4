#include "suite/designs/design_store.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/ui/controls/table_picker.h"
#include "module/ui/framework/print_preview.h"
#include "platform/base/errors.h"

static CachedRows DesignsWhere(const QString& condition)
{
    return CachedRows(Database().run(("Select DIZAYNNO, DZNADI, DZNACIK, METIN From TBLDIZAYNSABIT Where " + condition
        + " Order By SUBE_KODU Desc, DIZAYNNO")
                                         .toStdString()));
}

static QString OfModule(int module)
{
    return Sql("DIZAYNTIPI = %1 And SUBE_KODU In (%2, -1)", module, NeededSession().Branch());
}
// Bank transfers and e-producer receipts have one type: the designs of the receipts are those that give values.
static CachedRows PaperDesigns(int module, bool givingValues = false)
{
    constexpr int shared = 21;
    const char* const own = module != shared ? ""
        : givingValues                       ? " And METIN ~ '(?n)^value '"
                                             : " And METIN !~ '(?n)^value '";
    return DesignsWhere(OfModule(module) + " And GRSDZN = 'E' And BASIM = 'E'" + own);
}

static TStoredDesign FirstDesign(const CachedRows& rows, const QString& asked)
{
    if (!rows.Found())
        RaiseWarning(Msg(26024, "The print design was not found:") + ' ' + asked);
    return {rows.Integer("DIZAYNNO"), rows.Text("DZNADI"), rows.Text("METIN")};
}

TStoredDesign DesignByNumber(int number)
{
    return FirstDesign(DesignsWhere(Sql("DIZAYNNO = %1", number)), QString::number(number));
}

TStoredDesign DesignByName(int module, const QString& name)
{
    return FirstDesign(DesignsWhere(OfModule(module) + Sql(" And DZNADI = %1", name)), name);
}

std::optional<TStoredDesign> UsualDesign(int module)
{
    const CachedRows rows = PaperDesigns(module, true);
    return rows.Found() ? std::optional(FirstDesign(rows, {})) : std::nullopt;
}

std::optional<TStoredDesign> ChooseDesign(int module)
{
    const CachedRows rows = PaperDesigns(module);
    if (rows.RowCount() < 2 || !CanShowPrintPreview())
        return FirstDesign(rows, Msg(1851, "Design type") + ' ' + QString::number(module));
    TPickerRequest request{.columns = {{"DIZAYNNO", "#26002"}, {"DZNADI", "#1852"}, {"DZNACIK", "#-201"}},
        .caption = Msg(26001, "Design picker")};
    for (int i = 0; i < rows.RowCount(); i++)
        request.rows.push_back({rows.Text("DIZAYNNO", i), rows.Text("DZNADI", i), rows.Text("DZNACIK", i)});
    const auto picked = ShowTablePicker(request);
    return picked ? std::optional(DesignByNumber(picked->Key().toInt())) : std::nullopt;
}
