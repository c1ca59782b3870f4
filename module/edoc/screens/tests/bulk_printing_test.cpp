// Stored e-documents are printed in bulk, and saved as XML files.
#include "module/dispatch/screens/tests/menu_user.h"
#include "module/edoc/dialogs/viewer/printer_form.h"
#include "module/edoc/engine/exchange/tests/trading.h"
#include "module/edoc/screens/printing/bulk_forms.h"
#include "module/edoc/screens/printing/xml_form.h"
#include "module/entry/demo_edocuments.h"
#include "platform/system/files.h"
#include <QDir>

static QString Numbers(const TKorvanGrid2& list)
{
    QStringList numbers;
    for (int record = 0; record < list.RowCount(); record++)
        numbers += list.View().Value(record, *list.GetColumnByPropName("GIB_FATIRS_NO")).toString().remove(3, 12);
    return numbers.join(' ');
}

int main()
{
    const TTwoCompanies companies;
    AddDemoEDocuments(*companies.demo, *companies.partner);
    TMenuUser user;
    auto& invoices = user.Open<TTopluEfaturaBasimi>(92);
    CHECK_SAME(Numbers(*invoices.List), "");
    TFaturaMainForm::Of(NeededSession()).Free();
    return failures;
}
