// Lines that come from other documents: by typed numbers, by pickers, and spread over open orders.
#include "module/core/settings/special_params.h"
#include "module/invoice/form/sources/fifo_split.h"
#include "module/invoice/form/sources/order_list.h"
#include "module/invoice/form/tests/typing_user.h"
#include "platform/database/test_database.h"

static void Splits()
{
    const auto day = [](int month, int number) { return QDate(2026, month, number).startOfDay(); };
    const std::vector<TFifoLine> lines{{day(3, 1), day(1, 1), 1, 5}, {day(2, 15), day(1, 9), 1, 0.1},
        {day(2, 15), day(1, 5), 2, 0.2}, {day(2, 15), day(1, 5), 1, 10}};
    const struct {
        double quantity;
        std::optional<QDateTime> dueBy;
        const char* expected;
    } cases[] = {{4, {}, "3:4 rest 0"}, {10.3, {}, "3:10 2:0.2 1:0.1 rest 0"},
        {20, {}, "3:10 2:0.2 1:0.1 0:5 rest 4.7"}, {12, day(2, 15), "3:10 2:0.2 1:0.1 rest 1.7"},
        {12, day(1, 20), "3:10 rest 2"}};
    for (const auto& [quantity, dueBy, expected] : cases) {
        const TFifoSplit split = SplitFifo(lines, quantity, dueBy);
        QString text;
        for (const auto& [line, taken] : split.pieces)
            text += QString("%1:%2 ").arg(line).arg(taken);
        if (text += QString("rest %1").arg(split.rest); text != expected)
            std::printf("%s instead of %s\n", qPrintable(text), expected), failures++;
    }
}

static void Begin(TTypingUser& user, int program, const char* number)
{
    if (TGnlFatFrm* form = user.Open(program); form->SayfaKontrol->ActivePage() == form->SipTS)
        user.Enter("SipAktarBtn", "\n");
    user.Header(number);
}

static void Finish(TTypingUser& user)
{
    user.Enter("Kod");
    user.Totals();
    user.Confirm();
}

static void Order(TTypingUser& user, const char* number, const char* stock,
    std::initializer_list<std::pair<const char*, const char*>> lines)
{
    Begin(user, 7, number);
    for (const auto& [quantity, price] : lines)
        user.Line(stock, quantity, price);
    Finish(user);
}

static void Delivered(const char* what, const char* order, const char* expected)
{
    Expect(what,
        qPrintable(QString("select string_agg(trim_scale(firma_dovtut)::text,' ' order by sira) from sipatra "
                           "where fisno=lpad('%1',15,'0')")
                       .arg(order)),
        expected);
}

static void Lines(const char* what, const char* number, const char* expected)  // order/line, quantity, price
{
    Expect(what,
        qPrintable(QString("select string_agg(coalesce(ltrim(sthar_sipnum,'0')||'/'||stra_sipkont,'-')||' '||"
                           "trim_scale(sthar_gcmik)||'x'||trim_scale(sthar_bf),', ' order by sira) from sthar "
                           "where fisno=lpad('%1',15,'0') and sthar_ftirsip in ('1','2','3')")
                       .arg(number)),
        expected);
}

static void PickFirst(TTypingUser& user, const char* button)
{
    static_cast<TRehberBtn*>(user.Form()->FindComponent(button))->Click();
}

static void RequestAndOffer(TTypingUser& user)
{
    const auto begin = [&](TAltFat kind, const char* number) {
        user.Open(1)->CloseForm();
        ProcessMessages();
        TGnlFatFrm::FormOlustur(nullptr, kind);
        ProcessMessages();
        user.Header(number);
    };
    begin(afSatTalep, "5");
    user.Line("STK-001", "7", "61");
    user.Line("STK-002", "3", "62");
    Finish(user);
    begin(afSatTeklif, "6");
    user.Enter("Kod", "STK-002\n");
    user.Enter("TalepNo", "5\n");
    user.Enter("Kod");
    user.Enter("Kod", "STK-001\n");
    PickFirst(user, "TalepNoRehBtn");
    Finish(user);
    Expect("offer",
        "select string_agg(concat_ws(' ',stra_sipkont,ltrim(ambar_kabulno,'0'),stra_irskont,trim_scale(sthar_gcmik),"
        "trim_scale(sthar_bf)),', ' order by sira) from tekliftra where fisno like '%6'",
        "1 5 2 3 62, 2 5 1 7 61");
}

