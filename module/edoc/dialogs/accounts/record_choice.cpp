// Which stored e-document a typed document stands for: the entry form asks as a purchase is begun, and from its menu.
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/edoc/engine/records/envelope_records.h"
#include "module/edoc/engine/records/rows.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/links/document_screens.h"
#include "module/ui/controls/table_picker.h"

// His e-documents that stand for nothing yet and were not refused. Our own are such when they were loaded from a file.
static CachedRows UnlinkedEDocumentsOf(const TUstBilgiler& header)
{
    const bool sale = header.FtIrSip == afSFat, waybill = !sale && header.FtIrSip != afAFat;
    const QString taxNumber = header.Cari.Vergi_Numarasi.trimmed();
    return edoc::Read(
        QString("select e.inckeyno, e.gib_fatirs_no, e.tarih, m.geneltoplam from efatura e "
                "left join %1 m on m.efatinckeyno = e.inckeyno where e.ftirsip = $1 and e.fatirs_no is null "
                "and e.%2 = $2 and e.yedek7 is null and not exists (select from tblefatyanit "
                "where refzarfid = e.uuid and durum = 1) order by e.tarih desc, e.gib_fatirs_no")
            .arg(GetSourceLinkTable(waybill), sale ? "alicivno" : "sendervno"),
        {sale             ? "1"
                : waybill ? "4"
                          : "2",
            taxNumber.isEmpty() ? header.Cari.TCKimlikNo.trimmed() : taxNumber});
}

// Both answer a row; -1: none.
static int PickEDocument(const CachedRows& candidates)
{
    TPickerRequest request{.columns = {{"GIB_FATIRS_NO", "#32275"}, {"TARIH", "#151"}, {"GENELTOPLAM", "#824", true}},
        .caption = "#31374"};
    QStringList numbers;
    for (int row = 0; row < candidates.RowCount(); ++row) {
        numbers << candidates.Text("gib_fatirs_no", row);
        request.rows.push_back(
            {numbers.last(), DateText(candidates.Date("tarih", row)), candidates.Text("geneltoplam", row)});
    }
    const std::optional<TPickedRow> picked = ShowTablePicker(request);
    return picked ? int(numbers.indexOf(picked->Key())) : -1;
}

// The only one is taken unasked, unless the document has an official number that is not its own.
static int FindEDocument(const CachedRows& candidates, const QString& officialNumber)
{
    for (int row = 0; row < candidates.RowCount(); ++row)
        if (candidates.Text("gib_fatirs_no", row) == officialNumber)
            return row;
    if (!candidates.Found())
        return -1;
    return candidates.RowCount() == 1 && officialNumber.isEmpty() ? 0 : PickEDocument(candidates);
}

static bool ChooseEDocument(const TScreenCall& call)
{
    TUstBilgiler& header = call.document.Ust;
    const CachedRows candidates = UnlinkedEDocumentsOf(header);
    const int row = FindEDocument(candidates, header.Gib_Fatirs_No.trimmed());
    if (row < 0)
        return false;
    call.document.fFatnoLinkedEfatnoId = candidates.Integer("inckeyno", row);
    header.Gib_Fatirs_No = candidates.Text("gib_fatirs_no", row);
    return true;
}

static const TScreenEntry eDocumentChoice{TDocScreen::EDocumentChoice, ChooseEDocument};
