-- Maintenance of the workshop's machines (9_capacity.sql), and of a forklift.

delete from tblbkmprm;
insert into tblbkmprm (sube_kodu, depo_kodu, eksibakiyekontrol, eksibakiyedevam, gereksinimkontrol, asgariazami, sozlesmekontrol, ambarfisiserino, ambarfisiaciklama, talepserino, talepaciklama)
values (0, 1, 'E', 'H', 'E', 'N', 'E', 'B', 'Bakım malzemesi', 'B', 'Bakım talebi');

insert into tbluretkaynak (inckeyno, kaynak_kodu, kaynak_ismi, istkodu, kaynaktipi) values (9001, 'FORKLIFT', 'Forklift', 'FASON', 'D');
select setval('tbluretkaynak_seq', (select max(inckeyno) from tbluretkaynak));
insert into tblmrpisci (inckeyno, sicilno, isim, istkodu, birimmaliyet, durum) values
    (1, 'B-01', 'Kemal Usta', 'KESIM', 350, 'A'), (2, 'B-02', 'Selin Aydın', 'FIRIN', 400, 'A');
select setval('tblmrpisci_seq', 2);

insert into tbluakarizasabit (arizakodu, aciklama, aktif, suredahil) values
    ('MEK', 'Mekanik arıza', 'E', 'H'), ('ELK', 'Elektrik arızası', 'E', 'H'), ('ISI', 'Isınmıyor', 'E', 'H');
insert into tblbkmdurum (inckeyno, drmkodu, aciklama, isdefault, aktif) values
    (1, 'PLAN', 'Planlandı', 'E', 'E'), (2, 'PARCA', 'Parça bekliyor', 'H', 'E'), (3, 'TAMAM', 'Tamamlandı', 'H', 'E');
select setval('tblbkmdurum_seq', 3);
insert into tblbkmtip (inckeyno, tipkodu, aciklama) values
    (1, 'KONTROL', 'Kontrol'), (2, 'YAGLAMA', 'Yağlama'), (3, 'DEGISIM', 'Parça değişimi'), (4, 'SERVIS', 'Dış servis');
select setval('tblbkmtip_seq', 4);

-- The yearly maintenance stops the machine, the weekly one does not.
insert into tblbkmsb (inckeyno, bkmkodu, aciklama, bkmtipi, aktif) values (1, 'YILLIK', 'Yıllık bakım', 1, 'E'), (2, 'HAFTALIK', 'Haftalık kontrol', 2, 'E');
select setval('tblbkmsb_seq', 2);
insert into tblbkmsbis (inckeyno, reftip, refinckeyno, sirano, bkmtipinckeyno, aciklama) values
    (1, 1, 1, '000000000000001', 1, 'Genel kontrol'), (2, 1, 1, '000000000000002', 2, 'Yataklar yağlanır'), (3, 1, 2, '000000000000001', 1, 'Ses ve titreşim');
select setval('tblbkmsbis_seq', 3);
insert into tblbkmsbisdetay (ref_islem_id, durumu) values (1, 0), (2, 0), (3, 0);
insert into tblbkmsbispertra (ref_islem_id, sirano, perinckeyno, alternatif, birimucret) values (1, '000000000000001', 1, 0, 350), (2, '000000000000001', 1, 0, 350);

insert into tblbkmsozmas (inckeyno, sozlesmeno, carikod, bastar, bittar, aktif, aciklama) values
    (1, '000000000000001', '320001', date_trunc('year', current_date), date_trunc('year', current_date) + interval '3 years', 'E', 'Testere ve fırın bakımı');
select setval('tblbkmsozmas_seq', 1);
insert into tblmakbkm (maktip, makinckeyno, bkmsbinckeyno, sozinckeyno) values (0, 1, 1, 1), (0, 1, 2, null), (0, 4, 1, 1);
