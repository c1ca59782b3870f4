/*
 * Builds the SQL for the documents a transport can carry, the rows that link them to it, and the
 * figures drawn from them. Both lists answer the same columns, so DocumentsOf reads either result.
 * A link is known by kind, number and customer, with the open kind in it; k_open_kind leads there
 * from a header, and k_stored_kinds leads back. Adding and removing open a transaction, lock the
 * transport through LockTransport, and then touch the links.
 */
#include "module/logistics/rules/transport/transport_documents.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/questions.h"
#include "module/data/cards/customer.h"
#include "platform/base/errors.h"
#include "platform/database/joined_transaction.h"

static CachedRows OfTransports(const QString& statement) { return CachedRows(Database().run(statement.toStdString())); }

// ---- Lists

// Warehouse slips share their letters with transfers, and have the mark X. Nothing travels with them.
static QString CarriedTransfers(bool incoming)
{
    // A missing YEDEK is read as a blank: Null <> 'X' would be null, and the transfer would drop
    // out of the list.
    const QString here = Sql("SUBE_KODU = %1", NeededSession().Branch()),
                  between = "SUBE_KODU = GITSUBE_KODU And GELSUBE_KODU <> GITSUBE_KODU",
                  within = "GELSUBE_KODU = GITSUBE_KODU And Coalesce(YEDEK, ' ') <> 'X'";
    // A transfer within the branch is offered as outgoing and not as incoming, while one between
    // branches can be listed in either direction, by its letter 8 or 9.
    return incoming ? Sql("FTIRSIP = '9' And %1 And %2", SqlPiece{here}, SqlPiece{between})
                    : Sql("FTIRSIP = '8' And %1 And (%2 Or %3)", SqlPiece{here}, SqlPiece{between}, SqlPiece{within});
}

// Each answer stands in brackets of its own, as callers join it to other conditions with And. A
// waybill is asked for under two letters, since it bears another one once it is invoiced.
SqlPiece CarriedKindCondition(bool incoming, TCarriedKind kind)
{
    const QString waybills = incoming ? "FTIRSIP In ('4', 'B')" : "FTIRSIP In ('3', 'A')",
                  invoices = incoming ? "FTIRSIP = '2'" : "FTIRSIP = '1'", transfers = CarriedTransfers(incoming);
    switch (kind) {
    case TCarriedKind::Waybills: return {'(' + waybills + ')'};
    case TCarriedKind::Transfers: return {'(' + transfers + ')'};
    case TCarriedKind::Invoices: return {'(' + invoices + ')'};
    // Goes on to the return below, which joins the three conditions with Or.
    case TCarriedKind::All: break;
    }
    return {QString("((%1) Or (%2) Or (%3))").arg(waybills, transfers, invoices)};
}

static QString KindOfCarried(QChar kind)
{
    if (kind == '1' || kind == '2')
        return Msg(685, "Invoice");
    // What is neither invoice nor transfer is named a waybill. This works because the kinds come
    // here as open ones.
    return kind == '8' || kind == '9' ? Msg(2379, "DAT") : Msg(2378, "Waybill");
}

// Rows are numbered from 1 in the order of the question, so SiraNo is the place in this list and
// no key. The question must answer all columns read here, even where it has nothing to tell: free
// documents have the quantity 0, carried ones no date and the total 0.
static TTransportDocuments DocumentsOf(const CachedRows& rows)
{
    TTransportDocuments list;
    for (int row = 0; row < rows.RowCount(); row++) {
        const QChar kind = rows.Flag("BELGETIPI", ' ', row);
        list.push_back(std::make_unique<TTransportDocument>(TTransportDocument{.SiraNo = row + 1,
            .BelgeTipi = kind,
            .BelgeTipiAdi = KindOfCarried(kind),
            .BelgeNo = rows.Text("BELGENO", row),
            .CariKod = rows.Text("CARI_KOD", row),
            .CariAdi = rows.Text("CARI_ISIM", row),
            .Tarih = rows.Date("TARIH", row),
            .GenelToplam = rows.Float("GENELTOPLAM", row),
            .Miktar = rows.Float("MIKTAR", row)}));
    }
    return list;
}

