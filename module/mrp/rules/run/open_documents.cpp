#include "module/mrp/rules/run/open_documents.h"
#include "module/core/session/session.h"
#include "module/data/dataset/xquery.h"
#include "module/mrp/rules/params/rows.h"
#include "module/mrp/rules/recipes/sources.h"

namespace mrp {

QStringList SirketListesi(const TMRPProcessOptions& Secenekler)
{
    const QString own = QString::fromStdString(NeededSession().Login().company);
    QStringList companies{QString()};
    for (const QString& line : Secenekler.SecSirketListText.split('\n'))
        if (const QString company = line.trimmed().toLower(); company != own)
            companies += company;
    companies.removeDuplicates();  // each counts once
    return companies;
}

static QString DueBetween(const char* column, QDate first, QDate last)
{
    QString condition = QString(column) + " is not null";
    if (first.isValid())
        condition += Sql(" and %1 >= %2", SqlPiece{column}, first.startOfDay());
    if (last.isValid())
        condition += Sql(" and %1 <= %2", SqlPiece{column}, last.startOfDay());
    return condition;
}

// Without factories the session's branches count.
static SqlPiece OfPlant(const TGirdiKaynagi& source, const TMRPPlants& plants)
{
    const QString& code = source.Secenekler.PlantCode;
    if (!plants.IsPlantFilterActive(code))
        return {"true"};
    const TMRPSubeDepoParams& own = plants.FindIt(code);
    const QString branches = own.SubeListSQL("l.sube_kodu").text, depots = own.DepoListSQL("l.depo_kodu").text;
    if (own.branches.empty() || own.depots.empty())
        return {own.branches.empty() ? depots : branches};
    return {'(' + branches + " or " + depots + ')'};
}

// FIRMA_DOVTUT is what was delivered or taken over. A closed line brings nothing more, nor does an order that is being
// typed, nor the head of a parcel, whose contents have lines of their own.
static QString OpenLines(
    char kind, const char* lines, const char* headers, char letter, const QString& due, const SqlPiece& place)
{
    return Sql("select %1, l.stok_kodu, l.yapkod, l.sthar_testar, sum(l.sthar_gcmik - coalesce(l.firma_dovtut, 0))"
               " from %2 l where l.sthar_ftirsip = %4 and coalesce(l.sthar_htur, 'H') <> 'K' and %5 and %6"
               " and l.sthar_gcmik > coalesce(l.firma_dovtut, 0) and coalesce(l.l_yedek9, 0) <> -1"
               " and not exists (select from %3 h where h.update_kodu = 'Y' and h.sube_kodu = l.sube_kodu"
               " and h.ftirsip = l.sthar_ftirsip and h.fatirs_no = l.fisno and h.cari_kodu = l.sthar_aciklama)"
               " group by 2, 3, 4",
        kind, SqlPiece{lines}, SqlPiece{headers}, letter, SqlPiece{due}, place);
}

static QString Between(const QString& first, const QString& last)
{
    QStringList limits;
    if (!first.isEmpty())
        limits += Sql("l.isemrino >= %1", first);
    if (!last.isEmpty())
        limits += Sql("l.isemrino <= %1", last);
    return limits.join(" and ");
}

static QString OpenWorkOrders(const TGirdiKaynagi& source, const TMRPPlants& plants, QDate first, QDate last)
{
    const TMRPProcessOptions& options = source.Secenekler;
    QStringList where{"coalesce(l.kapali, 'H') <> 'E'", DueBetween("l.teslim_tarihi", first, last)};
    if (plants.IsPlantFilterActive(options.PlantCode))
        where += WorkOrdersOfPlant(plants, options.PlantCode).text;
    if (!source.Par.ReworklerMGPyeDahilEt)
        where += "coalesce(l.rework, 'H') <> 'E'";
    if (const QString among = Between(options.IsEmNo__1, options.IsEmNo__2); !among.isEmpty())
        where += among;
    if (const QString without = Between(options.IsEmHaricNo__1, options.IsEmHaricNo__2); !without.isEmpty())
        where += "not (" + without + ')';
    return "select 'I', l.stok_kodu, l.yapkod, l.teslim_tarihi,"
           " sum(greatest(l.miktar - ksf_isemriuretimmiktar(l.isemrino, l.stok_kodu, l.yapkod), 0))"
           " from isemri l where "
        + where.join(" and ") + " group by 2, 3, 4";
}

static QString OpenDocuments(const TGirdiKaynagi& source, const TMRPPlants& plants, QDate first, QDate last)
{
    const TMRPProcessOptions& options = source.Secenekler;
    const bool ofPlant = plants.IsPlantFilterActive(options.PlantCode);  // its branches may not be the session's
    const QString due = DueBetween("l.sthar_testar", first, last);
    const SqlPiece place = OfPlant(source, plants);
    QStringList parts;
    if (options.SipKont)
        parts += OpenLines(
            'S', ofPlant ? "tblsipatra" : "sipatra", ofPlant ? "tblsipamas" : "sipamas", '7', due, place);
    if (options.TalepKontrol)
        parts += OpenLines(
            'T', ofPlant ? "tbltekliftra" : "tekliftra", ofPlant ? "tblteklifmas" : "teklifmas", 'C', due, place);
    if (options.IsEmKontrolCB)
        parts += OpenWorkOrders(source, plants, first, last);
    return parts.join(" union all ");
}

// Runs on the connection of each company that counts.
static void InCompanies(const TGirdiKaynagi& source, auto read)
{
    for (const QString& company : SirketListesi(source.Secenekler)) {
        if (company.isEmpty()) {
            read(Database(), source.Fabrikalar);
            continue;
        }
        TXQuery query;
        query.SwitchMultiLogin(company);
        read(query.DataBase(), TMRPPlants::Load(query.DataBase()));
    }
}

std::vector<TAcikBelge> AcikBelgeleriOku(const TGirdiKaynagi& Kaynak, QDate ilk, QDate son)
{
    std::vector<TAcikBelge> found;
    const TMRPProcessOptions& options = Kaynak.Secenekler;
    if (!options.SipKont && !options.TalepKontrol && !options.IsEmKontrolCB)
        return found;
    InCompanies(Kaynak, [&](TKorvanBaseDbConnection& company, const TMRPPlants& plants) {
        const auto result = company.run(OpenDocuments(Kaynak, plants, ilk, son).toStdString());
        for (TRowReader row(*result); row.Next();) {
            const char kind = row.Letter();
            TAcikBelge document;
            document.Stok.stock = row.Code(Kaynak.Ids);
            document.Stok.variant = row.Code(Kaynak.Ids);
            document.Gelen.Tarih = row.Day();
            (kind == 'S'          ? document.Gelen.Siparis
                    : kind == 'T' ? document.Gelen.Talep
                                  : document.Gelen.IsEmri) = row.Number();
            found.push_back(document);
        }
    });
    return found;
}

std::vector<TSaticiSiparisi> SaticiSiparisleriniOku(const TGirdiKaynagi& Kaynak, QDate ilk)
{
    std::vector<TSaticiSiparisi> found;
    const bool ofPlant = Kaynak.Fabrikalar.IsPlantFilterActive(Kaynak.Secenekler.PlantCode);
    const auto result = Database().run(
        Sql("select l.stok_kodu, l.yapkod, l.sthar_aciklama, l.sthar_testar,"
            " sum(case l.sthar_htur when 'K' then coalesce(l.firma_dovtut, 0) else l.sthar_gcmik end)"
            " from %1 l where l.sthar_ftirsip = '7' and coalesce(l.l_yedek9, 0) <> -1 and %2 and %3"
            " group by 1, 2, 3, 4",
            SqlPiece{ofPlant ? "tblsipatra" : "sipatra"}, SqlPiece{DueBetween("l.sthar_testar", ilk, {})},
            OfPlant(Kaynak, Kaynak.Fabrikalar))
            .toStdString());
    for (TRowReader row(*result); row.Next();) {
        TSaticiSiparisi order;
        order.Stok.stock = row.Code(Kaynak.Ids);
        order.Stok.variant = row.Code(Kaynak.Ids);
        order.CariKodu = row.Code(Kaynak.Ids);
        order.Siparis.Tarih = row.Day();
        order.Siparis.Miktar = row.Number();
        found.push_back(order);
    }
    return found;
}

}  // namespace mrp
