/*
 * Reads from the database what is still to come: orders, requests and work orders that are not yet
 * fulfilled. OpenDocuments describes each kind that the options ask for as pieces of SQL, and the
 * readers build their own selects around them: sums by stock and day over all chosen companies,
 * the single lines of one stock, or the orders that are late. SaticiSiparisleriniOku stands apart
 * with a query of its own, because it wants what was ordered and not what is still open.
 */
#include "module/mrp/rules/run/open_documents.h"
#include "module/core/format/dates.h"
#include "module/core/session/session.h"
#include "module/data/dataset/xquery.h"
#include "module/mrp/rules/params/rows.h"
#include "module/mrp/rules/recipes/sources.h"
#include <set>

namespace mrp {

QStringList SirketListesi(const TMRPProcessOptions& Secenekler)
{
    const QString own = QString::fromStdString(NeededSession().Login().company);
    // The empty name stands for the company of the session and comes first. With "abc" logged in,
    // the lines "abc", "" and " XYZ" give "" and "xyz": the first is skipped, the blank one falls
    // together with the empty name, and the last is trimmed and put in lower case.
    QStringList companies{QString()};
    for (const QString& line : Secenekler.SecSirketListText.split('\n'))
        if (const QString company = line.trimmed().toLower(); company != own)
            companies += company;
    companies.removeDuplicates();  // each counts once
    return companies;
}

static QString DueBetween(const char* column, QDate first, QDate last)
{
    // A line without a date is left out even when no limits are given. An invalid date leaves its
    // side open, and both limits are inclusive.
    QString condition = QString(column) + " is not null";
    if (first.isValid())
        condition += Sql(" and %1 >= %2", SqlPiece{column}, first.startOfDay());
    if (last.isValid())
        condition += Sql(" and %1 <= %2", SqlPiece{column}, last.startOfDay());
    return condition;
}

// Without factories documents count where stocks do: in the places of production.
static SqlPiece OfPlant(const TGirdiKaynagi& source, const TMRPPlants& plants)
{
    const QString& code = source.Secenekler.PlantCode;
    // Without a plant filter, lines with branch -1 count as well. The brackets keep the "or"
    // together among the conditions that callers join with "and".
    if (!plants.IsPlantFilterActive(code))
        return {"(l.sube_kodu = -1 or " + plants.OfAll().Condition("l.sube_kodu", "l.depo_kodu").text + ')'};
    const TMRPSubeDepoParams& own = plants.FindIt(code);
    const QString branches = own.SubeListSQL("l.sube_kodu").text, depots = own.DepoListSQL("l.depo_kodu").text;
    // If only one of the lists is filled, its condition stands alone; if both are, a line belongs
    // to the plant by its branch or by its depot.
    if (own.branches.empty() || own.depots.empty())
        return {own.branches.empty() ? depots : branches};
    return {'(' + branches + " or " + depots + ')'};
}

namespace {
// "from" holds the tables together with the whole where clause, so a caller can append a further "
// and ..." or a " group by" directly. "document" fills three columns of the select, which has to
// be the same for each kind so that they fit into one union.
struct TOpenKind {  // the open documents of one kind: lines "l" of a table
    char kind;
    QString from;
    const char *due, *quantity, *document;  // its number, its supplier and the key of the line
};
}

// What was delivered or taken over is no longer open. A closed line brings nothing more, nor does an order that is
// being typed, nor the head of a parcel, whose contents have lines of their own.
static TOpenKind OpenLines(char kind, const char* lines, char letter, const QString& due, const SqlPiece& place)
{
    // A line of 100 of which 60 have come is open with 40. The comparison drops lines that are
    // fully delivered or more, so the difference selected below is above 0.
    const QString from = Sql(
        " from %1 l where l.sthar_ftirsip = %2 and coalesce(l.sthar_htur, 'H') <> 'K' and %3 and %4"
        " and l.sthar_gcmik > k_got_of_order(l.firma_dovtut, l.firma_dovmal, l.sthar_malfisk)"
        " and coalesce(l.l_yedek9, 0) <> -1",
        SqlPiece{lines}, letter, SqlPiece{due}, place);
    return {kind, from, "l.sthar_testar",
        "l.sthar_gcmik - k_got_of_order(l.firma_dovtut, l.firma_dovmal, l.sthar_malfisk)",
        "l.fisno, l.sthar_aciklama, l.inckeyno"};
}

// Either limit may be missing; without both the text is empty, and the caller has to leave the
// condition out.
static QString Between(const QString& first, const QString& last)
{
    QStringList limits;
    if (!first.isEmpty())
        limits += Sql("l.isemrino >= %1", first);
    if (!last.isEmpty())
        limits += Sql("l.isemrino <= %1", last);
    return limits.join(" and ");
}

static TOpenKind OpenWorkOrders(const TGirdiKaynagi& source, const TMRPPlants& plants, QDate first, QDate last)
{
    const TMRPProcessOptions& options = source.Secenekler;
    QStringList where{"coalesce(l.kapali, 'H') <> 'E'", DueBetween("l.teslim_tarihi", first, last)};
    where += plants.IsPlantFilterActive(options.PlantCode)
        ? WorkOrdersOfPlant(plants, options.PlantCode).text
        : plants.OfAll().Condition("coalesce(l.subekodu, k_sube())", "l.depo_kodu").text;
    if (!source.Par.ReworklerMGPyeDahilEt)
        where += "coalesce(l.rework, 'H') <> 'E'";
    if (const QString among = Between(options.IsEmNo__1, options.IsEmNo__2); !among.isEmpty())
        where += among;
    // The range is negated as a whole. With only a first number given, everything from that number
    // on is left out.
    if (const QString without = Between(options.IsEmHaricNo__1, options.IsEmHaricNo__2); !without.isEmpty())
        where += "not (" + without + ')';
    // More can be made than was ordered: 120 of 100 would give -20 and reduce the sum of other
    // work orders, so it counts as 0. The empty text and the 0 stand in the columns for supplier
    // and line key, which a work order does not fill.
    return {'I', " from isemri l where " + where.join(" and "), "l.teslim_tarihi",
        "greatest(l.miktar - ksf_isemriuretimmiktar(l.isemrino, l.stok_kodu, l.yapkod), 0)", "l.isemrino, '', 0"};
}

// The result is empty when the options ask for no kind, so callers that join the selects have to
// deal with that before they run anything.
static std::vector<TOpenKind> OpenDocuments(
    const TGirdiKaynagi& source, const TMRPPlants& plants, QDate first, QDate last)
{
    const TMRPProcessOptions& options = source.Secenekler;
    const QString due = DueBetween("l.sthar_testar", first, last);
    const SqlPiece place = OfPlant(source, plants);
    std::vector<TOpenKind> kinds;
    if (options.SipKont)
        kinds.push_back(OpenLines('S', "tblsipatratamam", '7', due, place));
    if (options.TalepKontrol)
        kinds.push_back(OpenLines('T', "tbltekliftratamam", 'C', due, place));
    if (options.IsEmKontrolCB)
        kinds.push_back(OpenWorkOrders(source, plants, first, last));
    return kinds;
}

// Runs on the connection of each company that counts.
static void InCompanies(const TGirdiKaynagi& source, auto read)
{
    for (const QString& company : SirketListesi(source.Secenekler)) {
        if (company.isEmpty()) {
            read(Database(), source.Fabrikalar);
            continue;
        }
        // Another company has its own branches and depots, so its plants are loaded from its own
        // database and not taken from the source. The query is made anew for each company and
        // lives until "read" has returned.
        TXQuery query;
        query.SwitchMultiLogin(company);
        read(query.DataBase(), TMRPPlants::Load(query.DataBase()));
    }
}

std::vector<TAcikBelge> AcikBelgeleriOku(const TGirdiKaynagi& Kaynak, QDate ilk, QDate son)
{
    std::vector<TAcikBelge> found;
    const TMRPProcessOptions& options = Kaynak.Secenekler;
    // With no kind chosen there would be no select to run; this also saves connecting to the other
    // companies.
    if (!options.SipKont && !options.TalepKontrol && !options.IsEmKontrolCB)
        return found;
    InCompanies(Kaynak, [&](TKorvanBaseDbConnection& company, const TMRPPlants& plants) {
        QStringList parts;
        // Columns 2 to 4 are stock, variant and due date, so each company gives one row for a
        // kind, stock and day. The same stock and day can therefore come back several times, once
        // for each kind and company.
        for (const TOpenKind& each : OpenDocuments(Kaynak, plants, ilk, son))
            parts += Sql("select %1, l.stok_kodu, l.yapkod, %2, sum(%3)%4 group by 2, 3, 4", each.kind,
                SqlPiece{each.due}, SqlPiece{each.quantity}, SqlPiece{each.from});
        const auto result = company.run(parts.join(" union all ").toStdString());
        for (TRowReader row(*result); row.Next();) {
            // The letter that the select put first decides which of the three quantities is
            // filled; the other two keep their defaults.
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

std::vector<TAcikBelgeSatiri> StokunAcikBelgeleri(const TGirdiKaynagi& Kaynak, TStockKey Stok, QDate ilk, QDate son)
{
    QString ofStock = Sql(" and l.stok_kodu = %1", Kaynak.Ids.Text(Stok.stock));
    // For FamilyVariant the lines of all variants are listed. For others a null in the table is
    // compared as an empty text.
    if (const QString& variant = Kaynak.Ids.Text(Stok.variant); variant != FamilyVariant)
        ofStock += Sql(" and coalesce(l.yapkod, '') = %1", variant);
    QStringList parts;
    // The name "due" is given in each select so that the union can be sorted by it, whichever kind
    // comes first.
    for (const TOpenKind& each : OpenDocuments(Kaynak, Kaynak.Fabrikalar, ilk, son))
        parts += Sql("select %1, %2, %3 as due, %4%5%6", each.kind, SqlPiece{each.document}, SqlPiece{each.due},
            SqlPiece{each.quantity}, SqlPiece{each.from}, SqlPiece{ofStock});
    std::vector<TAcikBelgeSatiri> found;
    if (parts.isEmpty())
        return found;
    // "document" takes up columns 2 to 4, so lines of the same day are sorted by kind, number and
    // line key.
    const auto result = Database().run((parts.join(" union all ") + " order by due, 1, 2, 4").toStdString());
    for (TRowReader row(*result); row.Next();) {
        TAcikBelgeSatiri document{.Tip = row.Letter()};
        document.No = row.Code(Kaynak.Ids);
        document.CariKodu = row.Code(Kaynak.Ids);
        document.InckeyNo = row.Whole();
        document.Tarih = row.Day();
        document.Miktar = row.Number();
        found.push_back(document);
    }
    return found;
}

QStringList GecikenSiparisler(const TGirdiKaynagi& Kaynak, const std::vector<TStokMas>& Stoklar, QDate ilk, QDate bugun)
{
    // Only the stock code is compared, so a late order counts even if it is for another variant
    // than the planned one.
    std::set<TTextId> planned;
    for (const TStokMas& stock : Stoklar)
        planned.insert(stock.Stok.stock);
    QStringList late;
    // Late means due by yesterday at the latest; what is due today is still in time. Only the
    // session's own company is asked.
    for (const TOpenKind& each : OpenDocuments(Kaynak, Kaynak.Fabrikalar, ilk, bugun.addDays(-1))) {
        if (each.kind != 'S')
            continue;
        // One row for each stock and order, with the earliest day on which something of it was
        // due.
        const auto result = Database().run(Sql("select l.stok_kodu, l.fisno, min(%1)%2 group by 1, 2 order by 3, 2",
            SqlPiece{each.due}, SqlPiece{each.from})
                                               .toStdString());
        for (TRowReader row(*result); row.Next();) {
            // The code is read for each row, counted or not, because the number and the day come
            // after it in the reader.
            const bool counts = planned.contains(row.Code(Kaynak.Ids));
            const QString number = row.Text(), day = DateText(row.Day().startOfDay());
            if (counts)
                late += number + " (" + day + ')';
        }
    }
    // An order with two planned stocks due first on the same day gives the same text twice and is
    // listed once. With different days both entries stay.
    late.removeDuplicates();
    return late;
}

std::vector<TSaticiSiparisi> SaticiSiparisleriniOku(const TGirdiKaynagi& Kaynak, QDate ilk)
{
    std::vector<TSaticiSiparisi> found;
    // An open line counts with its full quantity, including what has been delivered, and a closed
    // one only with firma_dovtut: 100 ordered and closed with 60 there counts as 60. No last day
    // is set, so all later orders are included, summed by stock, variant, supplier and day.
    const auto result = Database().run(
        Sql("select l.stok_kodu, l.yapkod, l.sthar_aciklama, l.sthar_testar,"
            " sum(case l.sthar_htur when 'K' then coalesce(l.firma_dovtut, 0) else l.sthar_gcmik end)"
            " from tblsipatratamam l where l.sthar_ftirsip = '7' and coalesce(l.l_yedek9, 0) <> -1 and %1 and %2"
            " group by 1, 2, 3, 4",
            SqlPiece{DueBetween("l.sthar_testar", ilk, {})}, OfPlant(Kaynak, Kaynak.Fabrikalar))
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
