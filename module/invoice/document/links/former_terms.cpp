/*
 * Finds documents made from this one that still have its former terms after it was changed, and
 * tells the user. The constructor adds a question to a batch; its answer links the lines to those
 * made of them and reads both as they stand. Tell reads the document's own lines again and
 * compares the three states. So the batch has to run while the old lines are still stored, and
 * Tell belongs after the new ones are written. For orders, additional costs that no delivery bears
 * are compared in the same way.
 */
#include "module/invoice/document/links/former_terms.h"
#include "module/core/messages/catalogue.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/array_values.h"
#include "module/core/sql/bound_sql.h"
#include "module/core/sql/document_lines.h"
#include "module/core/sql/key_list.h"
#include "module/data/writing/batch.h"
#include "module/invoice/document/checks/sent_document.h"
#include "module/invoice/document/conversion/taken_costs.h"
#include "module/invoice/document/document.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/returns/returned_goods.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/document/terms.h"
#include "module/invoice/lines/line_costs.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/line_query.h"
#include "platform/ui/questions.h"

static bool IsOffer(TAltFat kind) { return kind == afAlTeklif || kind == afSatTeklif; }

// The share of a price that discounts of so many percent take, one after the other.
static double TakenBy(std::initializer_list<double> rates)
{
    // Rates of 10 and 20 leave 0.9 * 0.8 = 0.72 of the price, so the share taken is 0.28 and not
    // 0.30.
    double left = 1;
    for (const double rate : rates)
        left *= 1 - rate / 100;
    return 1 - left;
}

// Brings the lines of all kinds to one form, by row key: prices without VAT and discounts as
// shares. Only so can a line be compared with one in another document that is kept differently.
TFormerTerms::TLines TFormerTerms::Read(TAltFat kind, const QList<int>& keys)
{
    const CachedRows rows(Database().run(
        Sql("select l.*, %1 held, d.geniskoran1, d.geniskoran2, d.geniskoran3, h.gen_isk1o, h.gen_isk2o, h.gen_isk3o, "
            "h.odemegunu, h.tipi in (%2,%3) in_cash, h.update_kodu, %9 sent from %4 l join %5 h on %6 left join "
            "tblkalemdetay d on d.refinckeyno=l.inckeyno and d.tablotipi=%7 where l.inckeyno in %8",
            VatInPriceOf("l", "h", "d"), int(ftKapali), int(ftMuhtelIf), SqlPiece{KalemTablosu(kind)},
            SqlPiece{AltFatUstTablo[kind]}, LinesOfHeader("l", "h"),
            IsOffer(kind)       ? 3
                : IsOrder(kind) ? 2
                                : 1,
            SqlPiece{KeyList(keys)}, WentOut("h"))
            .toStdString()));
    TLines lines;
    for (int row = 0; row < rows.RowCount(); row++) {
        const auto number = [&](const char* column) { return rows.Float(column, row); };
        // A rate on the line goes before that of the header, and 0 means that the line has none.
        // With 10 in the header, a line with 5 gets 5, one with 0 gets 10, and one with -1 gets no
        // discount.
        const auto generalRate = [&](const char* own, const char* ofHeader) {  // -1: none
            return std::max(number(own) != 0 ? number(own) : number(ofHeader), 0.0);
        };
        const double price = number("sthar_bf"), withVat = 1 + number("held") / 100,
                     first = number("sthar_satisk");  // an amount, or a very small rate
        double discount = 0, general = 0;
        if (rows.Text("iskontomuaf", row) != "1") {
            // An amount is turned into percent of the stored price: 20 off 200 is 10. A value up
            // to 0.001 is a rate divided by 100000, so 0.0001 is 10 percent as well.
            discount = TakenBy({first > 0.001 ? first / price * 100 : first * 100000, number("sthar_satisk2"),
                number("stra_satisk3"), number("stra_satisk4"), number("stra_satisk5"), number("stra_satisk6")});
            general = TakenBy({generalRate("geniskoran1", "gen_isk1o"), generalRate("geniskoran2", "gen_isk2o"),
                generalRate("geniskoran3", "gen_isk3o")});
        }
        lines[rows.Integer("inckeyno", row)] = {.document = rows.Text("fisno", row),
            .pieces = number("sthar_gcmik") + number("exportmik"),
            .vat = number("sthar_kdv"),
            .withVat = withVat,
            .price = price / withVat,
            .foreign = number("sthar_dovfiat") / withVat,
            .discount = discount,
            .general = general,
            .currency = rows.Integer("sthar_dovtip", row),
            .days = rows.Integer("odemegunu", row),
            .inCash = rows.Text("in_cash", row) == "t",
            .unfinished = rows.Text("update_kodu", row) == "Y",
            .sent = rows.Text("sent", row) == "t",
            .costs = {number("masrafpayi1"), number("masrafpayi2"), number("masrafpayi3")}};
    }
    return lines;
}

