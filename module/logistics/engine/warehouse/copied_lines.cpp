/*
 * Turns the loaded lines of a stored document into lines of a new one, by copying their serials
 * and then clearing the keys and links that point to the source.
 */
#include "module/logistics/engine/warehouse/copied_lines.h"
#include "module/invoice/document/document.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/parcels.h"
#include "module/stock/serials/serial_records.h"

void BeginLinesAnew(TGnlFat& document)
{
    const TKalemListesi& lines = document.FGnlKalemler.KlmList();
    QList<int> keys;
    for (const TGnlKalemPtr& line : lines)
        keys += line->IncKeyNo;
    // Serials are found by IncKeyNo, so they are fetched for all lines at once and attached to
    // each before ForgetRow is called on it.
    const QHash<int, TSeriListesi> serials = document.FSeriListe ? LoadLineSerials(keys) : QHash<int, TSeriListesi>();
    for (const TGnlKalemPtr& line : lines) {
        if (const auto own = serials.find(line->IncKeyNo); own != serials.end()) {
            TSeriListesi copied = *own;
            for (TSeri_Rec& serial : copied) {
                serial.GcKodu = QChar();  // as the new line goes
                serial.IrsInc = serial.SiraNo = serial.Yedek4 = 0;
            }
            // The line gets a list of its own, so changing it leaves the loaded one alone.
            line->Seriler = std::make_shared<TSeriListesi>(std::move(copied));
        }
        ForgetRow(*line);
        line->IncKeyNo2 = line->Irs_Inckeyno = line->STra_SIPKONT = line->Stra_IrsKont = 0;
        line->STra_SIPNUM.clear();
        line->Irsaliyeno.clear();
        line->Hucreler.reset();
    }
}
