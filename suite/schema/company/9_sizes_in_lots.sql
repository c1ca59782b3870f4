-- Who sells small cakes gets the lots of small cakes, not those of the big ones. Where sizes have left out of each
-- other's lots already, all lots stay open to all sizes: else what is left of them could not be sold.
update tblseriparam set yapkodseri = case when exists (
    select from tblseritra s join tblsthar h on h.inckeyno = s.stra_inc where s.kayit_tipi in ('A', 'D') and h.yapkod <> ''
    group by s.stok_kodu, s.seri_no, h.yapkod having sum(case s.gckod when 'G' then s.miktar else -s.miktar end) < 0)
    then 'H' else 'E' end;
