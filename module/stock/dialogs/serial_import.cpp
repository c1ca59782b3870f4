#include "module/stock/dialogs/serial_import.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/stock/dialogs/serial_form.h"
#include "platform/base/errors.h"

TSeriExcelData TSeriExcelData::Read(const TImportList::TCells& cells)
{
    const QString expiry = cells["SKT"];
    const std::optional<QDateTime> date = expiry.isEmpty() ? QDateTime() : ParseDate(expiry);
    if (!date)
        RaiseWarning(Msg(24060, "%1 is no date.").arg(expiry));
    return {cells["SeriNo"], cells["SeriNo2"], cells["SeriNo3"], cells["SeriNo4"], TextToFloat(cells["Miktar"]),
        TextToFloat(cells["Miktar2"]), cells["Aciklama1"], cells["Aciklama2"], cells["Aciklama3"], cells["Aciklama4"],
        *date, cells["Barkod"]};
}

TSeri_Rec TSeriExcelData::Serial() const
{
    return {
        SeriNo, Miktar, SeriNo2, SeriNo3, SeriNo4, Miktar2, Aciklama1, Aciklama2, Aciklama3, Aciklama4, SKT, Barkod};
}

static QStringList ImportSerials(TSeriGirisi& entry, const std::vector<TImportList::TCells>& rows)
{
    QStringList refusals(qsizetype(rows.size()));
    TSeriListesi offered;
    std::vector<qsizetype> places;
    for (qsizetype i = 0; i < refusals.size(); i++)
        try {
            offered.push_back(TSeriExcelData::Read(rows[size_t(i)]).Serial());
            if (entry.card.single && offered.back().Miktar == 0)
                offered.back().Miktar = 1;
            places.push_back(i);
        } catch (const EKorvanWarning& unreadable) {
            refusals[i] = QString::fromUtf8(unreadable.what());
        }
    for (size_t i = 0; const TSeriRed& answer : entry.Add(std::move(offered)))
        refusals[places[i++]] = answer.text;
    return refusals;
}

TImportList SerialImportList(TSeriGirisi& entry)
{
    TImportList list{{}, [&entry](const auto& rows) { return ImportSerials(entry, rows); }};
    for (const TSerialColumn& column : SerialColumns())
        if (column.importName && SerialFieldInUse(column.field))
            list.Fields.emplace_back(column.importName, column.title);
    return list;
}
