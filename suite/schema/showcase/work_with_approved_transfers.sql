-- What Ankara sends to other branches waits there for their approval. Water is also scanned by the carton.
update tblsfatuprm set dep_trans_onayli = 'E' where sube_kodu = 5;
insert into tblstokbar (barkod, stok_kodu, i_yedek1) values ('08690000000128', 'SU-001', 2);
