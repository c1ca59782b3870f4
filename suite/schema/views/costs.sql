-- Stock movements (TBLMALIYETHAREKET) with the costs that vouchers spread over them: a movement's net price rises by its share for a
-- piece, and EKMALIYET tells by how much. The first kind counts every cost, the second one only those that stand on an invoice. As
-- with tables, the name with TBL shows all branches.
do $$
declare
    kind record;
    columns text;
begin
    select string_agg(case attname when 'sthar_nf' then 't.sthar_nf + coalesce(e.ekmaliyet, 0) as sthar_nf' else 't.' || attname end, ', ' order by attnum)
    into columns
    from pg_attribute where attrelid = 'tblmaliyethareket'::regclass and attnum > 0 and not attisdropped;
    for kind in select * from (values ('stharekmaliyet', 'true'), ('stharfaturaliekmaliyet', 'c.stharinckeyno is not null')) as kinds (name, counts)
    loop
        execute format($view$
            create view tbl%1$s as
            select %2$s, coalesce(e.ekmaliyet, 0) as ekmaliyet
            from tblmaliyethareket t
            left join lateral (
                select sum(case when t.sthar_htur <> 'E' and t.sthar_gcmik <> 0 and s.c_yedek1 = 'E' and c.dagitimtipi <> 1
                                then s.tutar * s.f_yedek1 / t.sthar_gcmik else s.tutar end) as ekmaliyet
                from tblhizmetmaliyetstharfistra s
                join tblhizmetmaliyetfistra c on c.inckeyno = s.masinckeyno
                where s.stharinckeyno = t.inckeyno and s.dagitimyapilacak = 'E' and %3$s) e on true;
            create view %1$s as select * from tbl%1$s where sube_kodu = k_sube()$view$, kind.name, columns, kind.counts);
    end loop;
end
$$;

