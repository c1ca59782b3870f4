#include "module/core/format/dates.h"
#include "module/edoc/engine/archive/outbox.h"
#include "module/edoc/engine/archive/tests/sold_by_archive.h"

// The commands of a row as letters: b branch, c checked, C cancel, s delete the sale, d delete the record, r restore,
// o object.
static QString Letters(const TSetOf<TOutboxCommand>& commands)
{
    QString letters;
    for (int command = ocChangeBranch; command <= ocObject; ++command)
        if (commands.contains(TOutboxCommand(command)))
            letters += "bcCsdro"[command];
    return letters;
}

static void WhatARowOffers()
{
    constexpr TOutboxRights all{true, true, true}, none{};
    static const struct {
        TOutboxRow row;
        TOutboxRights rights;
        const char *integrator, *portal;
    } cases[] = {{{.type = 0, .state = 1, .response = 20}, all, "bc", "bc"},
        {{.type = 0, .state = 2, .response = 30}, all, "bcCo", "bcC"},
        {{.type = 3, .state = 2, .response = 40}, none, "Co", "C"},
        {{.type = 0, .state = 2, .response = 30, .cancelled = true}, none, "C", "C"},
        {{.type = 0, .state = 2, .response = 30, .objected = true}, none, "o", "C"},
        {{.type = 0, .state = 1, .response = -4}, all, "bcd", "bcd"},
        {{.type = 0, .state = 1, .response = -1}, all, "bc", "bcd"},
        {{.type = 0, .state = 1, .response = 10}, all, "bcd", "bc"},
        {{.type = 0, .state = 1, .response = 10}, none, "", ""},
        {{.type = 1, .state = 2, .response = 30}, all, "sr", "s"},
        {{.type = 1, .state = 1, .response = 20}, all, "", ""}, {{.type = 2, .state = 2, .response = 30}, all, "", ""}};
    for (const auto& [row, rights, integrator, portal] : cases) {
        CHECK_SAME(Letters(OutboxCommands(row, rights, false)), integrator);
        CHECK_SAME(Letters(OutboxCommands(row, rights, true)), portal);
    }
}

static void TheList()
{
    const auto list = [](TArsivKisit filter) {
        filter.beginDate = filter.endDate = Today();
        return Cells(
            "select fatirs_no, tipi, geneltoplam, verginotckn from (" + BuildEArchiveOutboxSQL(filter) + ") l");
    };
    StoreDraft(HandMadeInvoice(1, "EARSIVFATURA"), {.IsEArsiv = true});
    CHECK_SAME(list({}), "");
    const QString number = "DMA000000000001";
    const int key = SellByArchive(number);
    for (const TArsivKisit& filter : {TArsivKisit{}, {.BelgeNo1 = number}, {.CariKod2 = "120101"}})
        CHECK_SAME(list(filter), number + " Mal Satışı 2584 10000000146");
    CHECK_SAME(list({.CariKod1 = "120102"}), "");
    edoc::Run("update tblfatuirs set tarih = tarih - interval '1 day'");
    CHECK(list({.ConstDate = earsTarFat}).isEmpty() && !list({.ConstDate = earsTarArs}).isEmpty());

    CHECK(!CancellationDay(key).isValid());
    CreateEArchiveCancellation(key);
    CHECK(CancellationDay(key) == QDate::currentDate() && list({}).count('|') == 1);
    CHECK_SAME(RefusalOf([&] { NeedOutboxCommand(key, ocCancel); }), "none");
    CHECK(RefusalOf([&] { NeedOutboxCommand(key, ocObject); }) != "none");
}

int main()
{
    const TTwoCompanies companies;
    WhatARowOffers();
    TheList();
    return failures;
}