// Goods that stand on a waybill which the company keeps, and on its invoice, travel once: by the waybill where both are
// listed, else by the one that has travelled already.
static SqlPiece HasGoodsToCarry(TCarriedKind kind)
{
    // Restricts which waybill line displaces the line of its invoice. Example: an invoice line
    // points by IRS_INCKEYNO to a waybill line that no transport carries. When invoices alone are
    // listed, the invoice is offered. When all kinds are listed, this text is empty, the waybill
    // line is enough, and the invoice line counts for nothing.
    const char* const travelled = kind == TCarriedKind::All
        ? ""
        : " And Exists (Select From NAKLIYEBELGELINK K Where K.BELGETIPI = k_open_kind(W.STHAR_FTIRSIP)"
          " And K.BELGENO = W.FISNO And K.CARI_KOD = W.STHAR_ACIKLAMA)";
    // A header passes with a single line that is left to carry; transfers pass without a look at
    // their lines. The last part is the opposite way round: a line of an invoiced waybill, A or B,
    // is gone when its invoice, 1 or 2, is linked to a transport.
    return {QString("(FTIRSIP In ('8', '9') Or Exists (Select From STHAR L Where L.STHAR_FTIRSIP = FTIRSIP"
                    " And L.FISNO = FATIRS_NO And L.STHAR_ACIKLAMA = CARI_KODU"
                    " And Not Exists (Select From STHAR W Where W.INCKEYNO = L.IRS_INCKEYNO%1)"
                    " And Not Exists (Select From NAKLIYEBELGELINK K Where L.STHAR_FTIRSIP In ('A', 'B')"
                    " And K.BELGETIPI = Translate(L.STHAR_FTIRSIP, 'AB', '12') And K.BELGENO = L.IRSALIYE_NO"
                    " And K.CARI_KOD = L.STHAR_ACIKLAMA)))")
                .arg(travelled)};
}

// A waybill that is partly invoiced has two headers, and comes once.
TTransportDocuments ListFreeDocuments(const TTransportDocumentFilter& filter)
{
    // These conditions stand in the inner select on FATUIRS, so they name the stored columns, such
    // as FATIRS_NO, and not the names that the select gives them.
    const SqlPiece conditions =
        TFilterConditions()
            .Add(CarriedKindCondition(filter.incoming, filter.kind).text)
            .Within("TARIH", filter.dates)
            .Within("FATIRS_NO", filter.numbers)
            .Within("CARI_KODU", filter.customers)
            .Text();
    // Both headers of a partly invoiced waybill have the same open kind, number and customer, and
    // Distinct On leaves one row of them; it needs the Order By to begin with the same columns. A
    // header without a customer gets kWalkIn before it is compared with the links, since a null
    // would match none and the document would look free for ever. Is Distinct From keeps the
    // headers whose UPDATE_KODU is null.
    return DocumentsOf(OfTransports(Sql(
        "Select Distinct On (BELGETIPI, BELGENO, D.CARI_KOD) D.*, CASABIT.CARI_ISIM, 0 MIKTAR From"
        " (Select k_open_kind(FTIRSIP) BELGETIPI, FATIRS_NO BELGENO, Coalesce(CARI_KODU, %1) CARI_KOD, TARIH,"
        " GENELTOPLAM From FATUIRS Where UPDATE_KODU Is Distinct From 'Y' And %4 And %2) D Left Join CASABIT On "
        "CASABIT.CARI_KOD = D.CARI_KOD"
        " Where Not Exists (Select From TBLNAKLIYEBELGELINK L Where L.SUBE_KODU = %3 And L.BELGETIPI = D.BELGETIPI"
        " And L.BELGENO = D.BELGENO And L.CARI_KOD = D.CARI_KOD) Order By BELGETIPI, BELGENO, D.CARI_KOD",
        kWalkIn, conditions, NeededSession().Branch(), HasGoodsToCarry(filter.kind))));
}

