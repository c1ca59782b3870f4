-- The branch of another business unit, with the codes of the first, contrary settings and a million of everything. Its rows
-- lie before those of the first branch, so that a statement which forgets its branch finds them.
insert into tblisletmeler (isletme_kodu, adi, aktif) values (92, 'YABANCI', 'E');
insert into tblsubeler (sube_kodu, isletme_kodu, unvan, merkezmi, aktif) values (97, 92, 'YABANCI ŞUBE', 'E', 'E');

create function pg_temp.contrary(settings jsonb) returns jsonb language sql as $$
    select jsonb_object_agg(key, case value when '"E"' then '"H"' when '"H"' then '"E"' else value end) from jsonb_each(settings)
$$;
create function pg_temp.repeat_before(tables text[], changed jsonb, turned boolean default false) returns void language plpgsql as $$
declare name text;
begin
    foreach name in array tables loop
        execute format('create temp table first_branch on commit drop as select * from %I', name);
        execute format('delete from %I', name);
        execute format('insert into %I select (jsonb_populate_record(r, case when $1 then pg_temp.contrary(to_jsonb(r)) else ''{}'' end'
            ' || ''{"sube_kodu": 97}'' || $2)).* from first_branch r', name) using turned, changed;
        execute format('insert into %I select * from first_branch', name);
        drop table first_branch;
    end loop;
end $$;

select pg_temp.repeat_before(array['tblparam', 'tblsfatuprm', 'tblafatuprm', 'tblteklifprm', 'tblbnkparamsube', 'tblmcekpar',
    'tblmsenpar', 'tblbcekpar', 'tblbsenpar', 'tblmcekno', 'tblmsenno', 'tblbcekno', 'tblbsenno', 'tblbkmprm', 'tblkasanum'], '{}', true);
select pg_temp.repeat_before(array['tblefatprm', 'tblearsivprm'], '{"birimkod": "YBB"}', true);
select pg_temp.repeat_before(array['tblstokdp'],
    '{"depo_ismi": "YABANCI DEPO", "c_yedek1": "E", "c_yedek2": "H", "eksibakiye": "H", "cari_kodu": "120101"}');
update tblafatuprm set hizmetdepo = 1 where sube_kodu = 97;  -- as every company has it that keeps services in a warehouse
update tblsfatuprm set muhtelifcarikaydet = 'E' where sube_kodu = 97;  -- as every company has it
update tblafatuprm set muhtelifcarikaydet = 'E' where sube_kodu = 97;
update tblteklifprm set muhtelifcarikaydet = 'E' where sube_kodu = 97;
select pg_temp.repeat_before(array['tblkasamas'], '{"ksmas_name": "YABANCI KASA", "muh_kod": "YABANCI"}');
select pg_temp.repeat_before(array['tblbnkhessabit'], '{"aciklama": "YABANCI HESAP", "kormuhkodu": "YABANCI", "doviztipi": 7}');
select pg_temp.repeat_before(array['tblstmuhdetay'],
    '{"satis_hesabi": "YABANCI", "satistan_iade": "YABANCI", "alis_hesabi": "YABANCI", "alistan_iade": "YABANCI"}');
select pg_temp.repeat_before(array['tblkrtmas', 'tblkrtmasfirma'], '{"aciklama": "YABANCI KART"}');

insert into tblstokdp (sube_kodu, depo_kodu, depo_ismi, depo_kilitle, eksibakiye) values (97, 97, 'YABANCI 97', 'H', 'H');
insert into tblstokph (stok_kodu, sube_kodu, depo_kodu, top_giris_mik, top_cikis_mik, stok_dagitim, son_gir_net_fiat, son_gir_br_fiat)
select stok_kodu, 97, warehouse, 1000000, 0, 0, 99999, 99999 from tblstsabit, generate_series(0, 2) warehouse;
insert into tblbnkhestra (sube_kodu, korheskodu, ba, tutar, tarih, aciklama)
select 97, korheskodu, 'B', 1000000, '2020-01-01', 'YABANCI' from tblbnkhessabit where sube_kodu = 0;

insert into tblstsabit (sube_kodu, isletme_kodu, stok_kodu, stok_adi) values (97, 92, 'AAYABANCI', 'YABANCI STOK');
insert into tblstsabitek (stok_kodu) values ('AAYABANCI');
insert into tblcasabit (sube_kodu, isletme_kodu, cari_kod, cari_isim) values (97, 92, '000YABANCI', 'YABANCI CARİ');
insert into tblcasabitek (cari_kod) values ('000YABANCI');
