/*
 * Checks the core's text helpers one after another: Turkish case and sorting, codes, padding,
 * lists, e-mail addresses and colours. The expected values stand beside the calls, and main
 * returns the number of failures, so zero means that it passed.
 */
#include "module/core/text/text.h"
#include "platform/base/check.h"
#include "platform/base/errors.h"

int main()
{
    CHECK(UpperCaseForDB("ışık istanbul") == "IŞIK İSTANBUL" && LowerCaseForDB("IŞIK İSTANBUL") == "ışık istanbul");
    // Codes match without regard to outer blanks and case, but by Turkish pairs: i goes with İ and
    // ı with I, so KALIP and KALİP stay two codes.
    CHECK(SameCode(" kalıp-i1 ", "KALIP-İ1") && !SameCode("KALIP", "KALİP") && !SameCode("DİZİ", "DIZI"));
    CHECK(SameCode("çağ", "ÇAĞ") && SameCode("", "  "));
    const QStringList alphabet = {"120", "CAN", "ÇAM", "DAL", "GÜL", "ĞÜL", "HAN", "ISI", "İSİ", "JAN", "ON", "ÖN",
        "PAS", "SAN", "ŞAN", "TAŞ", "UN", "ÜN", "VAN"};
    // Neighbours must ascend, and lowering the case of the former one must not move it behind the
    // latter.
    for (qsizetype i = 1; i < alphabet.size(); i++)
        CHECK(CompareTextForDB(alphabet[i - 1], alphabet[i]) < 0
            && CompareTextForDB(alphabet[i], LowerCaseForDB(alphabet[i - 1])) > 0);

    CHECK(FirstCharOrDefault("") == 'H' && FirstCharOrDefault(" ") == ' ' && FirstCharOrDefault("EVET") == 'E'
        && FirstCharOrDefault(QChar(0)) == 'H');
    CHECK(PadLeftChar("7", 2, '0') == "07" && PadLeftChar("123", 2, '0') == "123" && PadLeftChar("x", -1) == "x");
    CHECK(RemoveText("&", "&Kaydet && Çık") == "Kaydet  Çık" && StartsWithStr("ik", "İKİ", true)
        && !StartsWithStr("ik", "IKI", true));
    CHECK(ReplaceFileNameChars("A/B:C\"") == "A_B_C_");

    // Blanks separate like the comma unless quoted, a doubled quote stands for one, and a trailing
    // comma adds an empty part.
    const struct {
        const char* text;
        QStringList parts;
    } lists[] = {{"a,b c", {"a", "b", "c"}}, {"\"a b\",c", {"a b", "c"}}, {"\"x \"\"y\"\"\",z", {"x \"y\"", "z"}},
        {"", {}}, {"a,,b", {"a", "", "b"}}, {"a,", {"a", ""}}};
    for (const auto& list : lists)
        CHECK(SplitToList(',', list.text) == list.parts);
    CHECK(
        SplitPipeListEx(JoinPipeList({"a", "", "c"})) == QStringList({"a", "", "c"}) && SplitPipeListEx("").isEmpty());

    CHECK(
        TurkishToAscii("Şişli Çağrı ÖĞÜT") == "Sisli Cagri OGUT" && NewGuidText().size() == 36 && VarToText({}) == "");
    CHECK(IsValidEmail("a.b@firma.com.tr") && !IsValidEmail("a..b@firma.com") && !IsValidEmail("a@firma")
        && !IsValidEmail("a@b.com\n"));
    // Red is the lowest byte: 3290492 is 0x32357C, written from that byte upwards as 7C3532.
    CHECK(ColorToHexStr(3290492) == "7C3532" && HexStrToColor("7C3532") == 3290492);
    CHECK_RAISES(EKorvanWarning, HexStrToColor("red"));
    return failures;
}
