/*
 * Exercises TKorArray first and TKorHashArray after it, in one main whose steps build on each
 * other: the values written early are the ones later carried out, cleared and put back. A check
 * that raises is followed by one that reads the old value again, to show that the refused call
 * changed nothing.
 */
#include "module/core/containers/keyed_arrays.h"
#include "platform/base/check.h"

int main()
{
    TKorArray arrays;
    arrays.AddArray(1, 0);
    arrays.AddArray("Ad", "", 10);
    // The number 1 and the text "1" name the same array, and case does not matter: "Ad" is found
    // as "AD".
    CHECK(arrays.HasArray("1") && arrays.HasArray("AD") && !arrays.HasArray(2));
    CHECK_RAISES(std::invalid_argument, arrays.AddArray("1", 5));
    CHECK_RAISES(std::invalid_argument, arrays.AddArray("yeni", ""));
    CHECK_RAISES(std::invalid_argument, arrays.GetVal1("yeni", 1));

    arrays.SetVal1(1, 3, 7);
    CHECK(arrays.GetVal1(1, "3") == 7 && arrays.GetVal1(1, 4) == 0 && arrays.GetVal2(1, 3, "") == 0);
    arrays.SetVal2(1, 1, 23, 5);
    // The pairs 1, 23 and 12, 3 would both read 123 if their parts were simply joined, so the cell
    // must stay empty.
    CHECK(arrays.GetVal2(1, 12, 3) == 0);
    CHECK_RAISES(std::invalid_argument, arrays.SetVal1(1, 3, 1.5));
    CHECK(arrays.GetVal1(1, 3) == 7);
    // With the control off, the array begun with 0 takes 1.5, which it refused above.
    arrays.SetDataTypeControl(1, false);
    arrays.SetVal3(1, 1, 2, 3, 1.5);
    CHECK(arrays.GetVal3(1, 1, 2, 3) == 1.5);
    arrays.SetVal1("ad", 1, "dokuzdan uzun");
    // Made with 10, the array keeps nine characters, the blank included.
    CHECK(arrays.GetVal1("ad", 1) == "dokuzdan ");

    // A block carries what was written, texts too.
    arrays.SetVal1(1, 9, 0);
    const QByteArray numbers = arrays.GetArrayData(1), texts = arrays.GetArrayData("ad");
    arrays.ClearData();
    // ClearData empties the arrays but leaves them declared; a block without values is still four
    // bytes long.
    CHECK(arrays.GetVal1(1, 3) == 0 && arrays.GetArrayData(1).size() == 4);
    arrays.SetArrayData(1, numbers);
    arrays.SetArrayData("ad", texts);
    CHECK(arrays.GetVal1(1, 3) == 7 && arrays.GetVal3(1, 1, 2, 3) == 1.5 && arrays.GetVal1("ad", 1) == "dokuzdan ");
    // A block cut short is refused as a whole, so the values before it remain.
    CHECK_RAISES(std::invalid_argument, arrays.SetArrayData(1, numbers.chopped(3)));
    CHECK(arrays.GetVal1(1, 3) == 7);
    arrays.ClearAll();
    CHECK(!arrays.HasArray(1));

    TKorHashArray loose;
    loose.AddArray("ab", 0);
    loose.AddArray("AB", "x");
    loose.SetVal1("ab", 1, "metin");
    // Here case tells names apart, and an array begun with 0 takes a text.
    CHECK(loose.GetVal1("ab", 1) == "metin" && loose.GetVal1("AB", 1) == "x");
    return failures;
}
