-- A third branch has what would crowd an ordinary invoice: assortments with their preview, e-export, drugs, tracked
-- steel, investment incentives and cash-register receipts.
insert into tblsubeler (sube_kodu, isletme_kodu, unvan, merkezmi, aktif) values (6, 1, 'İzmir (ihracat, ilaç, asorti)', 'H', 'E');
do $$
declare name text;
begin
    foreach name in array array['tblparam', 'tblsfatuprm', 'tblafatuprm', 'tblefatprm', 'tblkasamas', 'tblstmuhdetay', 'tblkullanp'] loop
        execute format('create temp table copied as select * from %I where sube_kodu = 0', name);
        update copied set sube_kodu = 6;
        execute format('insert into %I select * from copied', name);
        drop table copied;
    end loop;
end $$;
insert into tblstokdp (sube_kodu, depo_kodu, depo_ismi, depo_kilitle, eksibakiye, i_yedek1) values (6, 60, 'İzmir depo', 'H', 'E', 1);
update tblstsabit set sube_kodu = -1 where stok_kodu ~ '^(ILC|YTB|AYK)-';
update tblsfatuprm set ilacfaturasi = 'E', yatirimtesvik = 'E', idisfaturasi = 'E', okcbilgi = 'E' where sube_kodu = 6;
update tblefatprm set efatenteg = 'E', ihracat = 'E' where sube_kodu = 6;
insert into tblefatseri (seri, c_yedek2) values ('IHR', 'I') on conflict do nothing;
insert into prgozelprm (paketno, sirket_kodu, sube_kodu, grupkod, anahtar, deger)
values (0, 'DEMO', 6, 'FATURA', 'ASORTISAHA', '2'), (0, 'DEMO', 6, 'FATURA', 'ASORTIGRID2', 'E') on conflict do nothing;
