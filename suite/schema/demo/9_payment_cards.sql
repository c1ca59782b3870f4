-- Cards: a contract with the bank for customers' cards, and a card of the company.
insert into tblmuplan (hesap_kodu, hs_adi, agm, calis_bag, hs_blkz) select kod, ad, 'M', 'H', 'H' from (values
    ('108-01-001', 'POS alacakları'), ('309-01-001', 'Firma kredi kartı'), ('381-01-001', 'Banka kesinti tahakkukları'), ('780-01-001', 'Banka komisyonları')) as hesap(kod, ad)
    where not exists (select 1 from tblmuplan where hesap_kodu = kod);
insert into tblbnkkstmas (kstkodu, aciklama, kstorani, kstzamani, masrafmuhkodu, tahakkukmuhkodu) values ('KOM', 'Banka komisyonu', 2, 1, '780-01-001', '381-01-001');
insert into tblkrtsozmas (sube_kodu, sozkod, aciklama, bankakorheskodu, bastar, bittar) values (0, 'POS', 'Demo Bank POS', 'POS-TL', '2020-01-01', '2099-12-31');
insert into tblkrtsoztra (krtsozmasinckeyno, taksitbas, taksitbit, tahsilatsekli, blokajgun, blokajgunilavegun)
    select inckeyno, ilk, son, 0, case son when 1 then 1 else 30 end, 1 from tblkrtsozmas, (values (0, 1), (2, 3), (4, 12)) as t(ilk, son) where sozkod = 'POS';
insert into tblkrtsozkst (krtsoztrainckeyno, bnkkstinckeyno, i_yedek1) select t.inckeyno, k.inckeyno, 1 from tblkrtsoztra t, tblbnkkstmas k where k.kstkodu = 'KOM';
insert into tblkrtmasfirma (sube_kodu, krtkodu, aciklama, heskesimgunu, odemegunu, kredikartbankahes, limitkontrol, kartlimiti) values (0, 'FKART', 'Demo Bank firma kartı', 15, 10, 'KART-TL', 'E', 100000);
