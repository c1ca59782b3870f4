// The tracked drugs or medical devices of a line, which travel with its e-invoice. Each operation answers whether it
// has written rows.
#pragma once
#include "module/invoice/engine/details/line_details.h"
#include "module/ui/pickers/grid_box.h"

class TIlacPTRManager {
public:
    TIlacPTRManager(TComponent* owner, const TGnlKalem& line) : owner(owner), line(line), store(DrugRows, line) {}
    bool AddFromXmlFile();  // the user ticks what to take; what bears a barcode of the stock is ticked already
    bool ImportFromExcel();
    bool ReadAndDeleteFromDB(bool readOnly);
private:
    std::vector<int> Choose(
        const QString& caption, const std::vector<TDetailRow>& rows, const QStringList& ticked = {});
    QSet<QString> Barcodes() const;
    TComponent* const owner;
    const TGnlKalem& line;
    const TLineDetails store;
};
