// Waybills made in code, and a bulk run over all that are open.
#pragma once
#include "module/bulk/engine/invoicing/invoicing_run.h"
#include "module/core/sql/one_run.h"
#include "module/orders/engine/conversion/tests/sample_orders.h"

inline void SaveWaybill(const QString& number, const std::vector<TSampleLine>& lines, const char* customer = "120001",
    const std::function<void(TGnlFat&)>& adapt = {}, TAltFat kind = afSIrs)
{
    // SaveOrder calls the lambda on the document, and the type is set to ftAcik before adapt is
    // called. Adapt therefore has the last word and may choose another type.
    SaveOrder(
        number, customer, lines,
        [&](TGnlFat& waybill) {
            waybill.Ust.Tipi = ftAcik;
            if (adapt)
                adapt(waybill);
        },
        kind);
}

inline void SetSecondFooterAmount(TGnlFat& waybill, double amount) { waybill.Ust.Fat_AltM[2] = amount; }

inline QString Rows(const QString& columns, const QString& from)
{
    // The rows are sorted by their own text, so an expected string does not depend on storage
    // order. concat_ws leaves out nulls, so a null column shortens its row and gives no empty
    // place.
    return Value("select string_agg(row, ', ' order by row) from (select concat_ws(' '," + columns + ") as row from "
        + from + ") rows");
}

inline void Cancel(const char* number, TAltFat kind = afSFat)
{
    TSampleDocument d(kind);
    const ProgramScope program(KindProgram(kind));
    CHECK((d.Load(number) && d.fat.Iptal(nullptr, true, false, true, fiFromDorbex)) || d.Tell());
}

struct TSampleInvoicing {
    explicit TSampleInvoicing(TAltFat kind = afSFat)
        : prm(GetFatParam(kind)),
          options{.FatTip = kind, .FatNo = "F00000000000001", .FatTar = Today(), .EntTar = Today()}
    {
        prm.IrsSaklansin = 'E';
    }
    std::vector<bulk_invoicing::TIrsaliyeBilgi> Listed() const
    {
        std::vector<bulk_invoicing::TIrsaliyeBilgi> rows;
        for (const auto& row : ListWaybills(prm, filter, options))
            rows.push_back(*row);
        return rows;
    }
    // Lists the waybills anew and replaces an earlier run, so a test can change the options and
    // begin again on the same sample. Finish reads the run without a test, so this has to come
    // first.
    bulk_invoicing::TInvoicingRun& Begin() { return run.emplace(prm, options, errors, Listed()); }
    int Finish()  // how many invoices were saved
    {
        const ProgramScope program(1, options.FatTip == afSFat ? 5 : 6);
        const TOneRun shared;
        // The body is empty because the call itself does the work; the first false ends the run.
        while (run->TopluFatOlustur()) {
        }
        return int(run->Faturalasanlar.size());
    }
    int All() { return Begin(), Finish(); }
    PARAM prm;
    bulk_invoicing::TWaybillFilter filter;
    bulk_invoicing::TInvoicingOptions options;
    struct : TErrorListView {
        int ShowModal(const std::vector<THataKayit>& list) override
        {
            for (const THataKayit& message : list)
                std::printf("told: %s\n", qPrintable(message.Aciklama));
            return 0;
        }
    } printed;
    // Stands after printed, whose address it takes, and before run, which is given it. Members are
    // destroyed in reverse, so the run goes first.
    THataForm errors{&printed};
    std::optional<bulk_invoicing::TInvoicingRun> run;
};
