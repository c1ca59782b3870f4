-- What a received invoice needs to become a general voucher, also one for an expense of an export.
insert into tbldekseri (seri_no, aciklama) values ('GD', 'Genel dekont'), ('IH', 'İhracat masrafları') on conflict do nothing;
insert into tblmuplan (hesap_kodu, hs_adi, agm, calis_bag, hs_blkz) select kod, ad, 'M', 'H', 'H' from (values
    ('770-03-001', 'Müşavirlik giderleri'), ('760-02-001', 'İhracat navlun giderleri')) as hesap(kod, ad)
    where not exists (select 1 from tblmuplan where hesap_kodu = kod);
insert into tbldekoprm (isletme_kodu) select 1 where not exists (select 1 from tbldekoprm);
insert into tblihrmasraftip (kod, muh_kod, grup, aciklama) values ('NAVLUN', '760-02-001', 'NAKLIYE', 'Yurt dışı navlun') on conflict do nothing;
insert into tbldisticparam (dis_tic_tipi, masraf_dekont_seri) values (0, 'IH')
on conflict (dis_tic_tipi) do update set masraf_dekont_seri = excluded.masraf_dekont_seri;
update tblefatozelkod set tip = 2 where tip = 1 and kod between 300 and 399;
