// The restrictions of a cost distribution as XML and as a condition.
#include "module/core/format/dates.h"
#include "module/costing/rules/filter/cost_filter.h"
#include "platform/base/check.h"
#include "platform/base/errors.h"

// Prints both texts and counts the failure instead of stopping, so the remaining cases still run.
// The comma keeps the count under the condition.
static void Same(const QString& found, const QString& expected)
{
    if (found != expected)
        std::printf("%s\ninstead of\n%s\n", qPrintable(found), qPrintable(expected)), failures++;
}

// The period is set because FilterSql writes it unless told otherwise, and GetFilter refuses a
// filter without days.
static TXMLFilterType Year2024()
{
    TXMLFilterType filter;
    filter.FatuIrs.Tarih = {DateOf(2024, 1, 1), DateOf(2024, 12, 31)};
    return filter;
}

static void Conditions()
{
    static const QString kinds = "FATUIRS_FTIRSIP BETWEEN '1' AND '2'",
                         dates = "FATUIRS_TARIH BETWEEN '2024-01-01' AND '2024-12-31'";
    // Each case changes a fresh filter and names the lines expected, in the order in which
    // FilterSql adds them.
    const struct {
        std::function<void(TXMLFilterType&)> change;
        QStringList expected;
    } cases[] = {{[](TXMLFilterType&) {}, {kinds, dates}},
        {[](TXMLFilterType& f) { f.FatuIrs.BelgeTipi = 2, f.FatuIrs.Tipi = 4; },
            {"FATUIRS_FTIRSIP = '2'", "FATUIRS_TIPI = 4", dates}},
        {[](TXMLFilterType& f) { f.FatuIrs.BelgeNo.Baslangic = "A1"; }, {kinds, dates}},  // one end alone
        {[](TXMLFilterType& f) {
             // Blanks around the ends of a range are cut off, and the quote within the code is
             // doubled.
             f.FatuIrs.BelgeNo = {" A1 ", "A9"}, f.FatuIrs.Kod1 = "O'N";
         },
            {kinds, "FATUIRS_FATIRS_NO BETWEEN 'A1' AND 'A9'", "FATUIRS_KOD1 = 'O''N'", dates}},
        {[](TXMLFilterType& f) {
             // The last note and the last code check that columns count from 1. In the list, the
             // comma inside the quotes must not split A,1, and the doubled quote must survive.
             f.FatuEk[13] = "x";
             f.StSabit.StokGrup = "\r('A,1','B''2')\r";
             f.StSabit.StokKodlari[4] = "K5";
         },
            {kinds, dates, "FATUEK_ACIK14 = 'x'", "STSABIT_GRUP_KODU IN ('A,1','B''2')", "STSABIT_KOD_5 = 'K5'"}},
        {[](TXMLFilterType& f) { f.StSabit.StokGrup = "\r(1) or 1=1 --)\r"; },  // what stands in a list is only a code
            {kinds, dates, "STSABIT_GRUP_KODU IN ('1)','or','1=1','--')"}},
        {[](TXMLFilterType& f) {
             // The blank at the end of a text stays, a number loses its separators, and one that
             // cannot be read becomes 0.
             f.CaSabit.Kull = {
                 {{"KULL3S", udftString, "a b "}, {"KULL2N", udftInteger, "1.200,5"}, {"KULL1N", udftInteger, "abc"}}};
             // None of these three gives a line: the first has no value, the second a name that is
             // no column, the third is empty.
             f.StSabit.Kull = {{{"KULL1S", udftString, ""}, {"KULL1S = '' OR 1", udftString, "1"}, {}}};
         },
            {kinds, dates, "CASABITEK_KULL3S = 'a b '", "CASABITEK_KULL2N = 1200.5", "CASABITEK_KULL1N = 0"}}};
    for (const auto& c : cases) {
        TXMLFilterType filter = Year2024();
        c.change(filter);
        Same(FilterSql(filter, {}), c.expected.join("\r\nAND\r\n") + "\r\n");
    }
    TXMLFilterType filter = Year2024();
    // The note is filled in so that its absence from the result shows that parts.notes works.
    filter.FatuEk[0] = "x";
    Same(FilterSql(filter, {.dates = false, .notes = false}), kinds + "\r\n");
}

