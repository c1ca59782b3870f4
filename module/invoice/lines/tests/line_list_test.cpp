// The line list without a database: adding, deleting, working copies, flags, numbers behind the lines.
#include "module/invoice/document/document.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"
#include "platform/base/check.h"

// Exercises a document's line list in memory: documents are made with null pointers and a default
// PARAM, and lines enter through KalemEkleDuzelt with no query behind them. The listener counts
// new lines, writes a VAT rate of 20 into the line it is handed and notes deletions, so main can
// see that a handler's change reaches the stored line. main takes one list through adding, backup,
// deletion, restoring, flags and numbers, each step starting from what the former left, and
// returns the failure count. The sorting and comparison checks build a document of their own.
struct Listener : TComponent {
    Listener() : TComponent(nullptr) {}
    ~Listener() override = default;
    void Added(TGnlKalem& line, TXQuery*, bool isNew) { added += isNew, line.STra_KDV = 20; }
    void Deleted(int index, TGnlKalem& line) { deleted += QString::number(index) + line.STra_KOD + ' '; }
    int added = 0;
    QString deleted;
};

static void Add(TGnlKalemler& lines, const char* stock, const char* waybill = "", const char* order = "")
{
    TGnlKalem line;
    line.STra_KOD = stock;
    line.Irsaliyeno = waybill;
    line.STra_SIPNUM = order;
    line.Irsaliyetar = QDateTime(QDate(2026, 2, 5), QTime(0, 0));
    lines.KalemEkleDuzelt(line, nullptr, true);
}

static QString Stocks(const TKalemListesi& lines)
{
    QString all;
    for (const TGnlKalemPtr& line : lines)
        all += line->STra_KOD;
    return all;
}

static void OrderAndEquality()
{
    TGnlFat document(nullptr, PARAM(), afSFat, false, nullptr, 0);
    TGnlKalemler& lines = document.FGnlKalemler;
    // Sorting rearranges the list in place, so the lines are built anew before each case, entered
    // as B, A, C.
    const auto fill = [&] {
        lines.KalemleriSil();
        int i = 0;
        // The values give different orders by key: VAT 9, 10, 20 reads BCA, delivery on days 1, 2,
        // 3 reads ACB. The names need Turkish collation, where cam, çay, dolap reads CBA; by
        // character code çay would come last.
        for (const auto& [stock, name, vat, delivery] :
            {std::tuple{"B", "çay", 9, 3}, {"A", "dolap", 20, 1}, {"C", "cam", 10, 2}}) {
            TGnlKalem line;
            line.STra_KOD = stock;
            line.MALADI = name;
            line.STra_KDV = vat;
            line.STra_testar = QDateTime(QDate(2026, 1, delivery), QTime(0, 0));
            line.Sira = ++i;
            lines.KalemEkleDuzelt(line, nullptr, true);
        }
    };
    struct Case {
        TSiralamaTipi kind;
        char letter;
        const char* order;
    } cases[] = {{stStokKodu, 'Y', "BAC"}, {stStokKodu, 'x', "ABC"}, {stParametre, 'I', "ABC"},
        {stParametre, 'T', "ACB"}, {stParametre, 'm', "BAC"}, {stParametre, 'L', "BCA"}, {stStokAdi, 'x', "CBA"},
        {stSiraNo, 'x', "BAC"}};
    for (const Case& c : cases) {
        fill();
        lines.KalemleriSirala(c.kind, lines.KlmList(), QChar(c.letter), false, true);
        // Sorting must also renumber: under BCA the last line is A, which was entered with Sira 2
        // and has to hold 3.
        if (Stocks(lines.KlmList()) != c.order || lines.SonKalem()->Sira != 3) {
            std::printf("order %d %c: %s\n", c.kind, c.letter, qPrintable(Stocks(lines.KlmList())));
            failures++;
        }
    }
    TGnlKalem a = *lines.GetKalem(0), b = a;
    b.MALADI = "not stored";
    CHECK(lines.KalemlerEsitmi(a, b, false) && lines.KalemlerEsitmiKumule(a, b, document.NDSVal));
    b.STra_GCMIK = 5;
    // the quantities add up
    CHECK(!lines.KalemlerEsitmi(a, b, false) && lines.KalemlerEsitmiKumule(a, b, document.NDSVal));
    b.STra_BF = 0.01;
    CHECK(!lines.KalemlerEsitmiKumule(a, b, document.NDSVal));
    b = a;
    b.STra_SIPKONT = 7;
    CHECK(!lines.KalemlerEsitmiKumule(a, b, document.NDSVal));
    a.STra_FTIRSIP = b.STra_FTIRSIP = 'C';
    CHECK(lines.KalemlerEsitmiKumule(a, b, document.NDSVal));
    b.STra_CARI_KOD = "other";
    CHECK(!lines.KalemlerEsitmi(a, b, false));
}

