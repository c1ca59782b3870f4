// The sources as they are stored, and what earlier documents took of them.
#include "module/invoice/document/conversion/source_parts.h"
#include "module/core/sql/bound_sql.h"
#include "module/core/sql/document_lines.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/lines/deliveries.h"
#include "module/invoice/lines/line_query.h"
#include "module/invoice/lines/waybills/waybill_parking.h"
#include "module/invoice/params/param_record.h"

static QString PiecesOf(const QString& line)  // of an open row
{
    return QString("Coalesce(%1STHAR_GCMIK, 0) + Coalesce(%1EXPORTMIK, 0)").arg(line);
}

// Of a line "L" with its details "D" and its header "H". Parcels bear no value of their own: what they hold does. The
// amounts are numbered as TAmountNo.
static QString LineColumns(const SqlPiece& pieces, const SqlPiece& free)
{
    QString columns = Sql(
        "L.INCKEYNO, Coalesce(H.SUBE_KODU, L.SUBE_KODU) BRANCH, L.FISNO, L.STHAR_ACIKLAMA CUSTOMER,"
        " Case When L.L_YEDEK9 = -1 Then 0 Else %1 End PIECES,"
        " Case When L.L_YEDEK9 = -1 Then 0 Else %1 - Coalesce(%2, 0) End PAID,"
        " L.STHAR_BF, L.STHAR_NF, L.STHAR_KDV, Case When L.L_YEDEK9 = -1 Then 0 Else L.STHAR_GCMIK2 End"
        " AMOUNT1, D.GEKAPTUTAR AMOUNT2, D.GEKAPAMBALAJTUTAR AMOUNT3",
        pieces, free);
    for (int i = 1; i <= 3; i++)
        columns +=
            QString(", L.MASRAFPAYI%1 COST%1, H.DOVTUTEKMAL%1 * L.MASRAFPAYI%1 / Nullif(H.FAT_ALTM%1, 0) FOREIGN%1")
                .arg(i);
    return columns;
}

// Each row of a waybill bears its own part. The invoice that holds some may take them again: their pieces stand in
// F_YEDEK3, the free ones in F_YEDEK4. PLACE is what counts as one line: it joins the open row with those that this
// document's invoice holds.
QString TSourceParts::Waybills() const
{
    const QString heldBy = ownIsFree ? QString(fat.Ust.FatIrs_No) : QString();  // empty: fits no row
    const QChar openKind = AltFatKod[kind];
    const auto column = [&](const QString& whileOpen, const char* onceHeld) {
        return SqlPiece{
            Sql("Case L.STHAR_FTIRSIP When %1 Then %2 Else %3 End", openKind, SqlPiece{whileOpen}, SqlPiece{onceHeld})};
    };
    return Sql("Select %1, L.SIRA||' '||L.STOK_KODU PLACE From TBLSTHAR L"
               " Left Join TBLKALEMDETAY D On D.REFINCKEYNO = L.INCKEYNO And D.TABLOTIPI = 1 Left Join TBLFATUIRS H On"
               " H.SUBE_KODU = L.SUBE_KODU And H.FTIRSIP = L.STHAR_FTIRSIP And H.FATIRS_NO = L.FISNO And"
               " H.CARI_KODU = L.STHAR_ACIKLAMA Where (L.STHAR_FTIRSIP = %2 Or L.STHAR_FTIRSIP In %3 And"
               " L.IRSALIYE_NO = %4) And (L.SUBE_KODU, L.FISNO, L.STHAR_ACIKLAMA) In"
               " (Select SUBE_KODU, FISNO, STHAR_ACIKLAMA From TBLSTHAR Where INCKEYNO In (%5))",
        SqlPiece{LineColumns(column(PiecesOf("L."), "L.F_YEDEK3"), column("L.STHAR_MALFISK", "L.F_YEDEK4"))}, openKind,
        SetAsideKinds(kind == afSIrs), heldBy, SqlPiece{keys.join(',')});
}

