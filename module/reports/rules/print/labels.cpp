/*
 * Makes the label rows for one line or all lines of a document and sends them to a design.
 * LabelData starts from the full print data, looks up serial numbers and barcodes once for the
 * whole document, and adds the list "Etiketler" beside the existing lists. Each label repeats the
 * fields of its line with a few put in front. PrintLineLabels passes the result to the depot's own
 * printing or to the label designs.
 */
#include "module/reports/rules/print/labels.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/core/text/text.h"
#include "module/invoice/document/document.h"
#include "module/invoice/lines/line_list.h"
#include "module/reports/rules/print/document_fields.h"
#include "module/ui/designs/design_library.h"
#include "platform/base/errors.h"

namespace {
struct LabelSerial {
    QString number, note;
    double quantity = 0;
};

std::map<int, std::vector<LabelSerial>> SerialsByLine(const TGnlFat& document)
{
    if (document.IsSiparis() || document.IsTalepTeklif() || document.GetProformaMi())  // their keys are of other tables
        return {};
    QStringList keys;
    // A line without a key has not been stored, so no serial numbers can be found for it.
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
        if (line->IncKeyNo)
            keys += QString::number(line->IncKeyNo);
    // A MIKTAR of 0 gives way to AKTARILAN_MIKTAR, and to 0 if that is null. The order by INCKEYNO
    // decides which serial number counts as the first.
    const CachedRows rows(Database().run(
        Sql("Select STRA_INC, SERI_NO, ACIK1, Coalesce(Nullif(MIKTAR, 0), AKTARILAN_MIKTAR, 0) MIKTAR From SERITRA"
            " Where STRA_INC In %1 Order By INCKEYNO",
            keys)
            .toStdString()));
    std::map<int, std::vector<LabelSerial>> serials;
    for (int i = 0; i < rows.RowCount(); i++)
        serials[rows.Integer("STRA_INC", i)].push_back(
            {rows.Text("SERI_NO", i), rows.Text("ACIK1", i), rows.Float("MIKTAR", i)});
    return serials;
}

QString BarcodeKey(const QString& stock, const QString& size, int unit)
{
    // Units below 1 count as unit 1, on both the stored barcodes and the lines. The line break
    // keeps the parts apart, so "AB" with "C" differs from "A" with "BC".
    return QStringList{stock, size, QString::number(std::max(unit, 1))}.join('\n');
}

QHash<QString, QString> OwnBarcodes(const TGnlFat& document)
{
    QStringList stocks;
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
        stocks += line->STra_KOD;
    const CachedRows rows(Database().run(Sql(
        "Select STOK_KODU, YAPKOD, I_YEDEK1, BARKOD From STOKBAR Where STOK_KODU In %1 Order By BARKOD Desc", stocks)
                                             .toStdString()));
    QHash<QString, QString> barcodes;
    // Later rows overwrite earlier ones, and the sort is descending, so the lowest barcode
    // remains: of 200 and 100, 100 is kept.
    for (int i = 0; i < rows.RowCount(); i++)
        barcodes[BarcodeKey(rows.Text("STOK_KODU", i), rows.Text("YAPKOD", i), rows.Integer("I_YEDEK1", i))] =
            rows.Text("BARKOD", i);
    return barcodes;
}

// What is named first hides a field of the line. Barcodes hold no Turkish letters.
TDesignRow LabelOf(const TDesignRow& line, const QString& barcode, const LabelSerial& serial, TDesignRow first = {})
{
    first.insert(
        first.end(), {{"Barkod", TurkishToAscii(barcode)}, {"SeriNo", serial.number}, {"SeriAciklama", serial.note}});
    first.insert(first.end(), line.begin(), line.end());
    return first;
}
}

TDesignData LabelData(const TGnlFat& document, int chosen, TLabelOf kind)
{
    TDesignData data = DesignDataOf(document);
    // The labels must not carry the print key of the document itself.
    data.LogKey.clear();
    auto serials = kind == TLabelOf::Line ? std::map<int, std::vector<LabelSerial>>() : SerialsByLine(document);
    const QHash<QString, QString> barcodes = OwnBarcodes(document);
    std::vector<TDesignRow>& labels = data.Lists["Etiketler"];
    for (int i = 0; i < document.FGnlKalemler.KalemAdedi(); i++) {
        if (chosen != -1 && i != chosen)
            continue;
        const TGnlKalem& line = *document.FGnlKalemler.GetKalem(i);
        // The whole document was requested above, so row i of "Kalemler" belongs to line i.
        // Passing a single line there would break this match.
        const TDesignRow& fields = data.Lists["Kalemler"][size_t(i)];
        // A line without serial numbers gets an empty list here.
        const std::vector<LabelSerial>& own = serials[line.IncKeyNo];
        // Without a barcode for this size and unit, the stock code is printed.
        const QString barcode = barcodes.value(BarcodeKey(line.STra_KOD, line.Yapkod, line.Olcubr), line.STra_KOD);
        if (kind != TLabelOf::Serials)
            labels.push_back(LabelOf(fields, barcode, own.empty() ? LabelSerial() : own.front()));
        else
            for (const LabelSerial& serial : own)
                labels.push_back(LabelOf(fields, serial.number, serial,
                    {{"Miktar", TDesignNumber{serial.quantity, -1}}, {"Birim", line.OBR[1]}}));
    }
    // Also reached when the chosen index matches no line.
    if (labels.empty())
        RaiseWarning(Msg(26034, "There is no label to print."));
    return data;
}

bool PrintLineLabels(const TGnlFat& document, int line, TLabelOf kind)
{
    const TDesignData data = LabelData(document, line, kind);
    return kind == TLabelOf::Depot ? DepoBasimCagir(data) : PrintWithDesign(kLabelDesigns, data);
}