TTransportDocuments ListCarriedDocuments(const QString& transport)
{
    // The quantity is summed over the movements of this transport that agree in kind, number and
    // customer, so two customers with the same document number are kept apart.
    return DocumentsOf(OfTransports(
        Sql("Select L.BELGETIPI, L.BELGENO, L.CARI_KOD, C.CARI_ISIM, Null::date TARIH, 0 GENELTOPLAM,"
            " (Select Sum(H.MIKTAR) From NAKLIYEHAREKET H Where H.NAKLIYENO = L.NAKLIYENO And H.BELGETIPI = L.BELGETIPI"
            " And H.BELGENO = L.BELGENO And H.CARI_KOD = L.CARI_KOD) MIKTAR"
            " From NAKLIYEBELGELINK L Left Join CASABIT C On C.CARI_KOD = L.CARI_KOD Where L.NAKLIYENO = %1"
            " Order By L.BELGETIPI, L.BELGENO, L.CARI_KOD",
            transport)));
}

// ---- Adding and removing

TStoredTransport LockTransport(const QString& transport)
{
    // The row stays locked until the transaction ends, so the caller must have opened one;
    // otherwise the lock would be over with the statement. Whoever else calls this for the same
    // transport waits here.
    const CachedRows row = OfTransports(
        Sql("Select ENTEGREFKEY, DUZELTMETARIHI From TBLNAKLIYE Where SUBE_KODU = %1 And NAKLIYENO = %2 For Update",
            NeededSession().Branch(), transport));
    // No row means that the transport was deleted, or that the session's branch has none of this
    // number.
    if (!row.Found())
        RaiseWarning(Msg(37036, "Another user has changed the transport"));
    return {row.Text("ENTEGREFKEY"), row.Date("DUZELTMETARIHI")};
}

// Gives the rows of a Values list, such as ('3','A00000000000001','120001'),('8',...). No
// documents give an empty text, which is no valid Values list, so both callers return before they
// get here.
static SqlPiece KeysOfCarried(const std::vector<TTransportDocument*>& documents)
{
    QStringList keys;
    for (const TTransportDocument* document : documents)
        keys += Sql("(%1,%2,%3)", document->BelgeTipi, document->BelgeNo, document->CariKod);
    return {keys.join(',')};
}

// In the order of their keys: two users who take the same documents wait for each other in turn.
QStringList AddCarriedDocuments(const QString& transport, const std::vector<TTransportDocument*>& documents)
{
    if (documents.empty())
        return {};
    db::JoinedTransaction whole(Database());
    LockTransport(transport);
    // A document whose link exists already is skipped, and Returning names just the rows that were
    // written. When another transaction has inserted the same link and is not finished, the
    // statement waits for its end before it decides.
    const CachedRows added = OfTransports(
        Sql("Insert Into TBLNAKLIYEBELGELINK (SUBE_KODU, NAKLIYENO, BELGETIPI, BELGENO, CARI_KOD)"
            " Select %1, %2, K.* From (Values %3) K Order By 1, 2, 3, 4, 5 On Conflict Do Nothing"
            " Returning BELGETIPI||BELGENO||CARI_KOD DOCUMENT",
            NeededSession().Branch(), transport, KeysOfCarried(documents)));
    whole.commit();
    // The keys are put together here in the same order as in Returning: kind, number, customer.
    // Change one and the other must follow, or every document would be reported as lost.
    QSet<QString> taken;
    for (int row = 0; row < added.RowCount(); row++)
        taken += added.Text("DOCUMENT", row);
    QStringList lost;
    // Goes through what was asked for, so the answer keeps the caller's order. It holds bare
    // numbers, without kind or customer.
    for (const TTransportDocument* document : documents)
        if (!taken.contains(document->BelgeTipi + document->BelgeNo + document->CariKod))
            lost += document->BelgeNo;
    return lost;
}

void RemoveCarriedDocuments(const QString& transport, const std::vector<TTransportDocument*>& documents)
{
    if (documents.empty())
        return;
    db::JoinedTransaction whole(Database());
    LockTransport(transport);
    // Branch and transport are part of the condition, so a document that has moved to another
    // transport meanwhile keeps its link there; a key that is not found deletes nothing.
    OfTransports(Sql("Delete From TBLNAKLIYEBELGELINK Where SUBE_KODU = %1 And NAKLIYENO = %2 And"
                     " (BELGETIPI, BELGENO, CARI_KOD) In (Values %3)",
        NeededSession().Branch(), transport, KeysOfCarried(documents)));
    whole.commit();
}