// Which rows "M" were made of these, and how each names its line there. What an invoice charges stands in its own
// lines, also where it holds a waybill. What came back (kBackToOrder) is open again.
static QString MadeOf(TAltFat kind)
{
    const bool sale = GoesOut(kind);
    if (IsOrder(kind))
        return Sql("Select STHAR_SIPNUM SOURCE_NO, STRA_SIPKONT SOURCE_LINE, IRSALIYE_NO Is Not Null OF_WAYBILL, M.*"
                   " From TBLSTHAR M Where STHAR_SIPNUM In (Select FISNO From SOURCES) And STHAR_FTIRSIP In %1 And"
                   " Coalesce(I_YEDEK8, 0) <> %2",
            QStringList{QChar(AltFatKod[sale ? afSFat : afAFat]), QChar(AltFatKod[sale ? afSIrs : afAIrs])},
            kBackToOrder);
    const bool request = IsRequest(kind);
    // In an order, I_YEDEK8 is the line of its offer (OfferLine).
    const SqlPiece number{request ? "AMBAR_KABULNO" : "IRSALIYE_NO"}, line{request ? "STRA_IRSKONT" : "I_YEDEK8"};
    return Sql("Select %1 SOURCE_NO, %2 SOURCE_LINE, False OF_WAYBILL, M.* From TBLSIPATRA M Where %1 In"
               " (Select FISNO From SOURCES) And STHAR_FTIRSIP = %3",
        number, line, QChar(AltFatKod[sale ? afSSip : afASip]));
}

// Lines of orders, offers and requests with what was delivered or ordered of them, once for each row that was made of
// them. An order of the head office may have lines in several branches: all bear its costs, whichever of them are
// delivered now.
//
//     L  the line of the source    H  its header    D  its details
//     M  a line made of it                          C  the details of that
QString TSourceParts::OrdersAndOffers() const
{
    const bool ofOrders = IsOrder(kind);
    const TDeliveredColumns delivered = DeliveredColumns(DeliveriesSeenBy(fat.FAltFat, kind, fat.Prm));
    const SqlPiece table{KalemTablosu(kind)}, sourceGroup{QString::number(BelgeTipiGrubu(QChar(AltFatKod[kind])))},
        madeGroup{ofOrders ? "1" : "2"};
    const SqlPiece sameParties = ofOrders  // an offer may become the order of somebody else
        ? SqlPiece{"M.STHAR_ACIKLAMA = L.STHAR_ACIKLAMA And "
            + DeliveredFor("M.SUBE_KODU", "L.SUBE_KODU", "L.STHAR_FTIRSIP", "L.FISNO").text}
        : SqlPiece{"M.SUBE_KODU = L.SUBE_KODU"};
    const QString with = Sql("With SOURCES As (Select Distinct Unnest(K_BRANCHES()), FISNO, STHAR_ACIKLAMA From %1"
                             " Where INCKEYNO In (%2)), MADE As (%3)",
        table, SqlPiece{keys.join(',')}, SqlPiece{MadeOf(kind)});
    const QString select = Sql(
        "Select %1, L.INCKEYNO PLACE, %2 DELIVERED, %2 - %3 DELIVEREDPAID, M.SUBE_KODU MADEBRANCH,"
        " M.STHAR_FTIRSIP MADEKIND, M.FISNO MADENO, Coalesce(Nullif(M.IRS_INCKEYNO, 0), M.INCKEYNO) MADEROW,"
        " M.OF_WAYBILL, %4 TAKEN, %4 - Coalesce(M.STHAR_MALFISK, 0) TAKENPAID,"
        " M.STHAR_GCMIK2 MADEAMOUNT1, C.GEKAPTUTAR MADEAMOUNT2, C.GEKAPAMBALAJTUTAR MADEAMOUNT3,"
        " M.MASRAFPAYI1 CHARGED1, M.MASRAFPAYI2 CHARGED2, M.MASRAFPAYI3 CHARGED3",
        SqlPiece{LineColumns({PiecesOf("L.")}, {"L.STHAR_MALFISK"})}, SqlPiece{delivered.goods},
        SqlPiece{delivered.free}, SqlPiece{PiecesOf("M.")});
    const QString from = Sql(
        "From %1 L Left Join %2 H On %3 And H.FTIRSIP = %4 And H.FATIRS_NO = L.FISNO And H.CARI_KODU = L.STHAR_ACIKLAMA"
        " Left Join TBLKALEMDETAY D On D.REFINCKEYNO = L.INCKEYNO And D.TABLOTIPI = %5"
        " Left Join MADE M On L.L_YEDEK9 Is Distinct From -1 And M.SOURCE_NO = L.FISNO And"
        " M.SOURCE_LINE = L.STRA_SIPKONT And %6"
        " Left Join TBLKALEMDETAY C On C.REFINCKEYNO = M.INCKEYNO And C.TABLOTIPI = %7"
        " Where L.STHAR_FTIRSIP = %4 And (L.SUBE_KODU, L.FISNO, L.STHAR_ACIKLAMA) In (Table SOURCES)",
        table, SqlPiece{AltFatUstTablo[kind]}, InBranchesOfHeader("L.SUBE_KODU", "H"), QChar(AltFatKod[kind]),
        sourceGroup, sameParties, madeGroup);
    return with + ' ' + select + ' ' + from;
}

