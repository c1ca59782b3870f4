#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/settings/special_params.h"
#include "platform/base/check.h"
#include "platform/base/errors.h"
#include <random>

static void Rounding()
{
    static constexpr struct {
        double value;
        int decimals;
        double rounded;
    } cases[] = {{2.675, 2, 2.68}, {12.345, 2, 12.35}, {-12.345, 2, -12.35}, {1.005, 2, 1.01}, {2.674999, 2, 2.67},
        {0.5, 0, 1}, {-0.5, 0, -1}, {1.1 * 1.15, 2, 1.27}, {0.285 * 100, 0, 29}, {-0.004, 2, 0}, {1234.5, -2, 1200},
        {1250, -2, 1300}, {1e-9, 8, 0}, {999999999999.995, 2, 1e12}, {999999999999.994, 2, 999999999999.99},
        {123456789012.3446, 2, 123456789012.34}, {123456789012.345, 2, 123456789012.35}, {0.123456785, 8, 0.12345679},
        {1e17, 2, 1e17}};
    for (const auto& c : cases)
        if (RoundToDecimals(c.value, c.decimals) != c.rounded)
            std::printf("%.17g to %d gives %.17g\n", c.value, c.decimals, RoundToDecimals(c.value, c.decimals)),
                failures++;
    CHECK(!std::signbit(RoundToDecimals(-0.001, 2)) && std::isnan(RoundToDecimals(NAN, 2)));

    // Against whole numbers: amounts up to 10^12 with three decimals, up to 5 * 10^11 with four (beyond, two of them
    // share a double).
    std::mt19937_64 random(7);
    int wrong = 0;
    for (int i = 0; i < 1'000'000; i++) {
        const int64_t thousandths = int64_t(random() >> (14 + random() % 40)) % 1'000'000'000'000'000;
        wrong += RoundToDecimals(double(thousandths) / 1000, 2) != double((thousandths + 5) / 10) / 100;
        const int64_t parts = thousandths * 5;
        wrong += RoundToDecimals(double(parts) / 10000, 2) != double((parts + 50) / 100) / 100;
    }
    CHECK(wrong == 0);

    // Amounts that calculations bring: 17.5 % of a price, kept in double.
    for (int64_t cents = 1; cents < 1'000'000; cents++)
        wrong += RoundToDecimals(double(cents) / 100 * 0.175, 2) != double((cents * 175 + 500) / 1000) / 100;
    CHECK(wrong == 0);
}

static void Reading()
{
    const struct {
        const char* text;
        std::optional<double> value;
    } cases[] = {{"1.234,56", 1234.56}, {"1234,56", 1234.56}, {"-1.234.567,8", -1234567.8}, {" 12 ", 12}, {",5", 0.5},
        {"+3", 3}, {"450.50", 450.5}, {"1.5", 1.5}, {"450.500", 450500}, {"1.234.50", 1234.5}, {"0.500", 0.5},
        {"1234.567", 1234.567}, {".5", 0.5}, {"12.", 12}, {"-1.2345", -1.2345}, {"1.23.456", {}}, {"1.23,5", {}},
        {"1234.567,8", {}}, {"1,2,3", {}}, {"12a", {}}, {"1 234", {}}, {"-", {}}, {",", {}}, {".", {}},
        {"1.234,5.6", {}}, {"1,234.50", 1234.5}, {"-2,000.00", -2000}, {"1,234,567", 1234567}, {"12,34.5", {}},
        {"0,123.4", {}}};
    for (const auto& c : cases) {
        CHECK(ParseAmount(c.text) == c.value.value_or(0) && IsFloatText(c.text) == c.value.has_value());
        if (c.value)
            CHECK(TextToFloat(c.text) == *c.value);
        else
            CHECK_RAISES(EKorvanWarning, TextToFloat(c.text));
    }
    CHECK(TextToFloat("") == 0 && LocalStrToInt("1.234") == 1234 && StrToIntNoSeparators("1,5") == 0
        && !IsIntegerText(""));
    CHECK_RAISES(EKorvanWarning, LocalStrToInt("1,5"));
    CHECK_RAISES(EKorvanWarning, LocalStrToInt("99.999.999.999"));
}

static void Writing()
{
    const struct {
        double value;
        TAmountForm form;
        const char* text;
    } cases[] = {{1234.5, {2, true}, "1.234,50"}, {1234.5, {2}, "1.234,5"}, {-1234567.891, {2, true}, "-1.234.567,89"},
        {2.675, {2, true}, "2,68"}, {0, {0, false, false}, ""}, {0, {0}, "0"}, {0.123456789, {}, "0,12345679"},
        {100, {}, "100"}, {999.999, {2}, "1.000"}, {1234.5, {2, true, true, false}, "1234,50"},
        {999999999999.99, {2, true}, "999.999.999.999,99"}, {-0.001, {2, true}, "0,00"}};
    for (const auto& c : cases)
        if (FormatAmount(c.value, c.form) != c.text)
            std::printf("%s instead of %s\n", qPrintable(FormatAmount(c.value, c.form)), c.text), failures++;
    CHECK(FormatNDSValue(12.5, 2, notSifirGosterme) == "12,5" && FormatNDSValue(12.5, 2) == "12,50"
        && FormatNDSValue(12.5, -1) == "12,5");

    TBasisClass english({.CalismaKulturNumarasi = 1}, std::make_shared<TG_VClass>(), {});
    SessionScope inForce(&english);
    CHECK(FormatAmount(1234.5, {2, true}) == "1,234.50" && TextToFloat("1,234.50") == 1234.5);
    CHECK(TextToFloat("450,50") == 450.5 && TextToFloat("450,500") == 450500);

    TBasisClass blanks({.CalismaKulturNumarasi = 3}, std::make_shared<TG_VClass>(), {});  // divide thousands
    SessionScope there(&blanks);
    CHECK(TextToFloat("1 234,50") == 1234.5 && TextToFloat("450.50") == 450.5 && !IsFloatText("1 5"));
}

int main()
{
    Rounding();
    Reading();
    Writing();
    return failures;
}
