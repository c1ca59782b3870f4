-- What a user may restrict stocks by: their cards with the totals of the branch, and their order lines.
create view stokana as
select s.*, coalesce(t.received, 0) as top_giris_mik, coalesce(t.issued, 0) as top_cikis_mik,
    coalesce(t.received, 0) - coalesce(t.issued, 0) as bakiye
from stsabit s left join lateral (select sum(top_giris_mik) as received, sum(top_cikis_mik) as issued
    from stokph p where p.sube_kodu = k_sube() and p.stok_kodu = s.stok_kodu and p.depo_kodu = 0) t on true;
create view sipdetayotr as
select l.*, l.sthar_aciklama as cari_kodu, s.stok_adi, s.grup_kodu, s.kod_1, s.kod_2, s.kod_3, s.kod_4, s.kod_5, s.uretici_kodu,
    s.satici_kodu, s.olcu_br1
from sipatra l join stsabit s on s.stok_kodu = l.stok_kodu;