void TSourceParts::Load()
{
    ReadRows();
    DropNamesakes();
    if (ownIsFree)
        GiveBackOwn();
    SumUp();
}

// A row of a waybill is cut when a part of it is invoiced: nobody took anything of what is left. Orders and offers stay
// whole. What was taken of them stands in their lines, and what it charged in those that were made of them.
void TSourceParts::ReadRows()
{
    const bool ofWaybills = IsWaybill(kind);
    TXQuery q;
    for (q.RecSQL(ofWaybills ? Waybills() : OrdersAndOffers()); !q.Eof(); q.Next()) {
        const auto number = [&](const QString& column) { return q.FieldByName(column).AsFloat(); };
        const auto text = [&](const char* column) { return q.FieldByName(column).AsString(); };
        const auto pieces = [&](const char* all, const char* paid) { return TPieces{number(all), number(paid)}; };
        const auto add = [&](Numbered<double, 3>& sums, const QString& columns) {
            for (int i = 1; i <= 3; i++)
                sums[i] += number(columns + QString::number(i));
        };
        const TSourceKey key{q.FieldByName("BRANCH").AsInteger(), text("FISNO"), text("CUSTOMER")};
        TSource& source = sources[key];
        TSourceLine& line = lines[{key, text("PLACE")}];
        // A line of an order comes once for each row that was made of it, and counts the first time only.
        if (lineOf.try_emplace(q.FieldByName("INCKEYNO").AsInteger(), &line).second) {
            line.source = &source;
            line.whole += pieces("PIECES", "PAID");
            line.price = number("STHAR_BF");
            line.value += number("STHAR_NF") * number("PIECES");
            line.vatRate = number("STHAR_KDV");
            add(line.amounts, "AMOUNT");
            add(line.costs, "COST");
            add(source.costs, "COST");
            add(source.foreignCosts, "FOREIGN");
            if (!ofWaybills && line.whole.all > 0)
                line.before = pieces("DELIVERED", "DELIVEREDPAID");
        }
        if (ofWaybills || text("MADENO").isEmpty())
            continue;
        const TEarlierKey earlier{q.FieldByName("MADEBRANCH").AsInteger(), text("MADEKIND"), text("MADENO")};
        TPart& part = line.parts.emplace_back(earlier, q.FieldByName("MADEROW").AsInteger(),
            q.FieldByName("OF_WAYBILL").AsBoolean(), pieces("TAKEN", "TAKENPAID"));
        add(part.amounts, "MADEAMOUNT");
        add(part.costs, "CHARGED");
    }
}

// Another branch may have an order with the same number for the same customer. Only their headers tell them apart.
void TSourceParts::DropNamesakes()
{
    std::set<const TSource*> taken;
    for (const QString& key : keys)
        if (const auto line = lineOf.find(key.toInt()); line != lineOf.end())
            taken.insert(line->second->source);
    std::erase_if(lineOf, [&](const auto& each) { return !taken.contains(each.second->source); });
    std::erase_if(lines, [&](const auto& each) { return !taken.contains(each.second.source); });
    std::erase_if(sources, [&](const auto& each) { return !taken.contains(&each.second); });
}

void TSourceParts::GiveBackOwn()
{
    const TEarlierKey own{fat.FSube_Kodu, QChar(AltFatKod[fat.FAltFat]), fat.Ust.FatIrs_No};
    for (auto& [place, line] : lines)
        std::erase_if(line.parts, [&](const TPart& part) {
            const bool isOwn = part.document == own;
            if (isOwn)
                line.before -= part.taken;
            return isOwn;
        });
}

void TSourceParts::SumUp()
{
    for (auto& [place, line] : lines) {
        TSource& source = *line.source;
        source.vat += line.value * line.vatRate / 100;
        if (line.before.all > 0)
            for (int i = 1; i <= 3; i++)
                source.fractionBefore[i] += line.Bears(i) * line.Fraction(line.Ordered(line.before, {}));
        // Where more left than was ordered, the last pieces bear nothing. Who took such alone has costs of his own.
        std::ranges::sort(line.parts, {}, &TPart::row);
        TPieces earlier = line.before;
        for (TPart& part : std::views::reverse(line.parts)) {
            earlier -= part.taken;
            part.taken = line.Ordered(part.taken, earlier);
            if (line.whole.all > 0 && part.taken.all < 1e-9L)
                continue;
            TEarlierDocument& document = source.earlier[part.document];
            document.ofWaybill |= part.ofWaybill;
            document.lastRow = std::max(document.lastRow, part.row);
            for (int i = 1; i <= 3; i++) {
                document.costs[i] += part.costs[i];
                document.fraction[i] += line.Bears(i) * line.Fraction(part.taken);
            }
        }
    }
}
