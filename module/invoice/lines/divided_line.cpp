#include "module/invoice/lines/divided_line.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/lines/line_rules.h"
#include "module/invoice/lines/line_serials.h"

bool IsInOnePiece(const TGnlKalem& line)
{
    return (line.SeriTakibi == 'E' && IsMiktarsizSeri()) || line.STra_GCMIK2 != 0 || line.Isk_Flag != itOran
        || line.KalemDetay.GEKAPTutar != 0;
}

void DivideSerials(const TGnlKalem& line, std::vector<TGnlKalem>& pieces)
{
    TSeriListesi serials = line.Seriler ? *line.Seriler : LoadLineSerials(line.IncKeyNo);
    if (serials.empty())
        return;
    for (TGnlKalem& piece : pieces)
        piece.Seriler = std::make_shared<TSeriListesi>(TakeSerials(serials, SerialQuantityOf(piece)));
}
