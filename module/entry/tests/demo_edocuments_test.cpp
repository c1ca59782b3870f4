// The e-documents that the two demo companies of an installation begin with.
#include "module/edoc/engine/exchange/tests/trading.h"
#include "module/edoc/engine/transport/folder_transport.h"
#include "module/entry/demo_edocuments.h"

// "number:state of its envelope, and what was answered" of one series.
static QString States(const QString& series, char kind)
{
    return Cells("select string_agg(ltrim(right(gib_fatirs_no, 9), '0') || ':' || concat_ws('/', z.durum, "
                 "nullif(case when e.ftirsip in ('1', '2') then efatdurum(e.zarfid, e.uuid, e.ftirsip) else "
                 "eirsdurum(e.zarfid, e.uuid, e.ftirsip) end, '')), ' ' order by gib_fatirs_no) from efatura e "
                 "left join efatzarf z on z.zarfid = e.zarfid and z.tip = (case when e.ftirsip in ('2', '4') then 2 "
                 "else 1 end) where gib_fatirs_no like '"
        + series + "%' and e.ftirsip = '" + kind + "'");
}

// What one company has sent the other has received.
static void Company(const QString& own, const QString& other)
{
    CHECK_SAME(
        States(own + 'F', '1'), "1:1300/2 2:1300/0 3:1300/1 4:1300 5:1300 6:1300 7:1300 8:1181 9:1190 10:1200 11: 12:");
    CHECK_SAME(States(other + 'F', '2'), "1:1300/2 2:1300/0 3:1300/1 4:1300 5:1300 6:1300 7:1300 9:1300");
    CHECK_SAME(States(own + 'I', '3'), "1:1300/3 2:1300 3:1200 4:");
    CHECK_SAME(States(other + 'I', '4'), "1:1300/3 2:1300");
    CHECK_SAME(Cells("select count(*) from fatuirs where ftirsip in ('1', '3') and update_kodu is null"), "30");

    // Profile, type and currency: the fourth is basic, the fifth in dollars, of the sixth VAT is withheld.
    CHECK_SAME(Cells("select string_agg(concat_ws('/', m.profileid, tipi, doviztip), ' ' order by m.inckeyno) from "
                     "tblefatmas m join efatura e on e.inckeyno = efatinckeyno where e.ftirsip = '2'"),
        "1/0/0 1/0/0 1/0/0 0/0/0 1/0/1 1/3/0 1/0/0 1/0/0");
    // The accepted one is booked; the basic one was typed, and knows nothing of its e-invoice.
    CHECK_SAME(Cells("select fatirs_no, geneltoplam from fatuirs where ftirsip = '2' order by 1"),
        other + "F000000000002 2720|" + other + "F000000000004 2112");
    CHECK_SAME(
        Cells("select string_agg(right(gib_fatirs_no, 1), '') from efatura where ftirsip = '2' and fatirs_no <> ''"),
        "2");

    // Kind, state and answer of the service; the third was cancelled, the fourth is for the other company.
    CHECK_SAME(
        Cells("select string_agg(concat_ws('/', right(gib_fatirs_no, 1), ftirsip, tip, durum, responsecode), ' ' "
              "order by inckeyno) from earsiv"),
        "1/1/0/2/30 2/1/0/2/30 3/1/0/2/30 4/1/0/2/30 5/1/0/1 3/1/1/2/30 4/2/0/2/555");
    CHECK_SAME(Cells("select right(gib_fatirs_no, 1) from tblearsivivd"), "4");
}

struct TKilled {};  // nothing in the program catches it

// The program is ended at every seventh thing that goes to the tax authority, before it or behind it.
struct TMortalTransport : TFolderTransport {
    using TFolderTransport::TFolderTransport;
    static inline int deeds = 0;
    auto Do(const auto& deed)
    {
        const int number = ++deeds;
        if (number % 14 == 7)
            throw TKilled();
        const TTransportState state = deed();
        if (number % 14 == 0)
            throw TKilled();
        return state;
    }
    TTransportState Send(const QString& id, const QByteArray& zip) override
    {
        return Do([&] { return TFolderTransport::Send(id, zip); });
    }
    TTransportState SendArchiveInvoice(const QByteArray& xml, const std::optional<QString>& code) override
    {
        return Do([&] { return TFolderTransport::SendArchiveInvoice(xml, code); });
    }
};

// As often as it was ended, the next start goes on.
static void MakeInSeveralStarts(const TTwoCompanies& companies)
{
    const auto transport = std::make_shared<TMortalTransport>(companies.authority.path());
    for (TBasisClass* company : {companies.demo.get(), companies.partner.get()})
        company->RegisterInternalObject<EDocTransport>("EDocTransport", transport);
    Transfer();  // the folder learns the users
    companies.InPartner(Transfer);
    for (int starts = 1;; starts++)
        try {
            CHECK(AddDemoEDocuments(*companies.demo, *companies.partner));
            CHECK(starts > 5);
            return;
        } catch (const TKilled&) {
        }
}

int main()
{
    const TTwoCompanies companies;
    const char* const numbers = "select string_agg(tip || numara, ' ' order by tip) from tblfatuno";
    const QString before = Cells(numbers);
    // A start was ended before it had made anything: the company has no numbers yet.
    Database().run("insert into korvan.schema_files values ('demo', 'edocuments numbers []')");
    MakeInSeveralStarts(companies);
    CHECK_SAME(Cells(numbers), before);  // the next invoice has no e-document series
    CHECK(!AddDemoEDocuments(*companies.demo, *companies.partner));
    Company("DM", "OR");
    companies.InPartner([] { Company("OR", "DM"); });
    return failures;
}
