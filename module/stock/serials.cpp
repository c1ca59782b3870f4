/*
 * Reads, assigns and copies the serial rows of stock movements, which are tied to a movement by
 * its key in stra_inc. Assigning and copying are done in one SQL statement each, so no serial
 * passes through the program.
 */
#include "module/stock/serials.h"
#include "module/core/session/session.h"

TSeriListesi SerileriOku(int HareketKey)
{
    const auto rows = Database().run(
        "select seri_no, coalesce(miktar,0), inckeyno from seritra where stra_inc=$1 order by inckeyno",
        {std::to_string(HareketKey)});
    TSeriListesi serials;
    for (size_t i = 0; i < rows->rows(); i++)
        serials.push_back({QString::fromUtf8(rows->text(i, 0).value_or("")),
            QString::fromUtf8(*rows->text(i, 1)).toDouble(), HareketKey, QString::fromUtf8(*rows->text(i, 2)).toInt()});
    return serials;
}

// The running sum "onceki" tells what older serials have covered before each one. For 7 out of
// serials with 5, 3 and 4 it is 0, 5 and 8: the first gives 5, the second 2, the third is not
// reached. The serial number breaks ties in the order, as equal rows would share one running sum.
// A movement that is not an issue (C) writes nothing and gives 0; a short stock gives less than
// was asked.
double SeriFifoAta(int HareketKey)
{
    const auto rows = Database().run(
        "with hareket as (select *, coalesce(sthar_gcmik,0)+coalesce(sthar_malfisk,0)+coalesce(exportmik,0) istenen "
        "from sthar where inckeyno=$1 and sthar_gckod='C'),"
        " kalan as (select s.seri_no, sum(case s.gckod when 'G' then s.miktar else -s.miktar end) miktar, min(case "
        "s.gckod when 'G' then s.inckeyno end) ilk from seritra s join hareket h on h.stok_kodu=s.stok_kodu"
        " and h.depo_kodu=s.depokod group by s.seri_no having sum(case s.gckod when 'G' then s.miktar else -s.miktar "
        "end)>0),"
        " sirali as (select k.*, sum(k.miktar) over (order by k.ilk, k.seri_no)-k.miktar onceki from kalan k),"
        " yazilan as (insert into tblseritra "
        "(sube_kodu,stok_kodu,seri_no,gckod,tarih,stra_inc,belgeno,miktar,init_miktar,kayit_tipi,belgetip,haracik,"
        "depokod)"
        " select "
        "h.sube_kodu,h.stok_kodu,s.seri_no,'C',h.sthar_tarih,h.inckeyno,h.fisno,least(s.miktar,h.istenen-s.onceki),"
        "least(s.miktar,h.istenen-s.onceki),'A',case when h.sthar_ftirsip in ('1','2') then 'J' when "
        "h.sthar_ftirsip='8' then 'B' else 'H' end,"
        "h.sthar_aciklama,h.depo_kodu from hareket h join sirali s on s.onceki<h.istenen returning miktar) select "
        "coalesce(sum(miktar),0) from yazilan",
        {std::to_string(HareketKey)});
    return QString::fromUtf8(*rows->text(0, 0)).toDouble();
}

// Direction, date, document and depot come from the target movement, while quantity, expiry date,
// barcode and notes come from the source. Nothing removes rows that the target already has, so a
// second call adds the serials again.
void SerileriKopyala(int KaynakKey, int HedefKey)
{
    Database().run(
        "insert into tblseritra "
        "(sube_kodu,stok_kodu,seri_no,gckod,tarih,stra_inc,belgeno,miktar,init_miktar,kayit_tipi,belgetip,"
        "haracik,depokod,son_kullanma_tarihi,barkod,acik1,acik2,acik3)"
        " select "
        "h.sube_kodu,s.stok_kodu,s.seri_no,h.sthar_gckod,h.sthar_tarih,h.inckeyno,h.fisno,s.miktar,s.miktar,"
        "'A',s.belgetip,h.sthar_aciklama,h.depo_kodu,s.son_kullanma_tarihi,s.barkod,s.acik1,s.acik2,s.acik3"
        " from tblseritra s join tblsthar h on h.inckeyno=$2 where s.stra_inc=$1",
        {std::to_string(KaynakKey), std::to_string(HedefKey)});
}
