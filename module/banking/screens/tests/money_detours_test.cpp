// Money that is typed by detours stands in the books as if it had been typed straight: other customers, days, amounts
// and currencies first, saved with them or not, opened again, with whatever key a field is left. The first and the last
// seed can be given.
#include "module/banking/dialogs/accounts/rate_dialog.h"
#include "module/banking/dialogs/cheques/completion_form.h"
#include "module/banking/dialogs/cheques/currency_dialog.h"
#include "module/banking/dialogs/cheques/slip_form.h"
#include "module/banking/dialogs/payments/collection_form.h"
#include "module/banking/dialogs/payments/payment_form.h"
#include "module/banking/dialogs/transfers/transfer_form.h"
#include "module/core/format/dates.h"
#include "module/core/session/login.h"
#include "module/dispatch/screens/tests/menu_user.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "platform/database/test_database.h"
#include <random>

// main reseeds this before each run with detours, so the seed printed with a failure repeats the
// same choices.
static std::mt19937 chance;
// Yields 0 to count - 1, and count must be above 0. Used as a condition, Any(3) holds in two cases
// of three and !Any(3) in one.
static int Any(int count) { return int(chance() % unsigned(count)); }
// Returns a reference into the given vector, which must not be empty. With a braced list the
// element lives only to the end of the calling expression, so callers pass it on or copy it at
// once.
template <class T> static const T& OneOf(const std::vector<T>& values)
{
    return values[size_t(Any(int(values.size())))];
}

// What somebody means to book.
struct TMoney {
    int module, program;
    // Picks the item of RGTip for transfers; for receipts it decides whether a detour may still
    // change the register in the row.
    bool incoming;
    QString place;  // register or bank account
    QString customer;
    // Counts back from today for receipts and transfers, but is added to the 30 days until a
    // cheque falls due.
    int daysAgo;
    // The field also sets the currency: a slip never types into DovizTutar, it takes that name as
    // the sign to answer the currency box.
    QString field, amount;  // the amount as it is typed last
};

// Flattens six tables into sorted lines of text, so two runs compare with a plain !=, whatever
// order the rows were written in. Direction becomes a sign: a kasa row of 1200 whose io is not 'G'
// reads -1200.00.
static QStringList Books()
{
    const char* const rows[] = {
        "select 'cari', cari_kod, tarih::date, belge_no, borc - alacak, doviz_turu, doviz_tutar, aciklama from cahar",
        "select 'kasa', ksmas_kod, tarih::date, fisno, case io when 'G' then tutar else -tutar end, 0, doviztut, "
        "aciklama"
        " from kasa where gecerli = 'E'",
        "select 'banka', korheskodu, tarih::date, belgeno, case ba when 'B' then tutar else -tutar end, doviztipi,"
        " doviztutar, aciklama from bnkhestra",
        "select 'havale', karsiheskod, bnkoptarih::date, karsiibanno, tutar, karsidoviztipi, karsidoviztutar, "
        "yevaciklama"
        " from bnklogtra",
        "select 'hesap', heskod, tarih::date, '', tutar, doviztipi, dovtut, aciklama from muhagec"
        " where kayittipi in (1, 2)",
        "select 'çek', sc_verenk, vadetrh::date, sc_no, tutar, dovtip, dovtut, sc_alb_no from mcek"};
    QStringList books;
    for (const char* from : rows) {
        const auto found = Database().run(from);
        for (size_t row = 0; row < found->rows(); row++) {
            QStringList cells;
            for (size_t column = 0; column < found->columns().size(); column++) {
                const auto cell = found->text(row, column);
                bool isNumber = false;
                const QString text = cell ? QString::fromUtf8(cell->data(), qsizetype(cell->size())) : QString();
                // Columns 4 to 6 are amount, currency and foreign amount in each query. Two fixed
                // decimals make 1200 and 1200.0000 equal, while codes such as 00 in the earlier
                // columns stay text. A null gives an empty cell, distinct from 0.00.
                const double number = column >= 4 && column <= 6 ? text.toDouble(&isNumber) : 0;
                cells += isNumber ? QString::number(number, 'f', 2) : text;
            }
            books += cells.join(' ').trimmed();
        }
    }
    books.sort();
    return books;
}