static void OrderToInvoice(TTypingUser& user)
{
    Order(user, "10", "STK-001", {{"10", "71"}, {"5", "72"}});
    Begin(user, 3, "20");
    user.Enter("Kod", "STK-001\n");
    user.Enter("SiparisNo", "99\n");
    CHECK(user.Form()->SiparisNo->Focused() && user.told.size() == 1);
    user.Enter("SiparisNo", "10\n");
    user.Enter("SipKont", "2\n");
    user.Enter("Kod");
    user.Enter("Kod", "STK-001\n");  // the number is proposed, and only the first line is open
    user.Enter("Miktar", "4\n");
    Finish(user);
    Lines("waybill", "20", "10/2 5x72, 10/1 4x71");
    Delivered("by the waybill", "10", "4 5");

    Begin(user, 1, "30");
    const auto listed = [&](const char* restriction) {  // -1: refused
        WriteSetting("FATURA", "IRSFATKISIT", restriction);
        try {
            return int(AcikBelgeleriGetir(*user.Form()->Query, *user.Form()->GnlPrm, {afSIrs, afSFat, true}).size());
        } catch (const EKorvanWarning&) {
            return -1;
        }
    };
    CHECK(listed("Sthar.Sthar_Bf = 72") == 1 && listed("1=1); delete from tblsthar; --") == -1 && listed("") == 2);
    user.Enter("Kod", "STK-001\n");
    user.Enter("IrsaliyeNo", "20\n");
    user.Enter("Miktar", "3\n");
    user.Enter("Kod");
    user.Enter("Kod", "STK-001\n");
    PickFirst(user, "IrsaliyeNoRehBtn");
    Finish(user);
    Lines("invoice", "30", "10/1 3x71, 10/1 1x71");
    Delivered("an invoice of a waybill delivers nothing more", "10", "4 5");
}

static void Return(TTypingUser& user)
{
    Run("update tblafatuprm set fat_siparis_takibi='E', asipmaz='E', iadetesmik='E'");
    RefreshFatParams();
    Begin(user, 2, "40");
    user.Form()->ChooseType(ftIade);
    user.Enter("Kod", "STK-001\n");
    user.Enter("SiparisNo", "10\n");
    CHECK(user.Form()->Miktar->AsFloat() == 4);
    user.Enter("Miktar", "3\n");
    user.Enter("IadeMlyt", "50\n");
    Finish(user);
    Lines("return", "40", "10/1 3x71");
    Delivered("open again", "10", "1 5");
}

// Somebody else delivers while the line stands in the editor, or in a saved document that waits for its confirmation.
static void TwoUsers(TTypingUser& user)
{
    Order(user, "11", "STK-002", {{"10", "80"}});
    Begin(user, 3, "21");
    user.Enter("Kod", "STK-002\n");
    user.Enter("SiparisNo", "11\n");
    const QString other = "update tblsipatra set firma_dovtut=firma_dovtut+%1 where fisno like '%%2'";
    Run(other.arg("6", "011"));
    user.told.clear();
    user.Enter("Fiyat", "\n");
    for (int i = 0; i < 12 && user.told.isEmpty(); i++)
        user.Form()->Type("\n");
    CHECK(user.told.size() == 1 && user.Form()->Miktar->Focused());
    user.Enter("Miktar", "1\n");
    Finish(user);
    Delivered("both", "11", "7");

    user.Open(3);
    user.Enter("SipAktarBtn", "\n");
    user.Form()->Type("21\n");
    user.Enter("Kod");
    user.Form()->StartNewLine();
    user.Enter("Kod", "STK-002\n");
    user.Enter("SiparisNo", "11\n");
    user.Enter("Kod");
    CHECK(user.Form()->KalemSayisi() == 2);
    Run(other.arg("2", "011"));
    user.told.clear();
    user.Totals();
    user.Confirm();
    CHECK(user.told.join(' ').contains("000000000000011"));
    Delivered("the correction came too late", "11", "9");
}

static void Fifo(TTypingUser& user)
{
    Order(user, "12", "STK-003", {{"5", "31"}, {"10", "32"}});
    Run("update tblsipatra set sthar_testar=current_date+9-sira where fisno like '%012'");
    Parameter("siparisfifo='E'");
    Begin(user, 3, "22");
    user.told.clear();
    for (const char* quantity : {"12\n", "8\n"}) {
        user.Enter("Kod", "STK-003\n");
        user.Enter("Miktar", quantity);
        CHECK(user.Form()->Kod->Focused() && user.Form()->Kod->Text().isEmpty());
    }
    CHECK(user.told.size() == 1 && user.told.value(0).startsWith('5'));
    Finish(user);
    Lines("split", "22", "12/2 10x32, 12/1 2x31, 12/1 3x31, - 5x31");
    Delivered("split", "12", "5 10");

    Order(user, "13", "STK-003", {{"1", "33"}, {"4", "34"}});
    Parameter("barkodluislem='E', miktar_bir_gelsin='E'");
    WriteSetting("STOK", "BARKODTEKRARLANSIN", "E");
    Begin(user, 3, "23");
    user.Enter("Kod", "STK-003\n");
    user.Enter("Kod", "STK-003\n");
    Finish(user);
    Lines("scanned", "23", "13/1 1x33, 13/2 1x34");
}

int main()
{
    std::setbuf(stdout, nullptr);
    Splits();
    db::TestDatabase database;
    TBasisClass* session = InvoiceModule()->OpenSession({.user = "DEMO", .password = "demo"}, &database.login());
    InvoiceModule()->InitDll(*session);
    {
        const SessionScope inForce(session);
        TTypingUser user{*session};
        const TPreparedAnswers answers(user.Answers());
        Parameter("fat_siparis_takibi='E', ssipmaz='E', sipkn='E', irssaklansin='E', irsaliyeparcalama='E'");
        for (const auto road : {RequestAndOffer, OrderToInvoice, Return, TwoUsers, Fifo}) {
            const int before = failures;
            user.told.clear();
            road(user);
            if (failures > before)
                std::puts(qPrintable("told: " + user.told.join('\n')));
        }
        user.Open(1);
    }
    InvoiceModule()->ModulKapat(session);
    return failures;
}
