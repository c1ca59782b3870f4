// Serials that move from a document into the next one.
#include "module/core/session/session.h"
#include "module/core/sql/bound_values.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/line_rules.h"
#include "module/stock/serials/serial_writer.h"
#include "platform/database/schema.h"

// Every line that has none takes the oldest serials; a transfer hands them to its receiving side.
void FifoSeriOlustur(TGnlFat& Fat, TXQuery&)
{
    const bool transfer = Fat.FAltFat == afDepo || Fat.FAltFat == afLokalDepo;
    for (const TGnlKalemPtr& line : Fat.FGnlKalemler.KlmList()) {
        if (line->SeriTakibi != 'E' || line->IncKeyNo <= 0 || line->Seriler || RunFifoSerialRecord(line->IncKeyNo) == 0)
            continue;
        if (transfer && line->IncKeyNo2 > 0)  // else the save makes that side
            CopyLineSerials(LoadLineSerials(line->IncKeyNo), line->IncKeyNo2);
    }
}

void KopyaBelgeKontrol(const TSeriListesi& Seriler, TSeriMiktar* Aktarilan, bool UstBagla, int HedefKey,
    const TGnlKalem& Kalem, int KaynakKey)
{
    const db::Cell target = std::to_string(HedefKey ? HedefKey : Kalem.IncKeyNo);
    const bool sourceGone = Seriler.empty()
        || !Database().run("select 1 from sthar where inckeyno=$1", {std::to_string(Seriler.front().IrsInc)})->rows();
    TSeriListesi list = Seriler;
    if (std::ranges::any_of(list, [](const TSeri_Rec& serial) { return !serial.SiraNo; }))  // typed, not read
        for (const TSeri_Rec& stored : LoadLineSerials(sourceGone ? KaynakKey : list.front().IrsInc))
            for (TSeri_Rec& serial : list)
                if (!serial.SiraNo && serial.SeriNo == stored.SeriNo) {
                    serial.SiraNo = stored.SiraNo;
                    break;
                }
    if (UstBagla && !list.empty())  // first with first, second with second
        Database().run(
            "update tblseritra t set parent_id=p.kaynak from (select h.inckeyno hedef, k.inckeyno kaynak from (select "
            "inckeyno,seri_no,stok_kodu,row_number() over (partition by seri_no order by inckeyno) n from tblseritra"
            " where stra_inc=$1 and kayit_tipi='A') h join (select inckeyno,seri_no,stok_kodu,row_number() over "
            "(partition by seri_no order by inckeyno) n from tblseritra where stra_inc=$2) k"
            " on k.seri_no=h.seri_no and k.stok_kodu=h.stok_kodu and k.n=h.n) p where t.inckeyno=p.hedef",
            {target, std::to_string(sourceGone ? KaynakKey : list.front().IrsInc)});
    for (const TSeri_Rec& serial : list) {
        const double moved = serial.Miktar - (Aktarilan ? Aktarilan->value(serial.SeriNo) : 0);
        if (serial.SiraNo)
            Database().run(
                "update tblseritra set miktar=case when $1::numeric<0 or miktar>$1::numeric then miktar-$1::numeric "
                "else 0 end, aktarilan_miktar=coalesce(aktarilan_miktar,0)+$1::numeric where inckeyno=$2",
                {NumberCell(moved), std::to_string(serial.SiraNo)});
    }
    // The waybill was deleted: what nobody took of it goes, too.
    const bool sale = Kalem.STra_FTIRSIP == '1';
    const db::Cell waybill = Kalem.Irsaliyeno.toStdString();
    if (Kalem.Irsaliyeno.isEmpty()
        || Database()
               .run("select 1 from fatuirs where ftirsip=$1 and fatirs_no=$2 and cari_kodu=$3",
                   {sale ? "3" : "4", waybill, Kalem.STra_ACIK.toStdString()})
               ->rows())
        return;
    Database().run("update seritra set init_miktar=coalesce(init_miktar,0)-coalesce(miktar,0), miktar=0 where "
                   "belgeno=$1 and kayit_tipi='A' and belgetip='H'",
        {waybill});
    Database().run("delete from seritra where belgeno=$1 and kayit_tipi='A' and belgetip='H' and "
                   "coalesce(aktarilan_miktar,0)=0 and coalesce(init_miktar,0)=0",
        {waybill});
}

void ClearKalemDetaySevk(const TGnlFatNo& SevkNo, int Istisna)
{
    Database().run(
        std::string("update kalemdetay set sevkbelgeno=null, kalemistisna=0 where tablotipi=2 and sevkbelgeno=$1")
            + (Istisna == -1 ? "" : " and kalemistisna=" + std::to_string(Istisna)),
        {SevkNo.toStdString()});
}

bool DepHarVar(int HareketKey)
{
    return HareketKey > 0 && db::CatalogueOf("DEPHAR")
        && Database().run("select 1 from dephar where stharinc=$1", {std::to_string(HareketKey)})->rows();
}
