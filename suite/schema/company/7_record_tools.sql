-- Logs, tags and locks of documents and cards.
insert into korvanlog_mapping (modul_no, program_no, tablename, column1, column2, column3, baslik)
select 1, program, 'TBLFATUIRS', 'FATIRS_NO', 'CARI_KODU', 'FTIRSIP=' || kind, 9520
from (values (1, '1'), (2, '2'), (3, '3'), (4, '4'), (11, '8'), (12, '9'), (75, '8')) documents (program, kind)
on conflict do nothing;
insert into korvanlog_mapping (modul_no, program_no, tablename, column1, column2, column3, baslik)
values (1, 7, 'TBLSIPAMAS', 'FATIRS_NO', 'CARI_KODU', 'FTIRSIP=6', 9520), (1, 8, 'TBLSIPAMAS', 'FATIRS_NO', 'CARI_KODU', 'FTIRSIP=7', 9520)
on conflict do nothing;
insert into korvanlog_mapping (modul_no, program_no, tablename, column1, column2, column3, baslik, etiket)
select modul_no, program_no, case tablename when 'TBLFATUIRS' then 'TBLSTHAR' else 'TBLSIPATRA' end, 'FISNO', 'STHAR_ACIKLAMA', 'STHAR_' || column3, 9521, 'STOK_KODU'
from korvanlog_mapping where tablename in ('TBLFATUIRS', 'TBLSIPAMAS')
on conflict do nothing;
insert into korvanlog_mapping (modul_no, program_no, tablename, column1)
values (1, 980, 'TBLFORMSCRIPT', 'FORMADI'), (1, 980, 'TBLKOSSCRIPT', null) on conflict do nothing;

insert into tbllockeddata_mapping (modul_no, program_no, tablename, column1, column2)
select modul_no, program_no, tablename, column1, column2 from korvanlog_mapping where tablename in ('TBLFATUIRS', 'TBLSIPAMAS')
on conflict do nothing;
insert into hashtagtableview_mapping (modul_no, program_no, tablename, column1, column2, viewname, raporview, raporkisit)
select modul_no, program_no, tablename, column1, column2, substr(tablename, 4), case tablename when 'TBLFATUIRS' then 'FATANA' else 'SIPANA' end, column3
from korvanlog_mapping where tablename in ('TBLFATUIRS', 'TBLSIPAMAS')
on conflict do nothing;
insert into tbllockeddata_mapping (modul_no, program_no, tablename, column1)
values (5, 2, 'TBLCASABIT', 'CARI_KOD'), (4, 16, 'TBLSTSABIT', 'STOK_KODU') on conflict do nothing;

-- Everybody has his own approval list.
insert into tblkullanprogp (kullanici_no, sube_kodu, modul_no, program_no, sorgu) values (-1, -1, 38, 3, 'E') on conflict do nothing;
