// A stored document comes back whole, in a few calls to the server whatever its length.
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/storage/header_rows.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/params.h"
#include "platform/base/check.h"
#include "platform/database/test_database.h"

// Loads stored documents through TGnlFat and compares header, lines and messages with rows written
// straight into the tables. The session that main opens and puts in force is the one the helpers
// fetch with NeededSession(), so they can run only inside its scope. Store writes one long
// invoice, which main reads under a limit on server calls, damages and finally empties. Transfer
// and ReceiptTakenBack then add their own rows, and they rely on the line table having been
// emptied before them.
static void Store(int lines)
{
    TKorvanBaseDbConnection& database = NeededSession().Connection();
    database.run("insert into tblfatuirs (sube_kodu,ftirsip,fatirs_no,cari_kodu,tipi,tarih) values "
                 "(0,'1','UZUN','120001',2,current_date)");
    // The series runs from the highest number down to 1, so a reader that trusts the order of
    // insertion returns the lines reversed. Row 7 gets stock STK-003, quantity 7 and price 0.875;
    // eighths are exact in binary, which allows main to compare prices with ==.
    database.run("insert into tblsthar "
                 "(sube_kodu,sthar_ftirsip,sthar_gckod,sthar_bgtip,sthar_htur,fisno,sthar_aciklama,sira,stok_kodu,"
                 "sthar_gcmik,sthar_bf,sthar_nf,olcubr,cevrim)"
                 " select 0,'1','C','F','J','UZUN','120001',n,'STK-00'||(n%5+1),n,n/8.0,n/8.0,2,12 from "
                 "generate_series($1::int,1,-1) n",
        {std::to_string(lines)});
    // Rows 5, 10, 15 and so on change from STK-001 to a configured product, so the first of them
    // is at index 4 of the loaded list.
    database.run("update tblsthar set stok_kodu='TSR-001', yapkod='B-M' where sira%5=0");
}

// The lines of a transfer know the keys of those on the receiving slip.
static void Transfer(TAltFat kind, char mark)
{
    TKorvanBaseDbConnection& database = NeededSession().Connection();
    const std::string letter(1, mark);
    database.run(
        "insert into tblfatuirs (sube_kodu,ftirsip,fatirs_no,cari_kodu,yedek,tipi,tarih,gelsube_kodu,gitsube_kodu) "
        "values (0,'8','T1','120001',$1,2,current_date,0,0)",
        {letter});
    // The issuing rows go in first and the receiving rows second. With keys given in order of
    // insertion, line n on the receiving side has the key of its partner plus 3, which is what the
    // loop below expects in IncKeyNo2.
    for (const char* side : {"'8','C'", "'9','G'"})
        database.run("insert into tblsthar "
                     "(sube_kodu,fisno,c_yedek6,sira,stok_kodu,sthar_gcmik,sthar_bgtip,sthar_ftirsip,sthar_gckod) "
                     "select 0,'T1',$1,n,'STK-001',n,'I',"
                + std::string(side) + " from generate_series(1,3) n",
            {letter});
    THataForm errors;
    TXQuery stocks;
    TGnlFat transfer(&errors, GetFatParam(kind), kind, false, &stocks);
    CHECK(transfer.BulVeGetir(kind, "T1", "", true, false, false) && transfer.Ust.FtIrSip == kind
        && transfer.KalemleriGetir(false) && transfer.FGnlKalemler.KalemAdedi() == 3);
    for (int i = 0; i < transfer.FGnlKalemler.KalemAdedi(); i++) {
        const TGnlKalem& line = *transfer.FGnlKalemler.GetKalem(i);
        CHECK(line.IncKeyNo > 0 && line.IncKeyNo2 == line.IncKeyNo + 3);
    }
    // One receiving row without its partner spoils the whole load: it returns false, leaves the
    // list empty instead of keeping two good lines, and names the stock in the message.
    database.run("delete from tblsthar where sthar_ftirsip='9' and sira=2");
    CHECK(!transfer.KalemleriGetir(false) && transfer.FGnlKalemler.KalemAdedi() == 0
        && errors.HataMesajiGetir().contains("STK-001"));
    // Transfer runs twice with the same number T1, so it has to leave neither lines nor header
    // behind.
    database.run("delete from tblsthar");
    database.run("delete from tblfatuirs where fatirs_no='T1'");
}

