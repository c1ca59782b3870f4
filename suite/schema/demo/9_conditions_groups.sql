-- A condition for a group of lines: stocks whose fifth code is OFIS. Ten pieces together bring one STK-003; from 1,000
-- lira all of them get 3 % as their second discount, from 5,000 lira 6 %.
insert into tblkosulmas (kosul_kod, aciklama, vadeiskveyafaiz, ekkosultopla, sipfyengectargun, cirodakullan, kosraporkodu)
values ('OFISGRP', 'Ofis grubu: mal fazlası ve iskonto', 'H', 'H', 'H', 'H', 7);
insert into tblkosgenel (kosul_kod, baslangictar, kapatilmis, iskorani, vadegunu, listefiati, miktut, deger2)
values ('OFISGRP', date '2020-01-01', 'H', 0, 30, 1, 'T', 0);
insert into tblkosdetay (kosul_kod, baslangictarihi, raporkodu, islemtipi, vadegunu, listefiati, degeri, rangeisk, miktut, hangiisk,
    deger1, isk1, deger2, isk2, malfstokkodu, malfmiktar1, malfazlasi1, malfiskmiktut, ciroiskdahil)
values ('OFISGRP', date '2020-01-01', 'OFIS', 'G', 30, 1, 0, 'E', 'T', 2, 1000, 3, 5000, 6, 'STK-003', 10, 1, 'M', 'H');
