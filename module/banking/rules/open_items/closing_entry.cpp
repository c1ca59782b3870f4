#include "module/banking/rules/open_items/closing_entry.h"
#include "platform/system/suite_libraries.h"

bool OzelHesapKapat(const QString& CariKod, bool BorcMu, int IncKeyNo, const std::optional<QStringList>& IncKeyList,
    TComponent* AOwner, bool CariDisable)
{
    const auto show = GetModuleDLLProc<open_items::OzelHesapEkrani>(open_items::Library, "OzelHesapEkrani");
    return show
        && show(CariKod, BorcMu, IncKeyList.value_or(QStringList{QString::number(IncKeyNo)}), AOwner, CariDisable);
}
