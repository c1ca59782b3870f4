-- Branches of banks, with the names of both.
create view tcmbsubesabitotr as
    select s.bankakodu, b.bankaadi, s.subekodu, s.subeadi, s.sehiradi, s.ulkeadi, s.swiftcode, s.durum, case s.durum when 1 then 'Kapalı' else 'Açık' end as durumacik
    from tcmbsubesabit s join tcmbanasabit b on b.bankakodu = s.bankakodu;

create view cabnksabitotr as
    select c.*, b.bankaadi, s.subeadi, case c.durum when 1 then 'Kapalı' else 'Açık' end as durumacik
    from tblcabnksabit c
    left join tcmbanasabit b on b.bankakodu = c.bankakodu
    left join tcmbsubesabit s on s.bankakodu = c.bankakodu and s.subekodu = c.subekodu;

-- The company's accounts, of all branches and of the session's. A balance is summed only for those who select it. Other
-- branches may move an account, too; where older data have a code twice, each branch moves its own.
create view bnkhessabitotrall as
    select h.sube_kodu, h.korheskodu, h.aciklama, coalesce(h.hesaptipi, 0) as hesaptipi, coalesce(h.durum, 0) as durum, coalesce(h.kilit, 'H') as kilit,
        h.faizdegvar, coalesce(h.doviztipi, 0) as doviztipi, k.isim as dovizismi, h.kormuhkodu, h.tcmbbankakodu, h.tcmbsubekodu, h.bankahesno, h.ibanno,
        b.bankaadi as tcmbbankaadi, s.subeadi as tcmbsubeadi, b.bankaadi as korbankaismi, s.subeadi as korsubeismi,
        h.bankamusterino, s.sehiradi, s.ulkeadi, s.swiftcode,
        case h.durum when 1 then 'Kapalı' else 'Açık' end as durumacik,
        (select coalesce(sum(case t.ba when 'B' then t.tutar else -t.tutar end), 0) from tblbnkhestra t
         where t.korheskodu = h.korheskodu and t.onaytipi is distinct from 'I'
             and (t.sube_kodu = h.sube_kodu or not exists (select from tblbnkhessabit o where o.sube_kodu = t.sube_kodu and o.korheskodu = t.korheskodu))) as hesbakiye,
        (select coalesce(sum(case t.ba when 'B' then t.doviztutar else -t.doviztutar end), 0) from tblbnkhestra t
         where t.korheskodu = h.korheskodu and t.onaytipi is distinct from 'I'
             and (t.sube_kodu = h.sube_kodu or not exists (select from tblbnkhessabit o where o.sube_kodu = t.sube_kodu and o.korheskodu = t.korheskodu))) as hesbakiyedov
    from tblbnkhessabit h
    left join korvan.kur k on k.sira = h.doviztipi
    left join tcmbanasabit b on b.bankakodu = h.tcmbbankakodu
    left join tcmbsubesabit s on s.bankakodu = h.tcmbbankakodu and s.subekodu = h.tcmbsubekodu;

create view bnkhessabitotr as select * from bnkhessabitotrall where sube_kodu = k_sube();

-- Transfers with the names of their counterparts.
create view bnklogtraekr as
    select t.*,
        case t.yertipi when 0 then (select c.cari_isim from tblcasabit c where c.cari_kod = t.karsiheskod limit 1)
            else (select h.aciklama from tblbnkhessabit h where h.korheskodu = t.karsiheskod order by h.sube_kodu <> t.sube_kodu limit 1) end as clc_aciklama,
        (select b.bankaadi from tcmbanasabit b where b.bankakodu = t.karsibankakodu) as clc_bankaadi,
        (select s.subeadi from tcmbsubesabit s where s.bankakodu = t.karsibankakodu and s.subekodu = t.karsisubekodu) as clc_subeadi
    from bnklogtra t;