// ---- Measures

// The unit cost is the largest that counts: what was typed in the documents where the company does so, else that of the
// vehicle.
static SqlPiece UnitCostQuestion(const QString& transport, bool incoming, const QString& vehicle)
{
    const auto parameters = GetCachedParamQuery(incoming ? PRM_AFATURA : PRM_SFATURA);
    // The open kinds of this direction, as links hold them; no A or B is needed here.
    const QChar waybill = incoming ? '4' : '3', transfer = incoming ? '9' : '8';
    // Takes the comparison as SQL text, operator included. The join finds the headers of a link
    // under all its stored kinds, and gives a missing customer the same kWalkIn that the link was
    // written with.
    const auto typed = [&](const QString& kinds) {
        return Sql("(Select Max(F.BRMALIYET) From NAKLIYEBELGELINK L Join FATUIRS F On F.FATIRS_NO = L.BELGENO"
                   " And F.FTIRSIP = Any(k_stored_kinds(L.BELGETIPI)) And Coalesce(F.CARI_KODU, %1) = L.CARI_KOD"
                   " Where L.NAKLIYENO = %2 And L.BELGETIPI %3)",
            kWalkIn, transport, SqlPiece{kinds});
    };
    // The vehicle's cost counts when the transport carries at least one document of this kind.
    // Otherwise Max has no rows and answers null.
    const auto ofVehicle = [&](QChar kind) {
        return Sql("(Select Max(A.BIRIMMALIYET) From ARAC A Where A.ARACKODU = %1 And Exists (Select From"
                   " NAKLIYEBELGELINK L Where L.NAKLIYENO = %2 And L.BELGETIPI = %3))",
            vehicle, transport, kind);
    };
    // The two settings are read independently, so one group may go by typed costs and the other by
    // the vehicle.
    const QString ofWaybills = parameters->IsOn("IRSMALIYET") ? typed(Sql("= %1", waybill)) : ofVehicle(waybill),
                  ofTransfers = parameters->IsOn("DATMALIYET") ? typed(Sql("<> %1", transfer)) : ofVehicle(transfer);
    // PostgreSQL's Greatest passes over nulls: null and 12.5 give 12.5, and two nulls give 0.
    return {Sql("Greatest(0, %1, %2)", SqlPiece{ofWaybills}, SqlPiece{ofTransfers})};
}

TTransportMeasures MeasureTransport(const QString& transport, bool incoming, const QString& vehicle)
{
    // A select without a table of its own answers exactly one row, even for a transport that
    // carries nothing. Distance is the largest coefficient among the customers, not their sum: 10
    // and 35 give 35. Weights are added up.
    const CachedRows row = OfTransports(
        Sql("Select (Select Max(NAKLIYE_KATSAYISI) From CASABIT Where CARI_KOD In (Select CARI_KOD From"
            " NAKLIYEBELGELINK Where NAKLIYENO = %1)) DISTANCE,"
            " (Select Sum(AGIRLIK) From NAKLIYEHAREKET Where NAKLIYENO = %1) WEIGHT, %2 UNITCOST",
            transport, UnitCostQuestion(transport, incoming, vehicle)));
    return {row.Float("DISTANCE"), row.Float("WEIGHT"), row.Float("UNITCOST")};
}

double FreightOfDocuments(const QString& transport)
{
    // The inner select makes one row of each link before the sum. A waybill with two headers that
    // both bear a freight of 100 thus adds 100 and not 200.
    return OfTransports(
        Sql("Select Sum(FREIGHT) FREIGHT From (Select Max(F.FAT_ALTM1) FREIGHT From NAKLIYEBELGELINK L Join FATUIRS F"
            " On F.FATIRS_NO = L.BELGENO And F.FTIRSIP = Any(k_stored_kinds(L.BELGETIPI))"
            " And Coalesce(F.CARI_KODU, %1) = L.CARI_KOD Where L.NAKLIYENO = %2"
            " Group By L.BELGETIPI, L.BELGENO, L.CARI_KOD) D",
            kWalkIn, transport))
        .Float("FREIGHT");
}
