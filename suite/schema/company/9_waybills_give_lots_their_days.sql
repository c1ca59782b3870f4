-- Lots that came or left by a waybill had taken the day of its invoice.
update tblseritra s set tarih = h.moved
from (
    select inckeyno, k_goods_day(sthar_tarih, sthar_ftirsip, irsaliye_no, irsaliye_tarih, maltarihi) as moved
    from tblsthar) h
where h.inckeyno = s.stra_inc and s.kayit_tipi = 'A' and h.moved < s.tarih;