// Each line of the document beside those that order, deliver or return it.
static db::Bound LinkedLines(const TGnlFat& document, const QList<int>& keys)
{
    const TAltFat kind = document.FAltFat;
    const bool sale = GoesOut(kind);
    const db::Cell own = ArrayCell(keys, [](int key) { return QString::number(key); });
    // An offer is followed by the orders made of it, matched by number, line, goods and branch.
    if (IsOffer(kind))
        return Bind(
            "select o.inckeyno, l.inckeyno made from tbltekliftra o join tblsipatra l on l.irsaliye_no=o.fisno and "
            "l.i_yedek8=o.stra_sipkont and l.stok_kodu=o.stok_kodu and l.sube_kodu=o.sube_kodu and "
            "l.sthar_ftirsip=%1 where o.inckeyno=any(%2::int[])",
            AltFatKod[sale ? afSSip : afASip], own);
    // An order is followed by its invoices and waybills of the same direction.
    if (IsOrder(kind))
        return Bind("select o.inckeyno, l.inckeyno made from tblsipatra o join sthar l on l.sthar_sipnum=o.fisno and "
                    "l.stra_sipkont=o.stra_sipkont and l.stok_kodu=o.stok_kodu and l.sthar_aciklama=o.sthar_aciklama "
                    "and l.sthar_ftirsip in (%1) where o.inckeyno=any(%2::int[])",
            sale ? QStringList{"1", "3"} : QStringList{"2", "4"}, own);
    // Returns go the opposite way, so those of a sale are found among the incoming kinds. They
    // name the document by its former number and customer, hence EskiUst. LinesReturning uses up
    // %1 to %3, so the numbering goes on at %4.
    const TUstBilgiler& was = document.EskiUst;
    return Bind("select i.inckeyno, l.inckeyno made from (select * from tblsthar where " + LinesReturning(was.FtIrSip)
            + ") l join tblkalemdetay d on d.refinckeyno=l.inckeyno and d.tablotipi=1 join tblsthar i on "
              "i.stok_kodu=l.stok_kodu and i.sira=d.iadesirano where l.sthar_ftirsip in (%4) and "
              "i.inckeyno=any(%5::int[])",
        was.FatIrs_No, was.Gib_Fatirs_No, was.Cari.Kod, sale ? QStringList{"2", "4"} : QStringList{"1", "3"}, own);
}

TFormerTerms::TFormerTerms(TGnlFat& document, TKorBatchInsertUpdate& asked) : document(document)
{
    const TAltFat kind = document.FAltFat;
    const bool offer = IsOffer(kind), order = IsOrder(kind), sale = GoesOut(kind);
    // For other kinds and unfinished documents nothing is set, and Tell stays silent.
    if (!(offer || order || IsInvoice(kind)) || StageOf(document) != Stage::Finished)
        return;
    // Has to be read before the order changes, as Uncharged measures against it.
    if (order)
        uncharged = UnchargedCosts(document).first;
    QList<int> keys;
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
        keys += line->IncKeyNo;
    // The answer comes when the batch runs and is written into this object, which must still be in
    // its place then.
    asked.AddQuestion(LinkedLines(document, keys), [=, this](std::unique_ptr<db::Result> answer) {
        const CachedRows rows(std::move(answer));
        QList<int> others;
        for (int row = 0; row < rows.RowCount(); row++) {
            links.emplace_back(rows.Integer("inckeyno", row), rows.Integer("made", row));
            others += links.back().second;
        }
        if (links.empty())
            return;
        // Still the old lines. The kind passed for the others serves to pick the tables in Read,
        // so returns can be read as invoices.
        before = Read(kind, keys);
        made = Read(offer ? sale ? afSSip : afASip : sale ? afSFat : afAFat, others);
    });
}

// Less than that comes from rounding.
static constexpr double kKurus = 0.0101;

void TFormerTerms::Tell() const
{
    if (const QStringList told = Former() + Uncharged(); !told.isEmpty())
        ShowMessageDialog(told.join('\n'), mkNotice);
}

