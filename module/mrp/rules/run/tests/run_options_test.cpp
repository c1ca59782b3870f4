// The options of a planning run, as the company's settings make them, and as the text in which screens remember them.
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/mrp/rules/run/options.h"
#include "platform/base/check.h"
#include "platform/base/errors.h"
#include "platform/database/test_database.h"

// Each case writes both policies, reloads the options and compares. A null quantity policy gives
// prmMiktarDusme, while 'X' gives the same as 'H'. The date policy is on for 'E' but not for 'e',
// so case matters.
static void Policies()
{
    const struct {
        const char *quantity, *date;
        TIsemriPolitika expectedQuantity;
        bool expectedDate;
    } cases[] = {{"null", "null", prmMiktarDusme, false}, {"'H'", "'E'", prmMiktarDegistirme, true},
        {"'X'", "'e'", prmMiktarDegistirme, false}};
    for (const auto& each : cases) {
        // The values are SQL text, quotes included, so that a bare null can stand beside the
        // letters.
        Database().run(std::string("update tblurmpar set isemri_miktari_politikasi = ") + each.quantity
            + ", isemri_tarih_politikasi = " + each.date);
        // The refresh has to come between the update and Load, so that the options are made from
        // the row just written.
        RefreshParamQuery(PRM_URETIM);
        const TMRPProcessIsemriOptions options = TMRPProcessOptions::Load().IsemriOptions;
        CHECK(
            options.IsemriMiktarPolitika == each.expectedQuantity && options.IsemriTarihPolitika == each.expectedDate);
    }
}

static void Text()
{
    TMRPProcessOptions options;
    options.BasTar = QDate(2026, 3, 1);
    options.PlantCode = "F1";
    options.CheckSupplierCode = options.BakKont = true;
    options.SiparisOptions.NewDocCumulationType = ctWeek;
    options.IsemriOptions.IsemriMiktarPolitika = prmMiktarDusme;
    const QString text = options.Serialize();
    // The start is compared as a whole, so the order of these fields counts, and enums stand there
    // by name.
    CHECK(text.startsWith(R"({"siparisOptions":{"newDocCumulationType":"ctWeek","newDocCumulationLength":0,)"));
    // Bittar was never set: it is written as 1899-12-30 and has to come back as an invalid date.
    CHECK(text.contains(R"("supplierCode":true,"bastar":"2026-03-01T00:00:00.000Z","bittar":"1899-12-30T)"));
    CHECK(text.contains(R"("mrpProcessSourceType":"mpstMrp",)") && text.contains(R"("isEmHaricNo__2":"",)"));

    const TMRPProcessOptions read = TMRPProcessOptions::Deserialize(text).value();
    CHECK(read.BasTar == options.BasTar && !read.Bittar.isValid() && read.CheckSupplierCode && read.BakKont
        && !read.MamKont && read.PlantCode == "F1" && read.SiparisOptions.NewDocCumulationType == ctWeek
        && read.IsemriOptions.IsemriMiktarPolitika == prmMiktarDusme);
    // Writing the read options again also covers fields that the checks above don't name.
    CHECK(read.Serialize() == text);

    // Blank text and a JSON null mean that nothing is remembered, which is no error; other text
    // that is no complete object raises a warning.
    CHECK(!TMRPProcessOptions::Deserialize(" \n") && !TMRPProcessOptions::Deserialize("null"));
    for (const char* damaged : {"[]", "{\"bakKont\":", "planla", "7"})
        CHECK_RAISES(EKorvanWarning, TMRPProcessOptions::Deserialize(damaged));
}

int main()
{
    // The database is declared first and so goes last, after the session that was opened on it.
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    Policies();
    Text();
    return failures;
}