-- The lines of the branch's saved invoices with all that a cost voucher keeps of them and its filters ask for, and those of
-- what it has invoiced for other branches. Value-only lines (E) have an amount in place of a price.
create view hizmetfaturakalem as
select t.inckeyno as sthar_inckeyno, t.sube_kodu as sthar_sube_kodu, t.depo_kodu as sthar_depo_kodu, t.sthar_tarih,
       t.sthar_htur, n.price as sthar_nf, t.sthar_bf, t.sthar_iaf,
       t.sthar_gcmik as sthar_miktar1, t.sthar_gcmik2 as sthar_miktar2,
       t.sthar_gcmik * s.pay2 / nullif(s.payda2, 0) as sthar_miktar3,
       case when t.sthar_htur = 'E' then 1 else t.sthar_gcmik end * n.price as sthar_nettut,
       case when t.sthar_htur = 'E' then 1 else t.sthar_gcmik end * t.sthar_bf as sthar_bruttut,
       t.cevrim as sthar_cevrim, t.plasiyer_kodu as sthar_plasiyer_kodu, t.ekalan_neden as sthar_ekalan_neden,
       t.ekalan as sthar_ekalan, t.firma_dovtip as sthar_firma_dovtip, t.firma_dovtut as sthar_firma_dovtut,
       t.firma_dovmal as sthar_firma_dovmal, t.sthar_malfisk, t.proje_kodu as sthar_proje_kodu, t.ekalan1 as sthar_ekalan2,
       t.muh_kodu as sthar_muhkodu, t.f_yedek3 as sthar_fat_miktar, t.f_yedek4 as sthar_fat_malfazlasi,
       t.sthar_sipnum as sthar_sthar_sipnum,
       c.cari_isim, c.grup_kodu as cari_grup, ce.baglicarikod as cari_baglicari, p.proje_aciklama,
       f.ftirsip as fatuirs_ftirsip, f.fatirs_no as fatuirs_fatirs_no, f.cari_kodu as fatuirs_cari_kodu,
       f.tarih as fatuirs_tarih, f.tipi as fatuirs_tipi, f.kod1 as fatuirs_kod1, f.kod2 as fatuirs_kod2,
       f.aciklama as fatuirs_aciklama, f.bruttutar as fatuirs_bruttutar,
       k_net_total(f.ftirsip, f.tipi, f.sube_kodu, f.geneltoplam, f.kdv, f.yuvarlama, array[f.fat_altm1, f.fat_altm2, f.fat_altm3]) as fatuirs_nettutar,
       f.geneltoplam as fatuirs_geneltoplam, f.sat_iskt as fatuirs_sat_iskt, f.mfaz_iskt as fatuirs_mfaz_iskt,
       f.gen_isk1t as fatuirs_gen_isk1t, f.gen_isk2t as fatuirs_gen_isk2t, f.gen_isk3t as fatuirs_gen_isk3t,
       f.kdv as fatuirs_kdv, f.fat_altm1 as fatuirs_fat_altm1, f.fat_altm2 as fatuirs_fat_altm2,
       f.kdv_dahilmi as fatuirs_kdv_dahilmi, f.f_yedek3 as fatuirs_otv,
       e.acik1 as fatuek_acik1, e.acik2 as fatuek_acik2, e.acik3 as fatuek_acik3, e.acik4 as fatuek_acik4,
       e.acik5 as fatuek_acik5, e.acik6 as fatuek_acik6, e.acik7 as fatuek_acik7, e.acik8 as fatuek_acik8,
       e.acik9 as fatuek_acik9, e.acik10 as fatuek_acik10, e.acik11 as fatuek_acik11, e.acik12 as fatuek_acik12,
       e.acik13 as fatuek_acik13, e.acik14 as fatuek_acik14,
       t.stok_kodu as stsabit_stok_kodu, s.stok_adi as stsabit_stok_adi, s.uretici_kodu as stsabit_uretici_kodu,
       s.satici_kodu as stsabit_satici_kodu, s.grup_kodu as stsabit_grup_kodu, se.ingisim as stsabit_ingisim,
       s.olcu_br1 as stsabit_olcu_br1, s.olcu_br2 as stsabit_olcu_br2, s.olcu_br3 as stsabit_olcu_br3,
       s.kod_1 as stsabit_kod_1, s.kod_2 as stsabit_kod_2, s.kod_3 as stsabit_kod_3, s.kod_4 as stsabit_kod_4,
       s.kod_5 as stsabit_kod_5, s.birim_agirlik as stsabit_birim_agirlik,
       se.kull1n as stsabitek_kull1n, se.kull2n as stsabitek_kull2n, se.kull3n as stsabitek_kull3n, se.kull4n as stsabitek_kull4n,
       se.kull5n as stsabitek_kull5n, se.kull6n as stsabitek_kull6n, se.kull7n as stsabitek_kull7n, se.kull8n as stsabitek_kull8n,
       se.kull1s as stsabitek_kull1s, se.kull2s as stsabitek_kull2s, se.kull3s as stsabitek_kull3s, se.kull4s as stsabitek_kull4s,
       se.kull5s as stsabitek_kull5s, se.kull6s as stsabitek_kull6s, se.kull7s as stsabitek_kull7s, se.kull8s as stsabitek_kull8s,
       ce.kull1n as casabitek_kull1n, ce.kull2n as casabitek_kull2n, ce.kull3n as casabitek_kull3n, ce.kull4n as casabitek_kull4n,
       ce.kull5n as casabitek_kull5n, ce.kull6n as casabitek_kull6n, ce.kull7n as casabitek_kull7n, ce.kull8n as casabitek_kull8n,
       ce.kull1s as casabitek_kull1s, ce.kull2s as casabitek_kull2s, ce.kull3s as casabitek_kull3s, ce.kull4s as casabitek_kull4s,
       ce.kull5s as casabitek_kull5s, ce.kull6s as casabitek_kull6s, ce.kull7s as casabitek_kull7s, ce.kull8s as casabitek_kull8s
