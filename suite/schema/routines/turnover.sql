-- What a customer's other lines under a condition have had of its turnover budget, in all branches, while the general
-- row that begins on p_bas is valid. p_sekil: 0 free goods by value, 1 by quantity, 2 discounts given as amounts.
-- Lines that are marked with p_prim_metni were given their free goods by hand and do not count. A closed order gave what was delivered of it: the
-- backup of a revision gave nothing.
create or replace function ciroiskontobul(p_cari text, p_kosul text, p_bas date, p_bit date, p_rapor int, p_satir int, p_yedek int,
    p_sekil int, p_siparis int, p_prim int, p_prim_metni text) returns numeric
language sql stable set search_path from current as $$
    select coalesce(sum(case p_sekil
        when 0 then sthar_malfisk * sthar_bf
        when 1 then sthar_malfisk
        else case when isktipi = 'T' then sthar_satisk * (sthar_gcmik - coalesce(sthar_malfisk, 0)) end end), 0)
    from (select inckeyno, kosulkodu, sthar_aciklama, sthar_tarih, sthar_gcmik, sthar_malfisk, sthar_bf, sthar_satisk, isktipi, ekalan1
          from tblsthar where p_siparis = 0 and sthar_ftirsip in ('1', '3')
          union all
          select inckeyno, kosulkodu, sthar_aciklama, sthar_tarih, case sthar_htur when 'K' then coalesce(firma_dovtut, 0) else sthar_gcmik end,
              case sthar_htur when 'K' then coalesce(firma_dovmal, 0) else sthar_malfisk end, sthar_bf, sthar_satisk, isktipi, ekalan1
          from tblsipatra where p_siparis = 1 and sthar_ftirsip = '6') line
    where kosulkodu = p_kosul and sthar_aciklama = p_cari and inckeyno <> p_satir and sthar_tarih >= p_bas
      and sthar_tarih <= coalesce((select bitistar from tblkosgenel where kosul_kod = p_kosul and baslangictar = p_bas), 'infinity')
      and not (p_prim = 1 and coalesce(ekalan1, '') = p_prim_metni)
$$;

-- What the customer owes on an order up to a day: the movements that bear its number, without those of one voucher.
create or replace function ksf_ukr_caribakiye(p_cari text, p_siparis text, p_anahtar text, p_tarih date) returns numeric
language sql stable set search_path from current as $$
    select coalesce(sum(coalesce(borc, 0) - coalesce(alacak, 0)), 0) from cahar
    where cari_kod = p_cari and p_siparis in (belge_no, rapor_kodu2) and tarih <= p_tarih and coalesce(ent_ref_key, '') <> p_anahtar
$$;
