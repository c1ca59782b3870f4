/*
 * Turns the rows of a workbook into serials and offers them to the entry in one go. The field list
 * is cut to the columns in use and titled as in the grid; the answers of the entry then go back to
 * the workbook rows they belong to.
 */
#include "module/stock/dialogs/serial_import.h"
#include "module/stock/dialogs/serial_form.h"

IMPORT_FIELDS(TSeriExcelData, IMPORT_FIELD(SeriNo), IMPORT_FIELD(SeriNo2, .Optional = true),
    IMPORT_FIELD(SeriNo3, .Optional = true), IMPORT_FIELD(SeriNo4, .Optional = true),
    IMPORT_FIELD(Miktar, .NDSType = ndstMiktar), IMPORT_FIELD(Miktar2, .Optional = true, .NDSType = ndstMiktar),
    IMPORT_FIELD(Aciklama1, .Optional = true), IMPORT_FIELD(Aciklama2, .Optional = true),
    IMPORT_FIELD(Aciklama3, .Optional = true), IMPORT_FIELD(Aciklama4, .Optional = true),
    IMPORT_FIELD(SKT, .Optional = true), IMPORT_FIELD(Barkod, .Optional = true))

TImportRowClass SerialImportClass()
{
    TImportRowClass rows = ImportClass<TSeriExcelData>();
    for (const TSerialColumn& column : SerialColumns())
        if (column.importName) {
            // Each importName has to be the name of a field listed above, since the result of the
            // search is used directly.
            const auto field = std::ranges::find(rows.Fields, QString(column.importName), &TImportField::Name);
            field->Properties.Title = column.title;
            field->Properties.Hidden = !SerialFieldInUse(column.field);
        }
    return rows;
}

TSeri_Rec TSeriExcelData::Serial() const
{
    // The values go in by position, so their order has to follow the members of TSeri_Rec.
    return {
        SeriNo, Miktar, SeriNo2, SeriNo3, SeriNo4, Miktar2, Aciklama1, Aciklama2, Aciklama3, Aciklama4, SKT, Barkod};
}

void ImportSerials(TSeriGirisi& entry, const TImportRows& rows, const TOnImportProgressDone& done)
{
    TSeriListesi offered;
    std::vector<size_t> places;
    for (size_t i = 0; i < rows.size(); i++) {
        if (!rows[i]->CanImport())
            continue;
        offered.push_back(static_cast<const TSeriExcelData&>(*rows[i]).Serial());
        // A single serial without a quantity counts as one piece.
        if (entry.card.single && offered.back().Miktar == 0)
            offered.back().Miktar = 1;
        places.push_back(i);
    }
    // The answers come in the order of the offered serials. If row 1 cannot be imported, places is
    // 0, 2 and the second answer goes to row 2.
    for (size_t i = 0; const TSeriRed& answer : entry.Add(std::move(offered))) {
        const size_t place = places[i++];
        rows[place]->SetDurum(answer.text.isEmpty() ? dsImportSuccess : dsImportFail, answer.text);
        done(int(place));
    }
}