from tblsthar t
join tblfatuirs f on t.sube_kodu = any(k_branches_of_lines(f.ftirsip, f.sube_kodu, f.kapatilmis)) and f.ftirsip = t.sthar_ftirsip and f.fatirs_no = t.fisno and f.cari_kodu = t.sthar_aciklama
left join tblfatuek e on e.sube_kodu = f.sube_kodu and e.fkod = t.sthar_ftirsip and e.fatirsno = t.fisno and e.ckod = t.sthar_aciklama
left join tblstsabit s on s.stok_kodu = t.stok_kodu
left join tblstsabitek se on se.stok_kodu = t.stok_kodu
left join tblcasabit c on c.cari_kod = t.sthar_aciklama
left join tblcasabitek ce on ce.cari_kod = t.sthar_aciklama
left join tblproje p on p.proje_kodu = t.proje_kodu
left join tblkalemdetay d on d.refinckeyno = t.inckeyno and d.tablotipi = 1
cross join lateral (select k_net_price(t.sthar_nf, t.sthar_bf, t.sthar_dovtip, t.sthar_dovfiat, d.sthar_dovnf, t.sthar_gcmik, t.sthar_malfisk, t.sthar_satisk, t.sthar_satisk2, t.stra_satisk3, t.stra_satisk4, t.stra_satisk5, t.stra_satisk6) as price) n
where (t.sube_kodu = k_sube() or f.sube_kodu = k_sube()) and t.sthar_ftirsip in ('1', '2') and f.update_kodu is distinct from 'Y';

-- Goods, which can bear a cost.
create view hizmetsthar as select * from hizmetfaturakalem where stsabit_stok_kodu not like 'HIZ%';

-- Services, whose cost can be spread: what they cost without VAT and after discounts. Vouchers have spread a part of it already.
create view hizmetmasrafsthar as
select k.*, c.dagitilanmasraf, k.sthar_nettut - c.dagitilanmasraf as kalanmasraf
from hizmetfaturakalem k
cross join lateral (
    select coalesce(sum(c.tutar), 0) as dagitilanmasraf from tblhizmetmaliyetfistra c where c.stharinckeyno = k.sthar_inckeyno) c
where stsabit_stok_kodu like 'HIZ%';

-- Those that pay a premium: their invoice does, or the order that it was made from (6 of a customer, 7 to a supplier).
create view hizmetprimmasrafsthar as
select k.*, prim.bilgi as primbilgisi
from hizmetmasrafsthar k
join lateral (
    select string_agg(concat_ws(' ', m.primkodu, to_char(m.bastarih, 'DD.MM.YYYY') || ' - ' || to_char(m.bittarih, 'DD.MM.YYYY')), ', ' order by m.inckeyno) as bilgi
    from tblhizmetmaliyetmas m
    where m.sube_kodu = k.sthar_sube_kodu and m.carikodu = k.fatuirs_cari_kodu
      and (m.kaynakfatura = k.fatuirs_fatirs_no and m.kaynakfaturatipi = k.fatuirs_ftirsip
           or m.kaynakfatura = k.sthar_sthar_sipnum and m.kaynakfaturatipi = case k.fatuirs_ftirsip when '1' then '6' else '7' end)
) prim on prim.bilgi is not null;

-- Vouchers with their key and the documents whose costs they spread.
create view hizmetmaliyetfismasrehber as
select m.fisno, m.tarih, a.kod as dagitimkod, a.aciklama as dagitimaciklama,
       (select string_agg(distinct coalesce(t.fisno, c.s_yedek1), ', ')
        from tblhizmetmaliyetfistra c left join tblsthar t on t.inckeyno = c.stharinckeyno
        where c.masinckeyno = m.inckeyno) as belgeaciklama
from hizmetmaliyetfismas m
left join tblhizmetmaliyetdagitimanahtar a on a.inckeyno = m.dagitimid;