struct TMoneyUser : TMenuUser {
    TRef<TForm> form;
    TDovizTutari paper;  // as the window of a cheque's currency is answered
    TMoneyUser()
    {
        inDialog = [this](TForm& box) { Answer(box); };
    }
    // Called for the boxes that come up while a field is being typed. Rate and slip boxes are
    // confirmed as they stand, the currency box is filled from paper, and anything else is
    // cancelled.
    void Answer(TForm& box)
    {
        if (auto* rate = dynamic_cast<TDoviz_oku_b*>(&box))
            return void(box.Click(*rate->tamam));
        if (auto* slip = dynamic_cast<Tbortam*>(&box))
            return void(box.Click(*slip->tamam));
        auto* amount = dynamic_cast<TDoviz_oku*>(&box);
        if (!amount)
            return void(box.ModalResult = mrCancel);
        if (amount->doviz_tipi->Enabled())
            Type("doviz_tipi", QString::number(paper.DovTip), "\n");
        // The Enter after the currency type may already have given the box a result, and then
        // nothing more is typed into it.
        if (box.ModalResult == mrNone) {
            Type("tutar", QString::number(paper.DovTutar), "\n");
            box.Click(*amount->tamam);
        }
    }
    void Run(int module, int program)
    {
        CHECK(TFaturaMainForm::Of(NeededSession()).Run(module, program));
        ProcessMessages();
        // Taken only after the messages have run, so that the window just opened is the active
        // one. Post and Leave work on it later.
        form = Screen().ActiveForm();
    }
    void Leave()
    {
        if (form)
            form->Close();
        ProcessMessages();
    }
    static void Settle()
    {
        // Handling one message can post another, so a single pass would not be enough.
        while (ProcessMessages()) {
        }
    }
    // Into the field itself, and on with a key of any kind. F5 is the caller's.
    static void Type(const char* field, const QString& text, const char* key)
    {
        // The active form rather than the member form, so that the same method also types into a
        // box that Answer is filling.
        TForm& here = *Screen().ActiveForm();
        auto* control = dynamic_cast<TCustomEdit*>(here.FindComponent(field));
        // A missing field, or one that can't take the focus, is passed over silently. Detours can
        // therefore name Kur or DovizTutari without asking whether the window offers them at that
        // moment.
        if (!control || !control->CanFocus())
            return;
        for (int clicks = 0; clicks < 2 && here.ActiveControl() != control;
             clicks++) {  // what became open may come first
            here.Event([&] { control->SetFocus(); });
            Settle();
        }
        // Selecting first makes the text replace the old content. With an empty text the content
        // stays and only the key is pressed.
        control->SelectAll();
        here.Type(text.toUtf8());
        here.Type(key);
        Settle();
    }
    // Leaves the field by Enter, by Tab or not at all; in the last case the focus stays there
    // until the next step moves it. It draws from chance in straight runs too.
    static void Type(const char* field, const QString& text)
    {
        Type(field, text, OneOf<const char*>({"\n", "\t", ""}));
    }
    void Post()
    {
        form->Key(VK_F5);
        Settle();
    }
};

// ---- Receipts and payments

static void OpenReceipt(TMoneyUser& user, const TMoney& money, const char* number)
{
    // Typing the same number, day and customer again is how TypeReceipt gets back to a receipt it
    // has just saved.
    user.Type("BelgeNo", number, "\n");
    user.Type("IsTarih", DateText(Today().addDays(-money.daysAgo)), "\n");
    user.Type("CariKodu", money.customer, "\n");
}

static void TypeReceipt(TMoneyUser& user, const TMoney& money, bool straight)
{
    user.Run(money.module, money.program);
    if (!straight && Any(2))
        user.Type("CariKodu", money.customer == "120001" ? "120002" : "120001");
    OpenReceipt(user, money, "7");
    // A wrong register is chosen only if a later step can put it right: the reopening after a
    // save, or neKasaKod in the row. An outgoing receipt that isn't saved in between has neither,
    // so it starts with the right one.
    const bool saved = !straight && Any(3), changesInRow = money.incoming,
               wrongPlace = !straight && (saved || changesInRow) && Any(2);
    user.Type("KsKodu", !wrongPlace ? money.place : money.place == "USD" ? "00" : "USD", "\n");
    if (!straight) {
        const auto type = [&](const char* field) {
            // Tutar gets no key, as Enter would end the row too early; the other fields are left
            // by Tab or stay active.
            user.Type(field, QString::number(1 + Any(900)),
                field == QByteArray("Tutar") ? "" : OneOf<const char*>({"", "\t"}));
        };
        type(wrongPlace ? "Tutar" : money.field.toUtf8());
        for (int detours = Any(3); detours > 0; detours--)
            type(OneOf<const char*>({"DovizTutari", "Kur", "Tutar"}));
        if (saved) {
            user.Post();
            OpenReceipt(user, money, "7");
            // Without a change in the row this is the last chance to correct the register, so an
            // outgoing receipt always does it here. An incoming one does it in half the cases and
            // otherwise leaves it to neKasaKod below.
            if (wrongPlace && (!changesInRow || Any(2)))
                user.Type("KsKodu", money.place, "\n");
            else
                user.Post();
        }
        if (changesInRow)
            user.Type("neKasaKod", money.place, "\t");
        // A detour may have left any rate from 1 to 900. The receipts are all dated today, so the
        // rate goes back to the 40 that main enters for today before the final amount is typed.
        user.Type("Kur", "40", "\t");
    }
    user.Type(money.field.toUtf8(), money.amount, "");  // Enter would bring the row into the list
    user.Post();
    user.Leave();
}

