#include "module/core/format/amount_in_words.h"
#include "module/core/session/session.h"
#include "module/core/settings/special_params.h"
#include "platform/base/check.h"

static void Same(const QString& got, const char* wanted)
{
    if (got != wanted)
        std::printf("\"%s\" instead of \"%s\"\n", qPrintable(got), wanted), failures++;
}

int main()
{
    TSessionState state{.TamParaBr = "TL", .OndalikliParaBr = "Kr"};
    TBasisClass session(state, std::make_shared<TG_VClass>(), {});
    {
        const SessionScope inForce(&session);
        const struct {
            int decimals;
            double amount;
            const char* words;
        } turkish[] = {{0, 0, "SIFIR"}, {0, 1000, "BİN"}, {0, 2000, "İKİBİN"}, {0, 1'000'000, "BİRMİLYON"},
            {0, 1'001'000, "BİRMİLYONBİN"}, {0, 100, "YÜZ"}, {0, 111, "YÜZONBİR"}, {0, 21, "YİRMİBİR"},
            {0, 12.5, "ONÜÇ"}, {2, 12.5, "ONİKİ,ELLİ"}, {2, 12.05, "ONİKİ,BEŞ"}, {2, 9.999, "ON"},
            {2, 0.35, "SIFIR,OTUZBEŞ"}, {0, -5, "EKSİBEŞ"}, {2, -0.001, "SIFIR,SIFIR"}, {0, 1234, "BİNİKİYÜZOTUZDÖRT"},
            {0, 21'001, "YİRMİBİRBİNBİR"},
            {2, 999'999'999'999.99,
                "DOKUZYÜZDOKSANDOKUZMİLYARDOKUZYÜZDOKSANDOKUZMİLYONDOKUZYÜZDOKSANDOKUZBİNDOKUZYÜZDOKSANDOKUZ,"
                "DOKSANDOKUZ"},
            {0, 5e12, "BEŞTRİLYON"}, {0, 3e15, "3.000.000.000.000.000"}};
        for (const auto& c : turkish)
            Same(YaziIleParaTr(c.decimals, c.amount), c.words);

        const struct {
            bool fraction;
            int decimals;
            double amount;
            const char* words;
        } english[] = {{false, 0, 0, ""}, {false, 0, 1100, "OneThousandHundred"}, {false, 0, 21, "TwentyOne"},
            {false, 0, 115, "HundredFifteen"}, {true, 2, 12.05, "Twelve,Five"}, {true, 0, 12.05, "Twelve,ZeroFive"},
            {true, 2, 9.999, "Ten"}, {true, 2, 0.5, "Zero,Fifty"}, {false, 0, -3, "MinusThree"}};
        for (const auto& c : english)
            Same(YaziIleParaEn(c.fraction, c.decimals, c.amount), c.words);

        Same(YaziIleParaWithFraction(12.5), "ONİKİ TL ELLİ Kr");
        Same(YaziIleParaWithFraction(7), "YEDİ TL ");
        Same(YaziIleParaWithFraction(2.999), "ÜÇ TL ");
        Same(YaziIleParaWithFraction(-0.5), "EKSİSIFIR TL ELLİ Kr");
    }
    state.AktifKorvanDilNo = 4;
    TBasisClass azeri(state, std::make_shared<TG_VClass>(), {});
    const SessionScope inForce(&azeri);
    Same(YaziIleParaTr(0, 21), "İYİRMİ BİR");
    Same(YaziIleParaTr(0, 20'000), "İYİRMİ  MİN ");
    Same(YaziIleParaTr(0, 1000), "BİR MİN ");
    Same(YaziIleParaTr(0, 114), "BİR YÜZ ONDÖRD");
    Same(YaziIleParaTr(0, 0), "");
    return failures;
}
