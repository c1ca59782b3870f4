-- Collections and payments without an invoice, one row a receipt. KASA_GUN is the part of the key that names register and day.
create or replace view hizlitahsilat as
select belge_no, tarih, cari_kod, substr(ent_ref_key, 5, 16) kasa_gun, sum(alacak - borc) tutar from cahar
where ent_ref_key like '0615%' and exists (select 1 from tahsilat where entegrefkey = ent_ref_key)
group by belge_no, tarih, cari_kod, ent_ref_key;

create or replace view hizliodeme as
select belge_no, tarih, cari_kod, substr(ent_ref_key, 5, 16) kasa_gun, sum(borc - alacak) tutar from cahar
where ent_ref_key like '0615%' and exists (select 1 from odeme where entegrefkey = ent_ref_key)
group by belge_no, tarih, cari_kod, ent_ref_key;