// ---- Transfers

static void TypeTransfer(TMoneyUser& user, const TMoney& money, bool straight)
{
    user.Run(money.module, money.program);
    auto& form = dynamic_cast<TFrmBnkHavale&>(*user.form);
    form.RGTip->SetItemIndex(money.incoming ? 0 : 1);
    user.Type("KorHesKodu", money.place, "\n");
    form.Click(*form.BtnDigerSayfa);
    user.Settle();
    // Noted before the first save, because the detours type it again to call the saved transfer
    // back.
    const QString number = form.ReferansNo->Text();
    using TField = std::pair<QByteArray, QString>;
    const std::vector<TField> wanted{{"BnkOpTarih", DateText(Today().addDays(-money.daysAgo))},
        {"KarsiHesKod", money.customer}, {money.field.toUtf8(), money.amount}};
    // The value each field was given last. It is kept across a save, since the transfer is opened
    // again with those values.
    std::map<QByteArray, QString> typed;
    const auto type = [&](const TField& field) {
        // The two amounts stand for the same money, so typing one drops the record of either. At
        // most three entries remain: day, customer and amount.
        if (field.first == "Tutar" || field.first == "DovizTutar")
            typed.erase("Tutar"), typed.erase("DovizTutar");
        typed[field.first] = field.second;
        user.Type(field.first, field.second);
    };
    // Types only what differs from the wish. If the detours ended on the right day and customer
    // but on 517 instead of 1200, the amount alone is typed again; a straight run types all three.
    const auto complete = [&] {
        for (const TField& field : wanted)
            if (const auto is = typed.find(field.first); is == typed.end() || is->second != field.second)
                type(field);
    };
    for (int detours = straight ? 0 : 1 + Any(5); detours > 0; detours--) {
        // The wanted values are in the pool as well, so a right value may come early and has to
        // survive the detours that follow it.
        type(OneOf<TField>({{"BnkOpTarih", DateText(Today().addDays(-OneOf<int>({0, 3})))},
            {"KarsiHesKod", OneOf<QString>({"120001", "120002", "320001"})},
            {money.field.toUtf8(), QString::number(1 + Any(900))}, wanted[0], wanted[1], wanted[2]}));
        // Saves only once day, customer and amount have each been typed, and then in one case of
        // three, possibly several times in a run.
        if (typed.size() == 3 && !Any(3)) {
            user.Post();
            user.Type("ReferansNo", number, "\n");
        }
    }
    complete();
    user.Post();
    user.Leave();
}

// ---- Cheques

static void TypeSlip(TMoneyUser& user, const TMoney& money, bool straight)
{
    const bool foreign = money.field == "DovizTutar";
    const auto amount = [&](const QString& text) {
        // Set before the key is pressed, because Answer reads it when the currency box comes up.
        // For 30 in DovizTutar, tutar itself gets only Enter and the box gets type 1 and 30.
        user.paper = foreign ? TDovizTutari{.DovTip = 1, .DovTutar = text.toDouble()} : TDovizTutari{};
        user.Type("tutar", foreign ? QString() : text, "\n");
    };
    user.Run(money.module, money.program);
    auto& form = dynamic_cast<TMusGiris&>(*user.form);
    const QString slip = form.sc_alb_no->Text(), number = form.sc_no->Text(),
                  due = DateText(Today().addDays(30 + money.daysAgo));
    if (!straight && Any(2))
        user.Type("sc_verenk", money.customer == "120001" ? "120002" : "120001");
    user.Type("sc_verenk", money.customer);
    user.Type("vadetrh", straight || Any(2) ? due : DateText(Today().addDays(5)));
    if (!straight) {
        amount(QString::number(1 + Any(900)));
        if (Any(2)) {
            user.Post();
            // Brings the saved cheque back by the number noted at the start, so that the due date
            // and amount below change it instead of adding another.
            form.Event([&] { form.ScNoAc(number); });
            user.Settle();
        }
        user.Type("vadetrh", due);
    }
    amount(money.amount);
    // The Enter after the amount may have ended the entry already, so F5 is sent only while the
    // form still reports typing.
    if (form.Typing())
        user.Post();
    form.Click(*form.bordro_bitir);
    user.Settle();
    user.Leave();
}

