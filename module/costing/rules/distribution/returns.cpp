#include "module/costing/rules/distribution/returns.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"

std::vector<THizmetSthar> PrimIadeHareketleri(const QString& document, const QString& customer, QChar kind)
{
    TXQuery rows;
    rows.RecSQL(Sql("Select %4 From HIZMETSTHAR H Where H.STHAR_INCKEYNO In"
                    " (Select (-K::int) From HIZMETMALIYETMAS M Join HIZMETMALIYETTRA T On T.MASINCKEYNO = M.INCKEYNO"
                    "  Cross Join String_To_Table(T.STOKHAREKETLER, ',') K"
                    "  Where M.KAYNAKFATURA = %1 And M.CARIKODU = %2 And M.KAYNAKFATURATIPI = %3 And K Like '-%')"
                    " Order By H.STHAR_INCKEYNO",
        document, customer, kind, SqlPiece{THizmetStharReader::Columns("H", "")}));
    const THizmetStharReader reader(rows);
    std::vector<THizmetSthar> returns;
    for (; !rows.Eof(); rows.Next())
        returns.push_back(reader.Read());
    return returns;
}

void IadeleriDus(TMaliyetFisTra& cost, const std::vector<THizmetSthar>& returns)
{
    double THizmetSthar::*const measure =
        cost.DagitimTipi == dtTutar ? &THizmetSthar::StharNetTut : &THizmetSthar::StharMiktar1;
    for (const THizmetSthar& returned : returns) {
        double rest = returned.*measure;
        for (TMaliyetFisSthar& movement : cost.Hareketler) {
            if (rest <= 0)
                break;
            THizmetSthar& target = movement.HizmetSthar;
            if (target.StSabitStokKodu != returned.StSabitStokKodu)
                continue;
            const double taken = std::min(rest, target.*measure);
            rest -= taken;
            target.*measure -= taken;
        }
    }
    cost.IadeLIFO = true;
}
