/*
 * Brings tracked products to one invoice line from an XML tracking file or an Excel sheet, and
 * shows or deletes the ones already stored. Both imports end in store.Add with the texts of each
 * product. The XML path and the deletion share one grid, Choose, which hands back only integer
 * keys: positions in the freshly read list for the first, keys of stored rows for the second. The
 * result is true only when at least one row was passed to the store or a deletion was confirmed.
 */
#include "module/invoice/dialogs/details/drug_details.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/engine/details/tracking_file.h"
#include "module/ui/import/data_import.h"
#include "platform/base/errors.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/loss_question.h"
#include <QFile>

namespace {
// The import compares the line's StokMevzuat with these two to decide which date and serial
// columns a sheet may leave out.
constexpr int DrugStock = 7, DeviceStock = 8;  // StokMevzuat

// Joins the row base of the import to the product, so that ShowExcelImport can fill a row whose
// Values() go straight to the store.
struct TPTSExcelData : TBaseExcel, TProduct {};
IMPORT_FIELDS(TPTSExcelData, IMPORT_FIELD(GTIN, .TitleDilKodu = 5781, .MaxLength = LongestTrackingText),
    IMPORT_FIELD(LotNumber, .TitleDilKodu = 5782, .MaxLength = LongestTrackingText),
    IMPORT_FIELD(ProductionDate, .TitleDilKodu = 5785), IMPORT_FIELD(ExpirationDate, .TitleDilKodu = 5784),
    IMPORT_FIELD(SerialNumber, .TitleDilKodu = 5783, .MaxLength = LongestTrackingText))
}

// Collects the codes by which AddFromXmlFile recognises the line's stock. The second half of the
// UNION is padded with NULLs because both halves need three columns, and the loop then reads every
// field of each row alike.
QSet<QString> TIlacPTRManager::Barcodes() const
{
    QSet<QString> barcodes;
    TXQuery q;
    q.RecSQL(Sql("SELECT BARKOD1, BARKOD2, BARKOD3 FROM TBLSTSABIT WHERE STOK_KODU = %1"
                 " UNION SELECT BARKOD, NULL, NULL FROM TBLSTOKBAR WHERE STOK_KODU = %1",
        QString(line.STra_KOD)));
    for (; !q.Eof(); q.Next())
        for (int i = 0; i < q.FieldCount(); i++)
            barcodes += q.Fields(i).AsString();
    // Unused barcode columns would leave an empty text in the set, and a product without a GTIN
    // would then count as one of this stock.
    barcodes.remove({});
    return barcodes;
}

// The keys of the rows that the user has ticked.
std::vector<int> TIlacPTRManager::Choose(
    const QString& caption, const std::vector<TDetailRow>& rows, const QStringList& ticked)
{
    // An empty list gives the same result as a cancelled grid, so the callers need no case of
    // their own for it.
    if (rows.empty()) {
        ShowMessageDialog(Msg(-7527, "There is nothing to show."), mkNotice);
        return {};
    }
    // Each source row is the key followed by the product's Values, so the columns must keep that
    // order. The key is hidden but is what ReturnField brings back.
    TKorGridBoxParams box{.AOwner = owner,
        .Caption = caption,
        .Columns = {{.FieldName = "Key", .FieldType = ftInteger, .Visible = false},
            {.Caption = "GTIN", .FieldName = "GTIN", .Width = 140},
            {.Caption = "#5782", .FieldName = "LotNumber", .Width = 140},
            {.Caption = "#5785", .FieldName = "ProductionDate", .FieldType = ftDate, .Width = 110},
            {.Caption = "#5784", .FieldName = "ExpirationDate", .FieldType = ftDate, .Width = 165},
            {.Caption = "#5783", .FieldName = "SerialNumber", .Width = 170}},
        .ReturnField = "Key",
        .SelectionField = true,
        .PreSelectedList = ticked,
        .Width = 800,
        .Height = 600,
        .ColumnMoving = true,
        .ApplyBestFit = false};
    for (const TDetailRow& row : rows)
        box.ListSource.push_back(QStringList{QString::number(row.Key)} + row.Values);
    std::vector<int> keys;
    if (ShowKorGridBox(box) && box.ReturnValue == 1)
        for (const TPickedRow& row : box.ResultList)
            keys.push_back(StrToIntNoSeparators(row["Key"]));
    return keys;
}

bool TIlacPTRManager::AddFromXmlFile()
{
    TOpenDialog dialog(nullptr);
    dialog.Title = Msg(5797, "Choose the tracking file");
    dialog.Filter = "Xml (*.xml)|*.xml|";
    if (!dialog.Execute())
        return false;
    QFile file(dialog.FileName);
    if (!file.open(QIODevice::ReadOnly))
        RaiseWarning(dialog.FileName + ": " + file.errorString());

    const QSet<QString> barcodes = Barcodes();
    std::vector<TDetailRow> found;
    QStringList ofThisStock;
    // The key of a product is its position in found, taken before it is appended: the third
    // product gets key 2, is ticked as "2" if its GTIN is a barcode of the stock, and is fetched
    // again by found.at(2).
    for (const QStringList& product : ReadTrackingFile(file)) {
        if (barcodes.contains(product.first()))  // its GTIN
            ofThisStock += QString::number(found.size());
        found.push_back({int(found.size()), product});
    }
    std::vector<QStringList> chosen;
    for (const int key : Choose(Msg(5798, "Products in the tracking file"), found, ofThisStock))
        chosen.push_back(found.at(size_t(key)).Values);
    store.Add(chosen);
    return !chosen.empty();
}

bool TIlacPTRManager::ImportFromExcel()
{
    // With StokMevzuat 7 the production date is optional, while expiration date and serial number
    // are required; with 8 it is the other way round. Any other value makes all three required.
    const auto setUp = [this](const QString& field, TKorFieldProperties& column) {
        if (field == "GTIN" && line.StokMevzuat == DrugStock)
            column.TitleDilKodu = 0;  // the name of the field is its title
        else if (field == "ProductionDate")
            column.Optional = line.StokMevzuat == DrugStock;
        else if (field == "ExpirationDate" || field == "SerialNumber")
            column.Optional = line.StokMevzuat == DeviceStock;
    };
    const auto sheet = ShowExcelImport(ImportClass<TPTSExcelData>(), {}, owner, {.OnFieldChangeAttribute = setUp});
    if (!sheet)
        return false;
    std::vector<QStringList> rows;
    for (const auto& row : *sheet)
        rows.push_back(static_cast<TPTSExcelData&>(*row).Values());
    store.Add(rows);
    return !rows.empty();
}

bool TIlacPTRManager::ReadAndDeleteFromDB(bool readOnly)
{
    // The grid is opened for readOnly too, since it is also the view of the stored rows. Ticks
    // made there are dropped before the question about deleting is reached.
    const std::vector<int> keys = Choose(Msg(5799, "Drug and medical device details"), store.Read());
    if (readOnly || keys.empty() || ShowMessageDialog(Msg(-7526, "Delete the chosen rows?"), mkYesNoLoss) != mrYes)
        return false;
    store.Delete(keys);
    return true;
}