// Module 6 goes to the receipts, 37 to the transfers and the remaining 9 to the slip. Each run has
// its own TMoneyUser, so no window or paper is carried over.
static void Type(const TMoney& money, bool straight)
{
    TMoneyUser user;
    (money.module == 6 ? TypeReceipt : money.module == 37 ? TypeTransfer : TypeSlip)(user, money, straight);
}

int main(int count, char** words)
{
    const db::TestDatabase database;
    const db::TestCase nothingStays(database);
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    // 120002 has an account in dollars. One costs 40 lira today, and 30 three days ago.
    const auto begin = [&] {
        // Undo takes back the settings below along with the last run's bookings, so they are
        // entered anew each time.
        nothingStays.Undo();
        // With these rates 30 dollars make 1200 lira today but 900 three days ago, so a rate left
        // over from another day shows up in the books.
        Database().run(
            "update tblparam set birden_fazla_kasa='E', doviz_takibi='E';"
            "insert into tblkasamas (sube_kodu, ksmas_kod, muh_kod, dovizli, doviztipi)"
            " values (0, 'USD', '100-01-001', 'E', 1);"
            "update tblcasabit set dovizlimi='E', doviz_tipi=1 where cari_kod='120002';"
            "delete from doviz; insert into doviz (tarih, sira, dov_alis, dov_satis, eff_alis, eff_satis)"
            " values (current_date, 1, 40, 40, 40, 40), (current_date - 3, 1, 30, 30, 30, 30)");
        // The parameters must be read again after tblparam has changed, or the session would go on
        // with the earlier ones.
        ForgetParamQueries();
        session->ParamDoldur();
    };
    const std::vector<TMoney> wishes{{6, 15, true, "00", "120001", 0, "Tutar", "1200"},
        {6, 15, true, "USD", "120002", 0, "DovizTutari", "30"}, {6, 15, true, "00", "120002", 0, "Tutar", "1200"},
        {6, 17, false, "00", "120001", 0, "Tutar", "1200"}, {6, 17, false, "00", "120002", 0, "Tutar", "1200"},
        {6, 17, false, "USD", "120002", 0, "DovizTutari", "30"}, {37, 13, true, "GAR-TL", "120001", 3, "Tutar", "1200"},
        {37, 13, true, "GAR-TL", "120002", 3, "Tutar", "1200"},
        {37, 13, true, "GAR-USD", "120001", 0, "DovizTutar", "30"},
        {37, 13, true, "GAR-USD", "120002", 3, "DovizTutar", "30"},
        {37, 13, false, "GAR-TL", "320001", 3, "Tutar", "1200"},
        {37, 13, false, "GAR-USD", "320001", 3, "DovizTutar", "30"}, {9, 3, true, "", "120001", 0, "Tutar", "1200"},
        {9, 3, true, "", "120002", 0, "DovizTutar", "30"}};
    // No argument gives seeds 1 to 4, a single 7 gives 7 to 10, and 7 7 repeats just that one.
    const int first = count > 1 ? std::atoi(words[1]) : 1, last = count > 2 ? std::atoi(words[2]) : first + 3;
    for (const TMoney& money : wishes) {
        begin();
        Type(money, true);
        const QStringList straight = Books();
        // If the straight run booked nothing, a detour that booked nothing either would pass as
        // equal.
        CHECK(straight.size() >= 3);
        for (int seed = first; seed <= last; seed++) {
            chance.seed(unsigned(seed));
            begin();
            Type(money, false);
            // The comma joins the count to the printing, so both belong to this condition.
            if (const QStringList detour = Books(); detour != straight)
                std::printf("%d/%d %s %s, seed %d:\n  %s\ninstead of\n  %s\n", money.module, money.program,
                    qPrintable(money.place), qPrintable(money.customer), seed, qPrintable(detour.join("\n  ")),
                    qPrintable(straight.join("\n  "))),
                    failures++;
        }
    }
    // The main form was made for this session, so it is freed while the session still exists.
    TFaturaMainForm::Of(*session).Free();
    return failures;
}
