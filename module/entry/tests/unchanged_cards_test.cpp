// Cards that are opened by their code, walked through with Enter and saved: neither what is stored nor what is shown
// changes. Documents have a test of their own. Not walked yet, since a record needs more than its code before it opens:
// slips of cheques, quick receipts, bank transfers, opening vouchers, dispatch and loading orders, transports.
#include "module/core/session/login.h"
#include "module/entry/main_data_module.h"
#include "module/entry/tests/reader.h"
#include "platform/database/test_database.h"

int main()
{
    const db::TestDatabase database;
    const db::TestCase nothingStays(database);
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    const TPreparedAnswers answers({.Form = {},
        .Question =
            [](const QString& text, int kind) {
                std::printf("%s\n", qPrintable(text));
                return IsQuestion(kind) ? int(mrNo) : int(mrOk);
            },
        .Dialog = {}});
    Database().run("update tblcasabit set iskonto_orani = 12.345, vade_gunu = 45 where cari_kod = '120001'");
    Database().run("update tblstsabit set satis_fiat1 = 1234.5678, birim_agirlik = 0.125 where stok_kodu = 'STK-001'");
    const struct {
        int module, program;
        const char* code;
        QStringList tables;
    } cards[] = {{5, 2, "120001", {"tblcasabit", "tblcasabitek"}}, {4, 16, "STK-001", {"tblstsabit", "tblstsabitek"}}};
    auto& module = TFaturaMainForm::Of(*session);
    for (const auto& card : cards) {
        const TStoredRows before(card.tables);
        CHECK(module.Run(card.module, card.program));
        ProcessMessages();
        const TReader reader{*Screen().ActiveForm()};
        const auto empty = reader.Shown();
        reader.form.Type(card.code);
        reader.Next();
        const auto shown = reader.Shown();
        CHECK(shown.size() > 5 && shown != empty);
        for (size_t i = reader.form.TabOrderList().size(); i > 0; i--)
            reader.Next();
        reader.ExpectShown(card.code, shown);
        reader.Press(VK_F5);
        before.Expect(card.code);
        reader.form.Free();
    }
    return failures;
}
