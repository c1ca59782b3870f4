-- Sales conditions. Documents ask for one once "Koşul" is switched on in their parameters.
insert into tblkosulmas (kosul_kod, aciklama, vadeiskveyafaiz, ekkosultopla, sipfyengectargun, cirodakullan, ciromaxiskoran) values
    ('BAYI', 'Bayi koşulu', 'H', 'E', 'E', 'H', null),
    ('KAMPANYA', 'Bayilere ek kampanya', 'H', 'H', 'H', 'H', null),
    ('PESIN', 'Peşin satış', 'H', 'H', 'E', 'H', null),
    ('CIRO', 'Ciro primi: 15 adet mal fazlası', 'H', 'H', 'H', 'E', 10);
insert into tblkosgenel (kosul_kod, baslangictar, kapatilmis, iskorani, vadegunu, listefiati, miktut, deger2) values
    ('BAYI', date '2020-01-01', 'H', 2, 45, 1, 'T', 0),
    ('KAMPANYA', date '2020-01-01', 'H', 0, 0, 1, 'T', 0),
    ('PESIN', date '2020-01-01', 'H', 0, 7, 1, 'T', 0),
    ('CIRO', date '2020-01-01', 'H', 0, 30, 1, 'M', 15);
-- Lamps: 5 %, from 2,000 lira 8 %, from 5,000 lira 12 %, one free for ten. Five chairs bring a lamp.
insert into tblkosdetay (kosul_kod, baslangictarihi, stokkodu, vadegunu, listefiati, degeri, rangeisk, miktut, hangiisk, deger1, isk1, deger2, isk2,
    malfstokkodu, malfmiktar1, malfazlasi1, ciroiskdahil) values
    ('BAYI', date '2020-01-01', 'STK-001', 45, 1, 5, 'E', 'T', 1, 2000, 8, 5000, 12, null, 10, 1, 'H'),
    ('BAYI', date '2020-01-01', 'STK-002', 60, 1, 10, 'H', null, null, null, null, null, null, 'STK-001', 5, 1, 'H'),
    ('KAMPANYA', date '2020-01-01', 'STK-002', 15, 1, 5, 'H', null, null, null, null, null, null, null, null, null, 'H'),
    ('PESIN', date '2020-01-01', 'STK-001', 7, 1, 15, 'H', null, null, null, null, null, null, null, null, null, 'H'),
    ('PESIN', date '2020-01-01', 'STK-002', 7, 1, 20, 'H', null, null, null, null, null, null, null, null, null, 'H'),
    ('CIRO', date '2020-01-01', 'STK-003', 30, 1, 0, 'H', null, null, null, null, null, null, null, null, null, 'E');
insert into tblkosulek (kosul_kod, kodturu, kod, baslangictar, aciklama, hangibilgiler, ilavesekli, isktoplamsekli) values
    ('KAMPANYA', 5, 'BAYI', date '2020-01-01', 'Koltuklarda ek iskonto ve vade', 2, 4, 2);
