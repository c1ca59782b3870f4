// Lines are typed, corrected, given up and deleted in any order, in new and in saved invoices, beside a model that only
// knows what the condition says: ten lamps (STK-001) bring a lamp, five chairs (STK-002) bring a lamp on a line of its
// own. An argument is the first seed.
#include "module/invoice/form/tests/demo_user.h"
#include <random>

namespace {
// Each seed plays one walk: TWalk does something at random in the form, does the same to its
// TModel, and compares the texts of both. The window is compared after the steps, the tables too
// while the invoice is new, and again once it is confirmed. Lines are told apart in the model by
// keys, since places shift when lines are deleted. The order of lines counts, because the texts
// are compared as a whole.
struct TModelLine {
    QString stock;
    int quantity = 0, key = 0, earnedBy = 0;  // a gift: the key of its line
    int Free() const { return earnedBy ? quantity : stock == "STK-001" ? quantity / 10 : 0; }
};

// The lines stand in the order the invoice should have. Keys count up from 1 and are not used
// twice, so an earnedBy of 0 can mean that the line is no gift.
struct TModel {
    std::vector<TModelLine> lines;
    int keys = 0;

    // Twelve chairs bring two lamps. Corrected to 25 they bring five on the same line, corrected
    // to four none, and the line goes. A gift that comes late is put at the end, not behind its
    // earner.
    void Follow(const TModelLine& earner)  // a gift comes, grows, shrinks and goes
    {
        const int earned = earner.stock == "STK-002" ? earner.quantity / 5 : 0;
        const auto gift = std::ranges::find(lines, earner.key, &TModelLine::earnedBy);
        if (gift != lines.end() && earned)
            gift->quantity = earned;
        else if (gift != lines.end())
            lines.erase(gift);
        else if (earned)
            lines.push_back({"STK-001", earned, ++keys, earner.key});
    }
    void Add(const QString& stock, int quantity)
    {
        const TModelLine line{stock, quantity, ++keys};
        lines.push_back(line);
        Follow(line);
    }
    void Correct(size_t place, int quantity)
    {
        lines[place].quantity = quantity;
        // A copy, because Follow may add or erase lines and so move the one it is called for.
        Follow(TModelLine(lines[place]));
    }
    void Delete(size_t place)
    {
        // Taken out first: the lines move while they are being erased.
        const int key = lines[place].key;
        std::erase_if(lines, [&](const TModelLine& line) { return line.key == key || line.earnedBy == key; });
    }
    QString Text() const
    {
        QStringList texts;
        // Text, Shown and Stored have to write alike. 25 lamps read "STK-001 25+2", a gift of two
        // "STK-001 0+2".
        for (const TModelLine& line : lines)
            texts += QString("%1 %2+%3").arg(line.stock).arg(line.earnedBy ? 0 : line.quantity).arg(line.Free());
        return texts.join(", ");
    }
};

class TWalk {
public:
    TWalk(TTypingUser& who, unsigned seed) : user(who), random(seed), number(QString::number(1000 + seed)) {}
    void Run()
    {
        user.Open(1);
        user.Header(number.toUtf8());
        user.Enter("Kosul_Kodu", "BAYI\n");
        // There has to be one line of the user's own before the first step, or AnyLine would
        // search forever.
        Add();
        for (int i = 0; i < 8; i++)
            Step(true);
        Confirm();
        const QString saved = model.Text();
        const TModel before = model;
        Reopen();
        for (int i = 0; i < 5; i++)
            Step(false);
        // Corrections to a saved invoice stay in the window until they are confirmed, so the
        // tables must still say what they said before.
        Same("saved invoice, not yet confirmed", Stored(), saved);
        if (Chance(3)) {  // another number in the same window gives the corrections up
            // The model goes back together with the window, as the confirmation below compares the
            // tables with it.
            model = before;
            Back();
            user.Enter("Numara", QString("%1\n").arg(9000 + number.toInt()));
            user.Enter("CariKod", "120001\n");
            Same("given up", Stored(), saved);
            Reopen();
            Same("opened again", Shown(), saved);
        }
        Confirm();
    }

private:
    // The remainder is used rather than a library distribution, whose results may differ between
    // libraries, so a seed gives the same walk everywhere. One draw more or less changes
    // everything after it.
    int Pick(int count) { return int(random() % unsigned(count)); }
    bool Chance(int in) { return Pick(in) == 0; }
    QString Quantity() { return QString::number(1 + Pick(40)); }
    void Back() { user.Form()->SayfaKontrol->SelectPage(user.Form()->UstTS); }
    void Reopen()
    {
        user.Open(1)->Type((number + '\n').toUtf8());
        user.Enter("Kod");
    }
    void Confirm()
    {
        done += "confirm";
        user.Totals();
        user.Confirm();
        Same("confirmed", Stored(), model.Text());
    }
    void Press(uint16_t key)
    {
        user.Form()->Key(key);
        while (ProcessMessages()) {
        }
    }
    void TypeQuantity(const QString& quantity)
    {
        user.Form()->FocusControl(user.Form()->Miktar);
        user.Form()->Miktar->SelectAll();
        user.Enter("Miktar", quantity + '\n');
    }
    void Add()
    {
        const QString stock = QStringList{"STK-001", "STK-002", "STK-003"}[Pick(3)];
        QString quantity = Quantity();
        Press(VK_F8);
        user.Enter("Kod", stock + '\n');
        TypeQuantity(quantity);
        // Half the time another quantity is typed over the last before the line is left. What the
        // condition gave for the earlier ones must not remain.
        for (; Chance(2); TypeQuantity(quantity))  // and back
            quantity = Quantity();
        done += "add " + stock + ' ' + quantity;
        user.Enter("Kod");
        model.Add(stock, quantity.toInt());
    }
    // Gifts are not picked, as the model lets them change only through their earner. At least one
    // other line has to exist.
    size_t AnyLine()
    {
        for (;;)
            if (const size_t place = size_t(Pick(int(model.lines.size()))); !model.lines[place].earnedBy)
                return place;
    }
    void Step(bool typed)
    {
        const size_t place = AnyLine();
        const int own = int(std::ranges::count(model.lines, 0, &TModelLine::earnedBy));
        switch (Pick(6)) {
        case 0:
        case 1: Add(); break;
        case 2: {
            const QString quantity = Quantity();
            done += QString("correct %1 to %2").arg(place).arg(quantity);
            user.Form()->KalemGetir(int(place), false);
            TypeQuantity(quantity);
            user.Enter("Kod");
            model.Correct(place, quantity.toInt());
            break;
        }
        case 3:
            // The last line of the user's own stays, which keeps AnyLine from searching in vain.
            if (own < 2)
                return;
            done += QString("delete %1").arg(place);
            user.Form()->KalemGetir(int(place), false);
            Press(VK_F7);
            model.Delete(place);
            break;
        case 4:  // begun and given up
            done += "give up";
            if (Chance(2))
                user.Form()->KalemGetir(int(place), false);
            else {
                Press(VK_F8);
                user.Enter("Kod", "STK-001\n");
            }
            user.Form()->FocusControl(user.Form()->Miktar);
            // The quantity is typed without Enter and then dropped by F6. The model is not told,
            // so any trace of it shows as a difference.
            user.Form()->Type("7");
            Press(VK_F6);
            break;
        default:
            done += "header";
            Back();
            user.Enter("Kod");
        }
        while (ProcessMessages()) {
        }
        Same("in the window", Shown(), model.Text());
        if (typed)
            Same("in the tables", Stored(), model.Text());
    }
    QString Shown() const
    {
        QStringList texts;
        for (const TGnlKalemPtr& line : user.Form()->GnlFat->FGnlKalemler.KlmList())
            texts += QString("%1 %2+%3").arg(line->STra_KOD).arg(line->STra_GCMIK).arg(line->STra_MALFISK);
        return texts.join(", ");
    }
    QString Stored() const
    {
        // The table counts free goods within the quantity, the window beside it: 20 lamps and two
        // free are stored as 22 and 2. The zero before the number keeps longer numbers with the
        // same ending out.
        return Value("select string_agg(concat(stok_kodu,' ',trim_scale(sthar_gcmik-coalesce(sthar_malfisk,0)),'+',"
                     "trim_scale(coalesce(sthar_malfisk,0))),', ' order by sira) from sthar where fisno like '%0"
            + number + '\'');
    }
    // Only the first difference of a walk is told, with all steps that led to it. Those after it
    // would mostly follow from the same cause.
    void Same(const char* where, const QString& found, const QString& expected)
    {
        if (found == expected || failed)
            return;
        failed = true;
        failures++;
        std::printf("%s, %s\n  %s\n  instead of %s\n  after %s\n", qPrintable(number), where, qPrintable(found),
            qPrintable(expected), qPrintable(done.join("; ")));
    }

    TTypingUser& user;
    std::mt19937 random;
    const QString number;
    TModel model;
    QStringList done;
    bool failed = false;
};
}

int main(int count, char** arguments)
{
    // A second argument says how many seeds are walked, four without it. Text that is no number
    // counts as 0.
    const unsigned first = count > 1 ? unsigned(QString(arguments[1]).toInt()) : 1;
    return WorkInDemo({[&](TTypingUser& user) {
        Parameter("c_yedek16='E', mal_fazlasi_iskonto='E', vade_gun='E'");
        for (unsigned seed = first; seed < first + (count > 2 ? unsigned(QString(arguments[2]).toInt()) : 4); seed++)
            TWalk(user, seed).Run();
    }});
}