int main()
{
    Listener listener;
    TGnlFat document(nullptr, PARAM(), afSFat, false, nullptr, 0);
    TGnlKalemler& lines = document.FGnlKalemler;
    CHECK(!lines.IlkKalem() && !lines.SonKalem() && !lines.GetKalem(0) && !lines.GetKalem(-1) && !lines.KalemSil(0)
        && !lines.KalemSil(-1));

    lines.OnKalemEkleDuzelt = Method(&listener, &Listener::Added);
    lines.OnKalemSil = Method(&listener, &Listener::Deleted);
    for (const char* stock : {"A", "B", "C", "D"})
        Add(lines, stock);
    CHECK(listener.added == 4 && lines.KalemAdedi() == 4 && lines.SonKalem()->STra_KDV == 20
        && lines.KalemIndex(lines.GetKalem(2)) == 2);

    // Copies know their source, and keep their places in step with the lines.
    lines.KalemBackUp();
    CHECK(lines.GetYedekKalem(1)->GercekKalem == lines.GetKalem(1) && lines.GetYedekKalem(1) != lines.GetKalem(1));
    // Index 2 is C. Its working copy goes with it, or a later restore would bring the deleted line
    // back.
    CHECK(lines.KalemSil(2) && Stocks(lines.KlmList()) == "ABD" && Stocks(lines.YedKlmList()) == "ABD"
        && listener.deleted == "2C ");
    // The working copies do not see this change, so the restore brings back A as it was at the
    // backup.
    lines.GetKalem(0)->STra_KOD = "changed";
    lines.KalemReStore();
    CHECK(Stocks(lines.KlmList()) == "ABD");

    lines.KalemFlagAta(-1, lines.KlmList(), {kfSil, kfAktar}, true);
    lines.KalemFlagAta(1, lines.KlmList(), {kfSil}, false);
    lines.KalemFlagAta(9, lines.KlmList(), {kfSil}, false);
    lines.KalemleriSil(kfSil);
    CHECK(Stocks(lines.KlmList()) == "B" && Stocks(lines.YedKlmList()) == "B"
        && lines.IlkKalem()->KalemFlag == TKalemFlag{kfAktar});

    TGnlFat other(nullptr, PARAM(), afSFat, false, nullptr, 0);
    other.FGnlKalemler.Assign(&lines);
    // Clearing drops the working copies too, so the restore finds nothing. The assigned list holds
    // lines of its own and keeps B.
    lines.KalemleriSil();
    lines.KalemReStore();
    CHECK(lines.KalemAdedi() == 0 && Stocks(other.FGnlKalemler.KlmList()) == "B");

    Add(lines, "A", "I1", "S1");
    Add(lines, "B", "I2", "S1");
    Add(lines, "C", "I1", "");
    lines.IrsNoTarihler["I3"] = "06.02.2026";
    QStringList numbers, dates;
    lines.NumaraListesi(numbers, true, &dates);
    CHECK(
        numbers == QStringList({"I1", "I2", "I3"}) && dates == QStringList({"05.02.2026", "05.02.2026", "06.02.2026"}));
    // The second call replaces the list's contents. S1 stands once for two lines, the empty number
    // of C is skipped, and I3, which no line carries, is added from IrsNoTarihler here too.
    lines.NumaraListesi(numbers, false, nullptr);
    CHECK(numbers == QStringList({"S1", "I3"}));

    OrderAndEquality();
    return failures;
}
