/*
 * Builds conditions and price expressions as text for larger statements; nothing is asked of the
 * database here. InBranchesOfHeader holds the rule for branches, LinesOfHeader adds the document's
 * key to it, and the prices without VAT use LinesOfHeader again to find the header of a line.
 * Callers pass aliases that must exist in their own statement.
 */
#include "module/core/sql/document_lines.h"
#include "module/core/session/session.h"

SqlPiece InBranchesOfHeader(const char* lineBranch, const char* header)
{
    return {Sql("%1 = Any(K_BRANCHES_OF_LINES(%2.FTIRSIP, %2.SUBE_KODU, %2.KAPATILMIS))", SqlPiece{lineBranch},
        SqlPiece{header})};
}

SqlPiece LinesOfHeader(const char* line, const char* header)
{
    const std::string branch = std::string(line) + ".SUBE_KODU";
    return {Sql("%3 And %1.STHAR_FTIRSIP = %2.FTIRSIP And %1.FISNO = %2.FATIRS_NO"
                " And %1.STHAR_ACIKLAMA = %2.CARI_KODU",
        SqlPiece{line}, SqlPiece{header}, InBranchesOfHeader(branch.c_str(), header))};
}

SqlPiece DeliveredFor(
    const QString& movementBranch, const QString& orderBranch, const QString& orderKind, const QString& orderNumber)
{
    // And binds before Or: a movement in the order's branch, or any movement for an order of
    // branch -1, counts at once. Not Exists limits only the head office, which doesn't count where
    // its branch has an order of the same kind and number.
    return {
        Sql("(%2 In (%1, -1) Or %1 In (Select SUBE_KODU From TBLSUBELER Where MERKEZMI = 'E') And Not Exists"
            " (Select 1 From TBLSIPATRA OWN Where OWN.SUBE_KODU = %1 And OWN.STHAR_FTIRSIP = %3 And OWN.FISNO = %4))",
            SqlPiece{movementBranch}, SqlPiece{orderBranch}, SqlPiece{orderKind}, SqlPiece{orderNumber})};
}

SqlPiece OwnHeaders(const char* header)
{
    const TBasisClass& session = NeededSession();
    const TG_VClass& company = session.Company();
    const SqlPiece alias{header};
    if (!company.MerkezMi)
        return {Sql("%1.SUBE_KODU = %2", alias, session.Branch())};
    // A company without an ISLETME_KODU looks for -1, not 0.
    return {Sql("(%1.SUBE_KODU = %2 Or %1.SUBE_KODU = -1 And %1.ISLETME_KODU = %3)", alias, session.Branch(),
        company.IsletmeKodu ? int(company.IsletmeKodu) : -1)};
}

SqlPiece NetPriceOf(const char* line, int details, const char* costs)
{
    // Thousands of lines are asked at once, mostly without any.
    const auto by = [&](const char* sign) {
        // Costs leave STHAR_NF before the discounts are worked out and return afterwards: with 110
        // stored and costs of 10, K_NET_PRICE gets 100 and 10 is added to its result.
        return SqlPiece{costs == std::string_view("0") ? "" : QString(sign) + costs};
    };
    return {Sql("(K_NET_PRICE(%1.STHAR_NF%3, %1.STHAR_BF, %1.STHAR_DOVTIP, %1.STHAR_DOVFIAT, (Select Max(STHAR_DOVNF)"
                " From TBLKALEMDETAY Where REFINCKEYNO = %1.INCKEYNO And TABLOTIPI = %2), %1.STHAR_GCMIK,"
                " %1.STHAR_MALFISK, %1.STHAR_SATISK, %1.STHAR_SATISK2, %1.STRA_SATISK3, %1.STRA_SATISK4,"
                " %1.STRA_SATISK5, %1.STRA_SATISK6)%4)",
        SqlPiece{line}, details, by(" - "), by(" + "))};
}

SqlPiece VatInPriceOf(const char* line, const char* header, const char* details)
{
    return {Sql("K_VAT_IN_PRICE(%1.STHAR_KDV, %3.F_YEDEK6, %2.KDV_DAHILMI)", SqlPiece{line}, SqlPiece{header},
        SqlPiece{details})};
}

static SqlPiece WithoutVat(const char* price, const char* line, const char* headers, int details)
{
    // A price of 120 with a rate of 20 gives 120 / 1.2 = 100. Max makes one value of whatever rows
    // are found, and Coalesce turns none into 0, which leaves the price as it is. The Left Join
    // keeps the header when the line has no row in TBLKALEMDETAY.
    return {Sql("(%1.%2 / (1 + Coalesce((Select Max(%3) From %4 PRICED Left Join TBLKALEMDETAY AGREED"
                " On AGREED.REFINCKEYNO = %1.INCKEYNO And AGREED.TABLOTIPI = %5 Where %6), 0) / 100))",
        SqlPiece{line}, SqlPiece{price}, VatInPriceOf(line, "PRICED", "AGREED"), SqlPiece{headers}, details,
        LinesOfHeader(line, "PRICED"))};
}

SqlPiece GrossPriceOf(const char* line, const char* headers, int details)
{
    return WithoutVat("STHAR_BF", line, headers, details);
}

SqlPiece ForeignPriceOf(const char* line, const char* headers, int details)
{
    return {Sql("(Case When %1.STHAR_DOVTIP > 0 Then %2 Else 0 End)", SqlPiece{line},
        WithoutVat("STHAR_DOVFIAT", line, headers, details))};
}