QStringList TFormerTerms::Former() const
{
    if (links.empty())
        return {};
    const bool offer = IsOffer(document.FAltFat), order = IsOrder(document.FAltFat);
    const TUstBilgiler &was = document.EskiUst, &is = document.Ust;
    std::map<QString, QStringList> former;  // by document
    // A term is named once per document, however many lines have it.
    const auto note = [&](const TLine& line, const QString& what) {
        if (QStringList& noted = former[line.document]; !noted.contains(what))
            noted += what;
    };
    const bool otherTerm = (offer || order) && was.OdemeGunu != is.OdemeGunu && !IsDueWithLines(document);
    const TLines now = Read(document.FAltFat, before.keys());
    for (const auto& [own, other] : links) {
        // The line was deleted in the meantime, so it has no new terms to compare.
        if (!now.contains(own))
            continue;
        const TLine &had = before[own], &one = made[other];
        TLine line = now[own];
        // At 120 with VAT inside, going from 20 to 10 percent moves the bare price from 100 to
        // 109.09. Times 1.1 / 1.2 it is 100 again, so the change of rate is not taken for a new
        // price.
        if (was.KDV_Dahilmi == is.KDV_Dahilmi) {  // a price that holds the VAT stays what it is at another rate
            line.price *= line.withVat / had.withVat;
            line.foreign *= line.withVat / had.withVat;
        }
        // The other one has what this had before, and not what it has now.
        const auto isFormer = [&](double TLine::*term, double times) {
            // If the price went from 100 to 90, a delivery at 100 has the former one. A delivery
            // at 95 was agreed on its own and is not reported.
            return std::fabs(one.*term - had.*term) * times <= kKurus
                && std::fabs(line.*term - had.*term) * times > kKurus;
        };
        // Differences are weighed as money over the whole line: 0.005 on a price is nothing for
        // one piece, but 0.05 for ten. Discounts are shares and need the amount for that.
        const double pieces = std::max(one.pieces, 1.0), amount = pieces * one.price;
        // Foreign prices can be compared only if all three lines are in the same currency.
        const bool sameCurrency = had.currency > 0 && one.currency == had.currency && line.currency == had.currency;
        if (isFormer(&TLine::price, pieces) || (sameCurrency && isFormer(&TLine::foreign, pieces)))
            note(one, Msg(22363, "price"));
        const bool renewed = !offer && !order && one.unfinished;  // the general ones, when it is opened
        if (isFormer(&TLine::discount, amount) || (!renewed && isFormer(&TLine::general, amount)))
            note(one, Msg(22369, "discount"));
        if (one.vat == had.vat && line.vat != had.vat)
            note(one, Msg(22337, "VAT rate"));
        // A document paid in cash has no term that could be out of date.
        if (otherTerm && one.days == was.OdemeGunu && !one.inCash)
            note(one, Msg(22364, "term"));
    }
    for (int i = 1; order && i <= 3; i++) {
        double charged = 0;
        for (const TLine& line : made)
            charged += line.costs[i];
        // The deliveries bear more than the order now has, but no more than it had. If a cost is
        // cut from 100 to 60, deliveries that bear 100 are named, and those that bear 50 are not.
        if (charged > is.Fat_AltM[i] + kKurus && charged <= was.Fat_AltM[i] + kKurus)
            for (const TLine& line : made)
                if (line.costs[i] > 0)
                    note(line, CostName(document.Prm, i));
    }
    QSet<QString> sent;
    for (const TLine& line : made)
        if (line.sent)
            sent += line.document;
    // Documents with the same terms share a sentence. Sent ones are kept apart, because they get
    // another wording.
    std::map<std::pair<bool, QString>, QStringList> alike;
    for (const auto& [name, what] : former)
        alike[{sent.contains(name), what.join(", ")}] += name;
    QStringList told;
    // Having been sent goes before the kind of document. The last text is for invoices, whose
    // linked lines are returns.
    for (const auto& [terms, names] : alike)
        told += (terms.first ? Msg(21976, "%1 was sent with the former terms")
                : order      ? Msg(22362, "%1 has the former terms of the order")
                : offer      ? Msg(22825, "%1 has the former terms of the offer")
                             : Msg(21975, "%1 gives goods back"))
                    .arg(names.join(", "), terms.second);
    return told;
}

// A delivery bears its part, and the last one the rest: when the order is cut to what has left, nobody is to follow who
// would bear it. He reads which document to add it to, since his customer may have that one already.
QStringList TFormerTerms::Uncharged() const
{
    // Set for finished orders only.
    if (!uncharged)
        return {};
    QStringList told;
    const auto [costs, last] = UnchargedCosts(document);
    // Reported only if the change made the uncharged rest grow, but the message names the whole
    // rest: going from 10 to 25 it says 25.
    for (int i = 1; i <= 3; i++)
        if (costs[i] > (*uncharged)[i] + kKurus)
            told += Msg(32071, "The deliveries bear %1 less of")
                        .arg(FormatNDSValue(costs[i], document.NDSVal[ndstTutar]), CostName(document.Prm, i), last);
    return told;
}