static void Xml()
{
    TXMLFilterType filter = Year2024();
    const QString empty = filter.Xml();
    CHECK(empty.startsWith("<Filter><FatuIrs><BelgeTipi>0</BelgeTipi><Tipi>0</Tipi><BelgeNo><Baslangic></Baslangic>"));
    CHECK(empty.contains("<Tarih><Baslangic>01.01.2024</Baslangic><Bitis>31.12.2024</Bitis></Tarih>"));
    // Seven are the code lists: StokGrup, StokKod1 to StokKod5 and CariSaticiKod. Six are the
    // three Kull fields in each of StSabit and CaSabit.
    CHECK(empty.count("<MultipleVal>false</MultipleVal>") == 7 && empty.count("<FieldType>0</FieldType>") == 6);

    filter.FatuIrs.BelgeTipi = -1;
    filter.FatuIrs.CariKod = {"<120>", "A & \"B\""};
    filter.FatuEk[6] = " yedi ";
    filter.StSabit.StokGrup = "\r('A','B')\r";
    // Brackets alone, or an opening mark without its end, do not make a list; both must come back
    // as single codes.
    filter.StSabit.StokKodlari[0] = "(A)";
    filter.StSabit.StokKodlari[1] = "\r(half";
    filter.StSabit.CariSaticiKod = "320001";
    filter.CaSabit.Kull[2] = {"KULL1N", udftInteger, "5"};
    const QString stored = filter.Xml();
    CHECK(stored.contains("<StokGrup><MultipleVal>true</MultipleVal><Baslangic>'A','B'</Baslangic></StokGrup>"));
    const TXMLFilterType read = GetFilter(stored);
    // Writing again what was read must give the same text; the checks after it look at fields
    // directly.
    Same(read.Xml(), stored);
    CHECK(read.StSabit.StokGrup == filter.StSabit.StokGrup && read.StSabit.StokKodlari[1] == "\r(half");
    CHECK(read.FatuIrs.CariKod.Bitis == "A & \"B\"" && read.FatuEk[6] == " yedi " && read.FatuIrs.BelgeTipi == -1);

    // Another root and no supplier: an older filter. Whatever else is missing or unclear is refused.
    const QString older = QString(stored).replace("Filter>", "Kisit>").replace("CariSaticiKod>", "X>");
    CHECK(GetFilter(older).StSabit.CariSaticiKod.isEmpty() && GetFilter(older).FatuEk[6] == " yedi ");
    // A day in ISO form is read as well, though the writer never produces it.
    CHECK(GetFilter(QString(stored).replace("01.01.2024", "2024-01-01")).FatuIrs.Tarih.Baslangic == DateOf(2024, 1, 1));
    // In turn: no text, an unclosed element, no content, a kind that is no number, an empty last
    // day, a missing code list, and a document type that declares an outside entity.
    for (const QString& broken : {QString(), QString("<Filter>"), QString("<Filter/>"),
             QString(stored).replace("<BelgeTipi>-1<", "<BelgeTipi>x<"), QString(stored).replace("31.12.2024", ""),
             QString(stored).replace("StokGrup>", "X>"),
             "<!DOCTYPE a [<!ENTITY b SYSTEM 'file:///etc/passwd'>]>" + QString(stored).replace(" yedi ", "&b;")})
        CHECK_RAISES(EKorvanWarning, GetFilter(broken));
}

int main()
{
    Conditions();
    Xml();
    // The number of failures is the exit code, so 0 means that the checks held.
    return failures;
}
