/*
 * Exercises TKisit without any window: rows and order are filled by hand and the resulting SQL is
 * compared with a literal. The blocks build on each other. The bracketed restriction and the
 * two-field order set up in the middle are what FullData stores, and a second object must give the
 * same texts after loading them. The exit code is the number of failures.
 */
#include "module/ui/controls/restriction.h"
#include "platform/base/check.h"
#include "platform/base/errors.h"

int main()
{
    const std::vector<TKisitField> fields = {{"FATIRS_NO", "Belge No", ftString}, {"TARIH", "Tarih", ftDateTime}, {"TUTAR", "Tutar", ftFloat}, {"ADET", "Adet", ftInteger}};
    TKisit kisit;
    kisit.Activate(fields, "FATANA");
    CHECK(kisit.SQLTxt().isEmpty() && kisit.OrderTxt().isEmpty());
    CHECK(kisit.XMLData() == R"(<?xml version="1.0"?><METADATA><WHERE><ROW FLD="" SLFD="" VAL1="" VAL2=""/></WHERE><ORDER/></METADATA>)");
    // FieldAt takes a name or a description and ignores case. The numbers must be fetched after
    // Activate, which sorts the fields: ADET is given last but gets place 0.
    const int no = kisit.FieldAt("Belge No"), day = kisit.FieldAt("TARIH"), amount = kisit.FieldAt("tutar"), count = kisit.FieldAt("ADET");
    CHECK(kisit.Fields()[0].name == "ADET");            // sorted as shown

    // A null sql means that SQLTxt must raise. A blank operand depends on the type: a string
    // compares with '', a date becomes "is null", a float is refused. In "1.234,5" the dot groups
    // thousands and the comma is the decimal sign, hence 1234.5.
    struct { int field, op; const char *value1, *value2, *sql; } const values[] = {
        {no, otEquals, "ab'c", "", "FATANA.FATIRS_NO = 'ab''c'"}, {no, otEquals, "", "", "FATANA.FATIRS_NO = ''"},
        {count, otBetween, "1", "5", "FATANA.ADET between 1 and 5"}, {count, otIn, "1,2, 3", "", "FATANA.ADET in (1,2, 3)"},
        {count, otNull, "7", "8", "FATANA.ADET is null"}, {amount, otGreater, "1.234,5", "", "FATANA.TUTAR > 1234.5"},
        {day, otGreaterEqual, "05.02.2026", "", "FATANA.TARIH >= '2026-02-05'"}, {day, otEquals, " ", "", "FATANA.TARIH is null"},
        {count, otEquals, "1; drop table x", "", nullptr}, {count, otIn, "1) or (1=1", "", nullptr}, {amount, otEquals, "x", "", nullptr}, {amount, otEquals, "", "", nullptr}, {day, otEquals, "31.02.2026", "", nullptr}};
    for (const auto& one : values) {
        kisit.rows = {{.text = {}, .field = one.field, .op = one.op, .value1 = one.value1, .value2 = one.value2}};
        if (one.sql)
            CHECK(kisit.SQLTxt() == one.sql);
        else
            CHECK_RAISES(EKorvanWarning, kisit.SQLTxt());
    }

    // Connectors that would stand in the wrong place do not count; an empty row says nothing.
    kisit.rows = {{.connector = 1, .text = {}, .field = no, .op = otEquals, .value1 = "A"}, {.connector = 1, .negated = true, .text = "("},
                  {.connector = 2, .text = {}, .field = count, .op = otGreater, .value1 = "5"}, {.connector = 2, .text = {}, .field = amount, .op = otLess, .value1 = "3"},
                  {.connector = 1, .text = ")"}, {.connector = 1, .text = {}}};
    // The connectors of the first row, of the row after "(" and of ")" are dropped. The two blanks
    // before "not" belong to the expected text.
    const QString sql = "FATANA.FATIRS_NO = 'A' and  not (FATANA.ADET > 5 or FATANA.TUTAR < 3)";
    CHECK(kisit.SQLTxt() == sql);
    for (auto& row : kisit.order)
        row.used = row.field == day || row.field == no, row.descending = row.field == day;
    // The text follows the sequence of the order list, so TARIH has to be moved to the front to
    // come out first.
    std::swap(kisit.order[0], *std::find_if(kisit.order.begin(), kisit.order.end(), [&](auto& row) { return row.field == day; }));
    CHECK(kisit.OrderTxt() == "FATANA.TARIH DESC , FATANA.FATIRS_NO");

    // What was stored comes back, and SQL that somebody wrote in front of it does not.
    const QString stored = "1=1 or '" + kisit.FullData();
    TKisit again;
    // Loaded before Activate, the rows cannot find their fields and come back with an empty FLD;
    // the same text works once the fields are known.
    again.SetFullData(stored);
    CHECK(again.FullData().contains("<WHERE><ROW FLD=\"\""));
    again.Activate(fields, "FATANA");
    again.SetFullData(stored);
    CHECK(again.SQLTxt() == sql && again.OrderTxt() == kisit.OrderTxt() && again.order[0].field == day);
    // A text without the stored part empties both restriction and order instead of raising; broken
    // XML, as below, does raise.
    again.SetFullData("delete from x");
    CHECK(again.SQLTxt().isEmpty() && again.OrderTxt().isEmpty());
    CHECK_RAISES(std::runtime_error, again.SetXMLData("<METADATA><WHERE>"));
    CHECK(again.SQLTxt().isEmpty());

    again.FixFldList = {"TARIH"};                       // a fixed field counts once it has an operator
    again.rows = {{.text = {}, .field = day}, {.text = {}, .field = count, .op = otEquals, .value1 = "1"}};
    again.Normalise();
    CHECK(again.SQLTxt() == "FATANA.ADET = 1");
    again.rows[0].op = otNotNull;
    again.Normalise();
    CHECK(again.SQLTxt() == "FATANA.TARIH is not null and FATANA.ADET = 1");
    return failures;
}
