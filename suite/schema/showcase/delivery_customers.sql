-- Sales may name where the goods go. The two shops of a customer are his delivery customers, apart from ordinary ones.
update tblsfatuprm set farkli_teslim_yeri = 'E';
insert into prgozelprm (paketno, sirket_kodu, grupkod, anahtar, deger) values (0, 'DEMO', 'CARI', 'TESLIMCARIGOSTERME', '1') on conflict do nothing;
update tblcasabit set isletme_kodu = -3, teslimcaribaglimi = 'E', ulke_kodu = 'TR', teslimat_periyod_tipi = 'G'
where cari_kod in ('120001-1', '120001-2')
    and cari_kod not in (select cari_kodu from tblfatuirs where cari_kodu is not null union select cari_kodu from tblsipamas where cari_kodu is not null);
insert into tblkullanprogp (kullanici_no, sube_kodu, modul_no, program_no, sorgu, kayit, duzeltme)
values (2, 0, 5, 125, 'E', 'E', 'E'), (2, 0, 5, 106, 'E', 'E', 'E') on conflict do nothing;
