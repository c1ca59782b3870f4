-- The documents that were made of a loading order, a row for each instalment. Their lines name the loading line in AMBAR_KABULNO.
-- BOLGE is the region of the delivery customer. TUTAR of a waybill is what no invoice has taken over: that stands on the invoice's row.
create view sevkiyatlist as
select made.sube_kodu, made.yuklemeno, m.kamyonno as plakano, r.bolgekod as bolge, h.fatirs_no, h.ftirsip, h.yedek, h.cari_kodu, c.cari_isim, h.kod1,
    coalesce(h.tarih + v.odemegunu * interval '1 day', h.odemetarihi, h.tarih) as vadetarihi,
    case h.ftirsip when '3' then round(coalesce(v.tutar, h.geneltoplam) * k_open_share('3', h.sube_kodu, h.fatirs_no, h.cari_kodu, null), 2)
        else coalesce(v.tutar, h.geneltoplam) end as tutar
from (select distinct l.sube_kodu, l.belgeno as yuklemeno, t.sthar_ftirsip, t.fisno
      from tblsevktra l
          join tblsevktra d on d.tip = 1 and d.belgeno = l.sipno and d.sira = l.sipkont
          join tblsthar t on t.sube_kodu = l.sube_kodu and t.sthar_sipnum = d.sipno and t.stra_sipkont = d.sipkont and t.ambar_kabulno = l.inckeyno::text
      where l.tip = 3 and l.irsflag > 0 and t.sthar_ftirsip in ('1', '3', '8')) made
    join tblsevkmas m on m.tip = 3 and m.belgeno = made.yuklemeno
    join tblfatuirs h on h.sube_kodu = made.sube_kodu and h.ftirsip = made.sthar_ftirsip and h.fatirs_no = made.fisno and coalesce(h.yedek, ' ') <> 'X'
    left join tblfatuvade v on v.sube_kodu = h.sube_kodu and v.fkod = h.ftirsip and v.fatirsno = h.fatirs_no and v.ckod = h.cari_kodu
    left join tblcasabit c on c.cari_kod = h.cari_kodu
    left join tbldagcari r on r.cari_kod = coalesce(h.cari_kod2, h.cari_kodu);
