/*
 * Turns the rows of a query result into TCekSenetSatiri values, one per row and in the same order,
 * so that the rules can work with typed members instead of column names.
 */
#include "module/banking/rules/cheques/paper_row.h"
#include "module/core/settings/param_rows.h"

// The query has to select every column named here. The initialisers must follow the order in which
// the struct declares its members, so a new member goes to the same place in both.
static TCekSenetSatiri PaperRow(const CachedRows& rows, int i)
{
    const auto text = [&](const char* column) { return rows.Text(column, i); };
    const auto number = [&](const char* column) { return rows.Integer(column, i); };
    const auto amount = [&](const char* column) { return rows.Float(column, i); };
    const auto date = [&](const char* column) { return rows.Date(column, i); };
    // The second argument is the letter for a column without one. For SC_YERI and SC_SONDUR it is
    // a blank, whereas a TCekSenetSatiri made by hand starts with 'P' and 'B'.
    const auto letter = [&](const char* column, QChar none) { return rows.Flag(column, none, i); };
    return {.SC_NO = text("SC_NO"),
        .SC_ALB_NO = text("SC_ALB_NO"),
        .SC_VERB_NO = text("SC_VERB_NO"),
        .SC_GIRTRH = date("SC_GIRTRH"),
        .SC_CIKTRH = date("SC_CIKTRH"),
        .VADETRH = date("VADETRH"),
        .SC_VERENK = text("SC_VERENK"),
        .SC_YERI = letter("SC_YERI", ' '),
        .SC_SONDUR = letter("SC_SONDUR", ' '),
        .TUTAR = amount("TUTAR"),
        .DOVTIP = number("DOVTIP"),
        .DOVTUT = amount("DOVTUT"),
        .YEDEK3 = number("YEDEK3"),
        .FIRMADOVTUT = amount("FIRMADOVTUT"),
        .PROJE_KODU = text("PROJE_KODU"),
        .PLASIYER_KODU = text("PLASIYER_KODU"),
        .RAPOR_KODU = text("RAPOR_KODU"),
        .RAP_KOD = text("RAP_KOD"),
        .REFKOD = text("REFKOD"),
        .CEKSERI = text("CEKSERI"),
        .YEDEK5 = text("YEDEK5"),
        .YEDEK9 = number("YEDEK9"),
        .GIRIS_BORDRO = letter("GIRIS_BORDRO", 'H'),
        .ONAYTIPI = letter("ONAYTIPI", 'A'),
        .ONAYNUM = number("ONAYNUM")};
}

std::vector<TCekSenetSatiri> CekSenetSatirlari(const CachedRows& Satirlar)
{
    std::vector<TCekSenetSatiri> rows;
    for (int i = 0; i < Satirlar.RowCount(); i++)
        rows.push_back(PaperRow(Satirlar, i));
    return rows;
}
