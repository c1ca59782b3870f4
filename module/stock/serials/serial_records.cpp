/*
 * Turns rows of tblseritra into lists of serials by document line, and divides such lists by
 * quantity. SerialOfRow is the one place here that ties columns to fields, and both loaders go
 * through it.
 */
#include "module/stock/serials/serial_records.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"

double TSeriListesi::Toplam() const
{
    long double sum = 0;
    for (const TSeri_Rec& serial : *this)
        sum += serial.Miktar;
    return double(sum);
}

// Works on both lists: what is taken leaves from, whose used up serials stay in it with 0. Lots of
// 5 and 4 and a quantity of 7 give 5 and 2, and leave 0 and 2. If from holds too little, the
// result is simply smaller, so the caller has to compare.
TSeriListesi TakeSerials(TSeriListesi& from, double quantity)
{
    TSeriListesi taken;
    for (TSeri_Rec& serial : from) {
        const double part = std::min(quantity, serial.Miktar);
        if (part <= 0)
            continue;
        taken.push_back(serial);
        taken.back().Miktar = part;
        // Without rounding, 0.8 less 0.7 would leave slightly more than 0.1, and after a serial of
        // 0.1 a tiny rest would still be taken from the next one.
        serial.Miktar = RoundToDecimals((long double)serial.Miktar - part, 8);
        quantity = RoundToDecimals((long double)quantity - part, 8);
    }
    return taken;
}

TSeri_Rec SerialOfRow(const CachedRows& rows, int row)
{
    // The numbering shifts: ACIK1 is SeriAcik, while ACIK2 and ACIK3 are SeriAciklama1 and 2.
    // SerialWriter writes them back by the same pairs.
    return {.SeriNo = rows.Text("SERI_NO", row),
        .Miktar = rows.Float("MIKTAR", row),
        .SeriAcik = rows.Text("ACIK1", row),
        .SeriNo3 = rows.Text("SERI_NO_3", row),
        .SeriNo4 = rows.Text("SERI_NO_4", row),
        .Miktar2 = rows.Float("MIKTAR2", row),
        .SeriAciklama1 = rows.Text("ACIK2", row),
        .SeriAciklama2 = rows.Text("ACIK3", row),
        .Aciklama4 = rows.Text("ACIKLAMA_4", row),
        .Aciklama5 = rows.Text("ACIKLAMA_5", row),
        .SKT = rows.Date("SON_KULLANMA_TARIHI", row),
        .Barkod = rows.Text("BARKOD", row),
        .HucreKodu = rows.Text("YEDEK1", row),
        .GcKodu = rows.Flag("GCKOD", QChar(), row),
        .Yedek4 = rows.Text("YEDEK4", row).toInt(),
        .IrsInc = rows.Integer("STRA_INC", row),
        .SiraNo = rows.Integer("INCKEYNO", row),
        .Aktarilan = rows.Float("AKTARILAN_MIKTAR", row)};
}

QHash<int, TSeriListesi> LoadLineSerials(const QList<int>& lines)
{
    QHash<int, TSeriListesi> serials;
    if (lines.isEmpty())
        return serials;
    const CachedRows rows(Database().run(
        Sql("select * from tblseritra where kayit_tipi='A' and stra_inc in %1 order by seri_no, inckeyno",
            SqlPiece{KeyList(lines)})
            .toStdString()));
    for (int row = 0; row < rows.RowCount(); row++) {
        TSeri_Rec serial = SerialOfRow(rows, row);
        serials[serial.IrsInc].push_back(std::move(serial));
    }
    return serials;
}

TSeriListesi LoadLineSerials(int IncKeyNo)
{
    return IncKeyNo > 0 ? LoadLineSerials(QList<int>{IncKeyNo}).value(IncKeyNo) : TSeriListesi();
}
