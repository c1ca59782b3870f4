/*
 * Finds the cargo firms that the session's branch may use, and the documents that can be sent,
 * each with its receiver and the number of its shipments. Open turns the filter into one query
 * that brings both possible receivers of a document. ReadInto then adds the rows to the caller's
 * list portion by portion, picks the receiver, and closes the query after the last row. The query
 * and GoesToSecondAccount both decide who receives a document and have to agree, or shipments
 * would be counted under the wrong account.
 */
#include "module/logistics/engine/marketplace/cargo_documents.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/text/text.h"
#include "module/invoice/document/kind_rules.h"
#include <QRegularExpression>

namespace marketplace {

// ---- Cargo firms

// "10,11" names the branches 10 and 11, and not 1.
static bool NamesBranch(const QString& branches, int branch)
{
    // Whatever is neither a digit nor a minus separates, so "10;-1" gives 10 and -1. The parts are
    // compared as text: "010" does not name branch 10.
    static const QRegularExpression between("[^0-9-]+");
    return branches.split(between, Qt::SkipEmptyParts).contains(QString::number(branch));
}

TCargoFirmList CargoFirms()
{
    const int branch = NeededSession().Branch();
    const bool ownOnly = GetCachedParamQuery(PRM_PAZARYERI)->IsOn("KARGO");
    // The second parameter switches the test of the branch. With the setting on, 1 = 0 is false
    // and only the branch's own rows pass; with it off, 0 = 0 lets in those of every branch.
    const CachedRows rows(Database().run(
        Sql("Select KARGOFIRMA, KARGOSUBE, INCKEYNO, VARSAYILAN, SUBE_KODU, KORSUBELER From TBLPAZARYERIKARGOFIRMA"
            " Where AKTIF = 'E' And (SUBE_KODU = %1 Or %2 = 0) Order By KARGOFIRMA, KARGOSUBE",
            branch, int(ownOnly))
            .toStdString()));
    TCargoFirmList list;
    for (int row = 0; row < rows.RowCount(); row++) {
        // Applies to the branch's own rows too: a firm whose list is empty or lacks the branch is
        // left out.
        if (!NamesBranch(rows.Text("KORSUBELER", row), branch))
            continue;
        TCargoBranch firm{.Provider = rows.Text("KARGOSUBE", row),
            .BranchCode = rows.Text("SUBE_KODU", row),
            .InckeyNo = rows.Integer("INCKEYNO", row)};
        firm.Name = rows.Text("KARGOFIRMA", row) + " - " + firm.Provider;
        // Firms of several branches may be listed together here, so the name says whose each one
        // is.
        if (!ownOnly)
            firm.Name += " (" + Msg(669, "Branch") + ": " + firm.BranchCode + ')';
        // Of several own ones the last is the default, of those of all branches the first.
        if (rows.IsOn("VARSAYILAN", row) && (ownOnly || !list.Default))
            list.Default = firm.InckeyNo;
        list.Firms.push_back(std::move(firm));
    }
    return list;
}

// ---- Documents

static QString ConditionOfOneKind(TAltFat kind, const SqlPiece& prefix)
{
    switch (kind) {
    case afSIrs: return Sql("%1FTIRSIP In ('3', 'A', 'E')", prefix);
    case afDepo:  // issue slips have the same letter, and the mark X
        // Coalesce is needed because a comparison with null is not true in SQL: rows without a
        // mark would drop out along with the issue slips.
        return Sql("(%1FTIRSIP = '8' And Coalesce(%1YEDEK, ' ') <> 'X')", prefix);
    default: return Sql("%1FTIRSIP = %2", prefix, AltFatKod[kind]);
    }
}

QString CargoKindCondition(std::optional<TAltFat> kind, const QString& prefix)
{
    QStringList kinds;
    // Without a kind all three are taken. A kind other than these would leave the brackets below
    // empty and the SQL invalid, so callers must not pass one.
    for (const TAltFat each : {afSFat, afSIrs, afDepo})
        if (!kind || kind == each)
            kinds += ConditionOfOneKind(each, {prefix});
    // The brackets keep the branch condition on all the kinds; without them And would bind to the
    // last one only. Rows of branch -1 pass beside those of the session's branch.
    return Sql(
        "(%1) And %2SUBE_KODU In (%3, -1)", SqlPiece{kinds.join(" Or ")}, SqlPiece{prefix}, NeededSession().Branch());
}

bool GoesToSecondAccount(TAltFat kind, const QString& secondAccount)
{
    // afLokalDepo goes to the second account regardless of the setting, and afDepo does not go
    // there at all. Other kinds need both a second account and the setting. The join in Open
    // states the same rule in SQL, so a change here needs one there.
    return kind == afLokalDepo
        || (kind != afDepo && !secondAccount.isEmpty() && GetCachedParamQuery(PRM_SFATURA)->IsOn("FARKLI_TESLIM_YERI"));
}

// Both waybill variants take the letter of afSIrs, much as the join in Open turns A and E into 3
// to find their shipments.
QChar CargoKindCode(TAltFat kind) { return AltFatKod[OneOf(kind, {afSSIrs, afSPSIrs}) ? afSIrs : kind]; }

// Follows the order of the Select in Open. The first receiver starts at column 7 and the second at
// 17; dcReceiverColumns is the width of one receiver and no column itself.
enum TDocumentColumn {
    dcNumber,
    dcKind,
    dcDate,
    dcMark,
    dcAccount,
    dcSecondAccount,
    dcShipments,
    dcReceiver,  // the receiver's columns follow: of the account, then of the second one
    dcReceiverColumns = 10
};

// Shipments are counted under the account that received them.
void TCargoDocuments::Open(const TCargoFilter& filter)
{
    // Replacing %1 by CA gives CA.CARI_ISIM and also CAEK.TCKIMLIKNO, so the joined tables need
    // exactly these aliases. ReadInto takes the ten columns in this order.
    static const QString receiver = "%1.CARI_ISIM, %1.VERGI_NUMARASI, %1EK.TCKIMLIKNO, %1.CARI_ADRES, %1.POSTAKODU,"
                                    " %1.CARI_ILCE, %1.CARI_IL, %1.ULKE_KODU, %1.CARI_TEL, %1.EMAIL";
    const bool ownDelivery = GetCachedParamQuery(PRM_SFATURA)->IsOn("FARKLI_TESLIM_YERI");
    TFilterConditions where;
    where.Add("FT.UPDATE_KODU Is Distinct From 'Y'");
    // A waybill that is partly invoiced has two headers, and comes once.
    where.Add("FT.FTIRSIP Not In ('A', 'E') Or Not Exists (Select 1 From TBLFATUIRS W Where W.SUBE_KODU = FT.SUBE_KODU"
              " And W.FTIRSIP In ('3', 'A') And W.FTIRSIP < FT.FTIRSIP And W.FATIRS_NO = FT.FATIRS_NO"
              " And W.CARI_KODU = FT.CARI_KODU)");
    where.Add(CargoKindCondition(filter.Kind, "FT.")).Within("FT.TARIH", filter.Dates);
    // A range of numbers counts only together with a kind; otherwise it is ignored.
    if (filter.Kind)
        where.Within("FT.FATIRS_NO", filter.Numbers);
    where.Within("FT.CARI_KODU", filter.Customers);
    query.Close();
    query.InSteps = true;
    query.SetDeskhubMarker(true);
    // The inner Select counts rows that have a tracking number. Because it is a left join, a
    // document without shipments stays in the result with a null count.
    query.SQL.SetText(Sql(
        "Select FT.FATIRS_NO, FT.FTIRSIP, FT.TARIH, FT.YEDEK, FT.CARI_KODU, FT.CARI_KOD2,"
        " KD.KARGOCOUNT, %1, %2 From TBLFATUIRS FT"
        " Left Join TBLCASABIT CA On CA.CARI_KOD = FT.CARI_KODU"
        " Left Join TBLCASABITEK CAEK On CAEK.CARI_KOD = FT.CARI_KODU"
        " Left Join TBLCASABIT TESCA On TESCA.CARI_KOD = FT.CARI_KOD2"
        " Left Join TBLCASABITEK TESCAEK On TESCAEK.CARI_KOD = FT.CARI_KOD2"
        " Left Join (Select Count(*) KARGOCOUNT, FATIRS_NO, FTIRSIP, CARI_KODU"
        "  From TBLPAZARYERIKARGODURUM Where KARGOTAKIPNO Is Not Null And SUBE_KODU = %3"
        "  Group By FATIRS_NO, FTIRSIP, CARI_KODU) KD"
        " On KD.FTIRSIP = Case When FT.FTIRSIP In ('A', 'E') Then '3' Else FT.FTIRSIP End"
        " And KD.FATIRS_NO = FT.FATIRS_NO And KD.CARI_KODU = Case"
        "  When FT.FTIRSIP = '8' And (FT.YEDEK = 'D' Or FT.CARI_KODU = '000000000000000')"
        "   Or FT.FTIRSIP <> '8' And FT.CARI_KOD2 Is Not Null And %4 = 1"
        "  Then FT.CARI_KOD2 Else FT.CARI_KODU End"
        " Where %5 Order By FT.FTIRSIP, FT.FATIRS_NO, FT.TARIH",
        SqlPiece{QString(receiver).replace("%1", "CA")}, SqlPiece{QString(receiver).replace("%1", "TESCA")},
        NeededSession().Branch(), int(ownDelivery), where.Text()));
    query.Open();
    // Counts the rows already dealt with, so it has to start again with each new query.
    taken = 0;
}

void TCargoDocuments::ReadInto(TCargoList& list)
{
    // Reads on only when all the rows at hand are used up, so those that came with Open are handed
    // out first.
    if (taken == query.RowCount())
        query.ReadOn();
    const QString editPackages = Msg(-4040, "Edit packages");
    for (; taken < query.RowCount(); taken++) {
        const auto text = [&](int column) { return query.RowText(taken, column); };
        const QChar mark = FirstCharOrDefault(text(dcMark), ' ');
        // The kind's letter cannot be empty here, because Open admits only rows with certain
        // letters.
        const TAltFat kind = FindAltFatByCode(text(dcKind)[0], mark, true);
        const QString second = text(dcSecondAccount);
        if (kind == afLokalDepo && second.isEmpty())  // nobody receives it
            continue;
        const bool toSecond = GoesToSecondAccount(kind, second);
        // The columns of the receiver that was not chosen are skipped: reading starts at 7, or at
        // 17 for the second account.
        int next = dcReceiver + (toSecond ? dcReceiverColumns : 0);
        auto cargo = std::make_unique<TCargo>(TCargo{.DocType = kind,
            .DocTypeName = GetAltFatCaption(kind),
            .DATType = text(dcMark).left(1),
            .DocNo = text(dcNumber),
            .Date = query.RowValue(taken, dcDate).toDateTime(),
            .CustomerCode = toSecond ? second : text(dcAccount)});
        cargo->CustomerName = text(next++);
        // Two declarations in one statement are evaluated from left to right, so the tax number
        // takes its column before the identity number does.
        const QString taxNumber = text(next++), identity = text(next++);
        cargo->TaxTCKNID = taxNumber.isEmpty() ? identity : taxNumber;
        // The order of these fields is that of the columns from CARI_ADRES to EMAIL. A new column
        // needs its place in both, and a larger dcReceiverColumns.
        for (QString* part : {&cargo->Address, &cargo->PostalCode, &cargo->Distcrict, &cargo->City, &cargo->Country,
                 &cargo->PhoneNumber, &cargo->EMail})
            *part = text(next++);
        cargo->PackageInfoName = editPackages;
        // The null count of a document without shipments becomes 0.
        cargo->CargoCount = text(dcShipments).toInt();
        list.push_back(std::move(cargo));
    }
    if (!More())
        Close();  // the list has them all: they are not kept twice
}
}