// Cancelling a receipt takes its goods back: only what is still there.
static void ReceiptTakenBack()
{
    TKorvanBaseDbConnection& database = NeededSession().Connection();
    database.run("update tblsfatuprm set eksi_bakiye_gosterim='E', ekside_cikma='E'");
    database.run("update tblstokparam set gir_ipt_eksibakiyekontrol='E'");
    // The keys are fixed so that the lines below can name the rows they came from. The balance of
    // STK-001 is 4 + 3 + 0.5 - 0.5 = 7, that of STK-002 is 5.
    database.run("insert into tblsthar (inckeyno,sube_kodu,depo_kodu,stok_kodu,sthar_gckod,sthar_gcmik) values "
                 "(900001,0,1,'STK-001','G',4), (900002,0,1,'STK-001','G',3), (900003,0,1,'STK-001','G',0.5), "
                 "(900004,0,1,'STK-002','G',5), (900005,0,1,'STK-001','C',0.5)");
    // GetFatParam below has to see the switches just written, so the parameters are read again
    // first.
    RefreshFatParams();
    TXQuery stocks;
    THataForm errors;
    TGnlFat receipt(&errors, GetFatParam(afAFat), afAFat, false, &stocks);
    const auto add = [&](const char* stock, double quantity, int row) {
        TGnlKalem line;
        line.IncKeyNo = row;
        line.STra_KOD = stock;
        line.STra_GCMIK = quantity;
        line.DEPO_KODU = 1;
        receipt.FGnlKalemler.KalemEkleDuzelt(line, &stocks, true);
    };
    add("STK-001", 4, 900001);
    add("STK-001", 3, 900002);
    add("STK-001", 99, 0);  // nobody has stored it yet
    // Taking back 4 and 3 leaves exactly 0, which is allowed. The 99 has key 0 and does not count.
    CHECK(receipt.HeaderRows.GirisIptalBakiyeKontrol(false));
    add("STK-001", 0.5, 900003);
    add("STK-002", 5, 900004);
    // Now 7.5 would leave a balance of 7, hence -0.5 for STK-001. STK-002 ends at 0 and adds no
    // message, so there is one.
    CHECK(!receipt.HeaderRows.GirisIptalBakiyeKontrol(false) && errors.Mesajlar().size() == 1
        && errors.HataMesajiGetir().contains("STK-001, depo 1: bakiye -0,5"));
    receipt.Prm.IrsSaklansin = 'E';  // those came with a waybill, which stays
    // Index 3 is the line of 0.5. Tied to a waybill row it drops out of the check, and 7 out of 7
    // passes again.
    receipt.FGnlKalemler.GetKalem(3)->Irs_Inckeyno = 1;
    CHECK(receipt.HeaderRows.GirisIptalBakiyeKontrol(false));
}

int main()
{
    const db::TestDatabase database;
    // These settings are written through logins of their own, before the session under test opens,
    // so that it starts with them in place.
    for (const char* sql : {"update tblstokparam set esnekyap='E'",
             "insert into tblesnyapmas (yapkod,yapacik,yplndrstokkod) values ('B-M','Beyaz, Orta','TSR-001')"})
        LogIn({"demo", "demo"}, database.login())->Connection().run(sql);
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    Store(400);
    TXQuery stocks;
    THataForm errors;
    const PARAM prm = GetFatParam(afSFat);
    {
        TGnlFat document(&errors, prm, afSFat, false, &stocks);
        document.BulVeGetir(afSFat, "UZUN", "120001", true, false, false);  // reads what the program keeps
    }
    TGnlFat document(&errors, prm, afSFat, false, &stocks);
    // Counting starts after a first document has been loaded, so what is read once and kept does
    // not count. A query for each line would make at least 400 calls, far over the limit of 12.
    const db::ServerCalls calls;
    CHECK(document.BulVeGetir(afSFat, "UZUN", "120001", true, false, false) && document.KalemleriGetir(false));
    if (calls.texts.size() > 12) {
        std::printf("%zu calls\n", calls.texts.size()), failures++;
        for (const std::string& sql : calls.texts)
            std::printf("  %s\n", sql.c_str());
    }
    const TGnlKalemler& lines = document.FGnlKalemler;
    CHECK(lines.KalemAdedi() == 400 && lines.GetKalem(4)->YapAcik == "Beyaz, Orta");
    for (int i = 0; i < lines.KalemAdedi(); i++) {
        const TGnlKalem& line = *lines.GetKalem(i);
        // Index i must hold the row whose sira is i + 1. The 12 is the conversion that Store
        // wrote. The loop stops at the first wrong line, since one shift would make the rest wrong
        // too.
        if (line.Sira != i + 1 || line.STra_GCMIK != i + 1 || line.STra_BF != (i + 1) / 8.0 || line.MALADI.isEmpty()
            || line.KalemFlag.contains(kfOkunuyor) || line.BrCevrim[1] != 12) {
            std::printf("line %d: order %d, quantity %g, price %g\n", i, line.Sira, line.STra_GCMIK, line.STra_BF),
                failures++;
            break;
        }
    }

    // Without its stock card a line stays on the document and says so. A document without lines has none.
    session->Connection().run("update tblsthar set stok_kodu='YOK' where sira=7");
    // The same document is loaded again, and lines refers to its list, so it shows the new state.
    // Row 7 is index 6 and keeps its quantity.
    CHECK(document.KalemleriGetir(false) && lines.KalemAdedi() == 400 && lines.GetKalem(6)->StokKartiYok
        && lines.GetKalem(6)->STra_GCMIK == 7);
    CHECK(errors.HataMesajiGetir().contains("YOK"));
    session->Connection().run("delete from tblsthar");
    // A load that finds nothing must also drop the 400 lines of the load before.
    CHECK(!document.KalemleriGetir(false) && lines.KalemAdedi() == 0);
    Transfer(afDepo, ' ');
    Transfer(afLokalDepo, 'D');
    ReceiptTakenBack();
    return failures;
}
