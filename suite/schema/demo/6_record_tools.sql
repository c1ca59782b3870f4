-- Logs, tags and locks of documents. The demo company keeps a log of its records.
update tbllogparam set logtutulsun = '1';
insert into modul (modul_no, modul_ad) values (27, 10027) on conflict do nothing;
insert into program (modul_no, program_no, program_ad) values (27, 99, 10099) on conflict do nothing;
insert into tblkullanprogp (kullanici_no, sube_kodu, modul_no, program_no, sorgu) values (2, 0, 27, 99, 'E');

insert into korvanlog_mapping (modul_no, program_no, tablename, column1, column2, column3, baslik)
select 1, program, 'TBLFATUIRS', 'FATIRS_NO', 'CARI_KODU', 'FTIRSIP=' || kind, 9520
from (values (1, '1'), (2, '2'), (3, '3'), (4, '4'), (11, '8'), (12, '9'), (75, '8')) documents (program, kind);
insert into korvanlog_mapping (modul_no, program_no, tablename, column1, column2, column3, baslik)
values (1, 7, 'TBLSIPAMAS', 'FATIRS_NO', 'CARI_KODU', 'FTIRSIP=6', 9520), (1, 8, 'TBLSIPAMAS', 'FATIRS_NO', 'CARI_KODU', 'FTIRSIP=7', 9520);
insert into korvanlog_mapping (modul_no, program_no, tablename, column1, column2, column3, baslik, etiket)
select modul_no, program_no, case tablename when 'TBLFATUIRS' then 'TBLSTHAR' else 'TBLSIPATRA' end, 'FISNO', 'STHAR_ACIKLAMA', 'STHAR_' || column3, 9521, 'STOK_KODU'
from korvanlog_mapping where tablename in ('TBLFATUIRS', 'TBLSIPAMAS');

insert into tbllockeddata_mapping (modul_no, program_no, tablename, column1, column2)
select modul_no, program_no, tablename, column1, column2 from korvanlog_mapping where tablename in ('TBLFATUIRS', 'TBLSIPAMAS');

insert into hashtagtableview_mapping (modul_no, program_no, tablename, column1, column2, viewname)
select modul_no, program_no, tablename, column1, column2, substr(tablename, 4) from tbllockeddata_mapping;

-- Beside an invoice: the customer's movements, and what he bought.
insert into dwveriseti (aciklama, vtobjadi, vtobjsaha) values
    ('Cari hareketleri', 'CAHAR', 'TARIH;BELGE_NO;ACIKLAMA;BORC;ALACAK'),
    ('Stok hareketleri', 'STHAR', 'STHAR_TARIH;FISNO;STOK_KODU;STHAR_GCMIK;STHAR_NF');
insert into dwgorsel (kod, gorseladi, verisetiid, baslik) values ('CARIHAR', 'Cari hareketleri', 1, 'Cari hareketleri'), ('CARISTOK', 'Carinin stok hareketleri', 2, 'Carinin stok hareketleri');
insert into formgorsel (formname, gorselid, datatip) values ('GnlFatFrm', 1, 0), ('GnlFatFrm', 2, 0);
insert into formgorselkisit (formgorselid, saha, operator, kaynak, kisitdegeri) values (1, 'CARI_KOD', 'EQ', 0, 'CariKod'), (2, 'STHAR_ACIKLAMA', 'EQ', 0, 'CariKod');
