/*
 * Replays keystrokes, pastes and half-typed dates against the rules for numbers and dates, without
 * a form or control. Typed reads a marked start text, feeds the keys one by one to a TTypedNumber,
 * carries text and caret from step to step and marks the caret in what it returns, so an expected
 * result also fixes where the caret ends up. main runs a table of such cases, then one for pasting
 * and one for completing dates; the count of failures becomes the exit code.
 */
#include "module/ui/controls/typed_number.h"
#include "module/core/format/dates.h"
#include "platform/base/check.h"

// "|" is the caret, "[...]" the selection; "<" deletes to the left, ">" to the right.
static QString Typed(const TNumberField& field, const QString& start, const QString& keys)
{
    QString text = start;
    int from = int(text.indexOf('[')), length = 0;
    if (from >= 0) {
        // Once the brackets are gone, from is the index of the first selected character:
        // [1.234,50] gives from 0 and length 9 - 0 - 1 = 8. A start text needs brackets or a caret
        // mark, else from would be -1.
        length = int(text.indexOf(']')) - from - 1;
        text.remove('[').remove(']');
    } else {
        from = int(text.indexOf('|'));
        text.remove('|');
    }
    // One object serves the whole run of keys, since a key can change the meaning of an earlier
    // one: 450.50 is shown as 450,50, and a further 0 makes it 450.500.
    TTypedNumber number;
    for (QChar key : keys) {
        if (key == '<' || key == '>') {
            const TTypedText next = number.Delete(field, text, from, length, key == '>');
            text = next.text;
            from = next.caret;
        } else if (const auto next = number.Type(field, text, from, length, key)) {
            text = next->text;
            from = next->caret;
        } else
            continue;
        // Reached after an accepted key, when the selection is used up; a refused key skips this
        // and leaves text, caret and selection as they were.
        length = 0;
    }
    return text.insert(from, '|');
}

int main()
{
    // whole takes seven digits and no fraction and ignores the plus key; plain sets neither
    // grouping nor a number of decimals, so 1234,123456 stays as typed.
    const TNumberField amount{.grouped = true, .fraction = true, .decimals = 2},
        whole{.grouped = true, .thousandsKey = false, .digits = 7}, plain{.fraction = true};
    struct {
        const TNumberField& field;
        const char *start, *keys, *result;
    } const cases[] = {{amount, "|", "1234567", "1.234.567|"}, {amount, "|", "1234,567", "1.234,56|"},
        {amount, "|", "12+", "12.000|"}, {amount, "12,5|", "+", "12,5000|"}, {amount, "|", "+", "|"},
        {amount, "[1.234,50]", "7", "7|"}, {amount, "1.234|.567", "9", "12.349|.567"},
        {amount, "1|2,34", "5", "15|2,34"},  // decimals are full, whole digits are not
        {amount, "12,|34", "5", "12,|34"}, {amount, "|12", "-", "-|12"}, {amount, "12|", "-", "12|"},
        {amount, "-|12", "-", "-|12"}, {amount, "|-12", "3", "|-12"}, {amount, "1,5|", ",", "1,5|"},
        {amount, "|", "ab1x", "1|"}, {amount, "1.|234", "<", "|234"}, {amount, "1|.234", ">", "1|34"},
        {amount, "1.234|", "<<<<<", "|"}, {amount, "|", "0012", "12|"}, {amount, "|", "0,5", "0,5|"},
        {whole, "|", "12345678,+", "1.234.567|"}, {plain, "|", "1234,123456", "1234,123456|"},
        // a point is the decimal sign until three digits follow it
        {amount, "|", "450.", "450,|"}, {amount, "|", "450.50", "450,50|"}, {amount, "|", "450.500", "450.500|"},
        {amount, "|", "1.234,50", "1.234,50|"}, {amount, "|", "1.234.567,8", "1.234.567,8|"},
        {amount, "|", "1.234.50", "1.234,50|"}, {amount, "|", "1234.567", "1.234,56|"}, {amount, "|", "0.125", "0,12|"},
        {amount, "|", "-1.5", "-1,5|"}, {amount, "|", ".5", "0,5|"}, {amount, "|", "450,500", "450,50|"},
        {amount, "|", "1.5.2", "1,52|"}, {amount, "|", "1,234.56", "1.234,56|"}, {amount, "|", "1,234,", "1,23|"},
        {amount, "[1.234,50]", "2.5", "2,5|"}, {whole, "[1]", "13", "13|"}, {amount, "1.234|", "5", "12.345|"},
        {amount, "1.234|", ".5", "1.234,5|"}, {amount, "|", "1.234<5", "1.235|"}, {amount, "|", "1.2<<<7", "7|"},
        {amount, "12|345", ".", "12,|345"}, {amount, "12|.345", ".", "12.|345"}, {plain, "|", "34.1234", "34,1234|"},
        {plain, "|", "1.234,5", "1234,5|"},
        // where there are no decimals, they are not taken for further digits
        {whole, "|", "12.5", "12|"}, {whole, "|", "12.500", "12.500|"}, {whole, "|", "18,5", "18|"},
        {whole, "|", "18,5<2", "12|"}, {whole, "|", ",5", "5|"}};
    for (const auto& one : cases)
        if (const QString result = Typed(one.field, one.start, one.keys); result != one.result) {
            std::printf("%s + %s gives %s\n", one.start, one.keys, qPrintable(result));
            failures++;
        }

    struct {
        // A null result means that the paste is refused: 1 234,50 is taken because three digits
        // follow the space, 1 23 is not.
        const char *pasted, *result;
    } const pastes[] = {{"1.234,50", "1.234,50"}, {" 12 TL", "12"}, {"-3,999", "-3,99"}, {"abc", nullptr},
        {"12.50", "12,50"}, {"1234.5", "1.234,5"}, {"$0.75", "0,75"}, {"1,234.50", "1.234,50"},
        {"1 234,50", "1.234,50"}, {"1 23", nullptr}, {"1e5", nullptr}, {"(12,50)", nullptr}, {"₺1.250", "1.250"},
        {"-₺1.250,5", "-1.250,5"}, {"USD 12", "12"}, {"2\u00a0000\u202f000 €", "2.000.000"}, {"A12", nullptr},
        {"", nullptr}};
    for (const auto& one : pastes) {
        const auto result = PasteIntoNumber(amount, "77", 0, 2, one.pasted);
        CHECK(one.result ? result && result->text == one.result : !result);
    }

    // A fixed day keeps the results stable: 5 alone becomes 5 March 2026, while 0502 takes just
    // the year from it.
    const QDateTime today = DateOf(2026, 3, 15);
    struct {
        const char* typed;
        QDateTime date;
    } const dates[] = {{"5_.__.____", DateOf(2026, 3, 5)}, {"05.02.____", DateOf(2026, 2, 5)},
        {"5.2.26", DateOf(2026, 2, 5)}, {"050226", DateOf(2026, 2, 5)}, {"05.02.2024", DateOf(2024, 2, 5)},
        {"0502", DateOf(2026, 2, 5)}, {"__.__.____", {}}, {"31.02.2026", {}}, {"45", {}}};
    // An impossible date and an empty mask expect a null QDateTime, which value_or also yields
    // when there is no result.
    for (const auto& one : dates)
        CHECK(CompleteDate(one.typed, today).value_or(QDateTime()) == one.date);
    return failures;
}
