#include "module/ui/pickers/lookup_button.h"
#include "module/ui/framework/form_services.h"

TKorLookupEx::TKorLookupEx(TComponent* owner, const char* name) : TKorSpeedButton(owner, name)
{
    SetKorButtonType(kbtnRehber);
}

TRehberType& TKorLookupEx::AddLookup(const QString& sql, std::vector<TKolonType> columns, const QString& returnColumn)
{
    const auto taken = [&](const QString& name) {
        return std::ranges::any_of(LUpList.Rehber, [&](const auto& list) { return list->Numara == name; });
    };
    int number = 1;
    while (taken("KorvanRehber_" + QString::number(number)))
        number++;
    TRehberType& list = LUpList.Add();
    list.Numara = "KorvanRehber_" + QString::number(number);
    list.SQL = sql;
    list.Kolonlar.Kolon = std::move(columns);
    list.Kolonlar.GeriyeDonus = returnColumn;
    return list;
}

static QString Delimited(const QStringList& row)
{
    TStrings values;
    for (const QString& value : row)
        values.Add(value);
    return values.DelimitedText(';').trimmed();
}

void TKorLookupEx::Click()
{
    if (!Enabled())
        return;
    ResultStr.clear();
    OnBeforeLaunch(this);
    const auto answer = ShowKorvanRehber(LUpList);
    if (!answer || answer->GeriyeDonus.isEmpty())
        return;
    const QStringList& values = answer->GeriyeDonus;
    ResultStr = answer->MultipleValue ? Delimited(values) : values[0];
    SetControlText(LUCustomEdit, ResultStr);
    TKorSpeedButton::Click();
}
