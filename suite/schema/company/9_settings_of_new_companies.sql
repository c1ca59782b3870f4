-- How a company begins: new ones and, where they stand as they were made, those of earlier versions. None of it changes a stored document.
-- Invoices fall due by their own date, not by that of the order or waybill before them. Risk counts for customers whose cards say so.
do $$ declare side text; begin
    if current_schema in ('demo', 'ortak') then return; end if;
    foreach side in array array['tblsfatuprm', 'tblafatuprm'] loop
        execute format('update %s set alis_prm_ayri = ''E'', c_yedek20 = ''E'' where alis_prm_ayri = ''H'' and c_yedek20 = ''H''', side);
    end loop;
    update tblsfatuprm set musteri_risk_uyarisi = 'C' where musteri_risk_uyarisi = 'H';
    -- Sales, purchases and offers may bear freight and withheld VAT.
    foreach side in array array['tblsfatuprm', 'tblafatuprm', 'tblteklifprm'] loop
        execute format('update %s set fat_altm1_varmi = ''E'', fat_altm1_tanim = ''Nakliye'', nakliye_kdv_orani = 20'
            ' where fat_altm1_varmi = ''H'' and coalesce(fat_altm1_tanim, '''') = ''''', side);
        execute format('update %s set fat_altm2_varmi = ''E'', fat_altm2_tanim = ''TEVKİFAT'''
            ' where fat_altm2_varmi = ''H'' and coalesce(fat_altm2_tanim, '''') = ''''', side);
    end loop;
    -- Who asks his suppliers for goods need not know what they cost.
    update tblteklifprm set af_fiat0 = 'E' where tip in ('0', '1') and af_fiat0 = 'H';
    -- Of an e-waybill that was answered only what has been taken comes into stock. Whoever sends e-documents names the work whose VAT is withheld.
    update tblefatprm set eirsmikpol = 2 where eirsmikpol is null;
    update tblsfatuprm s set ozel_kod2 = 'E' from tblefatprm e where e.sube_kodu = s.sube_kodu and e.efatenteg = 'E' and s.ozel_kod2 = 'H';
end $$;

-- Whoever pays by card keeps his number to himself: the bank's terminal reads it. Suppliers begin each year with number 1. What comes back may have
-- no purchase here that says its cost. Goods that went by a waybill leave once, also where their invoice was typed and tied to it afterwards.
insert into prgozelprm (paketno, sirket_kodu, grupkod, anahtar, deger)
select 0, upper(current_schema), area, name, '1'
from (values ('BANKA', 'KREDIKARTIKONTROLETME'), ('EFATURA', 'ALISFATNOYIL'), ('FATURA', 'MALIYETSIFIRGECILSIN'), ('FATURA', 'IRSBAGLAVESIL')) p (area, name)
where current_schema not in ('demo', 'ortak') on conflict do nothing;

-- Deleted documents can be brought back for a year: all kinds but purchases, which have their suppliers' numbers.
insert into silinenkayitlar_belgetipi (modul_no, program_no, aktif, gun_limiti, eski_kayitlar_silinsin)
select 1, kind, 'E', 365, 'E' from generate_series(1, 4) kind
where current_schema not in ('demo', 'ortak') and not exists (select from silinenkayitlarparam) and not exists (select from silinenkayitlar_belgetipi);
insert into silinenkayitlarparam (sira, geri_alinabilsin, sadece_silen_kul_isl_yap)
select 1, 'E', 'H' where current_schema not in ('demo', 'ortak') and not exists (select from silinenkayitlarparam);
